#include "platform/media/BE/MediaClock.h"

#include "platform/media/BE/MediaFile.h"
#include "platform/media/BE/MediaInfo.h"

namespace BE {

TickTime ReadClockStart(UTF16String const& path) {
    MediaFile file;
    IMediaInfoRef info;
    if (!ZKL::ResultSucceeded(file.Open(path)) || !ZKL::ResultSucceeded(ReadMediaInfo(path, info))) return kTime_Zero;
    return file.GetStart() + info->pictureDelay;
}

}  // namespace BE
