#pragma once

#include "platform/encoding/EncoderHost/Footage.h"
#include "platform/encoding/EncoderHost/Settings.h"
#include "platform/media/BE/MediaInfo.h"

// How pictures get from their source into the frame of the result. All sizes are worked out here, so the filters that
// ffmpeg gets are plain numbers.
namespace EncoderHost {
struct Picture {
    int width = 0, height = 0;  // upright
    PixelAspectRatio pixelAspect = kPixelAspectRatio_Square;
    FrameRate rate;  // kFrameRate_None: a single picture
    FieldType fields = kFieldType_Progressive;
    bool hasAlpha = false;
    UTF8String colours, transfer, primaries;  // as in the media information

    bool IsInterlaced() const { return fields != kFieldType_Progressive && fields != kFieldType_Unknown; }
    double DisplayAspect() const;
};
// What ffmpeg's filters get from a source, after ReadingFilters. `footage` may be null.
Picture SourcePicture(BE::IMediaInfo const& info, FootageOverrideSettings const* footage);
// The rate that films of this format get for this one; the same where the format has it.
FrameRate RateIn(Format const& format, FrameRate rate);
// The frame that a preset makes of such a source.
Picture TargetPicture(Format const& format, Settings const& settings, Picture const& source);

// A list of filters, joined by commas.
class FilterChain {
public:
    FilterChain& Add(UTF8String const& filter);
    FilterChain& Add(FilterChain const& filters) { return Add(filters.mText); }
    UTF8String const& Text() const { return mText; }

private:
    UTF8String mText;
};
// Reads the source as the user wants it.
FilterChain ReadingFilters(BE::IMediaInfo const& info, FootageOverrideSettings const* footage);
// Fits pictures of any size into the target. They come first, and need "-reinit_filter 0".
FilterChain FittingFiltersForStills(Picture const& source, Picture const& target);
// Fits the source into `frame`, the frame that it belongs to, and that one into the target, with black bars.
FilterChain FittingFilters(Picture const& source, Picture const& frame, Picture const& target, bool keepsAlpha);
struct Stretch {
    bool keepsFirst = false;  // it begins at 0, with a picture that no other replaces
    std::int64_t frames = 0;  // of the result; 0: it ends with the source
};
// A result shows its pictures in even steps, and those of many sources come at uneven times. Unless the source is meant
// to be faster, each picture takes the step after the one before, and the last one is always there, however short the
// source says it is seen. Other pictures take the nearest step. An interlaced target gets whole frames at twice its
// rate: FinalFilters makes the fields.
FilterChain EvenSteps(Picture const& source, Picture const& target, Stretch const& stretch);
// Stored in another way, colours must still look the same. Says so in the file, too.
FilterChain ColourFilters(Picture const& source, Picture const& target, char const* pixelFormat, bool keepsAlpha);
// For pictures that come without a word about their colours, which are those of the target.
FilterChain ColourLabel(Picture const& target);
// `untouched`: the lines of the source were not scaled.
FilterChain FinalFilters(VideoCodec const& codec, Picture const& target, bool untouched);
bool NeedsScaling(Picture const& source, Picture const& target);

// What the media information would say if the file were as the user wants it to be read. Only times and durations stay
// those of the file, which then plays AssumedSpeed times as fast.
BE::IMediaInfoRef InterpretMediaInfo(BE::IMediaInfoRef info, FootageOverrideSettings const* footage);
// How many times faster a source plays at the rate that the user assumes; 1: as it is.
double AssumedSpeed(BE::IMediaInfo const& info, FootageOverrideSettings const* footage);
UTF8String FractionText(FrameRate rate);  // "30000/1001"
FrameRate TwiceTheRate(FrameRate rate);
}  // namespace EncoderHost
