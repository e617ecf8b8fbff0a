#include <algorithm>

#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Presets/PresetCommands.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"

// An alias knows its preset by the id, not the row in which the preset stands, nor its file: a file's name may belong
// to another preset by now.
namespace RWT::Frontend {
using EncoderHost::ProxyPreset;

PresetRows PresetsUIManager::DoCreateAlias(PresetRows const& rows, PresetRow folder) {
    PresetRows aliases;
    for (PresetRow const& row : rows) {
        if (!row || !row->GetParentRow() || row->GetIsFolder()) continue;
        PresetRow const alias =
            new PresetsUIItem(mPresetsUITree, row->GetProxyPreset(), row->GetFormatName(),
                              row->GetPresetType() == kPresetType_System, PresetsUIItem::kItem_Alias);
        if (InsertPresetsUIItem(alias, folder) >= 0) aliases.push_back(alias);
    }
    if (aliases.empty()) return aliases;
    UIUtils::PostUndoRedoCmd(Ptr<Command>(new PresetUIItemCreateAliasCmd(aliases)).get(), true,
                             ZDeed_CreatePresetAlias);
    DoSelectItems(aliases);
    SaveTreeStructureSoon();
    return aliases;
}

PresetRow PresetsUIManager::GetOriginItemForAlias(PresetRow alias) const {
    return alias && alias->GetItemType() == PresetsUIItem::kItem_Alias
               ? FindRowOfID(alias->GetProxyPreset().GetUniqueID())
               : nullptr;
}

void PresetsUIManager::DoExtendPresetsUIItemListWithReferencingAliases(PresetRows& rows) const {
    PresetRows found;
    for (PresetRow const& group : mMainFolderList)
        group->ForEachRow([&](PresetsUIItem& row) {
            PresetRow const origin = GetOriginItemForAlias(&row);
            if (origin && PresetsUI::GetIsItemInSelectionList(origin, rows) &&
                !PresetsUI::GetIsItemInSelectionList(&row, rows))
                found.push_back(&row);
        });
    rows.insert(rows.end(), found.begin(), found.end());
}

void PresetsUIManager::DoUpdateAliasFromOriginPresetsUIItem(PresetRow origin, ProxyPreset const& formerPreset) {
    PresetRows aliases;
    for (PresetRow const& group : mMainFolderList) group->GetAliasItemListForPresetProxy(aliases, formerPreset);
    for (PresetRow const& alias : aliases) alias->DoUpdateAliasFromOrigin(origin);
    if (!aliases.empty()) DoSortTree();
}

}  // namespace RWT::Frontend
