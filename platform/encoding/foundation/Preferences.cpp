/*
 * Holds the settings of the current user and those of this computer as two lists of texts, and
 * moves them between memory and their files. Begin and SetCurrentUser decide whose file is
 * current, and ReadValues loads it. Get and Set turn texts into typed values and back while they
 * hold mMutex for the list. A Set that alters something queues one Save on the main thread, which
 * copies the changed list under mMutex and writes the copy without it. Where both locks are
 * needed, mFileMutex also covers the disk work, so the user and the folder cannot change during a
 * Save.
 */
#include "platform/encoding/foundation/Preferences.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <optional>
#include <utility>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/FolderChange.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/foundation/AppUtils.h"

namespace RWT::foundation {
namespace {
using qelcore::filesupport::FileStamp, qelcore::filesupport::ReadSettings, qelcore::filesupport::WriteSettings;
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;

constexpr char16_t const* kPreferencesFile = u"Preferences.xml";
constexpr char16_t const* kCurrentUserFile = u"CurrentUser.xml";
constexpr char16_t const* kComputerFile = u"Computer.xml";
constexpr char16_t const* kPresetsFolder = u"Presets";
constexpr char const* kUser = "User";
constexpr char const* kLastSyncTime = "LastSyncTime";

// The application's own files and folders beside those of the users. "Shortcutsmac" is there while a sync runs.
constexpr std::array<std::u16string_view, 12> kOwnNames{
    kPreferencesFile,    kCurrentUserFile, kComputerFile, u"PresetTree.xml",  u"AppPrefs.xml", u"Queue.xml",
    u"WatchFolders.xml", kPresetsFolder,   u"Metadata",   u"SavedWorkspaces", u"Shortcuts",    u"Shortcutsmac"};

// What earlier versions kept with the user's own choices, before this computer had a file for its own. Nothing is added
// here.
constexpr std::array<std::string_view, 8> kOnceOfTheUser{"BatchSaveLocation",
                                                         "WatchFolderInfoSaveLocation",
                                                         "ExportPresetApplyToAll",
                                                         "OutputFilePath",
                                                         "UseOutputFilePath",
                                                         "OuputFolderSaveLocation",
                                                         "PantryThinningTemplateFilePath",
                                                         "TopLevelThinningTemplateFilePath"};

// Belongs to the one CPreferences and its locks.
struct ComputerValues {
    File file;
    PropList list;
    // Save clears this before it writes and sets it again when the writing fails.
    bool changed = false;
};
ComputerValues& Computer() {
    static auto* const values = new ComputerValues;
    return *values;
}

// Takes the whole text or nothing: as an int32, "12" gives 12, while "12px" stops before the end
// and "" holds no number, so both give an empty optional. A bool must be exactly "true" or
// "false".
template <class T> std::optional<T> FromText(UTF8String const& text) {
    if constexpr (std::is_same_v<T, UTF8String>) {
        return text;
    } else if constexpr (std::is_same_v<T, UTF16String>) {
        return UTF8to16(text);
    } else if constexpr (std::is_same_v<T, bool>) {
        if (text == "true") return true;
        if (text == "false") return false;
        return {};
    } else {
        T number{};
        auto const end = text.data() + text.size();
        auto const [stop, error] = std::from_chars(text.data(), end, number);
        if (error != std::errc{} || stop != end) return {};
        return number;
    }
}

template <class T> UTF8String ToText(T const& value) {
    if constexpr (std::is_same_v<T, UTF8String>) {
        return value;
    } else if constexpr (std::is_same_v<T, UTF16String>) {
        return UTF16to8(value);
    } else if constexpr (std::is_same_v<T, bool>) {
        return value ? "true" : "false";
    } else {
        // Without a precision, to_chars writes the shortest text that from_chars reads back as the
        // same double, so 0.1 is stored as "0.1". The longest double takes 24 characters, so 64
        // are enough.
        char text[64];
        return {text, std::to_chars(text, text + sizeof text, value).ptr};
    }
}

File InFolder(Dir const& folder, std::u16string_view name) {
    return File(ZKL::PathUtils::AddTrailingSlash(folder.FullPath()).append(name));
}

// A user's folder is deleted with all it holds when his settings are cleared.
bool IsFreeForUser(Dir const& folder, UTF16String const& user) {
    // The name becomes one folder directly in the preferences folder, so a user called "Presets"
    // is refused: that folder is the application's.
    if (!qelcore::utility::FileUtils::IsPlainFileName(user) || std::ranges::count(kOwnNames, user) > 0) return false;
    UTF16String const path = InFolder(folder, user).FullPath();
    // A name with nothing on the disk yet is free, and so is one that already has a folder.
    // Something there that is no folder makes it unusable.
    return !ZKL::PathUtils::ExistsOnDisk(path) || ZKL::PathUtils::IsDirectory(path);
}
}  // namespace

CPreferences* CPreferences::GetInstance() {
    static auto* const instance = new CPreferences;  // late threads still ask it
    return instance;
}

CPreferences::CPreferences() { Begin(Dir::PrefDir()); }

void CPreferences::Begin(Dir const& folder) {
    std::scoped_lock lock(mFileMutex, mMutex);
    // The folder and then the user must be set before ReadValues, because FileOf builds the path
    // from both.
    mFolder = folder;
    UTF8String user, lastSyncTime;
    PropList stored;
    Read(InFolder(mFolder, kCurrentUserFile), stored);
    stored.GetStringValue(kUser, user);
    stored.GetStringValue(kLastSyncTime, lastSyncTime);
    mUser = UTF8to16(user);
    mLastSyncTime = UTF8to16(lastSyncTime);
    // The stored name is checked again, since the file may have been changed by hand.
    // IsUserFolderName would not do here: it asks GetInstance, which may still be running this
    // constructor, and it locks mMutex, which is held already.
    if (!mUser.empty() && !IsFreeForUser(mFolder, mUser)) mUser.clear();
    ReadValues();
    // A fresh value also drops the list and the changed mark that belonged to the former folder.
    Computer() = {InFolder(mFolder, kComputerFile)};
    if (Read(Computer().file, Computer().list)) return;
    // Without a readable computer file, these come from the user's values, so ReadValues has to
    // run first. The copies do not set the changed mark: they are written with the next altered
    // computer value or by SaveCurrentPrefs.
    for (std::string_view const name : kOnceOfTheUser)
        if (UTF8String text; mValues.GetStringValue(name, text)) Computer().list.SetStringValue(name, text);
}

bool CPreferences::Read(File const& file, PropList& values) {
    // Asked before the reading, so that it tells how things stood then. A file that was missing is
    // no damage; one that was there and could not be read is noted for TakeDamagedFiles.
    bool const isThere = file.Exists();
    bool const isRead = ReadSettings(file, values);
    if (isThere && !isRead) mDamagedFiles.push_back(file.FullPath());
    return isRead;
}

void CPreferences::ReadValues() {
    File const file = FileOf(mUser);
    // A transfer of his settings may have been killed in the middle. The error log tells of a failure.
    std::ignore = qelcore::filesupport::FolderChange::Finish(file.Parent());
    // Emptied first, so that nothing of the former user remains when the new one has no file.
    // Changes that were not saved are lost here.
    mValues = {};
    Read(file, mValues);
    // Save compares the file with this stamp to see whether somebody else has written it since.
    mStamp = FileStamp::Of(file.FullPath());
    mChanged = false;
    qelcore::config::SetClientPrefsDir(file.Parent().FullPath());
}

// For the user "ann" this is ann/Preferences.xml in the folder, and for the empty user
// Preferences.xml in the folder itself.
File CPreferences::FileOf(UTF16String const& user) const {
    if (user.empty()) return InFolder(mFolder, kPreferencesFile);
    return InFolder(Dir(mFolder, user), kPreferencesFile);
}

template <class T> bool CPreferences::Get(Preference<T> const& preference, T& value) const {
    UTF8String text;
    {
        // The lock covers the lookup, which fills a text of our own; the conversion needs no lock.
        std::scoped_lock lock(mMutex);
        PropList const& values = preference.owner == kOfThisComputer ? Computer().list : mValues;
        if (!values.GetStringValue(preference.name, text)) return false;
    }
    auto found = FromText<T>(text);
    if (found) value = std::move(*found);
    return found.has_value();
}

template <class T> void CPreferences::Set(Preference<T> const& preference, std::type_identity_t<T> const& value) {
    UTF8String const text = ToText(value);
    std::scoped_lock lock(mMutex);
    bool const ofComputer = preference.owner == kOfThisComputer;
    PropList& values = ofComputer ? Computer().list : mValues;
    // An equal text is no change: it neither marks the list nor queues a save.
    if (UTF8String old; values.GetStringValue(preference.name, old) && old == text) return;
    values.SetStringValue(preference.name, text);
    (ofComputer ? Computer().changed : mChanged) = true;
    // One queued call serves all changes made before it runs: after three quick Sets, the first
    // has queued the Save and the other two return here.
    if (std::exchange(mSaveQueued, true)) return;
    // A failure stands in the error log, and the next change tries again.
    qelcore::threads::AsyncCallFromMainThread([] { std::ignore = GetInstance()->Save(false); });
}

// The templates are defined in this file, so other files can link just the types listed here. A
// new type needs a line for Get and one for Set, and FromText and ToText must be able to convert
// it.
template bool CPreferences::Get(Preference<bool> const&, bool&) const;
template bool CPreferences::Get(Preference<std::int32_t> const&, std::int32_t&) const;
template bool CPreferences::Get(Preference<double> const&, double&) const;
template bool CPreferences::Get(Preference<UTF8String> const&, UTF8String&) const;
template bool CPreferences::Get(Preference<UTF16String> const&, UTF16String&) const;
template void CPreferences::Set(Preference<bool> const&, bool const&);
template void CPreferences::Set(Preference<std::int32_t> const&, std::int32_t const&);
template void CPreferences::Set(Preference<double> const&, double const&);
template void CPreferences::Set(Preference<UTF8String> const&, UTF8String const&);
template void CPreferences::Set(Preference<UTF16String> const&, UTF16String const&);

bool CPreferences::GetIncludeCaptionsOnImport() const { return GetOr(sIncludeCaptionsOnImport); }

void CPreferences::SetIncludeCaptionsOnImport(bool include) { Set(sIncludeCaptionsOnImport, include); }

Result CPreferences::SaveCurrentPrefs() { return GetInstance()->Save(true); }

Result CPreferences::Save(bool always) {
    std::scoped_lock fileLock(mFileMutex);
    std::unique_lock lock(mMutex);
    // Save(true) leaves the mark alone, because the queued call is still to come. It is cleared
    // before the lists are copied, so a Set that comes after a copy queues a new call.
    if (!always) mSaveQueued = false;
    Result computerResult = ZKL::kResult_OK;
    if (always || Computer().changed) {
        ComputerValues const computer = Computer();
        // Cleared before the lock is released: a Set during the writing marks the list again, and
        // its change is not lost.
        Computer().changed = false;
        lock.unlock();
        computerResult = WriteSettings(computer.file, computer.list);
        lock.lock();
        if (!ZKL::ResultSucceeded(computerResult)) Computer().changed = true;
    }
    // mMutex was free during the writing, but mUser and mFolder are still the same, since they
    // change under mFileMutex as well. If the stamp differs below, the changes stay in memory and
    // stay marked.
    File const file = FileOf(mUser);
    // Another program, such as a sync, may have put a newer file there, or taken it away.
    if (!always && (!mChanged || FileStamp::Of(file.FullPath()) != mStamp)) return computerResult;
    // The same pattern as above: copy, clear the mark, write without mMutex.
    PropList const values = mValues;
    mChanged = false;
    lock.unlock();

    Result const result = WriteSettings(file, values);

    lock.lock();
    // The stamp is renewed after our own writing, or the next Save would take this file for
    // somebody else's.
    if (ZKL::ResultSucceeded(result))
        mStamp = FileStamp::Of(file.FullPath());
    else
        mChanged = true;
    // When both writings fail, the caller gets the failure of the user's file.
    return ZKL::ResultSucceeded(result) ? computerResult : result;
}

UTF16String CPreferences::GetCurrentUser() {
    auto* self = GetInstance();
    std::scoped_lock lock(self->mMutex);
    return self->mUser;
}

void CPreferences::GetCurrentUser(UTF16String& user, UTF16String& lastSyncTime) {
    auto* self = GetInstance();
    // One lock for both, so that the time belongs to the user it is given with.
    std::scoped_lock lock(self->mMutex);
    user = self->mUser;
    lastSyncTime = self->mLastSyncTime;
}

void CPreferences::SetCurrentUser(UTF16String const& user, UTF16String const& lastSyncTime) {
    // Checked before the locks are taken, because IsUserFolderName locks mMutex itself and a
    // std::mutex cannot be locked twice by one thread. A refused name leaves the current user as
    // he was.
    if (!user.empty() && !IsUserFolderName(user)) {
        qelcore::debug::ReportError("No folder can have the name of this user: " + UTF16to8(user));
        return;
    }
    auto* self = GetInstance();
    std::scoped_lock lock(self->mFileMutex, self->mMutex);
    self->mUser = user;
    self->mLastSyncTime = lastSyncTime;
    File const file = InFolder(self->mFolder, kCurrentUserFile);
    PropList stored;
    stored.SetStringValue(kUser, UTF16to8(user));
    stored.SetStringValue(kLastSyncTime, UTF16to8(lastSyncTime));
    // A failure stands in the error log, and the user holds until the program ends. Signing out deletes the file, since
    // that works on a full disk, too.
    if (user.empty())
        file.Delete();
    else
        std::ignore = WriteSettings(file, stored);
    // Comes after mUser is set, since that decides which file is read. It also clears mChanged, so
    // a Save still queued from the former user does not write his values into the new file.
    self->ReadValues();
}

// GetSystemPrefsDir returns a copy and releases the lock, so the disk is asked without it.
bool CPreferences::IsUserFolderName(UTF16String const& user) { return IsFreeForUser(GetSystemPrefsDir(), user); }

Dir CPreferences::GetSystemPrefsDir() {
    auto* self = GetInstance();
    std::scoped_lock lock(self->mMutex);
    return self->mFolder;
}

// If nobody has asked for the instance before, its constructor first reads the usual folder, and
// Begin then replaces all that.
void CPreferences::SetSystemPrefsDir(Dir const& folder) { GetInstance()->Begin(folder); }

File CPreferences::GetPrefsFile(UTF16String const& user) {
    // A name that cannot be a folder gives an empty File. As in SetCurrentUser, this has to happen
    // before the lock.
    if (!user.empty() && !IsUserFolderName(user)) return {};
    auto* self = GetInstance();
    std::scoped_lock lock(self->mMutex);
    return self->FileOf(user);
}

std::vector<UTF16String> CPreferences::TakeDamagedFiles() {
    auto* self = GetInstance();
    std::scoped_lock lock(self->mMutex);
    // Hands the list over and leaves an empty one, so each damaged file is told once.
    return std::exchange(self->mDamagedFiles, {});
}

UTF16String CPreferences::GetPresetsSubFolderName() { return kPresetsFolder; }
}  // namespace RWT::foundation
