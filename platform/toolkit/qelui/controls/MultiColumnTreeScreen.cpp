/*
 * Decides which opened rows are on the screen, places their views in the native widget and draws
 * what surrounds the cells. LayoutRows sets the content size, carries out a pending scroll and
 * lets ShowRows exchange the rows that leave for those that come. Listeners run during that
 * exchange, and a stale layout afterwards ends it. Content coordinates start at the first opened
 * row and ignore scrolling, row views are placed relative to the viewport, and drawing adds the
 * offset of the rows area. mHosted holds the rows with a view in the widget, mDisplayed those
 * meant to be seen.
 */
#include <QPainter>
#include <algorithm>
#include <cmath>

#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/native/Style.h"
#include "platform/toolkit/native/TreeWidget.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"
#include "platform/toolkit/qelui/ui/Theme.h"

// What of the tree is on the screen, and where.
namespace qelui::controls {

using native::NodeWidget;

// ---- rows that come and go

void UI_MultiColumnTree::LayoutRows() {
    Change const change(this);
    // Cleared before any listener runs, so that finding it set later means the rows changed
    // meanwhile.
    mLayoutStale = false;
    // Leaves before mScrollTo is taken, so a wanted scroll waits until the widget is ready.
    if (!mWidget || !mWidget->IsReady()) return;
    mWidget->SetContentSize(QSize(int(std::ceil(GetContentWidth())), int(std::ceil(GetContentHeight()))));
    // Taking the row out makes the scroll happen once. If it is no longer among the opened rows,
    // the wish is dropped.
    if (Row const row = std::exchange(mScrollTo, nullptr); row && GetOpenedRowIndex(row) >= 0) {
        int const top = int(float(GetOpenedRowIndex(row)) * mRowHeight), bottom = top + int(mRowHeight);
        int const seen = mWidget->ScrollPosition().y(), height = int(GetRowsArea().height);
        // Scrolls no further than needed: a row from 500 to 520 in an area 300 high, seen from 0,
        // scrolls to 220 and stands at the bottom. For a row higher than the area, the smaller
        // value shows its top.
        if (mScrollToAsFirst || top < seen)
            mWidget->ScrollTo(top);
        else if (bottom > seen + height)
            mWidget->ScrollTo(std::min(top, bottom - height));
    }
    ShowRows();
    mWidget->viewport()->update();
}

// Callbacks run in between and may change everything. Then it stops, and the next layout goes on from here.
void UI_MultiColumnTree::ShowRows() {
    Rows const shown = RowsToShow();
    auto const isShown = [&](Row const& row) { return std::find(shown.begin(), shown.end(), row) != shown.end(); };
    Rows leaving, coming;
    for (Row const& row : mHosted) {
        // A row whose control is in use stays hosted though scrolled away, but only while it
        // belongs to this tree.
        if (!isShown(row) && !(row->mTree == this && NodeWidget::IsInUse(*row->mView))) leaving.push_back(row);
    }
    for (Row const& row : shown) {
        if (!row->mOnScreen) coming.push_back(row);
    }
    if (!leaving.empty() || !coming.empty()) {
        Tell(mVisibilityAboutToChange);
        if (mLayoutStale) return;
    }
    // Already names rows that are yet to be brought; IsRowVisible also asks for mOnScreen, so they
    // do not count too early.
    mDisplayed = shown;
    for (Row const& row : leaving) {
        TakeAway(*row);
        if (mLayoutStale) return;
    }
    // Rows that stay must follow the scrolling too. The coming ones are placed by Bring.
    for (Row const& row : mHosted) Place(*row);
    for (Row const& row : coming) {
        Bring(*row);
        if (mLayoutStale) return;
    }
}

Rows UI_MultiColumnTree::RowsToShow() const {
    float const top = float(mWidget->ScrollPosition().y()), height = GetRowsArea().height;
    if (height <= 0 || mOpened.Count() == 0) return {};
    unsigned const first = unsigned(top / mRowHeight);
    // Rows seen in part count at both ends: from 50, with a height of 100 and rows of 20, it goes
    // from 2 up to but not including 8.
    unsigned const end = std::min(unsigned(std::ceil((top + height) / mRowHeight)), mOpened.Count());
    Rows rows;
    for (unsigned place = first; place < end; ++place) rows.push_back(mOpened.At(place));
    return rows;
}

void UI_MultiColumnTree::Bring(UI_MultiColumnTreeRow& row) {
    if (!row.mView) row.mView = new ui::UI_SubView;
    // Also adds cells to a row that was shown before, when the tree has gained columns since.
    while (row.mCells.size() < mColumns.size()) {
        row.mCells.push_back(new ui::UI_SubView);
        row.mView->ChildPushBack(row.mCells.back());
    }
    // A view made earlier may have no parent, or one from another tree.
    if (row.mView->UI_GetParentNode() != this) NodeWidget::SetParent(*row.mView, this);
    // Placed before the listener is told, so that it finds cells with their sizes.
    Place(row);
    row.mOnScreen = true;
    mHosted.push_back(&row);
    Tell(mVisibilityChanged, Row(&row));
    // The listener may have taken the row off the screen or ended the widget, so both are asked
    // again.
    if (row.mOnScreen && mWidget) NodeWidget::SetHost(*row.mView, mWidget->viewport());
}

void UI_MultiColumnTree::TakeAway(UI_MultiColumnTreeRow& row) {
    // Keeps the row alive, as the list may hold the last reference to it.
    Row const held(&row);
    std::erase(mHosted, held);
    row.mOnScreen = false;
    // The tree takes the keyboard focus before the view that has it leaves the widget.
    if (row.mView->UI_HasKeyboardFocus()) UI_GainKeyboardFocus();
    Tell(mVisibilityChanged, held);
    // The listener may have caused a layout that brought the row back; its view must then stay.
    if (row.mOnScreen) return;
    NodeWidget::SetHost(*row.mView, nullptr);
    // A row still in the tree keeps its parent node for its return; a removed one is let go.
    if (!row.mTree) NodeWidget::SetParent(*row.mView, nullptr);
}

void UI_MultiColumnTree::Place(UI_MultiColumnTreeRow& row) {
    QPoint const scrolled = mWidget->ScrollPosition();
    unsigned const place = mOpened.PlaceOf(row);
    // One that is only kept because its control is in use, in a closed parent: out of sight.
    float const top = place == RowOrder::kNowhere ? -2 * mRowHeight : float(place) * mRowHeight - float(scrolled.y());
    float const width = std::max(GetContentWidth(), GetRowsArea().width);
    // The pixel left free at the bottom is for the line that DrawRow draws between rows.
    row.mView->UI_SetLocalRectF({float(-scrolled.x()), top, width, mRowHeight - 1});
    // Scrolling moves only the view of the row, and the cells go along. They need new places only
    // after ColumnsChanged.
    if (row.mCellsVersion == mColumnsVersion) return;
    row.mCellsVersion = mColumnsVersion;
    for (unsigned position = 0; position < mColumns.size(); ++position) {
        RectF cell = GetCellRectOf(row, position);
        // GetCellRectOf counts from the top of the content, but the cell lies inside the view of
        // its row.
        cell.y = 0;
        row.mCells[mColumns[position].id - 1]->UI_SetLocalRectF(cell);
    }
}

void UI_MultiColumnTree::WidgetGone() {
    mWidget = nullptr;
    for (Row const& row : std::exchange(mHosted, {})) {
        row->mOnScreen = false;
        NodeWidget::SetHost(*row->mView, nullptr);
    }
    mDisplayed.clear();
}

Rows UI_MultiColumnTree::GetDisplayedRows() const {
    Rows rows = mDisplayed;
    std::erase_if(rows, [this](Row const& row) { return !IsRowVisible(row); });
    return rows;
}

bool UI_MultiColumnTree::IsRowVisible(Row row) const {
    // A row kept for its control in use is on the screen but not in mDisplayed, so it is not
    // visible here.
    return Holds(row) && row->mOnScreen && std::find(mDisplayed.begin(), mDisplayed.end(), row) != mDisplayed.end();
}

unsigned UI_MultiColumnTree::GetFirstVisibleOpenedRowIndex() const {
    Rows const rows = GetDisplayedRows();
    // 0 stands for the first row as well as for no displayed row at all.
    return rows.empty() ? 0 : unsigned(std::max(GetOpenedRowIndex(rows.front()), 0));
}

unsigned UI_MultiColumnTree::GetLastVisibleOpenedRowIndex() const {
    Rows const rows = GetDisplayedRows();
    return rows.empty() ? 0 : unsigned(std::max(GetOpenedRowIndex(rows.back()), 0));
}

void UI_MultiColumnTree::ScrollRowIntoView(Row row, bool asFirst) {
    // Only notes the wish. LayoutRows scrolls once the content has its new size, since rows opened
    // in the same change may move the target.
    if (GetOpenedRowIndex(row) < 0) return;
    Change const change(this);
    mScrollTo = row;
    mScrollToAsFirst = asFirst;
    mLayoutStale = true;
}

void UI_MultiColumnTree::UI_SizeChanged(RectF const&) {
    Change const change(this);
    mLayoutStale = true;
}

// ---- places

void UI_MultiColumnTree::SetRowHeight(float height) {
    // Written this way round, the test refuses NaN too. Heights below 1 are kept out because
    // positions are divided by the height.
    if (height == mRowHeight || !(height >= 1)) return;
    Change const change(this);
    mRowHeight = height;
    // Cells have the row height in their rectangles, and Place would skip them without a new
    // version.
    ColumnsChanged();
}

void UI_MultiColumnTree::SetCoveredFoot(float height) {
    if (height == mCoveredFoot) return;
    Change const change(this);
    mCoveredFoot = height;
    ColumnsChanged();
}

void UI_MultiColumnTree::SetDefaultHierarchyIndent(float indent) {
    if (indent == mIndent) return;
    Change const change(this);
    mIndent = indent;
    ColumnsChanged();
}

float UI_MultiColumnTree::GetContentWidth() const {
    float width = 0;
    for (unsigned position = 0; position < mColumns.size(); ++position) width += GetColumnWidth(position);
    return width;
}

// A free row at the end takes presses and drops behind the last one.
float UI_MultiColumnTree::GetContentHeight() const { return float(mOpened.Count() + 1) * mRowHeight; }

// Gives content coordinates, and an empty rectangle for a row that is not among the opened ones.
RectF UI_MultiColumnTree::GetCellRectOf(UI_MultiColumnTreeRow const& row, unsigned position) const {
    unsigned const place = mOpened.PlaceOf(row);
    if (place == RowOrder::kNowhere || position >= mColumns.size()) return {};
    float left = 0;
    // The stored widths suffice here: only a single column is stretched, and that has none after
    // it.
    for (unsigned before = 0; before < position; ++before) left += mColumns[before].width;
    float width = GetColumnWidth(position);
    // The first column gives up the space for indent and triangle: at level 2 with an indent of
    // 16, the cell begins at 48, and a column of 200 leaves it 152.
    if (position == 0) {
        RectF const triangle = GetTriangleRectOf(row);
        left = triangle.x + triangle.width;
        width = std::max(width - left, 0.f);
    }
    return {left, float(place) * mRowHeight, width, mRowHeight - 1};
}

// The place in front of the first column, with a triangle or without.
RectF UI_MultiColumnTree::GetTriangleRectOf(UI_MultiColumnTreeRow const& row) const {
    int level = 0;
    // The root row is not counted, so rows at the top have level 0.
    for (auto const* above = row.mParent; above && above != mRoot; above = above->mParent) ++level;
    return {float(level) * mIndent, float(mOpened.PlaceOf(row)) * mRowHeight, mIndent, mRowHeight - 1};
}

bool UI_MultiColumnTree::HasTriangle(UI_MultiColumnTreeRow const& row) const {
    Rows const& children = row.GetChildRows();
    // Hidden children do not count: a row with no others shows a triangle only when
    // mCanHaveChildren is set.
    return row.mCanHaveChildren || std::any_of(children.begin(), children.end(), [](auto& c) { return !c->mHidden; });
}

RectF UI_MultiColumnTree::GetRowsArea() const {
    if (mWidget) return native::FromQt(QRectF(mWidget->RowsArea()));
    // Without a widget the header is taken to be as high as one row.
    float const header = mHeader ? mRowHeight : 0;
    RectF const own = UI_GetLocalRectF();
    return {0, header, own.width, std::max(own.height - header, 0.f)};
}

PointF UI_MultiColumnTree::ContentToTree(PointF point) const {
    QPoint const scrolled = mWidget ? mWidget->ScrollPosition() : QPoint();
    // With 100 scrolled away and a header of 20, content at 130 lies at 50 in the tree.
    return {point.x - float(scrolled.x()), point.y - float(scrolled.y()) + GetRowsArea().y};
}

int UI_MultiColumnTree::GetRowNumberAtPoint(PointF treePoint, Row& row, bool& lowerHalf) const {
    // Over the header of a scrolled tree, the sum below would find a row that is hidden behind it.
    if (treePoint.y < GetRowsArea().y) return -1;
    // ContentToTree of the origin is the whole offset, so subtracting it leads back to content
    // coordinates.
    float const y = treePoint.y - ContentToTree({}).y;
    // Rounds down, as a plain cast would turn -0.5 into row 0.
    int const index = int(std::floor(y / mRowHeight));
    if (index < 0 || index >= int(mOpened.Count())) return -1;
    row = mOpened.At(unsigned(index));
    // The exact middle belongs to the lower half: with rows of 20, y = 50 is in row 2 and gives
    // true.
    lowerHalf = y >= (float(index) + 0.5f) * mRowHeight;
    return index;
}

// Takes content coordinates, unlike GetRowNumberAtPoint. With a hit area listener only its areas
// count, and they start from the cell rectangles, which leave out the triangle.
Row UI_MultiColumnTree::RowAt(PointF point) const {
    int const index = int(std::floor(point.y / mRowHeight));
    if (index < 0 || index >= int(mOpened.Count())) return nullptr;
    Row const row = mOpened.At(unsigned(index));
    if (!mHitArea) return row;
    for (unsigned position = 0; position < mColumns.size(); ++position) {
        RectF area = GetCellRectOf(*row, position);
        Tell(mHitArea, row, position, area);
        if (area.Contains(point)) return row;
    }
    return nullptr;
}

// ---- drawing

bool UI_MultiColumnTree::IsInSelectedRow(ui::UI_Node const& node) {
    // Climbs to the node directly below the nearest tree, which is a row's view if the node lies
    // in a row. With trees inside trees, the inner one decides.
    for (ui::UI_Node const* view = &node; view; view = view->UI_GetParentNode()) {
        auto const* const tree = dynamic_cast<UI_MultiColumnTree const*>(view->UI_GetParentNode());
        if (!tree) continue;
        return std::ranges::any_of(tree->mDisplayed,
                                   [&](Row const& row) { return row->mView == view && tree->IsRowSelected(row); });
    }
    return false;
}

static void DrawFocusFrame(QPainter& painter, RectF const& rect) {
    painter.setPen(native::ThemeColor(ui::kFocusColor));
    painter.setBrush(Qt::NoBrush);
    // Qt draws a thin outline one pixel beyond the right and bottom of the rectangle, so both are
    // drawn in.
    painter.drawRect(native::ToQt(rect).adjusted(0, 0, -1, -1));
}

void UI_MultiColumnTree::UI_Draw(sketchling::Sketchling* sketchling) const {
    if (!mWidget) return;
    sketchling::SurfaceInterface& surface = *sketchling->GetSurface();
    RectF const area = GetRowsArea();
    sketchling::SaveAndRestoreStateStack const state(&surface);
    surface.ClipRect(area);
    surface.FillRect(area, ui::GetColor(ui::kContentColor));
    RectF const painted = native::FromQt(QRectF(mWidget->PaintedArea()));
    for (Row const& row : GetDisplayedRows()) {
        float const top = row->mView->UI_GetLocalRectF(true).y;
        // Rows that do not touch the part being painted are skipped.
        if (top < painted.y + painted.height && top + mRowHeight > painted.y) DrawRow(sketchling, row);
    }
    QPainter* const painter = native::GetPainter(sketchling);
    // Without a current row to carry the focus frame, it goes around the whole area.
    if (painter && !mCurrent && mWidget->ShowsFocus()) DrawFocusFrame(*painter, area);
    if (mShowsDragFeedback && mDragAccepted) DrawDragFeedback(surface);
}

void UI_MultiColumnTree::DrawRow(sketchling::Sketchling* sketchling, Row const& row) const {
    sketchling::SurfaceInterface& surface = *sketchling->GetSurface();
    RectF const area = GetRowsArea(), place = row->mView->UI_GetLocalRectF(true);
    RectF const whole{area.x, area.y + place.y, area.width, mRowHeight - 1};
    if (row->mBackground.a > 0) surface.FillRect(whole, row->mBackground);
    // Drawn over the row's own colour and under the cells, so the selection shows on coloured rows
    // and text stays on top.
    if (IsRowSelected(row)) surface.FillRect(whole, ui::GetColor(ui::kSelectionColor));
    surface.FillRect({whole.x, whole.y + whole.height, whole.width, 1}, ui::GetColor(ui::kWindowColor));

    QPainter* const painter = native::GetPainter(sketchling);
    if (painter && row == mCurrent && (mShowsCurrent || mWidget->ShowsFocus())) DrawFocusFrame(*painter, whole);
    if (painter && HasTriangle(*row)) {
        RectF triangle = GetTriangleRectOf(*row);
        PointF const corner = ContentToTree({triangle.x, triangle.y});
        triangle = {corner.x, corner.y, triangle.width, triangle.height};
        native::DrawArrow(*painter, native::ToQt(triangle), row->IsOpen() ? Qt::DownArrow : Qt::RightArrow,
                          native::ThemeColor(ui::kTextColor));
    }
    {
        sketchling::SaveAndRestoreStateStack const state(&surface);
        // Row views have viewport coordinates, so the origin moves to the rows area. The block
        // ends before the cell listeners run, because they get tree coordinates.
        surface.ConcatMatrix({{{1, 0, 0}, {0, 1, 0}, {area.x, area.y, 1}}});
        NodeWidget::Draw(*row->mView, sketchling);
    }
    for (unsigned position = 0; mDrawCell && position < mColumns.size(); ++position) {
        RectF cell = GetCellRectOf(*row, position);
        PointF const corner = ContentToTree({cell.x, cell.y});
        // Saved for each cell, so that what one listener call sets on the surface does not reach
        // the next cell.
        sketchling::SaveAndRestoreStateStack const state(&surface);
        Tell(mDrawCell, sketchling, row, position, RectF{corner.x, corner.y, cell.width, cell.height});
    }
}

// A frame around the row, which may be selected as well, or a line between two.
void UI_MultiColumnTree::DrawDragFeedback(sketchling::SurfaceInterface& surface) const {
    constexpr float kThick = 2;
    RectF const area = GetRowsArea();
    sketchling::ColorRGBA const color = ui::GetColor(ui::kDragColor);
    if (int const index = GetOpenedRowIndex(mDragOverRow); index >= 0) {
        float const top = ContentToTree({0, float(index) * mRowHeight}).y, height = mRowHeight - 1;
        surface.FillRect({area.x, top, area.width, kThick}, color);
        surface.FillRect({area.x, top + height - kThick, area.width, kThick}, color);
        surface.FillRect({area.x, top, kThick, height}, color);
        surface.FillRect({area.x + area.width - kThick, top, kThick, height}, color);
        return;
    }
    if (mDragBetween < -1 || mDragBetween >= int(mOpened.Count())) return;
    // The line goes below row mDragBetween, and -1 means above the first: with rows of 20, 2 gives
    // 60 in the content.
    float const line = ContentToTree({0, float(mDragBetween + 1) * mRowHeight}).y;
    // The line lies half on each side of the border. At the very top it is pushed down, to stay
    // within the rows area.
    surface.FillRect({area.x, std::max(line - 1, area.y), area.width, kThick}, color);
}

}  // namespace qelui::controls
