/*
 * Stores what a panel is given at construction, except the frame, and leaves the question of focus
 * to its workspace; without one it is never focused.
 */
#include "platform/workspace/qelworkspace/TabPanel.h"

#include "platform/workspace/qelworkspace/Workspace.h"

namespace qelworkspace::workspace {

TabPanel::TabPanel(Workspace* workspace, WorkspaceFrameBase*, UTF16String const& title, std::string tabType)
    : mWorkspace(workspace), mTitle(title), mTabType(std::move(tabType)) {}

bool TabPanel::IsFocused() const { return mWorkspace && mWorkspace->GetFocusedTabPanel() == this; }

}  // namespace qelworkspace::workspace
