#include <algorithm>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/toolkit/qelui/utility/Desktop.h"

// The "Preset." commands of the menus.
namespace RWT::Frontend {

namespace {
bool IsAltHeld() { return qelui::utility::GetCurrentModKeys() == qelui::ui::kAltKey; }
}  // namespace

void PresetsUIManager::SetupCommandHandlers() {
    using Manager = PresetsUIManager;
    struct Row {
        char const* name;
        bool (Manager::*handler)(int);
        bool (Manager::*enabler)(EnablementParms&);
    };
    Row const rows[] = {
        {"Preset.CreatePreset", &Manager::OnCommandPresetCreatePreset, nullptr},
        {"Preset.CreateIngestPreset", &Manager::OnCommandPresetCreateIngestPreset, nullptr},
        {"Preset.CreateGroup", &Manager::OnCommandPresetCreateGroup, nullptr},
        {"Preset.CreateAlias", &Manager::OnCommandPresetCreateAlias, &Manager::OnCommandEnabledPresetCreateAlias},
        {"Preset.Import", &Manager::OnCommandPresetImport, nullptr},
        {"Preset.Export", &Manager::OnCommandPresetExport, &Manager::OnCommandEnabledPresetExport},
        {"Preset.Apply", &Manager::OnCommandPresetApply, &Manager::OnCommandEnabledPresetApply},
        {"Preset.ApplyQueue", &Manager::OnCommandPresetApply, &Manager::OnCommandEnabledPresetApply},
        {"Preset.ApplyWatchFolder", &Manager::OnCommandPresetApply, &Manager::OnCommandEnabledPresetApply},
        {"Preset.Rename", &Manager::OnCommandPresetRename, &Manager::OnCommandEnabledPresetRename},
        {"Preset.RenamePreset", &Manager::OnCommandPresetRename, &Manager::OnCommandEnabledPresetRename},
        {"Preset.RenameGroup", &Manager::OnCommandPresetRename, &Manager::OnCommandEnabledPresetRename},
        {"Preset.EditPreset", &Manager::OnCommandPresetEditPreset, &Manager::OnCommandEnabledPresetEditPreset},
        {"Preset.RevealFile", &Manager::OnCommandPresetRevealFile, &Manager::OnCommandEnabledPresetRevealFile},
        {"Preset.RevealAlias", &Manager::OnCommandPresetRevealAlias, &Manager::OnCommandEnabledPresetRevealAlias},
        {"Preset.ExpandAll", &Manager::OnCommandPresetExpandCollapse, &Manager::OnCommandEnabledPresetExpandCollapse},
        {"Preset.CollapseAll", &Manager::OnCommandPresetExpandCollapse, &Manager::OnCommandEnabledPresetExpandCollapse},
    };
    for (Row const& row : rows)
        RegisterCommandFunctions(
            UIUtils::GetCommandID(row.name),
            [this, handler = row.handler](int id) {
                // A button takes no focus from a name that is being typed.
                if (mPresetsUITree) mPresetsUITree->DoStopRenameItem();
                return (this->*handler)(id);
            },
            [this, enabler = row.enabler](EnablementParms& parms) {
                return enabler ? (this->*enabler)(parms) : OnCommandAlwaysEnabled(parms);
            });
}

// While a context menu is open, its row.
PresetRow PresetsUIManager::GetClickedOrSelectedPreset() const {
    if (!mPresetsUITree) return nullptr;
    PresetRow const clicked = mPresetsUITree->GetCurrentContextClickRow();
    return clicked ? clicked : mPresetsUITree->GetSingleSelectedPreset();
}

// ---- made

bool PresetsUIManager::OnCommandPresetCreatePreset(int) {
    UIUtils::ShowPresetBrowserTabPanelFront();
    DoCreateNewPreset(nullptr, nullptr, true, false, false);
    return false;
}

bool PresetsUIManager::OnCommandPresetCreateIngestPreset(int) {
    UIUtils::ShowPresetBrowserTabPanelFront();
    DoCreateNewPreset(nullptr, nullptr, true, false, true);
    return false;
}

bool PresetsUIManager::OnCommandPresetCreateGroup(int) {
    UIUtils::ShowPresetBrowserTabPanelFront();
    DoCreateGroupFolder(nullptr, true, {});
    return false;
}

bool PresetsUIManager::OnCommandEnabledPresetCreateAlias(EnablementParms& parms) {
    PresetsUI::SelectionCounts counts;
    if (mPresetsUITree) mPresetsUITree->GetSelectedPresetsUIItems(&counts);
    parms.enabled = counts.nonFolders > 0;
    return true;
}

bool PresetsUIManager::OnCommandPresetCreateAlias(int) {
    if (!mPresetsUITree) return false;
    PresetRows const rows = mPresetsUITree->GetSelectedPresetsUIItems();
    if (rows.empty()) return false;
    PresetRow const clicked = mPresetsUITree->GetCurrentContextClickRow();
    DoCreateAlias(rows, GetValidUserFolderFormTarget(clicked ? clicked : rows.front()));
    return false;
}

// ---- changed

// "Preset.Rename" takes whatever is selected.
PresetRow PresetsUIManager::GetRowToRename(int id) const {
    if (!mPresetsUITree) return nullptr;
    PresetRow row;
    if (id != UIUtils::GetCommandID("Preset.RenameGroup")) row = mPresetsUITree->GetSingleSelectedPreset();
    if (!row && id != UIUtils::GetCommandID("Preset.RenamePreset")) row = mPresetsUITree->GetSingleSelectedFolder();
    return row && row->GetCanChangeName() ? row : nullptr;
}

bool PresetsUIManager::OnCommandEnabledPresetRename(EnablementParms& parms) {
    parms.enabled = GetRowToRename(parms.commandId) != nullptr;
    return true;
}

bool PresetsUIManager::OnCommandPresetRename(int id) {
    PresetRow const row = GetRowToRename(id);
    if (row) mPresetsUITree->DoStartRenameItem(row, false);
    return row != nullptr;
}

bool PresetsUIManager::OnCommandEnabledPresetEditPreset(EnablementParms& parms) {
    PresetRow const row = mPresetsUITree ? mPresetsUITree->GetSingleSelectedPreset() : nullptr;
    parms.enabled = row && row->GetCanChangeSettings();
    return true;
}

bool PresetsUIManager::OnCommandPresetEditPreset(int id) {
    EnablementParms parms{id, false, false, {}};
    OnCommandEnabledPresetEditPreset(parms);
    if (parms.enabled) mPresetsUITree->GetSingleSelectedPreset()->LaunchEncodeSettingsDlgHelper();
    return parms.enabled;
}

// ---- given to the sources of the queue, or to watch folders

bool PresetsUIManager::OnCommandPresetApply(int id) {
    if (!mPresetsUITree) return false;
    PresetRows const rows = mPresetsUITree->GetSelectedPresetsUIItems();
    if (rows.empty()) return false;
    auto const frontend = GetFrontendMain();
    bool toWatchFolders = id == UIUtils::GetCommandID("Preset.ApplyWatchFolder");
    if (id == UIUtils::GetCommandID("Preset.Apply"))
        toWatchFolders = IsAltHeld() || frontend->GetLastFocusTabPanelWasWatchFolder();
    for (PresetRow const& row : PresetsUI::GetFolderResolvedList(rows, false))
        if (!row->GetProxyPreset().GetPreset()) {
            Dialogs::DisplayPresetNotRead(row->GetPresetName());
            return true;
        }
    std::vector<Guid> presets;
    for (PresetRow const& row : rows) row->DoAddPresetGUID(presets, false);
    frontend->AddPresetsToSelection(presets, toWatchFolders, false, false);
    return true;
}

bool PresetsUIManager::OnCommandEnabledPresetApply(EnablementParms& parms) {
    parms.enabled = false;
    if (!mPresetsUITree || !mPresetsUITree->GetAbleToApplySelection()) return true;
    auto const frontend = GetFrontendMain();
    bool const toWatchFolders = frontend->GetWatchFolderSelectionCount(true) > 0;
    bool const toQueue = frontend->GetQueueSelectionCount(true) > 0 && !frontend->GetQueueSelectionHasEncodingItems();
    parms.enabled = (toWatchFolders && parms.commandId != UIUtils::GetCommandID("Preset.ApplyQueue")) ||
                    (toQueue && parms.commandId != UIUtils::GetCommandID("Preset.ApplyWatchFolder"));
    return true;
}

// ---- shown elsewhere

bool PresetsUIManager::OnCommandEnabledPresetRevealFile(EnablementParms& parms) {
    PresetRow const row = GetClickedOrSelectedPreset();
    parms.enabled = row && row->GetItemType() == PresetsUIItem::kItem_Preset &&
                    (row->GetPresetType() == kPresetType_User || IsAltHeld());
    return true;
}

bool PresetsUIManager::OnCommandPresetRevealFile(int id) {
    EnablementParms parms{id, false, false, {}};
    OnCommandEnabledPresetRevealFile(parms);
    if (parms.enabled)
        qelui::utility::FileUtils::RevealAndSelectFile(
            GetClickedOrSelectedPreset()->GetProxyPreset().GetPresetFilePath());
    return parms.enabled;
}

bool PresetsUIManager::OnCommandEnabledPresetRevealAlias(EnablementParms& parms) {
    PresetRow const row = GetClickedOrSelectedPreset();
    parms.enabled = row && row->GetItemType() == PresetsUIItem::kItem_Alias;
    return true;
}

bool PresetsUIManager::OnCommandPresetRevealAlias(int) {
    if (!mPresetsUITree) return false;
    PresetRow const alias = GetClickedOrSelectedPreset();
    ShowCompleteTree();
    PresetRow const origin = GetOriginItemForAlias(alias);
    if (!origin) return false;
    DoExpandToItem(origin, true);
    DoSelectItemOnly(origin, false);
    return true;
}

// ---- open and closed groups

bool PresetsUIManager::GetSameFolderStateOpened(bool collapse) const {
    if (!mPresetsUITree || mFolderRowList.empty()) return false;
    return std::ranges::all_of(mFolderRowList,
                               [&](PresetRow const& row) { return mPresetsUITree->IsRowOpen(row) == !collapse; });
}

bool PresetsUIManager::OnCommandEnabledPresetExpandCollapse(EnablementParms& parms) {
    parms.enabled = !GetSameFolderStateOpened(parms.commandId != UIUtils::GetCommandID("Preset.ExpandAll"));
    return true;
}

bool PresetsUIManager::OnCommandPresetExpandCollapse(int id) {
    DoExpandCollapseAll(id == UIUtils::GetCommandID("Preset.ExpandAll"));
    return true;
}

}  // namespace RWT::Frontend
