#pragma once

#include <functional>

namespace qelui::utility {
// Runs the work on a worker and waits for it, while the window goes on drawing. What takes longer shows the busy
// cursor. False: the user has pressed Escape. The work then ends by itself and later, so it may only touch what it owns
// or shares. Main thread.
bool WaitForWork(std::function<void()> work);
}  // namespace qelui::utility
