#include "platform/media/BE/MediaClock.h"

#include "platform/media/BE/MediaFile.h"

namespace BE {

TickTime ReadClockStart(IMediaInfo const& info) {
    MediaFile file;
    if (!ZKL::ResultSucceeded(file.Open(info.path))) return kTime_Zero;
    return file.GetStart() + info.pictureDelay;
}

}  // namespace BE
