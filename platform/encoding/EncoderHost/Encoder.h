#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/core/qelcore/Confinement.h"
#include "platform/core/qelcore/File.h"
#include "platform/encoding/EncoderHost/ExporterParams.h"
#include "platform/encoding/EncoderHost/Footage.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/media/BE/Sequence.h"
#include "platform/media/MF/BinaryData.h"
#include "platform/media/MF/StillSequence.h"
#include "platform/media/ShortNames.h"

namespace EncoderHost {
// What tool tips say about a preset; an empty text has no line.
struct EncoderSummary {
    UTF16String video, audio, bitrate;
};

// One output of a source.
struct EncodeJob {
    BE::ISequenceRef sequence;             // every source has one: a plain file is a single cut
    MF::StillSequence stills;              // of a still sequence: the frames behind that cut
    TickTime in, out;                      // the stretch to encode, in the time of the sequence; equal: all of it
    Ref<FootageOverrideSettings> footage;  // may be empty; each file of the sequence is read so
    MF::BinaryData exporterParams;
    MF::BinaryData metadata;  // the output's packet; empty: the source's own tags
    std::uint32_t metadataOptions = kMetadata_Embed | kMetadata_SequenceMarkers;
    UTF16String exportTemplate, preservationRule;  // files; empty: everything
    UTF8String identifier;                         // a name for the result that no other has; empty: none
    bool captions = true;                          // subtitles go along where the format holds them
    bool sourceChapters = true;                    // those of the file, unless the output has some of its own
    UTF16String outputPath;  // what ffmpeg writes now; stills become "<title>_00001.<ext>" beside it
    Dir workFolder;          // for small files that the arguments name; delete it afterwards
    Dir sourceFolder;        // the same, for those that outputs of this stretch can share; empty: workFolder
    std::function<bool()> mayGoOn = [] { return true; };  // false: nobody waits for the command any more
};

using Cuts = std::vector<BE::SequenceCut>;
// What a stretch of a sequence shows and plays.
struct Content {
    Cuts picture;
    std::vector<Cuts> sounds;
    TickTime duration;
};

using Arguments = std::vector<UTF8String>;
// For "-v" in each run of ffmpeg: every line tells how grave it is. Only among the warnings is one for each damaged
// picture.
inline constexpr char const* kVerbosity = "repeat+level+warning";
// What becomes of those in the source. kUnreadable: they are wanted, but not one of them could be looked at.
enum class Pictures { kNone, kUnreadable, kEncoded };
struct EncodeCommand {
    // What of the source comes into the result.
    Content content;
    // For ffmpeg: all inputs with their options, then all the rest. So outputs of one source can share a run.
    Arguments arguments;
    // Of a sequence with several cuts, else none. A row is runs, one after the other, which all write to "pipe:1"; the
    // encoding run reads the first row as "pipe:3", the next one as "pipe:4" and so on. Each run begins with its
    // program.
    std::vector<std::vector<Arguments>> feeds;
    // The only feed is the program that renders an editor's projects, and writes to "pipe:3". Each effect that it lacks
    // is a line "… failed to load filter "name"" on its standard error; all else there is chatter.
    bool rendersEffects = false;
    qelcore::utility::OpenPlaces openForRenderer;
    std::vector<UTF8String> leftOut;  // what it has not been given, since it cannot be read
    // Of a film, or as recordings of broadcasts do: the first pictures may build on others that are not there.
    bool beginsInTheMiddle = false;
    Pictures pictures = Pictures::kNone;
    // What the first input shows, as "-map" takes it.
    UTF8String pictureStream;
    TickTime duration;            // of the result, for the progress
    TickTime step;                // from one picture of the result to the next. Zero: it has none, or only a cover
    File sidecar;                 // in the work folder; belongs beside the finished file. Empty: none
    MF::BinaryData packet;        // for AppendPacket, when the file is finished. Empty: none
    UTF16String losesSoundOf;     // a file of which ffmpeg decodes only a part of what is heard. Empty: none
    UTF16String missingTemplate;  // one that cannot be read. It lets nothing into the result
};

class IEncoder : public virtual ZKL::ZKLUnknown {
public:
    virtual EncoderSummary GetSummary() = 0;
    // Looks at the files of the source. A failure has a text: ExportResultToErrorString. Throws file_exception when the
    // work folder cannot take a file.
    virtual Result GetCommand(EncodeJob const& job, EncodeCommand& command) = 0;
};
// Negative: there is none for this preset. Any thread, cheap.
int CreateEncoderForPreset(IPresetRef preset, Ref<IEncoder>& encoder);
}  // namespace EncoderHost
