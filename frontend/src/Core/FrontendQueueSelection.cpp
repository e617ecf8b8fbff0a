#include "frontend/src/Core/FrontendMain.h"

namespace RWT::Frontend {

void RWTFrontendMain::DoRemove(bool queueOnly) {
    if (!queueOnly && GetWatchFoldersHaveFocus()) DoRemoveWatchFolder();
}

}  // namespace RWT::Frontend
