#pragma once

#include "platform/services/CloudServices/CloudServices.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/dialogs/PagedDialog.h"

namespace RWT::Frontend {

// What of the settings goes to the account, and what happens when they differ. Nothing changes before OK.
class SyncPreferencesPage : public qelui::dialogs::UI_ArchivedPageBase {
public:
    explicit SyncPreferencesPage(unsigned pageId);

    void CommitProps() override;

    // What the current user has chosen.
    static bool GetSyncAppPreferences();
    static bool GetSyncWorkspaces();
    static bool GetSyncKeyboardShortcuts();
    static bool GetSyncPresets();
    static bool GetClearSyncSettingsOnExit();
    // As stored: the number of the popup's entry.
    static int GetSyncAppPrompt();
    static CloudServices::SyncType GetSyncPref();
    static void SetSyncPref(CloudServices::SyncType direction);
};

}  // namespace RWT::Frontend
