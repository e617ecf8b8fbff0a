/*
 * Starts child processes in groups, passes signals to whole groups and collects exit statuses.
 * Start enters each child in mGroups, the signalling calls read that map, and Wait takes the child
 * out again. One mutex guards the map and both flags; mChanged wakes threads held back by a pause.
 */
#include "platform/encoding/RWTBatch/ChildProcesses.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>

#include "platform/core/qelcore/Program.h"

namespace RWTBatch {
Pipe MakePipe() {
    constexpr int kAboveChildren = 64;
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return {};
    // The low numbers are only a step: F_DUPFD_CLOEXEC takes the lowest free number from 64 up, so
    // ends 5 and 6 may become 64 and 65.
    Descriptor const low[2] = {Descriptor(ends[0]), Descriptor(ends[1])};
    return {Descriptor(fcntl(ends[0], F_DUPFD_CLOEXEC, kAboveChildren)),
            Descriptor(fcntl(ends[1], F_DUPFD_CLOEXEC, kAboveChildren))};
}

pid_t ChildProcesses::Start(std::vector<std::string> const& arguments, std::vector<int> const& descriptors,
                            pid_t leader) {
    std::vector<std::string> command{"setpriv", "--pdeathsig", "KILL", "--"};
    command.insert(command.end(), arguments.begin(), arguments.end());
    // The AV1 encoder greets on standard error otherwise.
    qelcore::utility::Inheritance const inheritance{descriptors, {"SVT_LOG=1"}, leader == kNone ? 0 : leader};

    // Held until the child stands in mGroups; otherwise a Pause or Stop in between would miss it.
    std::unique_lock lock(mMutex);
    mChanged.wait(lock, [&] { return !mPaused || mStopped; });
    pid_t const child = mStopped ? kNone : qelcore::utility::SpawnProgram(command, inheritance);
    if (child == kNone) return kNone;
    mGroups[child] = leader == kNone ? child : leader;
    return child;
}

int ChildProcesses::Wait(pid_t child) {
    // Its number may be given to another process once it has been collected, so no signal is sent meanwhile.
    siginfo_t ignored;
    // Blocks without the mutex, so that Pause, Stop and End still work while the child runs.
    // WNOWAIT leaves it uncollected.
    while (waitid(P_PID, id_t(child), &ignored, WEXITED | WNOWAIT) != 0 && errno == EINTR) {}
    std::scoped_lock const lock(mMutex);
    int status = -1;
    waitpid(child, &status, 0);
    mGroups.erase(child);
    return status;
}

// Callers hold mMutex. With children 100 and 101 in group 100, kill(-100) is sent twice, which
// does no harm with these signals.
void ChildProcesses::Signal(int signal) {
    for (auto const& [child, group] : mGroups) kill(-group, signal);
}

void ChildProcesses::Pause() {
    std::scoped_lock const lock(mMutex);
    mPaused = true;
    Signal(SIGSTOP);
}

void ChildProcesses::Continue() {
    std::scoped_lock const lock(mMutex);
    mPaused = false;
    Signal(SIGCONT);
    mChanged.notify_all();
}

bool ChildProcesses::IsPaused() const {
    std::scoped_lock const lock(mMutex);
    return mPaused;
}

// SIGKILL also ends processes that are paused. The flag is never reset, so waiting calls of Start
// and MayGoOn wake and give up.
void ChildProcesses::Stop() {
    std::scoped_lock const lock(mMutex);
    mStopped = true;
    Signal(SIGKILL);
    mChanged.notify_all();
}

void ChildProcesses::End(pid_t leader) {
    std::scoped_lock const lock(mMutex);
    if (mGroups.contains(leader)) kill(-leader, SIGKILL);
}

bool ChildProcesses::MayGoOn() {
    std::unique_lock lock(mMutex);
    mChanged.wait(lock, [&] { return !mPaused || mStopped; });
    return !mStopped;
}

bool ChildProcesses::IsStopped() const {
    std::scoped_lock const lock(mMutex);
    return mStopped;
}
}  // namespace RWTBatch
