#pragma once

#include <string>
#include <vector>

#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/workspace/qelworkspace/TabPanel.h"

namespace qelworkspace::workspace {

// The panels of the main window. One in the process, owned by ulk::app::App.
class Workspace {
public:
    // there from the start, hidden until the app shows it
    OS_Window* GetMainTopLevelWindow() const;

    // null when none; keeps its answer while a menu or dialog is open
    TabPanel* GetFocusedTabPanel() const;
    // the last focused one among the target types
    TabPanel* GetLastTouchedTabPanel() const;
    // brings it to the front; leaves the keyboard focus alone
    void SetFocusedTabPanel(TabPanel*);
    // panels that commands of other panels act on; none set = all
    void SetTargetTabTypes(std::vector<std::string>);

    // 0 to 1000; value == maximum ends the display
    void DrawDockProgress(int value, int maximum);
    // last value
    int GetDockProgress() const;

    // the focused panel fills the window, or the former layout comes back
    void ToggleMaximization();
    void ClosePanel(TabPanel*);
    // at shut-down, before the frontend ends
    void CloseAllPanels();
};

// a null workspace or an unknown type: nothing, false or null
struct WorkspaceUtils {
    // result: a panel of the type is open
    static bool TabIsShown(Workspace*, std::string const& tabType, bool& inFront);
    // opens the panel or brings it to the front; closes it only when the flag is true and it is in front.
    // SYNCHRONOUS: the panel is complete when it returns; 1.140, 1.160 pass false, the Window menu passes true
    static void ToggleTabState(Workspace*, std::string const& tabType, bool closeWhenInFront);
    static TabPanel* FindFirstTabOfType(Workspace*, std::string const& tabType);
};

}  // namespace qelworkspace::workspace
