#pragma once

#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "platform/core/qelcore/Reachable.h"
#include "platform/encoding/RWTBatch/FileCopy.h"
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
    // A finished output.
    struct Made {
        FileStamp source;
        RWTBatch::Pieces content;
        std::int64_t time = 0;
        std::vector<std::pair<UTF16String, FileStamp>> files{};
    };

    void Adopt(Ref<Folder> folder, std::uint32_t index);
    Result Read(File const& file);
    void OnChange();
    void UpdatePlaces();
    void ListenToMessage(ZKL::Message const& message) override;
    static Ref<RWTBatch::Group> FindGroup(Guid const& group);
    void FollowGroup(Guid const& group);
    void OnGroupStatus(Guid const& group);
    void OnEnd(RWTBatch::Group& group, bool isReadable);
    void OnRemoval(Guid const& group);
    bool LacksResults(RWTBatch::Group& group) const;
    static bool WaitsForRoom(RWTBatch::Group& group);
    static bool Arrives(RWTBatch::Group& group);
    void LookAgainFor(RWTBatch::Group& group);
    static void StopWaitingFor(RWTBatch::Group& group);
    static void OnGone(Watcher::Arrival const& arrival);
    void OnResult(RWTBatch::IBatchItemRef item);
    void Remember(RWTBatch::IBatchItemRef const& item);
    std::vector<Ref<Folder>> FindFoldersAt(Dir const& place) const;
    FileFacts GetSource(RWTBatch::Group& group) const;
    void Expect(RWTBatch::Group& group);
    void Tick(RWTBatch::Group& group, bool finished);
    void FinishQueue();
    bool Take(Watcher::Arrival const& arrival);
    bool TakeAgain(Watcher::Arrival const& arrival);
    std::vector<RWTBatch::IBatchItemRef> FindOutputsFor(Watcher::Arrival const& arrival, RWTBatch::Group& group) const;
    bool IsOfSameFilm(Guid const& output, UTF16String const& source) const;
    bool IsOutgrown(Guid const& output, Watcher::Arrival const& arrival) const;
    void AllowReplacement(RWTBatch::IBatchItemRef const& output);
    void AddOutput(Watcher::Arrival const& arrival, Folder const& folder, WatchFolderOutput const& output);
    Ref<Folder> Find(Guid const& folder) const;

    ImmutableString const mStation;
    std::vector<Ref<Folder>> mFolders;
    std::shared_ptr<Ticks> const mTicks = std::make_shared<Ticks>();
    std::unique_ptr<Watcher> mWatcher;
    std::map<Guid, FileFacts> mTaken;  // by group, since the file may get another name before it is finished
    std::map<Guid, Made> mMade;        // by output
    UTF16String mPath;                 // where changes are written
    bool mSavesSoon = false;
    qelcore::threads::Reachable<Manager> mReachable{*this};
};
}  // namespace RWT::RWTWatchFolder
