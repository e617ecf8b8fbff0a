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

class TabPanel : public qelui::ui::UI_SubView {
public:
    TabPanel(Workspace*, WorkspaceFrameBase*, UTF16String const& title, std::string tabType);
    std::string const& GetTabType() const;
    // already right inside UI_FocusChanged
    bool IsFocused() const;

    // the PANEL was focused or no longer is
    void UI_FocusChanged(qelui::ui::FocusChangeReason) override;
    // once, before the panel goes
    virtual void NotifyFrameIsClosing();
    // panel menu, filled anew at each opening
    virtual void PopulateFlyoutMenu(OS_Menu&);
    virtual bool DoFlyoutMenuCommand(unsigned id);
    // column widths and the like
    virtual void DoSaveStateData(PropList*);
    // only when something was saved
    virtual void DoLoadStateData(PropList*);
};

}  // namespace qelworkspace::workspace
