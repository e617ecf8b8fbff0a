/*
 * Reveals what lies behind a selected row, through BatchUI for the queue and through WatchUI for
 * the watch folders, and does nothing when the view asked for does not exist or has nothing
 * selected.
 */
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Queue/QueueTree.h"
#include "frontend/src/WatchFolders/WatchTree.h"

namespace RWT::Frontend {

// One of the selection: the topmost source or output, the first watch folder.
void RWTFrontendMain::DoReveal(bool inQueue, bool revealSource, bool inMediaBrowser) {
    if (inQueue && mBatchTree) {
        std::vector<RWTBatch::IBatchItemGroupRef> sources;
        std::vector<RWTBatch::IBatchItemRef> outputs;
        // Only one of the two lists is asked for, so at most one of the reveals below runs.
        revealSource ? mBatchTree->GetOnlySelectedBatchGroups(sources) : mBatchTree->GetOnlySelectedBatchItems(outputs);
        if (!sources.empty()) BatchUI::RevealBatchSource(sources.front(), inMediaBrowser);
        if (!outputs.empty()) BatchUI::RevealBatchOutput(outputs.front(), inMediaBrowser);
    } else if (!inQueue && mWatchTree) {
        std::vector<Guid> folders;
        mWatchTree->GetSelectedWatchFolders(folders);
        if (folders.empty()) return;
        WatchUI::RevealWatchFolderSource(GetWatchFolderManagerRef()->GetFolder(folders.front()), inMediaBrowser);
    }
}

}  // namespace RWT::Frontend
