/*
 * Puts a tree control into a Qt scroll area: Qt's events for mouse, keys, drags and scrolling go
 * in, and header, scroll bars and drawing come out. The tree keeps the rows, the selection and the
 * column data; ReadTree copies its settings into the Qt parts, and LayoutAgain marks its layout
 * stale. While the widget sets header or bars itself, mReading is true, so that the signals this
 * causes are not taken for the user's doing. Points come in viewport coordinates, and ToContent
 * adds the scroll position before a row is looked up. The tree can be gone before the widget, so
 * event handlers test mTree before they use it.
 */
#include "platform/toolkit/native/TreeWidget.h"

#include <QApplication>
#include <QComboBox>
#include <QContextMenuEvent>
#include <QDropEvent>
#include <QHeaderView>
#include <QHelpEvent>
#include <QLineEdit>
#include <QPainter>
#include <QPointer>
#include <QScrollBar>
#include <QStandardItemModel>
#include <QStyleOption>
#include <algorithm>
#include <cmath>

#include "platform/toolkit/native/Drag.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/Painting.h"

namespace qelui::native {

using controls::Row;
using Tree = controls::UI_MultiColumnTree;

namespace {
// Goes on with the header over the scroll bar.
class HeaderEnd : public QWidget {
public:
    using QWidget::QWidget;

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        QStyleOption option;
        option.initFrom(this);
        style()->drawControl(QStyle::CE_HeaderEmptyArea, &option, &painter, this);
    }
};
}  // namespace

TreeWidget::TreeWidget(Tree& tree) : mTree(&tree) {
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::StrongFocus);
    viewport()->setBackgroundRole(QPalette::Base);
    // A control that was in use has kept its row alive on the way out of sight.
    connect(
        qApp, &QApplication::focusChanged, this,
        [this] {
            // More hosted than displayed is the sign of such a row. The connection is queued, so
            // the layout runs after the focus change and not in the middle of it.
            if (mTree && mTree->mHosted.size() > mTree->mDisplayed.size()) LayoutAgain();
        },
        Qt::QueuedConnection);
}

TreeWidget::~TreeWidget() {
    if (mTree) mTree->WidgetGone();
}

// ---- header and scroll bars

void TreeWidget::MakeHeader() {
    // Has no rows: it is there to give the header its sections and their names.
    mColumns = new QStandardItemModel(0, int(mTree->mColumns.size()), this);
    mHeader = new QHeaderView(Qt::Horizontal, this);
    mHeader->setModel(mColumns);
    // The style's own minimum would make narrow columns wider than the tree has them.
    mHeader->setMinimumSectionSize(1);
    mHeader->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    mHeader->setFocusPolicy(Qt::NoFocus);
    // The tree counts sort columns from 1 and Qt counts sections from 0. This comes before the
    // connections below, so it sorts nothing.
    mHeader->setSortIndicator(int(mTree->mHeader->mSortColumn) - 1, Qt::AscendingOrder);
    mHeaderEnd = new HeaderEnd(this);
    addScrollBarWidget(mHeaderEnd, Qt::AlignTop);
    connect(mHeader, &QHeaderView::sectionResized, this, [this](int index, int, int width) {
        // Qt names the section by its fixed index, but the tree wants the position where it stands
        // now. sectionMoved gives positions already.
        if (mTree && !mReading) mTree->ColumnResizedByUser(unsigned(mHeader->visualIndex(index)), float(width));
    });
    connect(mHeader, &QHeaderView::sectionMoved, this, [this](int, int from, int to) {
        if (mTree && !mReading) mTree->ColumnMovedByUser(unsigned(from), unsigned(to));
    });
    connect(mHeader, &QHeaderView::sortIndicatorChanged, this, [this](int index, Qt::SortOrder order) {
        // The Qt header outlives the tree's: when that is taken away, mHeader is merely hidden.
        if (!mTree || !mTree->mHeader || mReading) return;
        mTree->mHeader->mSortColumn = unsigned(index) + 1;
        mTree->mHeader->mSortAscending = order == Qt::AscendingOrder;
        mTree->SortTree();
    });
}

