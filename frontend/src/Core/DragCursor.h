#pragma once

#include "frontend/src/Core/Frontend.h"
#include "platform/toolkit/qelui/datatransfer/OwnDrag.h"

namespace RWT::UIUtils {

// What the pointer says while something of ours is dragged over a view of ours.
enum DragCursor {
    kCursor_Replace = 101,
    kCursor_Alias = 102,
    kCursor_Add = 103,
    kCursor_Move = 104,
    kCursor_Refused = 105
};

inline void ShowDragCursor(DragCursor cursor) {
    if (qelui::datatransfer::IsOwnDragRunning()) Frontend::GetFrontendResMgr()->SetCursor(cursor);
}
inline void EndDragCursor() { Frontend::GetFrontendResMgr()->SetCursor(ResourceManager::kNormal); }

}  // namespace RWT::UIUtils
