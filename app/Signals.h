#pragma once

#include <functional>

namespace app {
// Calls this on the main thread when the system or the user at a terminal asks the program to end.
void HandleEndSignals(std::function<void()> end);
}  // namespace app
