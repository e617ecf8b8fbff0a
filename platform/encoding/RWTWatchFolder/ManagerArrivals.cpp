// What arrives in the watch folders.

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/File.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/EncodeLog.h"
#include "platform/encoding/RWTBatch/Encoder.h"
#include "platform/encoding/RWTBatch/Group.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/RWTBatch/Outcome.h"
#include "platform/encoding/RWTWatchFolder/Manager.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWT::RWTWatchFolder {
using qelcore::threads::AskDiskOr;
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
    UTF16String const path = isMade ? wanted
                                    : foundation::AppUtils::PathUtils::UniqueName::GenerateAutomaticFileName(
                                          wanted, extension, arrival.group->GetSourceFile());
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
    // Undo may have brought an old copy back.
    folder->RefreshPresets();
    WatchFolderOutput output;
    for (std::uint32_t index = 0; folder->GetOutput(index, output); ++index) AddOutput(arrival, *folder, output);
    return ZKL::ResultSucceeded(RWTBatch::GetBatchInstance()->AddItemGroup(arrival.group));
}
}  // namespace RWT::RWTWatchFolder
