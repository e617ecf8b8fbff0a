#include <algorithm>

#include "frontend/src/Presets/PresetManager.h"

// An alias knows its preset, not the row in which the preset stands.
namespace RWT::Frontend {
using EncoderHost::ProxyPreset;

PresetRow PresetsUIManager::GetOriginItemForAlias(PresetRow alias) const {
    return alias && alias->GetItemType() == PresetsUIItem::kItem_Alias ? FindRow(alias->GetProxyPreset()) : nullptr;
}

void PresetsUIManager::DoExtendPresetsUIItemListWithReferencingAliases(PresetRows& rows) const {
    PresetRows found;
    for (PresetRow const& row : rows)
        for (PresetRow const& group : mMainFolderList)
            if (!row->GetIsAlias()) group->GetAliasItemListForPresetProxy(found, row->GetProxyPreset());
    for (PresetRow const& alias : found)
        if (std::ranges::find(rows, alias) == rows.end()) rows.push_back(alias);
}

void PresetsUIManager::DoUpdateAliasFromOriginPresetsUIItem(PresetRow origin, ProxyPreset const& formerPreset) {
    PresetRows aliases;
    for (PresetRow const& group : mMainFolderList) group->GetAliasItemListForPresetProxy(aliases, formerPreset);
    for (PresetRow const& alias : aliases) alias->DoUpdateAliasFromOrigin(origin);
    if (!aliases.empty()) DoSortTree();
}

}  // namespace RWT::Frontend
