#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/FrontendMessages.h"
#include "frontend/src/Core/StartBatchWhenIdle.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Preferences/PreferenceDialog.h"

namespace RWT::Frontend {

void RWTFrontendMain::DoPreferences(int page) {
    Ptr<PreferenceDialog> const dialog = new PreferenceDialog(unsigned(page), UIUtils::GetTopLevelModalOrMainWindow());
    // It leaves the station of the page when that goes.
    mStartWhenIdle->ListenToStation(dialog->GetGeneralPage().GetStationID());
    dialog->RunModalAndProcessResponse();
    UpdateExternalNotificationManager();
    ZKL::StationUtils::BroadcastMessage(mStationID, UpdateFromPreferences{});
}

// No extension is there: the Window menu gets no entries of theirs.
void RWTFrontendMain::SetWindowMenu(Ptr<OS_Menu>, std::vector<int>&) {}
bool RWTFrontendMain::HandleCommand(int) { return false; }

}  // namespace RWT::Frontend
