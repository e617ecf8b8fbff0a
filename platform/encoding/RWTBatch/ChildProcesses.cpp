#include "platform/encoding/RWTBatch/ChildProcesses.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>
#include <utility>

namespace RWTBatch {
Descriptor& Descriptor::operator=(Descriptor&& other) noexcept {
    std::swap(mNumber, other.mNumber);
    return *this;
}
Descriptor::~Descriptor() {
    if (mNumber >= 0) close(mNumber);
}
int Descriptor::Take() { return std::exchange(mNumber, -1); }

Pipe MakePipe() {
    constexpr int kAboveChildren = 64;
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return {};
    Descriptor const low[2] = {Descriptor(ends[0]), Descriptor(ends[1])};
    return {Descriptor(fcntl(ends[0], F_DUPFD_CLOEXEC, kAboveChildren)),
            Descriptor(fcntl(ends[1], F_DUPFD_CLOEXEC, kAboveChildren))};
}

namespace {
struct SpawnActions {
    SpawnActions() { posix_spawn_file_actions_init(&actions); }
    ~SpawnActions() { posix_spawn_file_actions_destroy(&actions); }
    posix_spawn_file_actions_t actions;
};

// A group of its own or the leader's, and no signal blocked or ignored: children inherit both.
struct SpawnAttributes {
    explicit SpawnAttributes(pid_t group) {
        sigset_t none, all;
        sigemptyset(&none);
        sigfillset(&all);
        posix_spawnattr_init(&attributes);
        posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETPGROUP | POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
        posix_spawnattr_setpgroup(&attributes, group);
        posix_spawnattr_setsigmask(&attributes, &none);
        posix_spawnattr_setsigdefault(&attributes, &all);
    }
    ~SpawnAttributes() { posix_spawnattr_destroy(&attributes); }
    posix_spawnattr_t attributes;
};

// The AV1 encoder greets on standard error otherwise.
std::vector<char*> MakeEnvironment() {
    static char quiet[] = "SVT_LOG=1";
    std::vector<char*> values{quiet};
    for (char** value = environ; *value; ++value)
        if (std::strncmp(*value, "SVT_LOG=", 8) != 0) values.push_back(*value);
    values.push_back(nullptr);
    return values;
}
}  // namespace

pid_t ChildProcesses::Start(std::vector<std::string> const& arguments, std::vector<int> const& descriptors,
                            pid_t leader) {
    std::vector<char*> command;
    for (char const* part : {"setpriv", "--pdeathsig", "KILL", "--"}) command.push_back(const_cast<char*>(part));
    for (std::string const& argument : arguments) command.push_back(const_cast<char*>(argument.c_str()));
    command.push_back(nullptr);
    std::vector<char*> environment = MakeEnvironment();

    SpawnActions files;
    for (int number = 0; number < int(descriptors.size()); ++number)
        if (descriptors[std::size_t(number)] < 0)
            posix_spawn_file_actions_addopen(&files.actions, number, "/dev/null", O_RDWR, 0);
        else
            posix_spawn_file_actions_adddup2(&files.actions, descriptors[std::size_t(number)], number);
    SpawnAttributes const attributes(leader == kNone ? 0 : leader);

    std::unique_lock lock(mMutex);
    mChanged.wait(lock, [&] { return !mPaused || mStopped; });
    pid_t child = kNone;
    if (mStopped || posix_spawnp(&child, command[0], &files.actions, &attributes.attributes, command.data(),
                                 environment.data()) != 0)
        return kNone;
    mGroups[child] = leader == kNone ? child : leader;
    return child;
}

int ChildProcesses::Wait(pid_t child) {
    // Its number may be given to another process once it has been collected, so no signal is sent meanwhile.
    siginfo_t ignored;
    while (waitid(P_PID, id_t(child), &ignored, WEXITED | WNOWAIT) != 0 && errno == EINTR) {}
    std::scoped_lock const lock(mMutex);
    int status = -1;
    waitpid(child, &status, 0);
    mGroups.erase(child);
    return status;
}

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
