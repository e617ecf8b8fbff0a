#include "platform/encoding/RWTWatchFolder/Manager.h"

#include <algorithm>

#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Group.h"

namespace RWT::RWTWatchFolder {
using qelcore::ZString;
using qelcore::filesupport::dir_exception;
using qelcore::utility::UTF16to8;
using ZKL::StationUtils::BroadcastMessage;

namespace {
constexpr unsigned kFileVersion = 1;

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
    // One whose drive does not answer in time is watched as soon as it does.
    if (!qelcore::threads::AskDiskOr(true, path, [dir] { return dir.Exists(); }))
        throw dir_exception(UTF16to8(ZString("$$$/RWT/WatchFolder/Missing=The folder @0 cannot be found.", {path})));
    if (std::ranges::any_of(mFolders, [&](auto const& folder) { return IsSameFolder(Dir(folder->GetPath()), dir); }))
        throw dir_exception(
            UTF16to8(ZString("$$$/RWT/WatchFolder/Watched=The folder @0 is a watch folder already.", {path})));
    Ref<Folder> const folder(new Folder(dir.FullPath()));
    folder->SetIndex(GetCount());
    Guid output;
    Result const result = folder->AddOutput(format, preset, outputFolder, output);
    if (!ZKL::ResultSucceeded(result)) return result;
    // The user may look for it before the first film has come. Where it cannot be made, an encode will say so.
    if (outputFolder.empty())
        std::ignore = qelcore::threads::AskDiskOr(false, path,
                                                  [own = Dir(folder->GetOwnOutputFolder())] { return own.Create(); });
    id = folder->GetGuid();
    return InsertFolder(folder);
}

Result Manager::InsertFolder(Ref<IWatchFolder> folder) {
    Ref<Folder> const own = folder.Query<Folder>();
    if (!own || Find(own->GetGuid())) return ZKL::kResult_Error;
    Adopt(own, own->GetIndex());
    own->StartUp();
    BroadcastMessage(mStation, InsertedWatchFolder{own->GetIndex()});
    // What was finished while the folder was away from the list would else be encoded again at the next start.
    auto const batch = RWTBatch::GetBatchInstance();
    for (unsigned place = 0; place < batch->GetItemGroupCount(); ++place) {
        auto const group = FindGroup(batch->GetItemGroupAt(place)->GetGuid());
        if (group && File(group->GetSourcePath()).Parent().FullPath() == own->GetPath())
            OnGroupStatus(group->GetGuid());
    }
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
    auto const batch = RWTBatch::GetBatchInstance();
    for (unsigned place = 0; place < batch->GetItemGroupCount(); ++place)
        if (auto const group = FindGroup(batch->GetItemGroupAt(place)->GetGuid()); group && Arrives(*group))
            LookAgainFor(*group);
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
        BE::DataWriter element = writer.AppendElement(folder->GetClassName());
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
    if (Result const read = document.LoadOrPutAside(file, kFileVersion); !ZKL::ResultSucceeded(read)) return read;
    BE::DataReader const reader = document.GetReader();
    for (unsigned number = 0; BE::DataReader element = reader.GetElement(number); ++number) {
        Ref<Folder> const folder(new Folder);
        folder->SerializeIn(element.GetVersion(), element);
        if (folder->GetPath().empty() || Find(folder->GetGuid())) continue;
        Adopt(folder, GetCount());
        BroadcastMessage(mStation, InsertedWatchFolder{folder->GetIndex()});
    }
    return ZKL::kResult_OK;
}
}  // namespace RWT::RWTWatchFolder
