#pragma once

#include <functional>
#include <list>
#include <memory>
#include <optional>
#include <type_traits>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "frontend/src/Commands/Command.h"
#include "frontend/src/Core/DragCursor.h"
#include "frontend/src/Core/TreeColumns.h"
#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"
#include "platform/workspace/ulk/Undo.h"

namespace RWT::Frontend {

class BatchUIItem;
class BatchUIItemFolderGroup;
class BatchUIItemPostProcessor;
class BatchUIStitchItem;
class StartBatchWhenIdle;
struct SourceMedia;

// What a row of BatchUIItemFolderGroup stands for.
enum BatchItemType { kBatchItem_Output = 0, kBatchItem_Source = 2 };

// The queue as the user sees it: a row for each source, below it its outputs, and below each of those its steps after
// the encode. The files of a stitched clip stand in front of its outputs. The rows follow the engine; the view changes
// nothing by itself.
class BatchUI : public qelui::controls::UI_MultiColumnTree, public ZKL::Listener {
public:
    using Row = qelui::controls::Row;
    using Rows = qelui::controls::Rows;
    using RowList = std::list<Row>;
    using GroupRow = Ptr<BatchUIItemFolderGroup>;

    explicit BatchUI(float rowHeight);
    ~BatchUI() override;

    // QueueTree.cpp: columns, saved state, events, drawing
    void SetUpBatch();
    void DoSaveStateData(PropList& state) { mColumns.Save(state); }
    void DoLoadStateData(PropList& state);
    // Where the columns stand now.
    unsigned GetIndentColIndex() const { return mColumns.GetIndex(kIndent); }
    unsigned GetFormatColIndex() const { return mColumns.GetIndex(kFormat); }
    unsigned GetInputColIndex() const { return mColumns.GetIndex(kPreset); }
    unsigned GetOutputColIndex() const { return mColumns.GetIndex(kOutputFile); }
    unsigned GetStatusColIndex() const { return mColumns.GetIndex(kStatus); }
    // 1 to 5: indent, format, preset, output file, status. Others: 0.
    unsigned GetColumnID(unsigned number) const { return mColumns.GetID(number - 1); }
    // Sources show one line across all columns: it is laid out anew.
    void OneColumnRowUpdateHelper();
    void InvalidateTree() { UI_Invalidate(); }
    void DoThemeChanged();
    static UTF16String GetDragAndDropType() { return u"RWT_BatchDrag"; }
    ImmutableString GetStationID() const { return mStationID; }
    void SetUndoManager(Ptr<ulk::undo::MultiUndoer> undoManager) { mUndoManager = std::move(undoManager); }
    Ptr<ulk::undo::MultiUndoer> GetUndoManager() const { return mUndoManager; }
    void SetStartWhenIdleHelper(StartBatchWhenIdle* helper);
    StartBatchWhenIdle* GetStartWhenIdleHelper() const { return mStartWhenIdleHelper.get(); }
    // Whether a row takes the selection over when its neighbour is removed.
    void SetSelectAfterRemove(bool select) { mSelectAfterRemove = select; }
    void LayoutRows() override;
    void UI_Draw(qelui::sketchling::Sketchling* context) const override;
    void UI_SizeChanged(RectF const& area) override;

    // QueueTreeRows.cpp: rows follow the engine
    void ListenToMessage(ZKL::Message const& message) override;
    void OnInsertGroup(unsigned long queueIndex, Guid group);
    void OnInsertItem(ItemIDInfo const& entry);
    void OnMoveGroups(Guid last);
    void OnMoveItems(ItemIDInfo const& last);
    void OnRemoveGroup(unsigned long queueIndex, Guid group);
    void OnRemoveBatchItem(ItemIDInfo const& entry);
    // The clip's files have changed, or are shown or hidden.
    void OnBatchItemStitchClipChange(Guid group);
    // The sums are made anew, and the user sees the row at once, also while more rows are on their way.
    void UpdateAfterInsertRow(Row row, bool scrollToIt);

