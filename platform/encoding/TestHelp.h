#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/RWTBatch/Types.h"

namespace RWTBatch::testhelp {
// Start, then until the encoder has stopped
bool RunQueue(int milliseconds = 60000);
// "-re" before the first input: a clip of 2 s encodes for 2 s. For pause, stop and progress
void SetRealTime(bool on);
// instead of ffmpeg: a script that passes its arguments on and then kills itself, fills the disk …; empty:
// ffmpeg
void SetProgram(File const& program);
void SetEditLocked(IBatchItemGroupRef group, bool locked);
}  // namespace RWTBatch::testhelp

namespace RWT::testhelp {
// a look now; returns when new files stand in the queue. Waiting times follow core's TestClock
void LookIntoWatchFolders();
}  // namespace RWT::testhelp
