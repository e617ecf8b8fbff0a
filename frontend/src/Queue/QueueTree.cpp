/*
 * Builds the tree view of the queue and keeps its rows laid out. The constructor connects the
 * events of the tree to methods of the class and then listens to the batch and its encoder, whose
 * changes arrive as messages. Rows get their views when they come into sight and lose them when
 * they leave it. Changes of size, layout or columns end in OneColumnRowUpdateHelper, because a
 * source's single line spans all columns. While the queue has no rows, a hint is both drawn and
 * offered as the accessible name.
 */
#include "frontend/src/Queue/QueueTree.h"

#include <algorithm>

#include "frontend/src/Core/StartBatchWhenIdle.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/QueueMessages.h"
#include "frontend/src/Queue/QueueRow.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWT::Frontend {
using namespace qelui::controls;
using ZKL::StationUtils::AddListener;

namespace {
// The order must be that of the Column enum, whose values look up the columns. The quoted names
// belong to what is saved of each column, so keep them as they stand.
constexpr TreeColumn kQueueColumns[] = {
    {"", 15, 15, "IndentColWidth", "IntendColIndex"},
    {"$$$/RWT/Frontend/TreeHeader_BatchColumn2=Format ", 70, 137, "FormatColWidth", "FormatColIndex"},
    {"$$$/RWT/Frontend/TreeHeader_BatchColumn3=Preset ", 120, 263, "SourceColWidth", "SourceColIndex"},
    {"$$$/RWT/Frontend/TreeHeader_BatchColumn4=Output File ", 120, 273, "OutputColWidth", "OutputColIndex"},
    {"$$$/RWT/Frontend/TreeHeader_BatchColumn5=Status ", 70, 136, "StatusColWidth", "StatusColIndex",
     ZStatus_WaitingForEncoding},
};

constexpr char const* kEmptyQueueHint =
    "$$$/RWT/Frontend/EmptyBatchMessage=To add items to the queue, click the Add Source button or drag files here from "
    "the Media Browser or desktop.  To start encoding, click the Start Queue button.";

// The cast is unchecked: each row put into this tree must be a BatchUIItem, and the row must not
// be null.
BatchUIItem& QueueRow(Row const& row) { return static_cast<BatchUIItem&>(*row); }
}  // namespace

BatchUI::BatchUI(float rowHeight)
    : UI_MultiColumnTree(std::size(kQueueColumns), rowHeight),
      mStationID(ZKL::StationRegistry::RegisterUniqueStation()),
      mColumns(*this, kQueueColumns, {"ColumnWidths", "ColumnIndexes"}) {
    // Catches a column added to the table or the enum alone, but not two that have changed places.
    static_assert(std::size(kQueueColumns) == kNumColumns);
    SetSupportMultipleSelections(true);

    SetRowVisibilityChangedCallback(
        [this](Row row) { IsRowVisible(row) ? QueueRow(row).InsertViews() : QueueRow(row).RemoveViews(); });
    SetRowsSelectionChangedCallback([this](Rows const&) {
        CheckVisiblityAndScrollToRow();
        StatusOrSelectionChangeHelper();
    });
    // Rows of steps and of stitched files are no group rows; they give null and are passed over.
    SetRowOpenStateChangedCallback([](Row row, bool open) {
        if (auto* const source = AsGroupRow(row)) source->OnRowOpenStateChanged(open);
    });
    SetRowContextMenuCallback([this](Row row, PointF point) { OnInvokeContextMenu(row, point); });
    SetSelectedRowsBeingDraggedCallback([this] { OnSelectedRowsBeingDragged(); });
    SetDropSupportCallback(
        [this](DropAction action, DropSupportData& drop) { return OnSelectedRowsBeingDropped(action, drop); });
    SetRowDoubleClickedCallback([this](Row row, PointF, unsigned char) { OnDoubleClickFunction(row); });
    SetRowSingleClickUpCallback([this](Row row, PointF point, unsigned char) { OnRowSingleClickUp(row, point); });
    SetColumnResizedCallback([this](unsigned, float) { OneColumnRowUpdateHelper(); });
    SetColumnMovedCallback([this](unsigned, unsigned) { OneColumnRowUpdateHelper(); });

    RWTBatch::IBatchRef const batch = RWTBatch::GetBatchInstance();
    // Both stations report to the same ListenToMessage, which has to tell batch news from encoder
    // news by the message.
    AddListener(batch->GetStationID(), this);
    AddListener(batch->GetBatchEncoder()->GetStationID(), this);
}

// The station was registered for this view alone in the constructor, so it ends with it.
BatchUI::~BatchUI() { ZKL::StationRegistry::DisposeStation(mStationID); }

void BatchUI::SetStartWhenIdleHelper(StartBatchWhenIdle* helper) { mStartWhenIdleHelper = helper; }

void BatchUI::SetUpBatch() { OneColumnRowUpdateHelper(); }

void BatchUI::DoLoadStateData(PropList& state) {
    // The columns come first, so that the views below are inserted at the restored places.
    mColumns.Load(state);
    for (Row const& row : GetDisplayedRows()) QueueRow(row).InsertViews();
}

void BatchUI::OneColumnRowUpdateHelper() {
    for (Row const& row : GetDisplayedRows()) QueueRow(row).UpdateOneRowForBatchGroup();
}

void BatchUI::DoThemeChanged() {
    // Goes by the tree and not by what is displayed, so outputs in closed sources change their
    // colour too.
    for (Row const& source : GetTopLevelRows()) {
        QueueRow(source).DoUpdateFillColor();
        for (Row const& row : source->GetChildRows()) QueueRow(row).DoUpdateFillColor();
    }
}

// The scroll bar may have come or gone.
void BatchUI::LayoutRows() {
    // The order matters: the base class settles the space for rows, Fit adapts the columns to it,
    // and only then can the source lines be laid out across them.
    UI_MultiColumnTree::LayoutRows();
    mColumns.Fit();
    OneColumnRowUpdateHelper();
    // The name is emptied again as soon as there is a row. UI_Draw makes the same test, so what is
    // seen and what is read aloud agree.
    UI_SetAccessibleName(CountRows(true) == 0 ? qelcore::ZString(kEmptyQueueHint) : UTF16String());
}

void BatchUI::UI_SizeChanged(RectF const& area) {
    UI_MultiColumnTree::UI_SizeChanged(area);
    OneColumnRowUpdateHelper();
}

void BatchUI::UI_Draw(qelui::sketchling::Sketchling* context) const {
    UI_MultiColumnTree::UI_Draw(context);
    if (CountRows(true) == 0) UIUtils::DrawEmptyViewText(context, GetRowsArea(), kEmptyQueueHint, 1, nullptr);
}

void BatchUI::OnRowSingleClickUp(Row const& row, PointF contentPoint) {
    auto* const source = AsGroupRow(row);
    // The clip is tested before the point, so a source that is not an editable stitched clip never
    // opens the name editor.
    if (source && source->GetBatchGrpRef()->IsStitchClipEditable() && source->GetMouseClickInInputName(contentPoint))
        source->StartEditingInputFileName();
}

void BatchUI::OnDoubleClickFunction(Row const& row) {
    // No row means a double click on empty space. The view imports nothing itself; it only tells
    // the listeners of its station.
    if (!row) ZKL::StationUtils::BroadcastMessage(mStationID, InvokeImportToBatch{});
}

}  // namespace RWT::Frontend
