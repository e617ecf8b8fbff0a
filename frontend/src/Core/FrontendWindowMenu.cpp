/*
 * Connects the application's menus with the preferences dialog and the extension host.
 * SetWindowMenu lets the host add its commands and hands their IDs to ExtensionPanelController; a
 * command chosen later goes through HandleCommand to the same host.
 */
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/FrontendMessages.h"
#include "frontend/src/Core/StartBatchWhenIdle.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Panels/ExtensionPanelController.h"
#include "frontend/src/Preferences/PreferenceDialog.h"
#include "frontend/src/Scripting/VRQSInitializer.h"

namespace RWT::Frontend {

void RWTFrontendMain::DoPreferences(int page) {
    Ptr<PreferenceDialog> const dialog = new PreferenceDialog(unsigned(page), UIUtils::GetTopLevelModalOrMainWindow());
    // It leaves the station of the page when that goes.
    mStartWhenIdle->ListenToStation(dialog->GetGeneralPage().GetStationID());
    dialog->RunModalAndProcessResponse();
    // Both steps follow however the dialog was closed: the notifier is brought up to date first,
    // then the listeners of the station are told.
    UpdateExternalNotificationManager();
    ZKL::StationUtils::BroadcastMessage(mStationID, UpdateFromPreferences{});
}

void RWTFrontendMain::SetWindowMenu(Ptr<OS_Menu> menu, std::vector<int>& commandIDs) {
    if (!menu) return;
    std::vector<std::string> extensionIDs;
    mExtensionHost->AddVrqsMenuCommandsToApplicationMenu(menu, commandIDs, extensionIDs);
    ExtensionPanelController::InstallExtensions(commandIDs, extensionIDs);
}

bool RWTFrontendMain::HandleCommand(int commandID) {
    Ptr<VRQSManager::IExtension> extension;
    return mExtensionHost->OnCommand(commandID, extension);
}

}  // namespace RWT::Frontend