void TreeWidget::ReadTree() {
    if (!mTree) return;
    mReading = true;
    setAcceptDrops(bool(mTree->mDropSupport));
    verticalScrollBar()->setSingleStep(int(mTree->mRowHeight));
    horizontalScrollBar()->setSingleStep(int(mTree->mRowHeight));

    auto const* const header = mTree->mHeader;
    // The top margin is the header's room and the bottom one that of the covered foot. RowsArea()
    // reads both, so they are set before the header gets its width from it.
    setViewportMargins(0, header ? int(mTree->mRowHeight) : 0, 0, int(mTree->mCoveredFoot));
    if (header && !mHeader) MakeHeader();
    if (mHeader) {
        mHeader->setVisible(header != nullptr);
        mHeaderEnd->setVisible(header != nullptr);
        mHeaderEnd->setFixedHeight(int(mTree->mRowHeight));
    }
    if (header) {
        for (int position = 0; position < int(mTree->mColumns.size()); ++position) {
            auto const& column = mTree->mColumns[size_t(position)];
            // Ids count from 1 and stay with a column, wherever it is moved.
            int const index = int(column.id) - 1;
            mColumns->setHeaderData(index, Qt::Horizontal, ToQt(column.name));
            // From left to right, a moved section always comes from further right, so finished
            // positions stay as they are. For ids 3, 1, 2 the first step takes section 2 to the
            // front, and the other two already stand right.
            mHeader->moveSection(mHeader->visualIndex(index), position);
            mHeader->resizeSection(index, int(std::lround(column.width)));
        }
        mHeader->setSectionsMovable(header->mMovable);
        mHeader->setSectionResizeMode(header->mResizable ? QHeaderView::Interactive : QHeaderView::Fixed);
        mHeader->setSortIndicatorShown(header->mShowsSortIndicator);
        mHeader->setSectionsClickable(header->mShowsSortIndicator);
        mHeader->setGeometry(0, 0, RowsArea().width(), int(mTree->mRowHeight));
    }
    mReading = false;
}

// The space left for rows, in the widget's coordinates. It is worked out from the content size, so
// SetContentSize can use it before it has set the scroll bars.
QRect TreeWidget::RowsArea() const {
    int const header = viewportMargins().top(), bar = verticalScrollBar()->sizeHint().width();
    QSize const whole(width(), std::max(height() - header - viewportMargins().bottom(), 0));
    QSize area = whole;
    // Each bar takes space that may make the other one necessary.
    for (int i = 0; i < 2; ++i) {
        // The second round matters: with bars of 15, an area of 100 x 100 and a content of 120 x
        // 90, the first round finds the width too small and cuts the height to 85. Only then is 90
        // too high, and the width becomes 85 too.
        area.setWidth(std::max(whole.width() - (mContentSize.height() > area.height() ? bar : 0), 0));
        area.setHeight(std::max(whole.height() - (mContentSize.width() > area.width() ? bar : 0), 0));
    }
    return QRect(QPoint(0, header), area);
}

void TreeWidget::SetContentSize(QSize size) {
    mReading = true;
    // Must come before RowsArea(), which reads it.
    mContentSize = size;
    QSize const area = RowsArea().size();
    horizontalScrollBar()->setPageStep(area.width());
    horizontalScrollBar()->setRange(0, std::max(size.width() - area.width(), 0));
    // One row less than fits, so a row seen before stays in sight after a page. At least 1, even
    // if the area is lower than a row.
    verticalScrollBar()->setPageStep(std::max(area.height() - int(mTree->mRowHeight), 1));
    // A smaller range may move the bar's value and so call scrollContentsBy, which mReading keeps
    // from asking for another layout.
    verticalScrollBar()->setRange(0, std::max(size.height() - area.height(), 0));
    mReading = false;
}

