#pragma once

namespace app {
// Lets the user give every menu command its keys.
void EditShortcuts();
}  // namespace app
