#pragma once

#include <vector>

#include "platform/core/ShortNames.h"

namespace qelui::controls {

class UI_MultiColumnTreeRow;
using Row = Ptr<UI_MultiColumnTreeRow>;
using Rows = std::vector<Row>;

// Rows in order, each of which knows its place: nobody searches for one of thousands. Places behind a change are
// counted anew when somebody asks for one of them.
class RowOrder {
public:
    enum Kind { kSiblings, kOpened, kSelected, kKinds };  // a row can stand in one order of each kind
    static constexpr unsigned kNowhere = ~0u;

    explicit RowOrder(Kind kind) : mKind(kind) {}

    Rows const& All() const { return mRows; }
    unsigned Count() const { return unsigned(mRows.size()); }
    unsigned PlaceOf(UI_MultiColumnTreeRow const&) const;  // kNowhere when it is in no order of this kind

    void Insert(unsigned place, Row);
    void Insert(unsigned place, Rows const&);
    void Remove(unsigned place, unsigned count = 1);
    void Replace(Rows);

private:
    Rows mRows;
    Kind mKind;
    mutable unsigned mCounted = 0;  // so many rows know their right place
};

}  // namespace qelui::controls
