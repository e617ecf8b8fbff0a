#pragma once

#include <cstdint>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/Sequence.h"
#include "platform/media/MF/BinaryData.h"
#include "platform/media/ML/Exporter.h"
#include "platform/media/ShortNames.h"

namespace EncoderHost {
// "Exporter parameters" of an output hold only what belongs to this one encode. Picture and sound settings live
// in its preset alone.
struct CuePoint {
    TickTime time;
    UTF16String name;
};
// True when there is a time code; only then it is written. Reads exporter parameters and metadata packets.
bool GetStartTimeCode(MF::BinaryData const& data, TickTime& timeCode, bool& dropFrame);
// becomes the file's time code; kTime_Invalid: none
void SetStartTimeCode(MF::BinaryData& params, TickTime timeCode, TimeDisplay display);
// become chapters; the caller stores params again
void SetMarkersFromXMP(MF::BinaryData& params, TickTime in, TickTime out, BE::ISequenceRef sequence, bool include);
// take the place of all chapters, on whole frames
void SetCuePoints(std::vector<CuePoint> const& points, MF::BinaryData& params, FrameRate rate);
// all chapters; settings dialog
std::vector<CuePoint> GetCuePoints(MF::BinaryData const& params);

// bits of "XMPExportOptions"
enum MetadataOption : std::uint32_t {
    kMetadata_Sidecar = 1,
    kMetadata_Embed = 2,
    kMetadata_ExcludeSource = 4,
    kMetadata_SequenceMarkers = 8
};
// 1: the format cannot embed a packet; 2: still sequences
enum XMPFlags : unsigned { kXMPSidecarOnly = 1, kXMPNone = 2 };
unsigned GetXMPFlags(Ref<ML::IExporterModule> format);
// IBatchItem hands out a reference to its own
struct InternalProperties {
    TickTime startTime;
};
void PropagateInternalPropertiesToXMP(MF::BinaryData& packet, InternalProperties const& properties);
// metadata dialogs
struct MetadataTexts {
    UTF16String title, comment, artist, copyright;
};
MetadataTexts GetMetadataTexts(MF::BinaryData const& packet);
// makes a packet of an empty one; an empty text goes out of it
void SetMetadataTexts(MF::BinaryData& packet, MetadataTexts const& texts);
}  // namespace EncoderHost
