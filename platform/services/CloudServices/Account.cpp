/*
 * Keeps a user's settings in an account folder that several computers may share, and a list of the
 * accounts known on this one. Files lie under the hash of their bytes, and a contents list says
 * which of them count. An upload has to read the stored contents, add its files and only then call
 * Replace, which gives up when the list has changed since that read. A file that falls out of the
 * list outlives one more replacement before it is deleted. Links and a changed account id are
 * looked for before contents are read or replaced.
 */
#include "platform/services/CloudServices/Account.h"

#include <QCryptographicHash>
#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <sstream>
#include <system_error>

#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/FolderChange.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWT::CloudServices {
using namespace qelcore::filesupport;
using qelcore::ZString;
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;

namespace {
constexpr char const* kName = "Name";
constexpr char const* kID = "ID";
constexpr char const* kFolder = "Folder";
// Belongs to Contents.xml and holds a sub-list, whereas the key above is a single path in the list
// of known accounts.
constexpr char const* kFolders = "Folders";
constexpr char const* kFormer = "Former";
constexpr char const* kHasArrived = "HasArrived";

File InDir(Dir const& folder, UTF16String const& name) { return File(folder.FullPath() + u'/' + name); }
File AccountFile(Dir const& folder) { return InDir(folder, u"account.xml"); }
File ContentsFile(Dir const& folder) { return InDir(folder, u"Contents.xml"); }
Dir FilesFolder(Dir const& folder) { return Dir(folder, u"Files"); }
File KnownAccountsFile() { return InDir(commondirs::LogDir(), u"CloudAccounts.xml"); }

[[noreturn]] void ThrowUnreadable(UTF16String const& path, int error) {
    throw file_exception(UTF16to8(ZString("$$$/RWT/CloudServices/Unreadable=\"@0\" could not be read: @1.",
                                          {path, UTF8to16(std::generic_category().message(error))})));
}

// What is missing or cannot be examined counts as no link.
bool IsLink(UTF16String const& path) {
    std::error_code ignored;
    return std::filesystem::is_symlink(UTF16to8(path), ignored);
}

// Covers the entries directly in the account's folder. The single files under Files are checked by
// ReadFile.
void RefuseLinks(Dir const& account) {
    for (UTF16String const& path :
         {AccountFile(account).FullPath(), ContentsFile(account).FullPath(), FilesFolder(account).FullPath()})
        if (IsLink(path))
            throw file_exception(
                UTF16to8(ZString("$$$/RWT/CloudServices/HoldsLink=\"@0\" is a link, which could lead to other files of "
                                 "yours. Nothing has been changed.",
                                 {path})));
}

// Lower case only, as Hash writes it. Hashes from a list become file names in PathOf, so a path
// such as "../x" must not pass.
bool IsHash(UTF8String const& text) {
    constexpr std::size_t kDigits = 64;
    return text.size() == kDigits && text.find_first_not_of("0123456789abcdef") == text.npos;
}

// HashFiles and ReadContents share this test, so that a list made from the one is accepted by the
// other.
bool IsSettingsFileName(UTF8String const& name) {
    return !name.starts_with('.') && qelcore::utility::FileUtils::IsPlainFileName(UTF8to16(name));
}

void SaveContents(Dir const& folder, Contents const& contents, std::set<UTF8String> const& former) {
    PropList list;
    // The sub-list is made even for empty contents, because Read takes a list without it for
    // unreadable.
    WriteContents(contents, *list.GetOrCreateSubList(kFolders));
    UTF8String formerHashes;
    for (UTF8String const& hash : former) formerHashes.append(hash).append(" ");
    list.SetStringValue(kFormer, formerHashes);
    list.Save(ContentsFile(folder));
}
}  // namespace

UTF8String Hash(std::string_view bytes) {
    return QCryptographicHash::hash(QByteArrayView(bytes.data(), qsizetype(bytes.size())), QCryptographicHash::Sha256)
        .toHex()
        .toStdString();
}

