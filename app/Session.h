#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "app/StayAwake.h"
#include "app/WindowCommands.h"
#include "frontend/src/Core/Frontend.h"
#include "platform/core/qelcore/Reachable.h"
#include "platform/workspace/ulk/App.h"

namespace app {

// One run of the program, from the preferences to the last save. Makes everything in its order and ends it in reverse.
// It needs a QApplication.
class Session {
public:
    // What the frontend is told about presets that lie elsewhere now; empty: they don't.
    explicit Session(UTF16String const& oldPresets = {}, UTF16String const& newPresets = {});
    ~Session();
    Session(Session const&) = delete;
    Session& operator=(Session const&) = delete;

    // The panels as the user left them, the queue in front, and the clock that starts a waiting queue.
    void OpenWindow();
    // Sources for the queue, folders with all that they hold.
    void AddFiles(std::vector<UTF16String> const& paths);
    // Before the user ends the program: asks him where he would lose something.
    bool MayEnd();

    ZKL::InterfaceRef<RWT::Frontend::IRWTFrontend> GetFrontend() const { return mFrontend; }

private:
    class GraphicsStack;
    class ToolsPanelType;
    void LoadQueue();
    void Tick();
    void StayAwakeForQueue();
    void SaveChangedQueue();
    bool SaveQueue();
    void SaveSettings();

    std::unique_ptr<GraphicsStack> mGraphics;
    std::unique_ptr<ulk::app::App> mApp;
    std::unique_ptr<ToolsPanelType> mToolsPanel;
    ZKL::InterfaceRef<RWT::Frontend::IRWTFrontend> mFrontend;
    std::unique_ptr<WindowCommands> mWindowCommands;
    std::optional<StayAwake> mAwake;
    bool mWindowIsOpen = false;
    std::uint64_t mSavedChanges = 0;
    std::int64_t mSavedAt = 0;
    qelcore::threads::Reachable<Session> mReachable{*this};
};

}  // namespace app
