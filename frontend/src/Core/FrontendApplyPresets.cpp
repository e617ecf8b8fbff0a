#include <algorithm>

#include "frontend/src/Commands/AddWatchFolderOutputCmd.h"
#include "frontend/src/Commands/Duplicate.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Queue/QueueTree.h"
#include "frontend/src/WatchFolders/WatchTree.h"

namespace RWT::Frontend {
using RWTBatch::IBatchItemGroupRef;

void RWTFrontendMain::AddPresetsToSelection(std::vector<Guid> const& presets, bool toWatchFolders, bool replaceSingle,
                                            bool fromFolder) {
    if (presets.empty() || !Command::CheckForExporters(presets, true)) return;
    toWatchFolders ? AddPresetsToWatchFolders(presets) : AddPresetsToQueue(presets, replaceSingle, fromFolder);
}

void RWTFrontendMain::AddPresetsToQueue(std::vector<Guid> const& presets, bool replaceSingle, bool fromFolder) {
    if (!mBatchTree || GetQueueSelectionHasEncodingItems()) return;
    Duplicate::Groups groups, sources;
    mBatchTree->GetBatchGroupsFromSelection(groups);
    if (groups.empty() || !Command::CheckForIncompatiblePresets(groups, presets, true)) return;
    std::vector<ItemIDInfo> outputs;
    mBatchTree->GetOnlySelectedBatchItems(outputs);
    mBatchTree->GetOnlySelectedBatchGroups(sources);

    BatchUI::ScDeferLayoutForOpenAndCloseRow const oneLayout(*mBatchTree);
    char const* const name = presets.size() == 1 ? ZDeed_AddQueueOutput : ZDeed_AddQueueOutputs;
    if (sources.empty() && fromFolder && outputs.size() == groups.size()) {
        // Beside each of the selected outputs: every source has one.
        mBatchTree->DeselectAllRows();
        UIUtils::UndoGroup const together(ZDeed_AddQueueOutputs, outputs.size() > 1);
        for (ItemIDInfo const& output : outputs)
            UIUtils::ExecuteAndPostCmd(new Duplicate(std::vector{output}, presets, false), name);
    } else if (sources.empty() && replaceSingle && outputs.size() == 1) {
        mBatchTree->ReplaceOutputPreset(outputs.front(), presets.front());
    } else {
        mBatchTree->DeselectAllRows();
        UIUtils::UndoGroup const together(ZDeed_AddQueueOutputs, groups.size() > 1);
        for (IBatchItemGroupRef const& group : groups)
            UIUtils::ExecuteAndPostCmd(new Duplicate(group, presets, true), name);
    }
    UIUtils::SetQueueTabPanelFocus(mBatchTree.get());
}

void RWTFrontendMain::AddPresetsToWatchFolders(std::vector<Guid> const& presets) {
    if (!mWatchTree || Command::CheckForIngestPreset(presets, true)) return;
    std::vector<WatchFolderOutputID> outputs;
    mWatchTree->GetSelectedWatchFolderOutputs(outputs);
    std::vector<Guid> folders;
    for (WatchFolderOutputID const& output : outputs) folders.push_back(output.folder);
    std::ranges::sort(folders);
    folders.erase(std::ranges::unique(folders).begin(), folders.end());
    if (folders.empty()) return;
    mWatchTree->DeselectAllRows();
    AddWatchFolderOutputs(folders, presets);
    UIUtils::SetWatchFolderTabPanelFocus(mWatchTree.get());
}

void RWTFrontendMain::DoAddOutputToSelection(bool toWatchFolders) {
    auto const preset =
        toWatchFolders ? PresetsUIManager::GetLastWatchFolderPreset() : PresetsUIManager::GetLastQueuePreset();
    AddPresetsToSelection({preset->GetUniqueID()}, toWatchFolders, false, false);
}

}  // namespace RWT::Frontend
