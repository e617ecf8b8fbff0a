#include "platform/encoding/RWTWatchFolder/Manager.h"

#include <algorithm>
#include <iterator>
#include <set>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/FileCopy.h"
#include "platform/encoding/RWTBatch/Group.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWT::RWTWatchFolder {
using qelcore::ZString;
using qelcore::filesupport::dir_exception;
using qelcore::utility::UTF16to8;
using ZKL::StationUtils::BroadcastMessage;

namespace {
constexpr unsigned kFileVersion = 1;
ImmutableString const kFolder("WatchFolder");

Ref<Manager>& GetManager() {
    static auto& manager = *new Ref<Manager>;
    return manager;
}
}  // namespace

Ref<IWatchFolderManager> CreateWatchFolderManager() {
    if (!GetManager()) GetManager() = Ref<Manager>(new Manager);
    return GetManager();
}

void Terminate() {
    if (GetManager()) GetManager()->Stop();
    GetManager() = {};
}

Manager::Manager() : mStation(ZKL::StationRegistry::RegisterUniqueStation()) {
    auto const batch = RWTBatch::GetBatchInstance();
    for (ImmutableString const station :
         {EncoderHost::GetPresetManagerStationID(), batch->GetStationID(), batch->GetBatchEncoder()->GetStationID()})
        ZKL::StationUtils::AddListener(station, this);
    for (unsigned index = 0; index < batch->GetItemGroupCount(); ++index)
        FollowGroup(batch->GetItemGroupAt(index)->GetGuid());
    mWatcher = std::make_unique<Watcher>(mTicks, [this](Watcher::Arrival const& arrival) { return Take(arrival); });
}

Manager::~Manager() {
    LeaveAllStations();
    for (auto const& folder : mFolders) folder->SetChangedFunction({});
    ZKL::StationRegistry::DisposeStation(mStation);
}

// The list

Ref<IWatchFolder> Manager::GetFolder(std::uint32_t index) const {
    return index < mFolders.size() ? Ref<IWatchFolder>(mFolders[index]) : Ref<IWatchFolder>();
}

Ref<Folder> Manager::Find(Guid const& folder) const {
    auto const found = std::ranges::find(mFolders, folder, [](auto const& own) { return own->GetGuid(); });
    return found == mFolders.end() ? Ref<Folder>() : *found;
}
Ref<IWatchFolder> Manager::GetFolder(Guid const& folder) const { return Find(folder); }

void Manager::Adopt(Ref<Folder> folder, std::uint32_t index) {
    mFolders.insert(mFolders.begin() + std::min(index, GetCount()), folder);
    for (std::uint32_t place = 0; place < mFolders.size(); ++place) mFolders[place]->SetIndex(place);
    folder->SetChangedFunction([this] { OnChange(); });
}

Result Manager::AddFolder(UTF16String const& path, Guid& id, Ref<ML::IExporterModule> format,
                          UTF16String const& outputFolder, EncoderHost::IPresetRef preset) {
    Dir const dir(path);
    if (!dir.Exists())
        throw dir_exception(UTF16to8(ZString("$$$/RWT/WatchFolder/Missing=The folder @0 cannot be found.", {path})));
    if (std::ranges::any_of(mFolders, [&](auto const& folder) { return Dir(folder->GetPath()) == dir; }))
        throw dir_exception(
            UTF16to8(ZString("$$$/RWT/WatchFolder/Watched=The folder @0 is a watch folder already.", {path})));
    Ref<Folder> const folder(new Folder(dir.FullPath()));
    folder->SetIndex(GetCount());
    Guid output;
    Result const result = folder->AddOutput(format, preset, outputFolder, output);
    if (!ZKL::ResultSucceeded(result)) return result;
    id = folder->GetGuid();
    return InsertFolder(folder);
}

