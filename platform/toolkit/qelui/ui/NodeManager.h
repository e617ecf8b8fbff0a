#pragma once

#include <functional>

#include "platform/toolkit/qelui/svg/SVGHandler.h"
#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/toolkit/qelui/utility/ResourceManager.h"

namespace qelui::ui {

// Calls on the user-interface thread.
class Executor {
public:
    // From any thread. Without a delay it is a call of the main thread's queue, in the order of all others there.
    void Post(std::function<void()>, int delayMs = 0);
    // A window is open, so work may run behind a modal dialog. False: do it at once.
    bool CanWaitForWork() const;
};

struct CustomSettings {
    // Escape takes the keyboard focus away from a picture button, and Return presses it.
    bool loseFocusFromButtonOnEscape = true;
    bool pressPictureButtonOnReturn = true;
    bool showMaximizeBoxOnModalDialogs = false;
    bool highlightPNGImageDrawing = false;
};

// What the toolkit has once. Making it joins core's main-thread queue to the event loop.
class UI_NodeManager {
public:
    static UI_NodeManager* Get();

    void SetSVGHandler(svg::ISVGHandler* handler) { mSVGHandler = handler; }
    svg::ISVGHandler* GetSVGHandler() const { return mSVGHandler; }
    utility::ResourceManager* GetResourceManager() { return &mResources; }  // the toolkit's own
    Executor* GetExecutor() { return &mExecutor; }
    CustomSettings& GetCustomSettings() { return mSettings; }
    int GetUniqueTimerID() { return ++mLastTimerID; }  // above 100000, so never one that the program has chosen

    OS_Window* GetModalWindow() const;  // the topmost one, boxes and choosers too; null when none is open
    bool HasModalWindow() const { return GetModalWindow() != nullptr; }

private:
    UI_NodeManager();

    svg::ISVGHandler* mSVGHandler = nullptr;
    utility::ResourceManager mResources;
    Executor mExecutor;
    CustomSettings mSettings;
    int mLastTimerID = 100000;
};

// While it lives there are no tool tips.
class UI_SuspendToolTips {
public:
    UI_SuspendToolTips();
    ~UI_SuspendToolTips();
    UI_SuspendToolTips(UI_SuspendToolTips const&) = delete;
    UI_SuspendToolTips& operator=(UI_SuspendToolTips const&) = delete;
};

}  // namespace qelui::ui
