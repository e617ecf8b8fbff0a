#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/QueueMessages.h"
#include "frontend/src/Queue/QueueRow.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Messages.h"

// Rows come and go as the engine tells.
namespace RWT::Frontend {
using namespace RWTBatch;
using ZKL::StationUtils::BroadcastMessage;

template <class... A>
void BatchUI::TellRow(IBatchItemRef const& output, void (BatchUIItemFolderGroup::*news)(A...),
                      std::type_identity_t<A>... values) {
    if (GroupRow const row = FindRow(mItemRows, output->GetGuid())) (row.get()->*news)(values...);
}

void BatchUI::ListenToMessage(ZKL::Message const& message) {
    if (auto const* progress = message.As<EncodingItemProgressMessage>())
        SetBatchItemProgress(progress->item, progress->progress, true);
    else if (auto const* progress = message.As<OperationProgressMessage>())
        SetBatchItemProgress(progress->item, progress->progress, progress->known);
    else if (auto const* inserted = message.As<InsertBatchItemMessage>())
        OnInsertItem(inserted->groupIndex, inserted->group, inserted->itemIndex);
    else if (auto const* removed = message.As<RemoveBatchItemMessage>())
        OnRemoveBatchItem(removed->groupIndex, removed->group, removed->itemIndex);
    else if (auto const* inserted = message.As<InsertBatchItemGrMessage>())
        OnInsertGroup(inserted->index, inserted->group);
    else if (auto const* removed = message.As<RemovingBatchItemGrMessage>())
        OnRemoveGroup(removed->index, removed->group);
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

BatchUI::GroupRow BatchUI::FindRow(RowsByID const& rows, Guid const& id) {
    auto const found = rows.find(id);
    return found == rows.end() ? nullptr : found->second;
}

// Sources without outputs have no row.
BatchUI::Row BatchUI::FindRowAbove(IBatchItemGroup const& group) const {
    for (unsigned index = group.GetIndex(); index > 0; --index) {
        IBatchItemGroupRef const above = GetBatchInstance()->GetItemGroupAt(index - 1);
        if (GroupRow const row = above ? FindRow(mGroupRows, above->GetGuid()) : nullptr) return row;
    }
    return nullptr;
}

void BatchUI::OnInsertGroup(unsigned long, Guid id) {
    IBatchItemGroupRef const group = GetBatchInstance()->GetItemGroup(id);
    if (!group || group->GetItemCount() == 0 || mGroupRows.contains(id)) return;
    bool const fromWatchFolder = group->GetClientAppType() == kClient_WatchFolder;
    Row const firstVisible = fromWatchFolder ? GetOpenedRow(GetFirstVisibleOpenedRowIndex()) : nullptr;

    GroupRow const source = new BatchUIItemFolderGroup(this, group->GetItemAt(0), kBatchItem_Source);
    mGroupRows[id] = source;
    InsertRow(source, nullptr, FindRowAbove(*group));
    ZKL::StationUtils::AddListener(group->GetStationID(), this);
    for (unsigned index = 0; index < group->GetItemCount(); ++index) {
        GroupRow const row = InsertItem(source, group->GetItemAt(index));
        // What arrives by itself does not move what the user looks at.
        if (firstVisible) ScrollRowIntoView(firstVisible, true);
        UpdateAfterInsertRow(row, !fromWatchFolder);
    }
}

BatchUI::GroupRow BatchUI::InsertItem(GroupRow const& source, IBatchItemRef const& output) {
    GroupRow const row = new BatchUIItemFolderGroup(this, output, kBatchItem_Output);
    mItemRows[output->GetGuid()] = row;
    CountRow(*row);
    source->AppendChildBatchRow(row, int(output->GetIndex()));
    return row;
}

void BatchUI::OnInsertItem(unsigned long, Guid id, unsigned long outputIndex) {
    IBatchItemGroupRef const group = GetBatchInstance()->GetItemGroup(id);
    IBatchItemRef const output = group ? group->GetItemAt(unsigned(outputIndex)) : IBatchItemRef();
    GroupRow const source = FindRow(mGroupRows, id);
    if (!output || !source || mItemRows.contains(output->GetGuid())) return;
    GroupRow const row = InsertItem(source, output);
    if (group->GetClientAppType() == kClient_WatchFolder)
        UpdateBatchOnStatusChange();
    else
        UpdateAfterInsertRow(row, true);
}

void BatchUI::UpdateAfterInsertRow(Row row, bool scrollToIt) {
    UpdateBatchOnStatusChange();
    BroadcastMessage(mStationID, ItemAddedToBatch{});
    if (scrollToIt) ScrollRowIntoView(row);
    if (UI_Node* const window = UIUtils::GetTopLevelMainWindow()) window->UI_UpdateNow();
}

void BatchUI::ForgetItem(Guid const& output) {
    mItemRows.erase(output);
    mWaitingItems.erase(output);
    mEncodingItems.erase(output);
}

void BatchUI::OnRemoveGroup(unsigned long, Guid id) {
    GroupRow const source = FindRow(mGroupRows, id);
    if (!source) return;
    mGroupRows.erase(id);
    ZKL::StationUtils::RemoveListener(source->GetBatchGrpRef()->GetStationID(), this);
    for (Row const& row : source->GetChildRows())
        if (auto const* const output = dynamic_cast<BatchUIItemFolderGroup*>(row.get()))
            ForgetItem(output->GetBatchItemRef()->GetGuid());
    {
        ScDeferLayoutForOpenAndCloseRow const together(*this);
        unsigned const place = unsigned(GetOpenedRowIndex(source));
        RemoveRow(source);
        if (unsigned const count = CountRows(true); mSelectAfterRemove && count > 0)
            SelectRow(GetOpenedRow(std::min(place, count - 1)), true);
    }
    BroadcastMessage(mStationID, ItemRemovedFromBatch{});
    UpdateBatchOnStatusChange();
}

void BatchUI::OnRemoveBatchItem(unsigned long, Guid id, unsigned long outputIndex) {
    IBatchItemGroupRef const group = GetBatchInstance()->GetItemGroup(id);
    IBatchItemRef const output = group ? group->GetItemAt(unsigned(outputIndex)) : IBatchItemRef();
    GroupRow const row = output ? FindRow(mItemRows, output->GetGuid()) : nullptr;
    if (!row) return;
    ForgetItem(output->GetGuid());
    GroupRow const source = FindRow(mGroupRows, id);
    {
        ScDeferLayoutForOpenAndCloseRow const together(*this);
        if (source->IsOpen()) {
            DeselectAllRows();
            bool const isLast = outputIndex + 1 == group->GetItemCount();
            IBatchItemRef const next = group->GetItemAt(unsigned(isLast ? outputIndex - 1 : outputIndex + 1));
            if (mSelectAfterRemove && next) SelectRow(FindRow(mItemRows, next->GetGuid()), true);
        }
        RemoveRow(row);
    }
    // The engine still has the output.
    qelcore::threads::AsyncCallFromMainThread([source] { source->UpdateSummaryText(); });
    BroadcastMessage(mStationID, ItemRemovedFromBatch{});
    UpdateBatchOnStatusChange();
}

}  // namespace RWT::Frontend
