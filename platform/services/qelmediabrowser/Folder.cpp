#include "platform/services/qelmediabrowser/Folder.h"

#include <dirent.h>
#include <sys/stat.h>

#include <algorithm>
#include <optional>
#include <ranges>
#include <string_view>
#include <unordered_map>
#include <unordered_set>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/media/BE/Serialize.h"
#include "platform/media/ML/ImportableFileTypes.h"
#include "platform/toolkit/qelui/utility/Desktop.h"

namespace qelmediabrowser {
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;

namespace {
constexpr unsigned kImport = 0x4D424349, kStitch = 0x4D424343, kWatch = 0x4D424357, kReveal = 0x4D424352;

// More than a screen shows.
constexpr std::size_t kFirst = 60, kMany = 1000;

bool StandsBefore(Entry const& a, Entry const& b) {
    bool const aFirst = a.kind == Entry::kFolder, bFirst = b.kind == Entry::kFolder;
    if (aFirst != bFirst) return aFirst;
    return qelcore::utility::CaseInsensitive::NaturalStringLessThan(a.name, b.name);
}

// Of files, by what their names end in; nothing when it is none that can be shown. Thousands of files have few endings.
class KindsOfFiles {
public:
    std::optional<Entry::Kind> Of(std::string const& name) {
        std::size_t const point = name.rfind('.');
        std::string const ending = point == std::string::npos ? "" : name.substr(point);
        auto const known = mKinds.find(ending);
        return known != mKinds.end() ? known->second : mKinds[ending] = Ask(UTF8to16(name));
    }

private:
    static std::optional<Entry::Kind> Ask(UTF16String const& name) {
        if (ML::ImportableFileTypeUtils::IsFennickProject(name)) return Entry::kProject;
        if (EncoderHost::IsImportableFile(name)) return Entry::kClip;
        return {};
    }

