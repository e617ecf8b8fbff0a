#include <cmath>

#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/TreeWidget.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"

// What the user does to the tree.
namespace qelui::controls {

void UI_MultiColumnTree::MakeWidget(native::NodeWidget& link) {
    mWidget = link.Take(new native::TreeWidget(*this));
    mWidget->ReadTree();
}

SizeF UI_MultiColumnTree::MeasureContent() const {
    return {GetContentWidth(), GetContentHeight() + (mHeader ? mRowHeight : 0)};
}

bool UI_MultiColumnTree::IsNameTyped() const { return mWidget && mWidget->IsTyping(); }

void UI_MultiColumnTree::FindTyped(UTF16String const& letter) {
    Change const change(this);
    if (mWidget) mWidget->FindTyped(native::ToQt(letter));
}

void UI_MultiColumnTree::ToggleByUser(Row row) {
    Change const change(this);
    bool const open = !row->IsOpen();
    SetRowOpen(*row, open);
    if (!open) SelectOnlyOpenedRows();
    Tell(mDisclosureChanged, row, open);
}

// ---- drag and drop

void UI_MultiColumnTree::SetDropSupportCallback(std::function<bool(DropAction, DropSupportData&)> callback) {
    mDropSupport = std::move(callback);
    if (mWidget) mWidget->ReadTree();
}

void UI_MultiColumnTree::ShowDragFeedback(bool show) {
    mShowsDragFeedback = show;
    UI_Invalidate();
}

void UI_MultiColumnTree::SetDragOverRow(Row row) {
    mDragOverRow = std::move(row);
    UI_Invalidate();
}

void UI_MultiColumnTree::SetDragBetweenIndex(int index) {
    mDragBetween = index;
    UI_Invalidate();
}

// The upper and the lower quarter of a row count as between rows, and so does the space up to half a row below the
// last.
void UI_MultiColumnTree::FindDropPlace(PointF point) {
    mDragOverRow = nullptr;
    mDragBetween = -2;
    if (point.y < GetRowsArea().y || mOpened.Count() == 0) return;
    float const rows = (point.y - ContentToTree({}).y) / mRowHeight;
    int const index = int(std::floor(rows)), count = int(mOpened.Count());
    float const within = rows - float(index);
    if (index >= count) {
        if (rows <= float(count) + 0.5f) mDragBetween = count - 1;
    } else if (within < 0.25f) {
        mDragBetween = index - 1;
    } else if (within >= 0.75f) {
        mDragBetween = index;
    } else {
        mDragOverRow = GetOpenedRow(unsigned(index));
    }
}

bool UI_MultiColumnTree::HandleDrag(DropAction action, PointF point, datatransfer::OS_ReceiveData& data, int& effect) {
    if (action == left) {
        mDragOverRow = nullptr;
        mDragBetween = -2;
    } else {
        FindDropPlace(point);
    }
    DropSupportData answer{point, &data, mDragOverRow, mDragBetween, datatransfer::kNoDrop, false};
    bool handled = false;
    auto const dropSupport = mDropSupport;
    qelcore::debug::RunGuarded("drag", [&] { handled = dropSupport && dropSupport(action, answer); });
    effect = answer.effect;
    mDragAccepted = handled && answer.accept && effect != datatransfer::kNoDrop;
    if (action == left || action == drop) {
        mShowsDragFeedback = false;
        mDragOverRow = nullptr;
    }
    UI_Invalidate();
    return mDragAccepted;
}

}  // namespace qelui::controls
