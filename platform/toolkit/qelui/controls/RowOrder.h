#pragma once

#include <vector>

#include "platform/core/ShortNames.h"

namespace qelui::controls {

class UI_MultiColumnTreeRow;
using Row = Ptr<UI_MultiColumnTreeRow>;
using Rows = std::vector<Row>;

// Rows in order, each of which knows about where it stands: nobody searches through thousands for one. A change costs
// little near the last one, however many rows there are: empty places are kept there.
class RowOrder {
public:
    enum Kind { kSiblings, kOpened, kSelected, kKinds };  // a row can stand in one order of each kind
    static constexpr unsigned kNowhere = ~0u;

    explicit RowOrder(Kind kind);
    ~RowOrder();

    unsigned Count() const { return unsigned(mRows.size()) - mGapSize; }
    Row const& At(unsigned place) const { return mRows[place < mGap ? place : place + mGapSize]; }
    unsigned PlaceOf(UI_MultiColumnTreeRow const&) const;  // kNowhere when it is in no order of this kind
    Rows const& All() const;

    void Insert(unsigned place, Rows const&);
    void Remove(unsigned place, unsigned count = 1);
    void Replace(Rows);

private:
    void CountAnew() const;
    void MoveGap(unsigned place) const;

    Kind mKind;
    mutable Rows mRows;
    mutable unsigned mGap = 0, mGapSize = 0;  // where the empty places are, and how many
    mutable unsigned mMoved = 0;              // the row found last, since its place was noted
};

}  // namespace qelui::controls
