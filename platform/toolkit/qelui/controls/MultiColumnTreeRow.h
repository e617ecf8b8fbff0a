#pragma once

#include <array>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/RowOrder.h"
#include "platform/toolkit/qelui/sketchling/Sketchling.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::native {
class TreeWidget;
}

namespace qelui::controls {

class UI_MultiColumnTree;

// A row: data until it comes on the screen. Works without any tree.
class UI_MultiColumnTreeRow : public virtual RefCountedObject {
public:
    UI_MultiColumnTreeRow();
    UI_MultiColumnTreeRow(UI_MultiColumnTreeRow const&) = delete;
    UI_MultiColumnTreeRow& operator=(UI_MultiColumnTreeRow const&) = delete;

    Row GetParentRow() const;  // null at the top
    void SetParentRow(Row);    // for a removed row, which goes on naming its folder; others know theirs

    // Open or not, hidden or not.
    Rows const& GetChildRows() const { return mChildren.All(); }
    Row GetChildRow(unsigned index) const;  // null when out of range
    unsigned CountChildRows() const { return mChildren.Count(); }

    // A row that stands elsewhere moves here. The child's index, or -1 when it is this row or lies above it.
    int AppendChildRow(Row child);
    int InsertChildRow(Row child, Row after);  // after null: first; after a row that is no child: last
    bool RemoveChildRow(Row child);            // false when it is no child
    virtual void RemoveAllChildRows();

    bool IsOpen() const { return mOpen; }  // kept also without children or tree
    void Open() { SetOpen(true); }
    void Close() { SetOpen(false); }

    void SetCanHaveChildren(bool);  // shows the triangle of an empty group
    void SetHidden(bool);           // left out of the tree with all below it, but still a child: for searches
    bool IsHidden() const { return mHidden; }
    void SetSelectable(bool);
    void SetBackgroundColor(sketchling::ColorRGBA);

    // A screen reader calls the row by it, and typing its beginning selects the row. Without an own one: the first text
    // in its cells, so none before the row first comes on the screen.
    virtual UTF16String GetAccessibleName() const;

    // Null before the row was on the screen, and without that column. Its parent is the view of the whole row.
    Ptr<ui::UI_SubView> GetCellView(unsigned position) const;
    // In content coordinates; empty for a row that is not opened.
    RectF GetCellRect(unsigned position) const;

protected:
    ~UI_MultiColumnTreeRow() override;

private:
    friend class RowOrder;
    friend class native::TreeWidget;
    friend class UI_MultiColumnTree;

    void SetOpen(bool);
    bool IsIn(UI_MultiColumnTreeRow const& above) const;  // the row itself counts

    UI_MultiColumnTreeRow* mParent = nullptr;  // for the rows at the top: the tree's root row, which nobody sees
    Row mFormerParent;
    UI_MultiColumnTree* mTree = nullptr;
    RowOrder mChildren{RowOrder::kSiblings};
    std::array<unsigned, RowOrder::kKinds> mPlaces;

    Ptr<ui::UI_SubView> mView;                // of the whole row; made when it first comes on the screen
    std::vector<Ptr<ui::UI_SubView>> mCells;  // by column id, so that they go along when a column is moved
    unsigned mCellsVersion = 0;               // the tree's columns for which the cells were placed
    sketchling::ColorRGBA mBackground;

    bool mOpen = false;
    bool mCanHaveChildren = false;
    bool mHidden = false;
    bool mSelectable = true;
    bool mOnScreen = false;
};

}  // namespace qelui::controls
