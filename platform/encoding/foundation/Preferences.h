#pragma once

#include <mutex>
#include <type_traits>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/FileCare.h"
#include "platform/core/qelcore/PropList.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/foundation/PreferenceKeys.h"

namespace RWT::foundation {
// What the current user has chosen of PreferenceKeys.h. Any thread may read and write.
class CPreferences {
public:
    static CPreferences* GetInstance();

    // What he chose, or else what is usual, also when the stored text is no T.
    template <class T> static T GetOr(Preference<T> const& preference) {
        T value = preference.usual;
        GetInstance()->Get(preference, value);
        return value;
    }
    // False, and value stays as it was: he has not chosen, or the stored text is no T.
    template <class T> bool Get(Preference<T> const& preference, T& value) const;
    // Reaches the disk by itself, soon.
    template <class T> void Set(Preference<T> const& preference, std::type_identity_t<T> const& value);

    bool GetIncludeCaptionsOnImport() const;
    void SetIncludeCaptionsOnImport(bool include);

    // Now, whatever happened to the file meanwhile.
    static Result SaveCurrentPrefs();

    // The user of the cloud account, kept over restarts. Empty: none, the machine's own file is current.
    static UTF16String GetCurrentUser();
    static void GetCurrentUser(UTF16String& user, UTF16String& lastSyncTime);
    // Reads that user's file anew, also when he is current, and writes nothing of the old one.
    static void SetCurrentUser(UTF16String const& user, UTF16String const& lastSyncTime);
    // Ask this before an id from the account names a folder.
    static bool IsUserFolderName(UTF16String const& user);

    // Holds the files for all users, and one folder for each user.
    static Dir GetSystemPrefsDir();
    // For a new session: forgets what was read. Until then it is $XDG_CONFIG_HOME/reelwright.
    static void SetSystemPrefsDir(Dir const& folder);
    // It exists when he has preferences here. "" gives the machine's own file.
    static File GetPrefsFile(UTF16String const& user);
    // Damaged files that were put aside since it was last asked; their settings are the usual ones again.
    static std::vector<UTF16String> TakeDamagedFiles();
    static UTF16String GetPresetsSubFolderName();

private:
    CPreferences();
    void Begin(Dir const& folder);
    // The next ones need the lock.
    File FileOf(UTF16String const& user) const;
    void ReadValues();
    bool Read(File const& file, PropList& values);
    Result Save(bool always);

    std::mutex mFileMutex;  // for whoever changes or saves files; taken before mMutex
    mutable std::mutex mMutex;
    Dir mFolder;
    UTF16String mUser, mLastSyncTime;
    PropList mValues;
    std::vector<UTF16String> mDamagedFiles;
    qelcore::filesupport::FileStamp mStamp;  // when the values were last read or written
    bool mChanged = false;
    bool mSaveQueued = false;
};
}  // namespace RWT::foundation
