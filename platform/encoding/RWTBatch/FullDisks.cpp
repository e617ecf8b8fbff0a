#include "platform/encoding/RWTBatch/FullDisks.h"

#include <algorithm>
#include <filesystem>
#include <system_error>

#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Mounts.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/RWTBatch/Drives.h"
#include "platform/encoding/RWTBatch/Output.h"
#include "platform/encoding/RWTBatch/ResultFiles.h"

namespace RWTBatch {
using qelcore::filesupport::FindExistingFolder;
using qelcore::threads::AskDiskOr;

namespace {
// 0: it does not answer.
dev_t GetDisk(Dir const& folder) {
    return AskDiskOr(dev_t(0), folder.FullPath(),
                     [folder] { return GetFileID(FindExistingFolder(folder).FullPath()).first; });
}

std::uint64_t GetFreeRoom(Dir const& folder) {
    return AskDiskOr(std::uint64_t(0), folder.FullPath(), [folder] {
        std::error_code error;
        auto const space = std::filesystem::space(qelcore::utility::UTF16to8(folder.FullPath()), error);
        return error ? 0 : std::uint64_t(space.available);
    });
}
}  // namespace

bool FullDisks::Disk::HasRoom() const { return GetFreeRoom(folder) >= needed; }

dev_t FullDisks::Note(Ref<Output> const& film, UTF16String const& folder, std::uint64_t room) {
    Dir const wanted(folder);
    Dir const existing = AskDiskOr(wanted, folder, [wanted] { return FindExistingFolder(wanted); });
    dev_t const id = GetDisk(existing);
    Disk& disk = mDisks[id];
    disk.folder = existing;
    disk.needed = std::max(disk.needed, room);
    QueueLock const lock;
    if (film->Locked(lock).waitsForRoom) disk.films.push_back(film);
    return id;
}

void FullDisks::AwaitMore(dev_t id, std::uint64_t room) {
    auto const found = mDisks.find(id);
    if (found == mDisks.end()) return;
    Disk& disk = found->second;
    disk.needed = std::max(disk.needed, GetFreeRoom(disk.folder) + room / 20 + 1);
}

void FullDisks::Forget(bool onlyWithRoom) {
    std::vector<Ref<Output>> films;
    std::erase_if(mDisks, [&](auto const& disk) {
        if (onlyWithRoom && !disk.second.HasRoom()) return false;
        films.insert(films.end(), disk.second.films.begin(), disk.second.films.end());
        return true;
    });
    for (auto const& film : films)
        if (film->GetStatus() == kStatus_Failed) film->SetStatus(kStatus_Automatic);
}

bool FullDisks::HaveRoom() const {
    return std::ranges::any_of(mDisks, [](auto const& disk) { return disk.second.HasRoom(); });
}

bool FullDisks::AreUsedBy(Output const& output) const {
    return std::ranges::any_of(GetTargetFolders(output),
                               [this](UTF16String const& folder) { return mDisks.contains(GetDisk(Dir(folder))); });
}

std::set<Guid> FullDisks::FindFilms(std::vector<Ref<Output>> const& waiting) const {
    std::set<Guid> films;
    if (mDisks.empty()) return films;
    std::map<std::vector<UTF16String>, bool> areFull;  // thousands of films go to a few folders
    for (auto const& output : waiting) {
        auto const [folders, isNew] = areFull.try_emplace(GetTargetFolders(*output));
        if (isNew) folders->second = AreUsedBy(*output);
        if (folders->second) films.insert(output->GetGuid());
    }
    return films;
}
}  // namespace RWTBatch
