/*
 * Checks how a tree keeps its rows in order while they are inserted, removed, opened, closed and
 * hidden. Small trees are compared by the names of their opened rows, and a long random run is
 * compared with a plain vector that gets the same changes.
 */
#include <gtest/gtest.h>

#include <random>

#include "tests/toolkit/TreeRows.h"

using namespace treerows;

TEST(TreeRows, FindTheirPlacesWhileRowsComeAndGo) {
    auto const tree = MakeTree();
    Row const a = Add(*tree, "a"), b = Add(*tree, "b"), c = Add(*tree, "c");
    Row const b1 = Add(*tree, "b1", b), b2 = Add(*tree, "b2", b), b21 = Add(*tree, "b21", b2);
    EXPECT_EQ(Names(tree->GetOpenedRows()), "a b c ");
    EXPECT_EQ(tree->CountRows(false), 6u);
    // A row inside a closed parent has no place among the opened rows, though CountRows(false)
    // counts it.
    EXPECT_EQ(tree->GetOpenedRowIndex(b1), -1);

    // Opening b2 inside the closed b shows nothing yet, but is remembered, so b21 appears together
    // with b2 once b opens.
    tree->OpenRow(b2);
    tree->OpenRow(b);
    EXPECT_EQ(Names(tree->GetOpenedRows()), "a b b1 b2 b21 c ");
    tree->InsertRow(MakeRow("first"), nullptr, nullptr);
    tree->InsertRow(MakeRow("b0"), b, nullptr);
    // Being placed after b means after its whole opened subtree, so bx follows b21 and not b.
    tree->InsertRow(MakeRow("bx"), nullptr, b);
    EXPECT_EQ(Names(tree->GetOpenedRows()), "first a b b0 b1 b2 b21 bx c ");
    EXPECT_EQ(tree->GetOpenedRowIndex(c), 8);
    tree->RemoveRow(a);
    tree->RemoveRow(b1);
    EXPECT_EQ(tree->GetOpenedRowIndex(b21), 4);
    EXPECT_EQ(tree->GetOpenedRow(5), tree->GetRow(2));
    tree->CloseRow(b);
    EXPECT_EQ(Names(tree->GetOpenedRows()), "first b bx c ");
    EXPECT_TRUE(tree->IsRowOpen(b2));
    // The children leave with b, but stay joined to each other: b21 still has b2 as its parent.
    tree->RemoveRow(b);
    EXPECT_EQ(tree->CountRows(false), 3u);
    EXPECT_EQ(b21->GetParentRow(), b2);
}

TEST(TreeRows, StandWhereAPlainListHasThem) {
    auto const tree = MakeTree();
    tree->SetSupportMultipleSelections(true);
    std::mt19937 random(1);
    Rows expected, selected;
    for (int change = 0; change < 20000; ++change) {
        // Grows to thousands of rows, then shrinks to none.
        bool const grows = random() % 10 < (change < 10000 ? 7 : 2);
        // One past the end is a valid place to insert, after the last row; when the turn is to
        // remove, it means that nothing happens.
        size_t const place = random() % (expected.size() + 1);
        if (grows) {
            Row const row = MakeRow("");
            tree->InsertRow(row, nullptr, place ? expected[place - 1] : nullptr);
            expected.insert(expected.begin() + place, row);
            if (random() % 3 == 0) {
                // With false the row joins the selection, which is kept in the order of selecting
                // and not of the rows.
                tree->SelectRow(row, false);
                selected.push_back(row);
            }
        } else if (place < expected.size()) {
            std::erase(selected, expected[place]);
            tree->RemoveRow(expected[place]);
            expected.erase(expected.begin() + place);
        }
        if (!expected.empty()) {
            // One random row per change is looked up both ways, by row and by index; the full
            // lists are compared only at each 500th change.
            size_t const probe = random() % expected.size();
            ASSERT_EQ(tree->GetOpenedRowIndex(expected[probe]), int(probe));
            ASSERT_EQ(tree->GetOpenedRow(unsigned(probe)), expected[probe]);
        }
        if (change % 500 != 0) continue;
        ASSERT_EQ(tree->GetTopLevelRows(), expected);
        ASSERT_EQ(tree->GetOpenedRows(), expected);
        ASSERT_EQ(tree->GetSelectedRows(), selected);
    }
    EXPECT_EQ(tree->CountRows(false), expected.size());
}

TEST(TreeRows, HiddenRowsStayChildren) {
    auto const tree = MakeTree();
    Row const a = Add(*tree, "a"), a1 = Add(*tree, "a1", a), a2 = Add(*tree, "a2", a), a3 = Add(*tree, "a3", a);
    Add(*tree, "b");
    a->Open();
    tree->SetSupportMultipleSelections(true);
    tree->SelectRows({a1, a3});
    a1->SetHidden(true);
    a2->SetHidden(true);
    EXPECT_EQ(Names(tree->GetOpenedRows()), "a a3 b ");
    EXPECT_EQ(Names(tree->GetSelectedRows()), "a3 ");
    EXPECT_EQ(Names(a->GetChildRows()), "a1 a2 a3 ");
    // A hidden row still serves as the one to insert after: the new row follows a2, as the last
    // line shows.
    tree->InsertRow(MakeRow("new"), a, a2);
    EXPECT_EQ(Names(tree->GetOpenedRows()), "a new a3 b ");
    a2->SetHidden(false);
    a1->SetHidden(false);
    EXPECT_EQ(Names(tree->GetOpenedRows()), "a a1 a2 new a3 b ");
}
