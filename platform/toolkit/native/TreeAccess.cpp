/*
 * Presents a TreeWidget to screen readers as a table and tells them what has changed in it.
 * MakeInterface gives Qt a Table for such a widget, and the Table makes a Cell when a child is
 * first asked for and keeps it under its child index. A Cell holds little more than its row and
 * column and asks the tree anew at each call. Child indexes run row by row, with the header's
 * cells first if there is a header; Table and TellChanges must count them in the same way. The
 * words of a cell come from TextIn, which walks through the views of the row.
 */
#include "platform/toolkit/native/TreeAccess.h"

#include <QAccessible>
#include <QAccessibleWidget>
#include <QDockWidget>
#include <QHash>
#include <algorithm>
#include <utility>

#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/PopupAccess.h"
#include "platform/toolkit/native/TreeWidget.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"

namespace qelui::native {
namespace {

using controls::Row;
using Tree = controls::UI_MultiColumnTree;

void Add(UTF16String const& text, QStringList& texts) {
    // simplified() trims the text and makes one space of each run of white space, so texts that
    // differ only in line breaks or spacing count as the same.
    QString const shown = ToQt(text).simplified();
    // A popup that is only an arrow stands beside the text that it can change.
    if (!shown.isEmpty() && !texts.contains(shown)) texts << shown;
}

// What the user reads in a view.
void CollectTexts(ui::UI_Node& node, QStringList& texts) {
    // Returning here leaves out the children too, even those that are not hidden themselves.
    if (!node.UI_IsShown()) return;
    if (auto* const text = dynamic_cast<controls::UI_StaticText*>(&node)) Add(text->GetValue(), texts);
    if (auto* const button = dynamic_cast<controls::UI_Button*>(&node)) Add(button->GetText(), texts);
    if (auto* const popup = dynamic_cast<controls::UI_Popup*>(&node)) Add(popup->GetValueString(), texts);
    if (auto* const field = dynamic_cast<controls::UI_TextEdit*>(&node)) Add(field->GetValue(), texts);
    // A whole percentage, rounded down: 1 of 3 reads as 33%. 100ull makes the product 64 bits wide
    // before the division, and a maximum of 0 is taken as 1, so nothing is divided by zero.
    if (auto* const bar = dynamic_cast<controls::UI_ProgressBar*>(&node); bar && !bar->IsValueUnknown())
        Add(FromQt(QStringLiteral("%1%").arg(bar->GetValue() * 100ull / std::max(bar->GetMaximum(), 1u))), texts);
    auto* const view = dynamic_cast<ui::UI_SubView*>(&node);
    for (size_t i = 0; view && i < view->GetChildCount(); ++i) CollectTexts(*view->GetChild(i), texts);
}

// Says what stands in a place of the table now, so it needs no news when rows come and go. Row -1 is the header.
class Cell : public QAccessibleInterface, public QAccessibleTableCellInterface {
public:
    Cell(TreeWidget& widget, int row, int column) : mWidget(&widget), mRow(row), mColumn(column) {}

    bool isValid() const override {
        Tree const* const tree = FindTree();
        // The place may have gone since the cell was made. The casts keep the comparison signed:
        // as an unsigned number, the header's -1 would lie beyond the last row.
        return tree && mRow < int(tree->CountRows(true)) && mColumn < int(tree->GetNumberOfColumns());
    }
    QObject* object() const override { return nullptr; }
    QWindow* window() const override { return mWidget ? mWidget->window()->windowHandle() : nullptr; }
    QAccessibleInterface* parent() const override { return QAccessible::queryAccessibleInterface(mWidget); }
    QAccessibleInterface* childAt(int, int) const override { return nullptr; }
    QAccessibleInterface* child(int) const override { return nullptr; }
    int childCount() const override { return 0; }
    int indexOfChild(QAccessibleInterface const*) const override { return -1; }

