/*
 * Carries out the undoable steps of the preset browser and turns their outcome into a Result.
 * Removing, restoring and moving go through the PresetsUIManager and count as done when there is
 * none; renaming and editing act on the row itself and need the manager only to show it. A failed
 * write or deletion is told to the user here, before the Result is returned.
 */
#include "frontend/src/Presets/PresetCommands.h"

#include <algorithm>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Presets/PresetManager.h"
#include "platform/core/qelcore/Localizer.h"

namespace RWT::Frontend {

namespace {
constexpr char const* ZPresetNotRemoved =
    "$$$/RWT/Frontend/PresetNotRemoved=Some presets could not be removed, because their files could not be deleted.";

Result ToldWhenFailed(bool succeeded, char const* text) {
    if (succeeded) return ZKL::kResult_OK;
    Dialogs::DisplayRWTTitledCautionMessageBox(qelcore::ZString(text));
    return ZKL::kResult_Failed;
}

// Under another name it stands in another place.
void ShowChangedRow(PresetRow const& row) {
    auto* const manager = GetPresetsUIManager();
    if (!manager) return;
    manager->DoSelectItemOnly(row, true);
    manager->DoExpandToItem(row, true);
    manager->SaveTreeStructureSoon();
}
}  // namespace

// What has to stay in the tree is no longer this step's: the others can be taken back all the same.
Result PresetUIItemsCmd::TakeOut() {
    auto* const manager = GetPresetsUIManager();
    if (!manager) return ZKL::kResult_OK;
    PresetRows const stayed = manager->DoRemovePresetsUIItems(mRows, mFiles == kWithFiles);
    Result const result = ToldWhenFailed(stayed.empty(), ZPresetNotRemoved);
    // If all rows stayed, the list is left whole and the failure is returned. If one of three
    // stayed, the user still sees the box, but the step counts as done for the other two.
    if (stayed.size() == mRows.size()) return result;
    // Otherwise PutBack would restore a row that never left the tree.
    std::erase_if(mRows, [&](PresetRow const& row) { return std::ranges::find(stayed, row) != stayed.end(); });
    return ZKL::kResult_OK;
}

Result PresetUIItemsCmd::PutBack() {
    auto* const manager = GetPresetsUIManager();
    return ToldWhenFailed(!manager || manager->DoRestorePresetsUIItems(mRows, mFiles == kWithFiles), ZPresetNotWritten);
}

PresetUIItemMoveCmd::PresetUIItemMoveCmd(PresetRows const& rows, PresetRow newParent)
    : mRows(rows), mNewParents(rows.size(), newParent) {
    // Read now, because after Execute the rows no longer know their former parents. The order must
    // match mRows, as rows and parents are paired by position.
    for (PresetRow const& row : mRows) mOldParents.push_back(row->GetPresetsUIItemParentRow());
}

Result PresetUIItemMoveCmd::Execute() {
    if (auto* const manager = GetPresetsUIManager()) manager->DoMovePresetsUIItems(mRows, mNewParents);
    return ZKL::kResult_OK;
}

Result PresetUIItemMoveCmd::RevertAction() {
    if (auto* const manager = GetPresetsUIManager()) manager->DoMovePresetsUIItems(mRows, mOldParents);
    return ZKL::kResult_OK;
}

// The old name is taken from the row here, so the command must be made before the row is renamed.
PresetUIItemRenamePresetCmd::PresetUIItemRenamePresetCmd(PresetRow row, UTF16String const& name)
    : mRow(row), mNewName(name), mOldName(row->GetPresetName()) {}

// A row whose file somebody deleted has gone, and there is nothing to change any more.
Result PresetUIItemRenamePresetCmd::ProcessName(UTF16String const& name) {
    if (!mRow->IsInItsParent()) return ZKL::kResult_OK;
    Result const result = ToldWhenFailed(mRow->DoChangePresetName(name, true), ZPresetNotWritten);
    // The row is selected and shown after a failure too.
    ShowChangedRow(mRow);
    return result;
}

// As with renaming, the old preset is read here, before anything has changed it.
PresetUIItemEditPresetCmd::PresetUIItemEditPresetCmd(PresetRow row, EncoderHost::IPresetRef preset)
    : mRow(row), mNewPreset(preset), mOldPreset(row->GetPreset()) {}

Result PresetUIItemEditPresetCmd::ProcessEditContent(EncoderHost::IPresetRef preset) {
    if (!mRow->IsInItsParent()) return ZKL::kResult_OK;
    Result const result = ToldWhenFailed(mRow->DoChangePresetSetting(preset), ZPresetNotWritten);
    ShowChangedRow(mRow);
    return result;
}

}  // namespace RWT::Frontend
