#include <algorithm>

#include "frontend/src/Commands/AddWatchFolderOutputCmd.h"
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/WatchFolders/WatchTree.h"

namespace RWT::Frontend {

void RWTFrontendMain::AddPresetsToSelection(std::vector<Guid> const& presets, bool toWatchFolders, bool, bool) {
    if (presets.empty() || !Command::CheckForExporters(presets, true)) return;
    if (toWatchFolders) AddPresetsToWatchFolders(presets);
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
