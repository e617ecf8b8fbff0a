#pragma once

#include <memory>
#include <vector>

#include "platform/core/qelcore/Reachable.h"
#include "platform/encoding/RWTBatch/Group.h"
#include "platform/encoding/RWTWatchFolder/Folder.h"
#include "platform/encoding/RWTWatchFolder/Ticks.h"
#include "platform/encoding/RWTWatchFolder/WatchFolderManager.h"
#include "platform/encoding/RWTWatchFolder/Watcher.h"

namespace RWT::RWTWatchFolder {
class Manager final : public IWatchFolderManager, private ZKL::Listener {
public:
    Manager();
    ~Manager() override;

    Result Load(UTF16String const& path) override;
    Result Save(UTF16String const& path) override;
    void Stop() override;

    std::uint32_t GetCount() const override { return std::uint32_t(mFolders.size()); }
    Ref<IWatchFolder> GetFolder(std::uint32_t index) const override;
    Ref<IWatchFolder> GetFolder(Guid const& folder) const override;
    Result AddFolder(UTF16String const& path, Guid& folder, Ref<ML::IExporterModule> format,
                     UTF16String const& outputFolder, EncoderHost::IPresetRef preset) override;
    Result InsertFolder(Ref<IWatchFolder> folder) override;
    Result RemoveFolder(Guid const& folder) override;
    Result RemoveFolder(std::uint32_t index) override;

    void AddListener(ZKL::Listener* listener) override;
    void RemoveListener(ZKL::Listener* listener) override;

    void LookNow();

private:
    void Adopt(Ref<Folder> folder, std::uint32_t index);
    Result Read(File const& file);
    void OnChange();
    void UpdatePlaces();
    void ListenToMessage(ZKL::Message const& message) override;
    static Ref<RWTBatch::Group> FindGroup(Guid const& group);
    static std::vector<Ref<RWTBatch::Group>> FindGroups(UTF16String const& source);
    void FollowGroup(Guid const& group);
    void OnGroupStatus(Guid const& group);
    void OnEnd(RWTBatch::Group& group, bool isReadable);
    void OnRemoval(Guid const& group);
    static bool WaitsForRoom(RWTBatch::Group& group);
    static bool Arrives(RWTBatch::Group& group);
    void LookAgainFor(RWTBatch::Group& group);
    static void StopWaitingFor(RWTBatch::Group& group);
    void OnResult(RWTBatch::IBatchItemRef item);
    std::vector<Ref<Folder>> FindFoldersAt(Dir const& place) const;
    static FileFacts GetSource(RWTBatch::Group& group);
    void Expect(RWTBatch::Group& group);
    void Tick(RWTBatch::Group& group);
    void Untick(RWTBatch::Group& group);
    static void FinishAfterCrash(RWTBatch::IBatchItemRef const& item);
    void FinishQueue();
    bool Take(Watcher::Arrival const& arrival);
    static bool TakeAgain(Watcher::Arrival const& arrival);
    static bool TakeUp(RWTBatch::Group& group, Watcher::Arrival const& arrival);
    void AddOutput(Watcher::Arrival const& arrival, Folder const& folder, WatchFolderOutput const& output);
    Ref<Folder> Find(Guid const& folder) const;

    ImmutableString const mStation;
    std::vector<Ref<Folder>> mFolders;
    std::shared_ptr<Ticks> const mTicks = std::make_shared<Ticks>();
    std::unique_ptr<Watcher> mWatcher;
    UTF16String mPath;  // where changes are written
    bool mSavesSoon = false;
    qelcore::threads::Reachable<Manager> mReachable{*this};
};
}  // namespace RWT::RWTWatchFolder
