#pragma once

#include <functional>
#include <type_traits>

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/Error.h"
#include "platform/toolkit/qelui/controls/ControlView.h"
#include "platform/toolkit/qelui/controls/MultiColumnTreeRow.h"
#include "platform/toolkit/qelui/datatransfer/DragData.h"
#include "platform/toolkit/qelui/sketchling/Sketchling.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::native {
class TreeWidget;
}

namespace qelui::controls {

class UI_MultiColumnTreeHeaderRow;

// Rows in columns that open and close, for thousands of them: only those on the screen have views and controls.
//
// Everything here may be called from every callback, also with rows that are gone or null: then nothing happens.
// Indexes, counts and the selection are right at once. The screen follows once, at the end of the outermost call, and
// then the selection callback runs. "Opened" rows are those whose parents are all open, in display order, on the screen
// or not. `position` is a column's place now, from 0; its id (1 to n) stays when the user moves it.
class UI_MultiColumnTree : public UI_ControlView {
private:
    // One call from outside. Nested ones wait for the outermost to end.
    class Change {
    public:
        explicit Change(UI_MultiColumnTree*);  // null: nothing
        ~Change();
        Change(Change const&) = delete;
        Change& operator=(Change const&) = delete;

    private:
        UI_MultiColumnTree* mTree;
        bool mHeld = false;
    };

public:
    UI_MultiColumnTree(unsigned columns, float rowHeight);

    float GetRowHeight() const { return mRowHeight; }  // also the header's height
    void SetRowHeight(float);
    float GetDefaultHierarchyIndent() const { return mIndent; }
    void SetDefaultHierarchyIndent(float);
    unsigned GetNumberOfColumns() const { return unsigned(mColumns.size()); }
    float GetColumnWidth(unsigned position) const;
    void SetColumnWidth(unsigned position, float);  // not below the column's minimum
    void SetSupportMultipleSelections(bool);
    void SetCoveredFoot(float height);  // something lies there over the tree, and the rows end above it

    // ---- rows

    void InsertRow(Row, Row parent, Row after);  // parent null: top level; after null: FIRST
    Row CreateAndAppendRow(Row parent);
    void RemoveRow(Row);  // with everything below it
    Rows const& GetTopLevelRows() const { return mRoot->GetChildRows(); }
    void SetTopLevelRows(Rows rows) { SetChildRows(nullptr, std::move(rows)); }
    void SetChildRows(Row parent, Rows);  // exactly these, in this order; those that stay keep their state
    Row GetRow(unsigned topLevelIndex) const { return mRoot->GetChildRow(topLevelIndex); }
    unsigned CountRows(bool opened) const { return opened ? mOpened.Count() : mRowCount; }  // false: all rows
    Rows const& GetOpenedRows() const { return mOpened.All(); }
    Row GetOpenedRow(unsigned index) const;
    int GetOpenedRowIndex(Row) const;  // -1: not opened, or not in the tree
    void OpenRow(Row);
    void CloseRow(Row);
    bool IsRowOpen(Row) const;

    // ---- on the screen now

    Rows GetDisplayedRows() const;
    bool IsRowVisible(Row) const;
    unsigned GetFirstVisibleOpenedRowIndex() const;  // 0 when there is none
    unsigned GetLastVisibleOpenedRowIndex() const;
    void ScrollRowIntoView(Row, bool asFirst = false);
    // Runs once after changes. Who overrides it to put rows in their places calls this one last.
    virtual void LayoutRows();
    // One layout at its end, however many rows are opened and closed meanwhile.
    struct ScDeferLayoutForOpenAndCloseRow {
        explicit ScDeferLayoutForOpenAndCloseRow(UI_MultiColumnTree& tree) : change(&tree) {}
        Change change;
    };

    // ---- selection: rows in one that is closed keep theirs, removed and hidden ones lose it

    void SelectRow(Row, bool clearOthers);
    void SelectRows(Rows const&);  // exactly these
    void DeselectRow(Row);
    void SelectAllRows();  // the opened ones
    void DeselectAllRows();
    // A command would mean rows that nobody sees. The closed row in which they are is selected instead. When the user
    // closes a row, the tree does this by itself.
    void SelectOnlyOpenedRows();
    bool IsRowSelected(Row) const;
    Rows const& GetSelectedRows() const { return mSelected.All(); }  // in the order of selecting
    Rows GetSelectedRowsSortByRowIndex() const;                      // top to bottom

    // a before b. Any function will do, also one that is no true order; equal rows keep their places.
    void SetRowSortingFunction(std::function<bool(Row const& a, Row const& b)>);
    void SortTree();  // the children of every row; a click on a header with sort indicator does it too

    // ---- places. Clicks and cells come in CONTENT coordinates (0 = top of the first row), menus, drops and drawing in
    // the tree's own.

    RectF GetRowsArea() const;  // below the header, without scroll bars, in tree coordinates
    PointF ContentToTree(PointF) const;
    // The index of the row on the screen there; -1 for none, and then `row` and `lowerHalf` stay as they are.
    int GetRowNumberAtPoint(PointF treePoint, Row& row, bool& lowerHalf) const;

