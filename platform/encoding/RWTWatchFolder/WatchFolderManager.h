#pragma once

#include <cstdint>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/encoding/RWTWatchFolder/WatchFolder.h"
#include "platform/media/ML/Exporter.h"

namespace RWT::RWTWatchFolder {
// The watch folders. Belongs to the main thread.
class IWatchFolderManager : public virtual ZKL::ZKLUnknown {
public:
    // Empty or missing: 0, nothing loaded. Starts nothing: each folder's StartUp does. All further changes are written
    // there at once.
    virtual Result Load(UTF16String const& path) = 0;
    // Empty: a failure.
    virtual Result Save(UTF16String const& path) = 0;
    // The program ends. Nothing is taken any more, nothing more is written, and what leaves the queue from now on is
    // not what the user took out of it.
    virtual void Stop() = 0;

    virtual std::uint32_t GetCount() const = 0;
    // Empty when there is none.
    virtual Ref<IWatchFolder> GetFolder(std::uint32_t index) const = 0;
    virtual Ref<IWatchFolder> GetFolder(Guid const& folder) const = 0;
    // With one output; starts it. Throws dir_exception with a text for the user when the folder is missing or already
    // watched.
    virtual Result AddFolder(UTF16String const& path, Guid& folder, Ref<ML::IExporterModule> format,
                             UTF16String const& outputFolder, EncoderHost::IPresetRef preset) = 0;
    // One that was read from its snapshot: to its old place, and starts it. Refused when its id is there.
    virtual Result InsertFolder(Ref<IWatchFolder> folder) = 0;
    virtual Result RemoveFolder(Guid const& folder) = 0;
    virtual Result RemoveFolder(std::uint32_t index) = 0;

    virtual void AddListener(ZKL::Listener* listener) = 0;
    virtual void RemoveListener(ZKL::Listener* listener) = 0;
};
// The one manager, made anew after Terminate.
Ref<IWatchFolderManager> CreateWatchFolderManager();
// When it returns, nothing is taken any more and no worker runs.
void Terminate();

// Already in the list.
struct InsertedWatchFolder {
    std::uint32_t folder;
};
// The place that it had.
struct RemovedWatchFolder {
    std::uint32_t folder;
};
}  // namespace RWT::RWTWatchFolder
