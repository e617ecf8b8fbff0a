#pragma once

#include "platform/core/ShortNames.h"
#include "platform/media/BE/MediaInfo.h"

namespace HS {
// As the film counts its pictures. Sound has none, so it shows tenths of a second.
UTF16String MakeTimeText(TickTime time, BE::IMediaInfo const& info);
}  // namespace HS