QPoint TreeWidget::ScrollPosition() const { return {horizontalScrollBar()->value(), verticalScrollBar()->value()}; }

void TreeWidget::ScrollTo(int y) {
    mReading = true;
    verticalScrollBar()->setValue(y);
    mReading = false;
}

void TreeWidget::scrollContentsBy(int, int) {
    // The header follows sideways in any case, also when the widget has moved the bars itself; the
    // rows are laid out again only for others' scrolling.
    if (mHeader) mHeader->setOffset(horizontalScrollBar()->value());
    if (!mReading) LayoutAgain();
}

void TreeWidget::LayoutAgain() {
    if (!mTree) return;
    Tree::Change const change(mTree);
    mTree->mLayoutStale = true;
}

// Runs from the event loop, outside whatever is going on now; Qt drops the call if the widget dies
// before.
void TreeWidget::SettleLater() { QMetaObject::invokeMethod(this, &TreeWidget::LayoutAgain, Qt::QueuedConnection); }

void TreeWidget::showEvent(QShowEvent*) { LayoutAgain(); }

void TreeWidget::resizeEvent(QResizeEvent*) {
    NodeWidget::Placing const placing(*this);
    if (mHeader && mTree) mHeader->setGeometry(0, 0, RowsArea().width(), int(mTree->mRowHeight));
    LayoutAgain();
}

void TreeWidget::paintEvent(QPaintEvent* event) {
    if (!mTree) return;
    QPainter painter(viewport());
    // The tree draws in coordinates that begin above the header, the painter in those of the
    // viewport. With a header of 20, the tree's y of 20 comes to lie at the viewport's 0.
    painter.translate(-viewport()->pos());
    PainterSketchling sketchling(painter);
    mPainted = event->rect();
    Dispatch("drawing", *mTree, [&] { mTree->UI_Draw(&sketchling); });
}

bool TreeWidget::viewportEvent(QEvent* event) {
    if (event->type() == QEvent::ToolTip && mTree) {
        auto const& help = static_cast<QHelpEvent const&>(*event);
        Row const row = mTree->RowAt(ToContent(help.pos()));
        PointF const point{float(help.pos().x()), float(help.pos().y())};
        if (row && row->mOnScreen && NodeWidget::ShowToolTip(*row->mView, point, help.globalPos())) return true;
    }
    // A child that was only just added is still under construction, and qobject_cast would not
    // know its class. Once polished, it is complete.
    if (event->type() == QEvent::ChildPolished) {
        QObject* const child = static_cast<QChildEvent&>(*event).child();
        child->installEventFilter(this);
        // focusNextPrevChild leads to it.
        auto* const control = qobject_cast<QWidget*>(child);
        // Click focus takes the control out of Qt's own Tab order. One that takes no focus is left
        // so, and focusNextPrevChild passes over it.
        if (control && control->focusPolicy() != Qt::NoFocus) control->setFocusPolicy(Qt::ClickFocus);
        // Edit fields would take a text or file that is meant for the tree.
        if (auto* const edit = qobject_cast<QLineEdit*>(child)) edit->setAcceptDrops(false);
        // Reaches edit fields inside another control, such as that of an editable combo box.
        for (QLineEdit* const edit : child->findChildren<QLineEdit*>()) edit->setAcceptDrops(false);
    }
    return QAbstractScrollArea::viewportEvent(event);
}

// Keys by which a closed popup would change its value. Only those that open it are its own.
static bool StepsPopup(QObject const* object, QEvent const& event) {
    auto const* const popup = qobject_cast<QComboBox const*>(object);
    // An editable popup needs its keys for typing.
    if (!popup || popup->isEditable() || event.type() != QEvent::KeyPress) return false;
    auto const& key = static_cast<QKeyEvent const&>(event);
    bool const opens = key.key() == Qt::Key_Space || key.key() == Qt::Key_F4 || key.modifiers() & Qt::AltModifier;
    // Tab and Backtab are let through as well, since they move the focus and change no value.
    return !opens && key.key() != Qt::Key_Tab && key.key() != Qt::Key_Backtab;
}

