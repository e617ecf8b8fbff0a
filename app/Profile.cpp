#include "app/Profile.h"

#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"

namespace app::Profile {
using namespace RWT::foundation;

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
    std::size_t const skipped = from.FullPath().size();
    for (File const& file : from.Files(true)) {
        File const copy(to.FullPath() + file.FullPath().substr(skipped));
        if (copy.Parent().Create()) file.CopyTo(copy);
    }
}
}  // namespace

void Open() {
    OpenCurrentUser();
    SetIfAbsent(sKeyBatchSaveLocation, InProfile(u"Queue.xml"));
    SetIfAbsent(sKeyWatchFolderSaveLocation, InProfile(u"WatchFolders.xml"));
    SetIfAbsent(sKeyDelayedStart, false);
    SetIfAbsent(sKeyStartWhenIdle, false);
    SetIfAbsent(sPrefKeyPlayChimeOnDoneEncode, false);
    SetIfAbsent(sIdleTime, 5.0);
}

MovedPresets OpenCopy(Dir const& folder) {
    Dir const original = CPreferences::GetSystemPrefsDir();
    CopyFolder(original, folder);
    CPreferences::SetSystemPrefsDir(folder);
    OpenCurrentUser();
    auto* const preferences = CPreferences::GetInstance();
    preferences->Set(sKeyBatchSaveLocation, InProfile(u"Encode.xml"));
    preferences->Set(sKeyWatchFolderSaveLocation, InProfile(u"EncodeWatchFolders.xml"));
    preferences->Set(sPrefKeyPlayChimeOnDoneEncode, false);
    UTF16String const presets = RWTBatch::GetUserPresetsPath();
    return {original.FullPath() + presets.substr(folder.FullPath().size()), presets};
}

}  // namespace app::Profile
