#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/workspace/qelworkspace/TabPanel.h"

namespace qelworkspace::workspace {
class PanelWindow;

// The panels of the main window. One in the process, owned by ulk::app::App.
class Workspace {
public:
    Workspace();
    ~Workspace();
    Workspace(Workspace const&) = delete;
    Workspace& operator=(Workspace const&) = delete;

    // there from the start, hidden until the app shows it
    OS_Window* GetMainTopLevelWindow() const { return mNode.get(); }

    // null when none; keeps its answer while a menu or dialog is open
    TabPanel* GetFocusedTabPanel() const;
    // the last focused one among the target types
    TabPanel* GetLastTouchedTabPanel() const;
    // brings it to the front; leaves the keyboard focus alone
    void SetFocusedTabPanel(TabPanel* panel);
    // likewise, and its list gets the keyboard, or its first control when it has none
    void GiveKeyboardTo(TabPanel& panel);
    // to the first of the target types that is in sight; what is covered stays so
    void GiveKeyboardToMain();
    // panels that commands of other panels act on; none set = all
    void SetTargetTabTypes(std::vector<std::string> tabTypes);

    // the program's name, as the window shows it
    void SetTitle(UTF16String const& title);
    // 0 to 1000; value == maximum ends the display
    void DrawDockProgress(int value, int maximum);
    // last value
    int GetDockProgress() const { return mDockProgress; }

    // the focused panel fills the window, or the former layout comes back
    void ToggleMaximization();
    bool CanToggleMaximization() const;
    void ClosePanel(TabPanel* panel);
    // at shut-down, before the frontend ends
    void CloseAllPanels();

    // the window behind it, for the sources of this room
    PanelWindow& GetPanelWindow() const { return *mWindow; }

private:
    std::unique_ptr<PanelWindow> mWindow;
    Ptr<OS_Window> mNode;
    UTF16String mTitle;
    int mDockProgress = 0;
};

// a null workspace or an unknown type: nothing, false or null
struct WorkspaceUtils {
    // result: a panel of the type is open
    static bool TabIsShown(Workspace* workspace, std::string const& tabType, bool& inFront);
    // Opens the panel or brings it to the front; closes it only when the flag is true and it is in front. The panel is
    // complete when it returns.
    static void ToggleTabState(Workspace* workspace, std::string const& tabType, bool closeWhenInFront);
    // As the user asks for it: opens the panel or brings it to the front, and gives it the keyboard.
    static void GoToTab(Workspace* workspace, std::string const& tabType);
    static TabPanel* FindFirstTabOfType(Workspace* workspace, std::string const& tabType);
};
}  // namespace qelworkspace::workspace
