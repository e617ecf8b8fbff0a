// What arrives in the watch folders, and what has become of it.

#include <algorithm>
#include <iterator>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/File.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/EncodeLog.h"
#include "platform/encoding/RWTBatch/Encoder.h"
#include "platform/encoding/RWTBatch/Group.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/RWTBatch/Outcome.h"
#include "platform/encoding/RWTBatch/PlacesOfCopies.h"
#include "platform/encoding/RWTBatch/PostProcessManager.h"
#include "platform/encoding/RWTWatchFolder/Manager.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWT::RWTWatchFolder {
using qelcore::threads::AskDiskOr;
using qelcore::utility::UTF16to8;
using RWTBatch::BatchItemStatusType;

void Manager::UpdatePlaces() {
    if (!mWatcher) return;
    std::vector<Watcher::Place> places;
    for (auto const& folder : mFolders)
        if (folder->IsWatching())
            places.push_back({folder->GetGuid(), folder->GetPath(),
                              folder->UsesOwnOutputFolder() ? folder->GetOwnOutputFolder() : UTF16String()});
    mWatcher->SetPlaces(std::move(places));
}

void Manager::LookNow() {
    if (mWatcher) mWatcher->LookNow();
}

namespace {
// Of a file whose drive does not answer it is that of none.
FileFacts AskForFacts(UTF16String const& path) {
    return AskDiskOr(FileFacts(), path, [path] { return FileFacts::Of(UTF16to8(path)); });
}

BatchItemStatusType GetWaitingStatus() {
    bool const automatic = foundation::CPreferences::GetOr(foundation::sPrefAutomateWatchFolderJobs);
    return automatic ? RWTBatch::kStatus_Automatic : RWTBatch::kStatus_Ready;
}

void Fail(RWTBatch::IBatchItemRef const& item, UTF16String const& film, Result problem) {
    auto const output = item.Query<RWTBatch::Output>();
    UTF16String const text = film + u": " + EncoderHost::GetImporterErrorStringForResult(problem);
    {
        RWTBatch::QueueLock lock;
        RWTBatch::OutputState& state = output->Locked(lock);
        state.errorText = text;
        state.result = RWTBatch::kStatus_Failed;
        output->ChangeStatus(lock, RWTBatch::kStatus_Failed);
        lock.Tell(state.station, RWTBatch::BatchItemErrorEventMessage{});
    }
    // The word "Failed" in its row opens the log.
    RWTBatch::WriteToLogs(*output, {.status = RWTBatch::kStatus_Failed, .text = text});
}

// Its film was made before a crash. Nobody knows whether that was delivered too.
void FinishAfterCrash(RWTBatch::IBatchItemRef const& item) {
    item->SetStatus(RWTBatch::kStatus_Done);
    RWTBatch::QueueLock const lock;
    for (auto const& step : item.Query<RWTBatch::Output>()->Locked(lock).steps)
        RWTBatch::PostProcessManager::Restore(lock, step, PostProcess::kStopped);
}
}  // namespace

// A row reads whatever has its name until one of its outputs is made. Then it belongs to that film: the next one gets a
// row of its own, and what still waits in the old row can only fail. False: no row takes the film up.
bool Manager::TakeAgain(Watcher::Arrival const& arrival) {
    for (auto const& group : FindGroups(arrival.group->GetSourcePath())) {
        bool const isItsFilm = group->GetFilm() == arrival.file.stamp;
        if (isItsFilm || (!group->IsEncoding() && group->MayRead(arrival.file.stamp))) {
            // What the user has skipped or stopped takes up nothing.
            if (TakeUp(*group, arrival) || isItsFilm) return true;
            continue;
        }
        for (unsigned index = 0; RWTBatch::IBatchItemRef const output = group->GetItemAt(index); ++index)
            if (RWTBatch::Waits(output->GetStatus())) Fail(output, arrival.name, BE::kImport_Exchanged);
    }
    return false;
}

// False: none of its outputs waits or has failed.
bool Manager::TakeUp(RWTBatch::Group& group, Watcher::Arrival const& arrival) {
    std::vector<RWTBatch::IBatchItemRef> outputs;
    for (unsigned index = 0; RWTBatch::IBatchItemRef const output = group.GetItemAt(index); ++index)
        if (RWTBatch::Waits(output->GetStatus()) || output->GetStatus() == RWTBatch::kStatus_Failed)
            outputs.push_back(output);
    if (outputs.empty()) return false;
    {
        RWTBatch::QueueLock const lock;
        RWTBatch::GroupState& state = group.Locked(lock);
        state.info = arrival.group.Query<RWTBatch::Group>()->Locked(lock).info;
        state.stamp = arrival.file.stamp;
        state.arrives = state.thumbnailAsked = false;
    }
    for (auto const& output : outputs)
        if (!ZKL::ResultSucceeded(arrival.problem))
            Fail(output, arrival.name, arrival.problem);
        else if (!RWTBatch::Waits(output->GetStatus()))
            output->SetStatus(GetWaitingStatus());
    // Rows ask only once, and hear of it when there is one.
    if (ZKL::ResultSucceeded(arrival.problem)) std::ignore = group.GetThumbnailPath();
    RWTBatch::Encoder::Get().LookForAutomatic();
    RWTBatch::Encoder::Get().NextLater();
    return true;
}

