#include "platform/services/CloudServices/Transfer.h"

#include <algorithm>
#include <set>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/FolderChange.h"
#include "platform/core/qelcore/Localizer.h"

namespace RWT::CloudServices {
using namespace qelcore::filesupport;
using qelcore::ZString;
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;

namespace {
constexpr char const* kSettings = "Settings";

// Hidden, so it stays on this computer.
File RecordFile(Dir const& settingsFolder) { return File(settingsFolder.FullPath() + u"/.transferred.xml"); }

Contents ReadRecord(Dir const& settingsFolder) {
    PropList list;
    Contents record;
    if (list.Load(RecordFile(settingsFolder))) ReadContents(list, record);
    return record;
}

FileHashes const& FilesOf(Contents const& contents, UTF8String const& folder) {
    static FileHashes const none;
    auto const found = contents.find(folder);
    return found == contents.end() ? none : found->second;
}

// Since the last transfer, of which the record tells.
bool HasNews(Account::Stored const& there, Contents const& record, UTF8String const& folder) {
    return !there.isReadable || FilesOf(there.contents, folder) != FilesOf(record, folder);
}

[[noreturn]] void ThrowIncomplete(Account const& account) {
    throw file_exception(UTF16to8(ZString(
        "$$$/RWT/CloudServices/Incomplete=The settings in \"@0\" are not complete. The service that carries this "
        "folder may still be at work. Nothing has been changed; please try again later.",
        {account.GetFolder().FullPath()})));
}
}  // namespace

Transfer::Transfer(Account const& account, SyncType direction, Dir const& settingsFolder,
                   std::vector<Dir> const& folders, DirectionCallback ask)
    : mAccount(account), mDirection(direction), mSettingsFolder(settingsFolder), mAsk(std::move(ask)) {
    for (Dir const& folder : folders) {
        if (folder == settingsFolder)
            mFolders.push_back({folder, kSettings, {}});
        else
            mFolders.push_back({folder, UTF16to8(folder.Name()), folder.Name() + u'/'});
    }
}

UTF16String Transfer::GetDescription() { return ZString("$$$/RWT/CloudServices/Comparing=Comparing settings"); }

void Transfer::Run() {
    NotifyProgress(0, GetDescription());
    // One that was killed is completed first.
    { FolderChange const earlier(mSettingsFolder); }
    Contents here;
    if (!HashAll(here)) return;
    // An answer does not hold for what another computer uploads while the question is open, or while this one uploads.
    while (!mHasTransferred && !GetAbort()) {
        Account::Stored const there = mAccount.Read();
        SyncType direction = mDirection == kSync_UploadOverKnown ? AskAboutNews(there) : mDirection;
        bool const isSame = IsSame(here, there);
        if (GetAbort() || !mAsk(direction, !isSame) || direction == kSync_Ask) return;
        // To upload without a question was no word about what comes into the account from now on.
        if (mDirection == kSync_Upload) mDirection = kSync_Ask;
        if (mAccount.Read().contents != there.contents) continue;
        mSteps = 0;
        mTotal = 1;
        for (auto const& [folder, files] : direction == kSync_Upload ? here : there.contents) mTotal += files.size();
        direction == kSync_Upload ? Upload(there) : Download(here, there);
    }
}

SyncType Transfer::AskAboutNews(Account::Stored const& there) const {
    Contents const record = ReadRecord(mSettingsFolder);
    bool const hasNews =
        std::ranges::any_of(mFolders, [&](Listed const& listed) { return HasNews(there, record, listed.name); });
    return hasNews ? kSync_Ask : kSync_Upload;
}

bool Transfer::HashAll(Contents& here) const {
    for (Listed const& listed : mFolders) {
        if (GetAbort()) return false;
        here[listed.name] = HashFiles(listed.folder, [this] { return GetAbort(); });
    }
    return !GetAbort();
}

bool Transfer::IsSame(Contents const& here, Account::Stored const& there) const {
    if (!there.isReadable) return false;
    for (Listed const& listed : mFolders)
        if (FilesOf(here, listed.name) != FilesOf(there.contents, listed.name)) return false;
    // The list alone is no proof that its files have arrived.
    for (Listed const& listed : mFolders)
        for (auto const& [name, hash] : FilesOf(there.contents, listed.name))
            if (!GetAbort() && !mAccount.ReadFile(hash)) return false;
    return true;
}

void Transfer::Upload(Account::Stored const& there) {
    NotifyStep(ZString("$$$/RWT/CloudServices/Uploading=Uploading settings"));
    Contents contents = there.contents;
    for (Listed const& listed : mFolders) {
        FileHashes& files = contents[listed.name];
        files.clear();
        // Anew: what was compared may have changed while the user was asked.
        for (auto const& [name, compared] : HashFiles(listed.folder, [this] { return GetAbort(); })) {
            if (GetAbort()) return;
            UTF8String const bytes = ReadSettingsFile(File(listed.folder.FullPath() + u'/' + UTF8to16(name)));
            UTF8String const hash = Hash(bytes);
            if (!mAccount.ReadFile(hash)) mAccount.AddFile(hash, bytes);
            files[name] = hash;
            NotifyStep();
        }
    }
    if (!GetAbort() && mAccount.Replace(there, contents)) Conclude(contents);
}

void Transfer::Download(Contents const& here, Account::Stored const& there) {
    if (!there.isReadable) ThrowIncomplete(mAccount);
    NotifyStep(ZString("$$$/RWT/CloudServices/Downloading=Downloading settings"));
    FolderChange change(mSettingsFolder);
    for (Listed const& listed : mFolders) {
        // One that was never uploaded is left alone.
        if (!there.contents.contains(listed.name)) continue;
        FileHashes const &mine = FilesOf(here, listed.name), &wanted = FilesOf(there.contents, listed.name);
        for (auto const& [name, hash] : wanted) {
            if (GetAbort()) return;
            NotifyStep();
            if (auto const present = mine.find(name); present != mine.end() && present->second == hash) continue;
            auto const bytes = mAccount.ReadFile(hash);
            if (!bytes) ThrowIncomplete(mAccount);
            change.Write(listed.path + UTF8to16(name), *bytes);
        }
        for (auto const& [name, hash] : mine)
            if (!wanted.contains(name)) change.Delete(listed.path + UTF8to16(name));
    }
    // Nobody expects other settings after he has cancelled.
    DoUnlessAborted([&] {
        change.Commit();
        Conclude(there.contents);
    });
}

void Transfer::Conclude(Contents const& contents) {
    mHasTransferred = true;
    // Without the new record the old one holds, and more counts as never transferred than is so. Likewise for the kinds
    // of settings that took no part: what the account has got of them since is not known here.
    qelcore::debug::RunGuarded("Keeping what was transferred", [&] {
        Contents record = ReadRecord(mSettingsFolder);
        for (Listed const& listed : mFolders) {
            record.erase(listed.name);
            if (auto const found = contents.find(listed.name); found != contents.end()) record.insert(*found);
        }
        PropList list;
        WriteContents(record, list);
        list.Save(RecordFile(mSettingsFolder));
    });
}

void Transfer::NotifyStep(UTF16String const& description) {
    std::size_t const before = mSteps++ * 100 / mTotal, now = mSteps * 100 / mTotal;
    if (now != before || !description.empty())
        NotifyProgress(std::min(float(mSteps) / float(mTotal), 1.0f), description);
}

bool Transfer::HasBeenTransferred(Dir const& folder, UTF16String const& nameInAccount) {
    if (!folder.Exists()) return true;
    Contents const record = ReadRecord(folder.Parent());
    UTF8String const name = UTF16to8(nameInAccount);
    FileHashes const& transferred = FilesOf(record, name);
    return std::ranges::all_of(HashFiles(folder), [&](auto const& file) {
        auto const known = transferred.find(file.first);
        return known != transferred.end() && known->second == file.second;
    });
}

Comparison Transfer::Compare(Account const& account, Dir const& settingsFolder,
                             std::vector<SettingsPart> const& parts) {
    Contents const record = ReadRecord(settingsFolder);
    Account::Stored const there = account.Read();
    Comparison found{true, false, false};
    for (SettingsPart const& part : parts) {
        UTF8String const name = part.folder == settingsFolder ? kSettings
                                : part.nameInAccount.empty()  ? UTF16to8(part.folder.Name())
                                                              : UTF16to8(part.nameInAccount);
        found.hasNewsThere = found.hasNewsThere || HasNews(there, record, name);
        if (!part.folder.Exists()) continue;
        FileHashes const here = HashFiles(part.folder), &stored = FilesOf(there.contents, name),
                         &transferred = FilesOf(record, name);
        std::set<UTF8String> copies;
        if (part.copies.Exists())
            for (auto const& [file, hash] : HashFiles(part.copies)) copies.insert(hash);
        for (auto const& [file, hash] : here) {
            auto const kept = stored.find(file), known = transferred.find(file);
            // The list alone is no proof that the file has arrived.
            bool const isThere = kept != stored.end() && account.ReadFile(kept->second);
            bool const isLayout = part.isLayout(file);
            bool const isKept = isThere && (isLayout || kept->second == hash);
            bool const isKnown = known != transferred.end() && (isLayout || known->second == hash);
            // What another computer replaces is listed as a former file until the next upload, and then deleted. So a
            // file that is there without being listed comes from an upload that a sync service has put aside.
            bool const isPutAside = !isKept && !there.former.contains(hash) && account.ReadFile(hash);
            found.isKept = found.isKept && (isKept || copies.contains(hash));
            found.hasWorkHere = found.hasWorkHere || !isThere || !isKnown || isPutAside;
        }
        // To delete is work, too.
        for (auto const& [file, hash] : transferred) found.hasWorkHere = found.hasWorkHere || !here.contains(file);
    }
    return found;
}
}  // namespace RWT::CloudServices
