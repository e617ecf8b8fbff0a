#pragma once

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/media/MF/StillSequence.h"
#include "platform/media/ShortNames.h"

namespace BE {
// a record: filled once, then only read, so any thread may hold it
class IMediaInfo : public virtual ZKL::ZKLUnknown {
public:
    // of a still sequence: its first file; of a project's sequence: the project
    UTF16String path;
    // 0: a single picture
    TickTime duration;
    // from the bitrate (mp3, transport streams): a result may well be shorter
    bool durationIsGuess = false;
    bool hasVideo = false, hasAudio = false;

    // as stored, before the quarter turns
    int width = 0, height = 0;
    // 0 to 3, clockwise, until it stands upright (phones)
    int quarterTurns = 0;
    PixelAspectRatio pixelAspectRatio;
    // kFrameRate_None: sound, or a single picture
    FrameRate frameRate;
    FieldType fieldType = kFieldType_Progressive;
    bool hasAlpha = false;
    // "libvpx-vp9": ffmpeg needs -c:v with it before -i, else the alpha is lost; mostly empty
    UTF8String decoder;

    // of the sound that is encoded
    int channels = 0, sampleRate = 0;
    // 2 or more: that many streams hold one channel each and belong together (cameras)
    int monoStreams = 0;

    // the file's time code
    TickTime startTime = kTime_Invalid;
    TimeDisplay timeDisplay = kTimeDisplay_None;
    bool dropFrame = false;
    // no source of ours has any
    bool hasSourceSettings = false;
};
using IMediaInfoRef = Ref<IMediaInfo>;

// Any thread; 1 to 60 ms on a local disk.
Result ReadMediaInfo(UTF16String const& path, IMediaInfoRef& info);
// rate: GetFrameRateForTimeDisplay of "IndeterminateTimeBaseKey"
Result ReadMediaInfo(MF::StillSequence const& stills, FrameRate rate, IMediaInfoRef& info);
constexpr Result kImport_FileMissing = Result(0xA0060001), kImport_NoAccess = Result(0xA0060002),
                 kImport_NotMedia = Result(0xA0060003), kImport_SourceEmpty = Result(0xA0060004);
}  // namespace BE
