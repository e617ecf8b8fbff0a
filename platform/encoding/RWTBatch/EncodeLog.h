#pragma once

#include "platform/encoding/RWTBatch/Output.h"

namespace RWTBatch {
struct Outcome;

// One entry in the encoding log for an output that has ended; a failure also stands in the error log, with all that
// ffmpeg said.
void WriteToLogs(Output const& output, Outcome const& outcome);
// A step after the encode has failed.
void WriteToErrorLog(Output const& output, IPostProcessItem const& step, UTF16String const& reason);
}  // namespace RWTBatch
