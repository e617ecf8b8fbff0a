#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetPopulation.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/core/qelcore/Finally.h"
#include "platform/encoding/EncoderHost/PresetManager.h"

// Rows moved, taken out and put back. The tree sorts them.
namespace RWT::Frontend {
using namespace EncoderHost;

void PresetsUIManager::DoMovePresetsUIItems(PresetRows const& rows, PresetRows const& parents) {
    PresetRows moved;
    for (std::size_t i = 0; i < rows.size() && i < parents.size(); ++i) {
        if (!rows[i] || !parents[i] || !rows[i]->IsInItsParent()) continue;
        if (parents[i]->DoAddAsChild(rows[i]) < 0) continue;  // a group does not go into itself
        rows[i]->GenerateFolderDisplayPath();
        moved.push_back(rows[i]);
    }
    PresetsUIItem::StorePlacesInFiles(moved);
    DoSelectItems(moved);
    SaveTreeStructureSoon();
}

PresetRows PresetsUIManager::DoRemovePresetsUIItems(PresetRows const& rows, bool storeForUndo) {
    PresetRows stayed;
    if (rows.empty()) return stayed;
    if (mPresetsUITree) mPresetsUITree->DeselectAllRows();
    mRowsInRemoval = storeForUndo ? &rows : nullptr;
    // Whatever happens, the next news of presets is heard again.
    qelcore::Finally const end([this] { mRowsInRemoval = nullptr; });
    ManyPresetsChange const change;
    for (PresetRow const& row : rows) {
        PresetRow const parent = row ? row->GetPresetsUIItemParentRow() : nullptr;
        if (!parent) continue;
        if (!row->IsInItsParent()) {
            // It went when its file was gone, and may come back with a redo.
            if (storeForUndo) row->StorePresetSerialized(true);
            continue;
        }
        if (!parent->DoRemoveChildByPresetsMgr(row, storeForUndo)) {
            stayed.push_back(row);
            continue;
        }
        RemoveFromIndex(*row);
        if (storeForUndo) continue;
        if (IPresetRef const preset = row->GetPreset()) TellThatPresetListChanged(*preset);
    }
    SaveTreeStructureSoon();
    return stayed;
}

bool PresetsUIManager::IsRemovedWithItsOutputs(Guid const& preset) const {
    if (!mRowsInRemoval || !UIUtils::IsInGroupUndoRedoMode()) return false;
    bool isRemoved = false;
    for (PresetRow const& row : *mRowsInRemoval)
        if (row)
            row->ForEachRow([&](PresetsUIItem& item) {
                isRemoved = isRemoved || (!item.GetIsAlias() && item.GetProxyPreset().GetUniqueID() == preset);
            });
    return isRemoved;
}

bool PresetsUIManager::DoRestorePresetsUIItems(PresetRows const& rows, bool restoreFromUndo) {
    PresetRows restored;
    ManyPresetsChange const change;
    for (PresetRow const& row : rows) {
        PresetRow const parent = row ? row->GetPresetsUIItemParentRow() : nullptr;
        if (!parent) continue;
        row->SetPresetsUITree(mPresetsUITree);  // the panel may have been closed and opened meanwhile
        if (!parent->DoRestoreChildByPresetsMgr(row, restoreFromUndo)) {
            DoRemovePresetsUIItems(restored, restoreFromUndo);
            return false;
        }
        AddToIndex(*row);
        restored.push_back(row);
    }
    for (PresetRow const& row : restored)
        row->ForEachRow([&](PresetsUIItem& item) {
            // Their presets may have other files now.
            if (PresetRow const origin = GetOriginItemForAlias(&item)) item.DoUpdateAliasFromOrigin(origin);
            if (IPresetRef const preset = restoreFromUndo && !item.GetIsFolder() ? item.GetPreset() : IPresetRef())
                TellThatPresetListChanged(*preset);
        });
    // Of all files together, and not while the user waits: the disk takes some milliseconds for each.
    if (restoreFromUndo) mPopulation->FlushFiles();
    DoSelectItems(restored);
    SaveTreeStructureSoon();
    return true;
}

}  // namespace RWT::Frontend
