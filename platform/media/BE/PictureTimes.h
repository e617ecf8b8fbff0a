#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/MediaInfo.h"

namespace BE {
class MediaFile;

// Pictures that follow one another, with none left out.
struct PictureTimes {
    struct Picture {
        TickTime start, end;
    };
    // The one that is seen at this time. Only where there are any.
    Picture At(TickTime time) const;

    // The pictures that are seen between these two are known.
    TickTime from, to;
    // When each of them begins, in order; the last entry is the end of the last one. None: they keep an even grid.
    std::vector<TickTime> starts;
};

// Phones, browsers and films that were cut without encoding keep no even grid. Reads the pictures from a little before
// `time` until so long behind it, but decodes none. Any thread but the main one: a disk may be slow.
PictureTimes ReadPictureTimes(IMediaInfo const& film, TickTime time, TickTime behind);
// Of a film that is open, for whoever asks for many times. It begins so long before each of them.
PictureTimes ReadPictureTimes(MediaFile& file, IMediaInfo const& film, TickTime time, TickTime before, TickTime behind);
}  // namespace BE
