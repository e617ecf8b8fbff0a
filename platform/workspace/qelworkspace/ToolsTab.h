/*
 * Declares the panel that lets the user switch workspaces from a strip along the top of the
 * window. It is a listener as well as a panel: messages from the manager's station keep its popup
 * in step.
 */
#pragma once

#include <string>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Station.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/workspace/qelworkspace/ManagerBase.h"
#include "platform/workspace/qelworkspace/TabPanel.h"
#include "platform/workspace/qelworkspace/Workspace.h"

namespace qelworkspace::sharedui {
// A strip with one popup: the workspaces of the manager.
class ToolsTab : public workspace::TabPanel, private ZKL::Listener {
public:
    ToolsTab(workspace::ManagerBase& manager, workspace::Workspace* workspace, workspace::WorkspaceFrameBase* frame,
             std::string tabType, UTF16String const& title);

    float GetStripHeight() const override;
    void PopulateFlyoutMenu(OS_Menu& menu) override;
    bool DoFlyoutMenuCommand(unsigned id) override;

private:
    void ListenToMessage(ZKL::Message const& message) override;
    void FillPopup();

    // The popup's callback and each refill use it, so it must outlive the panel.
    workspace::ManagerBase& mManager;
    Ptr<qelui::controls::UI_Popup> mPopup;
};
}  // namespace qelworkspace::sharedui
