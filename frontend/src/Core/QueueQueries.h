#pragma once

#include "platform/encoding/RWTBatch/BatchItem.h"

// What several places want to know of the queue. The engine is asked each time: views come and go.
namespace RWT::Frontend {

// Whether a start would encode something.
bool HasWaitingOutputs();
// Its source came out of one.
bool IsOfWatchFolder(RWTBatch::IBatchItem const& output);

}  // namespace RWT::Frontend