    // ---- drag and drop

    enum DropAction { entered = 0, over = 1, left = 2, drop = 3 };
    struct DropSupportData {
        PointF point;
        datatransfer::OS_ReceiveData* data;  // never null; empty when the drag has left
        Row row;                             // under the pointer; null between rows
        int betweenIndex;                    // opened index of the row ABOVE the line; -1 above the first, -2 none
        int effect;                          // the answer: a DropEffect …
        bool accept;                         // … and whether it is taken
    };
    void ShowDragFeedback(bool);  // the row or line below, while the drag is accepted
    void SetDragOverRow(Row);     // before each callback the tree sets both to what the drop data say
    void SetDragBetweenIndex(int);

    // ---- callbacks. A null row means the empty area.

    using ClickFunction = std::function<void(Row, PointF contentPoint, unsigned char modKeys)>;
    using OpenFunction = std::function<void(Row, bool open)>;

    // ONCE before rows come on the screen or leave it, not for each of them.
    void SetRowVisibilityAboutToChangeCallback(std::function<void()> f) { mVisibilityAboutToChange = std::move(f); }
    // It came (put the views into its cells) or left.
    void SetRowVisibilityChangedCallback(std::function<void(Row)> f) { mVisibilityChanged = std::move(f); }
    void SetRowsSelectionChangedCallback(std::function<void(Rows const&)> f) { mSelectionChanged = std::move(f); }

    // Clicks on rows without Shift and Ctrl. Down comes before the press selects the row, up only when no drag began.
    void SetRowSingleClickDownCallback(ClickFunction f) { mClickDown = std::move(f); }
    void SetRowSingleClickUpCallback(ClickFunction f) { mClickUp = std::move(f); }
    void SetRowDoubleClickedCallback(ClickFunction f) { mDoubleClicked = std::move(f); }
    void SetRowContextMenuCallback(std::function<void(Row, PointF treePoint)> f) { mContextMenu = std::move(f); }
    // May change the area of a cell in which clicks count. A press beside all cells counts as the empty area.
    void SetConstrainHitDetectAreaOfCellCallback(std::function<void(Row, unsigned position, RectF& area)> f) {
        mHitArea = std::move(f);
    }

    void SetRowOpenStateChangedCallback(OpenFunction f) { mOpenStateChanged = std::move(f); }    // whoever did it
    void SetRowDisclosureChangedCallback(OpenFunction f) { mDisclosureChanged = std::move(f); }  // only the user
    void SetColumnResizedCallback(std::function<void(unsigned position, float width)> f) {
        mColumnResized = std::move(f);
    }
    void SetColumnMovedCallback(std::function<void(unsigned from, unsigned to)> f) { mColumnMoved = std::move(f); }

    // The user pulls at the selection: run OS_SendData here.
    void SetSelectedRowsBeingDraggedCallback(std::function<void()> f) { mDragSelection = std::move(f); }
    void SetDropSupportCallback(std::function<bool(DropAction, DropSupportData&)>);
    void SetDrawCellOfRowCallback(std::function<void(sketchling::Sketchling*, Row, unsigned position, RectF cell)> f) {
        mDrawCell = std::move(f);
    }

    // The user finds a row by typing its name.
    bool IsNameTyped() const;  // the next letter goes on with it
    void FindTyped(UTF16String const& letter);

    // Texts there have another ground, on which grey ones could not be read.
    static bool IsInSelectedRow(ui::UI_Node const&);

    void UI_Draw(sketchling::Sketchling*) const override;
    void UI_SizeChanged(RectF const&) override;

protected:
    ~UI_MultiColumnTree() override;
    void MakeWidget(native::NodeWidget&) override;
    bool IsDrawn() const override { return false; }
    SizeF MeasureContent() const override;

private:
    friend class UI_MultiColumnTreeRow;
    friend class UI_MultiColumnTreeHeaderRow;
    friend class native::TreeWidget;

    struct Column {
        unsigned id;
        float width;
        float minimum;
        UTF16String name;
    };
    // Runs a callback, which may replace itself and destroy whatever it likes, and reports what it throws.
    template <class... A>
    static void Tell(std::function<void(A...)> const& callback, std::type_identity_t<A>... values) {
        if (!callback) return;
        auto const kept = callback;
        qelcore::debug::RunGuarded("tree callback", [&] { kept(values...); });
    }

    // Rows: what they tell about themselves.
    bool Holds(Row const& row) const { return row && row->mTree == this && row != mRoot; }
    void RowCame(UI_MultiColumnTreeRow&);
    void RowGoes(UI_MultiColumnTreeRow&);
    void SetRowOpen(UI_MultiColumnTreeRow&, bool open);
    void SetRowHidden(UI_MultiColumnTreeRow&, bool hidden);
    void Adopt(UI_MultiColumnTreeRow&);
    void Abandon(UI_MultiColumnTreeRow&);
    void DeselectWithin(UI_MultiColumnTreeRow const&);