UTF8String ReadSettingsFile(File const& file) {
    constexpr std::size_t kLargest = 64 << 20;
    UTF8String bytes;
    if (!ReadAll(file, kLargest, bytes)) ThrowUnreadable(file.FullPath(), errno);
    return bytes;
}

// A folder that cannot be read must not pass for an empty one: its files would be taken away on the other side.
FileHashes HashFiles(Dir const& folder, std::function<bool()> const& isCancelled) {
    std::error_code error;
    std::filesystem::directory_iterator entry(UTF16to8(folder.FullPath()), error);
    FileHashes files;
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error)) {
        // The files hashed so far come back with no sign that others are lacking. The caller has
        // to find out about the cancelling itself before it compares the result with anything.
        if (isCancelled && isCancelled()) return files;
        UTF8String const name = entry->path().filename();
        std::error_code unreadable;
        bool const isFile = entry->is_regular_file(unreadable);
        // A link whose target is missing, or a file deleted since it was listed, is passed over.
        // Other errors throw, since a file left out in silence would look like one the user has
        // deleted.
        bool const leadsNowhere = unreadable == std::errc::no_such_file_or_directory;
        if (unreadable && !leadsNowhere) ThrowUnreadable(UTF8to16(entry->path().native()), unreadable.value());
        if (!isFile || !IsSettingsFileName(name)) continue;
        files[name] = Hash(ReadSettingsFile(InDir(folder, UTF8to16(name))));
    }
    // A folder that cannot be opened, or a step that fails, ends the loop just as the last entry
    // does. Only the error tells them apart.
    if (error) ThrowUnreadable(folder.FullPath(), error.value());
    return files;
}

// "<hash> <name>/<hash> <name>/": no name holds the separator, and thousands of them are read at once.
bool ReadContents(PropList const& list, Contents& contents) {
    constexpr std::size_t kHash = 64;
    // Filled apart, so that entries before a damaged one do not reach the caller.
    Contents read;
    for (UTF8String const& folder : list.Keys()) {
        FileHashes& files = read[folder];
        UTF8String text;
        list.GetStringValue(folder, text);
        for (std::size_t start = 0, end; start < text.size(); start = end + 1) {
            end = text.find('/', start);
            // Each entry needs 64 digits, a space and its closing separator. A text that was cut
            // short lacks the last one and is refused as a whole.
            if (end == text.npos || end < start + kHash + 1) return false;
            UTF8String const hash = text.substr(start, kHash),
                             name = text.substr(start + kHash + 1, end - start - kHash - 1);
            if (!IsHash(hash) || !IsSettingsFileName(name)) return false;
            files[name] = hash;
        }
    }
    contents = std::move(read);
    return true;
}

void WriteContents(Contents const& contents, PropList& list) {
    for (auto const& [folder, files] : contents) {
        UTF8String text;
        for (auto const& [name, hash] : files) text.append(hash).append(" ").append(name).append("/");
        list.SetStringValue(folder, text);
    }
}

// ---- the folder

bool IsFreeForAccount(Dir const& folder) {
    std::error_code error;
    std::filesystem::directory_iterator entry(UTF16to8(folder.FullPath()), error);
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error))
        if (!entry->path().filename().native().starts_with('.')) return false;
    // A folder that is missing or cannot be listed is not free either.
    return !error;
}

std::optional<Account> Account::Find(Dir const& folder) {
    PropList facts;
    UTF8String name, id;
    if (!facts.Load(AccountFile(folder)) || !facts.GetStringValue(kName, name) || !facts.GetStringValue(kID, id))
        return {};
    Guid const guid = Guid::StringToGUID(id);
    // CheckIsThere tells accounts apart by their ids, so one with an empty id must not count as an
    // account.
    if (name.empty() || guid == Guid()) return {};
    return Account(folder, UTF8to16(name), guid);
}

