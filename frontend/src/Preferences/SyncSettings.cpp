/*
 * Runs one sync of a user's settings with the account, and clears or compares them. DoSync guards
 * the run and restores the former user on failure; Run signs in, asks the callback what to carry
 * and stages the folders, and RunTransfer shows the progress until the operation is done or given
 * up. What passes between these steps lies in members such as mLast, mStagingDir and mSyncType, so
 * only one run may be under way. Comparisons with the account are packed into functions that a
 * worker can call without touching this object.
 */
#include "frontend/src/Preferences/SyncSettings.h"

#include <algorithm>
#include <filesystem>

#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Finally.h"
#include "platform/core/qelcore/FolderChange.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"
#include "platform/toolkit/qelui/utility/Desktop.h"
#include "platform/workspace/ulk/KeyCommandManager.h"

namespace RWT {
using foundation::CPreferences;
using qelcore::ZString;
using qelcore::filesupport::file_exception;
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;
using namespace CloudServices;

namespace {
constexpr char16_t const* kWorkspacesFolder = u"SavedWorkspaces";
constexpr char16_t const* kShortcutsFolder = u"Shortcuts";
constexpr char const* kWindowFile = "AppPrefs.xml";

Ref<ICloudServicesManager> CreateManager() {
    return ZKL::CreateClassInstanceRef(kCloudServicesManagerID).Query<ICloudServicesManager>();
}

// The folder in which the user's preferences file lies. An empty name leads to the folder of the
// computer itself, which MakeComparison makes use of.
Dir UserFolder(UTF16String const& user) { return CPreferences::GetPrefsFile(user).Parent(); }

enum Care { kQuickly, kInOneStep };
// Settings that the user never had have no file, and nothing is copied. kQuickly does not wait for the disk: there may
// be thousands of files, and whoever copies them flushes once.
void CopyFile(File const& file, Dir const& target, Care care) {
    File const copy(target.FullPath() + u'/' + file.Name());
    std::error_code error;
    // Both ways report failure as false, the second because it is given an error code instead of
    // throwing. The check below can thus treat them alike: a missing source is passed over, any
    // other failure throws.
    bool const done = care == kInOneStep
                          ? file.CopyTo(copy)
                          : std::filesystem::copy_file(UTF16to8(file.FullPath()), UTF16to8(copy.FullPath()),
                                                       std::filesystem::copy_options::overwrite_existing, error);
    if (done || !file.Exists()) return;
    throw file_exception(
        UTF16to8(ZString("$$$/RWT/Frontend/SyncSettings/NotCopied=\"@0\" could not be copied to \"@1\".",
                         {file.FullPath(), target.FullPath()})));
}

// What has come from his account is not mixed with what is here.
void AddFirstFiles(Dir const& source, Dir const& target) {
    // An empty target is filled without asking the account. Files that are there but were never
    // transferred do not prevent copying, and those of the same name are overwritten.
    bool const isFromAccount = !target.Files().empty() && CreateManager()->HasBeenTransferred(target, target.Name());
    if (isFromAccount) return;
    for (File const& file : source.Files()) CopyFile(file, target, kQuickly);
}

// Hidden files do not count, and a folder without files holds nothing either, since all_of is true
// for an empty list.
bool HoldsNothing(Dir const& folder) {
    return std::ranges::all_of(folder.Files(true),
                               [](File const& file) { return ZKL::PathUtils::IsHidden(file.FullPath()); });
}
}  // namespace

// Only the name and the time are known at first. The guid and the token stay empty until a session
// supplies them.
SyncSettings::SyncSettings(UTF16String const& lastUser, UTF16String const& lastSyncTime)
    : mLast{lastUser, {}, {}}, mLastSyncTime(lastSyncTime) {}

// Returns false at once while another run is active or a cancelled operation is still working,
// because both would share the staging folder and the members.
bool SyncSettings::DoSync(PrefsCallback const& getSyncPrefs,
                          std::function<bool(UTF16String const&)> const& isPrimaryUser, bool signInAgain) {
    if (!SyncCompleted()) return false;
    if (auto* const logger = qelcore::config::UsageLogger::Get()) logger->LogEvent("SyncSettings", {}, "Invoked");
    Identity const former = mLast;
    mSyncCompleted = false;
    mWasInSync = false;
    mProceed = true;
    bool done = false;
    // Runs on every way out, also after the message box below, so a DoSync started while that box
    // is open is refused. A run that found everything in sync returns false too, yet keeps the new
    // user.
    qelcore::Finally const end([&] {
        mSyncCompleted = true;
        if (!done && !mWasInSync) mLast = former;
    });
    try {
        // With signInAgain the session gets an empty identity and cannot build on the last user,
        // who is still kept in `former` for the way back.
        done = Run(getSyncPrefs, isPrimaryUser, signInAgain ? Identity() : former);
    } catch (std::exception const& error) {
        Frontend::Dialogs::DisplayStopMessageBox(ZString(ZSyncSettings_MessageTitle), UTF8to16(error.what()));
    }
    return done;
}

bool SyncSettings::Run(PrefsCallback const& getSyncPrefs, std::function<bool(UTF16String const&)> const& isPrimaryUser,
                       Identity const& identity) {
    auto const manager = CreateManager();
    if (!manager) return false;
    auto const session = manager->OpenSession(UIUtils::GetTopLevelModalOrMainWindow(), GetLogo(), identity.user,
                                              identity.guid, identity.token, isPrimaryUser);
    if (!session || !session->IsSignedIn()) return false;
    // It becomes the name of a folder, which is deleted with all it holds when the settings are cleared.
    if (!CPreferences::IsUserFolderName(session->GetUserID())) {
        qelcore::debug::ReportError("No folder can have the name of this user: " + UTF16to8(session->GetUserID()));
        return false;
    }
    // Has to come before mLast is overwritten, as the comparison needs the former user. A
    // direction remembered for one user must not decide for another.
    if (session->GetUserID() != mLast.user) mRememberSyncType = false;
    mLast = {session->GetUserID(), session->GetUserGUID(), session->GetAuthToken()};
    SetLastSyncTime();
    int kinds = 0;
    // Set before the callback, which receives both by reference: if it leaves them alone, nothing
    // is carried and the direction is to be asked for.
    mSyncType = kSync_Ask;
    getSyncPrefs(mLast.user, kinds, mSyncType);

    mStagingDir = UserFolder(mLast.user);
    // Must be found out before staging, which may copy files into this folder and make a new user
    // look like an old one.
    bool const isNewHere = HoldsNothing(mStagingDir);
    bool done = false;
    // Stands before the staging so that an exception from there is cleaned up as well. A folder
    // that already held settings is kept even when the run fails.
    qelcore::Finally const end([&] {
        OnFileSyncDone();
        // What was only collected for this run would pass for the user's settings the next time.
        if (!done && isNewHere) mStagingDir.Delete();
    });
    auto const folders = StagePrefFilesForSync(mLast.user, kinds, mSyncType);
    done =
        RunTransfer(session->CreateSyncOperation(mSyncType, mStagingDir.FullPath(), folders, MakeDirectionCallback()));
    return done;
}

// Keeps the operation in mOperation after returning, since a cancelled one may still be at work
// and SyncCompleted has to ask it. For the same reason its error is rethrown only once it has
// ended; DoSync shows it.
bool SyncSettings::RunTransfer(Ref<SyncOperation> operation) {
    mProgress =
        new Frontend::BatchProgressDialog(UIUtils::GetTopLevelModalOrMainWindow(), ZString(ZSyncSettings_MessageTitle),
                                          ZString(ZSyncSettings_PreparingSyncMessage), operation);
    qelcore::Finally const end([this] { mProgress = nullptr; });
    mOperation = operation;
    mProgress->BeginBatchOperation(Frontend::BatchProgressDialog::kAtOnce);
    if (operation->HasEnded()) operation->RethrowError();
    return operation->HasTransferred() && mProceed;
}

std::vector<UTF16String> SyncSettings::StagePrefFilesForSync(UTF16String const& user, int kinds, SyncType direction) {
    Dir const workspaces(mStagingDir, kWorkspacesFolder), presets(mStagingDir, CPreferences::GetPresetsSubFolderName());
    // All three folders are made whatever `kinds` says; only the list at the end depends on it.
    bool const isThere = workspaces.Create() && presets.Create();
    Dir const shortcuts = ulk::uisupport::KeyboardShortcutFileHelper::MakeKeyboardSubDir(mStagingDir);
    if (!isThere || !shortcuts.Exists())
        throw file_exception(UTF16to8(ZString(
            "$$$/RWT/Frontend/SyncSettings/NoFolder=The folder \"@0\" could not be made.", {mStagingDir.FullPath()})));

    // His first settings are those with which he has worked until now.
    bool const isUpload = direction == kSync_Upload || direction == kSync_UploadOverKnown;
    // Only an upload for a user without a preferences file starts from the current user's
    // settings. For a download they would merely be in the way of what is coming.
    if (isUpload && !CPreferences::GetPrefsFile(user).Exists()) {
        Dir const own = UserFolder(CPreferences::GetCurrentUser());
        if (kinds & kWorkspaces) AddFirstFiles(Dir(own, kWorkspacesFolder), workspaces);
        if (kinds & kShortcuts) AddFirstFiles(Dir(own, kShortcutsFolder), shortcuts);
        if (kinds & kPresets) AddFirstFiles(foundation::AppUtils::GetUserPresetDir(), presets);
        // Last of all: with this file he counts as a user who has his settings here.
        if (kinds & kPreferences) {
            CopyFile(File(own.FullPath() + u'/' + UTF8to16(kWindowFile)), mStagingDir, kQuickly);
            // The files so far were copied without waiting for the disk. They have to be on it
            // before the preferences file appears, or a breakdown could leave a user who seems
            // complete but lacks files. If it happens earlier, the next upload simply copies
            // again.
            qelcore::filesupport::FlushDisk(mStagingDir);
            CopyFile(CPreferences::GetPrefsFile(CPreferences::GetCurrentUser()), mStagingDir, kInOneStep);
        }
    }
    // `kinds` is a sum of flags: 12 is 4 + 8 and gives the folders of workspaces and shortcuts.
    // The preferences are represented by the staging folder itself.
    std::vector<UTF16String> folders;
    if (kinds & kPreferences) folders.push_back(mStagingDir.FullPath());
    if (kinds & kWorkspaces) folders.push_back(workspaces.FullPath());
    if (kinds & kShortcuts) folders.push_back(shortcuts.FullPath());
    if (kinds & kPresets) folders.push_back(presets.FullPath());
    return folders;
}

void SyncSettings::OnFileSyncDone() { ulk::uisupport::KeyboardShortcutFileHelper::RestorePlainName(mStagingDir); }

// Guid and token are dropped, as they belong to the account that is being left; the next run
// begins with the name alone.
void SyncSettings::GoBackToUser(UTF16String const& user) {
    mLast = {user, {}, {}};
    mRememberSyncType = false;
}

bool SyncSettings::ClearSyncSettings(bool forget) {
    // Not just a shortcut: UserFolder would turn an empty name into the computer's own folder, and
    // the next line would delete that.
    if (mLast.user.empty()) return true;
    // A name that cannot be a folder has nothing here to delete and counts as gone. With `forget`
    // the user is dropped even if the disk keeps some files, and the result still tells of it.
    bool const isGone = !CPreferences::IsUserFolderName(mLast.user) || UserFolder(mLast.user).Delete();
    if (!forget) return isGone;
    mLast.user.clear();
    mLastSyncTime.clear();
    mRememberSyncType = false;  // it was his preference, not the next one's
    return isGone;
}

void SyncSettings::DoManageSKAccount() const {
    auto const manager = CreateManager();
    // An empty path, from a missing manager or an account without a folder, leads to the text
    // about signing in. A path whose folder does not exist leads to the other text, which names
    // it.
    Dir const folder = manager ? manager->GetAccountFolder(mLast.user) : Dir();
    if (folder.Exists()) return qelui::utility::FileUtils::RevealFolder(folder.FullPath());
    Frontend::Dialogs::DisplayNoteMessageBox(
        ZString(ZSyncSettings_MessageTitle),
        folder.FullPath().empty()
            ? ZString("$$$/RWT/Frontend/SyncSettings/NotSignedIn=You are not signed in. The first sync asks for an "
                      "account.")
            : ZString("$$$/RWT/Frontend/SyncSettings/AccountGone=The folder of your account is not there: \"@0\"",
                      {folder.FullPath()}));
}

std::function<Comparison()> SyncSettings::MakeComparison(bool withPreferences) const {
    Dir const folder = UserFolder(mLast.user);
    UTF16String const presets = CPreferences::GetPresetsSubFolderName();
    std::vector<SettingsPart> parts{
        // Those of the computer stay when his are cleared.
        {.folder = Dir(folder, presets), .copies = Dir(UserFolder({}), presets)},
        {.folder = Dir(folder, kShortcutsFolder),
         .nameInAccount = ulk::uisupport::KeyboardShortcutFileHelper::GetOSSpecificFolderName()},
        // Nobody need upload because a panel has become wider, but a workspace that is nowhere else would be lost.
        {.folder = Dir(folder, kWorkspacesFolder), .isLayout = [](UTF8String const&) { return true; }}};
    if (withPreferences)
        parts.push_back({.folder = folder, .isLayout = [](UTF8String const& name) { return name == kWindowFile; }});
    // Everything is captured by value, and the manager is made here and not in the worker. The
    // function therefore stays usable when mLast changes or this object goes.
    return [manager = CreateManager(), user = mLast.user, folder, parts] {
        return manager ? manager->CompareWithAccount(user, folder, parts) : Comparison();
    };
}

bool SyncSettings::IsHisWorkInAccount() const {
    constexpr int kLongestWait = 5000;
    struct Answer {
        qelcore::threads::Gate isKnown;
        Comparison found;
    };
    // Shared with the worker, because after a timeout this function returns while the comparison
    // may still write its result.
    auto const answer = std::make_shared<Answer>();
    qelcore::threads::AsyncExecutor worker;
    worker.AsyncCall([answer, compare = MakeComparison(false)] {
        qelcore::debug::RunGuarded("Comparing settings", [&] { answer->found = compare(); });
        answer->isKnown.Open();
    });
    // The order matters: `found` may be read only after the gate has opened, as the worker could
    // be writing to it before.
    return answer->isKnown.PassThrough(kLongestWait) && answer->found.isKept;
}

bool SyncSettings::UploadBeforeClearing(PrefsCallback const& uploadAll,
                                        std::function<bool(UTF16String const&)> const& isPrimaryUser) {
    auto const found = std::make_shared<Comparison>();
    // If the waiting ends without a result, nothing is known about the account, so the settings
    // have to stay.
    if (!qelui::utility::WaitForWork([found, compare = MakeComparison(true)] { *found = compare(); })) return false;
    // With news only in the account there is nothing to save here, and an upload would replace the
    // newer settings with older ones.
    if (found->hasNewsThere && !found->hasWorkHere) return true;
    // DoSync also returns false when there was nothing to transfer. mWasInSync tells that case
    // from a failure, and then clearing loses nothing.
    return DoSync(uploadAll, isPrimaryUser, false) || mWasInSync;
}

bool SyncSettings::NoteArrival() const {
    auto const manager = CreateManager();
    return manager && manager->NoteArrival(mLast.user);
}

void SyncSettings::HandlePictureSupplyMessage(qelui::controls::UI_PictureSupplyMessage* message) {
    message->SetImage(UIUtils::GetThemeImageFromName("SkyloomOne_40x32"));
}

// The function is bound to this object, which therefore has to outlive the boxes that ask for the
// picture.
MessageFunction SyncSettings::GetLogo() {
    return qelui::ui::BindMessageFunction(&SyncSettings::HandlePictureSupplyMessage, this);
}

}  // namespace RWT
