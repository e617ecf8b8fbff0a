#pragma once

#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/media/BE/MediaInfo.h"

namespace RWTBatch {
// What the queue knows of a source; its file is read again only when it has changed. Empty: it cannot be read.
BE::IMediaInfoRef GetMediaInfo(IBatchItemGroupRef const& source);
}  // namespace RWTBatch
