#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/media/MF/ExporterParams.h"
#include "platform/media/ML/Exporter.h"

namespace EncoderHost {
// One module for each row of "Formats", in that order, always the same objects. RWTBatch's encoder hands the
// list on.
std::vector<Ref<ML::IExporterModule>> GetExporters();
// empty when there is none
Ref<ML::IExporterModule> FindExporter(std::int32_t fileType, std::int32_t classID);
// H.264
std::int32_t GetDefaultEncoderClassID();
std::int32_t GetDefaultEncoderFileType();

// a line of the table "Settings"
struct Parameter {
    // "video.bitrate"
    UTF8String id;
    // "Bitrate (Mbps)"; what no value means: "Quality decides"
    UTF16String name, absent;
    // allowed values and their texts; none: the range
    std::vector<std::pair<UTF8String, UTF16String>> values;
    double least = 0, most = 0;
};
// Those that the format has, for the codecs that params names, in the order in which to show them.; settings
// dialog
std::vector<Parameter> GetParameters(Ref<ML::IExporterModule> format, Ref<MF::IExporterParamContainer> params);
}  // namespace EncoderHost
