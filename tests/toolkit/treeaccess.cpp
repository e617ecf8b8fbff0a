/*
 * Checks what assistive tools get from a tree and its controls through Qt's accessibility
 * interfaces: names, states, selection and positions of cells. The tree shows ten rows with two
 * children each, so thirty in all, and user input and interface calls take turns to show that both
 * see the same state.
 */
#include <gtest/gtest.h>

#include <QAccessible>

#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "tests/toolkit/ShownTree.h"

using namespace qelui;
using namespace treerows;
using testhelp::User;

namespace {
std::string NameOf(QAccessibleInterface const* cell) {
    // A missing cell gives "none", so that it can be told from a cell with an empty name.
    return cell ? cell->text(QAccessible::Name).toStdString() : "none";
}
}  // namespace

TEST(TreeAccess, ScreenReadersFindRowsColumnsAndStates) {
    ShownTree const t;
    Ptr<UI_StaticText> const text = new UI_StaticText;
    text->SetValue(u"Ready");
    t[1]->GetCellView(2)->ChildPushBack(text);
    QAccessibleInterface* const tree = QAccessible::queryAccessibleInterface(t.widget);
    ASSERT_TRUE(tree && tree->tableInterface());
    QAccessibleTableInterface& table = *tree->tableInterface();
    EXPECT_EQ(table.rowCount(), 30);
    EXPECT_EQ(table.columnDescription(1), "Column");
    EXPECT_EQ(NameOf(table.cellAt(1, 0)), "0a");
    EXPECT_EQ(NameOf(table.cellAt(1, 2)), "Ready");
    EXPECT_EQ(NameOf(table.cellAt(29, 0)), "9b") << "never on the screen";
    QAccessibleInterface* const last = table.cellAt(29, 1);
    EXPECT_EQ(tree->child(tree->indexOfChild(last)), last);
    EXPECT_EQ(NameOf(last->tableCellInterface()->columnHeaderCells().value(0)), "Column");
    QPoint const middle = table.cellAt(4, 1)->rect().center();
    EXPECT_EQ(tree->childAt(middle.x(), middle.y()), table.cellAt(4, 1));

    EXPECT_TRUE(table.cellAt(0, 0)->state().expanded);
    EXPECT_FALSE(table.cellAt(1, 0)->state().expandable);
    User::ClickRow(*t.tree, t[1]);
    EXPECT_TRUE(table.cellAt(1, 2)->state().selected);
    // Cells are asked for their state, but selection belongs to whole rows: the click on row 1
    // marks its column 2 as well.
    EXPECT_EQ(table.selectedRows(), QList<int>{1});
    User::Press(Qt::Key_Down);
    EXPECT_EQ(NameOf(tree->focusChild()), "0b");
    // Selecting through the interface adds to the selection, so 0b from the arrow key stays.
    EXPECT_TRUE(table.selectRow(4));
    EXPECT_EQ(t.Selected(), "0b 1a ");

    t[0]->Close();
    EXPECT_TRUE(table.cellAt(0, 0)->state().collapsed);
    // Closing the first row leaves 28 opened rows, so there is no row 29 now. The interface
    // fetched earlier can still be asked and answers with an empty name.
    EXPECT_FALSE(last->isValid());
    EXPECT_EQ(NameOf(last), "");
}

TEST(TreeAccess, PopupsAreCalledByWhatTheyChoose) {
    ShownTree const t;
    Ptr<UI_Popup> const popup = new UI_Popup;
    popup->AddItem(u"H.264");
    popup->SetValue(0);
    popup->UI_SetLocalRectF({0, 0, 20, 16});
    t[1]->GetCellView(1)->ChildPushBack(popup);
    QAccessibleInterface* const found = QAccessible::queryAccessibleInterface(native::GetWidget(*popup));
    ASSERT_TRUE(found && found->textInterface());
    // Without a name of its own the popup goes by the title of its column; the chosen item is its
    // value, not its name.
    EXPECT_EQ(NameOf(found), "Column");
    EXPECT_EQ(found->text(QAccessible::Value), "H.264");
    EXPECT_EQ(found->textInterface()->text(0, found->textInterface()->characterCount()), "H.264");
    popup->UI_SetAccessibleName(u"Format");
    EXPECT_EQ(NameOf(found), "Format");
}
