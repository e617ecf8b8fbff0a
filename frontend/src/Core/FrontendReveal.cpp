#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/WatchFolders/WatchTree.h"

namespace RWT::Frontend {

void RWTFrontendMain::DoReveal(bool inQueue, bool, bool) {
    if (inQueue || !mWatchTree) return;
    std::vector<Guid> folders;
    mWatchTree->GetSelectedWatchFolders(folders);
    if (!folders.empty()) WatchUI::RevealWatchFolderSource(GetWatchFolderManagerRef()->GetFolder(folders.front()));
}

}  // namespace RWT::Frontend
