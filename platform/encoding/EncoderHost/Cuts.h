#pragma once

#include <map>
#include <vector>

#include "platform/encoding/EncoderHost/Encoder.h"
#include "platform/encoding/EncoderHost/Picture.h"

// Which files an output is made of, and how each of them is read.
namespace EncoderHost {
using Cuts = std::vector<BE::SequenceCut>;

// What a stretch of a sequence shows and plays.
struct Content {
    Cuts picture;
    std::vector<Cuts> sounds;
    TickTime duration;
};
Content ContentOf(BE::ISequence const& sequence, TickTime in, TickTime out);

// The media information of all files of a sequence, each read once.
class SourceFiles {
public:
    explicit SourceFiles(BE::IMediaInfoRef const& form) : mForm(form) {}
    // Negative: one of them is missing or unreadable.
    Result Read(Content const& content);
    BE::IMediaInfo const& Info(UTF16String const& path) const { return *mInfos.at(path); }
    bool HasPicture(BE::SequenceCut const& cut) const { return !cut.path.empty() && Info(cut.path).hasVideo; }
    bool HasSound(BE::SequenceCut const& cut) const { return !cut.path.empty() && Info(cut.path).hasAudio; }

private:
    BE::IMediaInfoRef mForm;
    std::map<UTF16String, BE::IMediaInfoRef> mInfos;
};

void Append(Arguments& arguments, Arguments const& more);
UTF8String FileURL(UTF16String const& path);
inline constexpr std::int64_t kTicksPerMicrosecond = kTicksPerSecond / 1'000'000;
UTF8String Microseconds(std::int64_t ticks);  // "40000us"
bool IsSinglePicture(BE::IMediaInfo const& info);

// "-ss", "-t", "-i" and what else the file needs. `exact`: for sounds alone; frames need a hair's breadth around them.
Arguments FileInput(BE::IMediaInfo const& info, BE::SequenceCut const& cut, bool exact);

// The form in which cuts reach the encoding run through a pipe.
struct PipedPicture {
    Picture frame;   // that of the sequence
    Picture target;  // interlaced targets get whole frames at twice the rate
    char const* pixelFormat;
    bool keepsAlpha;
};
std::vector<Arguments> PictureFeed(Cuts const& cuts, SourceFiles const& files, PipedPicture const& piped);
Arguments PipedPictureInput(PipedPicture const& piped, int pipe);

struct PipedSound {
    int sampleRate, channels;
};
std::vector<Arguments> SoundFeed(Cuts const& cuts, SourceFiles const& files, PipedSound const& piped);
Arguments PipedSoundInput(PipedSound const& piped, int pipe);

// Several streams of a camera hold one channel each: "join" puts the first two together.
bool IsSplitStereo(BE::IMediaInfo const& info);
inline constexpr char const* kJoinStereo = "join=inputs=2:channel_layout=stereo";
}  // namespace EncoderHost
