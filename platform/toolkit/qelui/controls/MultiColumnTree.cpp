#include "platform/toolkit/qelui/controls/MultiColumnTree.h"

#include <algorithm>
#include <unordered_set>

#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/TreeWidget.h"

namespace qelui::controls {

namespace {

// std::sort and std::stable_sort leave their range when the order is a false one. `spare` is as long as `rows`.
template <class Before> void MergeSort(Row* rows, Row* spare, size_t count, Before const& before) {
    if (count < 2) return;
    size_t const middle = count / 2;
    MergeSort(rows, spare, middle, before);
    MergeSort(rows + middle, spare + middle, count - middle, before);
    // In order already, as most rows are when one has been added.
    if (!before(rows[middle], rows[middle - 1])) return;
    size_t left = 0, right = middle;
    for (size_t to = 0; to < count; ++to) {
        bool const takeRight = left == middle || (right < count && before(rows[right], rows[left]));
        spare[to] = std::move(rows[takeRight ? right++ : left++]);
    }
    std::move(spare, spare + count, rows);
}

void CollectOpened(Row const& row, Rows& opened) {
    if (row->IsHidden()) return;
    opened.push_back(row);
    if (!row->IsOpen()) return;
    for (Row const& child : row->GetChildRows()) CollectOpened(child, opened);
}

}  // namespace

// ---- changes

UI_MultiColumnTree::Change::Change(UI_MultiColumnTree* tree) : mTree(tree) {
    if (!mTree) return;
    ++mTree->mChanges;
    mHeld = mTree->AddRefCountIfAlive();
}

UI_MultiColumnTree::Change::~Change() {
    if (!mTree) return;
    // A tree that is being made or destroyed has nothing to show, and a derived class is not whole.
    if (mHeld && mTree->mChanges == 1) mTree->Settle();
    --mTree->mChanges;
    if (mHeld) mTree->ReleaseRefCount();
}

void UI_MultiColumnTree::Settle() {
    // Callbacks that answer each change with another one would keep us here for ever. They go on after other events.
    constexpr int kEnough = 50;
    for (int turn = 0; turn < kEnough && (mLayoutStale || mSelectionStale); ++turn) {
        if (mLayoutStale) {
            mLayoutStale = false;
            qelcore::debug::RunGuarded("tree layout", [this] { LayoutRows(); });
            continue;
        }
        mSelectionStale = false;
        if (mSelectionChanged) Tell(mSelectionChanged, Rows(GetSelectedRows()));
    }
    if ((mLayoutStale || mSelectionStale) && mWidget) mWidget->SettleLater();
    if (mWidget) mWidget->TellScreenReader();
}

UI_MultiColumnTree::UI_MultiColumnTree(unsigned columns, float rowHeight)
    : mRoot(new UI_MultiColumnTreeRow), mRowHeight(rowHeight) {
    mRoot->mOpen = true;
    mRoot->mTree = this;
    for (unsigned id = 1; id <= columns; ++id) mColumns.push_back({id, 100, 15, {}});
    SetWantsKeyboardFocus(true);
}

UI_MultiColumnTree::~UI_MultiColumnTree() {
    ++mChanges;  // no callbacks any more: their owner has gone already
    if (mWidget) mWidget->Detach();
    WidgetGone();
    if (mHeader) mHeader->mTree = nullptr;
    mOpened.Replace({});
    mSelected.Replace({});
    for (Row const& row : Rows(GetTopLevelRows())) {
        Abandon(*row);
        row->mParent = nullptr;
    }
    mRoot->mChildren.Replace({});
    mRoot->mTree = nullptr;
}

// ---- rows

void UI_MultiColumnTree::InsertRow(Row row, Row parent, Row after) {
    if (parent && !Holds(parent)) return;
    (parent ? parent : mRoot)->InsertChildRow(std::move(row), std::move(after));
}

Row UI_MultiColumnTree::CreateAndAppendRow(Row parent) {
    if (parent && !Holds(parent)) return nullptr;
    Row const row = new UI_MultiColumnTreeRow;
    (parent ? parent : mRoot)->AppendChildRow(row);
    return row;
}

void UI_MultiColumnTree::RemoveRow(Row row) {
    if (Holds(row)) row->mParent->RemoveChildRow(row);
}

void UI_MultiColumnTree::SetChildRows(Row parent, Rows rows) {
    if (parent && !Holds(parent)) return;
    UI_MultiColumnTreeRow& above = parent ? *parent : *mRoot;
    std::unordered_set<UI_MultiColumnTreeRow const*> wanted;
    std::erase_if(rows, [&](Row const& row) { return !row || above.IsIn(*row) || !wanted.insert(row.get()).second; });
    if (rows == above.GetChildRows()) return;
    Change const change(this);
    for (Row const& row : Rows(above.GetChildRows())) {
        if (!wanted.contains(row.get())) above.RemoveChildRow(row);
    }
    // In another list the keyboard begins anew.
    if (GetTopLevelRows().empty()) mPlaceOfRemoved = RowOrder::kNowhere;
    for (Row const& row : rows) {
        if (row->mParent != &above) above.AppendChildRow(row);
    }
    above.mChildren.Replace(std::move(rows));
    CountOpenedAnew();
}

Row UI_MultiColumnTree::GetOpenedRow(unsigned index) const {
    return index < mOpened.Count() ? mOpened.At(index) : nullptr;
}

int UI_MultiColumnTree::GetOpenedRowIndex(Row row) const { return Holds(row) ? int(mOpened.PlaceOf(*row)) : -1; }

void UI_MultiColumnTree::OpenRow(Row row) {
    if (Holds(row)) row->Open();
}

void UI_MultiColumnTree::CloseRow(Row row) {
    if (Holds(row)) row->Close();
}

bool UI_MultiColumnTree::IsRowOpen(Row row) const { return Holds(row) && row->IsOpen(); }

void UI_MultiColumnTree::RowCame(UI_MultiColumnTreeRow& row) {
    Adopt(row);
    if (!ShowsChildrenOf(*row.mParent)) return UI_Invalidate();  // it may have got its triangle
    AddOpened(row);
}

void UI_MultiColumnTree::RowGoes(UI_MultiColumnTreeRow& row) {
    DeselectWithin(row);
    // The keyboard goes on where the row was. Nothing here keeps it alive.
    if (mCurrent && mCurrent->IsIn(row)) mPlaceOfRemoved = mOpened.PlaceOf(row);
    for (Row* const kept : {&mCurrent, &mAnchor, &mDragOverRow, &mScrollTo}) {
        if (*kept && (*kept)->IsIn(row)) kept->reset();
    }
    RemoveOpened(row);
    Abandon(row);
    UI_Invalidate();
}

void UI_MultiColumnTree::Adopt(UI_MultiColumnTreeRow& row) {
    row.mTree = this;
    row.mCellsVersion = 0;
    ++mRowCount;
    for (Row const& child : row.GetChildRows()) Adopt(*child);
}

void UI_MultiColumnTree::Abandon(UI_MultiColumnTreeRow& row) {
    row.mTree = nullptr;
    --mRowCount;
    if (row.mView && !row.mOnScreen) native::NodeWidget::SetParent(*row.mView, nullptr);
    for (Row const& child : row.GetChildRows()) Abandon(*child);
}

void UI_MultiColumnTree::SetRowOpen(UI_MultiColumnTreeRow& row, bool open) {
    Change const change(this);
    bool const shown = mOpened.PlaceOf(row) != RowOrder::kNowhere;
    if (shown) RemoveOpened(row);
    row.mOpen = open;
    if (shown) AddOpened(row);
    Tell(mOpenStateChanged, Row(&row), open);
}

void UI_MultiColumnTree::SetRowHidden(UI_MultiColumnTreeRow& row, bool hidden) {
    Change const change(this);
    if (hidden) {
        DeselectWithin(row);
        RemoveOpened(row);
    }
    row.mHidden = hidden;
    if (!hidden && ShowsChildrenOf(*row.mParent)) AddOpened(row);
    UI_Invalidate();
}

// ---- the opened rows

bool UI_MultiColumnTree::ShowsChildrenOf(UI_MultiColumnTreeRow const& row) const {
    return &row == mRoot || (row.mOpen && mOpened.PlaceOf(row) != RowOrder::kNowhere);
}

unsigned UI_MultiColumnTree::OpenedEndOf(UI_MultiColumnTreeRow const& row) const {
    auto const* last = &row;
    for (bool deeper = true; deeper;) {
        deeper = false;
        for (unsigned i = last->mOpen ? last->CountChildRows() : 0; i-- > 0 && !deeper;) {
            auto const* const child = last->mChildren.At(i).get();
            if (child->mHidden) continue;
            last = child;
            deeper = true;
        }
    }
    return mOpened.PlaceOf(*last) + 1;
}

unsigned UI_MultiColumnTree::OpenedPlaceFor(UI_MultiColumnTreeRow const& row) const {
    RowOrder const& siblings = row.mParent->mChildren;
    for (unsigned i = siblings.PlaceOf(row); i-- > 0;) {
        if (!siblings.At(i)->mHidden) return OpenedEndOf(*siblings.At(i));
    }
    return row.mParent == mRoot ? 0 : mOpened.PlaceOf(*row.mParent) + 1;
}

void UI_MultiColumnTree::AddOpened(UI_MultiColumnTreeRow& row) {
    if (row.mHidden) return;
    mLayoutStale = true;
    unsigned const place = OpenedPlaceFor(row);
    if (!row.mOpen || row.GetChildRows().empty()) return mOpened.Insert(place, {Row(&row)});
    Rows opened;
    CollectOpened(&row, opened);
    mOpened.Insert(place, opened);
}

void UI_MultiColumnTree::RemoveOpened(UI_MultiColumnTreeRow const& row) {
    unsigned const place = mOpened.PlaceOf(row);
    if (place == RowOrder::kNowhere) return;
    mLayoutStale = true;
    mOpened.Remove(place, OpenedEndOf(row) - place);
}

void UI_MultiColumnTree::CountOpenedAnew() {
    mLayoutStale = true;
    Rows opened;
    opened.reserve(mOpened.Count());
    for (Row const& row : GetTopLevelRows()) CollectOpened(row, opened);
    mOpened.Replace(std::move(opened));
}

// ---- selection

void UI_MultiColumnTree::SetSupportMultipleSelections(bool several) {
    mSeveral = several;
    if (!several && mSelected.Count() > 1) SelectRow(GetSelectedRows().back(), true);
}

void UI_MultiColumnTree::SelectRow(Row row, bool clearOthers) {
    if (!Holds(row) || !row->mSelectable || row->mHidden) return;
    if (clearOthers || !mSeveral) return SelectRows({row});
    Change const change(this);
    SetCurrent(row);
    if (IsRowSelected(row)) return;
    mSelected.Insert(mSelected.Count(), {row});
    mSelectionStale = true;
    UI_Invalidate();
}

void UI_MultiColumnTree::SelectRows(Rows const& rows) {
    Rows wanted;
    std::unordered_set<UI_MultiColumnTreeRow const*> seen;
    for (Row const& row : rows) {
        if (Holds(row) && row->mSelectable && !row->mHidden && seen.insert(row.get()).second) wanted.push_back(row);
    }
    if (!mSeveral && wanted.size() > 1) wanted.erase(wanted.begin(), wanted.end() - 1);
    Change const change(this);
    if (!wanted.empty()) SetCurrent(wanted.back());
    if (wanted == GetSelectedRows()) return;
    mSelected.Replace(std::move(wanted));
    mSelectionStale = true;
    UI_Invalidate();
}

void UI_MultiColumnTree::DeselectRow(Row row) {
    if (!IsRowSelected(row)) return;
    Change const change(this);
    mSelected.Remove(mSelected.PlaceOf(*row));
    mSelectionStale = true;
    UI_Invalidate();
}

void UI_MultiColumnTree::DeselectWithin(UI_MultiColumnTreeRow const& row) {
    if (mSelected.Count() == 0) return;
    if (unsigned const place = mSelected.PlaceOf(row); place != RowOrder::kNowhere) {
        mSelected.Remove(place);
        mSelectionStale = true;
    }
    for (Row const& child : row.GetChildRows()) DeselectWithin(*child);
}

void UI_MultiColumnTree::SelectAllRows() {
    if (!mSeveral) return;
    // The last one is the keyboard's, and others scroll to it. So it is one that the user sees.
    Rows rows = GetOpenedRows();
    Rows const seen = GetDisplayedRows();
    Row const last = IsRowVisible(mCurrent) ? mCurrent : seen.empty() ? nullptr : seen[seen.size() / 2];
    if (auto const place = std::ranges::find(rows, last); place != rows.end())
        std::rotate(place, place + 1, rows.end());
    SelectRows(rows);
}

void UI_MultiColumnTree::DeselectAllRows() { SelectRows({}); }

void UI_MultiColumnTree::SelectOnlyOpenedRows() {
    Rows rows, closed;
    for (Row const& row : GetSelectedRows()) {
        Row seen = row;
        while (seen && GetOpenedRowIndex(seen) < 0) seen = seen->GetParentRow();
        (seen == row ? rows : closed).push_back(seen);
    }
    if (closed.empty()) return;
    rows.insert(rows.end(), closed.begin(), closed.end());
    SelectRows(rows);
}

bool UI_MultiColumnTree::IsRowSelected(Row row) const {
    return Holds(row) && mSelected.PlaceOf(*row) != RowOrder::kNowhere;
}

Rows UI_MultiColumnTree::GetSelectedRowsSortByRowIndex() const {
    Rows sorted;
    sorted.reserve(mSelected.Count());
    auto const visit = [&](auto const& self, UI_MultiColumnTreeRow const& parent) -> void {
        for (Row const& row : parent.GetChildRows()) {
            if (sorted.size() == mSelected.Count()) return;
            if (row->mPlaces[RowOrder::kSelected] != RowOrder::kNowhere) sorted.push_back(row);
            self(self, *row);
        }
    };
    visit(visit, *mRoot);
    return sorted;
}

void UI_MultiColumnTree::SetCurrent(Row row) {
    mCurrent = mAnchor = std::move(row);
    mShowsCurrent = false;
}

int UI_MultiColumnTree::GetCurrentPlace() const {
    if (mOpened.Count() == 0) return -1;
    // In a closed row: that one.
    for (auto const* row = mCurrent.get(); row && row != mRoot; row = row->mParent) {
        if (unsigned const place = mOpened.PlaceOf(*row); place != RowOrder::kNowhere) return int(place);
    }
    return mPlaceOfRemoved == RowOrder::kNowhere ? -1 : int(std::min(mPlaceOfRemoved, mOpened.Count() - 1));
}

void UI_MultiColumnTree::SelectUpTo(Row row) {
    Row const anchor = Holds(mAnchor) && GetOpenedRowIndex(mAnchor) >= 0 ? mAnchor : row;
    int const from = GetOpenedRowIndex(anchor), to = GetOpenedRowIndex(row);
    if (from < 0 || to < 0) return;
    auto const first = GetOpenedRows().begin();
    Rows range(first + std::min(from, to), first + std::max(from, to) + 1);
    if (to < from) std::reverse(range.begin(), range.end());
    Change const change(this);
    SelectRows(range);
    mCurrent = row;
    mAnchor = anchor;
}

// ---- sorting

void UI_MultiColumnTree::SetRowSortingFunction(std::function<bool(Row const&, Row const&)> before) {
    mSortsBefore = std::move(before);
}

void UI_MultiColumnTree::SortTree() {
    if (!mSortsBefore) return;
    Change const change(this);
    auto const before = mSortsBefore;
    auto const sortBelow = [&](auto const& self, UI_MultiColumnTreeRow& parent) -> void {
        Rows const unsorted = parent.GetChildRows();
        Rows sorted = unsorted;
        Rows spare(sorted.size());
        MergeSort(sorted.data(), spare.data(), sorted.size(), [&](Row const& a, Row const& b) {
            return a->mParent == &parent && b->mParent == &parent && before(a, b);
        });
        // A comparison that adds or removes rows leaves the others where they are.
        if (sorted != unsorted && parent.GetChildRows() == unsorted) parent.mChildren.Replace(std::move(sorted));
        for (Row const& child : unsorted) {
            if (child->mTree == this && child->CountChildRows() > 0) self(self, *child);
        }
    };
    qelcore::debug::RunGuarded("sorting", [&] { sortBelow(sortBelow, *mRoot); });
    CountOpenedAnew();
}

}  // namespace qelui::controls