// Who goes through the rows, by wheel or by key, must not change the popup that he comes by.
bool TreeWidget::eventFilter(QObject* object, QEvent* event) {
    // Only what stands directly in the viewport is held to this rule.
    bool const isScrollBar = object->parent() != viewport();
    bool const isForRows = event->type() == QEvent::Wheel || StepsPopup(object, *event);
    if (!isForRows || isScrollBar) return QAbstractScrollArea::eventFilter(object, event);
    // Ignored and yet filtered: the control does not see the event, and Qt offers it to the
    // parents, where it reaches the tree.
    event->ignore();
    return true;
}

// ---- screen readers

QString TreeWidget::ColumnName(int column) const {
    bool const exists = mTree && column >= 0 && column < int(mTree->mColumns.size());
    return exists ? ToQt(mTree->mColumns[size_t(column)].name).trimmed() : QString();
}

// Needs a tree and an existing row and column; Cell::rect asks isValid() first. Row -1 is the
// header.
QRect TreeWidget::CellOnScreen(int row, int column) const {
    RectF cell{0, 0, mTree->GetColumnWidth(unsigned(column)), mTree->mRowHeight};
    // Adds up the header's columns: after widths of 100 and 50, column 2 begins at 150. For a real
    // row the next line replaces the result.
    for (int before = 0; before < column; ++before) cell.x += mTree->GetColumnWidth(unsigned(before));
    if (row >= 0) cell = mTree->GetOpenedRow(unsigned(row))->GetCellRect(unsigned(column));
    PointF const corner = mTree->ContentToTree({cell.x, cell.y});
    // The header scrolls sideways with the rows but not up and down, so its y stays 0.
    QPoint const place(int(corner.x), row < 0 ? 0 : int(corner.y));
    return QRect(mapToGlobal(place), QSize(int(cell.width), int(cell.height)));
}

// ---- mouse

PointF TreeWidget::ToContent(QPointF point) const {
    // A point at y 5 of a viewport scrolled down by 200 lies at 205 of the content.
    QPointF const content = point + ScrollPosition();
    return {float(content.x()), float(content.y())};
}

bool TreeWidget::PressTriangle(QPointF viewportPoint) {
    PointF const point = ToContent(viewportPoint);
    // Rows are equally high, so y alone names the row: 45 at a height of 20 gives row 2. A
    // negative y counts as 0, as it could not become an unsigned number.
    Row const row = mTree->GetOpenedRow(unsigned(std::max(point.y / mTree->mRowHeight, 0.f)));
    if (!row || !mTree->HasTriangle(*row) || !mTree->GetTriangleRectOf(*row).Contains(point)) return false;
    mTree->ToggleByUser(row);
    return true;
}

// Callbacks for what the user does may run a dialog or a whole drag. The tree goes on meanwhile, so none of them runs
// inside a change, and nobody looks at this widget afterwards: it may have gone.

void TreeWidget::mousePressEvent(QMouseEvent* event) {
    mPress = {};
    if (!mTree || event->button() != Qt::LeftButton) return;
    Hold const hold(*mTree);
    // A press on the triangle opens or closes the row and leaves the selection alone.
    if (!PressTriangle(event->position())) PressRow(mTree->RowAt(ToContent(event->position())), *event);
}

