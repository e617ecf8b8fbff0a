/*
 * Keeps rows as a hierarchy that works with or without a tree control. A parent holds its children
 * in order, while a child has only a plain pointer back, so both sides must change together.
 * Without a tree a row just stores its state; within one, it passes opening, hiding, insertion and
 * removal on to the tree.
 */
#include "platform/toolkit/qelui/controls/MultiColumnTreeRow.h"

#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/TreeAccess.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"

namespace qelui::controls {

UI_MultiColumnTreeRow::UI_MultiColumnTreeRow() { mPlaces.fill(RowOrder::kNowhere); }

UI_MultiColumnTreeRow::~UI_MultiColumnTreeRow() {
    // Children may outlive this row, and their plain pointers would dangle.
    for (Row const& child : GetChildRows()) child->mParent = nullptr;
}

Row UI_MultiColumnTreeRow::GetParentRow() const {
    if (!mParent) return mFormerParent;
    return mTree && mTree->mRoot == mParent ? nullptr : mParent;
}

void UI_MultiColumnTreeRow::SetParentRow(Row parent) {
    if (!mParent) mFormerParent = std::move(parent);
}

Row UI_MultiColumnTreeRow::GetChildRow(unsigned index) const {
    return index < CountChildRows() ? mChildren.At(index) : nullptr;
}

int UI_MultiColumnTreeRow::AppendChildRow(Row child) {
    // Without children the subtraction wraps to the largest unsigned, GetChildRow gives null, and
    // null means first.
    return InsertChildRow(std::move(child), GetChildRow(CountChildRows() - 1));
}

int UI_MultiColumnTreeRow::InsertChildRow(Row child, Row after) {
    // A row put below itself would close the parent chain into a ring, and IsIn would never end.
    if (!child || IsIn(*child)) return -1;
    // Going on would remove the child first; as its own predecessor it would then have no parent
    // and end up last.
    if (child == after && child->mParent == this) return int(mChildren.PlaceOf(*child));
    native::Hold const hold(*this);
    UI_MultiColumnTree::Change const change(mTree);
    if (child->mParent) child->mParent->RemoveChildRow(child);

    unsigned place = 0;
    // Counted after the removal above: to move A behind C in A B C, C is at 1 in B C, so A goes to
    // 2.
    if (after) place = after->mParent == this ? mChildren.PlaceOf(*after) + 1 : CountChildRows();
    child->mFormerParent = nullptr;
    child->mParent = this;
    mChildren.Insert(place, {child});
    if (mTree) mTree->RowCame(*child);
    return int(place);
}

bool UI_MultiColumnTreeRow::RemoveChildRow(Row child) {
    if (!child || child->mParent != this) return false;
    UI_MultiColumnTree::Change const change(mTree);
    // The tree hears of it while the row still has its parent and place; in InsertChildRow it
    // hears after both are set.
    if (mTree) mTree->RowGoes(*child);
    mChildren.Remove(mChildren.PlaceOf(*child));
    child->mParent = nullptr;
    return true;
}

void UI_MultiColumnTreeRow::RemoveAllChildRows() {
    UI_MultiColumnTree::Change const change(mTree);
    while (CountChildRows() > 0) RemoveChildRow(mChildren.At(CountChildRows() - 1));
}

void UI_MultiColumnTreeRow::SetOpen(bool open) {
    if (open == mOpen) return;
    // The tree does the whole change here; the flag below is set only for a row without one.
    if (mTree) return mTree->SetRowOpen(*this, open);
    mOpen = open;
}

void UI_MultiColumnTreeRow::SetCanHaveChildren(bool can) {
    mCanHaveChildren = can;
    if (mTree) mTree->UI_Invalidate();
}

void UI_MultiColumnTreeRow::SetHidden(bool hidden) {
    if (hidden == mHidden) return;
    if (mTree) return mTree->SetRowHidden(*this, hidden);
    mHidden = hidden;
}

void UI_MultiColumnTreeRow::SetSelectable(bool selectable) {
    mSelectable = selectable;
    if (!selectable && mTree) mTree->DeselectRow(this);
}

void UI_MultiColumnTreeRow::SetBackgroundColor(sketchling::ColorRGBA color) {
    mBackground = color;
    if (mTree) mTree->UI_Invalidate();
}

UTF16String UI_MultiColumnTreeRow::GetAccessibleName() const {
    QString text;
    // Ends at the first text, or at the first position without a cell view.
    for (unsigned position = 0; text.isEmpty() && GetCellView(position); ++position) {
        text = native::TreeAccess::TextIn(*this, position);
    }
    return native::FromQt(text);
}

Ptr<ui::UI_SubView> UI_MultiColumnTreeRow::GetCellView(unsigned position) const {
    if (!mTree || mCells.empty() || position >= mTree->GetNumberOfColumns()) return nullptr;
    // Ids start at 1: the column with id 3 uses the cell at index 2, wherever it stands.
    return mCells[mTree->mColumns[position].id - 1];
}

RectF UI_MultiColumnTreeRow::GetCellRect(unsigned position) const {
    return mTree ? mTree->GetCellRectOf(*this, position) : RectF{};
}

bool UI_MultiColumnTreeRow::IsIn(UI_MultiColumnTreeRow const& above) const {
    for (auto const* row = this; row; row = row->mParent) {
        if (row == &above) return true;
    }
    return false;
}

}  // namespace qelui::controls
