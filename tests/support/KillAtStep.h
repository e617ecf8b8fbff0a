#pragma once

#include <functional>

namespace support {
// Does the work in a copy of this process, which is killed right before its given change of the disk (the first is 1).
// False: the work came to its end before.
bool KillAtStep(int step, std::function<void()> const& work);
}  // namespace support
