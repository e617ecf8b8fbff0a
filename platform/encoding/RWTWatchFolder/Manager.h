#pragma once

#include <memory>
#include <vector>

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
    // Takes nothing any more.
    void Stop() { mWatcher.reset(); }

private:
    void Adopt(Ref<Folder> folder, std::uint32_t index);
    void UpdatePlaces();
    void ListenToMessage(ZKL::Message const& message) override;
    void FollowGroup(Guid const& group);
    void OnGroupStatus(Guid const& group);
    void OnResult(RWTBatch::IBatchItemRef item);
    void TickOff(UTF16String const& path, FileStamp const& stamp);
    bool Take(Watcher::Arrival const& arrival);
    Ref<Folder> Find(Guid const& folder) const;

    ImmutableString const mStation;
    std::vector<Ref<Folder>> mFolders;
    std::shared_ptr<Ticks> const mTicks = std::make_shared<Ticks>();
    std::unique_ptr<Watcher> mWatcher;
};
}  // namespace RWT::RWTWatchFolder