    // QueueTreeSummary.cpp: sums of the queue and of the selection
    void UpdateBatchOnStatusChange();
    // A row shows another status.
    void OnBatchItemStatusChange(BatchUIItem const& row);
    void StatusOrSelectionChangeHelper();
    void CheckVisiblityAndScrollToRow();
    void SetBatchItemProgress(RWTBatch::IBatchItemRef output, float fraction, bool determinate);
    void OnBatchEncoderStatusChange(unsigned long status);
    // Among the opened rows; -1 when nothing encodes, or out of sight in a closed source.
    int GetRowIndexCurrentEncodingItem();

    // QueueTreeSelection.cpp. Status 7 stands for any; entries come in queue order, together with those that were in
    // the list before.
    void GetSelectedBatchItems(std::vector<ItemIDInfo>& entries, RWTBatch::BatchItemStatusType status,
                               bool editableOnly, bool excludeWatchFolders);
    // The files that the selected outputs write.
    void GetSelectedBatchItems(std::list<File>& files, bool finishedOnly, bool existingOnly);
    void GetSelectedNonWatchFolderItems(std::vector<ItemIDInfo>& entries);
    void GetSelectedEditableWaitingItems(std::vector<ItemIDInfo>& entries);
    void GetSelectedItemsHavingWaitingStatus(std::vector<ItemIDInfo>& entries);
    void GetSelectedItemsHavingFinishedStatus(std::vector<ItemIDInfo>& entries);
    // Here a selected source does not stand for its outputs.
    void GetSelectedWaitingItems(std::vector<ItemIDInfo>& entries, bool firstOnly);
    void GetSelectedEditableWaitingRows(RowList& rows);
    void GetOnlySelectedBatchItems(std::vector<RWTBatch::IBatchItemRef>& items);
    void GetOnlySelectedBatchItems(std::vector<ItemIDInfo>& entries);
    void GetOnlySelectedBatchGroups(std::vector<RWTBatch::IBatchItemGroupRef>& groups);
    void GetOnlySelectedBatchGroups(std::vector<ItemIDInfo>& entries);
    // The sources of all that is selected, each once.
    void GetBatchGroupsFromSelection(std::vector<RWTBatch::IBatchItemGroupRef>& groups);
    bool InternalIsSelectionContainsBatchGroup() const;
    bool InternalIsSelectionContainsBatchItem() const;
    bool GetSelectionHasEncodingItems();
    bool IsPresetInUse(Guid preset);
    bool IsRowWatchFolderItem(Row const& row);
    void SelectTreeRows(unsigned first, unsigned count, bool deselectAll);
    // The row of the source; null when it has none.
    Ptr<BatchUIItem> GetGrpRow(Guid group);
    Ptr<BatchUIItem> InternalGetBatchRow(RWTBatch::IBatchItemGroupRef const& group);
    // Those that have a picture.
    void GetSelectedGroupsHavingWaitingStatusItemAndVideo(std::vector<RWTBatch::IBatchItemGroupRef>& groups);
    // What is being encoded, and what shares its source, stays where it is.
    bool IsRowAllowToMove(Row const& row);
    // The same answer, whatever the name says: false for what is being encoded.
    bool IsRowCurrentEncodingItem(Row const& row) { return IsRowAllowToMove(row); }

    // QueueTreeEnablement.cpp: what the selection allows, and what one output allows
    bool AbleToAddOutputToSelection();
    bool AbleToRevealSource();
    bool AbleToRevealOutput();
    bool AbleToDuplicateSelection();
    bool AbleToRemoveSelection();
    bool AbleToSkipSelection();
    bool AbleToResetSelection();
    bool AbleToEditSettingsOnSelection();
    bool IsInterpretFootageDialogEnabled();
    bool IsSourceSettingsDialogAvailable();
    bool IsOnlyBatchGroupSelected();
    bool AbleToResetSelectedItem(RWTBatch::IBatchItemRef output, bool inWatchFolder);
    bool AbleToSkipSelectedItem(RWTBatch::IBatchItemRef output);
    bool AbleToEditSettingsOnSelectedItem(RWTBatch::IBatchItemRef output, bool inWatchFolder);
    bool AbleToDuplicateSelectedItem(RWTBatch::IBatchItemRef output, bool inWatchFolder);
    bool AbleToRemoveSelectedItem(RWTBatch::IBatchItemRef output);

