#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/sketchling/Sketchling.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::controls {
using Row = Ptr<class UI_MultiColumnTreeRow>;
using Rows = std::vector<Row>;

// A row: data until it comes on the screen. Works without any tree.
class UI_MultiColumnTreeRow : public virtual RefCountedObject {
public:
    // null at the top. Set by hand for a removed row, which goes on naming its folder
    Row GetParentRow() const;
    void SetParentRow(Row);
    // open or not; null when out of range
    Rows const& GetChildRows() const;
    Row GetChildRow(unsigned) const;
    unsigned CountChildRows() const;
    // null = first. Index, or -1: the child is an ancestor
    int AppendChildRow(Row);
    int InsertChildRow(Row child, Row after);
    bool RemoveChildRow(Row);
    virtual void RemoveAllChildRows();
    // kept also without children or tree
    bool IsOpen() const;
    void Open();
    void Close();
    // shows the triangle of an empty group
    void SetCanHaveChildren(bool);
    // left out of the tree with all below it, still a child: the search of 5.110
    void SetHidden(bool);
    bool IsHidden() const;
    void SetSelectable(bool);
    void SetBackgroundColor(sketchling::ColorRGBA);
    // empty before the row was on screen or without that column. Its parent is the row's view
    Ptr<ui::UI_SubView> GetCellView(unsigned position) const;
    // content coordinates
    RectF GetCellRect(unsigned position) const;
};

}  // namespace qelui::controls
