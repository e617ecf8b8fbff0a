#include "platform/toolkit/qelui/controls/RowOrder.h"

#include <algorithm>

#include "platform/toolkit/qelui/controls/MultiColumnTreeRow.h"

namespace qelui::controls {

unsigned RowOrder::PlaceOf(UI_MultiColumnTreeRow const& row) const {
    unsigned const about = row.mPlaces[mKind];
    if (about == kNowhere) return kNowhere;
    // Every change before the row has moved it by a few places.
    constexpr unsigned kNear = 500;
    for (unsigned away = 0; away < kNear; ++away) {
        for (unsigned const place : {about + away, about - away}) {  // below 0 it is far beyond the end
            if (place < Count() && At(place) == &row) return At(place)->mPlaces[mKind] = place;
        }
    }
    CountAnew();
    return row.mPlaces[mKind];
}

void RowOrder::CountAnew() const {
    for (unsigned place = 0; place < Count(); ++place) At(place)->mPlaces[mKind] = place;
}

Rows const& RowOrder::All() const {
    mRows.erase(mRows.begin(), mRows.begin() + mGap);
    mGap = 0;
    return mRows;
}

void RowOrder::Insert(unsigned place, Rows const& rows) {
    unsigned const count = unsigned(rows.size());
    for (unsigned i = 0; i < count; ++i) rows[i]->mPlaces[mKind] = place + i;
    if (place >= Count() / 2) {
        mRows.insert(mRows.begin() + mGap + place, rows.begin(), rows.end());
        return;
    }
    // Fewer rows stand before it: these make way.
    if (mGap < count) {
        unsigned const more = count + Count() / 2;
        mRows.insert(mRows.begin(), more, nullptr);
        mGap += more;
    }
    auto const first = mRows.begin() + mGap;
    std::copy(rows.begin(), rows.end(), std::move(first, first + place, first - count));
    mGap -= count;
}

void RowOrder::Remove(unsigned place, unsigned count) {
    auto const first = mRows.begin() + mGap, gone = first + place;
    for (auto row = gone; row != gone + count; ++row) (*row)->mPlaces[mKind] = kNowhere;
    if (place >= (Count() - count) / 2) {
        mRows.erase(gone, gone + count);
        return;
    }
    std::move_backward(first, gone, gone + count);
    std::fill(first, first + count, nullptr);
    mGap += count;
}

void RowOrder::Replace(Rows rows) {
    for (unsigned place = 0; place < Count(); ++place) At(place)->mPlaces[mKind] = kNowhere;
    mRows = std::move(rows);
    mGap = 0;
    CountAnew();
}

}  // namespace qelui::controls
