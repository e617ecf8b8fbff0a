#include "platform/toolkit/qelui/controls/RowOrder.h"

#include <algorithm>

#include "platform/toolkit/qelui/controls/MultiColumnTreeRow.h"

namespace qelui::controls {

unsigned RowOrder::PlaceOf(UI_MultiColumnTreeRow const& row) const {
    unsigned const known = row.mPlaces[mKind];
    if (known == kNowhere || (known < mCounted && mRows[known] == &row)) return known;
    while (mCounted < Count()) {
        UI_MultiColumnTreeRow const* const next = mRows[mCounted].get();
        mRows[mCounted]->mPlaces[mKind] = mCounted;
        ++mCounted;
        if (next == &row) return mCounted - 1;
    }
    return kNowhere;
}

void RowOrder::Insert(unsigned place, Row row) {
    // Somewhere: counted when asked for.
    row->mPlaces[mKind] = place;
    if (mCounted >= place) mCounted = place + 1;
    mRows.insert(mRows.begin() + place, std::move(row));
}

void RowOrder::Insert(unsigned place, Rows const& rows) {
    for (unsigned i = 0; i < rows.size(); ++i) rows[i]->mPlaces[mKind] = place + i;
    if (mCounted >= place) mCounted = place + unsigned(rows.size());
    mRows.insert(mRows.begin() + place, rows.begin(), rows.end());
}

void RowOrder::Remove(unsigned place, unsigned count) {
    auto const first = mRows.begin() + place;
    for (auto row = first; row != first + count; ++row) (*row)->mPlaces[mKind] = kNowhere;
    mCounted = std::min(mCounted, place);
    mRows.erase(first, first + count);
}

void RowOrder::Replace(Rows rows) {
    for (Row const& row : mRows) row->mPlaces[mKind] = kNowhere;
    mRows = std::move(rows);
    for (mCounted = 0; mCounted < Count(); ++mCounted) mRows[mCounted]->mPlaces[mKind] = mCounted;
}

}  // namespace qelui::controls
