#pragma once

#include <functional>

#include "platform/toolkit/qelui/svg/SVGHandler.h"
#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/toolkit/qelui/utility/ResourceManager.h"

namespace qelui::ui {
// calls on the user-interface thread
class Executor {
public:
    // from any thread; without a delay it is core's AsyncCallFromMainThread
    void Post(std::function<void()>, int delayMs = 0);
    // a window is open: work may run behind a modal dialog; false: do it at once
    bool CanWaitForWork() const;
};
// its two focus settings ask for what Qt does anyway
struct CustomSettings {
    bool showMaximizeBoxOnModalDialogs = false, highlightPNGImageDrawing = false;
};

class UI_NodeManager {
public:
    // never null
    static UI_NodeManager* Get();
    void SetSVGHandler(svg::ISVGHandler*);
    svg::ISVGHandler* GetSVGHandler() const;
    // the toolkit's own: cursors 0 and 2
    utility::ResourceManager* GetResourceManager();
    Executor* GetExecutor();
    CustomSettings& GetCustomSettings();
    // from 100000 up, so never 1001 or 1002
    int GetUniqueTimerID();
    // 1: Qt does the scaling
    float GetViewScaleFactor() const;
    // the topmost one, boxes and choosers too; null when none
    OS_Window* GetModalWindow() const;
    bool HasModalWindow() const;
};
class UI_SuspendToolTips { /* none while it lives */
};

}  // namespace qelui::ui