Account Account::Create(Dir const& folder, UTF16String const& name) {
    Account account(folder, name, Guid::CreateUnique());
    PropList facts;
    facts.SetStringValue(kName, UTF16to8(name));
    facts.SetStringValue(kID, account.mID.AsUTF8());
    // The contents come first because Find knows an account by account.xml. When this is cut short
    // in between, the folder is no account yet, rather than one without a list.
    SaveContents(folder, {}, {});
    facts.Save(AccountFile(folder));
    return account;
}

Account::Stored Account::Read() const {
    CheckIsThere();
    Stored stored;
    PropList list;
    // A damaged or missing list does not throw. The contents are empty then, so callers must look
    // at isReadable before they take that for an account without files.
    stored.isReadable = list.Load(ContentsFile(mFolder)) && list.FindSubList(kFolders) &&
                        ReadContents(*list.FindSubList(kFolders), stored.contents);
    UTF8String former;
    list.GetStringValue(kFormer, former);
    std::istringstream hashes(former);
    for (UTF8String hash; hashes >> hash;)
        if (IsHash(hash)) stored.former.insert(hash);
    return stored;
}

File Account::PathOf(UTF8String const& hash) const { return InDir(FilesFolder(mFolder), UTF8to16(hash)); }

std::optional<UTF8String> Account::ReadFile(UTF8String const& hash) const {
    if (!PathOf(hash).Exists() || IsLink(PathOf(hash).FullPath())) return {};
    try {
        UTF8String bytes = ReadSettingsFile(PathOf(hash));
        // The name tells what the bytes must be, so a file that has arrived only in part is found
        // out here.
        if (Hash(bytes) == hash) return bytes;
    } catch (file_exception const&) {
        // As good as not there.
    }
    return {};
}

void Account::AddFile(UTF8String const& hash, std::string_view bytes) const {
    RefuseLinks(mFolder);
    File const file = PathOf(hash);
    // Create makes no folder for the files; the first file does. A missing one may also mean that
    // the whole account has gone, so that is checked before anything is made in its place.
    if (!file.Parent().Exists()) {
        CheckIsThere();
        file.Parent().Create();
    }
    WriteNewFile(file, bytes);
}

// Where a drive was there may still be a folder. What is written into that has not left the computer.
void Account::CheckIsThere() const {
    RefuseLinks(mFolder);
    auto const there = Find(mFolder);
    // The id is compared as well, since another account may have come into the same folder.
    if (there && there->mID == mID) return;
    throw file_exception(UTF16to8(ZString(
        "$$$/RWT/CloudServices/AccountGone=The folder of your account is not there: \"@0\"", {mFolder.FullPath()})));
}

// Say the old contents use A and B, with C as former, and the new ones use B and D. Then A becomes
// former, B and D stay, and C is deleted. A goes with the next replacement unless it is used again
// by then.
bool Account::Replace(Stored const& old, Contents const& contents) const {
    std::set<UTF8String> used, former;
    for (auto const& [folder, files] : contents)
        for (auto const& [name, hash] : files) used.insert(hash);
    for (auto const& [folder, files] : old.contents)
        for (auto const& [name, hash] : files)
            if (!used.contains(hash)) former.insert(hash);

    // Stands before the list is saved, which must not name files that have not reached the disk.
    FlushDisk(mFolder);
    // Reads the list anew, since old may date from before a long upload. This also throws when the
    // account has gone meanwhile.
    if (Read().contents != old.contents) return false;
    SaveContents(mFolder, contents, former);
    // Comes after saving: until then the stored list still names these files as former, and
    // another computer may count on them.
    for (UTF8String const& hash : old.former)
        if (!used.contains(hash) && !former.contains(hash)) PathOf(hash).Delete();
    return true;
}

// ---- on this computer

