#pragma once

#include <array>
#include <list>
#include <map>
#include <vector>

#include "frontend/src/Commands/Command.h"
#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"
#include "platform/workspace/ulk/Undo.h"

namespace RWT::Frontend {

class BatchUIItem;
class BatchUIItemFolderGroup;
class StartBatchWhenIdle;

// What a row of BatchUIItemFolderGroup stands for.
enum BatchItemType { kBatchItem_Output = 0, kBatchItem_Source = 2 };

// The queue as the user sees it: a row for each source, below it its outputs. The rows follow the engine; the view
// changes nothing by itself.
class BatchUI : public qelui::controls::UI_MultiColumnTree, public ZKL::Listener {
public:
    using Row = qelui::controls::Row;
    using Rows = qelui::controls::Rows;
    using RowList = std::list<Row>;

    explicit BatchUI(float rowHeight);
    ~BatchUI() override;

    // QueueTree.cpp: columns, saved state, events, drawing
    void SetUpBatch();
    void DoSaveStateData(PropList& state);
    void DoLoadStateData(PropList& state);
    unsigned GetIndentColIndex() const;
    unsigned GetFormatColIndex() const;
    unsigned GetInputColIndex() const;
    unsigned GetOutputColIndex() const;
    unsigned GetStatusColIndex() const;
    unsigned GetColumnID(unsigned number) const;
    // Sources show one line across all columns: it is laid out anew.
    void OneColumnRowUpdateHelper();
    void InvalidateTree();
    void DoThemeChanged();
    UTF16String GetDragAndDropType() const;
    ImmutableString GetStationID() const { return mStationID; }
    void SetUndoManager(Ptr<ulk::undo::MultiUndoer> undoManager) { mUndoManager = std::move(undoManager); }
    Ptr<ulk::undo::MultiUndoer> GetUndoManager() const { return mUndoManager; }
    void SetStartWhenIdleHelper(StartBatchWhenIdle* helper);
    StartBatchWhenIdle* GetStartWhenIdleHelper() const { return mStartWhenIdleHelper.get(); }
    // Whether a row takes the selection over when its neighbour is removed.
    void SetSelectAfterRemove(bool select) { mSelectAfterRemove = select; }
    void UI_Draw(qelui::sketchling::Sketchling* context) const override;
    void UI_SizeChanged(RectF const& area) override;

    // QueueTreeRows.cpp: rows follow the engine
    void ListenToMessage(ZKL::Message const& message) override;
    void OnInsertGroup(unsigned long queueIndex, Guid group);
    void OnInsertItem(unsigned long queueIndex, Guid group, unsigned long outputIndex);
    void OnRemoveGroup(unsigned long queueIndex, Guid group);
    void OnRemoveBatchItem(unsigned long queueIndex, Guid group, unsigned long outputIndex);
    void OnBatchItemStitchClipChange(Guid group);
    void UpdateAfterInsertRow(Row row, bool scrollToIt);

    // QueueTreeSummary.cpp: sums of the queue and of the selection
    void UpdateBatchOnStatusChange();
    void OnBatchItemStatusChange();
    void StatusOrSelectionChangeHelper();
    void CheckVisiblityAndScrollToRow();
    void SetBatchItemProgress(RWTBatch::IBatchItemRef output, float fraction, bool determinate);
    void OnOperationProgress(RWTBatch::IBatchItemRef output, UTF16String const& text, float fraction, bool known);
    void OnBatchEncoderStatusChange(unsigned long status);
    int GetRowIndexCurrentEncodingItem();

    // QueueTreeSelection.cpp. Status 7 stands for any; entries come in queue order.
    void GetSelectedBatchItems(std::vector<ItemIDInfo>& entries, RWTBatch::BatchItemStatusType status,
                               bool editableOnly, bool excludeWatchFolders);
    void GetSelectedBatchItems(std::list<File>& files, bool finishedOnly, bool existingOnly);
    void GetSelectedNonWatchFolderItems(std::vector<ItemIDInfo>& entries);
    void GetSelectedEditableWaitingItems(std::vector<ItemIDInfo>& entries);
    void GetSelectedItemsHavingWaitingStatus(std::vector<ItemIDInfo>& entries);
    void GetSelectedItemsHavingFinishedStatus(std::vector<ItemIDInfo>& entries);
    void GetSelectedWaitingItems(std::vector<ItemIDInfo>& entries, bool firstOnly);
    void GetSelectedEditableWaitingRows(RowList& rows);
    void GetOnlySelectedBatchItems(std::vector<RWTBatch::IBatchItemRef>& items);
    void GetOnlySelectedBatchItems(std::vector<ItemIDInfo>& entries);
    void GetOnlySelectedBatchGroups(std::vector<RWTBatch::IBatchItemGroupRef>& groups);
    void GetOnlySelectedBatchGroups(std::vector<ItemIDInfo>& entries);
    void GetBatchGroupsFromSelection(std::vector<RWTBatch::IBatchItemGroupRef>& groups);
    bool GetSelectionHasEncodingItems();
    bool IsPresetInUse(Guid preset);
    bool IsRowWatchFolderItem(Row const& row);
    void SelectTreeRows(unsigned first, unsigned count, bool deselectAll);
    Ptr<BatchUIItem> InternalGetBatchRow(RWTBatch::IBatchItemGroupRef const& group);

private:
    ImmutableString mStationID;
    Ptr<ulk::undo::MultiUndoer> mUndoManager;
    Ptr<StartBatchWhenIdle> mStartWhenIdleHelper;
    bool mSelectAfterRemove = true;
};

// A source row with something below it.
bool RowIsGroup(BatchUI::Row const& row);
// Queue order: by the places of the sources, then of the outputs.
bool Compare(ItemIDInfo const& a, ItemIDInfo const& b);

}  // namespace RWT::Frontend