void TreeWidget::PressRow(Row row, QMouseEvent const& event) {
    bool const extends = event.modifiers() & Qt::ShiftModifier, toggles = event.modifiers() & Qt::ControlModifier;
    if (!row) {
        // A press beside the rows clears the selection, but with Shift or Ctrl the user is still
        // building one.
        if (!extends && !toggles) mTree->DeselectAllRows();
        return;
    }
    // Noted before the callback below, because mouse moves and the release work with it.
    mPress = {row, event.position().toPoint(), !extends && !toggles};
    if (mPress.isPlain) {
        QPointer<TreeWidget> const still(this);
        Tree::Tell(mTree->mClickDown, row, ToContent(event.position()), ModKeys(event.modifiers()));
        // The callback may have deleted this widget or its tree; without the test, the lines below
        // would use them.
        if (!still || !mTree) return;
    }
    // If the tree allows one row only, Shift goes on below like a plain press.
    if (extends && mTree->mSeveral) return mTree->SelectUpTo(row);
    // A selected row may be the beginning of a drag with all of them.
    if (mTree->IsRowSelected(row))
        mPress.onRelease = toggles ? Press::kDeselect : Press::kSelectAlone;
    else
        mTree->SelectRow(row, !toggles);
}

void TreeWidget::mouseMoveEvent(QMouseEvent* event) {
    if (!mTree || !(event->buttons() & Qt::LeftButton) || !mTree->IsRowSelected(mPress.row)) return;
    QPoint const moved = event->position().toPoint() - mPress.point;
    if (moved.manhattanLength() < QApplication::startDragDistance()) return;
    // Cleared before the callback, which may last for a whole drag, so the release at its end
    // finds no click to finish.
    mPress = {};
    Hold const hold(*mTree);
    Tree::Tell(mTree->mDragSelection);
}

void TreeWidget::mouseReleaseEvent(QMouseEvent* event) {
    Press const press = std::exchange(mPress, {});
    // The row may have been removed between press and release.
    if (!mTree || event->button() != Qt::LeftButton || !mTree->Holds(press.row)) return;
    Tree& tree = *mTree;
    Hold const hold(tree);
    // Worked out before the selection changes, as that may scroll the rows or end this widget.
    // From here on only locals are used.
    PointF const point = ToContent(event->position());
    if (press.onRelease == Press::kSelectAlone) tree.SelectRow(press.row, true);
    if (press.onRelease == Press::kDeselect) tree.DeselectRow(press.row);
    // Asked again, since what the selection has set off may have removed the row.
    if (press.isPlain && tree.Holds(press.row)) {
        Tree::Tell(tree.mClickUp, press.row, point, ModKeys(event->modifiers()));
    }
}

void TreeWidget::mouseDoubleClickEvent(QMouseEvent* event) {
    mPress = {};
    if (!mTree || event->button() != Qt::LeftButton) return;
    Hold const hold(*mTree);
    // Qt sends this event in place of the second press, so without this line two quick clicks on a
    // triangle would count as one.
    if (PressTriangle(event->position())) return;
    PointF const point = ToContent(event->position());
    Tree::Tell(mTree->mDoubleClicked, mTree->RowAt(point), point, ModKeys(event->modifiers()));
}

void TreeWidget::contextMenuEvent(QContextMenuEvent* event) {
    if (!mTree) return;
    mPress = {};
    Hold const hold(*mTree);
    Row row = mTree->RowAt(ToContent(event->pos()));
    PointF point = mTree->ContentToTree(ToContent(event->pos()));
    // The pointer may be anywhere when the menu key is pressed, so the menu belongs to the current
    // row, at the lower left corner of its first cell. The row is scrolled into view first,
    // because ContentToTree depends on the scroll position.
    if (event->reason() == QContextMenuEvent::Keyboard) {
        row = mTree->GetOpenedRow(unsigned(mTree->GetCurrentPlace()));
        mTree->ScrollRowIntoView(row);
        RectF const cell = row ? row->GetCellRect(0) : RectF{};
        point = mTree->ContentToTree({cell.x, cell.y + cell.height});
    }
    Tree::Tell(mTree->mContextMenu, row, point);
}

// ---- keyboard

void TreeWidget::keyPressEvent(QKeyEvent* event) {
    if (!mTree) return event->ignore();
    Tree::Change const change(mTree);
    // A key that HandleKey does not want stays ignored, and Qt offers it to the parent.
    event->setAccepted(HandleKey(*event));
    // A link in a row leaves the arrow keys to the tree.
    if (event->isAccepted()) setFocus(Qt::OtherFocusReason);
}

