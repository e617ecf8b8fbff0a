/*
 * Makes the tools tab and notes it in a static pointer, which the constructor sets. The nested
 * creator builds the panel with the manager it holds and a fixed title; commands are handed on to
 * UIUtils.
 */
#include "frontend/src/Panels/ToolsPanel.h"

#include "frontend/src/Core/UIUtils.h"

namespace RWT::Frontend {
using namespace qelworkspace::workspace;

std::string const ToolsPanel::TabType = "ToolBar";
ToolsPanel* ToolsPanel::sInstance = nullptr;

ToolsPanel::ToolsPanel(ManagerBase& manager, Workspace* workspace, WorkspaceFrameBase* frame, UTF16String const& title)
    : ToolsTab(manager, workspace, frame, TabType, title) {
    sInstance = this;
}

void ToolsPanel::ExecuteCommandIfEnabled(char const* commandName) { UIUtils::ExecuteCommandIfEnabled(commandName); }

Ptr<TabPanel> ToolsPanel::TabCreator::CreateTabPanel(Workspace* workspace, WorkspaceFrameBase* frame) const {
    return new ToolsPanel(mManager, workspace, frame, u"Tools");
}

}  // namespace RWT::Frontend
