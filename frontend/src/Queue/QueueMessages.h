#pragma once

// What the queue tree says on its own station (BatchUI::GetStationID).
namespace RWT::Frontend {
struct ItemAddedToBatch {};
struct ItemRemovedFromBatch {};
struct ItemsMovedMsg {};

// A double click on the empty part of the queue.
struct InvokeImportToBatch {};

// Requests: what the commands of the same names do.
struct RemoveSelectedBatchItems {};
struct DuplicateSelectedBatchItems {};
struct SkipSelectedBatchItems {};
struct ResetStatusSelectedBatchItems {};
struct RemoveWatchFolder {};

// Sums of the whole queue: one of the three follows each change.
struct BatchHasEncodingItem {};
struct BatchHasWaitingItemButNoEncodingAndPausedItem {};
struct BatchHasNoWaitingEncodingAndPausedItem {};

// Sums of the selection.
struct BatchHasNoSelectedItemsMsg {};
struct EncodingItemSelectionChangeMsg {
    bool mEncodingItemSelected;
};

// The media of a live-link source is there; posted by its worker.
struct TXItemImportedMsg {};
}  // namespace RWT::Frontend
