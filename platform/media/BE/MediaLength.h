#pragma once

#include "platform/media/BE/MediaFile.h"
#include "platform/media/BE/MediaInfo.h"

namespace BE {
// How long the film lasts, and its picture and its sound: many files don't tell, or tell something else. What else is
// known of the pictures has to be there already.
void ReadLengths(MediaFile& file, IMediaInfo& info);
}  // namespace BE
