#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/MediaInfo.h"

namespace BE {
// Pictures that follow one another, with none left out.
struct PictureTimes {
    // The pictures that are seen between these two are known.
    TickTime from, to;
    // When each of them begins, in order; the last entry is the end of the last one. None: they keep an even grid.
    std::vector<TickTime> starts;
};

// Phones, browsers and films that were cut without encoding keep no even grid. Reads the pictures a few seconds before
// and behind `time`, but decodes none. Any thread but the main one: a disk may be slow.
PictureTimes ReadPictureTimes(IMediaInfo const& film, TickTime time);
}  // namespace BE
