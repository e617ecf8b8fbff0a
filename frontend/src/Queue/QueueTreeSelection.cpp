/*
 * Turns the selected rows of the queue tree into lists of rows, IDs, batch items, sources or
 * files. InternalGetSelectedBatchItemRows replaces selected sources by their output rows;
 * GetSelectedBatchItems filters these by status, editability and client and sorts them by their
 * places in the batch. The getters for waiting, finished and non-watch-folder items call that
 * filter with other arguments. The GetOnly functions do not open up a source: it gives itself or
 * is passed over. Row kinds are told apart by dynamic casts, so the file rows of stitched clips
 * drop out wherever a group row is asked for.
 */
#include <algorithm>
#include <set>
#include <tuple>

#include "frontend/src/Import/FootageAnalysis.h"
#include "frontend/src/Queue/PostEncodeRow.h"
#include "frontend/src/Queue/QueueRow.h"
#include "frontend/src/Queue/QueueTree.h"
#include "frontend/src/Queue/StitchRow.h"
#include "platform/core/qelcore/AskDisk.h"
#include "platform/encoding/RWTBatch/Batch.h"

// Questions about what is selected. A selected source stands for all its outputs, open or closed.
namespace RWT::Frontend {
using namespace RWTBatch;

namespace {
bool IsWatchFolderItem(BatchUIItem const& row) {
    return row.GetBatchGrpRef()->GetClientAppType() == kClient_WatchFolder;
}

// By the places of sources and outputs; what has left the queue comes last.
void SortInQueueOrder(std::vector<ItemIDInfo>& entries) {
    // The places are read once per entry before the sort, so the comparisons need no lookups in
    // the batch.
    struct Placed {
        bool isGone;
        unsigned group, item;
        ItemIDInfo entry;
    };
    std::vector<Placed> placed;
    for (ItemIDInfo const& entry : entries) {
        IBatchItemGroupRef const group = GetBatchInstance()->GetItemGroup(entry.groupGUID);
        // An entry whose item is not found, such as one that names a source only, gets the item
        // place 0.
        IBatchItemRef const item = group ? group->GetItem(entry.itemGUID) : IBatchItemRef();
        placed.push_back({!group, group ? group->GetIndex() : 0, item ? item->GetIndex() : 0, entry});
    }
    // False sorts before true: the key (false, 2, 0) comes before (true, 0, 0), whose source is
    // gone. Entries with equal keys keep the order they came in.
    std::ranges::stable_sort(placed, {}, [](Placed const& one) { return std::tuple(one.isGone, one.group, one.item); });
    std::ranges::transform(placed, entries.begin(), &Placed::entry);
}
}  // namespace

// Gives null for a null row as well as for a row of another kind, so callers test the result only.
BatchUIItemFolderGroup* AsGroupRow(BatchUI::Row const& row) { return dynamic_cast<BatchUIItemFolderGroup*>(row.get()); }

BatchUIStitchItem* AsStitchRow(BatchUI::Row const& row) { return dynamic_cast<BatchUIStitchItem*>(row.get()); }
BatchUIItemPostProcessor* AsStepRow(BatchUI::Row const& row) {
    return dynamic_cast<BatchUIItemPostProcessor*>(row.get());
}

// A source counts as a group only while it has child rows. The files of a stitched clip are child
// rows too.
bool RowIsGroup(BatchUI::Row const& row) {
    auto const* const source = AsGroupRow(row);
    return source && source->GetType() == kBatchItem_Source && source->CountChildRows() > 0;
}

// Compares the places of the sources only, so two outputs of one source count as equal.
bool Compare(ItemIDInfo const& a, ItemIDInfo const& b) {
    IBatchRef const batch = GetBatchInstance();
    IBatchItemGroupRef const first = batch->GetItemGroup(a.groupGUID), second = batch->GetItemGroup(b.groupGUID);
    return first && second && first->GetIndex() < second->GetIndex();
}

// ---- rows

BatchUI::Rows BatchUI::InternalGetSelectedBatchItemRows() const {
    Rows outputs;
    // The source opened up last. The walk goes in row order, where outputs follow their source, so
    // one remembered source is enough to keep an output from being listed twice. With source A,
    // its output a1 and an output b1 of a closed-off selection elsewhere, the result is all
    // outputs of A and then b1.
    Row source;
    for (Row const& row : GetSelectedRowsSortByRowIndex()) {
        if (RowIsGroup(row)) {
            source = row;
            // The filter drops the file rows of a stitched clip, which hang below the source like
            // its outputs.
            std::ranges::copy_if(row->GetChildRows(), std::back_inserter(outputs), AsGroupRow);
        } else if (AsGroupRow(row) && row->GetParentRow() != source) {
            outputs.push_back(row);
        }
    }
    return outputs;
}

// Looks at the selected rows themselves: a source is judged by its own status and not replaced by
// its outputs, unlike in GetSelectedEditableWaitingItems. The list is emptied first, while the
// getters that fill ID entries append.
void BatchUI::GetSelectedEditableWaitingRows(RowList& rows) {
    rows.clear();
    for (Row const& row : GetSelectedRowsSortByRowIndex()) {
        auto const* const output = AsGroupRow(row);
        if (output && Waits(output->GetStatus()) && output->IsItemEditable()) rows.push_back(row);
    }
}

bool BatchUI::IsRowWatchFolderItem(Row const& row) {
    if (!row) return false;
    Row const parent = row->GetParentRow();
    // A child row is judged by its source, a top-level row by itself. The cast relies on the rows
    // of this tree being BatchUIItem objects.
    return IsWatchFolderItem(static_cast<BatchUIItem const&>(parent ? *parent : *row));
}

void BatchUI::SelectTreeRows(unsigned first, unsigned count, bool deselectAll) {
    ScDeferLayoutForOpenAndCloseRow const together(*this);
    if (deselectAll) DeselectAllRows();
    // Counts opened rows: first 3 and count 2 select rows 3 and 4. A count of 0 selects nothing,
    // but the old selection is still cleared if deselectAll is set.
    for (unsigned index = first; index < first + count; ++index) SelectRow(GetOpenedRow(index), false);
}

Ptr<BatchUIItem> BatchUI::GetGrpRow(Guid group) { return FindRow(mGroupRows, group); }

Ptr<BatchUIItem> BatchUI::InternalGetBatchRow(IBatchItemGroupRef const& group) {
    return group ? GetGrpRow(group->GetGuid()) : nullptr;
}

// The source is asked as well as the row, so an output that merely waits stays where it is while
// its source reports encoding.
bool BatchUI::IsRowAllowToMove(Row const& row) {
    auto const* const moved = AsGroupRow(row);
    return moved && !Encodes(moved->GetBatchItemRef()->GetStatus()) && !moved->GetBatchGrpRef()->IsEncoding();
}

// ---- outputs

void BatchUI::GetSelectedBatchItems(std::vector<ItemIDInfo>& entries, BatchItemStatusType status, bool editableOnly,
                                    bool excludeWatchFolders) {
    for (Row const& row : InternalGetSelectedBatchItemRows()) {
        auto const& output = static_cast<BatchUIItem const&>(*row);
        // kStatus_NoText means that the status does not matter.
        if (status != kStatus_NoText && output.GetStatus() != status) continue;
        if (editableOnly && !output.IsItemEditable()) continue;
        if (excludeWatchFolders && IsWatchFolderItem(output)) continue;
        entries.push_back(output.GetItemIDInfo());
    }
    // Sorts the whole vector, including what the caller had in it before. That is why two calls,
    // one for each status, end in one list in queue order and not in two lists joined.
    SortInQueueOrder(entries);
}

void BatchUI::GetSelectedNonWatchFolderItems(std::vector<ItemIDInfo>& entries) {
    GetSelectedBatchItems(entries, kStatus_NoText, false, true);
}

// An output has one status at a time, so the two passes cannot list it twice.
void BatchUI::GetSelectedEditableWaitingItems(std::vector<ItemIDInfo>& entries) {
    GetSelectedBatchItems(entries, kStatus_Ready, true, false);
    GetSelectedBatchItems(entries, kStatus_Automatic, true, false);
}

void BatchUI::GetSelectedItemsHavingWaitingStatus(std::vector<ItemIDInfo>& entries) {
    GetSelectedBatchItems(entries, kStatus_Ready, false, false);
    GetSelectedBatchItems(entries, kStatus_Automatic, false, false);
}

void BatchUI::GetSelectedItemsHavingFinishedStatus(std::vector<ItemIDInfo>& entries) {
    GetSelectedBatchItems(entries, kStatus_Done, false, false);
    GetSelectedBatchItems(entries, kStatus_DoneWithWarnings, false, false);
}

// Built on rows, so the outputs of a selected source are not added for it. With firstOnly just the
// topmost fitting row remains.
void BatchUI::GetSelectedWaitingItems(std::vector<ItemIDInfo>& entries, bool firstOnly) {
    RowList rows;
    GetSelectedEditableWaitingRows(rows);
    if (firstOnly && !rows.empty()) rows.resize(1);
    for (Row const& row : rows) entries.push_back(static_cast<BatchUIItem const&>(*row).GetItemIDInfo());
}

// A source with child rows is passed over; its outputs count only if they are selected themselves.
void BatchUI::GetOnlySelectedBatchItems(std::vector<IBatchItemRef>& items) {
    for (Row const& row : GetSelectedRowsSortByRowIndex())
        if (auto const* const output = AsGroupRow(row); output && !RowIsGroup(row))
            items.push_back(output->GetBatchItemRef());
}

void BatchUI::GetOnlySelectedBatchItems(std::vector<ItemIDInfo>& entries) {
    std::vector<IBatchItemRef> items;
    GetOnlySelectedBatchItems(items);
    for (IBatchItemRef const& item : items) entries.push_back({item->GetItemGroup()->GetGuid(), item->GetGuid()});
    SortInQueueOrder(entries);
}

// Starts with an empty list, keeps the order of the selection and does not open up sources.
void BatchUI::GetSelectedBatchItems(std::list<File>& files, bool finishedOnly, bool existingOnly) {
    files.clear();
    for (Row const& row : GetSelectedRows()) {
        auto const* const output = AsGroupRow(row);
        if (!output || (finishedOnly && !IsDone(output->GetStatus()))) continue;
        File const file(GetOutputFilePath(output->GetBatchItemRef(), false, false));
        // The disk is asked only if existingOnly is set. The lambda has its own copy of the file
        // and does not depend on the loop variable.
        if (!existingOnly || qelcore::threads::AskDiskOr(true, file.FullPath(), [file] { return file.Exists(); }))
            files.push_back(file);
    }
}

// ---- sources

void BatchUI::GetOnlySelectedBatchGroups(std::vector<IBatchItemGroupRef>& groups) {
    for (Row const& row : GetSelectedRowsSortByRowIndex()) {
        if (!RowIsGroup(row)) continue;
        // A side effect of this getter: each source saves its disclosure state before its group is
        // handed out.
        AsGroupRow(row)->SerializeDisclosureState();
        groups.push_back(AsGroupRow(row)->GetBatchGrpRef());
    }
}

void BatchUI::GetOnlySelectedBatchGroups(std::vector<ItemIDInfo>& entries) {
    std::vector<IBatchItemGroupRef> groups;
    GetOnlySelectedBatchGroups(groups);
    for (IBatchItemGroupRef const& group : groups) entries.push_back({group->GetGuid(), {}});
    SortInQueueOrder(entries);
}

// They end before the first selected row that is neither source nor output.
void BatchUI::GetBatchGroupsFromSelection(std::vector<IBatchItemGroupRef>& groups) {
    // Starts with the groups the caller already has, so none is added twice. The set only answers
    // whether a group is known; the vector keeps the row order. A selected source A, its output a1
    // and an output b1 of source B give A, B.
    std::set<IBatchItemGroupRef> known(groups.begin(), groups.end());
    for (Row const& row : GetSelectedRowsSortByRowIndex()) {
        auto* const source = AsGroupRow(row);
        if (!source) return;
        if (RowIsGroup(row)) source->SerializeDisclosureState();
        if (known.insert(source->GetBatchGrpRef()).second) groups.push_back(source->GetBatchGrpRef());
    }
}

void BatchUI::GetSelectedGroupsHavingWaitingStatusItemAndVideo(std::vector<IBatchItemGroupRef>& groups) {
    std::vector<IBatchItemGroupRef> selected;
    GetOnlySelectedBatchGroups(selected);
    std::ranges::copy_if(selected, std::back_inserter(groups),
                         [](IBatchItemGroupRef const& group) { return CanInterpretFootage(group); });
}

bool BatchUI::InternalIsSelectionContainsBatchGroup() const {
    return std::ranges::any_of(GetSelectedRows(), RowIsGroup);
}

// False for an empty selection, because all_of holds for an empty range. Any row that is not a
// group counts as an item here, file rows of stitched clips included.
bool BatchUI::InternalIsSelectionContainsBatchItem() const {
    return !std::ranges::all_of(GetSelectedRows(), RowIsGroup);
}

// A selected output brings in its source, so the answer can be true although the output itself
// only waits.
bool BatchUI::GetSelectionHasEncodingItems() {
    std::vector<IBatchItemGroupRef> groups;
    GetBatchGroupsFromSelection(groups);
    return std::ranges::any_of(groups, [](IBatchItemGroupRef const& group) { return group->IsEncoding(); });
}

// ---- the whole queue

bool BatchUI::IsPresetInUse(Guid preset) {
    return std::ranges::any_of(mItemRows,
                               [&](auto const& row) { return row.second->GetPreset()->GetUniqueID() == preset; });
}

}  // namespace RWT::Frontend
