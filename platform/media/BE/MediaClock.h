#pragma once

#include "platform/media/BE/MediaInfo.h"

namespace BE {
// What the file's own clock shows at its first picture, or its first sound: for programs that are told to begin at a
// time of that clock. Looks into the file; one that cannot be read begins at 0.
TickTime ReadClockStart(IMediaInfo const& info);
}  // namespace BE
