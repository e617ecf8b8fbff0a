/*
 * Plays the user at a shown tree with simulated clicks and keys, and checks the selection, the
 * callbacks and the opening of rows. Callbacks write what they hear into local strings or lists,
 * which are then compared with the expected text. The steps within a test build on each other,
 * since the selection, the start of a range and the current row carry over from one to the next.
 */
#include <gtest/gtest.h>

#include <QContextMenuEvent>
#include <QWidget>

#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/TestInput.h"
#include "tests/toolkit/ShownTree.h"

using namespace qelui;
using namespace treerows;
using testhelp::User;

TEST(TreeUser, ClicksSelect) {
    ShownTree const t;
    std::vector<std::string> told;
    t.tree->SetRowsSelectionChangedCallback([&](Rows const& rows) { told.push_back(Names(rows)); });
    User::ClickRow(*t.tree, t[2]);
    User::ClickRow(*t.tree, t[4], 1, ui::kCtrlKey);
    User::ClickRow(*t.tree, t[6], 1, ui::kShiftKey);
    User::ClickRow(*t.tree, t[5], 1, ui::kCtrlKey);
    User::ClickRow(*t.tree, t[4]);
    User::ClickRow(*t.tree, t[4]);
    // Shift selects from 1a, the row clicked last, to 2 and drops 0b; Ctrl then takes 1b out
    // again. The sixth click changes nothing, so there are five reports.
    EXPECT_EQ(told, (std::vector<std::string>{"0b ", "0b 1a ", "1a 1b 2 ", "1a 2 ", "1a "}));
    EXPECT_TRUE(t.tree->UI_HasKeyboardFocus());

    t[4]->SetSelectable(false);
    EXPECT_EQ(t.Selected(), "");
    User::ClickRow(*t.tree, t[2]);
    User::ClickRow(*t.tree, t[4]);
    t.tree->SelectRow(t[4], true);
    EXPECT_EQ(t.Selected(), "0b ");
}

TEST(TreeUser, CallbacksHearClicksInTheirOrder) {
    ShownTree const t;
    std::vector<std::string> heard;
    auto const note = [&](char const* what) {
        return [&heard, &t, what](Row row, PointF point, unsigned char keys) {
            // The state is read during the call, which shows that "down" comes before the click
            // selects the row and "up" after it.
            std::string const state = t.tree->IsRowSelected(row) ? " selected" : "";
            int const line = int(point.y / t.tree->GetRowHeight());
            heard.push_back(std::string(what) + " " + NameOf(row) + state + " @" + std::to_string(line) + " " +
                            std::to_string(keys));
        };
    };
    t.tree->SetRowSingleClickDownCallback(note("down"));
    t.tree->SetRowSingleClickUpCallback(note("up"));
    t.tree->SetRowDoubleClickedCallback(note("double"));
    auto const hears = [&](std::vector<std::string> expected) {
        EXPECT_EQ(heard, expected);
        heard.clear();
    };
    User::ClickRow(*t.tree, t[20]);  // below the fold: content coordinates count from the first row
    hears({"down 6b @20 0", "up 6b selected @20 0"});
    User::ClickRow(*t.tree, t[20], 1, ui::kAltKey);
    hears({"down 6b selected @20 16", "up 6b selected @20 16"});
    User::ClickRow(*t.tree, t[20], 1, ui::kShiftKey);
    User::ClickRow(*t.tree, t[20], 1, ui::kCtrlKey);
    hears({});
    User::DoubleClickRow(*t.tree, t[1]);
    // The second press of a double click brings no further "down" or "up".
    hears({"down 0a @1 0", "up 0a selected @1 0", "double 0a selected @1 0"});

    t.tree->SetSelectedRowsBeingDraggedCallback([&] { heard.push_back("drag"); });
    t.tree->SelectRow(t[1], true);
    EXPECT_ANY_THROW(User::DragRows(*t.tree, [](auto&) {}));  // the callback begins none
    hears({"down 0a selected @1 0", "drag"});
}

