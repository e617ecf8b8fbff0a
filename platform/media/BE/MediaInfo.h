#pragma once

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/media/MF/StillSequence.h"
#include "platform/media/ShortNames.h"

namespace BE {
// What a file holds. A record: filled once, then only read, so any thread may hold it.
class IMediaInfo : public virtual ZKL::ZKLUnknown {
public:
    // Of a still sequence: its first file. Of a project's sequence: the project.
    UTF16String path;
    // 0: a single picture
    TickTime duration;
    // One of them may end earlier than the other. Sound often goes on for a little after the duration.
    TickTime pictureDuration, soundDuration;
    // Worked out from the bitrate, or that of subtitles: a result may well be shorter.
    bool durationIsGuess = false;
    bool hasVideo = false;
    bool hasAudio = false;
    // The first whole picture or the sound comes so late that ffmpeg has to look further for it: kFarProbe in
    // BE/MediaFile.h. Without video or sound, there may be some that could not be found.
    bool needsFarProbe = false;

    // The picture that is encoded: its place among those of the file, covers left out. Of a recording with several
    // programs the first ones may be scrambled.
    int pictureStream = 0;
    // as stored, before the quarter turns
    int width = 0;
    int height = 0;
    // 0 to 3, clockwise, until the picture stands upright (phones)
    int quarterTurns = 0;
    PixelAspectRatio pixelAspectRatio;
    // kFrameRate_None: sound, or a single picture
    FrameRate frameRate;
    // The file says that each picture lasts as long as all others.
    bool hasFixedRate = false;
    // Files without an index: a search for a time may end anywhere, and the next whole picture is so far away at most.
    TickTime searchMargin;
    // The same for players, which need not begin with a whole packet of sound.
    TickTime playerMargin;
    // Pictures may be stored behind a whole picture that is seen after them. Formats that search by the order in which
    // pictures are stored would begin with that one, so a search for a picture has to begin so much earlier.
    TickTime orderMargin;
    // Sound codecs begin with a little silence, so the first picture comes later than the file. Times and durations
    // count from that picture.
    TickTime pictureDelay;
    // Recordings begin anywhere, and sound may be heard for longer before the first whole picture comes. Editors count
    // from that one.
    TickTime firstPicture;
    // Cameras, discs and receivers cut long recordings into files. The clock of an MPEG stream runs on in the next one:
    // this is its time at the beginning of the file. kTime_Invalid: any other file.
    TickTime clock = kTime_Invalid;
    // Files that are read together with this one, as if they had never been cut.
    std::vector<UTF16String> continuation;
    // AVI files tell when a picture is decoded; it is seen so much earlier than ffmpeg says.
    TickTime decodingDelay;
    FieldType fieldType = kFieldType_Progressive;
    // Television changes between wide and narrow pictures, and in recorded calls somebody turns the phone.
    bool shapeMayChange = false;
    // How colours are stored, as ffmpeg calls it: "bt709", "smpte170m", "bt2020nc" …; "gbr": as red, green and blue, or
    // meant so, as in single pictures.
    UTF8String colours;
    // Else the usual ones of its size are meant.
    bool saysColours = false;
    // Of films in HDR or wide colours: how light and colours are stored, "smpte2084", "bt2020". Else both are empty.
    UTF8String transfer, primaries;
    bool hasAlpha = false;
    // Mostly empty. Else ffmpeg needs it as -c:v before -i, or the alpha is lost: "libvpx-vp9".
    UTF8String decoder;
    // How the decoder stores pixels, as ffmpeg calls it: "yuv420p". May be empty.
    UTF8String pixelFormat;

    // The sound that is encoded, and that players choose: its place among the sounds of the file.
    int soundStream = 0;
    int channels = 0;
    int sampleRate = 0;
    // 2 or more: that many streams hold one channel each and belong together (cameras).
    int monoStreams = 0;
    // Each packet tells its own channels and sample rate, so these may change on the way, as in broadcasts.
    bool soundMayChange = false;
    // This version of ffmpeg decodes only a part of it.
    bool losesSound = false;
    // A picture that belongs to an album, as JPEG or PNG: its place among the streams of the file. Negative: none.
    int coverStream = -1;
    double coverAspect = 1;  // width by height
    // The stream at which the file keeps its title and artist. Negative: they belong to the file as a whole.
    int tagStream = -1;

    // The file's time code. kTime_Invalid: none.
    TickTime startTime = kTime_Invalid;
    // how times of this media are written
    TimeDisplay timeDisplay = kTimeDisplay_None;
    bool dropFrame = false;
    // No file has settings of its own.
    bool hasSourceSettings = false;
};
using IMediaInfoRef = Ref<IMediaInfo>;

// What players take colours for when nobody tells them.
UTF8String GetUsualColours(int width, int height);

constexpr Result kImport_FileMissing = Result(0xA0060001);
constexpr Result kImport_NoAccess = Result(0xA0060002);
constexpr Result kImport_NotMedia = Result(0xA0060003);
constexpr Result kImport_SourceEmpty = Result(0xA0060004);
constexpr Result kImport_SinglePicture = Result(0xA0060005);  // where a film or sound is needed
// Of a project: it counts its times in frames.
constexpr Result kImport_BadFrameRate = Result(0xA0060006);
constexpr Result kImport_ProjectTooLarge = Result(0xA0060007);
// Of numbered pictures: other programs get them as lines of a list.
constexpr Result kImport_LineBreakInName = Result(0xA0060008);
// Of a film in a watched folder.
constexpr Result kImport_Exchanged = Result(0xA0060009);

// `next` begins where the recording is cut off at the end of `first`. Sound is stored behind its pictures, so the last
// of it comes with the next file.
bool GoesOn(IMediaInfo const& first, IMediaInfo const& next);
// Both as one file.
IMediaInfoRef Join(IMediaInfo const& first, IMediaInfo const& next);

// Any thread; 1 to 60 ms on a local disk. A failure leaves `info` as it was.
Result ReadMediaInfo(UTF16String const& path, IMediaInfoRef& info);
// The pictures have no rate of their own: GetFrameRateForTimeDisplay of "IndeterminateTimeBaseKey".
Result ReadMediaInfo(MF::StillSequence const& stills, FrameRate rate, IMediaInfoRef& info);
}  // namespace BE