    // QueueTreeDrag.cpp: rows are dragged, within the queue and out of it
    void OnSelectedRowsBeingDragged();
    // Whether the selection can go in front of this opened row: sources among sources, outputs within their source.
    // The new index is that in the queue, or in the source.
    bool IsMoveValidForSelection(unsigned dropRow, bool& groupsMove, unsigned& newIndex);
    bool IsRowAllowToDragOn(Row const& row);

    // QueueTreeMenu.cpp
    void OnInvokeContextMenu(Row row, PointF treePoint);
    // Of steps after the encode.
    enum PostProcessorContextMenuCommands { kStopUpload = 3, kCopyToClipboard = 4 };
    std::vector<Ref<RWTBatch::IPostProcessItem>> GetSelectedPostProcessors() const;
    void OnPostprocessorCommand(PostProcessorContextMenuCommands command);
    bool OneOrMoreSelectedPostProcessorsHasStatus(RWT::PostProcess::ProcessState state) const;
    static void RevealBatchSource(RWTBatch::IBatchItemGroupRef group, bool inMediaBrowser);
    static void RevealBatchOutput(RWTBatch::IBatchItemRef item, bool inMediaBrowser);
    // The file that stands for an output; the folder above it while it does not exist, when that is asked for.
    static UTF16String GetOutputFilePath(RWTBatch::IBatchItemRef item, bool parentFolderIfMissing,
                                         bool destinationFiles);

    // QueueTreeDrop.cpp: what is dropped from anywhere
    bool OnSelectedRowsBeingDropped(DropAction action, DropSupportData& drop);
    // An output that was encoded before is encoded again.
    void ReplaceOutputPreset(ItemIDInfo const& output, Guid const& preset);

    // QueueTreeStitchClips.cpp: the files of stitched clips
    // The selected files, when they belong to one clip that can be changed now; else both are empty.
    void GetRemovableStitchSources(RWTBatch::IBatchItemGroupRef& group, std::vector<std::size_t>& ascending) const;
    bool AbleToRemoveSelectedStitchSources();
    void EditNewStitchClipName(Guid clip);
    // A name that the user is still typing counts as it stands there.
    void KeepTypedNames();

    // QueueTreeDialogs.cpp, QueueTreeSources.cpp
    void EditEncodeSettings();
    bool LaunchEncodeSettingsDialog(GroupRow const& row);
    // A click on the file of an output that waits, with others selected that wait too: they all get one folder. False:
    // it is about this output alone.
    bool HandleOutputPathStatusChange(RWTBatch::IBatchItemRef const& item);
    void LaunchInterpretFootageDlgHelper();
    void LaunchSourceSettingsDlgHelper();

    // ProjectLoadingDialog.cpp: what dialogs need to know about a source. A live link may take minutes, so it works
    // behind a dialog that the user can leave; then the answer is kResult_Cancelled and `media` is not to be read.
    using MediaInfoFunction = std::function<int(BE::IMediaInfoRef&, MF::BinaryData&, BE::ISequenceRef&)>;
    int CreateAsyncTXMedia(Ref<RWTBatch::IMediaCreator> creator, MediaInfoFunction create,
                           std::shared_ptr<SourceMedia> media);
    static int CreateMediaInfoHelper(MediaInfoFunction const& create, std::shared_ptr<SourceMedia> media);

private:
    // In the order of their table, which holds what is saved of each.
    enum Column { kIndent, kFormat, kPreset, kOutputFile, kStatus, kNumColumns };
    using RowsByID = std::unordered_map<Guid, GroupRow>;

    void OnDoubleClickFunction(Row const& row);
    void OnRowSingleClickUp(Row const& row, PointF contentPoint);
    // Of a removed row.
    bool TakesSelectionOver() const { return mSelectAfterRemove && !mIsDraggingRows; }
    // Where a drop of the dragged rows would put them; -1: nowhere.
    int GetDropRow(PointF point) const;
    bool IsOutputMoveValid(BatchUIItemFolderGroup const* target, unsigned& newIndex);
    void MoveSelection(unsigned dropRow);

