/*
 * Lets the files of stitched clips be dragged, reordered and added to by drops. DragStitchSources
 * packs the selected files and notes their clip and places in mDraggedStitchSources. During a drag
 * GetStitchDropTarget finds the clip and the position meant, and AnswerOverStitchClip returns the
 * action for the drop: a reorder if the files come from that same clip, otherwise an insertion.
 * Both actions look the group up by its GUID again, build a changed clip and hand it to a
 * StitchClipChangeCmd.
 */
#include <algorithm>

#include "frontend/src/Commands/StitchClipChangeCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/DroppedFiles.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Queue/QueueRow.h"
#include "frontend/src/Queue/QueueTree.h"
#include "frontend/src/Queue/StitchRow.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Finally.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/RWTBatch/Batch.h"

// The files of stitched clips: their rows are dragged to other places, and files are dropped between them.
namespace RWT::Frontend {
using namespace qelui::datatransfer;
using IngestGlue::StitchClip;
using RWTBatch::IBatchItemGroupRef;

namespace {
void ReorderStitchClip(Guid const& id, std::size_t position, std::vector<std::size_t> const& ascending) {
    IBatchItemGroupRef const group = RWTBatch::GetBatchInstance()->GetItemGroup(id);
    StitchClip clip;
    // The new order goes into the local clip, and the group gets it through the command. If the
    // group is gone or ReorderSources returns false, no command is posted.
    if (!group || !group->GetStitchClip().ReorderSources(position, ascending, clip)) return;
    if (auto* const usage = qelcore::config::UsageLogger::Get())
        usage->LogEvent("StitchClip", "ReorderSourceFiles", "BatchUI_DragDrop")
            .Add("NumFiles", std::int64_t(clip.GetNumFiles()));
    UIUtils::ExecuteAndPostCmd(new StitchClipChangeCmd(id, clip), ZDeed_ReorderStitchClip);
}

void AddToStitchClip(Guid const& id, std::size_t position, FileAssets const& files) {
    IBatchItemGroupRef const group = RWTBatch::GetBatchInstance()->GetItemGroup(id);
    if (!group || files.empty()) return;
    StitchClip clip = group->GetStitchClip();
    for (FileAssetContainer const& file : files) {
        using boost::logic::indeterminate;
        bool const marked = file.HasInOutPoint();
        // The position moves on with each file, so the files keep their order: three files dropped
        // at 2 land at 2, 3 and 4. A file without marks gets invalid times for both ends.
        clip.InsertFile(position++, file.GetFilePath(), marked ? file.GetCustomInPoint() : kTime_Invalid,
                        marked ? file.GetCustomOutPoint() : kTime_Invalid, indeterminate, indeterminate);
    }
    if (auto* const usage = qelcore::config::UsageLogger::Get())
        usage->LogEvent("StitchClip", "AddSourceFiles", "BatchUI_DragDrop")
            .Add("NumFilesAdded", std::int64_t(files.size()));
    UIUtils::ExecuteAndPostCmd(new StitchClipChangeCmd(id, clip), ZDeed_AddToStitchClip);
}
}  // namespace

// ---- the selected files

bool BatchUI::DragStitchSources() {
    DraggedStitchSources dragged;
    GetRemovableStitchSources(dragged.group, dragged.ascending);
    // A null group means that the selection is not made up of files of one editable clip. Then no
    // drag starts, and the caller learns it from the result.
    if (!dragged.group) return false;
    StitchClip const clip = dragged.group->GetStitchClip();
    std::vector<File> files;
    FileAssets marked;
    for (std::size_t const index : dragged.ascending) {
        files.emplace_back(clip.GetFilePath(index));
        auto const [in, out] = clip.GetMarks(index);
        marked.emplace_back(clip.GetFilePath(index), in, out);
    }
    OS_SendData data;
    data.PutFiles(files, {});
    // Another clip, and the queue, take the same stretches.
    FileAssetsWriteTo(&data, marked);

    // Has to be set before DoDragAndDrop, since AnswerOverStitchClip reads it to tell a move
    // within the clip from files that come from elsewhere.
    mDraggedStitchSources = dragged;
    // Until the drag has ended, wherever that is.
    qelcore::Finally const end([tree = Ptr<BatchUI>(this)] {
        // Runs on every way out, also after an exception. Otherwise a later drop on this clip
        // would be taken for a move of these files.
        tree->mDraggedStitchSources.reset();
        UIUtils::EndDragCursor();
    });
    data.DoDragAndDrop(kCopy);
    return true;
}

// All or nothing: one row of another kind or of another clip, or a clip that is not editable,
// leaves the group null and the list empty. Callers need to test the group only.
void BatchUI::GetRemovableStitchSources(IBatchItemGroupRef& group, std::vector<std::size_t>& ascending) const {
    group = {};
    ascending.clear();
    Rows const& rows = GetSelectedRows();
    if (rows.empty() || !AsStitchRow(rows.front())) return;
    IBatchItemGroupRef const clip = AsStitchRow(rows.front())->GetBatchGrpRef();
    bool const canChange = clip->IsStitchClipEditable() && std::ranges::all_of(rows, [&](Row const& row) {
                               return AsStitchRow(row) && AsStitchRow(row)->GetBatchGrpRef() == clip;
                           });
    if (!canChange) return;
    group = clip;
    for (Row const& row : rows) ascending.push_back(AsStitchRow(row)->GetStitchClipIndex());
    // The selection need not be in the order of the clip: files picked as 4, 1, 2 become 1, 2, 4.
    std::ranges::sort(ascending);
}

bool BatchUI::AbleToRemoveSelectedStitchSources() {
    IBatchItemGroupRef group;
    std::vector<std::size_t> ascending;
    GetRemovableStitchSources(group, ascending);
    return bool(group);
}

// ---- drops

// A clip takes drops on its source, on its files and on the lines below them. Its outputs are like all others.
std::optional<BatchUI::StitchDropTarget> BatchUI::GetStitchDropTarget(DropSupportData const& drop) const {
    bool const isOnLine = !drop.row && drop.betweenIndex >= 0;
    // A line is named by the opened row above it, so the row found here is the one after which the
    // files go.
    Row const row = isOnLine ? GetOpenedRow(unsigned(drop.betweenIndex)) : drop.row;
    // On a line other sources, and outputs of the clip, can be put.
    if (isOnLine && mIsDraggingRows && !drop.data->HasType(kFilesType)) return {};
    // Files go behind the one they are dropped on or below: file 1 gives position 2.
    if (auto const* const file = AsStitchRow(row)) return {{row->GetParentRow(), file->GetStitchClipIndex() + 1}};
    auto const* const source = AsGroupRow(row);
    if (!source || source->GetType() != kBatchItem_Source || !source->IsStitchClip()) return {};
    // The files of a closed source are not shown, so the line below it does not belong to the
    // clip.
    if (isOnLine && !source->IsOpen()) return {};
    // On the source, or on the line right below it, position 0 puts the new files before all
    // others.
    return {{row, 0}};
}

BatchUI::DropAnswer BatchUI::AnswerOverStitchClip(StitchDropTarget const& target, DropSupportData const& drop) {
    IBatchItemGroupRef const group = AsGroupRow(target.source)->GetBatchGrpRef();
    if (!group->IsStitchClipEditable() || !drop.data->HasType(kFilesType)) return {};
    // Where the files are shown, a line shows where the new ones go.
    if (target.source->IsOpen() && AsStitchRow(target.source->GetChildRow(0))) {
        SetDragOverRow(nullptr);
        SetDragBetweenIndex(GetOpenedRowIndex(target.source) + int(target.position));
    }
    Guid const id = group->GetGuid();
    std::size_t const position = target.position;
    // Over a different clip the dragged files are added there, and the clip they came from keeps
    // them.
    if (mDraggedStitchSources && mDraggedStitchSources->group == group) {
        // Takes copies of the GUID, the position and the places, because mDraggedStitchSources is
        // reset when the drag ends and the reorder may run after that.
        auto const reorder = [id, position, moved = mDraggedStitchSources->ascending] {
            // Files that cannot be read are listed in a dialog, and the drag has to end before.
            qelcore::threads::AsyncCallFromMainThread([=] { ReorderStitchClip(id, position, moved); });
        };
        // The drag offers kCopy only, so the answer is kCopy here too; just the cursor shows a
        // move.
        return {reorder, kCopy, UIUtils::kCursor_Move};
    }
    auto const add = [id, position](FileAssets const& files) { AddToStitchClip(id, position, files); };
    return {[data = drop.data, add] { ReceiveDroppedFiles(*data, add); }, kCopy, UIUtils::kCursor_Add};
}

// ---- the name

void BatchUI::EditNewStitchClipName(Guid clip) {
    // The clip may have no row, and then there is no name to edit.
    GroupRow const source = FindRow(mGroupRows, clip);
    if (!source) return;
    ScrollRowIntoView(source);
    source->StartEditingInputFileName();
}

void BatchUI::KeepTypedNames() {
    for (Row const& row : GetTopLevelRows())
        if (auto* const source = AsGroupRow(row)) source->StopEditingInputFileName(true);
}

}  // namespace RWT::Frontend