Result Manager::InsertFolder(Ref<IWatchFolder> folder) {
    Ref<Folder> const own = folder.Query<Folder>();
    if (!own || Find(own->GetGuid())) return ZKL::kResult_Error;
    Adopt(own, own->GetIndex());
    own->StartUp();
    BroadcastMessage(mStation, InsertedWatchFolder{own->GetIndex()});
    return ZKL::kResult_OK;
}

Result Manager::RemoveFolder(Guid const& folder) {
    Ref<Folder> const own = Find(folder);
    return own ? RemoveFolder(own->GetIndex()) : ZKL::kResult_Error;
}

Result Manager::RemoveFolder(std::uint32_t index) {
    if (index >= mFolders.size()) return ZKL::kResult_Error;
    mFolders[index]->SetChangedFunction({});
    mFolders.erase(mFolders.begin() + index);
    for (std::uint32_t place = index; place < mFolders.size(); ++place) mFolders[place]->SetIndex(place);
    OnChange();
    BroadcastMessage(mStation, RemovedWatchFolder{index});
    return ZKL::kResult_OK;
}

void Manager::Stop() {
    mWatcher.reset();
    LeaveAllStations();
    mPath.clear();
}

void Manager::AddListener(ZKL::Listener* listener) { ZKL::StationUtils::AddListener(mStation, listener); }
void Manager::RemoveListener(ZKL::Listener* listener) { ZKL::StationUtils::RemoveListener(mStation, listener); }

Result Manager::Save(UTF16String const& path) {
    if (path.empty()) return ZKL::kResult_Error;
    mTicks->KeepIn(path + u".done");
    BE::XMLFile file;
    BE::DataWriter writer = file.GetWriter();
    writer.SetVersion(kFileVersion);
    for (auto const& folder : mFolders) {
        BE::DataWriter element = writer.AppendElement(kFolder);
        folder->SerializeOut(element);
    }
    return file.Save(File(path));
}

void Manager::OnChange() {
    UpdatePlaces();
    if (mPath.empty() || std::exchange(mSavesSoon, true)) return;
    mReachable.GetLink().Tell([](Manager& manager) {
        manager.mSavesSoon = false;
        if (!manager.mPath.empty() && !ZKL::ResultSucceeded(manager.Save(manager.mPath)))
            qelcore::debug::ReportError("Cannot write " + UTF16to8(manager.mPath));
    });
}

Result Manager::Load(UTF16String const& path) {
    if (path.empty()) return ZKL::kResult_OK;
    mTicks->KeepIn(path + u".done");
    Result const result = Read(File(path));
    FinishQueue();
    mPath = path;
    return result;
}

Result Manager::Read(File const& file) {
    if (!file.Exists()) return ZKL::kResult_OK;
    BE::XMLFile document;
    Result const result = document.Load(file);
    BE::DataReader const reader = document.GetReader();
    if (!ZKL::ResultSucceeded(result) || reader.GetVersion() == 0 || reader.GetVersion() > kFileVersion) {
        qelcore::filesupport::PutAside(file);
        return ZKL::kResult_Failed;
    }
    for (unsigned number = 0; BE::DataReader element = reader.GetElement(number); ++number) {
        Ref<Folder> const folder(new Folder);
        folder->SerializeIn(element.GetVersion(), element);
        if (folder->GetPath().empty() || Find(folder->GetGuid())) continue;
        Adopt(folder, GetCount());
        BroadcastMessage(mStation, InsertedWatchFolder{folder->GetIndex()});
    }
    return ZKL::kResult_OK;
}

// What arrives

void Manager::UpdatePlaces() {
    if (!mWatcher) return;
    std::vector<Watcher::Place> places;
    for (auto const& folder : mFolders)
        if (folder->IsWatching()) places.push_back({folder->GetGuid(), folder->GetPath()});
    mWatcher->SetPlaces(std::move(places));
}

void Manager::LookNow() {
    if (mWatcher) mWatcher->LookNow();
}

