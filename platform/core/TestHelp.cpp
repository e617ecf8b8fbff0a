/*
 * Puts test doubles into the hooks of the core library: a clock that moves only when told, and a
 * list that notes programs instead of starting them. Each object sets its hook when made and
 * clears it when destroyed. Their state is static, so two clocks or two program lists can't be
 * used side by side.
 */
#include "platform/core/TestHelp.h"

#include <mutex>
#include <thread>

#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/TestHooks.h"
#include "platform/core/qelcore/Threads.h"

namespace qelcore::testhelp {
namespace {
// In nanoseconds. Atomic, so that other threads can ask for the time while a test moves it.
std::atomic<std::int64_t> sNow;
std::vector<std::function<void()>>& Followers() {
    static auto& followers = *new std::vector<std::function<void()>>;
    return followers;
}
}  // namespace

// Takes the real time before the hook is set, so the clock starts from now and the hook never
// shows an older value.
TestClock::TestClock() {
    sNow = utility::UpTime();
    testhooks::now = [] { return sNow.load(); };
}

TestClock::~TestClock() { testhooks::now = nullptr; }

// The time moves first, so followers already see the new one. 5 ms adds 5,000,000.
void TestClock::Advance(std::chrono::milliseconds time) {
    sNow += std::chrono::nanoseconds(time).count();
    for (std::size_t i = 0; i < Followers().size(); ++i) Followers()[i]();
}

// There is no way to leave, so whatever the function refers to has to last as long as the clock is
// advanced.
void FollowTestClock(std::function<void()> moved) { Followers().push_back(std::move(moved)); }

namespace {
std::mutex sProgramsMutex;
std::vector<std::vector<UTF8String>> sPrograms;
}  // namespace

StartedPrograms::StartedPrograms() {
    testhooks::noteProgram = [](std::vector<UTF8String> const& arguments) {
        std::scoped_lock const lock(sProgramsMutex);
        sPrograms.push_back(arguments);
    };
}

// The hook goes first; then Take drops what is left, so that the next object starts with an empty
// list.
StartedPrograms::~StartedPrograms() {
    testhooks::noteProgram = nullptr;
    Take();
}

std::vector<std::vector<UTF8String>> StartedPrograms::Take() {
    std::scoped_lock const lock(sProgramsMutex);
    return std::exchange(sPrograms, {});
}

// Asks the condition before it looks at the time, so one that is already true succeeds even with 0
// milliseconds. The limit runs on steady_clock and passes also while a TestClock stands still.
bool RunMainThreadUntil(std::function<bool()> condition, int milliseconds) {
    auto const end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
    while (!condition()) {
        if (std::chrono::steady_clock::now() >= end) return false;
        threads::RunMainThreadCalls();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

}  // namespace qelcore::testhelp
