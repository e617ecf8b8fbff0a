#include <array>

#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Preferences/SyncPreferencesPage.h"
#include "frontend/src/Preferences/SyncSettings.h"
#include "frontend/src/Presets/PresetManager.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"

// Whose settings the program works with.
namespace RWT::Frontend {
using foundation::CPreferences;
using namespace CloudServices;

namespace {
// These belong to the computer. They name places on it.
constexpr char const* kLocalTexts[] = {foundation::sKeyBatchSaveLocation,
                                       foundation::sKeyWatchFolderSaveLocation,
                                       foundation::sKeyExportPresetApplyToAll,
                                       foundation::sOutputFilePath,
                                       foundation::sUseOutputFilePath,
                                       foundation::sKeyOuputFolderSaveLocation,
                                       foundation::sKeyPantryThinningTemplateFilePath,
                                       foundation::sKeyTopLevelThinningTemplateFilePath};
constexpr std::size_t kLocalCount = std::size(kLocalTexts);

std::array<UTF8String, kLocalCount> ReadLocalTexts() {
    std::array<UTF8String, kLocalCount> texts;
    for (std::size_t i = 0; i < kLocalCount; ++i) CPreferences::GetInstance()->Get(kLocalTexts[i], texts[i]);
    return texts;
}

// Other users' presets are others, too.
void ChangeUser(UTF16String const& user, UTF16String const& lastSyncTime) {
    auto const change = [&] { CPreferences::SetCurrentUser(user, lastSyncTime); };
    auto* const presets = GetPresetsUIManager();
    if (user == CPreferences::GetCurrentUser() || !presets) return change();
    // The former user's, which no transfer has touched. A failure stands in the error log.
    std::ignore = CPreferences::SaveCurrentPrefs();
    presets->ChangeUser(change);
}
}  // namespace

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
            throw qelcore::filesupport::file_exception("The preferences could not be saved.");
        CPreferences::SetCurrentUser(user, lastSyncTime);
    }
    if (SyncPreferencesPage::GetSyncAppPreferences()) kinds |= SyncSettings::kPreferences;
    if (SyncPreferencesPage::GetSyncWorkspaces()) kinds |= SyncSettings::kWorkspaces;
    if (SyncPreferencesPage::GetSyncKeyboardShortcuts()) kinds |= SyncSettings::kShortcuts;
    if (SyncPreferencesPage::GetSyncPresets()) kinds |= SyncSettings::kPresets;
    direction = SyncPreferencesPage::GetSyncPref();
    if (user != current) CPreferences::SetCurrentUser(current, lastSyncTime);
}

void RWTFrontendMain::SetUserPrefFile(UTF16String const& user, UTF16String const& lastSyncTime) {
    auto const texts = ReadLocalTexts();
    ChangeUser(user, lastSyncTime);
    // Only what differs is written, so that the next sync finds no change where there was none.
    auto const present = ReadLocalTexts();
    for (std::size_t i = 0; i < kLocalCount; ++i)
        if (texts[i] != present[i]) CPreferences::GetInstance()->Set(kLocalTexts[i], texts[i]);
}

void RWTFrontendMain::RemoveDeletingPresets() {
    UTF16String const user = GetSyncSettingsObject().GetLastUser();
    // Without a current user these are the computer's own.
    if (user.empty() || user != CPreferences::GetCurrentUser()) return;
    for (File const& file : Dir(RWTBatch::GetUserPresetsPath()).Files())
        EncoderHost::FileBasedPresetHandler::RemovePreset(file.FullPath());
}

// Called from the end of the frontend: each step is taken, whatever happened in the one before.
void RWTFrontendMain::ClearSettingsOnExit() {
    using qelcore::debug::RunGuarded;
    SyncSettings& sync = GetSyncSettingsObject();
    UTF16String const user = sync.GetLastUser();
    bool const isWanted = SyncPreferencesPage::GetClearSyncSettingsOnExit() && !user.empty() &&
                          user == CPreferences::GetCurrentUser();
    if (!isWanted) return;
    bool isSafe = false;
    RunGuarded("Comparing presets", [&] { isSafe = sync.HaveAllPresetsLeft(); });
    if (!isSafe)
        return qelcore::debug::ReportError(
            "The settings stay on this computer: some presets were never transferred to the account.");
    RunGuarded("Removing presets", [&] { RemoveDeletingPresets(); });
    RunGuarded("Changing the user", [&] { ChangeUser({}, {}); });
    RunGuarded("Clearing settings", [&] { sync.ClearSyncSettings(true); });
}

void RWTFrontendMain::SaveCurrentSettings() {
    // The error log tells of a failure.
    std::ignore = CPreferences::SaveCurrentPrefs();
    if (mSaveSettings) mSaveSettings();
}

}  // namespace RWT::Frontend
