// What has become of the films that came out of the watch folders.

#include <algorithm>
#include <iterator>

#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/File.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Encoder.h"
#include "platform/encoding/RWTBatch/Group.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/RWTBatch/PlacesOfCopies.h"
#include "platform/encoding/RWTBatch/PostProcessManager.h"
#include "platform/encoding/RWTWatchFolder/Manager.h"

namespace RWT::RWTWatchFolder {
using qelcore::threads::AskDiskOr;
using qelcore::utility::UTF16to8;
using RWTBatch::BatchItemStatusType;

namespace {
// Of a file whose drive does not answer it is that of none.
FileFacts AskForFacts(UTF16String const& path) {
    return AskDiskOr(FileFacts(), path, [path] { return FileFacts::Of(UTF16to8(path)); });
}
}  // namespace

void Manager::ListenToMessage(ZKL::Message const& message) {
    if (auto const* inserted = message.As<RWTBatch::InsertBatchItemGrMessage>()) FollowGroup(inserted->group);
    if (auto const* removing = message.As<RWTBatch::RemovingBatchItemGrMessage>()) OnRemoval(removing->group);
    if (auto const* status = message.As<RWTBatch::BatchItemGroupStatusMessage>()) OnGroupStatus(status->group);
    // Whether a finished source has something to do again.
    if (auto const* added = message.As<RWTBatch::InsertBatchItemMessage>()) OnGroupStatus(added->group);
    if (auto const* removed = message.As<RWTBatch::RemoveBatchItemMessage>())
        mReachable.GetLink().Tell([id = removed->group](Manager& manager) { manager.OnGroupStatus(id); });
    if (auto const* complete = message.As<RWTBatch::EncodeCompleteMessage>()) OnResult(complete->item);
    if (auto const* changed = message.As<EncoderHost::PresetListChangedMessage>())
        for (auto const& folder : mFolders)
            folder->OnPresetListChange(changed->exporterClassID, changed->exporterFileType);
    if (auto const* replaced = message.As<EncoderHost::PresetListChangedMessage_ReplaceUserPreset>())
        for (auto const& folder : mFolders)
            folder->OnPresetListChange(replaced->newPreset->GetExporterClassID(),
                                       replaced->newPreset->GetExporterFileType());
}

// Null when it did not come out of a watch folder.
Ref<RWTBatch::Group> Manager::FindGroup(Guid const& id) {
    auto const group = RWTBatch::GetBatchInstance()->GetItemGroup(id).Query<RWTBatch::Group>();
    return group && group->GetClientAppType() == RWTBatch::kClient_WatchFolder ? group : Ref<RWTBatch::Group>();
}

std::vector<Ref<RWTBatch::Group>> Manager::FindGroups(UTF16String const& source) {
    std::vector<Ref<RWTBatch::Group>> found;
    auto const batch = RWTBatch::GetBatchInstance();
    for (unsigned index = 0; index < batch->GetItemGroupCount(); ++index)
        if (auto const group = FindGroup(batch->GetItemGroupAt(index)->GetGuid());
            group && group->GetSourcePath() == source)
            found.push_back(group);
    return found;
}

void Manager::FollowGroup(Guid const& id) {
    auto const group = FindGroup(id);
    if (!group) return;
    ZKL::StationUtils::AddListener(group->GetStationID(), this);
    // A failure was noted when it happened.
    if (RWTBatch::Encodes(group->GetStatus()) || !group->HasErrors()) OnGroupStatus(id);
}

void Manager::OnGroupStatus(Guid const& id) {
    auto const group = FindGroup(id);
    if (!group) return;
    BatchItemStatusType const status = group->GetStatus();
    if (RWTBatch::Encodes(status)) {
        Untick(*group);
        return Expect(*group);
    }
    if (!group->HasErrors()) return OnEnd(*group, true);
    // Only the true answer will do: on a slow drive, a film that fails for another reason must not be tried for ever.
    // One that gives it this late was away when the film failed.
    constexpr std::int64_t kTooLate = 10'000'000'000;
    auto const isReadable = std::make_shared<bool>();
    auto const end = [id, isReadable](Manager& manager) {
        if (auto const failed = FindGroup(id); failed && !RWTBatch::Encodes(failed->GetStatus()))
            manager.OnEnd(*failed, *isReadable || !failed->HasErrors());
    };
    auto const look = [isReadable, path = group->GetSourcePath(), asked = qelcore::utility::UpTime()] {
        *isReadable = ZKL::ResultSucceeded(RWTBatch::CheckFile(path)) && qelcore::utility::UpTime() - asked < kTooLate;
    };
    if (qelcore::threads::AskDisk(group->GetSourcePath(), look,
                                  [link = mReachable.GetLink(), end] { link.TellNow(end); }))
        end(*this);
}

// What failed because its folder is away, or because it may not be read yet, gets another try when that is over.
void Manager::OnEnd(RWTBatch::Group& group, bool isReadable) {
    bool const isFinished = !RWTBatch::Waits(group.GetStatus()) && isReadable && !WaitsForRoom(group);
    isFinished ? Tick(group) : Untick(group);
    if (!isReadable || Arrives(group)) LookAgainFor(group);
}

bool Manager::WaitsForRoom(RWTBatch::Group& group) {
    RWTBatch::QueueLock const lock;
    return std::ranges::any_of(group.Outputs(lock),
                               [&](auto const& output) { return output->Locked(lock).waitsForRoom; });
}

bool Manager::Arrives(RWTBatch::Group& group) {
    RWTBatch::QueueLock const lock;
    return group.Locked(lock).arrives;
}

void Manager::LookAgainFor(RWTBatch::Group& group) {
    File const source(group.GetSourcePath());
    auto const folders = FindFoldersAt(source.Parent());
    if (mWatcher)
        for (auto const& folder : folders) mWatcher->LookAgainFor(folder->GetGuid(), source.Name());
    // Nobody would ever say that the file is whole.
    if (folders.empty()) StopWaitingFor(group);
}

void Manager::StopWaitingFor(RWTBatch::Group& group) {
    if (!Arrives(group)) return;
    {
        RWTBatch::QueueLock const lock;
        group.Locked(lock).arrives = false;
    }
    RWTBatch::Encoder::Get().NextLater();
    RWTBatch::Encoder::Get().LookForAutomatic();
}

// The user has removed it, so the file must not come back at the next start.
void Manager::OnRemoval(Guid const& id) {
    auto const group = FindGroup(id);
    if (group) Tick(*group);
}

std::vector<Ref<Folder>> Manager::FindFoldersAt(Dir const& place) const {
    std::vector<Ref<Folder>> found;
    std::ranges::copy_if(mFolders, std::back_inserter(found),
                         [&](auto const& folder) { return IsSameFolder(Dir(folder->GetPath()), place); });
    return found;
}

// As it was when the queue read it; it may have got another name or content since. What waits is read as it is then.
FileFacts Manager::GetSource(RWTBatch::Group& group) {
    FileFacts file = AskForFacts(group.GetSourcePath());
    RWTBatch::QueueLock const lock;
    FileStamp const& encoded = group.Locked(lock).stamp;
    bool const isToBeRead = file.stamp.Exists() && !group.HasBegun();
    return encoded.Exists() && file.stamp != encoded && !isToBeRead ? FileFacts{encoded} : file;
}

void Manager::Expect(RWTBatch::Group& group) {
    std::vector<UTF16String> results;
    for (unsigned index = 0; index < group.GetItemCount(); ++index)
        results.push_back(group.GetItemAt(index)->GetOutputPath());
    // After a crash the files tell what was made. One that is there already would tell nothing.
    auto const mayExist = [](UTF16String const& result) {
        return AskDiskOr(true, result, [result] { return File(result).Exists(); });
    };
    if (std::ranges::any_of(results, mayExist)) return;
    File const source(group.GetSourcePath());
    for (auto const& folder : FindFoldersAt(source.Parent()))
        mTicks->Expect(folder->GetGuid(), source.Name(), GetSource(group), results);
}

void Manager::Tick(RWTBatch::Group& group) {
    File const source(group.GetSourcePath());
    FileFacts const file = GetSource(group), now = AskForFacts(source.FullPath());
    bool const hasLostName = now.stamp.Exists() && now.stamp != file.stamp;
    // What could not be made of it is made when it lies there under another name.
    if (hasLostName && group.HasErrors()) return;
    for (auto const& folder : FindFoldersAt(source.Parent()))
        mTicks->Add(folder->GetGuid(), hasLostName ? UTF16String() : source.Name(), file);
}

void Manager::Untick(RWTBatch::Group& group) {
    File const source(group.GetSourcePath());
    FileFacts const file = GetSource(group);
    std::vector<UTF16String> waiting;
    for (unsigned index = 0; auto const output = group.GetItemAt(index); ++index)
        if (RWTBatch::Waits(output->GetStatus())) waiting.push_back(output->GetOutputPath());
    for (auto const& folder : FindFoldersAt(source.Parent()))
        mTicks->Remove(folder->GetGuid(), source.Name(), file, waiting);
}

// Its film was made before a crash. Nobody knows whether that was delivered too.
void Manager::FinishAfterCrash(RWTBatch::IBatchItemRef const& item) {
    item->SetStatus(RWTBatch::kStatus_Done);
    RWTBatch::QueueLock const lock;
    for (auto const& step : item.Query<RWTBatch::Output>()->Locked(lock).steps)
        RWTBatch::PostProcessManager::Restore(lock, step, PostProcess::kStopped);
}

// A crash can come between the end of an encode and the next save of the queue, which then still wants to encode it. A
// row without its film was not encoded: the user has removed another one of this file, which had its former name.
void Manager::FinishQueue() {
    auto const isThere = [](UTF16String const& film) {
        return AskDiskOr(false, film, [film] { return File(film).Exists(); });
    };
    auto const batch = RWTBatch::GetBatchInstance();
    for (unsigned index = 0; index < batch->GetItemGroupCount(); ++index) {
        auto const group = FindGroup(batch->GetItemGroupAt(index)->GetGuid());
        if (!group || group->GetStatus() != RWTBatch::kStatus_Ready) continue;
        File const source(group->GetSourcePath());
        FileFacts const file = AskForFacts(source.FullPath());
        if (file.stamp.size < 0) continue;
        for (auto const& folder : FindFoldersAt(source.Parent())) {
            Guid const id = folder->GetGuid();
            bool const all = mTicks->FindOrRename(id, source, file);
            for (unsigned item = 0; auto const output = group->GetItemAt(item); ++item)
                if (RWTBatch::Waits(output->GetStatus()) &&
                    ((all && isThere(output->GetOutputPath())) ||
                     mTicks->HasMade(id, source.Name(), file, output->GetOutputPath())) &&
                    group->Claim(file.stamp))
                    FinishAfterCrash(output);
        }
    }
}

// Two folders could feed each other for ever. Mere copies of sources are films like all others: no folder makes them.
void Manager::OnResult(RWTBatch::IBatchItemRef item) {
    std::vector<UTF16String> const films = item->GetOutputFileList();
    if (films.empty() || item->IsIngestJob()) return;
    auto const files = std::make_shared<std::vector<std::pair<UTF16String, FileFacts>>>();
    auto const look = [films, files, delivery = item->GetPreset()->GetDeliveryFolder()] {
        std::vector<RWTBatch::PlaceOfCopy> copies;
        if (!delivery.empty()) copies = RWTBatch::FindPlacesOfCopies(RWTBatch::RequestDelivery(films, delivery), {});
        for (std::size_t i = 0; i < films.size(); ++i) {
            FileFacts const facts = FileFacts::Of(UTF16to8(films[i]));
            files->emplace_back(films[i], facts);
            if (copies.empty()) continue;
            // The copy will have the same size and date.
            FileFacts const there = FileFacts::Of(UTF16to8(copies[i].path));
            files->emplace_back(copies[i].path,
                                there.stamp == facts.stamp ? there : FileFacts{{facts.stamp.size, facts.stamp.time}});
        }
    };
    auto const tick = [files](Manager& manager) {
        for (auto const& [path, facts] : *files)
            for (auto const& folder : manager.FindFoldersAt(File(path).Parent()))
                manager.mTicks->Add(folder->GetGuid(), File(path).Name(), facts);
    };
    bool const isAnswered =
        qelcore::threads::AskDisk(films.front(), look, [link = mReachable.GetLink(), tick] { link.TellNow(tick); });
    if (isAnswered) tick(*this);
}
}  // namespace RWT::RWTWatchFolder
