#pragma once

#include <functional>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/ControlView.h"
#include "platform/toolkit/qelui/controls/MultiColumnTreeRow.h"
#include "platform/toolkit/qelui/datatransfer/DragData.h"
#include "platform/toolkit/qelui/sketchling/Sketchling.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::controls {
class UI_MultiColumnTree : public UI_ControlView {
public:
    UI_MultiColumnTree(unsigned columns, float rowHeight);
    // also the header's height
    float GetRowHeight() const;
    void SetRowHeight(float);
    float GetDefaultHierarchyIndent() const;
    void SetDefaultHierarchyIndent(float);
    unsigned GetNumberOfColumns() const;
    // clamps to the column's minimum
    float GetColumnWidth(unsigned position) const;
    void SetColumnWidth(unsigned position, float);
    void SetSupportMultipleSelections(bool);

    // rows; "opened" = in display order, all parents open, on screen or not
    // null parent = top level; null after = FIRST (4.303 means the end: give the last child)
    void InsertRow(Row, Row parent, Row after);
    Row CreateAndAppendRow(Row parent);
    // with everything below it
    void RemoveRow(Row);
    Rows const& GetTopLevelRows() const;
    void SetTopLevelRows(Rows);
    Row GetRow(unsigned topLevelIndex) const;
    // false: all rows
    unsigned CountRows(bool opened) const;
    // -1: not opened, or not in the tree
    Rows const& GetOpenedRows() const;
    Row GetOpenedRow(unsigned) const;
    int GetOpenedRowIndex(Row) const;
    // on screen now
    Rows GetDisplayedRows() const;
    bool IsRowVisible(Row) const;
    unsigned GetFirstVisibleOpenedRowIndex() const;
    unsigned GetLastVisibleOpenedRowIndex() const;
    void OpenRow(Row);
    void CloseRow(Row);
    bool IsRowOpen(Row) const;
    void ScrollRowIntoView(Row, bool asFirst = false);
    // runs once after changes; PresetsUI puts its user folder first
    virtual void LayoutRows();
    // one layout at its end
    struct ScDeferLayoutForOpenAndCloseRow {
        explicit ScDeferLayoutForOpenAndCloseRow(UI_MultiColumnTree&);
    };

    // SelectRows: exactly these
    void SelectRow(Row, bool clearOthers);
    void SelectRows(Rows const&);
    void DeselectRow(Row);
    void SelectAllRows();
    void DeselectAllRows();
    bool IsRowSelected(Row) const;
    // in the order of selecting
    Rows const& GetSelectedRows() const;
    // top to bottom
    Rows GetSelectedRowsSortByRowIndex() const;

    // a before b
    void SetRowSortingFunction(std::function<bool(Row const&, Row const&)>);
    // the children of every row; a click on a header with sort indicator does it too
    void SortTree();

    // places: clicks and cells come in CONTENT coordinates (0 = top of the first row), menus, drops and drawing in
    // the tree's own
    // below the header, without scroll bars, tree coordinates
    RectF GetRowsArea() const;
    PointF ContentToTree(PointF) const;
    // the algorithm of 4.108, 5.108 and 6.104, once for all three
    int GetRowNumberAtPoint(PointF treePoint, Row& row, bool& lowerHalf) const;

    // drag and drop
    enum DropAction { entered = 0, over = 1, left = 2, drop = 3 };
    struct DropSupportData {
        PointF point;
        datatransfer::OS_ReceiveData* data;
        // under the pointer; null between rows
        Row row;
        // opened index of the row ABOVE the line; -1 above the first, -2 none
        int betweenIndex;
        // answers
        int effect;
        bool accept;
    };
    // draws what these two say, in colour 4000007
    void ShowDragFeedback(bool);
    void SetDragOverRow(Row);
    Row GetDragOverRow() const;
    void SetDragBetweenIndex(int);

    // callbacks; `position` = display position from 0
    // ONCE before rows come or go, not for each of them
    void SetRowVisibilityAboutToChangeCallback(std::function<void()>);
    // it came (put the views into the cells) or left
    void SetRowVisibilityChangedCallback(std::function<void(Row)>);
    void SetRowsSelectionChangedCallback(std::function<void(Rows const&)>);
    // plain clicks only, none that becomes a drag
    void SetRowSingleClickDownCallback(std::function<void(Row, PointF, unsigned char modKeys)>);
    void SetRowSingleClickUpCallback(std::function<void(Row, PointF, unsigned char modKeys)>);
    // null row: the empty area
    void SetRowDoubleClickedCallback(std::function<void(Row, PointF, unsigned char modKeys)>);
    // null row: the empty area
    void SetRowContextMenuCallback(std::function<void(Row, PointF treePoint)>);
    // a press beside all cells counts as the empty area
    void SetConstrainHitDetectAreaOfCellCallback(std::function<void(Row, unsigned position, RectF&)>);
    // whoever did it
    void SetRowOpenStateChangedCallback(std::function<void(Row, bool open)>);
    // the user's click on the triangle
    void SetRowDisclosureChangedCallback(std::function<void(Row, bool open)>);
    void SetColumnResizedCallback(std::function<void(unsigned position, float)>);
    void SetColumnMovedCallback(std::function<void(unsigned from, unsigned to)>);
    // the user pulls at the selection: run OS_SendData here
    void SetSelectedRowsBeingDraggedCallback(std::function<void()>);
    void SetDropSupportCallback(std::function<bool(DropAction, DropSupportData&)>);
    void SetDrawCellOfRowCallback(std::function<void(sketchling::Sketchling*, Row, unsigned position, RectF)>);
};

// the view makes it over the tree and holds it; without one the tree has no header
class UI_MultiColumnTreeHeaderRow : public ui::UI_SubView {
public:
    explicit UI_MultiColumnTreeHeaderRow(UI_MultiColumnTree&);
    // ids 1 … n; 0 when out of range
    unsigned GetColumnAt(unsigned position) const;
    // its position now; the number of columns for a bad id
    unsigned GetIndexOfColumn(unsigned id) const;
    void SetColumnName(unsigned id, UTF16String const&);
    void SetColumnAllowedMinimumWidth(unsigned id, float);
    void SetAllowColumnMovingByUser(bool);
    void SetAllowColumnResizingByUser(bool);
    void ShowSortIndicator(bool);
    // an id
    unsigned GetSortColumn() const;
    bool GetSortAscending() const;
    float GetDesiredHeight() const;
};
}  // namespace qelui::controls
