#pragma once

#include <memory>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/ui/KeyboardEvent.h"
#include "platform/toolkit/qelui/ui/Node.h"
#include "platform/toolkit/qelui/utility/Menu.h"

namespace qelui::utility {

// In the desktop's file manager, as soon as the disk answers; they don't wait. For a missing path its folder is shown,
// or nothing.
struct FileUtils {
    static void RevealAndSelectFile(UTF16String const& path);
    static void RevealFolder(UTF16String const& path);
};

unsigned char GetCurrentModKeys();  // a sum of ui::kShiftKey, kCtrlKey and kAltKey

// At its end the keyboard focus is back where it was. They nest.
class KeyFocusLock {
public:
    KeyFocusLock();
    ~KeyFocusLock();
    KeyFocusLock(KeyFocusLock const&) = delete;
    KeyFocusLock& operator=(KeyFocusLock const&) = delete;

private:
    struct Place;
    std::unique_ptr<Place> mPlace;
};

}  // namespace qelui::utility

namespace qelui::ui {
// Opens the menu at a place in the node, and waits. The chosen command; 0: none.
int UI_DoContextMenu(utility::OS_Menu&, UI_Node&, PointF);
}  // namespace qelui::ui
