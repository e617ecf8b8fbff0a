/*
 * Decides, while something is dragged over the tree, whether the row under the pointer takes it,
 * and carries out the drop. OnSelectedRowsBeingDropped first sets the answer, the marks and the
 * cursor to a refusal and then hands over to one handler, chosen by what is dragged. A handler
 * that returns early leaves that refusal standing. The tree's own rows are asked about first,
 * through mDraggedRows, and the types in the drag data after them. The same handlers run for a
 * mere move and for the drop, so what the cursor promised is worked out anew when the button is
 * let go.
 */
#include <chrono>
#include <future>
#include <memory>

#include "frontend/src/Commands/AddTethrixOneItem.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/DragCursor.h"
#include "frontend/src/Core/DroppedFiles.h"
#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Presets/PresetCommands.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/services/tethrixui/Pickers.h"
#include "platform/toolkit/qelui/utility/Desktop.h"

// What can be dropped on the tree: its own rows, preset files, media for the queue, and rows of the queue.
namespace RWT::Frontend {
using namespace qelui::datatransfer;
using qelui::ui::kAltKey, qelui::ui::kCtrlKey;

namespace {
constexpr char const* ZDeed_MoveItems = "$$$/RWT/Frontend/Deed_MoveItems=Move Items";

// Large folders take longer than the program from which they come should wait.
std::shared_future<bool> LookForPresets(OS_ReceiveData const& data) {
    constexpr std::chrono::milliseconds kUnnoticed(100);
    // The drag data is asked here, in the capture, and the task keeps just what FindDraggedFiles
    // returned. A packaged_task can be moved but not copied, so a shared pointer holds it for the
    // lambda that runs it.
    auto const look = std::make_shared<std::packaged_task<bool()>>([find = FindDraggedFiles(data)] {
        FileAssets files = find();
        std::vector<File> presets;
        return ExtractPresetsFileFromContainer(files, presets);
    });
    std::shared_future<bool> const result = look->get_future();
    qelcore::threads::AsyncExecutor().AsyncCall([look] { (*look)(); });
    // A quick look is answered within this call; a longer one goes on in the background. Letting
    // go of the future does not wait for the task, as it would with one from std::async.
    result.wait_for(kUnnoticed);
    return result;
}
}  // namespace

// Adds to presets without emptying it, so callers pass a new vector. It can stay empty although a
// row is returned, as with a group that has no presets.
PresetRow PresetsUI::GetPresetAtPosition(PointF treePoint, std::vector<Guid>& presets) const {
    Row row;
    bool lowerHalf = false;
    GetRowNumberAtPoint(treePoint, row, lowerHalf);
    if (!row) return nullptr;
    PresetRow const item = static_cast<PresetsUIItem*>(row.get());
    for (PresetRow const& resolved : GetFolderResolvedList({item}, false))
        if (auto const preset = resolved->GetPreset()) presets.push_back(preset->GetUniqueID());
    return item;
}

// Sequences that another application names by their addresses join the queue with the presets on which they fall.
static void OnSequencesDragged(PresetsUI& tree, PresetsUI::DropAction action, PresetsUI::DropSupportData& data) {
    std::vector<Guid> presets;
    PresetRow const target = tree.GetPresetAtPosition(data.point, presets);
    if (presets.empty()) return;
    data.accept = true;
    data.effect = kCopy;
    tree.SetDragOverRow(target);
    UIUtils::ShowDragCursor(UIUtils::kCursor_Add);
    if (action == PresetsUI::drop)
        AddTethrixOneItemAfterDrop(data.data->GetBytes(tethrixui::GetDragAndDropType()), presets);
}

bool PresetsUI::OnSelectedRowsBeingDropped(DropAction action, DropSupportData& data) {
    data.accept = false;
    data.effect = kNoDrop;
    // The answer about the files holds for one visit to the tree. It is dropped on entering and
    // leaving, since the next drag may bring other files, and kept for the moves in between.
    if (action == entered || action == left) mDragCarriesPresets = {};
    if (action == left) {
        UIUtils::EndDragCursor();
        ShowDragFeedback(false);
        return true;
    }
    SetDragBetweenIndex(-2);
    SetDragOverRow(nullptr);
    UIUtils::ShowDragCursor(UIUtils::kCursor_Refused);
    if (!mDraggedRows.empty())
        OnRowsDragged(action, data);
    else if (data.data->HasType(tethrixui::GetDragAndDropType()))
        OnSequencesDragged(*this, action, data);
    else if (data.data->HasType(kFilesType))
        OnFilesDragged(action, data);
    else if (data.data->HasType(BatchUI::GetDragAndDropType()))
        OnQueueRowsDragged(action, data);
    ShowDragFeedback(action != drop && data.accept);
    if (action == drop) UIUtils::EndDragCursor();
    return data.accept;
}

// ---- the tree's own rows

// Presets of the system are never moved: they become aliases, or copies with Alt.
int PresetsUI::GetEffectOfDraggedRows(PresetRow target) const {
    SelectionCounts const& counts = mDragSelectionCounts;
    unsigned char const keys = qelui::utility::GetCurrentModKeys();
    if (!target || !GetIsItemInUserPresetsFolder(target)) return kNoDrop;
    // Mixed rows, say 1 preset of the system and 2 of the user, are never moved: without keys they
    // end at the last line with kNoDrop, with Alt they become aliases, with Alt and Ctrl copies.
    bool const isMixed = counts.system > 0 && counts.nonSystem > 0;
    if (isMixed && counts.systemAliases > 0) return kNoDrop;
    // The numbers differ when some system row is no alias. If they agree, as with 2 system rows
    // that are both aliases, the rows go on to the rules below and can be moved like the user's
    // own. Alt means a copy here but an alias further down.
    if (!isMixed && counts.system != counts.systemAliases)
        return counts.folders > 0 ? kNoDrop : keys == kAltKey ? kCopy : kAlias;
    if (counts.folders > 0 && counts.nonFolders > 0) return kNoDrop;
    if (counts.folders == 0 && keys == (kAltKey | kCtrlKey)) return kCopy;
    if (counts.folders == 0 && keys == kAltKey) return kAlias;
    // The list check also looks at the rows above the target, so a group can't be moved into
    // itself or into a group that lies inside it.
    return isMixed || GetIsItemInSelectionList(target, mDraggedRows) ? kNoDrop : kMove;
}

void PresetsUI::OnRowsDragged(DropAction action, DropSupportData& data) {
    Row row;
    bool lowerHalf = false;
    GetRowNumberAtPoint(data.point, row, lowerHalf);
    PresetRow const target = static_cast<PresetsUIItem*>(row.get());
    // Where there is no row the target is null, and the effect is kNoDrop.
    data.effect = GetEffectOfDraggedRows(target);
    data.accept = data.effect != kNoDrop;
    if (!data.accept) return;
    // The folder found from the target is what gets marked and what receives the rows, not the
    // target as such.
    PresetRow const folder = GetPresetsUIManager()->GetValidUserFolderFormTarget(target);
    SetDragOverRow(folder);
    UIUtils::ShowDragCursor(data.effect == kMove    ? UIUtils::kCursor_Move
                            : data.effect == kAlias ? UIUtils::kCursor_Alias
                                                    : UIUtils::kCursor_Add);
    if (action == drop) DropRows(data.effect, folder);
}

void PresetsUI::DropRows(int effect, PresetRow folder) {
    Ptr<PresetsUIManager> const manager = GetPresetsUIManager();
    if (effect == kAlias) {
        manager->DoCreateAlias(mDraggedRows, folder);
    } else if (effect == kMove) {
        PresetRows rows = mDraggedRows;
        // Rows that lie in the folder already are left out. If none remains, no command is posted,
        // and so there is no empty step to undo.
        std::erase_if(rows, [&](PresetRow const& row) { return row->GetPresetsUIItemParentRow() == folder; });
        if (!rows.empty()) UIUtils::ExecuteAndPostCmd(new PresetUIItemMoveCmd(rows, folder), ZDeed_MoveItems);
    } else {
        // A dialog comes, and the drag has to end before.
        qelcore::threads::AsyncCallFromMainThread([rows = mDraggedRows, folder] {
            if (auto* const alive = GetPresetsUIManager()) alive->DoCreateNewPreset(rows, folder);
        });
    }
}

// ---- files. Presets are imported; all others go to the queue, with the presets on which they fall.

void PresetsUI::OnFilesDragged(DropAction action, DropSupportData& data) {
    std::vector<Guid> presets;
    PresetRow const target = GetPresetAtPosition(data.point, presets);
    if (!target) return;
    if (presets.empty() && GetIsItemInUserPresetsFolder(target)) {
        // An empty group of the user takes presets alone.
        if (!mDragCarriesPresets.valid()) mDragCarriesPresets = LookForPresets(*data.data);
        // Asks without waiting. If the look takes 400 ms, the first call waits 100 ms and refuses,
        // and so do the next ones, until a drag event after the 400 ms finds the answer ready.
        bool const isKnown = mDragCarriesPresets.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
        data.accept = isKnown && mDragCarriesPresets.get();
    } else {
        data.accept = !presets.empty();
    }
    if (!data.accept) return;
    data.effect = kCopy;
    SetDragOverRow(target);
    UIUtils::ShowDragCursor(UIUtils::kCursor_Add);
    if (action == drop) DropFiles(target, presets, *data.data);
}

void PresetsUI::DropFiles(PresetRow target, std::vector<Guid> const& presets, OS_ReceiveData const& data) {
    ReceiveDroppedFiles(data, [tree = Ptr<PresetsUI>(this), target, presets](FileAssets media) {
        // The manager is asked for when the files have come, as it may be gone by then.
        Ptr<PresetsUIManager> const manager = GetPresetsUIManager();
        if (!manager) return;
        std::vector<File> imported;
        // Has to come before the loop: the preset files are taken out here, and what is left in
        // media goes to the queue.
        ExtractPresetsFileFromContainer(media, imported);
        FileAssets files;
        std::vector<Guid> presetsOfFiles;
        for (FileAssetContainer const& file : media)
            for (Guid const& preset : presets) {
                // The two lists run side by side, one entry for each pair: 2 files on a group of 3
                // presets give 6 entries in both. Without presets both stay empty and the queue is
                // left alone.
                files.push_back(file);
                presetsOfFiles.push_back(preset);
            }
        if (!files.empty()) GetFrontendMain()->AddFilesToBatchWithPresets(files, presetsOfFiles);
        if (imported.empty()) return;
        // Lives until the function ends, so that all the imports of one drop fall into the same
        // undo group.
        UIUtils::UndoGroup const group(imported.size() == 1 ? ZDeed_ImportPreset : ZDeed_ImportPresets);
        EncoderHost::ManyPresetsChange const change;
        if (tree->GetIsItemInUserPresetsFolder(target)) tree->SelectRow(target, true);
        for (File const& file : imported) manager->DoImportPreset(file.FullPath());
    });
}

// ---- rows of the queue: they get the presets on which they fall

void PresetsUI::OnQueueRowsDragged(DropAction action, DropSupportData& data) {
    auto const frontend = GetFrontendMain();
    std::vector<Guid> presets;
    PresetRow const target = GetPresetAtPosition(data.point, presets);
    if (presets.empty() || frontend->GetQueueSelectionHasEncodingItems()) return;
    data.accept = true;
    data.effect = kCopy;
    SetDragOverRow(target);
    bool const canReplace = presets.size() == 1 && frontend->GetQueueSelectionCanReplaceOutput();
    UIUtils::ShowDragCursor(canReplace ? UIUtils::kCursor_Replace : UIUtils::kCursor_Add);
    if (action != drop) return;
    // Replacing needs one preset and one selected row in the queue. With 3 presets, or with 2
    // rows, replaces is false.
    bool const replaces = presets.size() == 1 && frontend->GetQueueSelectionCount(true) == 1;
    // Runs after the drop has returned. Everything is captured by value, and whether the target is
    // a group is read now.
    qelcore::threads::AsyncCallFromMainThread([frontend, presets, replaces, isFolder = target->GetIsFolder()] {
        frontend->AddPresetsToSelection(presets, false, replaces, isFolder);
    });
}

}  // namespace RWT::Frontend
