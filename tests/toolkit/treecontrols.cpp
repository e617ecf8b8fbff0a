/*
 * Checks how links, popups and text fields inside the cells share mouse, wheel, drops and keyboard
 * focus with the tree around them. Each test builds a Queue, a shown tree of sixty flat rows, and
 * sends input to the widgets of single controls. Widgets exist only for rows in sight or controls
 * in use, so WidgetOf may return null, while the nodes and their values stay.
 */
#include <gtest/gtest.h>

#include <QAbstractScrollArea>
#include <QApplication>
#include <QScrollBar>
#include <QWheelEvent>

#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/TestInput.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "tests/toolkit/ProductRows.h"
#include "tests/toolkit/ShownWindow.h"

using namespace qelui;
using namespace productrows;
namespace hand = native::testinput;

namespace {

// Sixty outputs of the queue, ten on the screen.
struct Queue : ProductTree {
    Queue() : ProductTree(MakeQueueTree()) {
        for (int i = 0; i < 60; ++i) {
            tree->InsertRow(new OutputRow(u"H.264", u"Fast", u"out.mp4"), nullptr,
                            i ? tree->GetRow(unsigned(i - 1)) : nullptr);
        }
        area->resize(900, 231);
        area->show();
        area->activateWindow();
        tree->UI_GainKeyboardFocus();
        // Keyboard focus needs an active window, and the events of showing it have to be handled
        // before a test looks for widgets.
        QApplication::processEvents();
    }
    // The cast holds because the constructor puts only OutputRow objects at the top level.
    OutputRow& operator[](unsigned index) const { return static_cast<OutputRow&>(*tree->GetRow(index)); }
    static QWidget* WidgetOf(UI_Node const& node) {
        return native::NodeWidget::Of(node) ? native::NodeWidget::Of(node)->As() : nullptr;
    }

    QAbstractScrollArea* area = static_cast<QAbstractScrollArea*>(native::GetWidget(*tree));
};

}  // namespace

TEST(TreeControls, TakeTheirPressesAndLeaveTheRestToTheTree) {
    Queue const q;
    int presses = 0, menus = 0;
    q[2].presetLink->NotifyWhenChanged([&](ui::Message*) { ++presses; });
    q.tree->SetRowContextMenuCallback([&](Row row, PointF) { menus += row == q.tree->GetRow(2); });
    // Another row is selected first, so that a click getting through to the tree would show in the
    // selection.
    q.tree->SelectRow(q.tree->GetRow(5), true);

    QWidget& link = *Queue::WidgetOf(*q[2].presetLink);
    hand::Click(link, link.rect().center());
    hand::Click(link, link.rect().center(), Qt::RightButton);
    EXPECT_EQ(presses, 1);
    EXPECT_EQ(menus, 1);
    // The link kept the left click, and the right click opened the menu of row 2 without selecting
    // that row.
    EXPECT_TRUE(q.tree->IsRowSelected(q.tree->GetRow(5)));

    // A link that leads nowhere now is a text of its row.
    q[2].presetLink->UI_SetDisabled(true);
    hand::Click(link, link.rect().center());
    hand::Click(link, link.rect().center(), Qt::RightButton);
    EXPECT_EQ(presses, 1);
    EXPECT_EQ(menus, 2);
    EXPECT_TRUE(q.tree->IsRowSelected(q.tree->GetRow(2)));
    q[2].presetLink->UI_SetDisabled(false);

    // The wheel scrolls, and does not turn the popup under the pointer.
    QWidget& popup = *Queue::WidgetOf(*q[2].presetPopup);
    QPoint const middle = popup.rect().center();
    // A delta of -120 is one notch of the wheel downwards.
    QWheelEvent wheel(middle, popup.mapToGlobal(middle), {}, {0, -120}, Qt::NoButton, {}, Qt::NoScrollPhase, false);
    QApplication::sendEvent(&popup, &wheel);
    EXPECT_EQ(q[2].presetPopup->GetValue(), 0);
    EXPECT_FALSE(wheel.isAccepted());  // so Qt hands it on to the rows
    QApplication::sendEvent(q.area->viewport(), &wheel);
    EXPECT_GT(q.area->verticalScrollBar()->value(), 0);
}

TEST(TreeControls, LeaveDropsToTheTree) {
    Queue const q;
    Ptr<UI_TextEdit> const edit = new UI_TextEdit;
    edit->UI_SetLocalRectF({0, 0, 100, 20});
    q[1].GetCellView(2)->ChildPushBack(edit);
    std::vector<int> rows;
    q.tree->SetDropSupportCallback([&](auto, UI_MultiColumnTree::DropSupportData& d) {
        rows.push_back(q.tree->GetOpenedRowIndex(d.row));
        d.accept = true;
        d.effect = datatransfer::kCopy;
        return true;
    });
    datatransfer::OS_SendData data;
    data.PutFiles({File(u"/clip.mov")}, {});
    auto drag = testhelp::User::DragFromOutside(data);
    EXPECT_EQ(drag.Over(*edit, {10, 10}), datatransfer::kCopy);
    EXPECT_EQ(drag.Over(*q[3].presetLink, {10, 10}), datatransfer::kCopy);
    // Over the text field the tree is asked twice about row 1, over the link once about row 3; the
    // controls themselves take no part in it.
    EXPECT_EQ(rows, (std::vector{1, 1, 3}));
}

