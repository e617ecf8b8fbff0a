#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "platform/core/ShortNames.h"

namespace RWT::CloudServices {
// The files of a folder: names, and the SHA-256 of what is in them.
using FileHashes = std::map<UTF8String, UTF8String>;
// By the names of the folders.
using Contents = std::map<UTF8String, FileHashes>;

UTF8String Hash(std::string_view bytes);
// Throws file_exception. Hidden files and sub-folders are passed over. Asks before each file, and stops there when the
// user has cancelled.
FileHashes HashFiles(Dir const& folder, std::function<bool()> const& isCancelled = {});
UTF8String ReadSettingsFile(File const& file);
// False and unchanged when it is damaged, or names what no file can be called.
bool ReadContents(PropList const& list, Contents& contents);
void WriteContents(Contents const& contents, PropList& list);

// Nothing but hidden files is in it, such as a sync service keeps there.
bool IsFreeForAccount(Dir const& folder);

// The folder that is an account:
//     account.xml     the user's name, and the account's id
//     Files/<hash>    each file under the SHA-256 of what is in it
//     Contents.xml    which of them are the user's settings; replaced in one step when an upload is complete
// So an upload that was cut short, and files that a sync service has not brought yet, leave what was there whole. A new
// account has a list, too: without one it has not arrived yet. The folder itself may be a link, but nothing in it:
// whoever can write there could lead an upload to other files of the user.
class Account {
public:
    // Empty: the folder is no account.
    static std::optional<Account> Find(Dir const& folder);
    // Throws file_exception.
    static Account Create(Dir const& folder, UTF16String const& name);

    Dir const& GetFolder() const { return mFolder; }
    UTF16String const& GetName() const { return mName; }
    Guid const& GetID() const { return mID; }

    struct Stored {
        Contents contents;
        // Files of the contents before these. Another computer may just be about to use them again.
        std::set<UTF8String> former;
        bool isReadable = true;
    };
    // Throws file_exception when there are links, or when the account has gone.
    Stored Read() const;
    // Empty: it is not there, or not whole.
    std::optional<UTF8String> ReadFile(UTF8String const& hash) const;
    // Both throw file_exception, also when the account has gone meanwhile.
    void AddFile(UTF8String const& hash, std::string_view bytes) const;
    // False and unchanged when another computer has replaced the old contents meanwhile.
    bool Replace(Stored const& old, Contents const& contents) const;

private:
    Account(Dir folder, UTF16String name, Guid const& id)
        : mFolder(std::move(folder)), mName(std::move(name)), mID(id) {}
    File PathOf(UTF8String const& hash) const;
    void CheckIsThere() const;

    Dir mFolder;
    UTF16String mName;
    Guid mID;
};

// The accounts that were used on this computer, by the users' folder names.
class KnownAccounts {
public:
    struct Entry {
        Dir folder;
        Guid accountID;
    };
    // Empty: nobody has signed in under this name.
    static std::optional<Entry> Find(UTF16String const& userID);
    // Whose account this is; empty when it is new here. Whoever signs in on another computer before his sync service
    // has brought the folder makes a second account in it, and the service keeps one of the two. So one that has come
    // into the place of his, with his name, is his as well.
    static UTF16String FindUser(Account const& account);
    // The user's folder name. When the account is new here, that is one that is free.
    static UTF16String Remember(Account const& account);
    // True the first time.
    static bool NoteArrival(UTF16String const& userID);
};
}  // namespace RWT::CloudServices
