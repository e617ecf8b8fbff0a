#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/toolkit/qelui/utility/Desktop.h"
#include "platform/workspace/ulk/Commands.h"

// Clicks, the context menu, groups that the user opens.
namespace RWT::Frontend {
using namespace qelui::controls;

namespace {
constexpr unsigned char kCtrl = 0x04, kAlt = 0x10;

struct MenuEntry {
    char const* text;
    char const* command;
    bool startsGroup = false;
};
constexpr MenuEntry kContextMenu[] = {
    {ZMenu_Item_EditPreset, "Preset.EditPreset"},
    {ZMenu_Item_ApplyToQueue, "Preset.ApplyQueue", true},
    {ZMenu_Item_ApplyToWatchFolder, "Preset.ApplyWatchFolder"},
    {ZMenu_Item_CreatePreset, "Preset.CreatePreset", true},
    {ZMenu_Item_CreateIngestPreset, "Preset.CreateIngestPreset"},
    {ZMenu_Item_CreateGroup, "Preset.CreateGroup"},
    {ZMenu_Item_CreateAlias, "Preset.CreateAlias"},
    {ZMenu_Item_Rename_ShortCut, "Preset.RenamePreset", true},
    {ZMenu_Item_Duplicate, "Edit.DuplicatePresets"},
    {ZMenu_Item_RemovePreset, "Edit.RemovePresets"},
    {ZMenu_Item_ImportPreset, "Preset.Import", true},
    {ZMenu_Item_ExportPreset, "Preset.Export"},
    {ZMenu_Item_RevealPresetFile, "Preset.RevealFile", true},
    {ZMenu_Item_RevealAlias, "Preset.RevealAlias"},
    {ZMenu_Item_PresetExpandAll, "Preset.ExpandAll", true},
    {ZMenu_Item_PresetCollapseAll, "Preset.CollapseAll"},
};
}  // namespace

void PresetsUI::OnRowDoubleClick(Row const& row, unsigned char modKeys) {
    if (!row) return;
    if (!IsRowSelected(row)) SelectRow(row, true);
    UIUtils::ExecuteCommandIfEnabled(modKeys == kAlt    ? "Preset.ApplyWatchFolder"
                                     : modKeys == kCtrl ? "Preset.EditPreset"
                                                        : "Preset.Apply");
}

void PresetsUI::OnInvokeContextMenu(Row const& row, PointF treePoint) {
    if (!row) return;
    mContextClickRow = static_cast<PresetsUIItem*>(row.get());
    if (!IsRowSelected(row)) SelectRow(row, true);
    Ptr<OS_Menu> const menu = qelui::utility::CreateOSMenu();
    bool startsGroup = false;
    for (MenuEntry const& entry : kContextMenu) {
        startsGroup = startsGroup || entry.startsGroup;
        bool const renamesGroup = entry.text == ZMenu_Item_Rename_ShortCut && mContextClickRow->GetIsFolder();
        char const* const command = renamesGroup ? "Preset.RenameGroup" : entry.command;
        bool const separator = startsGroup && !menu->GetItems().empty();
        if (UIUtils::AppendContextMenuWithCommand(*menu, entry.text, command, separator)) startsGroup = false;
    }
    // The command may ask for the row.
    if (int const id = qelui::ui::UI_DoContextMenu(*menu, *this, treePoint))
        ulk::uisupport::CommandHandler::CallCommandChain(id);
    mContextClickRow = nullptr;
}

void PresetsUI::OnRowDisclosureChanged(Row const& row, bool open) {
    if (qelui::utility::GetCurrentModKeys() == kAlt) open ? DoOpenAllChilds(row, true) : DoCloseAllChilds(row, true);
    if (auto* const manager = GetPresetsUIManager()) manager->SaveTreeStructureSoon();
}

}  // namespace RWT::Frontend
