#pragma once

#include <string>

#include "platform/core/ShortNames.h"
#include "platform/workspace/qelworkspace/ManagerBase.h"
#include "platform/workspace/qelworkspace/TabPanel.h"
#include "platform/workspace/qelworkspace/Workspace.h"

namespace qelworkspace::sharedui {
// a strip with one popup: the workspaces of the manager
class ToolsTab : public workspace::TabPanel {
public:
    ToolsTab(workspace::ManagerBase&, workspace::Workspace*, workspace::WorkspaceFrameBase*, std::string tabType,
             UTF16String const& title);
};
}  // namespace qelworkspace::sharedui
