#include "platform/toolkit/qelui/controls/RowOrder.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "platform/toolkit/qelui/controls/MultiColumnTreeRow.h"

namespace qelui::controls {

namespace {

// Moves rows over empty places next to them, which end up on the other side. A counted pointer is one address, and an
// empty one is zero: as bytes, thousands move at once.
void ShiftIntoEmpty(Row* from, Row* to, size_t count) {
    static_assert(sizeof(Row) == sizeof(void*));
    size_t const distance = size_t(std::abs(to - from));
    std::memmove(static_cast<void*>(to), static_cast<void const*>(from), count * sizeof(Row));
    Row* const emptied = to < from ? to + count : from;
    std::memset(static_cast<void*>(emptied), 0, distance * sizeof(Row));
}

}  // namespace

RowOrder::RowOrder(Kind kind) : mKind(kind) {}
RowOrder::~RowOrder() = default;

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
    Row* const first = mRows.data() + mGap;
    Row* const gone = first + place;
    for (Row* row = gone; row != gone + count; ++row) {
        (*row)->mPlaces[mKind] = kNowhere;
        row->reset();
    }
    unsigned const behind = Count() - place - count;
    if (behind <= place) {
        ShiftIntoEmpty(gone + count, gone, behind);
        mRows.resize(mRows.size() - count);
    } else {
        ShiftIntoEmpty(first, first + count, place);
        mGap += count;
    }
}

void RowOrder::Replace(Rows rows) {
    for (unsigned place = 0; place < Count(); ++place) At(place)->mPlaces[mKind] = kNowhere;
    mRows = std::move(rows);
    mGap = 0;
    CountAnew();
}

}  // namespace qelui::controls