void Manager::AddOutput(Watcher::Arrival const& arrival, Folder const& folder, WatchFolderOutput const& output) {
    UTF16String const extension = output.format->GetFileExtension();
    UTF16String const plain = ZKL::PathUtils::AddTrailingSlash(folder.GetOutputFolder(output.id)) +
                              File(arrival.name).GetTitle() + u'.' + extension;
    UTF16String const wanted = RWTBatch::GetWantedPath(plain, output.preset);
    // Whether it was made before a crash, of which the saved queue does not know.
    bool const isMade = mTicks->HasMade(folder.GetGuid(), arrival.name, arrival.file, wanted);
    UTF16String const path =
        isMade ? wanted : foundation::AppUtils::PathUtils::UniqueName::GenerateAutomaticFileName(wanted, extension);
    RWTBatch::IBatchItemRef const item =
        RWTBatch::BatchFactory::CreateBatchItem(arrival.group, output.format, path, output.preset, plain);
    if (!item) return;
    if (!ZKL::ResultSucceeded(arrival.problem))
        Fail(item, arrival.name, arrival.problem);
    else if (isMade)
        FinishAfterCrash(item);
    else
        item->SetStatus(GetWaitingStatus());
    std::ignore = arrival.group->AddItem(item);  // a new group takes each new output
}

bool Manager::Take(Watcher::Arrival const& arrival) {
    if (!arrival.group) {
        // Each film that still waits for this file is tried, and says what is wrong.
        for (auto const& group : FindGroups(ZKL::PathUtils::AddTrailingSlash(arrival.place.path) + arrival.name))
            StopWaitingFor(*group);
        return true;
    }
    Ref<Folder> const folder = Find(arrival.place.folder);
    if (!folder || !folder->IsWatching()) return false;
    // A drive that does not answer in time may only be slow, and then it is with each film.
    if (!AskDiskOr(true, folder->GetPath(), [dir = Dir(folder->GetPath())] { return dir.Exists(); })) return false;
    if (TakeAgain(arrival)) return true;
    auto const group = arrival.group.Query<RWTBatch::Group>();
    group->SetClientAppType(RWTBatch::kClient_WatchFolder);
    {
        // The queue takes the stamp when it reads the source, which has failed when the file cannot be opened.
        RWTBatch::QueueLock const lock;
        if (!group->Locked(lock).stamp.Exists()) group->Locked(lock).stamp = arrival.file.stamp;
    }
    WatchFolderOutput output;
    for (std::uint32_t index = 0; folder->GetOutput(index, output); ++index) AddOutput(arrival, *folder, output);
    return ZKL::ResultSucceeded(RWTBatch::GetBatchInstance()->AddItemGroup(arrival.group));
}

// What has been encoded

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
            folder->TellPresetLists(changed->exporterClassID, changed->exporterFileType);
    if (auto const* replaced = message.As<EncoderHost::PresetListChangedMessage_ReplaceUserPreset>())
        for (auto const& folder : mFolders)
            folder->TellPresetLists(replaced->newPreset->GetExporterClassID(),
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
        Tick(*group, false);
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
    Tick(group, !RWTBatch::Waits(group.GetStatus()) && isReadable && !WaitsForRoom(group));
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
    if (group) Tick(*group, true);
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

void Manager::Tick(RWTBatch::Group& group, bool finished) {
    File const source(group.GetSourcePath());
    FileFacts const file = GetSource(group), now = finished ? AskForFacts(source.FullPath()) : file;
    bool const hasLostName = now.stamp.Exists() && now.stamp != file.stamp;
    // What could not be made of it is made when it lies there under another name.
    if (finished && hasLostName && group.HasErrors()) return;
    std::vector<UTF16String> waiting;
    for (unsigned index = 0; auto const output = group.GetItemAt(index); ++index)
        if (RWTBatch::Waits(output->GetStatus())) waiting.push_back(output->GetOutputPath());
    for (auto const& folder : FindFoldersAt(source.Parent()))
        if (finished)
            mTicks->Add(folder->GetGuid(), hasLostName ? UTF16String() : source.Name(), file);
        else
            mTicks->Remove(folder->GetGuid(), source.Name(), file, waiting);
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
            bool const all = mTicks->Has(id, source, file);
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
