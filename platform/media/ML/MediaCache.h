#pragma once

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/BatchOperation.h"
#include "platform/media/MF/VideoFrame.h"
#include "platform/media/ShortNames.h"

namespace ML {
// The picture at a time: upright, with square pixels, not larger than the size. Any thread, 10 to 120 ms. Empty: none.
Ref<MF::IVideoFrame> ReadPicture(UTF16String const& path, TickTime time, int maxWidth, int maxHeight);

// A PNG file, 320 wide at most, that shows what a file holds. Whoever reads it must bear that it has just been deleted.
// This one only looks whether it is there already, and is quick. Empty: not yet.
UTF16String FindThumbnail(UTF16String const& path);
// Makes it when it is not there. On a worker; then tell the rows. Empty: the file has no picture.
UTF16String MakeThumbnail(UTF16String const& path);

// Deletes every cache file, also those beside their media.
Ref<ZKL::IBatchOperation> CreateCleanCacheOperation();
}  // namespace ML
