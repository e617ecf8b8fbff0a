/*
 * Checks what a shown tree keeps on the screen: views for the rows in sight, repaints,
 * coordinates, columns and the order after sorting. ShownTree starts with 30 opened rows, each
 * top-level row followed by its two children, so index 11 is 3b, and ten rows fit on the screen.
 * An index into it follows the current order and can mean another row after an insertion or a
 * removal.
 */
#include <gtest/gtest.h>

#include <QApplication>
#include <algorithm>
#include <random>
#include <stdexcept>

#include "platform/toolkit/TestHelp.h"
#include "tests/toolkit/ShownTree.h"

using namespace qelui;
using namespace treerows;
using testhelp::User;

TEST(TreeScreen, OnlyRowsInSightHaveViews) {
    ShownTree const t;
    std::vector<std::string> heard;
    t.tree->SetRowVisibilityAboutToChangeCallback([&] { heard.push_back("soon"); });
    t.tree->SetRowVisibilityChangedCallback([&](Row row) {
        heard.push_back((t.tree->IsRowVisible(row) ? "+" : "-") + NameOf(row));
        // When a row is reported as visible, its views must already exist and have their place,
        // given in the row's own coordinates.
        if (t.tree->IsRowVisible(row)) EXPECT_EQ(row->GetCellView(1)->UI_GetLocalRectF(true), (RectF{100, 0, 100, 19}));
    });
    EXPECT_EQ(Names(t.tree->GetDisplayedRows()), "0 0a 0b 1 1a 1b 2 2a 2b 3 ");
    EXPECT_FALSE(t[15]->GetCellView(0));

    t.tree->ScrollRowIntoView(t[11]);
    // Rows 0 to 9 were in sight. Row 11 comes in with the least scrolling, so two rows go and two
    // come, and those that go are told first.
    EXPECT_EQ(heard, (std::vector<std::string>{"soon", "-0", "-0a", "+3a", "+3b"}));
    heard.clear();
    t.tree->InsertRow(MakeRow("new"), t[3], nullptr);  // "1"
    // The new row has become index 4, so index 5 is now 1a.
    t.tree->RemoveRow(t[5]);
    EXPECT_EQ(heard, (std::vector<std::string>{"soon", "-3b", "+new", "soon", "-1a", "+3b"}));
    heard.clear();
    t.tree->InsertRow(MakeRow("below"), nullptr, t[28]);
    t.tree->ScrollRowIntoView(t[4]);
    // A row added below the screen and a scroll to a row already in sight change nothing visible,
    // so not even "soon" is heard.
    EXPECT_EQ(heard, std::vector<std::string>{});
    t.tree->ScrollRowIntoView(t[9], true);
    EXPECT_EQ(t.tree->GetFirstVisibleOpenedRowIndex(), 9u);
    EXPECT_EQ(t.tree->GetLastVisibleOpenedRowIndex(), 18u);
    t.tree->ScrollRowIntoView(t.tree->GetOpenedRows().back());
    EXPECT_EQ(t.tree->GetLastVisibleOpenedRowIndex(), t.tree->CountRows(true) - 1);
}

TEST(TreeScreen, ChangesAreDrawn) {
    ShownTree const t;
    int draws = 0;
    t.tree->SetDrawCellOfRowCallback([&](auto*, Row, unsigned, RectF) { ++draws; });
    std::pair<char const*, std::function<void()>> const changes[] = {
        {"select", [&] { t.tree->SelectRow(t[1], true); }},
        {"deselect", [&] { t.tree->DeselectAllRows(); }},
        {"triangle", [&] { t[1]->SetCanHaveChildren(true); }},
        {"background", [&] { t[1]->SetBackgroundColor({1, 0, 0, 1}); }},
        {"feedback", [&] { t.tree->SetDragBetweenIndex(1); }},
        {"invalid", [&] { t.tree->UI_Invalidate(); }},
    };
    for (auto const& [what, change] : changes) {
        // Paints still pending from the step before have to be done first, or they would count for
        // this change.
        QApplication::processEvents();
        draws = 0;
        change();
        QApplication::processEvents();
        EXPECT_GT(draws, 0) << what;
    }
}

TEST(TreeScreen, PlacesAgree) {
    ShownTree const t;
    t.tree->ScrollRowIntoView(t[5], true);
    // Content coordinates know neither header nor scrolling: row 5 starts at 5 * 20 = 100. The
    // first cell gives up 28 of its 100 to the indentation of a child row. In the tree the same
    // point is at 100 - 100 + 20 = 20.
    EXPECT_EQ(t[5]->GetCellRect(0), (RectF{28, 100, 72, 19}));
    EXPECT_EQ(t[5]->GetCellRect(2), (RectF{200, 100, 100, 19}));
    EXPECT_EQ(t.tree->ContentToTree({28, 100}), (PointF{28, 20}));
    EXPECT_EQ(t.tree->GetRowsArea(), (RectF{0, 20, 387, 200}));

    Row row;
    bool lower = false;
    EXPECT_EQ(t.tree->GetRowNumberAtPoint({300, 31}, row, lower), 5);
    EXPECT_EQ(row, t[5]);
    EXPECT_TRUE(lower);
    EXPECT_EQ(t.tree->GetRowNumberAtPoint({0, 19}, row, lower), -1);  // the header covers a row there
    // Where no row is found, the variable keeps the row from the call before.
    EXPECT_EQ(row, t[5]);
    EXPECT_EQ(t.tree->GetRowNumberAtPoint({0, 40}, row, lower), 6);
    EXPECT_FALSE(lower);
}

