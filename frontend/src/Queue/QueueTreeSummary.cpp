/*
 * Keeps the GUIDs of waiting and of encoding outputs in two sets and tells other parts by messages
 * what they come to. CountRow sorts an output into the sets by its status;
 * UpdateBatchOnStatusChange then sends the news about the selection, followed by one message for
 * the state of the queue. Progress, the check of the selection and the search for the encoding row
 * read mEncodingItems, so they depend on CountRow having seen the latest status.
 */
#include <algorithm>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/FrontendMessages.h"
#include "frontend/src/Queue/QueueMessages.h"
#include "frontend/src/Queue/QueueRow.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/encoding/RWTBatch/Batch.h"

// What the queue and its selection come to, for menus, buttons and the other panels.
namespace RWT::Frontend {
using namespace RWTBatch;
using ZKL::StationUtils::BroadcastMessage;

void BatchUI::CountRow(BatchUIItem const& row) {
    Guid const output = row.GetBatchItemRef()->GetGuid();
    // Erases as well as inserts, so a repeated call does no harm and an output that goes from
    // waiting to encoding leaves the first set.
    auto const put = [&](std::unordered_set<Guid>& into, bool in) {
        in ? void(into.insert(output)) : void(into.erase(output));
    };
    put(mWaitingItems, Waits(row.GetStatus()));
    put(mEncodingItems, Encodes(row.GetStatus()));
}

void BatchUI::OnBatchItemStatusChange(BatchUIItem const& row) {
    // Only outputs with an entry in mItemRows may enter the sets, since other methods here look up
    // the row for a GUID from the sets and use it at once.
    if (!mItemRows.contains(row.GetBatchItemRef()->GetGuid())) return;
    CountRow(row);
    UpdateBatchOnStatusChange();
}

void BatchUI::UpdateBatchOnStatusChange() {
    StatusOrSelectionChangeHelper();
    // Encoding goes before waiting: with one output encoding and five waiting, only
    // BatchHasEncodingItem is sent.
    if (!mEncodingItems.empty())
        BroadcastMessage(mStationID, BatchHasEncodingItem{});
    else if (!mWaitingItems.empty())
        BroadcastMessage(mStationID, BatchHasWaitingItemButNoEncodingAndPausedItem{});
    else
        BroadcastMessage(mStationID, BatchHasNoWaitingEncodingAndPausedItem{});
}

void BatchUI::StatusOrSelectionChangeHelper() {
    if (Ref<IRWTFrontend> const frontend = GetFrontendMain())
        BroadcastMessage(frontend->GetStationID(), BatchUISelectionChange{});
    if (GetSelectedRows().empty())
        BroadcastMessage(mStationID, BatchHasNoSelectedItemsMsg{});
    else
        BroadcastMessage(mStationID, EncodingItemSelectionChangeMsg{IsSelectionEncoding()});
}

bool BatchUI::IsSelectionEncoding() const {
    auto const isSelected = [this](Guid const& output) { return IsRowSelected(FindRow(mItemRows, output)); };
    if (std::ranges::any_of(mEncodingItems, isSelected)) return true;
    // While a source is fetched nothing else encodes, and its outputs wait on.
    if (!mEncodingItems.empty() || !GetEncoder()->IsBusy()) return false;
    // In this phase an output that waits counts as encoding if its pre-encoding state is not 0.
    return std::ranges::any_of(GetSelectedRows(), [](Row const& row) {
        auto const* const output = AsGroupRow(row);
        return output && Waits(output->GetStatus()) && output->GetPreEncodingState() != 0;
    });
}

void BatchUI::CheckVisiblityAndScrollToRow() {
    if (!GetSelectedRows().empty()) ScrollRowIntoView(GetSelectedRows().back());
}

void BatchUI::SetBatchItemProgress(IBatchItemRef output, float fraction, bool determinate) {
    // Reports for an output that is not counted as encoding are dropped.
    if (mEncodingItems.contains(output->GetGuid()))
        FindRow(mItemRows, output->GetGuid())->SetStatusProgress(fraction, determinate);
}

// What the animation application has added cannot be changed during a run.
void BatchUI::OnBatchEncoderStatusChange(unsigned long status) {
    // A paused run is still a run, so the settings stay locked then too.
    bool const canChange = status != kEncoder_Paused && status != kEncoder_Running;
    for (Row const& source : GetTopLevelRows()) {
        if (static_cast<BatchUIItem&>(*source).GetBatchGrpRef()->GetClientAppType() != kClient_Animation) continue;
        for (Row const& row : source->GetChildRows())
            if (auto* const output = dynamic_cast<BatchUIItemFolderGroup*>(row.get()))
                output->EnableEconderSettingsAccess(canChange);
    }
    UpdateBatchOnStatusChange();
}

int BatchUI::GetRowIndexCurrentEncodingItem() {
    // Pairs compare by the source first: output 4 of source 0 comes before output 0 of source 1.
    // If nothing encodes, the result is -1.
    auto const place = [this](Guid const& id) {
        IBatchItemRef const output = FindRow(mItemRows, id)->GetBatchItemRef();
        return std::pair(output->GetItemGroup()->GetIndex(), output->GetIndex());
    };
    auto const first = std::ranges::min_element(mEncodingItems, {}, place);
    return first == mEncodingItems.end() ? -1 : GetOpenedRowIndex(FindRow(mItemRows, *first));
}

}  // namespace RWT::Frontend