    // What a drop would do here, and how the pointer says so.
    struct DropAnswer {
        std::function<void()> drop;  // empty: refused
        int effect = qelui::datatransfer::kNoDrop;
        UIUtils::DragCursor cursor = UIUtils::kCursor_Refused;
    };
    DropAnswer AnswerDrag(DropSupportData const& drop);
    DropAnswer AnswerRows(PointF point);
    DropAnswer AnswerSources(DropSupportData const& drop);
    DropAnswer AnswerPresets(DropSupportData const& drop);
    struct PresetDrop {
        std::vector<Guid> presets;
        ItemIDInfo target;
        bool replaces;  // the preset of an output
        bool atEnd;     // of a source, else at its beginning
    };
    void DropPresets(PresetDrop const& drop);
    void ShowDropZones(DropAction action, DropSupportData const& drop);

    // A place in a stitched clip.
    struct StitchDropTarget {
        Row source;
        std::size_t position;  // in front of this file
    };
    std::optional<StitchDropTarget> GetStitchDropTarget(DropSupportData const& drop) const;
    DropAnswer AnswerOverStitchClip(StitchDropTarget const& target, DropSupportData const& drop);
    // False: something else is selected, or the clip cannot be changed now.
    bool DragStitchSources();

    // For the row of an output, when it has one.
    template <class... A>
    void TellRow(RWTBatch::IBatchItemRef const& output, void (BatchUIItemFolderGroup::*news)(A...),
                 std::type_identity_t<A>... values);
    static GroupRow FindRow(RowsByID const& rows, Guid const& id);
    Row FindRowAbove(RWTBatch::IBatchItemGroup const& group) const;
    GroupRow InsertItem(GroupRow const& source, RWTBatch::IBatchItemRef const& output);
    static Rows InternalGetAllStitchChildrenRows(BatchUIItem const& source);
    void CountRow(BatchUIItem const& row);
    void UpdateAfterMove(Row last);
    void ForgetItem(Guid const& output);

    bool IsSelectionEncoding() const;
    Rows InternalGetSelectedBatchItemRows() const;

    ImmutableString mStationID;
    TreeColumns mColumns;
    Ptr<ulk::undo::MultiUndoer> mUndoManager;
    Ptr<StartBatchWhenIdle> mStartWhenIdleHelper;
    bool mSelectAfterRemove = true;
    bool mIsDraggingRows = false;
    // While files of a stitched clip are dragged.
    struct DraggedStitchSources {
        RWTBatch::IBatchItemGroupRef group;
        std::vector<std::size_t> ascending;
    };
    std::optional<DraggedStitchSources> mDraggedStitchSources;

    RowsByID mGroupRows;  // the sources
    RowsByID mItemRows;   // the outputs
    // Outputs whose rows show that they wait, or that they are being encoded. With thousands of rows nobody could look
    // through all of them at each change.
    std::unordered_set<Guid> mWaitingItems;
    std::unordered_set<Guid> mEncodingItems;
};

// Clears the selection. While it lives, no row takes over that of a removed one, and the screen stays as it is.
class NoRowsSelected {
public:
    explicit NoRowsSelected(Ptr<BatchUI> tree) : mTree(std::move(tree)), mTogether(*mTree) {
        mTree->DeselectAllRows();
        mTree->SetSelectAfterRemove(false);
    }
    ~NoRowsSelected() { mTree->SetSelectAfterRemove(true); }
    NoRowsSelected(NoRowsSelected const&) = delete;
    NoRowsSelected& operator=(NoRowsSelected const&) = delete;

private:
    Ptr<BatchUI> const mTree;
    BatchUI::ScDeferLayoutForOpenAndCloseRow const mTogether;
};

// Null for another kind of row.
BatchUIItemFolderGroup* AsGroupRow(BatchUI::Row const& row);
BatchUIStitchItem* AsStitchRow(BatchUI::Row const& row);
BatchUIItemPostProcessor* AsStepRow(BatchUI::Row const& row);
// A source row with something below it.
bool RowIsGroup(BatchUI::Row const& row);
// Queue order, by the places of the sources.
bool Compare(ItemIDInfo const& a, ItemIDInfo const& b);

}  // namespace RWT::Frontend
