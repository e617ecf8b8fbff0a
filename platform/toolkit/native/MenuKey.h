#pragma once

namespace qelui::native {
// Shift+F10 opens a context menu, as the menu key does, which many keyboards lack.
void InstallMenuKey();
}  // namespace qelui::native
