#pragma once

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/BatchOperation.h"
#include "platform/media/MF/VideoFrame.h"
#include "platform/media/ShortNames.h"

namespace ML {
// The picture at a time, upright, square pixels, fitted into the size. Any thread, 10 to 120 ms; empty: none.
Ref<MF::IVideoFrame> ReadPicture(UTF16String const& path, TickTime time, int maxWidth, int maxHeight);

// an image file (PNG, 320 wide at most) that is there already; quick. Empty: none yet
UTF16String FindThumbnail(UTF16String const& path);
// on a worker; then tell the rows (ThumbnailAvailable)
UTF16String MakeThumbnail(UTF16String const& path);
// deletes every cache file, also those beside their media
Ref<ZKL::IBatchOperation> CreateCleanCacheOperation();
}  // namespace ML
