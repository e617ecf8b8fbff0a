#pragma once

#include <cstdint>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/Sequence.h"
#include "platform/media/MF/BinaryData.h"
#include "platform/media/ML/Exporter.h"
#include "platform/media/ShortNames.h"

namespace EncoderHost {
// Exporter parameters hold what belongs to one encode of one output: its time code and chapters. Picture and sound
// settings live in the preset alone. They are empty until something is set.
struct CuePoint {
    TickTime time;  // from the start of the result
    UTF16String name;
};

// True when there is a time code; only then it is written. Reads exporter parameters and metadata packets.
bool GetStartTimeCode(MF::BinaryData const& data, TickTime& timeCode, bool& dropFrame);
// Becomes the file's time code; kTime_Invalid: none.
void SetStartTimeCode(MF::BinaryData& params, TickTime timeCode, TimeDisplay display);

// The sequence's markers between `in` and `out` become chapters, or, without `include`, none does. Cue points that the
// user has set stay.
void SetMarkersFromXMP(MF::BinaryData& params, TickTime in, TickTime out, BE::ISequenceRef sequence, bool include);
// Take the place of all chapters, on whole frames.
void SetCuePoints(std::vector<CuePoint> const& points, MF::BinaryData& params, FrameRate rate);
std::vector<CuePoint> GetCuePoints(MF::BinaryData const& params);
// Somebody has decided about the chapters, also when there is none: the sequence's markers count no longer.
bool HasCuePointList(MF::BinaryData const& params);
// Whether the user has set the same cue points in both. All else in them follows from the source and its stretch.
bool HaveSameOwnCuePoints(MF::BinaryData const& a, MF::BinaryData const& b);

// Bits of the preference "XMPExportOptions".
enum MetadataOption : std::uint32_t {
    kMetadata_Sidecar = 1,
    kMetadata_Embed = 2,
    kMetadata_ExcludeSource = 4,
    kMetadata_SequenceMarkers = 8
};
enum XMPFlags : unsigned {
    kXMPSidecarOnly = 1,  // the format cannot embed a packet
    kXMPNone = 2,         // still sequences
    kXMPNoTags = 4        // nor plain texts
};
unsigned GetXMPFlags(Ref<ML::IExporterModule> format);

// A metadata packet describes a film. An output has one as soon as somebody edits its metadata.
struct InternalProperties {
    TickTime startTime;
};
void PropagateInternalPropertiesToXMP(MF::BinaryData& packet, InternalProperties const& properties);
struct MetadataTexts {
    UTF16String title, comment, artist, copyright;
};
MetadataTexts GetMetadataTexts(MF::BinaryData const& packet);
// Makes a packet of an empty one; an empty text goes out of it.
void SetMetadataTexts(MF::BinaryData& packet, MetadataTexts const& texts);
}  // namespace EncoderHost
