/*
 * Handles drags out of the tree and drops onto it. While the pointer moves, OnDragOver works out
 * what a drop would do and shows it by cursor and row marks; on release, OnDragDrop works it out
 * again from the same data and carries it out. Both rely on GetPresetDrop for the target row and
 * for the choice between replacing and adding, so what is shown and what is done stay in step.
 * Directories win over presets when a drag holds both.
 */
#include "frontend/src/Commands/AddWatchFolderCmd.h"
#include "frontend/src/Commands/AddWatchFolderOutputCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Commands/WatchFolderPresetChangeCmd.h"
#include "frontend/src/Core/DragCursor.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Presets/PresetDragDropData.h"
#include "frontend/src/Presets/PresetTree.h"
#include "frontend/src/WatchFolders/WatchFolderRow.h"
#include "frontend/src/WatchFolders/WatchOutputRow.h"
#include "frontend/src/WatchFolders/WatchTree.h"

// Folders from the desktop become watch folders, presets from their browser outputs.
namespace RWT::Frontend {
namespace datatransfer = qelui::datatransfer;

namespace {
// Plain files in the drag are read along with the directories but thrown away, so a drag of files
// alone gives an empty list.
std::vector<Dir> GetDirectoriesInDragData(datatransfer::OS_ReceiveData const& data) {
    std::vector<File> files;
    std::vector<Dir> folders;
    if (data.HasType(datatransfer::kFilesType)) data.GetFiles(files, folders);
    return folders;
}
}  // namespace

// The rows carry nothing: no other view can use them.
void WatchUI::OnSelectedRowsBeingDragged() {
    if (GetSelectedRows().empty()) return;
    OS_SendData data;
    data.PutAsString(GetDragAndDropType(), u"Move");
    data.DoDragAndDrop(datatransfer::kCopy | datatransfer::kMove);
    UIUtils::EndDragCursor();
}

bool WatchUI::OnSelectedRowsBeingDropped(DropAction action, DropSupportData& data) {
    switch (action) {
        case entered:
        case over: return OnDragOver(data);
        case drop: UIUtils::EndDragCursor(); return OnDragDrop(data);
        // Leaving has no result of its own and goes on to the return true below the switch.
        case left: UIUtils::EndDragCursor(); ShowDragFeedback(false);
    }
    return true;
}

bool WatchUI::OnDragOver(DropSupportData& data) {
    PresetDrop const presets = GetPresetDrop(data);
    bool const accepted = !presets.presets.empty() || !GetDirectoriesInDragData(*data.data).empty();
    // For directories, replaces keeps its default of false, so they show the cursor for adding.
    UIUtils::DragCursor const cursor = presets.replaces ? UIUtils::kCursor_Replace : UIUtils::kCursor_Add;
    UIUtils::ShowDragCursor(accepted ? cursor : UIUtils::kCursor_Refused);
    ShowDragFeedback(accepted);
    data.accept = accepted;
    data.effect = accepted ? datatransfer::kCopy : datatransfer::kNoDrop;
    return accepted;
}

// One preset replaces that of the output under the pointer. Several, or one over a folder or behind its last output,
// are added to the folder.
WatchUI::PresetDrop WatchUI::GetPresetDrop(DropSupportData const& data) {
    PresetDrop result;
    UTF16String text;
    if (!data.data->GetAsString(PresetsUI::GetDragAndDropType(), text)) return result;
    // With the pointer between two rows, the row at betweenIndex counts as the one meant. A null
    // row ends with no presets and so refuses the drop.
    Row const row = data.row ? data.row : data.betweenIndex >= 0 ? GetOpenedRow(unsigned(data.betweenIndex)) : nullptr;
    if (!row) return result;

    PresetDragDropData dragged;
    dragged.SerializeIn(text);
    result.presets = dragged.GetPresetList();
    Row const folder = row->GetParentRow();
    // Say a folder is opened row 0 and its outputs are rows 1 and 2. One preset at betweenIndex 1
    // replaces that of the first output; at betweenIndex 2 it is behind the last, so the folder
    // becomes the target and gets a new output.
    bool const behindLast = folder && !data.row && row == folder->GetChildRows().back();
    result.replaces = folder && !behindLast && result.presets.size() == 1;
    result.target = folder && !result.replaces ? folder : row;
    // The mark moves to the row that will really change, for instance from an output to its folder
    // when several presets are dragged. Behind the last output the gap keeps its mark.
    if (!result.presets.empty() && !behindLast) {
        SetDragOverRow(result.target);
        SetDragBetweenIndex(-2);
    }
    return result;
}

bool WatchUI::OnDragDrop(DropSupportData& data) {
    std::vector<Dir> const folders = GetDirectoriesInDragData(*data.data);
    // Presets are not even looked at when there are directories.
    bool const dropped = folders.empty() ? DropPresets(GetPresetDrop(data)) : true;
    if (!folders.empty()) AddWatchFolders(folders);
    data.accept = dropped;
    data.effect = dropped ? datatransfer::kCopy : datatransfer::kNoDrop;
    return dropped;
}

bool WatchUI::DropPresets(PresetDrop const& drop) {
    // The test for an empty list comes first and also guards the target, which is null when no row
    // was found. The two checks have opposite senses: the first must return true and the second
    // false to go on.
    if (drop.presets.empty() || !Command::CheckForExporters(drop.presets, true) ||
        Command::CheckForIngestPreset(drop.presets, true))
        return false;
    if (drop.replaces) {
        ML::IExporterModuleRef format;
        EncoderHost::IPresetRef const preset = Command::GetPreset(drop.presets.front(), format);
        // The cast holds because replaces is set just for rows that have a parent, and those are
        // outputs. In the other branch the target is a top-level row, a folder.
        WatchFolderOutputID const output = static_cast<WatchUIOutputItem&>(*drop.target).GetID();
        UIUtils::ExecuteAndPostCmd(new WatchFolderPresetChangeCmd({output}, preset, format),
                                   ZDeed_ReplaceWatchFolderOutput);
    } else {
        DeselectAllRows();
        AddWatchFolderOutputs({static_cast<WatchUIItem&>(*drop.target).GetWatchFolderRef()->GetGuid()}, drop.presets);
    }
    UIUtils::SetWatchFolderTabPanelFocus(this);
    return true;
}

}  // namespace RWT::Frontend
