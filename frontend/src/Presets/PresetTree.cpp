#include "frontend/src/Presets/PresetTree.h"

#include <algorithm>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Presets/PresetManager.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace RWT::Frontend {
using namespace qelui::controls;

namespace {
// By PresetColumn.
constexpr TreeColumn kPresetColumns[] = {
    {"$$$/RWT/Frontend/TreeHeader_PresetsColumn1=Preset Name ", 100, 285, "PresetsNameColWidth", "PresetsNameColIndex"},
    {"$$$/RWT/Frontend/TreeHeader_PresetsColumn2=Format ", 70, 70, "PresetsFormatColWidth", "PresetsFormatColIndex"},
    {"$$$/RWT/Frontend/TreeHeader_PresetsColumn3=Frame Size ", 75, 105, "PresetsSizeColWidth", "PresetsSizeColIndex"},
    {"$$$/RWT/Frontend/TreeHeader_PresetsColumn4=Frame Rate ", 75, 75, "PresetsFPSColWidth", "PresetsFPSColIndex"},
    {"$$$/RWT/Frontend/TreeHeader_PresetsColumn5=Target Rate ", 75, 75, "PresetsRateColWidth", "PresetsRateColIndex"},
    {"$$$/RWT/Frontend/TreeHeader_PresetsColumn6=Comment ", 40, 300, "PresetsCommentWidth", "PresetsCommentIndex"},
};

constexpr char const* kNothingFound = "$$$/RWT/Frontend/PresetsNothingFound=There are no presets with this text.";
}  // namespace

PresetsUI::PresetsUI(float rowHeight)
    : UI_MultiColumnTree(std::size(kPresetColumns), rowHeight),
      mColumns(*this, kPresetColumns, {"PresetsColumnWidths", "PresetsColumnIndexes"}),
      mRenameTimerID(qelui::ui::UI_NodeManager::Get()->GetUniqueTimerID()),
      mEndEditTimerID(qelui::ui::UI_NodeManager::Get()->GetUniqueTimerID()) {
    static_assert(std::size(kPresetColumns) == kPresetColumnCount);
    SetSupportMultipleSelections(true);
    mColumns.GetHeader().ShowSortIndicator(true);

    SetRowVisibilityChangedCallback(
        [this](Row row) { IsRowVisible(row) ? PresetItem(row).InsertViews() : PresetItem(row).RemoveViews(); });
    SetRowsSelectionChangedCallback([this](Rows const&) { SelectionChangeHelper(); });
    SetRowSingleClickDownCallback([this](Row row, PointF, unsigned char) { OnRowSingleClickDown(row); });
    SetRowSingleClickUpCallback([this](Row row, PointF point, unsigned char) { OnRowSingleClickUp(row, point); });
    SetRowDoubleClickedCallback([this](Row row, PointF, unsigned char modKeys) { OnRowDoubleClick(row, modKeys); });
    SetRowContextMenuCallback([this](Row row, PointF point) { OnInvokeContextMenu(row, point); });
    SetRowSortingFunction([this](Row const& a, Row const& b) { return OnSortRowIsLessChanged(a, b); });
    SetSelectedRowsBeingDraggedCallback([this] { OnSelectedRowsBeingDragged(); });
    SetDropSupportCallback(
        [this](DropAction action, DropSupportData& data) { return OnSelectedRowsBeingDropped(action, data); });
    SetColumnResizedCallback([this](unsigned, float) { OneColumnRowUpdateHelper(); });
    SetColumnMovedCallback([this](unsigned, unsigned) { OneColumnRowUpdateHelper(); });
    SetRowDisclosureChangedCallback([this](Row row, bool open) { OnRowDisclosureChanged(row, open); });
    SetupTreeStructure();
}

PresetsUI::~PresetsUI() {
    DoLimitBySearchText({});
    if (auto const frontend = GetFrontendMain())
        ZKL::StationUtils::BroadcastMessage(frontend->GetStationID(), PresetsUIResetSearch{});
    if (auto* const manager = GetPresetsUIManager(); manager && manager->GetPresetsUITree() == this)
        manager->SetPresetsUITree(nullptr);
}

void PresetsUI::SetupTreeStructure() {
    Ptr<PresetsUIManager> const manager = GetPresetsUIManager();
    mUserPresetsFolder = manager->GetUserPresetsFolder();
    Rows rows;
    manager->GetMainFolderList(rows);
    SetTopLevelRows(rows);
    manager->SetPresetsUITree(this);
    SortTree();
}

void PresetsUI::TermTreeStructure() {
    DoResetSearch();
    if (auto* const manager = GetPresetsUIManager()) manager->SetPresetsUITree(nullptr);
}

void PresetsUI::DoLoadStateData(PropList& state) {
    mColumns.Load(state);
    for (Row const& row : GetDisplayedRows()) PresetItem(row).InsertViews();
}

void PresetsUI::OneColumnRowUpdateHelper() {
    for (Row const& row : GetDisplayedRows()) PresetItem(row).DoUpdateOneColumnRow();
}

void PresetsUI::DoThemeChanged() {
    for (Row const& row : GetTopLevelRows()) PresetItem(row).DoUpdateFillColor();
}

// The user's presets come first, however the tree is sorted.
void PresetsUI::LayoutRows() {
    Rows rows = GetTopLevelRows();
    if (mUserPresetsFolder && (rows.empty() || rows.front() != mUserPresetsFolder)) {
        std::erase(rows, Row(mUserPresetsFolder));
        rows.insert(rows.begin(), mUserPresetsFolder);
        SetTopLevelRows(rows);
    }
    UI_MultiColumnTree::LayoutRows();
    OneColumnRowUpdateHelper();
    mSaysThatNothingWasFound = HasFoundNothing();
    UI_SetAccessibleName(mSaysThatNothingWasFound ? qelcore::ZString(kNothingFound) : UTF16String());
}

void PresetsUI::UI_SizeChanged(RectF const& area) {
    UI_MultiColumnTree::UI_SizeChanged(area);
    OneColumnRowUpdateHelper();
}

// A line parts the user's presets from those of the system.
void PresetsUI::UI_Draw(qelui::sketchling::Sketchling* context) const {
    constexpr float kThick = 2;
    UI_MultiColumnTree::UI_Draw(context);
    if (mSaysThatNothingWasFound) {
        RectF free = GetRowsArea();
        float const top = ContentToTree({0, float(GetOpenedRows().size()) * GetRowHeight()}).y;
        free.height -= std::max(top - free.y, 0.f);
        free.y = std::max(top, free.y);
        UIUtils::DrawEmptyViewText(context, free, kNothingFound, 1, nullptr);
    }
    if (!mUserPresetsFolder) return;
    Row last = mUserPresetsFolder;
    for (Row next = last; next; last = next ? next : last) {
        next = nullptr;
        if (!last->IsOpen()) break;
        Rows const& children = last->GetChildRows();
        auto const shown =
            std::find_if(children.rbegin(), children.rend(), [](Row const& row) { return !row->IsHidden(); });
        if (shown != children.rend()) next = *shown;
    }
    RectF const rows = GetRowsArea();
    float const line = ContentToTree({0, float(GetOpenedRowIndex(last) + 1) * GetRowHeight()}).y - 1;
    if (line < rows.y || line > rows.y + rows.height) return;
    context->GetSurface()->FillRect({rows.x, line - kThick / 2, rows.width, kThick},
                                    qelui::ui::GetColor(qelui::ui::kDividerColor));
}

}  // namespace RWT::Frontend