TEST(TreeUser, PressesBesideAllCellsMeetTheEmptyArea) {
    ShownTree const t;
    std::vector<std::string> heard;
    t.tree->SetConstrainHitDetectAreaOfCellCallback([](Row row, unsigned position, RectF& area) {
        // Cells are 19 high in rows of 20, so one more closes the gap below them. A width of 0
        // leaves nothing to hit, which here goes for all cells but the first two of row 0.
        area.height += 1;
        if (position == 2 || NameOf(row) != "0") area.width = 0;
    });
    t.tree->SetRowDoubleClickedCallback([&](Row row, PointF, unsigned char) { heard.push_back(NameOf(row)); });
    t.tree->SetRowContextMenuCallback([&](Row row, PointF point) {
        heard.push_back(NameOf(row) + (t.tree->GetRowsArea().Contains(point) ? "" : " outside"));
    });
    t.tree->SelectRow(t[1], true);
    User::DoubleClickRow(*t.tree, t[0]);
    EXPECT_EQ(t.Selected(), "0 ");
    User::DoubleClickRow(*t.tree, t[1]);
    EXPECT_EQ(t.Selected(), "");
    User::ContextMenu(*t.tree, t[0]);
    User::ContextMenu(*t.tree, t[2]);
    User::ContextMenu(*t.tree, nullptr);
    // Beside the cells the callbacks are still called, but with a null row, which NameOf writes as
    // "-".
    EXPECT_EQ(heard, (std::vector<std::string>{"0", "-", "0", "-", "-"}));
    // as the menu key does it
    heard.clear();
    t.tree->SelectRow(t[0], true);
    t.tree->UI_GainKeyboardFocus();
    native::testinput::Key(Qt::Key_F10, Qt::ShiftModifier);
    EXPECT_EQ(heard, (std::vector<std::string>{"0"}));
}

TEST(TreeUser, KeyboardAlone) {
    ShownTree const t;
    t.tree->UI_GainKeyboardFocus();
    auto const after = [&](std::initializer_list<int> keys, Qt::KeyboardModifiers modifiers = {}) {
        for (int const key : keys) native::testinput::Key(key, modifiers);
        return t.Selected();
    };
    EXPECT_EQ(after({Qt::Key_Down}), "0 ");
    EXPECT_EQ(after({Qt::Key_Down, Qt::Key_Down, Qt::Key_Up}), "0a ");
    EXPECT_EQ(after({Qt::Key_Down, Qt::Key_Down}, Qt::ShiftModifier), "0a 0b 1 ");
    // 0a stays the fixed end of the range. Three steps up from 1 pass it and turn the range round,
    // and it is still listed first.
    EXPECT_EQ(after({Qt::Key_Up, Qt::Key_Up, Qt::Key_Up}, Qt::ShiftModifier), "0a 0 ");
    EXPECT_EQ(after({Qt::Key_End}), "9b ");
    EXPECT_TRUE(t.tree->IsRowVisible(t[29]));
    EXPECT_EQ(after({Qt::Key_Down}), "9b ");
    // A page moves by nine, one less than fits: 29 - 9 = 20, which is 6b.
    EXPECT_EQ(after({Qt::Key_PageUp}), "6b ");  // ten rows on the screen
    EXPECT_EQ(after({Qt::Key_Home, Qt::Key_PageDown, Qt::Key_PageDown, Qt::Key_Up}), "5b ");
    EXPECT_EQ(after({Qt::Key_Left}), "5 ");
    // The first Left went from 5b to its parent. This one closes the parent, so Down finds 6 next.
    EXPECT_EQ(after({Qt::Key_Left, Qt::Key_Down}), "6 ");
    EXPECT_EQ(after({Qt::Key_Up, Qt::Key_Right, Qt::Key_Right}), "5a ");
    EXPECT_EQ(after({Qt::Key_Down, Qt::Key_Down}, Qt::ControlModifier), "5a ");
    // With Ctrl the arrows move the current row and leave the selection alone, so Space then adds
    // 6 to it.
    EXPECT_EQ(after({Qt::Key_Space}, Qt::ControlModifier), "5a 6 ");
    EXPECT_EQ(after({Qt::Key_Space}, Qt::ControlModifier), "5a ");

    t.tree->RemoveRow(t.tree->GetSelectedRows()[0]);
    EXPECT_EQ(t.Selected(), "");
    EXPECT_EQ(after({Qt::Key_A}, Qt::ControlModifier).substr(0, 10), "0 0a 0b 1 ");
    t.tree->SetSupportMultipleSelections(false);
    // Ctrl+A has left 6 as the current row, and 5b is above it. With single selection Shift
    // extends nothing, so one row is selected.
    EXPECT_EQ(after({Qt::Key_Up}, Qt::ShiftModifier), "5b ");

    std::string menu;
    t.tree->SetRowContextMenuCallback([&](Row row, PointF point) {
        menu = NameOf(row) + " " + std::to_string(int(point.x)) + "," + std::to_string(int(point.y));
    });
    t.tree->ScrollRowIntoView(t[0]);
    QContextMenuEvent key(QContextMenuEvent::Keyboard, {}, {});
    QApplication::sendEvent(t.widget, &key);
    // 5b comes back as the tenth row on the screen, and its cell ends at 20 + 9 * 20 + 19 = 219.
    // The position in the event is not used.
    EXPECT_EQ(menu, "5b 28,219");  // below its name, in sight again
}