// False: the queue does not have this very file as one that failed.
bool Manager::TryAgain(Watcher::Arrival const& arrival, bool automatic) {
    auto const batch = RWTBatch::GetBatchInstance();
    for (unsigned index = 0; index < batch->GetItemGroupCount(); ++index) {
        auto const group = FindGroup(batch->GetItemGroupAt(index)->GetGuid());
        if (!group || !group->HasErrors() || group->GetSourcePath() != arrival.group->GetSourcePath()) continue;
        if (FileFacts const file = GetSource(*group); file.stamp != arrival.file.stamp) continue;
        for (unsigned item = 0; RWTBatch::IBatchItemRef const output = group->GetItemAt(item); ++item)
            if (output->GetStatus() == RWTBatch::kStatus_Failed)
                output->SetStatus(automatic ? RWTBatch::kStatus_Automatic : RWTBatch::kStatus_Ready);
        return true;
    }
    return false;
}

bool Manager::Take(Watcher::Arrival const& arrival) {
    Ref<Folder> const folder = Find(arrival.place.folder);
    if (!folder || !folder->IsWatching() || !Dir(folder->GetPath()).Exists()) return false;
    bool const automatic = foundation::CPreferences::GetOr(foundation::sPrefAutomateWatchFolderJobs);
    if (TryAgain(arrival, automatic)) return true;
    arrival.group->SetClientAppType(RWTBatch::kClient_WatchFolder);
    mTaken[arrival.group->GetGuid()] = arrival.file;
    WatchFolderOutput output;
    for (std::uint32_t index = 0; folder->GetOutput(index, output); ++index) {
        UTF16String const path = foundation::AppUtils::PathUtils::UniqueName::GenerateAutomaticFileName(
            arrival.name, output.format->GetFileExtension(), folder->GetOutputFolder(output.id));
        RWTBatch::IBatchItemRef const item =
            RWTBatch::BatchFactory::CreateBatchItem(arrival.group, output.format, path, output.preset);
        if (!item) continue;
        if (automatic) item->SetStatus(RWTBatch::kStatus_Automatic);
        std::ignore = arrival.group->AddItem(item);  // a new group takes each new output
    }
    return ZKL::ResultSucceeded(RWTBatch::GetBatchInstance()->AddItemGroup(arrival.group));
}

// What has been encoded

