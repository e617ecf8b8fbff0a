#include "platform/services/qelmediabrowser/Folder.h"

#include <algorithm>
#include <filesystem>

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

// For names in Latin letters and digits, which are most, the order of file managers is quick to find.
void SortByName(std::vector<Entry>& entries) {
    std::ranges::sort(entries, [](Entry const& a, Entry const& b) {
        bool const aFirst = a.kind == Entry::kFolder, bFirst = b.kind == Entry::kFolder;
        if (aFirst != bFirst) return aFirst;
        return qelcore::utility::CaseInsensitive::NaturalStringLessThan(a.name, b.name);
    });
}

UTF16String MakeAddress(UTF16String const& project, Guid const& id) {
    return u"TXSource://local@" + project + u"/" + UTF8to16(BE::ValueToText(id));
}
}  // namespace

std::shared_ptr<Folder const> Folder::Read(UTF16String path) {
    auto const folder = std::make_shared<Folder>();
    while (path.size() > 1 && !ZKL::PathUtils::ExistsOnDisk(path)) path = Dir(path).Parent().FullPath();
    folder->mPath = path.empty() ? u"/" : path;
    folder->mIsProject = ML::ImportableFileTypeUtils::IsFennickProject(path) && !ZKL::PathUtils::IsDirectory(path);
    folder->mIsProject ? folder->ReadProject() : folder->ReadFiles();
    return folder;
}

void Folder::ReadFiles() {
    namespace fs = std::filesystem;
    if (!ZKL::PathUtils::IsDirectory(mPath)) mPath = Dir(mPath).Parent().FullPath();
    std::error_code error;
    fs::directory_iterator files(UTF16to8(mPath), error);
    mIsReadable = !error;
    UTF16String const prefix = ZKL::PathUtils::AddTrailingSlash(mPath);
    for (; files != fs::directory_iterator(); files.increment(error)) {
        std::string const name = files->path().filename().native();
        if (name.starts_with('.')) continue;
        UTF16String const wide = UTF8to16(name);
        // What the folder itself says about an entry costs nothing; a link has to be followed.
        if (files->is_directory(error))
            mEntries.push_back({wide, prefix + wide, Entry::kFolder});
        else if (ML::ImportableFileTypeUtils::IsFennickProject(wide))
            mEntries.push_back({wide, prefix + wide, Entry::kProject});
        else if (EncoderHost::IsImportableFile(wide) && files->is_regular_file(error))
            mEntries.push_back({wide, prefix + wide, Entry::kClip});
    }
    SortByName(mEntries);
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

bool Folder::OnMenuItemIDStatus(unsigned id, std::vector<UTF16String> const& paths, bool& enabled) const {
    auto const isFolder = [this](UTF16String const& path) {
        Entry const* const entry = Find(path);
        return entry && entry->kind == Entry::kFolder;
    };
    switch (id) {
        case kImport:
        case kStitch: enabled = !paths.empty(); return true;
        case kWatch: enabled = std::ranges::any_of(paths, isFolder); return true;
        case kReveal: enabled = paths.size() == 1; return true;
        default: return false;
    }
}

}  // namespace qelmediabrowser