// Returns whether the key was used. Up, Down and the page keys may name places outside the rows,
// which MoveTo brings back to the first or last one.
bool TreeWidget::HandleKey(QKeyEvent const& event) {
    int const count = int(mTree->CountRows(true)), place = mTree->GetCurrentPlace();
    // MoveTo relies on this: without rows, its clamp would have an upper limit of -1 below the
    // lower one.
    if (count == 0) return false;
    Row const row = place < 0 ? nullptr : mTree->GetOpenedRow(unsigned(place));
    // An area of 205 with rows of 20 holds 10 whole ones, so a page is 9 and one row stays in
    // sight.
    int const page = std::max(int(float(RowsArea().height()) / mTree->mRowHeight) - 1, 1);
    bool const isCommand = event.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    // Left empty for commands, which makes FindTyped refuse them.
    QString const letter = isCommand ? QString() : event.text();
    // Within a name that is being typed, a space is a letter of it; otherwise it selects, below.
    if (event.key() == Qt::Key_Space && IsTyping()) return FindTyped(letter);
    switch (event.key()) {
        case Qt::Key_Up: MoveTo(place - 1, event.modifiers()); return true;
        case Qt::Key_Down: MoveTo(place + 1, event.modifiers()); return true;
        case Qt::Key_PageUp: MoveTo(place - page, event.modifiers()); return true;
        case Qt::Key_PageDown: MoveTo(place + page, event.modifiers()); return true;
        case Qt::Key_Home: MoveTo(0, event.modifiers()); return true;
        case Qt::Key_End: MoveTo(count - 1, event.modifiers()); return true;
        // The first press opens the row, the next one goes on to the row after it.
        case Qt::Key_Right:
            if (!row || !mTree->HasTriangle(*row)) return false;
            if (row->IsOpen())
                MoveTo(place + 1, event.modifiers());
            else
                mTree->ToggleByUser(row);
            return true;
        // Closes an open row, and from any other goes up to its parent. At the top level nothing
        // moves, but the key still counts as used.
        case Qt::Key_Left:
            if (!row) return false;
            if (row->IsOpen() && mTree->HasTriangle(*row))
                mTree->ToggleByUser(row);
            else if (Row const parent = row->GetParentRow())
                MoveTo(mTree->GetOpenedRowIndex(parent), event.modifiers());
            return true;
        case Qt::Key_Space:
            if (!row) return false;
            // Ctrl turns this row on or off and keeps the others; without it the row is selected
            // alone.
            if (event.modifiers() & Qt::ControlModifier && mTree->IsRowSelected(row))
                mTree->DeselectRow(row);
            else
                mTree->SelectRow(row, !(event.modifiers() & Qt::ControlModifier));
            return true;
        default:
            if (!event.matches(QKeySequence::SelectAll)) return FindTyped(letter);
            mTree->SelectAllRows();
            return true;
    }
}

bool TreeWidget::IsTyping() const {
    return mSinceTyped.isValid() && mSinceTyped.elapsed() < QApplication::keyboardInputInterval();
}

// Letters that come quickly are the beginning of one name. The same letter again goes on to the next such row.
bool TreeWidget::FindTyped(QString const& letter) {
    // Keys such as Escape give no printable character and are left to others.
    if (letter.isEmpty() || !letter[0].isPrint()) return false;
    // Asked before the clock starts again, or the pause since the last letter would be lost.
    if (!IsTyping()) mTyped.clear();
    mSinceTyped.start();
    mTyped += letter;
    // "aa" counts as one letter repeated and looks for "a"; "an" is looked for as it stands.
    bool const isOneLetter = mTyped.count(mTyped[0], Qt::CaseInsensitive) == mTyped.size();
    QString const wanted = isOneLetter ? mTyped.first(1) : mTyped;
    int const count = int(mTree->CountRows(true)), current = mTree->GetCurrentPlace();
    // A single letter starts behind the current row: with 5 rows and current row 3 it tries 4, 0,
    // 1, 2, 3. A longer beginning starts at the current row, which may stay if it still fits.
    int const from = isOneLetter ? current + 1 : std::max(current, 0);
    for (int i = 0; i < count; ++i) {
        int const place = (from + i) % count;
        Row const row = mTree->GetOpenedRow(unsigned(place));
        if (!ToQt(row->GetAccessibleName()).startsWith(wanted, Qt::CaseInsensitive)) continue;
        MoveTo(place, {});
        return true;
    }
    return false;
}

