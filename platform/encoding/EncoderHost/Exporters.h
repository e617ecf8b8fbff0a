#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/media/MF/ExporterParams.h"
#include "platform/media/ML/Exporter.h"

namespace EncoderHost {
class IPreset;

// All formats, always the same objects in the same order. Those that cannot be encoded on this machine are hidden.
std::vector<Ref<ML::IExporterModule>> GetExporters();
// What a user chooses from.
std::vector<Ref<ML::IExporterModule>> GetVisibleExporters();
// Empty when there is none.
Ref<ML::IExporterModule> FindExporter(std::int32_t fileType, std::int32_t classID);
Ref<ML::IExporterModule> FindExporter(IPreset const& preset);
std::int32_t GetDefaultEncoderClassID();
std::int32_t GetDefaultEncoderFileType();

// A setting of a preset, for a dialog.
struct Parameter {
    UTF8String id;  // "video.bitrate"
    UTF16String name;
    UTF16String absent;  // what no value means: "As Source", "48 kHz". Empty: it needs one
    UTF8String value;    // the one that will be used, whatever `params` hold; empty: absent
    std::vector<std::pair<UTF8String, UTF16String>> values;  // with their texts; none: any number of the range
    double least = 0, most = 0;                              // no range either: `absent` is all that there is
};
// Those that have an effect beside the other values in `params`, in the order in which to show them, with what the
// format can do: ask again after a change. Without "video.codec" no picture is exported, without "audio.codec" no
// sound. A single channel of a known source takes lower bitrates.
std::vector<Parameter> GetParameters(Ref<ML::IExporterModule> format, Ref<MF::IExporterParamContainer> params,
                                     int channelsOfSource = 0);
// What the user changes. A maximum that the new bitrate would reach rises in proportion; one that was the bitrate
// itself follows it.
void ChangeParameter(Ref<MF::IExporterParamContainer> params, UTF8String const& id, UTF8String const& value);
}  // namespace EncoderHost
