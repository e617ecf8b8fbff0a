#pragma once

#include <vector>

#include "platform/core/ShortNames.h"

namespace qelui::controls {

class UI_MultiColumnTreeRow;
using Row = Ptr<UI_MultiColumnTreeRow>;
using Rows = std::vector<Row>;

// Rows in order, each of which knows about where it stands: nobody searches through thousands for one. Changes near
// either end cost little, however many rows there are.
class RowOrder {
public:
    enum Kind { kSiblings, kOpened, kSelected, kKinds };  // a row can stand in one order of each kind
    static constexpr unsigned kNowhere = ~0u;

    explicit RowOrder(Kind kind);
    ~RowOrder();

    unsigned Count() const { return unsigned(mRows.size()) - mGap; }
    Row const& At(unsigned place) const { return mRows[mGap + place]; }
    unsigned PlaceOf(UI_MultiColumnTreeRow const&) const;  // kNowhere when it is in no order of this kind
    Rows const& All() const;

    void Insert(unsigned place, Rows const&);
    void Remove(unsigned place, unsigned count = 1);
    void Replace(Rows);

private:
    void CountAnew() const;

    Kind mKind;
    mutable Rows mRows;         // empty places first, then the rows
    mutable unsigned mGap = 0;  // so many empty places
};

}  // namespace qelui::controls
