/*
 * Lets tests drive the one shared encoder from the main thread, replace the program it encodes
 * with, and lock a group's editing.
 */
#include "platform/core/TestHelp.h"

#include "platform/core/qelcore/Text.h"
#include "platform/encoding/RWTBatch/EncodeProcess.h"
#include "platform/encoding/RWTBatch/Encoder.h"
#include "platform/encoding/TestHelp.h"

namespace RWTBatch::testhelp {
bool RunQueue(int milliseconds) {
    Encoder& encoder = Encoder::Get();
    encoder.Start();
    // Work for the main thread goes on while the status is polled, until the encoder has stopped
    // or the time is up.
    return qelcore::testhelp::RunMainThreadUntil([&] { return encoder.GetEncoderStatus() == kEncoder_Stopped; },
                                                 milliseconds);
}
void SetRealTime(bool on) { EncodeProcess::SetRealTime(on); }
void SetProgram(File const& program) { EncodeProcess::SetProgram(qelcore::utility::UTF16to8(program.FullPath())); }
void SetEditLocked(IBatchItemGroupRef group, bool locked) {
    // Locked() takes this lock as proof that the queue is held.
    QueueLock const lock;
    group.Query<Group>()->Locked(lock).editLocked = locked;
}
}  // namespace RWTBatch::testhelp
