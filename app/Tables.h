#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/utility/Menu.h"
#include "platform/workspace/qelworkspace/ManagerBase.h"

namespace app {

// Where the panels stand the first time.
std::vector<qelworkspace::workspace::PanelPlace> DefaultLayout();

// An entry for each panel that can be opened, then what is done with panels. Those of extensions come later.
Ptr<qelui::utility::OS_Menu> BuildWindowMenu();
Ptr<qelui::utility::OS_Menu> BuildMainMenu(Ptr<qelui::utility::OS_Menu> windowMenu);

}  // namespace app
