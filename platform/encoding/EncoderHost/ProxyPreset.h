#pragma once

#include <cstdint>
#include <memory>

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/media/BE/Serialize.h"

namespace EncoderHost {
// A cheap handle of a preset: a value, copied freely and across threads.
class ProxyPreset {
public:
    // Stands for nothing: empty id, empty texts.
    ProxyPreset() = default;
    // Of a folder row: gives that path back, nothing else.
    explicit ProxyPreset(UTF16String const& folderDisplayPath);
    // The same preset in another file; an empty path: its file is gone.
    ProxyPreset WithFilePath(UTF16String const& path) const;

    UTF16String GetPresetName(bool localised) const;
    // The preset's; the same after a restart.
    Guid GetUniqueID() const;
    std::int32_t GetExporterClassID() const;
    std::int32_t GetExporterFileType() const;
    UTF16String GetPresetFilePath() const;
    UTF16String GetFolderDisplayPath() const;
    // Reads the file when needed; empty: gone or unreadable.
    IPresetRef GetPreset() const;

    static ImmutableString GetClassName();
    void SerializeOut(BE::DataWriter& writer) const;
    void SerializeIn(unsigned version, BE::DataReader& reader);

private:
    struct Record {
        UTF16String name, filePath, folder;
        Guid id;
        std::int32_t classID = 0, fileType = 0;
        IPresetRef preset;  // of one that does not stand for its file
    };
    Record const& Get() const;

    std::shared_ptr<Record const> mRecord;

    friend ProxyPreset CreateProxyPresetFromPreset(IPresetRef preset);
    friend ProxyPreset CreateProxyPresetFromPreset(IPresetRef preset, File const& file);
};

// Holds the preset itself. Of an empty one: ProxyPreset().
ProxyPreset CreateProxyPresetFromPreset(IPresetRef preset);
// Stands for the file, and is gone with it.
ProxyPreset CreateProxyPresetFromPreset(IPresetRef preset, File const& file);
}  // namespace EncoderHost
