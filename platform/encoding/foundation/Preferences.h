#pragma once

#include "platform/core/ShortNames.h"

namespace RWT::foundation {
// The current user's preferences. Any thread may read and write.; 1.102 names the keys
class CPreferences {
public:
    static CPreferences* GetInstance();

    // T: bool, std::int32_t, double, UTF8String, UTF16String.
    // False, and value stays as it was: the key is absent, or its text is no T. So value starts with the
    // reader's own fallback.
    template <class T> bool Get(UTF8String const& key, T& value) const;
    // reaches the disk by itself, soon
    template <class T> void Set(UTF8String const& key, T const& value);
    // absent: true
    bool GetIncludeCaptionsOnImport() const;
    void SetIncludeCaptionsOnImport(bool include);

    // now
    static Result SaveCurrentPrefs();

    // The user of the cloud account; empty: none, the machine's own file is current. Kept over restarts.
    static UTF16String GetCurrentUser();
    static void GetCurrentUser(UTF16String& user, UTF16String& lastSyncTime);
    // reads that user's file anew, also when he is current; writes nothing of the old one
    static void SetCurrentUser(UTF16String const& user, UTF16String const& lastSyncTime);
    // ask before an id from the account names a folder, app
    static bool IsUserFolderName(UTF16String const& user);

    // files for all users, and one folder for each user
    static Dir GetSystemPrefsDir();
    // before a session: forgets what was read; else $XDG_CONFIG_HOME/reelwright
    static void SetSystemPrefsDir(Dir const& folder);
    // Exists(): he has preferences here; "": the machine's own file
    static File GetPrefsFile(UTF16String const& user);
    // "Presets"
    static UTF16String GetPresetsSubFolderName();
};
}  // namespace RWT::foundation
