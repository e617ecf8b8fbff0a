/*
 * Opens the user's profile, or puts a temporary copy in its place for a run that must not change
 * it. Open settles where the queue and the watch folders are saved. Copy duplicates the folder,
 * points the preferences at the duplicate and opens the user again from there. Later code asks the
 * preferences for their folder and so works on the copy without knowing it.
 */
#include "app/Profile.h"

#include <cstdlib>
#include <filesystem>
#include <stdexcept>

#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/FileCopy.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/encoding/foundation/Preferences.h"

namespace app::Profile {
using namespace RWT::foundation;
namespace fs = std::filesystem;

namespace {
// The queue and the watch folders lie in the profile until somebody says otherwise. One that was copied from another
// computer names the folder that it had there.
void PutIntoProfile(Preference<UTF16String> const& preference, UTF16String const& path) {
    UTF16String present;
    bool const isKnown = CPreferences::GetInstance()->Get(preference, present);
    File const former(present), own(path);
    // If the profile is /home/b/prefs, a saved /home/a/prefs/Queue.xml is replaced once
    // /home/a/prefs is gone. A saved /mnt/x/Jobs.xml stays, even if its folder is missing.
    bool const hasMoved =
        former.Name() == own.Name() && former.Parent().Name() == own.Parent().Name() && !former.Parent().Exists();
    if (!isKnown || hasMoved) CPreferences::GetInstance()->Set(preference, path);
}

void OpenCurrentUser() {
    UTF16String user, lastSyncTime;
    CPreferences::GetCurrentUser(user, lastSyncTime);
    CPreferences::SetCurrentUser(user, lastSyncTime);
}

UTF16String InProfile(char16_t const* name) { return CPreferences::GetSystemPrefsDir().FullPath() + u"/" + name; }

// Gives the reason when one cannot be copied.
UTF16String CopyFiles(Dir const& from, Dir const& to) {
    UTF16String error;
    for (File const& file : from.Files(true)) {
        // Keeps subfolders: from /p to /t, /p/a/b.xml becomes /t/a/b.xml.
        UTF16String const copy = to.FullPath() + file.FullPath().substr(from.FullPath().size());
        if (!ZKL::ResultSucceeded(RWTBatch::CopyFile(
                file.FullPath(), {copy}, [](auto) { return true; }, error)))
            break;
    }
    return error;
}

Dir TemporaryFolder() {
    // An empty variable counts as unset.
    char const* const folder = std::getenv("TMPDIR");
    return Dir(qelcore::utility::UTF8to16(folder && *folder ? folder : "/tmp"));
}

[[noreturn]] void Refuse(UTF16String const& reason) {
    throw std::runtime_error(qelcore::utility::UTF16to8(qelcore::ZString(
        "$$$/RWT/App/NoCopyOfProfile=Nothing was encoded: the preferences cannot be copied to the temporary folder.^n"
        "@0: @1",
        {TemporaryFolder().FullPath(), reason})));
}
}  // namespace

void Open() {
    RWTBatch::WorkFolder::DeleteAbandoned(TemporaryFolder());
    OpenCurrentUser();
    PutIntoProfile(sKeyBatchSaveLocation, InProfile(u"Queue.xml"));
    PutIntoProfile(sKeyWatchFolderSaveLocation, InProfile(u"WatchFolders.xml"));
}

Copy::Copy() {
    Dir const original = CPreferences::GetSystemPrefsDir();
    if (!TemporaryFolder().Exists())
        Refuse(qelcore::ZString("$$$/RWT/Batch/FolderGone=The folder is no longer there."));
    try {
        mFolder = std::make_unique<RWTBatch::WorkFolder>(TemporaryFolder(), Guid::CreateUnique());
        // Before the first file is copied, so that other users cannot read the preferences at any
        // moment.
        fs::permissions(qelcore::utility::UTF16to8(mFolder->Get().FullPath()), fs::perms::owner_all);
    } catch (fs::filesystem_error const& error) {
        Refuse(qelcore::utility::UTF8to16(error.code().message()));
    }
    if (UTF16String const error = CopyFiles(original, mFolder->GetResults()); !error.empty()) Refuse(error);
    // From here on InProfile names paths in the copy.
    CPreferences::SetSystemPrefsDir(mFolder->GetResults());
    OpenCurrentUser();
    auto* const preferences = CPreferences::GetInstance();
    // Another name than Queue.xml, which was copied along: the films waiting in the user's own
    // queue are not loaded.
    preferences->Set(sKeyBatchSaveLocation, InProfile(u"Encode.xml"));
    preferences->Set(sKeyWatchFolderSaveLocation, InProfile(u"EncodeWatchFolders.xml"));
    preferences->Set(sPrefKeyPlayChimeOnDoneEncode, false);
    mNewPresets = RWTBatch::GetUserPresetsPath();
    // Swaps the front of the path: with the copy in /t/r and the original in /p, /t/r/x becomes
    // /p/x.
    mOldPresets = original.FullPath() + mNewPresets.substr(mFolder->GetResults().FullPath().size());
}

}  // namespace app::Profile
