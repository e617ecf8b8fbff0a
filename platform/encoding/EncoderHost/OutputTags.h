#pragma once

#include "platform/encoding/EncoderHost/Encoder.h"
#include "platform/encoding/EncoderHost/MetadataPacket.h"
#include "platform/encoding/EncoderHost/Picture.h"

namespace EncoderHost {
struct TaggedOutput {
    EncodeJob const& job;
    Format const& format;
    UTF16String sourceFile;  // the one whose tags go along; empty: none
    TickTime begin;          // where in that file the output begins
    int tagStream;           // where it keeps them; negative: they belong to the file as a whole
    int coverStream;         // its picture, which goes with them; negative: none
    FrameRate frameRate;     // kFrameRate_None: no film
    TickTime duration;
    TickTime stretch;  // of the source; another length than the output's: a frame rate is assumed
    // When a moment of the stretch comes in the output.
    std::function<TickTime(TickTime)> timeInOutput;
};

// Time code, chapters, descriptions and cover of an output, as arguments and, for longer texts, as a file that ffmpeg
// reads.
class OutputTags {
public:
    explicit OutputTags(TaggedOutput const& output);

    // Writes the files. Empty: no further input is needed.
    Arguments Inputs() const;
    // `number`: that of the input, if there is one.
    Arguments Options(int number) const;
    File Sidecar() const;
    // What goes behind the end of the finished file. Empty: nothing.
    MF::BinaryData GetPacket() const { return mPacket; }
    // Empty: all are there.
    UTF16String GetMissingTemplate() const { return mMissingTemplate; }

private:
    bool Has(MetadataOption option) const { return (mOutput.job.metadataOptions & option) != 0; }
    void ReadTags();
    MetadataPacket ReadTemplate(UTF16String const& path);
    void ReadChapters();
    bool KeepsSourceTags() const;
    bool CopiesSourceTags() const;  // all of them, as they are
    Arguments TimeCode() const;

    TaggedOutput const& mOutput;
    std::map<UTF8String, UTF8String> mTags;
    std::vector<CuePoint> mChapters;
    MF::BinaryData mSidecar, mPacket;
    UTF16String mMissingTemplate;
};
}  // namespace EncoderHost