TEST(TreeUser, TypingANameSelectsIt) {
    ShownTree const t;
    t.tree->UI_GainKeyboardFocus();
    // A whole minute between keys makes 7 and B one name even on a slow machine.
    QApplication::setKeyboardInputInterval(60000);
    User::Press(Qt::Key_7), User::Press(Qt::Key_B);
    EXPECT_EQ(t.Selected(), "7b ");
    QApplication::setKeyboardInputInterval(0);  // what is typed now begins another name
    User::Press(Qt::Key_3);
    EXPECT_EQ(t.Selected(), "3 ");
    User::Press(Qt::Key_3);
    // The same key again looks on from the selected row and finds the next name that begins with
    // it.
    EXPECT_EQ(t.Selected(), "3a ");
    User::Press(Qt::Key_X);
    EXPECT_EQ(t.Selected(), "3a ");
}

TEST(TreeUser, SelectingAllRowsScrollsNowhere) {
    ShownTree const t;
    t.tree->SetRowsSelectionChangedCallback([&](Rows const& rows) { t.tree->ScrollRowIntoView(rows.back()); });
    t.tree->ScrollRowIntoView(t[10], true);
    t.tree->UI_GainKeyboardFocus();
    User::Press(Qt::Key_A, ui::kCtrlKey);
    EXPECT_EQ(t.tree->GetSelectedRows().size(), 30u);
    // Scrolling to the last row, 29, would have made 20 the first row in sight.
    EXPECT_EQ(t.tree->GetFirstVisibleOpenedRowIndex(), 10u);
}

TEST(TreeUser, TrianglesOpenAndClose) {
    ShownTree const t;
    std::string heard;
    t.tree->SetRowOpenStateChangedCallback([&](Row row, bool open) { heard += NameOf(row) + (open ? "+" : "-"); });
    t.tree->SetRowDisclosureChangedCallback([&](Row row, bool open) { heard += open ? "user+ " : "user- "; });
    QWidget& viewport = *t.widget->findChild<QWidget*>("qt_scrollarea_viewport");
    // The viewport begins below the header, so y 10 is in row 0, whose triangle lies left of x 14.
    // That of a child would be 14 further right, hence x 21 for row 1 below.
    native::testinput::Click(viewport, {7, 10});
    native::testinput::Click(viewport, {7, 10});
    native::testinput::Click(viewport, {21, 30});  // a row without children
    t[0]->Close();
    t.tree->CloseRow(t[0]);
    t.tree->OpenRow(t[0]);
    // The second close finds the row closed and is not reported. Changes made in code lack the
    // "user" part.
    EXPECT_EQ(heard, "0-user- 0+user+ 0-0+");
    EXPECT_EQ(t.Selected(), "0a ");
    native::testinput::Click(viewport, {7, 10});
    EXPECT_EQ(t.Selected(), "0 ") << "nobody sees the row in it any more";
}
