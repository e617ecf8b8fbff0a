#pragma once

#include "frontend/src/Core/Frontend.h"
#include "platform/workspace/ulk/App.h"
#include "platform/workspace/ulk/Commands.h"

namespace app {

// The program's own commands, and the entries of the Window menu. Asked after the frontend and all views.
class WindowCommands : public ulk::uisupport::CommandDispatcher {
public:
    WindowCommands(ulk::app::App& app, ZKL::InterfaceRef<RWT::Frontend::IRWTFrontend> frontend);
    ~WindowCommands() override;

    // Those of extensions, which the frontend handles.
    void EnableCommands(std::vector<int> const& ids);

    // What is not known here is the frontend's: extension panels.
    bool DoHandleCommand(int id) override;

private:
    void Register(char const* name, std::function<void()> run, Enabler enabler = {});
    void RegisterPanels();

    ulk::app::App& mApp;
    ZKL::InterfaceRef<RWT::Frontend::IRWTFrontend> mFrontend;
};

}  // namespace app
