#pragma once
#include "platform/core/qelcore/Text.h"

#include <chrono>
#include <functional>
#include <vector>

namespace qelcore::testhelp {
// while it lives, UpTime stands still
class TestClock {
public:
    TestClock();
    ~TestClock();
    // then tells the followers
    void Advance(std::chrono::milliseconds time);
};
// the toolkit's timers
void FollowTestClock(std::function<void()> moved);

// while it lives, StartProgram only notes what it was asked for
class StartedPrograms {
public:
    StartedPrograms();
    ~StartedPrograms();
    std::vector<std::vector<UTF8String>> Take();
};
// runs queued calls without an event loop
bool RunMainThreadUntil(std::function<bool()> condition, int milliseconds = 20000);
}  // namespace qelcore::testhelp
