#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/encoding/EncoderHost/PresetManager.h"

// Rows moved, taken out and put back. The tree sorts them.
namespace RWT::Frontend {
using namespace EncoderHost;

void PresetsUIManager::DoMovePresetsUIItems(PresetRows const& rows, PresetRows const& parents) {
    qelui::controls::Rows moved;
    for (std::size_t i = 0; i < rows.size() && i < parents.size(); ++i) {
        if (!rows[i] || !parents[i] || !rows[i]->GetParentRow()) continue;
        if (parents[i]->DoAddAsChild(rows[i]) < 0) continue;  // a group does not go into itself
        rows[i]->GenerateFolderDisplayPath();
        moved.push_back(rows[i]);
    }
    if (mPresetsUITree) mPresetsUITree->SelectRows(moved);
    SaveTreeStructureSoon();
}

void PresetsUIManager::DoRemovePresetsUIItems(PresetRows const& rows, bool storeForUndo) {
    if (rows.empty()) return;
    if (mPresetsUITree) mPresetsUITree->DeselectAllRows();
    mRemovalInProgress = storeForUndo;
    // Whatever happens, the next news of presets is heard again.
    std::unique_ptr<bool, void (*)(bool*)> const end(&mRemovalInProgress, [](bool* flag) { *flag = false; });
    for (PresetRow const& row : rows) {
        PresetRow const parent = row ? row->GetPresetsUIItemParentRow() : nullptr;
        if (!parent || !parent->DoRemoveChildByPresetsMgr(row, storeForUndo)) continue;
        RemoveFromIndex(*row);
        if (storeForUndo) continue;
        if (IPresetRef const preset = row->GetPreset())
            ZKL::StationUtils::PostMessageToUIThread(
                GetPresetManagerStationID(),
                PresetListChangedMessage{preset->GetExporterClassID(), preset->GetExporterFileType(),
                                         preset->IsIngestPreset()});
    }
    SaveTreeStructureSoon();
}

void PresetsUIManager::DoRestorePresetsUIItems(PresetRows const& rows, bool restoreFromUndo) {
    qelui::controls::Rows restored;
    for (PresetRow const& row : rows) {
        PresetRow const parent = row ? row->GetPresetsUIItemParentRow() : nullptr;
        if (!parent) continue;
        row->SetPresetsUITree(mPresetsUITree);  // the panel may have been closed and opened meanwhile
        if (!parent->DoRestoreChildByPresetsMgr(row, restoreFromUndo)) continue;
        AddToIndex(*row);
        restored.push_back(row);
    }
    if (mPresetsUITree) mPresetsUITree->SelectRows(restored);
    SaveTreeStructureSoon();
}

}  // namespace RWT::Frontend
