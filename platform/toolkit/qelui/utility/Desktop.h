#pragma once

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"
#include "platform/toolkit/qelui/utility/Menu.h"

namespace qelui::utility {
// in the desktop's file manager; a missing path: its folder, or nothing
struct FileUtils {
    static void RevealAndSelectFile(UTF16String const& path);
    static void RevealFolder(UTF16String const& path);
};
// 0x01 Shift, 0x04 Ctrl, 0x08 Caps Lock (callers ignore it), 0x10 Alt = the Parts' Option
unsigned char GetCurrentModKeys();
class KeyFocusLock { /* at its end the keyboard focus is back where it was; nests */
};
}  // namespace qelui::utility
// the chosen id, 0 = none
namespace qelui::ui {
int UI_DoContextMenu(utility::OS_Menu&, UI_Node&, PointF);
}
