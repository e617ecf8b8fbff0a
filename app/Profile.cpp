#include "app/Profile.h"

#include <filesystem>
#include <stdexcept>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"

namespace app::Profile {
using namespace RWT::foundation;
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;
namespace fs = std::filesystem;

namespace {
template <class T> void SetIfAbsent(char const* key, T const& value) {
    T present{};
    if (!CPreferences::GetInstance()->Get(key, present)) CPreferences::GetInstance()->Set(key, value);
}

void OpenCurrentUser() {
    UTF16String user, lastSyncTime;
    CPreferences::GetCurrentUser(user, lastSyncTime);
    CPreferences::SetCurrentUser(user, lastSyncTime);
}

UTF16String InProfile(char16_t const* name) { return CPreferences::GetSystemPrefsDir().FullPath() + u"/" + name; }

void CopyFolder(Dir const& from, Dir const& to) {
    for (File const& file : from.Files(true)) {
        fs::path const copy = UTF16to8(to.FullPath() + file.FullPath().substr(from.FullPath().size()));
        fs::create_directories(copy.parent_path());
        fs::copy_file(UTF16to8(file.FullPath()), copy);
    }
}

Dir TemporaryFolder() { return Dir(UTF8to16(fs::temp_directory_path().native())); }
}  // namespace

void Open() {
    qelcore::debug::RunGuarded("Tidying up", [] { RWTBatch::WorkFolder::DeleteAbandoned(TemporaryFolder()); });
    OpenCurrentUser();
    SetIfAbsent(sKeyBatchSaveLocation, InProfile(u"Queue.xml"));
    SetIfAbsent(sKeyWatchFolderSaveLocation, InProfile(u"WatchFolders.xml"));
    SetIfAbsent(sKeyDelayedStart, false);
    SetIfAbsent(sKeyStartWhenIdle, false);
    SetIfAbsent(sPrefKeyPlayChimeOnDoneEncode, false);
    SetIfAbsent(sIdleTime, 5.0);
}

Copy::Copy() {
    Dir const original = CPreferences::GetSystemPrefsDir();
    try {
        mFolder = std::make_unique<RWTBatch::WorkFolder>(TemporaryFolder(), Guid::CreateUnique());
        fs::permissions(UTF16to8(mFolder->Get().FullPath()), fs::perms::owner_all);
        CopyFolder(original, mFolder->GetResults());
    } catch (fs::filesystem_error const& error) {
        fs::path const& place = error.path2().empty() ? error.path1() : error.path2();
        throw std::runtime_error(UTF16to8(qelcore::ZString(
            "$$$/RWT/App/NoCopyOfProfile=Nothing was encoded: the preferences cannot be copied to the temporary folder."
            "^n@0: @1",
            {UTF8to16(place.native()), UTF8to16(error.code().message())})));
    }
    CPreferences::SetSystemPrefsDir(mFolder->GetResults());
    OpenCurrentUser();
    auto* const preferences = CPreferences::GetInstance();
    preferences->Set(sKeyBatchSaveLocation, InProfile(u"Encode.xml"));
    preferences->Set(sKeyWatchFolderSaveLocation, InProfile(u"EncodeWatchFolders.xml"));
    preferences->Set(sPrefKeyPlayChimeOnDoneEncode, false);
    mNewPresets = RWTBatch::GetUserPresetsPath();
    mOldPresets = original.FullPath() + mNewPresets.substr(mFolder->GetResults().FullPath().size());
}

}  // namespace app::Profile