    QString text(QAccessible::Text kind) const override {
        if (kind != QAccessible::Name || !isValid()) return {};
        if (mRow < 0) return mWidget->ColumnName(mColumn);
        QString const text = TreeAccess::TextIn(*FindRow(), unsigned(mColumn));
        // A first column without readable text takes the name of the row, so the row does not go
        // unnamed; in other columns an empty cell stays empty.
        return text.isEmpty() && mColumn == 0 ? ToQt(FindRow()->GetAccessibleName()) : text;
    }
    void setText(QAccessible::Text, QString const&) override {}
    QRect rect() const override { return isValid() ? mWidget->CellOnScreen(mRow, mColumn) : QRect(); }
    QAccessible::Role role() const override { return mRow < 0 ? QAccessible::ColumnHeader : QAccessible::TreeItem; }

    QAccessible::State state() const override {
        QAccessible::State state;
        if (!isValid()) {
            state.invalid = true;
            return state;
        }
        if (mRow < 0) return state;
        Row const row = FindRow();
        state.selectable = state.focusable = true;
        state.selected = FindTree()->IsRowSelected(row);
        // Each cell of the current row says that it has the focus, while Table::focusChild names
        // the one in column 0.
        state.focused = mWidget->hasFocus() && mWidget->CurrentPlace() == mRow;
        // Both expanded and collapsed stay off for a row that cannot open, or it would be read as
        // a closed one.
        state.expandable = mWidget->CanOpen(row);
        state.expanded = state.expandable && row->IsOpen();
        state.collapsed = state.expandable && !row->IsOpen();
        state.offscreen = !FindTree()->IsRowVisible(row);
        return state;
    }

    void* interface_cast(QAccessible::InterfaceType type) override {
        // The cast matters: with two base classes the second one lies at another address, and a
        // void pointer to the Cell itself would be read wrongly.
        return type == QAccessible::TableCellInterface ? static_cast<QAccessibleTableCellInterface*>(this) : nullptr;
    }
    bool isSelected() const override { return state().selected; }
    QList<QAccessibleInterface*> columnHeaderCells() const override {
        QAccessibleInterface* const tree = parent();
        bool const hasHeader = mRow >= 0 && isValid() && mWidget->HasHeader();
        // With a header, the first children of the table are the header's cells, so the column is
        // also the child index.
        return hasHeader ? QList{tree->child(mColumn)} : QList<QAccessibleInterface*>();
    }
    QList<QAccessibleInterface*> rowHeaderCells() const override { return {}; }
    int columnIndex() const override { return mColumn; }
    int rowIndex() const override { return mRow; }
    int columnExtent() const override { return 1; }
    int rowExtent() const override { return 1; }
    QAccessibleInterface* table() const override { return parent(); }

private:
    Tree* FindTree() const { return mWidget ? mWidget->GetTree() : nullptr; }
    // To be called only after isValid() and with a row of 0 or more; text() and state() have
    // returned before this for the header and for places that are gone.
    Row FindRow() const { return FindTree()->GetOpenedRow(unsigned(mRow)); }

    // Becomes null when the widget dies, and a cell that a reader still holds then calls itself
    // invalid.
    QPointer<TreeWidget> mWidget;
    int mRow, mColumn;
};

// Keeps one interface for each child index that was asked for, so a reader that asks twice gets
// the same cell.
class Table : public QAccessibleWidget, public QAccessibleTableInterface {
public:
    explicit Table(TreeWidget& widget) : QAccessibleWidget(&widget, QAccessible::Tree), mWidget(widget) {}
    ~Table() override {
        // Registered interfaces belong to Qt's cache, which would keep them after the table has
        // gone.
        for (QAccessible::Id const id : mCells) QAccessible::deleteAccessibleInterface(id);
    }

