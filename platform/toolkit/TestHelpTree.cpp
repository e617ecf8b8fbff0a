/*
 * Lets a test work a multi-column tree and play drags by sending the events itself. Helpers turn
 * rows and header positions into points in a viewport, which the User methods pass to the input
 * functions. A drag talks to the window under the point: Over sends enter and move, Drop repeats
 * Over and then sends the drop, and Leave ends a drag that was not dropped. The window that was
 * entered is remembered between these calls, so that it is not entered twice or left twice.
 */
#include <QApplication>
#include <QDragEnterEvent>
#include <QHeaderView>
#include <QMimeData>
#include <QWindow>
#include <algorithm>
#include <memory>
#include <stdexcept>

#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Drag.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/TestInput.h"

namespace qelui::testhelp {

using controls::Row;
using controls::UI_MultiColumnTree;
using native::NodeWidget;
namespace hand = native::testinput;

namespace {

// The cast is unchecked and relies on the tree's widget being a scroll area.
QAbstractScrollArea& AreaOf(UI_MultiColumnTree& tree) {
    return static_cast<QAbstractScrollArea&>(*native::GetWidget(tree));
}

QHeaderView& HeaderOf(UI_MultiColumnTree& tree) {
    auto* const header = AreaOf(tree).findChild<QHeaderView*>();
    if (!header || !header->isVisible()) throw std::runtime_error("the tree shows no header");
    return *header;
}

// The position counts columns as they are shown, so it is mapped to Qt's logical index, which
// stays with a column when it is moved. A section that begins at 100 and is 80 wide gives x = 140.
QPoint MiddleOf(QHeaderView const& header, unsigned position) {
    int const index = header.logicalIndex(int(position));
    return {header.sectionViewportPosition(index) + header.sectionSize(index) / 2, header.height() / 2};
}

// In the viewport, beside the controls of that cell.
QPoint PointOf(UI_MultiColumnTree& tree, Row const& row, unsigned position) {
    // Scrolling comes first, since the point computed below depends on where the row is shown.
    tree.ScrollRowIntoView(row);
    if (!tree.IsRowVisible(row)) throw std::runtime_error("the tree does not show that row");
    QWidget const& viewport = *AreaOf(tree).viewport();
    RectF const cell = row->GetCellRect(position);
    PointF const corner = tree.ContentToTree({cell.x, cell.y});
    int const y = int(corner.y + cell.height / 2) - viewport.y();
    int const left = int(corner.x), right = std::min(int(corner.x + cell.width), viewport.width() - 1);
    // Goes right from the middle to the first spot without a child widget. In a wide enough
    // viewport, a cell at 100 that is 80 wide is searched from 140 to 179; if controls cover all
    // of that, its left edge at 100 is used.
    for (int x = (left + right) / 2; x < right; ++x) {
        if (!viewport.childAt(x, y)) return {x, y};
    }
    return {left, y};
}

}  // namespace

void User::ClickRow(UI_MultiColumnTree& tree, Row row, unsigned position, unsigned char modKeys) {
    QPoint const point = PointOf(tree, row, position);
    hand::Click(*AreaOf(tree).viewport(), point, Qt::LeftButton, native::ToQtKeys(modKeys));
}

void User::DoubleClickRow(UI_MultiColumnTree& tree, Row row) {
    QPoint const point = PointOf(tree, row, 0);
    hand::DoubleClick(*AreaOf(tree).viewport(), point);
}

void User::ContextMenu(UI_MultiColumnTree& tree, Row row) {
    QWidget& viewport = *AreaOf(tree).viewport();
    // The bottom left corner serves as the empty area, so the rows must not reach down to it.
    QPoint const point = row ? PointOf(tree, row, 0) : viewport.rect().bottomLeft();
    hand::Click(viewport, point, Qt::RightButton);
}

void User::ClickHeader(UI_MultiColumnTree& tree, unsigned position) {
    QHeaderView& header = HeaderOf(tree);
    hand::Click(*header.viewport(), MiddleOf(header, position));
}

void User::MoveColumn(UI_MultiColumnTree& tree, unsigned from, unsigned to) {
    QHeaderView& header = HeaderOf(tree);
    // Ends two pixels past the middle of the target column, in the direction of travel, so that
    // the header counts it as passed. The first move is twice the drag distance, 20 pixels for a
    // distance of 10, and so begins the drag.
    QPoint const beyond(from < to ? 2 : -2, 0);
    QPoint const start = MiddleOf(header, from), end = MiddleOf(header, to) + beyond;
    hand::Press(*header.viewport(), start);
    hand::Move(*header.viewport(), start + beyond * QApplication::startDragDistance());
    hand::Move(*header.viewport(), end);
    hand::Release(*header.viewport(), end);
}

void User::ResizeColumn(UI_MultiColumnTree& tree, unsigned position, float width) {
    QHeaderView& header = HeaderOf(tree);
    int const index = header.logicalIndex(int(position)), size = header.sectionSize(index);
    // The last pixel of the section is where the mouse takes hold of its border. A section at 100
    // that is 80 wide is held at 179, and a wanted width of 120 moves that by 40 to 219.
    QPoint const edge(header.sectionViewportPosition(index) + size - 1, header.height() / 2);
    QPoint const end = edge + QPoint(int(width) - size, 0);
    hand::Move(*header.viewport(), edge);
    hand::Press(*header.viewport(), edge);
    hand::Move(*header.viewport(), end);
    hand::Release(*header.viewport(), end);
}

int User::Drag::Over(ui::UI_Node& target, PointF point) {
    QWidget* const widget = NodeWidget::NearestWidget(target);
    if (!widget || !widget->isVisible() || !NodeWidget::IsVisible(target)) {
        throw std::runtime_error("the drag's target is not shown");
    }
    QWindow* const under = widget->window()->windowHandle();
    QPoint const at = under->mapFromGlobal(NodeWidget::ToScreen(target, point));
    // Only a mouse that really moves tells Qt which keys are down.
    for (int const aside : {1, 0}) hand::Move(*widget->window(), at + QPoint(aside, 0), native::ToQtKeys(modKeys));
    std::shared_ptr<QMimeData> const mime(native::MakeMimeData(data));
    content = mime;
    Qt::DropActions const actions = native::ToDropActions(allowed);
    // An enter event is sent when the pointer comes to another window, after the former one has
    // been left. Going from node to node within one window sends moves alone.
    if (window != under) {
        Leave();
        window = under;
        QDragEnterEvent enter(at, actions, mime.get(), Qt::LeftButton, native::ToQtKeys(modKeys));
        QCoreApplication::sendEvent(under, &enter);
    }
    QDragMoveEvent move(at, actions, mime.get(), Qt::LeftButton, native::ToQtKeys(modKeys));
    QCoreApplication::sendEvent(under, &move);
    return move.isAccepted() ? native::FromDropAction(move.dropAction()) : datatransfer::kNoDrop;
}

int User::Drag::Drop(ui::UI_Node& target, PointF point) {
    // The move to the same place comes first, and its answer decides whether a drop is sent at
    // all.
    effect = Over(target, point);
    if (effect == datatransfer::kNoDrop) {
        Leave();
        return effect;
    }
    // Cleared before the drop is sent, so that the Leave which DragRows calls afterwards does
    // nothing.
    auto* const under = static_cast<QWindow*>(std::exchange(window, nullptr));
    QPoint const at = under->mapFromGlobal(NodeWidget::ToScreen(target, point));
    std::unique_ptr<QMimeData> const mime(native::MakeMimeData(data));
    QDropEvent drop(at, native::ToDropActions(allowed), mime.get(), Qt::LeftButton, native::ToQtKeys(modKeys));
    QCoreApplication::sendEvent(under, &drop);
    // The answer to the drop replaces the answer to the move, and may still be a refusal.
    effect = drop.isAccepted() ? native::FromDropAction(drop.dropAction()) : datatransfer::kNoDrop;
    return effect;
}

void User::Drag::Leave() {
    if (!window) return;
    QDragLeaveEvent leave;
    QCoreApplication::sendEvent(static_cast<QWindow*>(std::exchange(window, nullptr)), &leave);
}

void User::DragRows(UI_MultiColumnTree& tree, std::function<void(Drag&)> moves) {
    controls::Rows const selected = tree.GetSelectedRows();
    if (selected.empty()) throw std::runtime_error("no row is selected");
    QWidget& viewport = *AreaOf(tree).viewport();
    tree.ScrollRowIntoView(selected.front());
    RunEvents();  // rows that were out of sight get their controls
    // A press on a control would be for that control.
    QPoint start = PointOf(tree, selected.front(), 0);
    // When a control covers the point, this searches the same height from the right edge leftwards
    // for a free spot. If there is none, x ends at 0.
    for (int x = viewport.width() - 1; x >= 0 && viewport.childAt(start); --x) start.setX(x);
    bool ran = false;
    // Stands in for the native drag while the mouse moves below. The tree gets back the effect of
    // the last drop, or kNoDrop when there was none.
    auto const former = native::SetDragRunner([&](datatransfer::OS_SendData const& data, int allowed) {
        ran = true;
        Drag drag{data, allowed};
        moves(drag);
        drag.Leave();
        return drag.effect;
    });
    hand::Press(viewport, start);
    // Twice the drag distance, so that the move counts as a drag. The runner has to be called
    // before the next line puts the former one back, and ran records whether it was.
    hand::Move(viewport, start + QPoint(0, 2 * QApplication::startDragDistance()));
    native::SetDragRunner(former);
    hand::Release(viewport, start);
    if (!ran) throw std::runtime_error("the tree began no drag");
}

// Offers copy, move and alias together. No event is sent until Over or Drop is called on the
// result.
User::Drag User::DragFromOutside(datatransfer::OS_SendData data) {
    return {std::move(data), datatransfer::kCopy | datatransfer::kMove | datatransfer::kAlias};
}

}  // namespace qelui::testhelp