void TreeWidget::MoveTo(int place, Qt::KeyboardModifiers keys) {
    Row const row = mTree->GetOpenedRow(unsigned(std::clamp(place, 0, int(mTree->CountRows(true)) - 1)));
    // Shift extends the selection up to the row, and Ctrl moves only the current row and selects
    // nothing.
    if (keys & Qt::ShiftModifier && mTree->mSeveral)
        mTree->SelectUpTo(row);
    else if (!(keys & Qt::ControlModifier))
        mTree->SelectRow(row, true);
    mTree->mCurrent = row;
    // A selected row can be seen anyway; after a move with Ctrl the current row needs a mark of
    // its own.
    mTree->mShowsCurrent = !mTree->IsRowSelected(row);
    mTree->ScrollRowIntoView(row);
}

// Qt sets this attribute on a window when the focus was moved by key, so a mere click shows no
// focus.
bool TreeWidget::ShowsFocus() const { return hasFocus() && window()->testAttribute(Qt::WA_KeyboardFocusChange); }

// The Tab key goes from the tree through the controls of the current row and out again. Those of all rows would be
// hundreds.
bool TreeWidget::focusNextPrevChild(bool next) {
    QWidget* const focus = window()->focusWidget();
    if (!mTree || !focus) return QAbstractScrollArea::focusNextPrevChild(next);
    auto const placeOf = [&](QWidget const* control) {
        // The row in which the middle of a control lies: a centre at y 30, scrolled by 40, with
        // rows of 20 gives 70 / 20 = 3.
        return int(ToContent(control->geometry().center()).y / mTree->mRowHeight);
    };
    // From a control, the row is the one where that control stands, even if another row is
    // current.
    int const place = focus == this ? mTree->GetCurrentPlace() : placeOf(focus);
    // Done before the search, which takes visible controls only.
    if (focus == this && next) mTree->ScrollRowIntoView(mTree->GetOpenedRow(unsigned(place)));

    QList<QWidget*> stops = viewport()->findChildren<QWidget*>(QString(), Qt::FindDirectChildrenOnly);
    stops.removeIf([&](QWidget const* control) {
        return placeOf(control) != place || !control->isVisible() || !control->isEnabled() ||
               control->focusPolicy() == Qt::NoFocus;
    });
    // Children come in the order in which they were made, but Tab should go from left to right.
    std::sort(stops.begin(), stops.end(), [](auto* a, auto* b) { return a->x() < b->x(); });
    stops.prepend(this);
    // With the tree, A and B as stops, Tab on B gives 3 and Backtab on the tree gives -1; both lie
    // outside the list, and the focus leaves the tree.
    qsizetype const to = stops.indexOf(focus) + (next ? 1 : -1);
    if (to >= 0 && to < stops.size()) {
        stops[to]->setFocus(next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
        return true;
    }
    // Qt has put the control behind all others of the window.
    if (focus != this) setTabOrder(this, focus);
    return QAbstractScrollArea::focusNextPrevChild(next);
}

// ---- drops

bool TreeWidget::event(QEvent* event) {
    switch (event->type()) {
        case QEvent::DragEnter:
        case QEvent::DragMove:
        case QEvent::DragLeave:
        case QEvent::Drop:
            // From the header down it is one place, in the tree's own coordinates.
            if (mTree && !RefuseDrag(*this, *event)) HandleDrag(*event);
            // Also when the drag was refused, so these events never reach the scroll area's own
            // handling.
            return true;
        case QEvent::FocusIn:
        case QEvent::FocusOut:
            viewport()->update();
            TellScreenReader();
            return QAbstractScrollArea::event(event);
        default: return QAbstractScrollArea::event(event);
    }
}

void TreeWidget::HandleDrag(QEvent& event) {
    Hold const hold(*mTree);
    int effect = 0;
    if (event.type() == QEvent::DragLeave || event.type() == QEvent::Drop) mDragScroll.stop();
    // May be called when this widget has gone, hence the QPointer. The tree then gets the same
    // notice as from a real leave.
    NoticeLostDrag(event, [still = QPointer(this)] {
        QDragLeaveEvent left;
        if (still && still->mTree) still->HandleDrag(left);
    });
    if (event.type() == QEvent::DragLeave) {
        ReceivedData none(nullptr);
        mTree->HandleDrag(Tree::left, {}, none, effect);
        return;
    }
    // Enter and move events derive from QDropEvent, but a leave event does not, so it has to be
    // dealt with above.
    auto& drop = static_cast<QDropEvent&>(event);
    ReceivedData data(drop.mimeData());
    PointF const point{float(drop.position().x()), float(drop.position().y())};
    auto const action = event.type() == QEvent::Drop        ? Tree::drop
                        : event.type() == QEvent::DragEnter ? Tree::entered
                                                            : Tree::over;
    bool const accepted = mTree->HandleDrag(action, point, data, effect);
    AnswerDrop(drop, accepted, effect);
    // Without this Qt sends no moves, which may be over a place that takes the drag.
    if (action == Tree::entered) drop.accept();
    // After a drop there is nothing to repeat or scroll, and the tree's callback may have ended
    // this widget.
    if (action == Tree::drop) return;
    // Kept for timerEvent, which repeats the move while the pointer rests. The data still belongs
    // to the drag.
    mLastMove = {drop.position().toPoint(), drop.possibleActions(), drop.mimeData(), drop.buttons(), drop.modifiers()};
    ScrollAtEdge(mLastMove.point);
}

void TreeWidget::ScrollAtEdge(QPoint point) {
    int const edge = int(mTree->mRowHeight);
    QRect const rows = RowsArea();
    // The zones that scroll are one row high: with rows from y 20 and a height of 20, a point at
    // 30 scrolls up.
    bool const up = rows.contains(point) && point.y() < rows.top() + edge;
    bool const down = rows.contains(point) && point.y() > rows.bottom() - edge;
    // -1 is up and 1 is down. In an area so low that both zones overlap, they cancel out to 0.
    int const step = down - up;
    // A new direction starts slowly again.
    if (step != mDragScrollStep) mDragScrolls = 0;
    mDragScrollStep = step;
    // A running timer is not started anew, or moves that come faster than its 60 milliseconds
    // would put it off again and again.
    if (step == 0)
        mDragScroll.stop();
    else if (!mDragScroll.isActive())
        mDragScroll.start(60, this);
}

void TreeWidget::timerEvent(QTimerEvent* event) {
    if (event->timerId() != mDragScroll.timerId() || !mTree) return QAbstractScrollArea::timerEvent(event);
    // Faster with time: there may be thousands of rows.
    int const rows = 1 + mDragScrolls++ / 15;
    int const before = verticalScrollBar()->value();
    verticalScrollBar()->setValue(before + mDragScrollStep * rows * int(mTree->mRowHeight));
    // The bar did not move, so the end is reached.
    if (verticalScrollBar()->value() == before) return mDragScroll.stop();
    // Another row is under the pointer now, and while that rests no event comes.
    if (!mLastMove.data) return;
    QDragMoveEvent move(mLastMove.point, mLastMove.actions, mLastMove.data, mLastMove.buttons, mLastMove.keys);
    // Treated like a real move, so the tree marks the new row, and ScrollAtEdge decides whether
    // scrolling goes on.
    HandleDrag(move);
}

}  // namespace qelui::native