    QString text(QAccessible::Text kind) const override {
        QString const own = QAccessibleWidget::text(kind);
        if (kind != QAccessible::Name || !own.isEmpty()) return own;
        // The panel around it says what is listed here.
        QWidget const* above = &mWidget;
        while (above && !qobject_cast<QDockWidget const*>(above)) above = above->parentWidget();
        return above ? above->windowTitle() : own;
    }
    int childCount() const override { return (rowCount() + HeaderRows()) * columnCount(); }
    QAccessibleInterface* child(int index) const override {
        // Without a tree there are no columns and so no children: this return also guards the
        // divisions by columnCount() below.
        if (index < 0 || index >= childCount()) return nullptr;
        auto const known = mCells.constFind(index);
        if (known != mCells.constEnd()) return QAccessible::accessibleInterface(*known);
        // With a header and 3 columns, index 7 is row 7 / 3 - 1 = 1 and column 7 % 3 = 1.
        auto* const cell = new Cell(mWidget, index / columnCount() - HeaderRows(), index % columnCount());
        mCells.insert(index, QAccessible::registerAccessibleInterface(cell));
        return cell;
    }
    int indexOfChild(QAccessibleInterface const* child) const override {
        auto* const cell = const_cast<QAccessibleInterface*>(child)->tableCellInterface();
        // The reverse of child(): row 1, column 1 under a header with 3 columns in all gives (1 +
        // 1) * 3 + 1 = 7. What is no table cell gives -1.
        return cell ? (cell->rowIndex() + HeaderRows()) * columnCount() + cell->columnIndex() : -1;
    }
    QAccessibleInterface* childAt(int x, int y) const override {
        for (int row = mWidget.FirstOnScreen(); row < rowCount(); ++row) {
            QRect const first = mWidget.CellOnScreen(row, 0);
            // Rows follow each other downwards, so the first one that begins below the point ends
            // the search.
            if (first.top() > y) break;
            for (int column = 0; column < columnCount(); ++column)
                if (mWidget.CellOnScreen(row, column).contains(x, y)) return cellAt(row, column);
        }
        return nullptr;
    }
    QAccessibleInterface* focusChild() const override {
        // If the current place is no row, cellAt gives null.
        return mWidget.hasFocus() ? cellAt(mWidget.CurrentPlace(), 0) : QAccessibleWidget::focusChild();
    }
    void* interface_cast(QAccessible::InterfaceType type) override {
        if (type == QAccessible::TableInterface) return static_cast<QAccessibleTableInterface*>(this);
        return QAccessibleWidget::interface_cast(type);
    }

    QAccessibleInterface* caption() const override { return nullptr; }
    QAccessibleInterface* summary() const override { return nullptr; }
    QAccessibleInterface* cellAt(int row, int column) const override {
        bool const exists = row >= 0 && row < rowCount() && column >= 0 && column < columnCount();
        // Rows count from 0 without the header here, but child indexes include it.
        return exists ? child((row + HeaderRows()) * columnCount() + column) : nullptr;
    }
    QString columnDescription(int column) const override { return mWidget.ColumnName(column); }
    QString rowDescription(int row) const override {
        Row const found = GetTree() ? GetTree()->GetOpenedRow(unsigned(row)) : nullptr;
        return found ? ToQt(found->GetAccessibleName()) : QString();
    }
    int columnCount() const override { return GetTree() ? int(GetTree()->GetNumberOfColumns()) : 0; }
    int rowCount() const override { return GetTree() ? int(GetTree()->CountRows(true)) : 0; }

    // Whole rows are selected.
    QList<int> selectedRows() const override {
        QList<int> rows;
        for (int row = 0; row < rowCount(); ++row)
            if (isRowSelected(row)) rows << row;
        return rows;
    }
    QList<QAccessibleInterface*> selectedCells() const override {
        QList<QAccessibleInterface*> cells;
        for (int const row : selectedRows())
            for (int column = 0; column < columnCount(); ++column) cells << cellAt(row, column);
        return cells;
    }
    int selectedRowCount() const override { return int(selectedRows().size()); }
    int selectedCellCount() const override { return selectedRowCount() * columnCount(); }
    bool isRowSelected(int row) const override {
        return GetTree() && GetTree()->IsRowSelected(GetTree()->GetOpenedRow(unsigned(row)));
    }
    bool selectRow(int row) override {
        // False leaves the other selected rows as they are, as a click with Ctrl does.
        if (GetTree()) GetTree()->SelectRow(GetTree()->GetOpenedRow(unsigned(row)), false);
        // Read back from the tree, so the answer is what really came of the call.
        return isRowSelected(row);
    }
    bool unselectRow(int row) override {
        if (GetTree()) GetTree()->DeselectRow(GetTree()->GetOpenedRow(unsigned(row)));
        return !isRowSelected(row);
    }
    QList<int> selectedColumns() const override { return {}; }
    int selectedColumnCount() const override { return 0; }
    bool isColumnSelected(int) const override { return false; }
    bool selectColumn(int) override { return false; }
    bool unselectColumn(int) override { return false; }
    void modelChange(QAccessibleTableModelChangeEvent*) override {}

private:
    Tree* GetTree() const { return mWidget.GetTree(); }
    int HeaderRows() const { return mWidget.HasHeader() ? 1 : 0; }

