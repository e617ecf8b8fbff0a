/*
 * Carries out the sync commands of the menu: it sets their texts, starts transfers and clears the
 * settings of an account from this computer. The sync object knows the last user, the preferences
 * know the current one, and during a command the two can differ. SetUserPrefFile brings them
 * together after a transfer, or leaves no current user before clearing. Both ways first make sure
 * that no cancelled sync is still waiting, and when they have changed something they end in
 * RefereshUIPostSyncSettings.
 */
#include <algorithm>
#include <unordered_set>

#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/FrontendMessages.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Preferences/SyncPreferencesPage.h"
#include "frontend/src/Preferences/SyncSettings.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Scripting/VRQSInitializer.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/FileCare.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/Preferences.h"

// The commands of the menu Sync Settings.
namespace RWT::Frontend {
using foundation::CPreferences;
using qelcore::ZString;
using qelcore::filesupport::FileStamp;
using namespace CloudServices;

namespace {
constexpr auto IsPrimaryUser = &VRQSInitializer::IsPrimaryUserGuid;

SyncSettings::PrefsCallback Kinds(RWTFrontendMain& main, bool uploadAll) {
    return [&main, uploadAll](UTF16String const& user, int& kinds, SyncType& direction) {
        main.GetSyncPrefs(uploadAll, user, kinds, direction);
        // Replaces the plain kSync_Upload that GetSyncPrefs has just chosen for uploading
        // everything.
        if (uploadAll) direction = kSync_UploadOverKnown;
    };
}

// Settings that were here already needed no transfer, but another user's may be in use.
bool AreReady(SyncSettings const& sync, bool haveTravelled) {
    // DoSync has already run when this is evaluated, so the sync object tells the state after it.
    // If nothing was transferred and user A is in sync, the command goes on while B is current,
    // but ends when A already is.
    return haveTravelled || (sync.WasInSync() && sync.GetLastUser() != CPreferences::GetCurrentUser());
}

// One that was cancelled ends only when its drive answers.
bool HasEnded(SyncSettings const& sync) {
    if (sync.SyncCompleted()) return true;
    Dialogs::DisplayNoteMessageBox(
        ZString(ZSyncSettings_MessageTitle),
        ZString("$$$/RWT/Frontend/SyncSettings/StillEnding=The sync that you cancelled still waits for the drive of "
                "your account. Please try again when the drive answers."));
    return false;
}

// His account may not be there, and he signs in to another one: somebody else's, perhaps.
SyncSettings::PrefsCallback AllOf(UTF16String const& owner, RWTFrontendMain& main) {
    // The owner is copied, because signing in may change the last user before this is called. The
    // exception comes before any kinds are chosen, so no upload is set up for another account.
    return [owner, upload = Kinds(main, true)](UTF16String const& user, int& kinds, SyncType& direction) {
        if (user != owner)
            throw qelcore::filesupport::file_exception(qelcore::utility::UTF16to8(
                ZString("$$$/RWT/Frontend/SyncSettings/OtherAccount=This is another account than that of \"@0\". "
                        "Nothing has been uploaded, and nothing cleared.",
                        {owner})));
        upload(user, kinds, direction);
    };
}

// Who signs in again sees what is in his account. He would miss what he had made here meanwhile.
void TellOfPresetsOutOfSight() {
    Dir const own(CPreferences::GetSystemPrefsDir(), CPreferences::GetPresetsSubFolderName());
    std::unordered_set<Guid> inSight;
    for (auto const& preset : EncoderHost::GetAllUserPresets()) inSight.insert(preset.GetUniqueID());
    // Presets are compared by their ID, not by file name. A file that cannot be read as a preset
    // counts as in sight, and an empty folder gives no message.
    bool const isInSight = std::ranges::all_of(own.Files(), [&](File const& file) {
        auto const preset = EncoderHost::FileBasedPresetHandler::ReadPresetFromFile(file.FullPath());
        return !preset || inSight.contains(preset->GetUniqueID());
    });
    if (isInSight) return;
    Dialogs::DisplayNoteMessageBox(
        ZString(ZSyncSettings_MessageTitle),
        ZString("$$$/RWT/Frontend/SyncSettings/OwnPresets=Some presets of this computer are not in your account. They "
                "stay in \"@0\", and you see them again after Clear Settings.",
                {own.FullPath()}));
}
}  // namespace

// ---- what the menu says

bool RWTFrontendMain::OnCommandEnabledFileSyncSettings(EnablementParms& parms) {
    UTF16String const user = GetSyncSettingsObject().GetLastUser();
    parms.enabled = true;
    // The entry bears the name of the last user, or the general title as long as there is none.
    parms.menuText = user.empty() ? ZString("$$$/RWT/Frontend/Menu_Item_SyncSettings=Sync Settings") : user;
    return true;
}

bool RWTFrontendMain::OnCommandEnabledFileSyncSettingsLastSync(EnablementParms& parms) {
    // Never enabled: the entry is there only to show the time.
    parms.enabled = false;
    parms.menuText = ZString("$$$/RWT/Frontend/SyncSettings/LastSyncTime=Last Sync: ") +
                     SyncSettings::MakeDisplayStringLastSyncTime(GetSyncSettingsObject().GetLastSyncTime());
    return true;
}

bool RWTFrontendMain::OnCommandEnabledWhenSynced(EnablementParms& parms) {
    parms.enabled = !GetSyncSettingsObject().GetLastUser().empty();
    return true;
}

// ---- what it does

bool RWTFrontendMain::OnCommandFileSyncSettingsSyncNow(int) {
    SyncSettings& sync = GetSyncSettingsObject();
    // Noted now, because SetUserPrefFile makes the user current further down.
    bool const wasSignedIn = !CPreferences::GetCurrentUser().empty();
    if (!SaveCurrentSettings()) return true;
    if (!HasEnded(sync)) return false;
    UTF16String const presets = foundation::AppUtils::GetUserPresetDir().FullPath();
    // Compared again after the transfer: if the stamp differs, preset files have changed and the
    // undo list is cleared. The path is taken before the user can change, so both stamps belong to
    // the same folder.
    auto const former = FileStamp::Of(presets);
    if (!AreReady(sync, sync.DoSync(Kinds(*this, false), IsPrimaryUser, false))) return true;
    // A new account had nothing to give: what is here becomes its settings.
    bool const isNew = !CPreferences::GetPrefsFile(sync.GetLastUser()).Exists();
    // For a user without a preferences file GetSyncPrefs has chosen a download. If there is still
    // no file after it, a second run uploads everything.
    if (isNew && !sync.DoSync(Kinds(*this, true), IsPrimaryUser, false)) {
        // Only the time of the attempt stays.
        sync.GoBackToUser(CPreferences::GetCurrentUser());
        return true;
    }
    // Must come before the refresh, which reads the preferences and presets of the current user.
    SetUserPrefFile(sync.GetLastUser(), sync.GetLastSyncTime());
    // To undo what was done to his presets would now change those that have come in their place.
    if (auto* const undoer = GetUndoManager(); undoer && FileStamp::Of(presets) != former) undoer->Clear();
    RefereshUIPostSyncSettings();
    if (!wasSignedIn) TellOfPresetsOutOfSight();
    return true;
}

bool RWTFrontendMain::OnCommandFileSyncSettingsSyncFromDiffAct(int) {
    // False when the user backs out, or when saving or uploading fails; then no new sync is
    // started.
    if (!UploadClearExistingUserSettings()) return true;
    SyncSettings& sync = GetSyncSettingsObject();
    if (AreReady(sync, sync.DoSync(Kinds(*this, false), IsPrimaryUser, true))) {
        SetUserPrefFile(sync.GetLastUser(), sync.GetLastSyncTime());
        RefereshUIPostSyncSettings();
        TellOfPresetsOutOfSight();
    }
    return true;
}

bool RWTFrontendMain::OnCommandFileSyncSettingsClearSettings(int) {
    ClearSettings();
    return true;
}

bool RWTFrontendMain::OnCommandFileSyncSettingsManageAccount(int) {
    GetSyncSettingsObject().DoManageSKAccount();
    return true;
}

void RWTFrontendMain::RefereshUIPostSyncSettings() {
    // The direction is set only if the user asked to have it remembered, so it is not read
    // otherwise.
    if (SyncType direction; GetSyncSettingsObject().UserSelectedRememberSyncType(direction))
        SyncPreferencesPage::SetSyncPref(direction);
    if (mRefreshAfterSync) mRefreshAfterSync();
    // The presets are read before their lists are announced, so that listeners do not fetch the
    // former ones.
    if (auto* const presets = GetPresetsUIManager()) presets->ReadPresetsAnew();
    EncoderHost::TellThatAllPresetListsChanged();
    SetUIBrightness();
    UpdateExternalNotificationManager();
    DoThemeChanged();
    // Sent last, when presets, brightness and theme are already those of the new settings.
    ZKL::StationUtils::BroadcastMessage(mStationID, UpdateFromPreferences{});
}

void RWTFrontendMain::ClearSettings() { UploadClearExistingUserSettings(); }

bool RWTFrontendMain::UploadClearExistingUserSettings() {
    SyncSettings& sync = GetSyncSettingsObject();
    if (!HasEnded(sync)) return false;
    auto const upload = sync.Ask(ZSyncSettings_MessageClear, ZSyncSettings_Upload, ZSyncSettings_DontUpload);
    if (upload == SyncSettings::Choice::kNone) return false;
    // The second choice skips this block and clears without an upload. After the first, a failure
    // to save or to upload ends the method before anything is deleted.
    if (upload == SyncSettings::Choice::kFirst) {
        if (!SaveCurrentSettings()) return false;
        if (!sync.UploadBeforeClearing(AllOf(sync.GetLastUser(), *this), IsPrimaryUser)) return false;
    }
    // Asked for while the last user is still known, as the message at the end needs it.
    UTF16String const folder = CPreferences::GetPrefsFile(sync.GetLastUser()).Parent().FullPath();
    // The order matters: RemoveDeletingPresets does nothing while the last user is still the
    // current one, and it asks the sync object for his name, so it has to run before the sync
    // settings are cleared.
    SetUserPrefFile({}, {});
    RemoveDeletingPresets();
    // A failure only leads to the message. The caller still gets true, since the user has already
    // been changed.
    bool const isGone = sync.ClearSyncSettings(true);
    RefereshUIPostSyncSettings();
    if (!isGone)
        Dialogs::DisplayStopMessageBox(
            ZString(ZSyncSettings_MessageTitle),
            ZString("$$$/RWT/Frontend/SyncSettings/NotCleared=Some settings are still on this computer, because their "
                    "files could not be deleted: \"@0\"",
                    {folder}));
    return true;
}

}  // namespace RWT::Frontend
