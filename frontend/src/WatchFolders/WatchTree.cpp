/*
 * Sets up the tree of watch folders and handles its columns, saved state, drawing, context menu
 * and double clicks. The constructor wires the base tree's callbacks to the methods here and then
 * listens to the folder manager, whose messages make and remove the rows. Folder rows draw one
 * line across all columns, so whatever moves or resizes columns ends in OneColumnRowUpdateHelper.
 * User actions leave here as menu commands, as a message on the tree's own station or as a call to
 * an output row.
 */
#include "frontend/src/WatchFolders/WatchTree.h"

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Panels/MediaBrowserUIManager.h"
#include "frontend/src/WatchFolders/WatchFolderRow.h"
#include "frontend/src/WatchFolders/WatchOutputRow.h"
#include "platform/toolkit/qelui/utility/Desktop.h"
#include "platform/workspace/ulk/Commands.h"

namespace RWT::Frontend {
using namespace qelui::controls;

namespace {
// The entries stand in the order of the enum Column, which serves as index into them. The
// static_assert in the constructor checks the number of entries, not their order, so a new column
// needs its place in both.
constexpr TreeColumn kWatchColumns[] = {
    {"", 15, 15, "WatchIndentColWidth", "WatchIndentColIndex"},
    {"$$$/RWT/Frontend/TreeHeader_WatchFormat=Format ", 70, 90, "WatchFormatColWidth", "WatchFormatColIndex"},
    {"$$$/RWT/Frontend/TreeHeader_WatchInput=Preset ", 120, 240, "WatchSourceColWidth", "WatchSourceColIndex"},
    {"$$$/RWT/Frontend/TreeHeader_WatchOutput=Output Folder ", 120, 285, "WatchOutputColWidth", "WatchOutputColIndex"},
};

// Drawn by UI_Draw while the tree has no rows.
constexpr char const* kEmptyHint =
    "$$$/RWT/Frontend/EmptyWatchMessage=To add a watch folder, click the Add Folder button or drag a folder here from "
    "the Media Browser or desktop.";
}  // namespace

WatchUI::WatchUI(float rowHeight)
    : UI_MultiColumnTree(std::size(kWatchColumns), rowHeight),
      mStationID(ZKL::StationRegistry::RegisterUniqueStation()),
      mColumns(*this, kWatchColumns, {"WatchColumnWidths", "WatchColumnIndexes"}),
      mManager(GetWatchFolderManagerRef()) {
    static_assert(std::size(kWatchColumns) == kNumColumns);
    SetSupportMultipleSelections(true);

    // A folder's views are built when its row comes into sight and removed when it goes. An
    // output's views are put in when it appears, and nothing is done here when it disappears.
    SetRowVisibilityChangedCallback([this](Row row) {
        if (auto* const folder = dynamic_cast<WatchUIItem*>(row.get()))
            IsRowVisible(row) ? folder->InsertViews() : folder->RemoveViews();
        else if (auto* const output = dynamic_cast<WatchUIOutputItem*>(row.get()); output && IsRowVisible(row))
            output->InsertViews();
    });
    SetRowsSelectionChangedCallback([this](Rows const&) { SelectionChangeHelper(); });
    // The summary of a folder is written anew both on opening and on closing, as the flag is
    // ignored.
    SetRowOpenStateChangedCallback([](Row row, bool) {
        if (auto* const folder = dynamic_cast<WatchUIItem*>(row.get())) folder->UpdateSummaryText();
    });
    SetRowContextMenuCallback([this](Row row, PointF point) { InvokeContextMenu(row, point); });
    SetRowDoubleClickedCallback([this](Row row, PointF, unsigned char) { OnDoubleClickFunction(row); });
    SetColumnResizedCallback([this](unsigned, float) { OneColumnRowUpdateHelper(); });
    SetColumnMovedCallback([this](unsigned, unsigned) { OneColumnRowUpdateHelper(); });
    SetSelectedRowsBeingDraggedCallback([this] { OnSelectedRowsBeingDragged(); });
    SetDropSupportCallback(
        [this](DropAction action, DropSupportData& data) { return OnSelectedRowsBeingDropped(action, data); });

    // The manager can be null here, and then the tree stays without messages about folders.
    if (mManager) mManager->AddListener(this);
}

WatchUI::~WatchUI() { ZKL::StationRegistry::DisposeStation(mStationID); }

// The columns are loaded first, because the views of the displayed rows are then placed by them.
// Rows out of sight need nothing, as they get their views when they become visible.
void WatchUI::DoLoadStateData(PropList& state) {
    mColumns.Load(state);
    for (Row const& row : GetDisplayedRows())
        if (auto* const output = dynamic_cast<WatchUIOutputItem*>(row.get())) output->InsertViews();
    OneColumnRowUpdateHelper();
}

void WatchUI::OneColumnRowUpdateHelper() {
    for (Row const& row : GetDisplayedRows())
        if (auto* const folder = dynamic_cast<WatchUIItem*>(row.get())) folder->UpdateOneRowForWatchGroup();
}

// The cast relies on top-level rows being folders, which holds as long as OnInsertWatchFolderToUI
// is what adds them.
void WatchUI::DoThemeChanged() {
    for (Row const& row : GetTopLevelRows()) static_cast<WatchUIItem&>(*row).DoUpdateFillColor();
}

// The scroll bar may have come or gone.
void WatchUI::LayoutRows() {
    // The order matters: the base class lays out the rows, Fit then adapts the columns to the room
    // left, and the folder lines follow the fitted columns.
    UI_MultiColumnTree::LayoutRows();
    mColumns.Fit();
    OneColumnRowUpdateHelper();
}

void WatchUI::UI_SizeChanged(RectF const& area) {
    UI_MultiColumnTree::UI_SizeChanged(area);
    OneColumnRowUpdateHelper();
}

void WatchUI::UI_Draw(qelui::sketchling::Sketchling* context) const {
    UI_MultiColumnTree::UI_Draw(context);
    if (CountRows(true) == 0) UIUtils::DrawEmptyViewText(context, GetRowsArea(), kEmptyHint, 1, nullptr);
}

// The commands mean the selection, so the row under the pointer joins it.
void WatchUI::InvokeContextMenu(Row const& row, PointF point) {
    if (!row) return;
    // The second argument is false for a row that is already selected, the same value with which
    // SelectTreeRows adds row after row. A right click inside a multiple selection thus keeps it
    // whole for the command.
    SelectRow(row, !IsRowSelected(row));
    Ptr<OS_Menu> const menu = qelui::utility::CreateOSMenu();
    UIUtils::AppendContextMenuWithCommand(*menu, ZMenu_Item_EncodeSettings, "Edit.ExportSettings");
    UIUtils::AppendContextMenuWithCommand(*menu, ZMenu_Item_RevealWatchFolder, "File.RevealSource");
    UIUtils::AppendContextMenuWithCommand(*menu, ZMenu_Item_RevealInMediaBrowser, "File.RevealInMediaBrowser");
    UIUtils::AppendContextMenuWithCommand(*menu, ZMenu_Item_Remove_ShortCut, "Edit.RemoveWatchFolder");
    // A result of 0 calls no command.
    if (int const command = qelui::ui::UI_DoContextMenu(*menu, *this, point))
        ulk::uisupport::CommandHandler::CallCommandChain(command);
}

void WatchUI::OnDoubleClickFunction(Row const& row) {
    // A null row means the click hit the empty part; a double click on a row does nothing here.
    if (!row) ZKL::StationUtils::BroadcastMessage(mStationID, AddWatchFolder{});
}

void WatchUI::EditEncodeSettings() {
    // With nothing selected, first is null and the cast yields null too. If the first selected row
    // is a folder, nothing opens, even when outputs are selected after it.
    Row const first = GetSelectedRows().empty() ? nullptr : GetSelectedRows().front();
    if (auto* const output = dynamic_cast<WatchUIOutputItem*>(first.get())) output->LaunchEncodeSettingsDlgHelper();
}

void WatchUI::RevealWatchFolderSource(Ref<RWTWatchFolder::IWatchFolder> folder, bool inMediaBrowser) {
    MediaBrowserUIManager::Reveal(folder->GetPath(), inMediaBrowser);
}

}  // namespace RWT::Frontend