std::optional<KnownAccounts::Entry> KnownAccounts::Find(UTF16String const& userID) {
    PropList list;
    ReadSettings(KnownAccountsFile(), list);
    PropList const* const entry = list.FindSubList(UTF16to8(userID));
    UTF8String folder, id;
    // An entry that lacks its folder or its id is treated like none.
    if (!entry || !entry->GetStringValue(kFolder, folder) || !entry->GetStringValue(kID, id)) return {};
    return Entry{Dir(UTF8to16(folder)), Guid::StringToGUID(id)};
}

UTF16String KnownAccounts::FindUser(Account const& account) {
    PropList list;
    ReadSettings(KnownAccountsFile(), list);
    UTF16String inItsPlace;
    for (UTF8String const& userID : list.SubListNames()) {
        PropList const& entry = *list.FindSubList(userID);
        UTF8String folder, id, name = userID;  // earlier versions kept no name
        entry.GetStringValue(kFolder, folder);
        entry.GetStringValue(kID, id);
        entry.GetStringValue(kName, name);
        // The id settles it at once. A match by folder and name is only kept in mind, because a
        // later entry may still have the id.
        if (id == account.GetID().AsUTF8()) return UTF8to16(userID);
        if (Dir(UTF8to16(folder)) == account.GetFolder() &&
            qelcore::utility::CaseInsensitive::NaturalStringEquals(UTF8to16(name), account.GetName()))
            inItsPlace = UTF8to16(userID);
    }
    return inItsPlace;
}

UTF16String KnownAccounts::Remember(Account const& account) {
    constexpr std::size_t kLongest = 60;
    PropList list;
    ReadSettings(KnownAccountsFile(), list);
    UTF16String userID = FindUser(account);
    if (userID.empty()) {
        // The name comes from outside, and two people may have the same.
        UTF16String wanted = qelcore::utility::FileUtils::ReplaceIllegalFileNameCharacters(account.GetName());
        // The cut can split a surrogate pair. Going through UTF-8 and back gives the name the form
        // it will have when it is read from the list, where it is a UTF-8 key.
        wanted = UTF8to16(UTF16to8(wanted.substr(0, kLongest)));
        // A name of nothing but dots and spaces is erased whole, as the search then finds no
        // position, and becomes "User".
        wanted.erase(0, wanted.find_first_not_of(u". "));
        if (wanted.empty()) wanted = u"User";
        userID = wanted;
        // Tries "Ann", "Ann 2", "Ann 3" and so on, until a name is neither in the list nor refused
        // by the preferences.
        for (int number = 2; list.FindSubList(UTF16to8(userID)) || !foundation::CPreferences::IsUserFolderName(userID);
             ++number)
            userID = wanted + u" " + qelcore::utility::NumberToString(number);
    }

    // For a known user this is his old entry. Folder, id and name are overwritten, but a
    // HasArrived that is there stays, so an account that took the place of his does not arrive
    // again.
    PropList& entry = *list.GetOrCreateSubList(UTF16to8(userID));
    entry.SetStringValue(kFolder, UTF16to8(account.GetFolder().FullPath()));
    entry.SetStringValue(kID, account.GetID().AsUTF8());
    entry.SetStringValue(kName, UTF16to8(account.GetName()));
    KnownAccountsFile().Parent().Create();
    list.Save(KnownAccountsFile());
    return userID;
}

bool KnownAccounts::NoteArrival(UTF16String const& userID) {
    PropList list;
    ReadSettings(KnownAccountsFile(), list);
    PropList* const entry = list.FindSubList(UTF16to8(userID));
    int hasArrived = 0;
    // It counts that the value is there, not what it is. A user who is not in the list has no
    // arrival to note.
    if (!entry || entry->GetIntValue(kHasArrived, hasArrived)) return false;
    entry->SetIntValue(kHasArrived, 1);
    // A failure stands in the error log, and he arrives once more.
    std::ignore = WriteSettings(KnownAccountsFile(), list);
    return true;
}
}  // namespace RWT::CloudServices