    TreeWidget& mWidget;
    mutable QHash<int, QAccessible::Id> mCells;  // by their places among the children
};

QAccessibleInterface* MakeInterface(QString const&, QObject* object) {
    // Qt's web engine has objects that know no types, and a cast would crash. They are no widgets.
    auto* const tree = object && object->isWidgetType() ? dynamic_cast<TreeWidget*>(object) : nullptr;
    // Objects of other kinds go on to MakePopupInterface, so one installed factory serves both.
    return tree ? new Table(*tree) : MakePopupInterface(object);
}

}  // namespace

void TreeAccess::Install() { QAccessible::installFactory(MakeInterface); }

QString TreeAccess::TextIn(controls::UI_MultiColumnTreeRow const& row, unsigned column) {
    QStringList texts;
    Ptr<ui::UI_SubView> const cell = row.GetCellView(column);
    if (cell) CollectTexts(*cell, texts);
    if (column > 0) return texts.join(u' ');
    // What lies across all columns is read with the first one.
    auto* const whole = cell ? static_cast<ui::UI_SubView*>(cell->UI_GetParentNode()) : nullptr;
    for (size_t i = 0; whole && i < whole->GetChildCount(); ++i) {
        bool isCell = false;
        // Ends at the first column for which the row gives no view.
        for (unsigned other = 0; Ptr<ui::UI_SubView> const view = row.GetCellView(other); ++other)
            isCell = isCell || view == whole->GetChild(i);
        // Goes into the same list, so a text that the first cell already has is not read twice.
        if (!isCell) CollectTexts(*whole->GetChild(i), texts);
    }
    return texts.join(u' ');
}

void TreeAccess::TellChanges(TreeWidget& widget, Told& told) {
    // While nobody listens, `told` stays as it was, and the first call after that reports the
    // difference to then.
    if (!QAccessible::isActive() || !widget.GetTree()) return;
    Tree const& tree = *widget.GetTree();
    int const place = widget.CurrentPlace();
    Row const current = tree.GetOpenedRow(unsigned(place));
    Told const now{int(tree.CountRows(true)),    place, current.get(), current && current->IsOpen(), widget.hasFocus(),
                   tree.GetSelectedRows().size()};
    // Stored before an event goes out: if a listener's question leads back here, the same news is
    // not told again.
    Told const before = std::exchange(told, now);

    // Only the number of rows is compared; it is told first, as the indexes below count in the new
    // rows.
    if (now.rows != before.rows) {
        QAccessibleTableModelChangeEvent event(&widget, QAccessibleTableModelChangeEvent::ModelReset);
        QAccessible::updateAccessibility(&event);
    }
    // The child index of column 0, counted as in Table::cellAt: place 4 under a header with 3
    // columns gives (4 + 1) * 3 = 15.
    int const firstCell = (place + (widget.HasHeader() ? 1 : 0)) * int(tree.GetNumberOfColumns());
    // Focus is news when the current row changes or the keyboard comes to the tree. Opening is
    // told only otherwise, since a reader that hears of a newly focused cell asks for its state
    // anyway.
    if (now.hasFocus && current && (now.current != before.current || !before.hasFocus)) {
        QAccessibleEvent event(&widget, QAccessible::Focus);
        event.setChild(firstCell);
        QAccessible::updateAccessibility(&event);
    } else if (current && now.current == before.current && now.isOpen != before.isOpen) {
        // The bits name what has changed and not its new value, so `expanded` is set for closing
        // as well; the value comes from Cell::state().
        QAccessible::State changed;
        changed.expanded = true;
        QAccessibleStateChangeEvent event(&widget, changed);
        event.setChild(firstCell);
        QAccessible::updateAccessibility(&event);
    }
    // Moving a single selection from one row to another leaves the count at 1, so the current row
    // is compared as well.
    if (now.current != before.current || now.selected != before.selected) {
        QAccessibleEvent event(&widget, QAccessible::SelectionWithin);
        QAccessible::updateAccessibility(&event);
    }
}

}  // namespace qelui::native