    std::unordered_map<std::string, std::optional<Entry::Kind>> mKinds;
};

// What the folder itself says about an entry costs nothing; a link has to be followed.
unsigned char GetType(DIR* folder, dirent const& file) {
    if (file.d_type != DT_LNK && file.d_type != DT_UNKNOWN) return file.d_type;
    struct stat status {};
    if (fstatat(dirfd(folder), file.d_name, &status, 0) != 0) return DT_UNKNOWN;
    return S_ISDIR(status.st_mode) ? DT_DIR : S_ISREG(status.st_mode) ? DT_REG : DT_UNKNOWN;
}

UTF16String MakeAddress(UTF16String const& project, Guid const& id) {
    return u"TXSource://local@" + project + u"/" + UTF8to16(BE::ValueToText(id));
}
}  // namespace

std::shared_ptr<Folder const> Folder::Read(UTF16String path, Take const& takeFirst) {
    auto const folder = std::make_shared<Folder>();
    while (path.size() > 1 && !ZKL::PathUtils::ExistsOnDisk(path)) path = Dir(path).Parent().FullPath();
    folder->mPath = path.empty() ? u"/" : path;
    folder->mIsProject = ML::ImportableFileTypeUtils::IsFennickProject(path) && !ZKL::PathUtils::IsDirectory(path);
    folder->mIsProject ? folder->ReadProject() : folder->ReadFiles(takeFirst);
    return folder;
}

std::shared_ptr<Folder const> Folder::Awaited(UTF16String const& path) {
    auto const folder = std::make_shared<Folder>();
    folder->mPath = path;
    folder->mIsAwaited = true;
    return folder;
}

void Folder::ReadFiles(Take const& takeFirst) {
    if (!ZKL::PathUtils::IsDirectory(mPath)) mPath = Dir(mPath).Parent().FullPath();
    std::unique_ptr<DIR, int (*)(DIR*)> const folder(opendir(UTF16to8(mPath).c_str()), closedir);
    mIsReadable = bool(folder);
    // As the folder gives them, one behind the other: objects for thousands of names need new memory, which takes
    // longer than reading. They are made when the first rows are on the screen.
    std::string names;
    std::vector<std::pair<std::size_t, Entry::Kind>> found;
    KindsOfFiles kinds;
    while (dirent const* const file = folder ? readdir(folder.get()) : nullptr) {
        if (file->d_name[0] == '.') continue;
        unsigned char const type = GetType(folder.get(), *file);
        auto const kind = type == DT_DIR   ? Entry::kFolder
                          : type == DT_REG ? kinds.Of(file->d_name)
                                           : std::optional<Entry::Kind>();
        if (!kind) continue;
        found.emplace_back(names.size(), *kind);
        names.append(file->d_name).push_back('\0');
    }
    auto const entries = found | std::views::transform([&](auto const& place) {
                             return Entry{UTF8to16(names.c_str() + place.first), {}, place.second};
                         });
    if (takeFirst && found.size() >= kMany) {
        auto const first = std::make_shared<Folder>();
        first->mPath = mPath;
        first->mIsReadable = true;
        first->mEntries.resize(kFirst);
        std::ranges::partial_sort_copy(entries, first->mEntries, StandsBefore);
        first->AddDetails();
        takeFirst(first);
    }
    mEntries.assign(entries.begin(), entries.end());
    std::ranges::sort(mEntries, StandsBefore);
    AddDetails();
}

void Folder::AddDetails() {
    UTF16String const prefix = ZKL::PathUtils::AddTrailingSlash(mPath);
    for (Entry& entry : mEntries) {
        entry.path = prefix + entry.name;
        struct stat status {};
        if (entry.kind == Entry::kClip && stat(UTF16to8(entry.path).c_str(), &status) == 0)
            entry.changed = status.st_ctim.tv_sec * 1000000000 + status.st_ctim.tv_nsec;
    }
}

void Folder::ReadProject() {
    Ref<BE::IProject> project;
    Ref<BE::IProjectLoadStatus> status;
    mIsReadable = ZKL::ResultSucceeded(BE::ReadProject(mPath, project, status));
    if (!mIsReadable) return;
    auto const add = [&](auto const& self, Ref<BE::IProjectItemContainer> const& bin) -> void {
        for (Ref<BE::IProjectItem> const& item : bin->GetItems()) {
            if (auto const inner = item.Query<BE::IProjectItemContainer>()) {
                self(self, inner);
                continue;
            }
            BE::ISequenceRef const sequence = BE::ProjectItemUtils::GetSequence(item);
            UTF16String const address = MakeAddress(mPath, sequence ? sequence->GetID() : item->GetUniqueID());
            mEntries.push_back({item->GetName(), address, sequence ? Entry::kSequence : Entry::kClip});
            mItems[address] = item;
        }
    };
    add(add, project->GetRootItem());
}

Entry const* Folder::Find(UTF16String const& path) const {
    auto const found = std::ranges::find(mEntries, path, &Entry::path);
    return found == mEntries.end() ? nullptr : &*found;
}

Ref<BE::IProjectItem> Folder::FindItem(UTF16String const& address) const {
    auto const found = mItems.find(address);
    return found == mItems.end() ? Ref<BE::IProjectItem>() : found->second;
}

bool Folder::OnMenuItemID(unsigned id, std::vector<UTF16String> const&) const {
    if (!mIsProject || id != kReveal) return false;
    qelui::utility::FileUtils::RevealAndSelectFile(mPath);
    return true;
}

// Thousands may be selected among thousands.
bool Folder::HasFolderAmong(std::vector<UTF16String> const& paths) const {
    std::unordered_set<std::u16string_view> folders;
    for (Entry const& entry : mEntries)
        if (entry.kind == Entry::kFolder) folders.insert(entry.path);
    return std::ranges::any_of(paths, [&](UTF16String const& path) { return folders.contains(path); });
}

bool Folder::OnMenuItemIDStatus(unsigned id, std::vector<UTF16String> const& paths, bool& enabled) const {
    switch (id) {
        case kImport:
        case kStitch: enabled = !paths.empty(); return true;
        case kWatch: enabled = HasFolderAmong(paths); return true;
        case kReveal: enabled = paths.size() == 1; return true;
        default: return false;
    }
}

}  // namespace qelmediabrowser
