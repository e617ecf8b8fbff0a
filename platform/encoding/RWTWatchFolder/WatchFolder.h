#pragma once

#include <cstdint>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/encoding/EncoderHost/ProxyPreset.h"
#include "platform/media/BE/Serialize.h"
#include "platform/media/ML/Exporter.h"

namespace RWT::RWTWatchFolder {
struct WatchFolderOutput {
    Guid id;
    Ref<ML::IExporterModule> format;
    EncoderHost::IPresetRef preset;
    UTF16String folder;  // empty: the default one
};

// A folder whose new films and sounds are encoded, and what becomes of each. An output always has a format and a preset
// of it. Written and read whole, with all ids. Belongs to the main thread.
class IWatchFolder : public virtual BE::ISerializeable {
public:
    // Watches from now on. Harmless when the folder is missing, or when it already watches.
    virtual void StartUp() = 0;
    // Off while a dialog edits an output: nothing is taken, and all is found later.
    virtual void SetActive(bool active) = 0;

    virtual Guid GetGuid() const = 0;
    virtual UTF16String GetPath() const = 0;
    // In the manager's list.
    virtual std::uint32_t GetIndex() const = 0;
    // "H.264, WebM"
    virtual UTF16String GetFormatSummary() const = 0;
    // "2 outputs"
    virtual UTF16String GetOutputSummary() const = 0;

    virtual std::uint32_t GetOutputCount() const = 0;
    // False also while the formats of its outputs are missing on this machine: those are kept, but not listed.
    virtual bool IsEmpty() const = 0;
    // False: no such one.
    virtual bool GetOutput(std::uint32_t index, WatchFolderOutput& output) const = 0;
    // Unknown: 0xFFFFFFFF.
    virtual std::uint32_t GetOutputIndex(Guid const& output) const = 0;
    virtual Ref<ML::IExporterModule> GetFormat(Guid const& output) const = 0;
    // The same object each time.
    virtual EncoderHost::IPresetRef GetPreset(Guid const& output) const = 0;
    // The folder that results really go to; never empty for an output that is there. The usual one lies in the watch
    // folder and is made when that is added, or has films.
    virtual UTF16String GetOutputFolder(Guid const& output) const = 0;
    // Of its format, without ingest presets.
    virtual std::vector<EncoderHost::ProxyPreset> GetUserPresets(Guid const& output) const = 0;
    virtual std::vector<EncoderHost::ProxyPreset> GetSystemPresets(Guid const& output) const = 0;

    // Gives it the format's first preset.
    virtual Result SetFormat(Guid const& output, Ref<ML::IExporterModule> format) = 0;
    // Keeps a copy of a preset of its format.
    virtual Result SetPreset(Guid const& output, EncoderHost::IPresetRef preset) = 0;
    // Refuses the watch folder itself: results would be encoded again and again.
    virtual Result SetOutputFolder(Guid const& output, UTF16String const& folder) = 0;
    // At the end.
    virtual Result AddOutput(Ref<ML::IExporterModule> format, EncoderHost::IPresetRef preset, UTF16String const& folder,
                             Guid& output) = 0;
    virtual Result RemoveOutput(Guid const& output) = 0;
    // Empty: no such one.
    virtual UTF8String OutputToText(Guid const& output) const = 0;
    // At the end, with its old id. The empty id: failed.
    virtual Guid OutputFromText(UTF8String const& text) = 0;

    // They hear the messages of this folder only.
    virtual void AddListener(ZKL::Listener* listener) = 0;
    virtual void RemoveListener(ZKL::Listener* listener) = 0;
};

// `folder` and `output` are places in the lists.
struct InsertedWatchFolderOutputItem {
    std::uint32_t folder, output;
};
// The place that it had; the count is the new one.
struct RemovedWatchFolderOutputItem {
    std::uint32_t folder, output;
};
struct OutputFolderMessage {
    std::uint32_t folder, output;
    UTF16String path;
};
// Before the PresetMessage of the same change.
struct FormatNameMessage {
    std::uint32_t folder, output;
    UTF16String name;
};
// With the object that GetPreset gives.
struct PresetMessage {
    std::uint32_t folder, output;
    EncoderHost::IPresetRef preset;
};
struct PresetListUpdateMessage {
    std::uint32_t folder, output;
};
}  // namespace RWT::RWTWatchFolder
