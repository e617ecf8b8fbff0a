#pragma once

#include <functional>
#include <iosfwd>
#include <map>
#include <vector>

#include "platform/encoding/EncoderHost/Encoder.h"
#include "platform/encoding/EncoderHost/Picture.h"
#include "platform/media/BE/PictureTimes.h"

// Which files an output is made of, and how each of them is read.
namespace EncoderHost {
Content ContentOf(BE::ISequence const& sequence, TickTime in, TickTime out);

// The media information of all files of a sequence, each read once, and how the user wants them to be read.
class SourceFiles {
public:
    // `footage` may be null: the files are read as they say.
    SourceFiles(BE::IMediaInfoRef const& form, FootageOverrideSettings const* footage)
        : mForm(form), mFootage(footage) {}
    // Negative: one of them is missing or unreadable.
    Result Read(Content const& content);
    // The pieces of one recording become a single cut.
    void JoinPieces(Content& content);
    BE::IMediaInfo const& Info(UTF16String const& path) const { return *mInfos.at(path); }
    bool HasPicture(BE::SequenceCut const& cut) const { return !cut.path.empty() && Info(cut.path).hasVideo; }
    bool HasSound(BE::SequenceCut const& cut) const { return !cut.path.empty() && Info(cut.path).hasAudio; }
    FootageOverrideSettings const* GetFootage() const { return mFootage; }
    // 2: an assumed frame rate plays the file twice as fast.
    double SpeedOf(BE::SequenceCut const& cut) const {
        return cut.path.empty() ? 1 : AssumedSpeed(Info(cut.path), mFootage);
    }
    // When the output shows or plays what comes at `time` in these cuts.
    TickTime TimeInOutput(Cuts const& cuts, TickTime time) const;

private:
    void JoinPieces(Cuts& cuts);

    BE::IMediaInfoRef mForm;
    FootageOverrideSettings const* mFootage;
    std::map<UTF16String, BE::IMediaInfoRef> mInfos;  // by the paths of cuts
};

void Append(Arguments& arguments, Arguments const& more);
UTF8String FileURL(UTF16String const& path);
UTF8String FileURL(BE::IMediaInfo const& info);
// Writes one of the small files that arguments name. If the disk took only a part of it, the result would lack
// something and nobody would hear of it, so this throws file_exception.
void WriteWorkFile(UTF8String const& path, std::function<void(std::ostream&)> const& write);
UTF8String Microseconds(std::int64_t ticks);  // "40000us"
bool IsSinglePicture(BE::IMediaInfo const& info);

// The pictures that are seen at these times of a film. A time that was typed may lie within a picture, and recorded
// screens stand still for seconds.
std::vector<BE::PictureTimes::Picture> FindPictures(BE::IMediaInfo const& info, std::vector<TickTime> const& times);

// Where the pictures of a cut begin. When there is only sound, the last one is seen, be it for minutes: somebody talks
// about it.
TickTime PictureStart(BE::SequenceCut const& cut, BE::IMediaInfo const& info);

// How a stretch of a file is read.
class FileReading {
public:
    // `exact`: for sounds alone; frames need a hair's breadth around them. `seen`: for so long the first picture has
    // been there when the cut begins.
    FileReading(BE::IMediaInfo const& info, BE::SequenceCut const& cut, bool exact, TickTime seen = {});

    // "-ss", "-t", "-i" and what else the file needs.
    Arguments Input() const;
    // They come before all others.
    FilterChain PictureFilters() const;
    FilterChain SoundFilters() const { return Trim("atrim", "asetpts", {}); }
    bool IsToItsEnd() const { return mCut.in + mCut.duration >= mInfo.duration; }

private:
    FilterChain Trim(UTF8String const& trim, UTF8String const& shift, TickTime keptBefore) const;
    bool IsTrimmed() const { return mEarly > kTime_Zero || mDecodingDelay > kTime_Zero; }

    BE::IMediaInfo const& mInfo;
    BE::SequenceCut const mCut;
    bool const mExact;
    TickTime const mSeen;
    TickTime const mDecodingDelay;
    TickTime const mEarly;  // so much before the cut it begins, and filters leave that out
    std::int64_t const mHair;
};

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

// The sound of file number `input`, at the beginning of a graph of filters. It begins where its file says, and is
// silent where it has gaps. Many formats would close up the holes, and all that follows would come before its picture.
// Of 40 ms nobody takes notice, and the times in recordings of browsers are no more exact than that.
UTF8String SoundInPlace(BE::IMediaInfo const& info, int input);
// What a sound that may change needs as its next input. Broadcasts change between stereo and surround: then ffmpeg
// makes all filters anew, and these would begin with silence for as long as the film has lasted. So this input tells
// them where time begins, with one silent sample, and has ended by then.
Arguments StartOfSound(BE::IMediaInfo const& info);

// For a sound that is played at another speed; its pitch stays.
FilterChain TempoFilters(double speed);
// Channels add up when there are fewer in the result, and loud places would be cut off.
FilterChain MixingFilters(int channels, int channelsOfResult);
}  // namespace EncoderHost
