#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Preferences/SyncPreferencesPage.h"
#include "frontend/src/Preferences/SyncSettings.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/workspace/ulk/Undo.h"

// Whose settings the program works with.
namespace RWT::Frontend {
using foundation::CPreferences;
using namespace CloudServices;

namespace {
constexpr char const* ZPreferencesNotSaved =
    "$$$/RWT/Frontend/SyncSettings/NotSaved=The preferences could not be saved.";
}

SyncSettings& RWTFrontendMain::GetSyncSettingsObject() {
    if (!mSyncSettings) {
        UTF16String user, lastSyncTime;
        CPreferences::GetCurrentUser(user, lastSyncTime);
        mSyncSettings = std::make_unique<SyncSettings>(user, lastSyncTime);
    }
    return *mSyncSettings;
}

void RWTFrontendMain::GetSyncPrefs(bool uploadAll, UTF16String const& user, int& kinds, SyncType& direction) {
    bool const isKnown = CPreferences::GetPrefsFile(user).Exists();
    if (uploadAll || !isKnown) {
        kinds = SyncSettings::kAll;
        direction = uploadAll ? kSync_Upload : kSync_Download;
        return;
    }
    // He decides, also while another one is still the current user.
    UTF16String current, lastSyncTime;
    CPreferences::GetCurrentUser(current, lastSyncTime);
    if (user != current) {
        if (!ZKL::ResultSucceeded(CPreferences::SaveCurrentPrefs()))
            throw qelcore::filesupport::file_exception(
                qelcore::utility::UTF16to8(qelcore::ZString(ZPreferencesNotSaved)));
        CPreferences::SetCurrentUser(user, lastSyncTime);
    }
    if (SyncPreferencesPage::GetSyncAppPreferences()) kinds |= SyncSettings::kPreferences;
    if (SyncPreferencesPage::GetSyncWorkspaces()) kinds |= SyncSettings::kWorkspaces;
    if (SyncPreferencesPage::GetSyncKeyboardShortcuts()) kinds |= SyncSettings::kShortcuts;
    if (SyncPreferencesPage::GetSyncPresets()) kinds |= SyncSettings::kPresets;
    direction = user == current ? SyncPreferencesPage::GetSyncPref() : kSync_Ask;
    if (user != current) CPreferences::SetCurrentUser(current, lastSyncTime);
}

void RWTFrontendMain::SetUserPrefFile(UTF16String const& user, UTF16String const& lastSyncTime) {
    auto const change = [&] { CPreferences::SetCurrentUser(user, lastSyncTime); };
    auto* const presets = GetPresetsUIManager();
    if (user == CPreferences::GetCurrentUser() || !presets) return change();
    // To replace settings without a question was the former user's wish alone.
    if (!CPreferences::GetCurrentUser().empty()) SyncPreferencesPage::SetSyncPref(kSync_Ask);
    // The former user's, which no transfer has touched. A failure stands in the error log.
    std::ignore = CPreferences::SaveCurrentPrefs();
    // To undo what was done to his presets would now change them among those of the next one.
    if (auto* const undoer = GetUndoManager()) undoer->Clear();
    // Who signs in here for the first time goes on with what he has made before.
    bool const isNewHere = !user.empty() && GetSyncSettingsObject().NoteArrival();
    presets->ChangeUser(change, isNewHere && CPreferences::GetCurrentUser().empty());
}

void RWTFrontendMain::RemoveDeletingPresets() {
    UTF16String const user = GetSyncSettingsObject().GetLastUser();
    if (user.empty() || user == CPreferences::GetCurrentUser()) return;
    File const preferences = CPreferences::GetPrefsFile(user);
    // What is half deleted must not pass for his settings when he signs in again. Without this file they all come from
    // his account.
    preferences.Delete();
    for (File const& file : Dir(preferences.Parent(), CPreferences::GetPresetsSubFolderName()).Files())
        EncoderHost::FileBasedPresetHandler::RemovePreset(file.FullPath());
}

// Called from the end of the frontend: each step is taken, whatever happened in the one before.
void RWTFrontendMain::ClearSettingsOnExit() {
    using qelcore::debug::RunGuarded;
    SyncSettings& sync = GetSyncSettingsObject();
    UTF16String const user = sync.GetLastUser();
    bool const isWanted =
        SyncPreferencesPage::GetClearSyncSettingsOnExit() && !user.empty() && user == CPreferences::GetCurrentUser();
    if (!isWanted) return;
    bool isSafe = false;
    RunGuarded("Comparing settings", [&] { isSafe = sync.SyncCompleted() && sync.IsHisWorkInAccount(); });
    if (!isSafe)
        return qelcore::debug::ReportError(
            "The settings stay on this computer: the account does not hold all of them, or could not be read.");
    RunGuarded("Changing the user", [&] { SetUserPrefFile({}, {}); });
    RunGuarded("Removing presets", [&] { RemoveDeletingPresets(); });
    RunGuarded("Clearing settings", [&] {
        if (!sync.ClearSyncSettings(true)) qelcore::debug::ReportError("Some settings could not be deleted.");
    });
}

// What is in memory alone cannot travel, and would be gone when the files are read again.
bool RWTFrontendMain::SaveCurrentSettings() {
    auto* const presets = GetPresetsUIManager();
    if (Ptr<PresetsUI> const tree = presets ? presets->GetPresetsUITree() : nullptr) tree->DoStopRenameItem();
    bool const isSaved = ZKL::ResultSucceeded(CPreferences::SaveCurrentPrefs());
    if (mSaveSettings) mSaveSettings();
    if (!isSaved)
        Dialogs::DisplayStopMessageBox(qelcore::ZString(ZSyncSettings_MessageTitle),
                                       qelcore::ZString(ZPreferencesNotSaved));
    return isSaved;
}

}  // namespace RWT::Frontend
