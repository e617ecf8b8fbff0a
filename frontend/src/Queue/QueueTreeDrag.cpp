/*
 * Starts drags of selected rows and decides where they may land. OnSelectedRowsBeingDragged packs
 * either the files of finished outputs or a string that marks a move within the queue, and stays
 * in the drag until it ends. For a pointer position, AnswerRows finds the row with GetDropRow,
 * asks IsMoveValidForSelection, and returns an answer whose drop calls MoveSelection. Sources move
 * among sources, outputs only within their own source.
 */
#include <algorithm>

#include "frontend/src/Commands/Move.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/DragCursor.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Queue/QueueMessages.h"
#include "frontend/src/Queue/QueueRow.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/encoding/RWTBatch/Batch.h"

// Rows are dragged to another place of the queue. For other programs finished outputs are their files.
namespace RWT::Frontend {
using namespace RWTBatch;
using namespace qelui::datatransfer;

void BatchUI::OnSelectedRowsBeingDragged() {
    // DragStitchSources returns true when it has dealt with the drag itself, so nothing is left to
    // do here.
    if (GetSelectedRows().empty() || DragStitchSources()) return;
    OS_SendData data;
    std::list<File> files;
    GetSelectedBatchItems(files, true, false);
    bool const carriesFiles = !files.empty();
    if (carriesFiles) {
        // Asked again, now for files that exist. If outputs are finished but none of their files
        // is there, no drag starts at all, not even a move.
        GetSelectedBatchItems(files, true, true);
        if (files.empty()) return;
        data.PutFiles({files.begin(), files.end()}, {});
    } else {
        data.PutAsString(GetDragAndDropType(), u"Move");
    }

    // Until the drag has ended, wherever that is.
    struct Dragging {
        // While the flag is set, no row takes over the selection of a removed one. The destructor
        // resets it on every way out.
        explicit Dragging(BatchUI& tree) : mTree(&tree) { tree.mIsDraggingRows = true; }
        ~Dragging() {
            mTree->mIsDraggingRows = false;
            UIUtils::EndDragCursor();
        }
        // Holds the tree during the drag, so that the destructor can still reach it.
        Ptr<BatchUI> const mTree;
    } const dragging(*this);
    // Finished files are offered as a copy only, so a target is not invited to move them away.
    data.DoDragAndDrop(carriesFiles ? kCopy : kCopy | kMove);
}

BatchUI::DropAnswer BatchUI::AnswerRows(PointF point) {
    int const dropRow = GetDropRow(point);
    bool groupsMove = false;
    unsigned newIndex = 0;
    SetDragOverRow(nullptr);
    // The line belongs behind the row before the drop: for row 3 it follows row 2. It is set
    // before the check, so it also appears where the drop is refused.
    SetDragBetweenIndex(dropRow - 1);
    if (dropRow < 0 || !IsMoveValidForSelection(unsigned(dropRow), groupsMove, newIndex)) return {};
    return {[this, dropRow] { MoveSelection(unsigned(dropRow)); }, kMove, UIUtils::kCursor_Move};
}

// In the lower half of a row: behind it, and behind the steps of an output.
int BatchUI::GetDropRow(PointF point) const {
    if (point.y < GetRowsArea().y) return -1;
    Row row;
    bool lowerHalf = false;
    int const index = GetRowNumberAtPoint(point, row, lowerHalf);
    // Below the last row the drop goes to the end, one past the last opened row.
    if (index < 0) return int(CountRows(true));
    // The lower half adds 1. In the lower half of row 2, with steps at 3 and 4, the loop goes on
    // to 5; it stops at a source, an output or the end.
    int dropRow = index + lowerHalf;
    while (Row const next = GetOpenedRow(unsigned(dropRow))) {
        if (AsGroupRow(next)) break;
        ++dropRow;
    }
    return dropRow;
}

bool BatchUI::IsMoveValidForSelection(unsigned dropRow, bool& groupsMove, unsigned& newIndex) {
    if (GetEncoder()->GetEncoderStatus() != kEncoder_Stopped && GetSelectionHasEncodingItems()) return false;
    auto const* const target = AsGroupRow(GetOpenedRow(dropRow));
    // Nothing may go in front of a source that is being encoded. A null target is the end of the
    // queue and passes.
    if (target && target->GetBatchGrpRef()->IsEncoding()) return false;

    std::vector<IBatchItemGroupRef> touched, sources;
    // If source A is selected together with an output of B, touched holds A and B but sources only
    // A, and the move is refused below. The comparison needs both lists in the same order.
    GetBatchGroupsFromSelection(touched);
    GetOnlySelectedBatchGroups(sources);
    groupsMove = !sources.empty();
    if (!groupsMove) return IsOutputMoveValid(target, newIndex);
    // Outputs go along with their own source, but not without it.
    if (touched != sources || (target && target->GetType() != kBatchItem_Source)) return false;
    newIndex = target ? target->GetBatchGrpRef()->GetIndex() : GetBatchInstance()->GetItemGroupCount();
    return true;
}

bool BatchUI::IsOutputMoveValid(BatchUIItemFolderGroup const* target, unsigned& newIndex) {
    Rows const& rows = GetSelectedRows();
    auto const* const first = rows.empty() ? nullptr : AsGroupRow(rows.front());
    if (!first) return false;
    IBatchItemGroupRef const group = first->GetBatchGrpRef();
    bool const canMove = std::ranges::all_of(
        rows, [&](Row const& row) { return IsRowAllowToMove(row) && AsGroupRow(row)->GetBatchGrpRef() == group; });
    if (!canMove) return false;
    if (target && target->GetType() == kBatchItem_Output) {
        newIndex = target->GetBatchItemRef()->GetIndex();
        return target->GetBatchGrpRef() == group;
    }
    // In front of the next source, or at the end of the queue, is behind the last output.
    newIndex = group->GetItemCount();
    // With three outputs in source 1, a drop in front of source 2 gives index 3, since 2 is 1 + 1.
    // In front of source 3 it is refused, as the outputs would leave their source.
    unsigned const next = target ? target->GetBatchGrpRef()->GetIndex() : GetBatchInstance()->GetItemGroupCount();
    return next == group->GetIndex() + 1;
}

bool BatchUI::IsRowAllowToDragOn(Row const& row) { return !IsRowWatchFolderItem(row) && IsRowAllowToMove(row); }

void BatchUI::MoveSelection(unsigned dropRow) {
    bool groupsMove = false;
    unsigned newIndex = 0;
    // Checked again because the answer kept only the row number, and encoding may have started
    // since. This call also supplies the new index.
    if (!IsMoveValidForSelection(dropRow, groupsMove, newIndex)) return;
    std::vector<ItemIDInfo> entries;
    groupsMove ? GetOnlySelectedBatchGroups(entries) : GetOnlySelectedBatchItems(entries);
    Ptr<Move> const command = new Move(entries, newIndex, groupsMove);
    // Rows dropped where they already stand leave no undo step and send no message.
    if (!command->ChangesOrder()) return;
    {
        // The block ends before the message goes out, so listeners find the tree with its layout
        // no longer held back.
        NoRowsSelected const deselected(this);
        std::ignore = command->Execute();  // always 0
    }
    ZKL::StationUtils::BroadcastMessage(mStationID, ItemsMovedMsg{});
    // The command has already run above; here it is only posted, under a label for one item or for
    // several.
    UIUtils::PostUndoRedoCmd(command.get(), true, entries.size() == 1 ? ZDeed_MoveQItem : ZDeed_MoveQItems);
}

}  // namespace RWT::Frontend
