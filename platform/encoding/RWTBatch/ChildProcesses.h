#pragma once

#include <sys/types.h>

#include <condition_variable>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "platform/core/qelcore/Descriptor.h"

namespace RWTBatch {
using qelcore::filesupport::Descriptor;

struct Pipe {
    Descriptor read, write;
};
// Its ends stand above all numbers that children see, so that giving one to a child never covers another.
Pipe MakePipe();

// The processes that work for one source. Each is started and waited for by one thread: it dies with that thread, so
// none outlives this program, whatever ends it.
class ChildProcesses {
public:
    static constexpr pid_t kNone = -1;

    // `descriptors` become 0, 1, 2 … of the child; -1: /dev/null. With a leader, it joins that one's group. Waits while
    // paused. kNone: stopped, or it cannot be started.
    pid_t Start(std::vector<std::string> const& arguments, std::vector<int> const& descriptors, pid_t leader = kNone);
    // The exit status as of waitpid.
    int Wait(pid_t child);

    void Pause();
    void Continue();
    bool IsPaused() const;
    // Ends them all; none is started any more.
    void Stop();
    bool IsStopped() const;
    // Ends the group of one leader.
    void End(pid_t leader);
    // For work between two processes: waits while paused. False: stopped.
    bool MayGoOn();

private:
    void Signal(int signal);

    mutable std::mutex mMutex;
    std::condition_variable mChanged;
    bool mPaused = false, mStopped = false;
    std::map<pid_t, pid_t> mGroups;  // living children and their process groups
};
}  // namespace RWTBatch
