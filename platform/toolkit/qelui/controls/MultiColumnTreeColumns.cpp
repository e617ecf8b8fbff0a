/*
 * Keeps the tree's columns with their widths, order and names, and lets a header object edit them.
 * Changes to a column end in ColumnsChanged, which raises a version number and marks the layout
 * stale; a row places its cells anew only when its own number differs. The header keeps no columns
 * of its own: it reaches those of its tree through a plain pointer, null once another header has
 * taken its place.
 */
#include <QFontMetrics>
#include <algorithm>
#include <cmath>

#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/native/TreeWidget.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace qelui::controls {

float UI_MultiColumnTree::GetColumnWidth(unsigned position) const {
    if (position >= mColumns.size()) return 0;
    float const width = mColumns[position].width;
    // A single one fills the tree.
    return mColumns.size() == 1 ? std::max(width, GetRowsArea().width) : width;
}

void UI_MultiColumnTree::SetColumnWidth(unsigned position, float width) {
    // std::max would let a NaN through, and then the sums of widths would be NaN as well.
    if (position >= mColumns.size() || !std::isfinite(width)) return;
    Change const change(this);
    mColumns[position].width = std::max(width, mColumns[position].minimum);
    ColumnsChanged();
}

void UI_MultiColumnTree::ColumnsChanged() {
    ++mColumnsVersion;
    mLayoutStale = true;
    if (mWidget) mWidget->ReadTree();
}

void UI_MultiColumnTree::ColumnResizedByUser(unsigned position, float width) {
    Change const change(this);
    SetColumnWidth(position, width);
    // Laid out before the listener is told, so that it finds the cells at their new widths.
    LayoutRows();
    // Tells the width in force, not the one asked for: 20 with a minimum of 50 is told as 50.
    Tell(mColumnResized, position, GetColumnWidth(position));
}

void UI_MultiColumnTree::ColumnMovedByUser(unsigned from, unsigned to) {
    Change const change(this);
    // A copy, since erasing shifts the later columns into this place.
    Column const moved = mColumns[from];
    mColumns.erase(mColumns.begin() + from);
    // The target counts without the moved column: A B C from 0 to 2 becomes B C, then B C A. Both
    // positions must be below the number of columns.
    mColumns.insert(mColumns.begin() + to, moved);
    ColumnsChanged();
    LayoutRows();
    Tell(mColumnMoved, from, to);
}

// ---- the header

UI_MultiColumnTreeHeaderRow::UI_MultiColumnTreeHeaderRow(UI_MultiColumnTree& tree) : mTree(&tree) {
    // The former header loses its tree, so its destructor cannot clear the pointer set below.
    if (tree.mHeader) tree.mHeader->mTree = nullptr;
    tree.mHeader = this;
    Changed();
}

UI_MultiColumnTreeHeaderRow::~UI_MultiColumnTreeHeaderRow() {
    if (!mTree) return;
    mTree->mHeader = nullptr;
    // A tree that holds its header is half destroyed by now.
    if (!mTree->AddRefCountIfAlive()) return;
    Changed();
    mTree->ReleaseRefCount();
}

void UI_MultiColumnTreeHeaderRow::Changed() {
    if (!mTree) return;
    UI_MultiColumnTree::Change const change(mTree);
    mTree->ColumnsChanged();
}

unsigned UI_MultiColumnTreeHeaderRow::GetColumnAt(unsigned position) const {
    return mTree && position < mTree->mColumns.size() ? mTree->mColumns[position].id : 0;
}

unsigned UI_MultiColumnTreeHeaderRow::GetIndexOfColumn(unsigned id) const {
    if (!mTree) return 0;
    auto const& columns = mTree->mColumns;
    auto const found =
        std::find_if(columns.begin(), columns.end(), [id](auto const& column) { return column.id == id; });
    // An unknown id gives the number of columns, which callers compare with. Without a tree it is
    // 0, so they test the tree first.
    return unsigned(found - columns.begin());
}

void UI_MultiColumnTreeHeaderRow::SetColumnName(unsigned id, UTF16String const& name) {
    unsigned const position = GetIndexOfColumn(id);
    if (!mTree || position == mTree->mColumns.size()) return;
    mTree->mColumns[position].name = name;
    Changed();
}

void UI_MultiColumnTreeHeaderRow::SetColumnAllowedMinimumWidth(unsigned id, float minimum) {
    unsigned const position = GetIndexOfColumn(id);
    if (!mTree || position == mTree->mColumns.size()) return;
    mTree->mColumns[position].minimum = minimum;
    // Setting the present width again applies the new minimum: 40 with a minimum of 60 becomes 60.
    // It also announces the change.
    mTree->SetColumnWidth(position, mTree->mColumns[position].width);
}

void UI_MultiColumnTreeHeaderRow::SetAllowColumnMovingByUser(bool allow) {
    mMovable = allow;
    Changed();
}

void UI_MultiColumnTreeHeaderRow::SetAllowColumnResizingByUser(bool allow) {
    mResizable = allow;
    Changed();
}

void UI_MultiColumnTreeHeaderRow::ShowSortIndicator(bool show) {
    mShowsSortIndicator = show;
    Changed();
}

float UI_MultiColumnTreeHeaderRow::GetDesiredHeight() const {
    QFontMetrics const metrics(native::MakeFont(ui::GetFontName(0), ui::GetFontSize(0)));
    return float(metrics.height() + 4);
}

}  // namespace qelui::controls