void Manager::ListenToMessage(ZKL::Message const& message) {
    if (auto const* inserted = message.As<RWTBatch::InsertBatchItemGrMessage>()) FollowGroup(inserted->group);
    if (auto const* removing = message.As<RWTBatch::RemovingBatchItemGrMessage>()) OnRemoval(removing->group);
    if (auto const* status = message.As<RWTBatch::BatchItemGroupStatusMessage>()) OnGroupStatus(status->group);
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

void Manager::FollowGroup(Guid const& id) {
    auto const group = FindGroup(id);
    if (!group) return;
    ZKL::StationUtils::AddListener(group->GetStationID(), this);
    // What failed was noted when it did.
    if (RWTBatch::Encodes(group->GetStatus()) || !group->HasErrors()) OnGroupStatus(id);
}

void Manager::OnGroupStatus(Guid const& id) {
    auto const group = FindGroup(id);
    if (!group) return;
    RWTBatch::BatchItemStatusType const status = group->GetStatus();
    if (RWTBatch::Encodes(status)) return Expect(*group);
    // It failed because its folder is away, and gets another try when that is back.
    bool const isAway = group->HasErrors() && !File(group->GetSourcePath()).Exists();
    Tick(*group, !RWTBatch::Waits(status) && !isAway);
    if (isAway && mWatcher)
        for (auto const& folder : FindFoldersAt(File(group->GetSourcePath()).Parent()))
            mWatcher->LookAgainFor(folder->GetGuid(), File(group->GetSourcePath()).Name());
}

// By the user. It is not to come back at the next start.
void Manager::OnRemoval(Guid const& id) {
    if (auto const group = FindGroup(id)) Tick(*group, true);
}

std::vector<Ref<Folder>> Manager::FindFoldersAt(Dir const& place) const {
    std::vector<Ref<Folder>> found;
    std::ranges::copy_if(mFolders, std::back_inserter(found),
                         [&](auto const& folder) { return Dir(folder->GetPath()) == place; });
    return found;
}

// As it was when the queue read it; it may have got another name or content since.
FileFacts Manager::GetSource(RWTBatch::Group& group) const {
    FileFacts file = FileFacts::Of(UTF16to8(group.GetSourcePath()));
    {
        RWTBatch::QueueLock const lock;
        FileStamp const& encoded = group.Locked(lock).stamp;
        if (file.stamp != encoded) file = {encoded};
    }
    auto const taken = mTaken.find(group.GetGuid());
    return taken != mTaken.end() && taken->second.stamp == file.stamp ? taken->second : file;
}

void Manager::Expect(RWTBatch::Group& group) {
    std::vector<UTF16String> results;
    for (unsigned index = 0; index < group.GetItemCount(); ++index)
        results.push_back(group.GetItemAt(index)->GetOutputPath());
    // One that is there already would tell nothing.
    if (std::ranges::any_of(results, [](UTF16String const& result) { return File(result).Exists(); })) return;
    File const source(group.GetSourcePath());
    for (auto const& folder : FindFoldersAt(source.Parent()))
        mTicks->Expect(folder->GetGuid(), source.Name(), GetSource(group), results);
}

void Manager::Tick(RWTBatch::Group& group, bool finished) {
    File const source(group.GetSourcePath());
    FileFacts const file = GetSource(group);
    for (auto const& folder : FindFoldersAt(source.Parent()))
        if (finished)
            mTicks->Add(folder->GetGuid(), source.Name(), file);
        else
            mTicks->Remove(folder->GetGuid(), source.Name());
}

// A crash can come between the end of an encode and the next save of the queue, which then still wants to encode it.
void Manager::FinishQueue() {
    auto const batch = RWTBatch::GetBatchInstance();
    for (unsigned index = 0; index < batch->GetItemGroupCount(); ++index) {
        auto const group = FindGroup(batch->GetItemGroupAt(index)->GetGuid());
        if (!group || group->GetStatus() != RWTBatch::kStatus_Ready) continue;
        File const source(group->GetSourcePath());
        FileFacts const file = FileFacts::Of(UTF16to8(source.FullPath()));
        if (file.stamp.size < 0 || std::ranges::none_of(FindFoldersAt(source.Parent()), [&](auto const& folder) {
                return mTicks->Has(folder->GetGuid(), source.Name(), file);
            }))
            continue;
        for (unsigned item = 0; item < group->GetItemCount(); ++item)
            if (RWTBatch::Waits(group->GetItemAt(item)->GetStatus()))
                group->GetItemAt(item)->SetStatus(RWTBatch::kStatus_Done);
    }
}

// Two folders could feed each other for ever.
void Manager::OnResult(RWTBatch::IBatchItemRef item) {
    UTF16String const delivery = item->GetPreset()->GetDeliveryFolder();
    auto const sources = delivery.empty() ? std::set<RWTBatch::FileID>() : RWTBatch::GetFilesOfAllSources();
    for (UTF16String const& path : item->GetOutputFileList()) {
        FileStamp const stamp = FileStamp::Of(path);
        TickResult(path, stamp);
        // The copy will have the same size and date.
        if (!delivery.empty()) TickResult(RWTBatch::GetPlaceOfDelivery(path, delivery, sources), stamp);
    }
}

void Manager::TickResult(UTF16String const& path, FileStamp const& stamp) {
    FileFacts file = FileFacts::Of(UTF16to8(path));
    if (file.stamp != stamp) file = {stamp};
    for (auto const& folder : FindFoldersAt(File(path).Parent()))
        mTicks->Add(folder->GetGuid(), File(path).Name(), file);
}
}  // namespace RWT::RWTWatchFolder
