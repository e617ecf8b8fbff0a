#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/utility/Menu.h"

namespace ulk::uisupport {
// A row of a menu table. Empty row = separator; rows inside = submenu, whose title may follow a command too.
struct MenuEntry {
    char const* textKey = nullptr;
    char const* command = nullptr;
    char const* keys = nullptr;
    std::vector<MenuEntry> entries = {};
};
// A menu that asks the command chain about every item when it opens, and runs what is chosen. Also registers the
// default keys.
Ptr<OS_Menu> BuildMenu(std::vector<MenuEntry> const& entries);
}  // namespace ulk::uisupport
