#pragma once

#include "platform/encoding/RWTBatch/BatchItem.h"

namespace RWTBatch {
// Skips an output while a dialog is about it, so that the encoder leaves it alone. In the queue's file it keeps its
// status: a program that ends meanwhile has not skipped the user's film. The next status ends it.
void HoldOutput(IBatchItemRef const& output);
}  // namespace RWTBatch
