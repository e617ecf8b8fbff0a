#pragma once

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/utility/Menu.h"

namespace app {
// The saved workspaces, the current one ticked, and what is done with them.
Ptr<qelui::utility::OS_Menu> BuildWorkspaceMenu();
}  // namespace app
