#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/utility/Menu.h"
#include "platform/workspace/qelworkspace/ManagerBase.h"

namespace app {

// Where the panels stand the first time.
std::vector<qelworkspace::workspace::PanelPlace> DefaultLayout();

Ptr<qelui::utility::OS_Menu> BuildMainMenu();

}  // namespace app
