#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/encoding/EncoderHost/ProxyPreset.h"
#include "platform/media/ML/Exporter.h"

namespace EncoderHost {
// of one format
class IPresetManager : public virtual ZKL::ZKLUnknown {
public:
    // the format's default first, then in natural order of the names
    virtual std::vector<ProxyPreset> GetSystemPresets() = 0;
    // looks at the folder each time; in natural order
    virtual std::vector<ProxyPreset> GetUserPresets(bool withIngest) = 0;
    // path empty: into the old one's file
    virtual Result ReplaceUserPreset(IPresetRef oldPreset, IPresetRef newPreset, UTF16String const& path) = 0;
    // only a user preset's file, and only while it holds this preset
    virtual Result DeletePreset(IPresetRef preset) = 0;
};
// empty format: empty
Ref<IPresetManager> InstantiatePresetManager(Ref<ML::IExporterModule> format);
// of all formats
std::vector<ProxyPreset> GetIngestPresets();
// RWTBatch::GetSystemProxyPresets, GetUserProxyPresets(format, withIngest) and GetIngestProxyPresets are these
// lists.

// Presets whose name, comment, format or folder holds the text; "%" stands for anything. `found` answers true to
// go on.
void SearchPresets(UTF16String const& text, std::function<bool(ProxyPreset const&)> const& found);

ImmutableString GetPresetManagerStationID();
// the browser posts it too
struct PresetListChangedMessage {
    std::int32_t exporterClassID, exporterFileType;
    bool ingest;
};
struct PresetListChangedMessage_ReplaceUserPreset {
    IPresetRef oldPreset, newPreset;
};
}  // namespace EncoderHost
