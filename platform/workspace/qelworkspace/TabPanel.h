#pragma once

#include <string>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"
#include "platform/toolkit/qelui/utility/Menu.h"

namespace qelworkspace::workspace {
class Workspace;
// what holds a panel; callers only pass it on
class WorkspaceFrameBase;

// A panel of the main window. The workspace holds it while it is open.
class TabPanel : public qelui::ui::UI_SubView {
public:
    TabPanel(Workspace* workspace, WorkspaceFrameBase* frame, UTF16String const& title, std::string tabType);
    Workspace* GetWorkspace() const { return mWorkspace; }
    UTF16String const& GetTitle() const { return mTitle; }
    std::string const& GetTabType() const { return mTabType; }
    // already right inside UI_FocusChanged
    bool IsFocused() const;

    // the PANEL was focused or no longer is
    void UI_FocusChanged(qelui::ui::FocusChangeReason) override {}
    // a strip of this height lies along the top of the window; 0: an ordinary panel
    virtual float GetStripHeight() const { return 0; }
    // once, before the panel goes
    virtual void NotifyFrameIsClosing() {}
    // panel menu, filled anew at each opening
    virtual void PopulateFlyoutMenu(OS_Menu&) {}
    virtual bool DoFlyoutMenuCommand(unsigned) { return false; }
    // column widths and the like
    virtual void DoSaveStateData(PropList*) {}
    // only when something was saved
    virtual void DoLoadStateData(PropList*) {}

protected:
    // the workspace tells it of its focus, which stays when the keyboard goes to a menu
    bool HearsKeyboardFocus() const override { return false; }

private:
    Workspace* mWorkspace;
    UTF16String mTitle;
    std::string mTabType;
};
}  // namespace qelworkspace::workspace