    // The opened rows.
    bool ShowsChildrenOf(UI_MultiColumnTreeRow const&) const;
    unsigned OpenedPlaceFor(UI_MultiColumnTreeRow const&) const;
    unsigned OpenedEndOf(UI_MultiColumnTreeRow const&) const;  // behind the last opened row in it
    void AddOpened(UI_MultiColumnTreeRow&);
    void RemoveOpened(UI_MultiColumnTreeRow const&);
    void CountOpenedAnew();

    // The screen.
    void Settle();
    void ShowRows();
    Rows RowsToShow() const;
    void Bring(UI_MultiColumnTreeRow&);
    void TakeAway(UI_MultiColumnTreeRow&);
    void Place(UI_MultiColumnTreeRow&);
    void WidgetGone();
    float GetContentWidth() const;
    float GetContentHeight() const;
    RectF GetCellRectOf(UI_MultiColumnTreeRow const&, unsigned position) const;
    RectF GetTriangleRectOf(UI_MultiColumnTreeRow const&) const;  // also without a triangle
    bool HasTriangle(UI_MultiColumnTreeRow const&) const;
    void DrawRow(sketchling::Sketchling*, Row const&) const;
    void DrawDragFeedback(sketchling::SurfaceInterface&) const;

    // The user.
    Row RowAt(PointF contentPoint) const;  // null beside all cells
    void ToggleByUser(Row);
    void SetCurrent(Row);
    int GetCurrentPlace() const;  // -1 when there is no row
    void SelectUpTo(Row);         // from the anchor
    void FindDropPlace(PointF treePoint);
    bool HandleDrag(DropAction, PointF treePoint, datatransfer::OS_ReceiveData&, int& effect);
    void ColumnResizedByUser(unsigned position, float width);
    void ColumnMovedByUser(unsigned from, unsigned to);
    void ColumnsChanged();

    Row mRoot;  // its children are the top level
    RowOrder mOpened{RowOrder::kOpened};
    RowOrder mSelected{RowOrder::kSelected};
    unsigned mRowCount = 0;

    std::vector<Column> mColumns;  // by position
    unsigned mColumnsVersion = 1;
    float mRowHeight;
    float mIndent = 14;
    float mCoveredFoot = 0;
    UI_MultiColumnTreeHeaderRow* mHeader = nullptr;

    std::function<void()> mVisibilityAboutToChange;
    std::function<void(Row)> mVisibilityChanged;
    std::function<void(Rows const&)> mSelectionChanged;
    ClickFunction mClickDown;
    ClickFunction mClickUp;
    ClickFunction mDoubleClicked;
    std::function<void(Row, PointF)> mContextMenu;
    std::function<void(Row, unsigned, RectF&)> mHitArea;
    OpenFunction mOpenStateChanged;
    OpenFunction mDisclosureChanged;
    std::function<void(unsigned, float)> mColumnResized;
    std::function<void(unsigned, unsigned)> mColumnMoved;
    std::function<void()> mDragSelection;
    std::function<bool(DropAction, DropSupportData&)> mDropSupport;
    std::function<void(sketchling::Sketchling*, Row, unsigned, RectF)> mDrawCell;
    std::function<bool(Row const&, Row const&)> mSortsBefore;

    Row mCurrent;                                   // where the keyboard is
    unsigned mPlaceOfRemoved = RowOrder::kNowhere;  // while there is no such row any more
    bool mShowsCurrent = false;                     // the keyboard went there without selecting it
    Row mAnchor;                                    // where a range of selected rows begins
    bool mSeveral = false;

    native::TreeWidget* mWidget = nullptr;
    Rows mDisplayed;
    Rows mHosted;  // with views on the screen: the displayed ones, and those whose controls are in use
    Row mScrollTo;
    bool mScrollToAsFirst = false;

    Row mDragOverRow;
    int mDragBetween = -2;
    bool mShowsDragFeedback = false;
    bool mDragAccepted = false;

    int mChanges = 0;
    bool mLayoutStale = false;
    bool mSelectionStale = false;
};

// The view makes it over the tree and holds it; without one the tree has no header.
class UI_MultiColumnTreeHeaderRow : public ui::UI_SubView {
public:
    explicit UI_MultiColumnTreeHeaderRow(UI_MultiColumnTree&);

    unsigned GetColumnAt(unsigned position) const;  // an id; 0 when out of range
    unsigned GetIndexOfColumn(unsigned id) const;   // its position now; the number of columns for a bad id
    void SetColumnName(unsigned id, UTF16String const&);
    void SetColumnAllowedMinimumWidth(unsigned id, float);
    void SetAllowColumnMovingByUser(bool);
    void SetAllowColumnResizingByUser(bool);
    void ShowSortIndicator(bool);
    unsigned GetSortColumn() const { return mSortColumn; }  // an id
    bool GetSortAscending() const { return mSortAscending; }
    float GetDesiredHeight() const;

protected:
    ~UI_MultiColumnTreeHeaderRow() override;

private:
    friend class UI_MultiColumnTree;
    friend class native::TreeWidget;

    void Changed();

    UI_MultiColumnTree* mTree;  // null when the tree has gone first
    unsigned mSortColumn = 1;
    bool mSortAscending = true;
    bool mMovable = false;
    bool mResizable = true;
    bool mShowsSortIndicator = false;
};

}  // namespace qelui::controls
