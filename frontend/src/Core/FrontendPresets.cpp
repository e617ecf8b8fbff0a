#include <algorithm>

#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Presets/PresetCommands.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "frontend/src/Queue/QueueTree.h"
#include "frontend/src/WatchFolders/WatchTree.h"
#include "platform/core/qelcore/Localizer.h"

// What the Edit menu does with the selection of the preset browser.
namespace RWT::Frontend {

namespace {
constexpr char const* ZDeletePresetInUseMsg =
    "$$$/RWT/Frontend/DeletePresetInUseMsg=Some of the Presets you are deleting are currently applied as Outputs.  "
    "Deleting these Presets will reset any Outputs linked to them to the default Preset for the current format.^n^nDo "
    "you want to continue? ";

constexpr char const* ZDeleteHiddenPresetsMsg =
    "$$$/RWT/Frontend/DeleteHiddenPresetsMsg=Some of the Presets you are deleting are hidden by the search.^n^nDo you "
    "want to continue?";

// Groups look empty while a search hides what is in them.
bool HoldHiddenPresets(PresetRows const& rows) {
    bool areHidden = false;
    for (PresetRow const& row : rows)
        row->ForEachRow([&](PresetsUIItem& item) { areHidden |= item.IsHidden() && !item.GetIsFolder(); });
    return areHidden;
}

bool Confirm(char const* question) {
    return Dialogs::DisplayRWTTitledMessageBox(qelcore::ZString(question), Dialogs::kMessageBoxType_YesNo,
                                               Dialogs::kIcon_Caution) == Dialogs::kAnswer_Yes;
}

Ptr<PresetsUI> GetPresetsTree() {
    auto* const manager = GetPresetsUIManager();
    return manager ? manager->GetPresetsUITree() : nullptr;
}
}  // namespace

void RWTFrontendMain::DoDuplicatePresets() {
    Ptr<PresetsUI> const tree = GetPresetsTree();
    if (!tree) return;
    tree->DoStopRenameItem();
    GetPresetsUIManager()->DoCreateDuplicate(tree->GetSelectedPresetsUIItems());
}

void RWTFrontendMain::DoRemovePresets() {
    Ptr<PresetsUI> const tree = GetPresetsTree();
    if (!tree) return;
    tree->DoStopRenameItem();
    PresetsUI::SelectionCounts counts;
    PresetRows rows = tree->GetSelectedPresetsUIItems(&counts);
    std::erase_if(
        rows, [](PresetRow const& row) { return row->GetPresetType() == kPresetType_System && !row->GetIsAlias(); });
    if (rows.empty() || (HoldHiddenPresets(rows) && !Confirm(ZDeleteHiddenPresetsMsg))) return;
    GetPresetsUIManager()->DoExtendPresetsUIItemListWithReferencingAliases(rows);

    bool isInUse = false;
    for (PresetRow const& row : rows)
        row->ForEachRow([&](PresetsUIItem& item) {
            if (isInUse || item.GetItemType() != PresetsUIItem::kItem_Preset) return;
            Guid const preset = item.GetProxyPreset().GetUniqueID();
            isInUse =
                (mBatchTree && mBatchTree->IsPresetInUse(preset)) || (mWatchTree && mWatchTree->IsPresetInUse(preset));
        });
    if (isInUse && !Confirm(ZDeletePresetInUseMsg)) return;
    bool const onlyGroups = counts.folders > 0 && counts.nonFolders == 0 && counts.aliases == 0;
    char const* const name = onlyGroups         ? (counts.folders == 1 ? ZDeed_RemoveGroup : ZDeed_RemoveGroups)
                             : rows.size() == 1 ? ZDeed_RemovePreset
                                                : ZDeed_RemovePresets;
    // The outputs that lose their presets get them back with the same undo.
    UIUtils::UndoGroup const group(name, isInUse);
    UIUtils::ExecuteAndPostCmd(new PresetUIItemRemoveCmd(rows), name);
}

}  // namespace RWT::Frontend
