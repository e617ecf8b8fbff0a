#include "platform/toolkit/qelui/controls/RowOrder.h"

#include <algorithm>
#include <cstring>

#include "platform/toolkit/qelui/controls/MultiColumnTreeRow.h"

namespace qelui::controls {

RowOrder::RowOrder(Kind kind) : mKind(kind) {}
RowOrder::~RowOrder() = default;

unsigned RowOrder::PlaceOf(UI_MultiColumnTreeRow const& row) const {
    unsigned const about = row.mPlaces[mKind];
    if (about == kNowhere) return kNowhere;
    // Every change before a row moves it by a few places, and those behind it by as many: the next one that is asked for
    // has mostly moved like the last.
    constexpr unsigned kNear = 100;
    for (unsigned const start : {about, about + mMoved}) {
        for (unsigned away = 0; away < kNear; ++away) {
            for (unsigned const place : {start + away, start - away}) {  // below 0 it is far beyond the end
                if (place >= Count() || At(place) != &row) continue;
                if (place != about) mMoved = place - about;
                return At(place)->mPlaces[mKind] = place;
            }
        }
    }
    CountAnew();
    return row.mPlaces[mKind];
}

void RowOrder::CountAnew() const {
    for (unsigned place = 0; place < Count(); ++place) At(place)->mPlaces[mKind] = place;
}

Rows const& RowOrder::All() const {
    MoveGap(Count());
    mRows.resize(mGap);
    mGapSize = 0;
    return mRows;
}

// The rows between the old place and the new one change to the other side. A counted pointer is one address, and an
// empty one is zero: as bytes, thousands move at once.
void RowOrder::MoveGap(unsigned place) const {
    static_assert(sizeof(Row) == sizeof(void*));
    if (mGapSize > 0 && place != mGap) {
        Row* const rows = mRows.data();
        Row *const from = place < mGap ? rows + place : rows + mGap + mGapSize,
                   *const to = place < mGap ? from + mGapSize : rows + mGap;
        unsigned const count = place < mGap ? mGap - place : place - mGap;
        std::memmove(static_cast<void*>(to), static_cast<void const*>(from), count * sizeof(Row));
        Row* const emptied = place < mGap ? from : std::max(from, to + count);
        std::memset(static_cast<void*>(emptied), 0, std::min(count, mGapSize) * sizeof(Row));
    }
    mGap = place;
}

void RowOrder::Insert(unsigned place, Rows const& rows) {
    unsigned const count = unsigned(rows.size());
    if (mGapSize < count) {
        // At the end the list makes room by itself.
        unsigned const more = place < Count() ? count + Count() / 2 : count;
        MoveGap(Count());
        mRows.resize(mRows.size() + more);
        mGapSize += more;
    }
    MoveGap(place);
    for (unsigned i = 0; i < count; ++i) {
        rows[i]->mPlaces[mKind] = place + i;
        mRows[place + i] = rows[i];
    }
    mGap += count;
    mGapSize -= count;
}

void RowOrder::Remove(unsigned place, unsigned count) {
    MoveGap(place);
    for (unsigned i = 0; i < count; ++i) {
        Row& row = mRows[place + mGapSize + i];
        row->mPlaces[mKind] = kNowhere;
        row.reset();
    }
    mGapSize += count;
}

void RowOrder::Replace(Rows rows) {
    for (unsigned place = 0; place < Count(); ++place) At(place)->mPlaces[mKind] = kNowhere;
    mRows = std::move(rows);
    mGap = mGapSize = 0;
    CountAnew();
}

}  // namespace qelui::controls
