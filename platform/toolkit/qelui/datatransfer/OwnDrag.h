#pragma once

namespace qelui::datatransfer {
// A drag that began in this program is on its way. During all others the pointer belongs to the program from which they
// come.
bool IsOwnDragRunning();
}  // namespace qelui::datatransfer
