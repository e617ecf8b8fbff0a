/*
 * Keeps the rows in step with the engine's list of watch folders and answers questions about the
 * selection and the presets in use. Messages about inserted and removed folders carry an index,
 * which is used as the index of the top-level row, so rows must be added and removed in the
 * engine's order. The selection methods tell folders from outputs by dynamic_cast and hand out ids
 * rather than rows.
 */
#include <algorithm>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/FrontendMessages.h"
#include "frontend/src/WatchFolders/WatchFolderRow.h"
#include "frontend/src/WatchFolders/WatchOutputRow.h"
#include "frontend/src/WatchFolders/WatchTree.h"

// Rows come and go as the engine tells, and answer what is selected.
namespace RWT::Frontend {
using ZKL::StationUtils::BroadcastMessage;

void WatchUI::ListenToMessage(ZKL::Message const& message) {
    if (auto const* const inserted = message.As<RWTWatchFolder::InsertedWatchFolder>())
        OnInsertWatchFolderToUI(inserted->folder);
    else if (auto const* const removed = message.As<RWTWatchFolder::RemovedWatchFolder>())
        OnRemoveWatchFolderFromUI(removed->folder);
}

void WatchUI::OnInsertWatchFolderToUI(unsigned index) {
    Ptr<WatchUIItem> const folder = new WatchUIItem(this, mManager->GetFolder(index));
    // The new row goes behind its predecessor: index 2 follows the row at 1, while index 0 has
    // none to follow.
    InsertRow(folder, nullptr, index > 0 ? GetRow(index - 1) : nullptr);
    folder->BuildRowsForOutputs();
    folder->Open();
}

void WatchUI::OnRemoveWatchFolderFromUI(unsigned index) {
    Row const folder = GetRow(index);
    if (!folder) return;
    // Lives to the end of the method, so that it spans both the removal and the new selection.
    ScDeferLayoutForOpenAndCloseRow const together(*this);
    RemoveRow(folder);
    // The last opened row is selected, with 3 rows left the one at 2. The test for zero also keeps
    // count - 1 from wrapping round.
    if (unsigned const count = CountRows(true)) SelectRow(GetOpenedRow(count - 1), true);
}

unsigned WatchUI::CountWatchFolders() const { return mManager->GetCount(); }

void WatchUI::SelectionChangeHelper() {
    // Told twice: on the main station for the rest of the frontend, and on the tree's own for its
    // listeners.
    BroadcastMessage(GetFrontendMain()->GetStationID(), WatchFolderUISelectionChange{});
    BroadcastMessage(mStationID, OnWatchFolderSelectionChange{});
}

void WatchUI::GetSelectedWatchFolders(std::vector<Guid>& folders) const {
    for (Row const& row : GetSelectedRows())
        if (auto const* const folder = dynamic_cast<WatchUIItem*>(row.get()))
            folders.push_back(folder->GetWatchFolderRef()->GetGuid());
    // Sorts the whole vector, including ids the caller had in it before.
    std::ranges::sort(folders);
}

void WatchUI::GetOnlySelectedWatchFolderOutputs(std::vector<WatchFolderOutputID>& outputs) const {
    for (Row const& row : GetSelectedRowsSortByRowIndex())
        if (auto const* const output = dynamic_cast<WatchUIOutputItem*>(row.get())) outputs.push_back(output->GetID());
}

void WatchUI::GetSelectedWatchFolderOutputs(std::vector<WatchFolderOutputID>& outputs) const {
    for (Row const& row : GetSelectedRowsSortByRowIndex())
        if (auto const* const output = dynamic_cast<WatchUIOutputItem*>(row.get())) {
            // An output whose folder is selected too is skipped, since the folder already brings
            // it. With a folder of A and B selected together with A, the result is A, B and not A
            // twice.
            if (!IsRowSelected(output->GetParentRow())) outputs.push_back(output->GetID());
        } else {
            GetAllOutputs(row, outputs);
        }
}

void WatchUI::GetAllOutputs(Row const& folder, std::vector<WatchFolderOutputID>& outputs) const {
    for (Row const& row : folder->GetChildRows()) outputs.push_back(static_cast<WatchUIOutputItem&>(*row).GetID());
}

void WatchUI::SelectTreeRows(unsigned first, unsigned count, bool deselectAll) {
    if (deselectAll) DeselectAllRows();
    // A first of 2 and a count of 3 select the rows 2, 3 and 4.
    for (unsigned index = first; index < first + count; ++index) SelectRow(GetRow(index), false);
}

bool WatchUI::IsPresetInUse(Guid preset) const {
    return std::ranges::any_of(GetTopLevelRows(), [&](Row const& folder) {
        return std::ranges::any_of(folder->GetChildRows(), [&](Row const& row) {
            return static_cast<WatchUIOutputItem&>(*row).GetPreset()->GetUniqueID() == preset;
        });
    });
}

}  // namespace RWT::Frontend
