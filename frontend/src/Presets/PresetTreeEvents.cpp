/*
 * Answers clicks, the context menu and the opening of groups, and runs the edit of a name in its
 * row. DoStartRenameItem notes the row in mRenameRow and starts a timer; when that comes,
 * BeginInPlaceEdit puts a text field into the row. The end of the field starts a second timer,
 * which leads to EndInPlaceEdit, where the field is taken out and the rename is posted. As long as
 * mRenameRow is set no other edit starts, and a call for the context menu just ends the edit.
 */
#include <utility>

#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Presets/PresetCommands.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/toolkit/qelui/utility/Desktop.h"
#include "platform/workspace/ulk/Commands.h"

// Clicks, the context menu, groups that the user opens.
namespace RWT::Frontend {
using namespace qelui::controls;
using qelui::ui::kAltKey, qelui::ui::kCtrlKey;

namespace {
constexpr UIUtils::ContextMenuEntry kPresetMenu[] = {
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

// ---- clicks. A slow one on the name of a selected row edits it.

void PresetsUI::OnRowSingleClickDown(Row const& row) { mPressedSelectedRow = row && IsRowSelected(row); }

void PresetsUI::OnRowSingleClickUp(Row const& row, PointF contentPoint) {
    // The flag was taken when the button went down. A click on a row that was not selected before
    // thus does not start an edit, and the flag is cleared for the next click.
    bool const isSecond = std::exchange(mPressedSelectedRow, false);
    if (!row || !isSecond || !IsRowSelected(row)) return;
    PresetRow const item = static_cast<PresetsUIItem*>(row.get());
    if (item->GetMouseClickInPresetName(contentPoint)) DoStartRenameItem(item, true);
}

void PresetsUI::OnRowDoubleClick(Row const& row, unsigned char modKeys) {
    // The first click of the two may have asked for an edit. That request is taken back here, and
    // its timer then finds nothing to do. An edit that has already begun keeps mRenameRow, and the
    // double click is ignored.
    if (std::exchange(mRenamePending, false)) mRenameRow = nullptr;
    if (!row || mRenameRow) return;
    if (!IsRowSelected(row)) SelectRow(row, true);
    UIUtils::ExecuteCommandIfEnabled(modKeys == kAltKey    ? "Preset.ApplyWatchFolder"
                                     : modKeys == kCtrlKey ? "Preset.EditPreset"
                                                           : "Preset.Apply");
}

// ---- a name edited in its row

void PresetsUI::DoStartRenameItem(PresetRow row, bool slow) {
    // The longer wait leaves time for a second click, which turns the request into a double click.
    constexpr double kSlow = 0.3, kFast = 0.01;
    if (mRenameRow) return;
    mRenameRow = row;
    mRenamePending = true;
    UI_InstallTimer(slow ? kSlow : kFast, mRenameTimerID);
}

void PresetsUI::DoStopRenameItem() {
    mRenamePending = false;
    // If the field is not there yet, EndInPlaceEdit finds no name, lets go of the row and renames
    // nothing.
    if (mRenameRow) EndInPlaceEdit();
}

bool PresetsUI::UI_DoTimerNotify(int id) {
    if (id == mEndEditTimerID) {
        EndInPlaceEdit();
        return true;
    }
    if (id != mRenameTimerID) return UI_MultiColumnTree::UI_DoTimerNotify(id);
    // The timer is meant to come once, so it is removed before anything else.
    UI_RemoveTimer(id);
    bool const isWanted = std::exchange(mRenamePending, false);
    // If the request was taken back, or the name can't be changed, the row is let go. An open
    // field still needs mRenameRow, so then it stays.
    if (isWanted && mRenameRow && mRenameRow->GetCanChangeName())
        BeginInPlaceEdit();
    else if (!mNameEdit)
        mRenameRow = nullptr;
    return true;
}

void PresetsUI::BeginInPlaceEdit() {
    constexpr double kAtOnce = 0.001;
    ScrollRowIntoView(mRenameRow);
    mNameEdit = new UI_TextEdit;
    mRenameRow->InsertInPlaceEditTextField(mNameEdit);
    // The field must not go while it tells of its end.
    mNameEdit->NotifyWhenEditEnds([this](TextEditSessionEnd, UI_TextEdit* field) {
        // EndInPlaceEdit empties mNameEdit before it removes the field, so a message from a field
        // on its way out starts no timer.
        if (field == mNameEdit.get()) UI_InstallTimer(kAtOnce, mEndEditTimerID);
    });
    mNameEdit->UI_GainKeyboardFocus();
    mNameEdit->SelectAll();
}

// What was typed so far counts, however the edit ends; after Escape it is the old name.
void PresetsUI::EndInPlaceEdit() {
    UI_RemoveTimer(mEndEditTimerID);
    // The members are emptied first. Whatever calls back in while the field is being removed then
    // finds no edit to end a second time.
    PresetRow const row = std::exchange(mRenameRow, nullptr);
    UTF16String name;
    if (Ptr<UI_TextEdit> const field = std::exchange(mNameEdit, nullptr)) {
        name = field->GetValue();
        bool const hadFocus = field->UI_HasKeyboardFocus();
        row->RemoveInPlaceEditTextField(field);
        if (hadFocus) UI_GainKeyboardFocus();
    }
    // The row may have been taken out of the tree during the edit. An empty or unchanged name
    // posts no command either.
    if (!row || !row->IsInItsParent() || name.empty() || name == row->GetPresetName()) return;
    // Often a click on another row ends the edit, and then that row is what the next command is meant for.
    Rows const selected = GetSelectedRows();
    UIUtils::ExecuteAndPostCmd(new PresetUIItemRenamePresetCmd(row, name),
                               row->GetIsFolder() ? ZDeed_RenameGroup : ZDeed_RenamePreset);
    SelectRows(selected);
    if (selected.size() == 1) ScrollRowIntoView(selected.front());
}

// ---- the context menu

void PresetsUI::OnInvokeContextMenu(Row const& row, PointF treePoint) {
    if (mRenameRow) return EndInPlaceEdit();
    if (!row) return;
    mContextClickRow = static_cast<PresetsUIItem*>(row.get());
    if (!IsRowSelected(row)) SelectRow(row, true);
    Ptr<OS_Menu> const menu = qelui::utility::CreateOSMenu();
    bool startsGroup = false;
    for (UIUtils::ContextMenuEntry const& entry : kPresetMenu) {
        // A separator that is due passes to the next entry that is really added: if Apply to Queue
        // is left out, it goes in front of Apply to Watch Folder. The first entry of the menu gets
        // none.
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

// ---- groups

void PresetsUI::OnRowDisclosureChanged(Row const& row, bool open) {
    // With Alt the change goes through all the groups below as well. The tree is saved in both
    // cases, since open groups are part of its file.
    if (qelui::utility::GetCurrentModKeys() == kAltKey) open ? DoOpenAllChilds(row, true) : DoCloseAllChilds(row, true);
    if (auto* const manager = GetPresetsUIManager()) manager->SaveTreeStructureSoon();
}

}  // namespace RWT::Frontend
