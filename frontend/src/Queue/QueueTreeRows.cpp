/*
 * Keeps the rows of the queue in step with the engine. Messages arrive in ListenToMessage and are
 * passed to a handler, which finds its rows by ID in mGroupRows and mItemRows. A source is a top
 * row; below it come its stitch rows, then its outputs, and below these their steps. A row has to
 * be entered in its map when it is made and taken out when it goes, because the maps decide
 * whether news has a receiver and whether an insertion is a repeat. Order is taken from the
 * engine's indexes, skipping whatever has no row.
 */
#include <algorithm>
#include <iterator>

#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/QueueMessages.h"
#include "frontend/src/Queue/QueueRow.h"
#include "frontend/src/Queue/QueueTree.h"
#include "frontend/src/Queue/StitchRow.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Messages.h"

// Rows come and go as the engine tells.
namespace RWT::Frontend {
using namespace RWTBatch;
using ZKL::StationUtils::BroadcastMessage;

// The argument types come from the method pointer alone; type_identity_t keeps the values out of
// the deduction, so they may convert to what the method takes. News for an output without a row is
// dropped.
template <class... A>
void BatchUI::TellRow(IBatchItemRef const& output, void (BatchUIItemFolderGroup::*news)(A...),
                      std::type_identity_t<A>... values) {
    if (GroupRow const row = FindRow(mItemRows, output->GetGuid())) (row.get()->*news)(values...);
}

// The first type that fits ends the search, and a message of another type is ignored. Both kinds
// of progress end in the same method; that of an encode counts as known, the other says so itself.
void BatchUI::ListenToMessage(ZKL::Message const& message) {
    if (auto const* progress = message.As<EncodingItemProgressMessage>())
        SetBatchItemProgress(progress->item, progress->progress, true);
    else if (auto const* progress = message.As<OperationProgressMessage>())
        SetBatchItemProgress(progress->item, progress->progress, progress->known);
    else if (auto const* inserted = message.As<InsertBatchItemMessage>())
        OnInsertItem({inserted->group, inserted->item});
    else if (auto const* removed = message.As<RemoveBatchItemMessage>())
        OnRemoveBatchItem({removed->group, removed->item});
    else if (auto const* inserted = message.As<InsertBatchItemGrMessage>())
        OnInsertGroup(inserted->index, inserted->group);
    else if (auto const* removed = message.As<RemovingBatchItemGrMessage>())
        OnRemoveGroup(removed->index, removed->group);
    else if (auto const* moved = message.As<MovedBatchItemGrsMessage>())
        OnMoveGroups(moved->last);
    else if (auto const* moved = message.As<MovedBatchItemsMessage>())
        OnMoveItems({moved->group, moved->last});
    else if (auto const* changed = message.As<BatchItemStitchClipChangedMessage>())
        OnBatchItemStitchClipChange(changed->group);
    else if (message.As<NewItemEncodingMessage>())
        StatusOrSelectionChangeHelper();
    else if (auto const* encoder = message.As<BatchEncoderStatusMessage>())
        OnBatchEncoderStatusChange(encoder->status);
    else if (auto const* copy = message.As<BatchItemIngestStarted>())
        TellRow(copy->item, &BatchUIItemFolderGroup::OnIngestStarted);
    else if (auto const* copy = message.As<BatchItemIngestProgress>())
        TellRow(copy->item, &BatchUIItemFolderGroup::OnIngestProgressChange, copy->progress);
    else if (auto const* copy = message.As<BatchItemIngestCompleted>())
        TellRow(copy->item, &BatchUIItemFolderGroup::OnIngestCompleted);
}

// Uses find, since operator[] would enter a null row for an unknown ID, and the contains() tests
// before an insertion would then take it for present.
BatchUI::GroupRow BatchUI::FindRow(RowsByID const& rows, Guid const& id) {
    auto const found = rows.find(id);
    return found == rows.end() ? nullptr : found->second;
}

// Sources without outputs have no row.
BatchUI::Row BatchUI::FindRowAbove(IBatchItemGroup const& group) const {
    // Counting down from the index and reading index - 1 keeps the unsigned number from going
    // below zero. For a source at 3, with no row for 2, the row of 1 is the result; for a source
    // at 0 it is null.
    for (unsigned index = group.GetIndex(); index > 0; --index) {
        IBatchItemGroupRef const above = GetBatchInstance()->GetItemGroupAt(index - 1);
        if (GroupRow const row = above ? FindRow(mGroupRows, above->GetGuid()) : nullptr) return row;
    }
    return nullptr;
}

void BatchUI::OnInsertGroup(unsigned long, Guid id) {
    IBatchItemGroupRef const group = GetBatchInstance()->GetItemGroup(id);
    // A repeated message finds the ID in the map and does nothing, so there is no second row or
    // listener.
    if (!group || group->GetItemCount() == 0 || mGroupRows.contains(id)) return;
    bool const fromWatchFolder = group->GetClientAppType() == kClient_WatchFolder;
    // Remembered before the insertion, because afterwards the first visible index may belong to
    // another row.
    Row const firstVisible = fromWatchFolder ? GetOpenedRow(GetFirstVisibleOpenedRowIndex()) : nullptr;

    GroupRow const source = new BatchUIItemFolderGroup(this, group->GetItemAt(0), kBatchItem_Source);
    // Must come before the call for the stitch clips, which looks the source up in this map.
    mGroupRows[id] = source;
    InsertRow(source, nullptr, FindRowAbove(*group));
    ZKL::StationUtils::AddListener(group->GetStationID(), this);
    // Before the outputs, so that InsertItem finds the stitch rows and can put the first output
    // below them.
    OnBatchItemStitchClipChange(id);
    for (unsigned index = 0; index < group->GetItemCount(); ++index) {
        GroupRow const row = InsertItem(source, group->GetItemAt(index));
        if (!row) continue;
        // What arrives by itself does not move what the user looks at.
        if (firstVisible) ScrollRowIntoView(firstVisible, true);
        UpdateAfterInsertRow(row, !fromWatchFolder);
    }
}

// Other threads add outputs too, so some may have come in between that have no row yet, or have one already: then the
// result is null.
BatchUI::GroupRow BatchUI::InsertItem(GroupRow const& source, IBatchItemRef const& output) {
    if (!output || mItemRows.contains(output->GetGuid())) return nullptr;
    Row above;
    // Looks for the nearest earlier output that has a row. For an output at 3, with 2 not shown
    // yet, it goes below 1.
    for (unsigned index = output->GetIndex(); index > 0 && !above; --index)
        if (IBatchItemRef const other = source->GetBatchGrpRef()->GetItemAt(index - 1))
            above = FindRow(mItemRows, other->GetGuid());
    // Without an earlier output the last stitch row is the one above, which keeps files before
    // outputs.
    if (Rows const files = InternalGetAllStitchChildrenRows(*source); !above && !files.empty()) above = files.back();
    GroupRow const row = new BatchUIItemFolderGroup(this, output, kBatchItem_Output);
    mItemRows[output->GetGuid()] = row;
    CountRow(*row);
    source->AppendChildBatchRow(row, above);
    // The first null step ends the loop.
    for (unsigned index = 0; Ref<IPostProcessItem> const step = output->GetPostProcessItemAt(index); ++index)
        row->InsertStepRow(step);
    return row;
}

BatchUI::Rows BatchUI::InternalGetAllStitchChildrenRows(BatchUIItem const& source) {
    Rows files;
    std::ranges::copy_if(source.GetChildRows(), std::back_inserter(files), AsStitchRow);
    return files;
}

void BatchUI::OnBatchItemStitchClipChange(Guid id) {
    GroupRow const source = FindRow(mGroupRows, id);
    if (!source) return;
    ScDeferLayoutForOpenAndCloseRow const together(*this);
    Rows const files = InternalGetAllStitchChildrenRows(*source);
    // Existing rows are used again, and just the difference is made or removed. With three rows
    // and a count of two, the first two get their index anew and the third goes; with one row and
    // a count of three, two are added, one below the other.
    std::size_t const count = source->CountShownStitchSources();
    Row above;
    for (std::size_t index = 0; index < count; ++index) {
        Row const row =
            index < files.size() ? files[index] : new BatchUIStitchItem(this, source->GetBatchGrpRef(), index);
        if (index >= files.size()) InsertRow(row, source, above);
        AsStitchRow(row)->SetStitchClipIndex(index);
        DeselectRow(row);  // it may show another file now
        above = row;
    }
    for (std::size_t index = count; index < files.size(); ++index) RemoveRow(files[index]);
}

// Nothing happens if the source has no row or the output is gone or already shown. An output from
// a watch folder updates the status without scrolling to it.
void BatchUI::OnInsertItem(ItemIDInfo const& entry) {
    GroupRow const source = FindRow(mGroupRows, entry.groupGUID);
    GroupRow const row = source ? InsertItem(source, Command::FindOutput(entry)) : nullptr;
    if (!row) return;
    if (source->GetBatchGrpRef()->GetClientAppType() == kClient_WatchFolder)
        UpdateBatchOnStatusChange();
    else
        UpdateAfterInsertRow(row, true);
}

// The rows stay what they are: selected, open, with their progress.
void BatchUI::OnMoveGroups(Guid last) {
    Rows rows;
    for (unsigned place = 0; IBatchItemGroupRef const group = GetBatchInstance()->GetItemGroupAt(place); ++place)
        if (GroupRow const row = FindRow(mGroupRows, group->GetGuid())) rows.push_back(row);
    // The order is set for the whole top level at once. Sources without a row are left out of the
    // list, and the null parent stands for the top level.
    SetChildRows(nullptr, rows);
    UpdateAfterMove(FindRow(mGroupRows, last));
}

void BatchUI::OnMoveItems(ItemIDInfo const& last) {
    GroupRow const source = FindRow(mGroupRows, last.groupGUID);
    if (!source) return;
    // The list replaces the order of all children, so the stitch rows have to be in it, and in
    // front.
    Rows rows = InternalGetAllStitchChildrenRows(*source);
    for (unsigned place = 0; IBatchItemRef const output = source->GetBatchGrpRef()->GetItemAt(place); ++place)
        if (GroupRow const row = FindRow(mItemRows, output->GetGuid())) rows.push_back(row);
    SetChildRows(source, rows);
    UpdateAfterMove(FindRow(mItemRows, last.itemGUID));
}

void BatchUI::UpdateAfterMove(Row last) {
    UpdateBatchOnStatusChange();
    if (last) ScrollRowIntoView(last);
}

void BatchUI::UpdateAfterInsertRow(Row row, bool scrollToIt) {
    UpdateBatchOnStatusChange();
    BroadcastMessage(mStationID, ItemAddedToBatch{});
    if (scrollToIt) ScrollRowIntoView(row);
    if (UI_Node* const window = UIUtils::GetTopLevelMainWindow()) window->UI_UpdateNow();
}

// The waiting and encoding entries go together with the row entry; otherwise an output that has
// left would remain in them.
void BatchUI::ForgetItem(Guid const& output) {
    mItemRows.erase(output);
    mWaitingItems.erase(output);
    mEncodingItems.erase(output);
}

void BatchUI::OnRemoveGroup(unsigned long, Guid id) {
    // This reference keeps the row alive after it leaves the map, for the listener, the children
    // and the removal below.
    GroupRow const source = FindRow(mGroupRows, id);
    if (!source) return;
    mGroupRows.erase(id);
    ZKL::StationUtils::RemoveListener(source->GetBatchGrpRef()->GetStationID(), this);
    // The children have to be read while the row still has them. The cast passes over stitch rows,
    // which are in none of the maps.
    for (Row const& row : source->GetChildRows())
        if (auto const* const output = dynamic_cast<BatchUIItemFolderGroup*>(row.get()))
            ForgetItem(output->GetBatchItemRef()->GetGuid());
    {
        ScDeferLayoutForOpenAndCloseRow const together(*this);
        // Has to be read before the removal. The same index then belongs to the row that followed,
        // or is cut to the last one: place 4 with three rows left selects row 2.
        unsigned const place = unsigned(GetOpenedRowIndex(source));
        RemoveRow(source);
        if (unsigned const count = CountRows(true); TakesSelectionOver() && count > 0)
            SelectRow(GetOpenedRow(std::min(place, count - 1)), true);
    }
    BroadcastMessage(mStationID, ItemRemovedFromBatch{});
    UpdateBatchOnStatusChange();
}

void BatchUI::OnRemoveBatchItem(ItemIDInfo const& entry) {
    GroupRow const row = FindRow(mItemRows, entry.itemGUID), source = FindRow(mGroupRows, entry.groupGUID);
    if (!row || !source) return;
    ForgetItem(entry.itemGUID);
    {
        ScDeferLayoutForOpenAndCloseRow const together(*this);
        // In a closed source the selection stays as it is.
        if (source->IsOpen()) {
            DeselectAllRows();
            // The engine still has the output.
            IBatchItemGroupRef const group = source->GetBatchGrpRef();
            unsigned const index = row->GetBatchItemRef()->GetIndex();
            // The count still includes the output that goes. Of five outputs, removing index 4
            // leads to 3, and removing index 1 leads to 2.
            IBatchItemRef const next = group->GetItemAt(index + 1 == group->GetItemCount() ? index - 1 : index + 1);
            // The next output is looked up by ID, as its row may be missing even though the engine
            // has it.
            if (TakesSelectionOver() && next) SelectRow(FindRow(mItemRows, next->GetGuid()), true);
        }
        RemoveRow(row);
    }
    // When it has gone there too.
    qelcore::threads::AsyncCallFromMainThread([source] { source->UpdateSummaryText(); });
    BroadcastMessage(mStationID, ItemRemovedFromBatch{});
    UpdateBatchOnStatusChange();
}

}  // namespace RWT::Frontend