TEST(TreeScreen, ColumnsMoveWithTheirViews) {
    ShownTree const t;
    std::vector<std::string> heard;
    t.tree->SetColumnMovedCallback(
        [&](unsigned from, unsigned to) { heard.push_back("moved " + std::to_string(from) + std::to_string(to)); });
    t.tree->SetColumnResizedCallback([&](unsigned position, float width) {
        heard.push_back("resized " + std::to_string(position) + " " + std::to_string(int(width)));
    });
    t.header->SetColumnAllowedMinimumWidth(3, 40);
    t.tree->SetColumnWidth(2, 10);
    EXPECT_EQ(t.tree->GetColumnWidth(2), 40);
    t.tree->SetColumnWidth(2, 90);
    EXPECT_EQ(heard, std::vector<std::string>{});

    auto const first = t[1]->GetCellView(0), last = t[1]->GetCellView(2);
    User::MoveColumn(*t.tree, 2, 0);
    EXPECT_EQ(t.header->GetColumnAt(0), 3u);
    EXPECT_EQ(t.header->GetIndexOfColumn(1), 1u);
    EXPECT_EQ(t.header->GetIndexOfColumn(7), 3u);
    EXPECT_EQ(t[1]->GetCellView(0), last);
    // The first position loses 28 to the indentation whichever column stands there: 90 - 28 = 62.
    EXPECT_EQ(last->UI_GetLocalRectF(true), (RectF{28, 0, 62, 19}));
    EXPECT_EQ(first->UI_GetLocalRectF(true), (RectF{90, 0, 100, 19}));

    User::ResizeColumn(*t.tree, 0, 120);
    EXPECT_EQ(t.tree->GetColumnWidth(0), 120);
    User::ResizeColumn(*t.tree, 0, 12);
    // The minimum of 40 belongs to the column and has moved along with it. The callback hears the
    // width after this limit.
    EXPECT_EQ(t.tree->GetColumnWidth(0), 40);
    EXPECT_EQ(heard, (std::vector<std::string>{"moved 20", "resized 0 120", "resized 0 40"}));
}

TEST(TreeScreen, AnyComparisonSorts) {
    auto const tree = MakeTree();
    Rows rows;
    // 7919 shares no factor with 1000, so each number from 0 to 999 comes up once, in mixed order.
    for (int i = 0; i < 1000; ++i) rows.push_back(Add(*tree, std::to_string(i * 7919 % 1000)));
    for (int i = 0; i < 100; ++i) Add(*tree, std::to_string(99 - i), rows[5]);
    auto const number = [](Row const& row) { return std::stoi(NameOf(row)); };

    tree->SetRowSortingFunction([&](Row const& a, Row const& b) { return number(a) / 10 < number(b) / 10; });
    Rows expected = rows;
    std::stable_sort(expected.begin(), expected.end(),
                     [&](auto& a, auto& b) { return number(a) / 10 < number(b) / 10; });
    tree->SortTree();
    EXPECT_EQ(tree->GetTopLevelRows(), expected);
    EXPECT_EQ(tree->GetOpenedRows(), expected);
    // The children of a closed row are sorted too. Compared by tens, 9 to 0 are equal and keep the
    // order in which they were added, so 9 stays first.
    EXPECT_EQ(NameOf(rows[5]->GetChildRow(0)), "9");

    std::mt19937 random;
    // This comparison contradicts itself, which std::sort does not permit. The tree must still
    // keep each row exactly once.
    tree->SetRowSortingFunction([&](Row const&, Row const&) { return random() % 2 == 0; });
    tree->SortTree();
    EXPECT_TRUE(std::is_permutation(rows.begin(), rows.end(), tree->GetTopLevelRows().begin()));

    // Rows that go meanwhile are not asked for again, and what is thrown ends the sort alone.
    int calls = 0;
    tree->SetRowSortingFunction([&](Row const& a, Row const& b) {
        EXPECT_TRUE(tree->GetOpenedRowIndex(a) >= 0 && tree->GetOpenedRowIndex(b) >= 0);
        if (++calls == 50) tree->RemoveRow(a);
        if (calls == 200) throw std::runtime_error("a comparison");
        return false;
    });
    tree->SortTree();
    EXPECT_EQ(calls, 200);
    EXPECT_EQ(tree->CountRows(true), 999u);
}

TEST(TreeScreen, HeaderClicksSort) {
    ShownTree const t;
    t.tree->SetRowSortingFunction([&](Row const& a, Row const& b) {
        bool const before = NameOf(a) < NameOf(b);
        // The function has to heed the sort direction itself. Equal names give false both ways, as
        // a strict order requires.
        return before == t.header->GetSortAscending() && NameOf(a) != NameOf(b);
    });
    t.header->ShowSortIndicator(true);
    User::ClickHeader(*t.tree, 0);
    EXPECT_EQ(t.header->GetSortColumn(), 1u);
    EXPECT_EQ(Names(t.tree->GetTopLevelRows()), "9 8 7 6 5 4 3 2 1 0 ");
    User::ClickHeader(*t.tree, 2);
    EXPECT_EQ(t.header->GetSortColumn(), 3u);
    EXPECT_EQ(Names(t.tree->GetTopLevelRows()), "0 1 2 3 4 5 6 7 8 9 ");
}
