#pragma once

#include <cstdint>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/encoding/EncoderHost/ExporterParams.h"
#include "platform/encoding/EncoderHost/Footage.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/media/BE/Sequence.h"
#include "platform/media/MF/BinaryData.h"
#include "platform/media/MF/StillSequence.h"
#include "platform/media/ShortNames.h"

namespace EncoderHost {
// the 4th, 5th and 6th text of 4.206 and 5.103; empty: no such line
struct EncoderSummary {
    UTF16String video, audio, bitrate;
};

// RWTBatch fills it from its group and output
struct EncodeJob {
    // every source has one: a plain file is a single cut
    BE::ISequenceRef sequence;
    // of a still sequence: the frames behind that cut
    MF::StillSequence stills;
    // the stretch to encode; equal: all of it
    TickTime in, out;
    // may be empty
    Ref<FootageOverrideSettings> footage;
    // see ExporterParams.h
    MF::BinaryData exporterParams;
    // the output's packet; empty: the source's own tags
    MF::BinaryData metadata;
    std::uint32_t metadataOptions = kMetadata_Embed | kMetadata_SequenceMarkers;
    // files; empty: everything
    UTF16String exportTemplate, preservationRule;
    // what ffmpeg writes now; stills become "<title>_00001.<ext>" beside it
    UTF16String outputPath;
    // for small files that the arguments name; RWTBatch deletes it afterwards
    Dir workFolder;
};
using Arguments = std::vector<UTF8String>;
struct EncodeCommand {
    // all inputs with their options, then all the rest: so RWTBatch can let outputs of one source share a run
    Arguments arguments;
    // of a sequence with several cuts, else none. A row is runs, one after the other, which write to "pipe:1"
    // the encoding run reads the first row as "pipe:3", the next one as "pipe:4" … Each run begins with its
    // program: "ffmpeg", or "melt" (media: "With all effects")
    std::vector<std::vector<Arguments>> feeds;
    // of the result, for the progress
    TickTime duration;
    // in workFolder; RWTBatch puts it beside the finished file. Empty: none
    File sidecar;
};
class IEncoder : public virtual ZKL::ZKLUnknown {
public:
    virtual EncoderSummary GetSummary() = 0;
    // a failure has a text: ExportResultToErrorString
    virtual Result GetCommand(EncodeJob const& job, EncodeCommand& command) = 0;
};
// negative: none. Any thread, cheap
int CreateEncoderForPreset(IPresetRef preset, Ref<IEncoder>& encoder);
}  // namespace EncoderHost