TEST(TreeControls, HaveWidgetsOnlyInSight) {
    Queue const q;
    auto const widgets = [&] { return q.area->viewport()->findChildren<QWidget*>().size(); };
    qsizetype const atFirst = widgets();
    EXPECT_GT(atFirst, 0);
    q.tree->ScrollRowIntoView(q.tree->GetRow(30), true);
    // Widgets given to deleteLater go only when this event is delivered; until then findChildren
    // would still count those of the rows that have left.
    QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_EQ(widgets(), atFirst);
    EXPECT_FALSE(Queue::WidgetOf(*q[2].presetLink));
    EXPECT_TRUE(Queue::WidgetOf(*q[30].presetLink));
    // Row 30 is at the top, so the next one starts one row height, 21 pixels, below it.
    EXPECT_EQ(Queue::WidgetOf(*q[31].presetLink)->y(), 21);
}

TEST(TreeControls, InUseStayAliveOutOfSight) {
    Queue const q;
    Ptr<UI_TextEdit> const edit = new UI_TextEdit;
    edit->UI_SetLocalRectF({0, 0, 100, 20});
    q[1].GetCellView(2)->ChildPushBack(edit);
    edit->UI_GainKeyboardFocus();
    hand::Key(Qt::Key_A, {}, "a");
    q.tree->ScrollRowIntoView(q.tree->GetRow(40), true);
    EXPECT_FALSE(q.tree->IsRowVisible(q.tree->GetRow(1)));
    // The field has the focus, so its widget is kept although its row is out of sight, and the key
    // still reaches it.
    hand::Key(Qt::Key_B, {}, "b");
    EXPECT_EQ(edit->GetValue(), u"ab");

    q.tree->UI_GainKeyboardFocus();
    QApplication::processEvents();
    // Once the focus has moved on, the widget is given up; the text lives in the node and
    // survives.
    EXPECT_FALSE(Queue::WidgetOf(*edit));
    EXPECT_EQ(edit->GetValue(), u"ab");

    q.tree->ScrollRowIntoView(q.tree->GetRow(0), true);
    edit->UI_GainKeyboardFocus();
    EXPECT_TRUE(edit->UI_HasKeyboardFocus());
    q.tree->RemoveRow(q.tree->GetRow(1));
    // Removing the row takes the focused field away, and the focus falls back to the tree instead
    // of getting lost.
    EXPECT_TRUE(q.tree->UI_HasKeyboardFocus());
}

TEST(TreeControls, TabGoesThroughTheCurrentRowAndOut) {
    Queue const q;
    ShownWindow window;
    Ptr<UI_TextButton> const before = window.Add<UI_TextButton>();
    window.Add(q.tree, 231);
    Ptr<UI_TextButton> const after = window.Add<UI_TextButton>();
    q.tree->SelectRow(q.tree->GetRow(15), true);
    // The current row 15 is scrolled out of sight on purpose: Tab has to reach its controls all
    // the same.
    q.tree->ScrollRowIntoView(q.tree->GetRow(40), true);

    std::vector<UI_Node*> const stops{before.get(),
                                      q.tree.get(),
                                      q[15].formatPopup.get(),
                                      q[15].formatLink.get(),
                                      q[15].presetPopup.get(),
                                      q[15].presetLink.get(),
                                      q[15].fileLink.get(),
                                      after.get()};
    before->UI_GainKeyboardFocus();
    // Starts at 1 because the first stop already has the focus; each Tab must lead exactly one
    // stop further.
    for (size_t i = 1; i < stops.size(); ++i) {
        hand::Key(Qt::Key_Tab);
        EXPECT_EQ(UI_Node::UI_GetKeyboardFocusLeafNode(), stops[i]) << i;
    }
    // Back from the outside the tree itself comes first.
    hand::Key(Qt::Key_Backtab, Qt::ShiftModifier);
    EXPECT_EQ(UI_Node::UI_GetKeyboardFocusLeafNode(), q.tree.get());
    hand::Key(Qt::Key_Backtab, Qt::ShiftModifier);
    EXPECT_EQ(UI_Node::UI_GetKeyboardFocusLeafNode(), before.get());

    // No other row is on the way, also when the Tab key has left by it before.
    for (int const row : {16, 15}) {
        // Tab from the last link of row 16 leaves the tree as well, rather than going on to the
        // controls of row 17.
        q[row].fileLink->SetWantsKeyboardFocus(true);
        q[row].fileLink->UI_GainKeyboardFocus();
        hand::Key(Qt::Key_Tab);
        EXPECT_EQ(UI_Node::UI_GetKeyboardFocusLeafNode(), after.get()) << row;
    }

    // Arrow keys on a link go on with the rows.
    q[15].formatLink->UI_GainKeyboardFocus();
    hand::Key(Qt::Key_Down);
    EXPECT_EQ(UI_Node::UI_GetKeyboardFocusLeafNode(), q.tree.get());
    // The step counts from the row of the link, so Down leads from 15 to 16.
    EXPECT_TRUE(q.tree->IsRowSelected(q.tree->GetRow(16)));
}
