#pragma once

#include <functional>

#include "platform/toolkit/qelui/ui/Node.h"

// One clock for everything that comes later: the timers of nodes and delayed calls. They run on the user-interface
// thread, in the order in which they are due, by core's UpTime.
namespace qelui::native {

void StartTimer(ui::UI_Node&, double seconds, int id);
void StopTimer(ui::UI_Node&, int id);
void StopTimers(ui::UI_Node&);
void CallLater(std::function<void()>, int milliseconds);
void RunDueTimers();  // at once; for a clock that tests move

}  // namespace qelui::native
