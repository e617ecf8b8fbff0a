#pragma once

#include <cstdint>

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/media/BE/Serialize.h"

namespace EncoderHost {
// a value: copied freely and across threads
class ProxyPreset {
public:
    // stands for nothing: empty id, empty texts
    ProxyPreset() = default;
    // of a folder row: gives that path back, nothing else
    explicit ProxyPreset(UTF16String const& folderDisplayPath);
    // the same preset in another file, or (empty) without one
    ProxyPreset WithFilePath(UTF16String const& path) const;

    UTF16String GetPresetName(bool localised) const;
    // the preset's; the same after a restart
    Guid GetUniqueID() const;
    std::int32_t GetExporterClassID() const;
    std::int32_t GetExporterFileType() const;
    UTF16String GetPresetFilePath() const;
    UTF16String GetFolderDisplayPath() const;
    // reads the file when needed; empty: gone or unreadable
    IPresetRef GetPreset() const;

    // "ProxyPreset", a key in "PresetTree.xml"
    static ImmutableString GetClassName();
    void SerializeOut(BE::DataWriter& writer) const;
    void SerializeIn(unsigned version, BE::DataReader& reader);
};
// of an empty one: ProxyPreset()
ProxyPreset CreateProxyPresetFromPreset(IPresetRef preset);
ProxyPreset CreateProxyPresetFromPreset(IPresetRef preset, File const& file);
}  // namespace EncoderHost
