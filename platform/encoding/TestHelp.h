#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/RWTBatch/Types.h"

namespace RWTBatch::testhelp {
// Starts the queue and runs the main thread until the encoder has stopped.
bool RunQueue(int milliseconds = 60000);
// A clip of two seconds encodes for two seconds. For pause, stop and progress.
void SetRealTime(bool on);
// Runs this program instead of ffmpeg, with its arguments; empty: ffmpeg again.
void SetProgram(File const& program);
void SetEditLocked(IBatchItemGroupRef group, bool locked);
}  // namespace RWTBatch::testhelp

namespace RWT::testhelp {
// Looks now, and returns when new files stand in the queue. Waiting times follow core's TestClock.
void LookIntoWatchFolders();
}  // namespace RWT::testhelp
