#pragma once
#include "platform/core/qelcore/Text.h"

#include <atomic>
#include <cstdint>
#include <vector>

// What tests put in the place of the real desktop, from any thread. Null outside of tests.
namespace qelcore::testhooks {
// notes the program instead of starting it
inline std::atomic<void (*)(std::vector<UTF8String> const& arguments)> noteProgram{nullptr};
// the up-time in nanoseconds
inline std::atomic<std::int64_t (*)()> now{nullptr};
}  // namespace qelcore::testhooks
