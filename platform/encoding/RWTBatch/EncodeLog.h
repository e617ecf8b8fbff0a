#pragma once

#include "platform/encoding/RWTBatch/Output.h"

namespace RWTBatch {
struct Outcome;

// One entry in the encoding log for an output that has ended; a failure also stands in the error log, with all that
// ffmpeg said.
void WriteToLogs(Output const& output, Outcome const& outcome);
}  // namespace RWTBatch
