/*
 * Lets the callbacks of a tree do what is hardest on it: throw, change the rows, destroy the tree,
 * or look at the screen while input is being handled. Everything puts one action behind many
 * callbacks, and UseEverything then plays clicks, drags, keys and direct calls that set them off.
 * The last test checks which selection changes are told, and in what order.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <stdexcept>

#include "platform/core/qelcore/Error.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/TestInput.h"
#include "tests/toolkit/ShownTree.h"

using namespace qelui;
using namespace treerows;
using testhelp::User;

namespace {

void Everything(ShownTree& t, std::function<void()> const& act) {
    t.tree->SetRowVisibilityAboutToChangeCallback(act);
    t.tree->SetRowVisibilityChangedCallback([=](Row) { act(); });
    t.tree->SetRowsSelectionChangedCallback([=](Rows const&) { act(); });
    t.tree->SetRowSingleClickDownCallback([=](Row, PointF, unsigned char) { act(); });
    t.tree->SetRowSingleClickUpCallback([=](Row, PointF, unsigned char) { act(); });
    t.tree->SetRowDoubleClickedCallback([=](Row, PointF, unsigned char) { act(); });
    t.tree->SetRowContextMenuCallback([=](Row, PointF) { act(); });
    t.tree->SetConstrainHitDetectAreaOfCellCallback([=](Row, unsigned, RectF&) { act(); });
    t.tree->SetRowOpenStateChangedCallback([=](Row, bool) { act(); });
    t.tree->SetRowDisclosureChangedCallback([=](Row, bool) { act(); });
    t.tree->SetColumnResizedCallback([=](unsigned, float) { act(); });
    t.tree->SetColumnMovedCallback([=](unsigned, unsigned) { act(); });
    t.tree->SetSelectedRowsBeingDraggedCallback([=] { act(); });
    // The comma runs the action first and then answers true; an action that throws gives no answer
    // at all.
    t.tree->SetDropSupportCallback([=](auto, auto&) { return act(), true; });
    t.tree->SetDrawCellOfRowCallback([=](sketchling::Sketchling*, Row, unsigned, RectF) { act(); });
}

void UseEverything(ShownTree& t) {
    auto const nth = [&](unsigned index) {
        // Callbacks may have removed rows by now, so the index wraps round; the 1 avoids a
        // division by zero when no row is left.
        return t.tree->GetOpenedRow(index % std::max(t.tree->CountRows(true), 1u));
    };
    datatransfer::OS_SendData data;
    data.PutAsString(u"RWT_BatchDrag", u"");
    auto drag = User::DragFromOutside(data);
    // The steps look up their rows when they run, not here, so each sees what the ones before it
    // left behind.
    std::function<void()> const steps[] = {
        [&] { User::ClickRow(*t.tree, nth(1)); },
        [&] { User::DoubleClickRow(*t.tree, nth(2)); },
        [&] { User::ContextMenu(*t.tree, nth(3)); },
        [&] { User::MoveColumn(*t.tree, 0, 1); },
        [&] { User::ResizeColumn(*t.tree, 0, 130); },
        [&] { User::DragRows(*t.tree, [](auto&) {}); },
        [&] {
            drag.Drop(*t.tree, {50, 50});
        },
        [&] { t.tree->CloseRow(nth(0)); },
        [&] { t.tree->RemoveRow(nth(4)); },
        [&] { t.tree->ScrollRowIntoView(nth(12), true); },
        [&] { native::testinput::Key(Qt::Key_Right); },
    };
    for (auto const& step : steps) {
        try {
            step();
        } catch (std::runtime_error const&) {
            // The hand may find the row gone.
        }
        // Work that a step has posted is done before the next step begins.
        QApplication::processEvents();
    }
}

}  // namespace

TEST(TreeCallbacks, MayThrow) {
    // Being static, the counter can be used by a lambda without captures; it also outlives the
    // test, hence the reset for repeated runs.
    static int reports;
    reports = 0;
    qelcore::debug::SetErrorReport([](std::string const&) { ++reports; });
    ShownTree t;
    int calls = 0;
    Everything(t, [&] {
        ++calls;
        throw std::runtime_error("a callback");
    });
    UseEverything(t);
    EXPECT_GT(calls, 30);
    // Each exception is reported exactly once, neither lost nor told again further out.
    EXPECT_EQ(reports, calls);
    // With the first row closed, the opened rows start 0, 1, 1a, 1b, 2, so the step that removes
    // the fifth takes 2 and its two children: 30 - 3 = 27.
    EXPECT_EQ(t.tree->CountRows(false), 27u);
    qelcore::debug::SetErrorReport(nullptr);
}

TEST(TreeCallbacks, MayChangeTheRows) {
    for (unsigned seed = 0; seed < 40; ++seed) {
        ShownTree t;
        unsigned random = seed;
        // A small generator of its own makes each seed repeatable. Unsigned overflow wraps by
        // definition, and the division drops the low bits, which repeat after few steps in such a
        // generator. The argument must not be 0.
        auto const next = [&](unsigned below) { return (random = random * 1103515245 + 12345) / 65536 % below; };
        int budget = 300;
        Everything(t, [&] {
            // A change made here can set off further callbacks and so this function again; the
            // budget ends that chain.
            if (--budget < 0) return;
            // The + 1 lets the index fall one past the last row, so the cases that look into the
            // row test it for null first.
            Row const row = t.tree->GetOpenedRow(next(t.tree->CountRows(true) + 1));
            switch (next(7)) {
                case 0: t.tree->RemoveRow(row); break;
                case 1: t.tree->InsertRow(MakeRow("n"), nullptr, row); break;
                case 2: t.tree->InsertRow(MakeRow("n"), row, nullptr); break;
                case 3: row && row->IsOpen() ? t.tree->CloseRow(row) : t.tree->OpenRow(row); break;
                case 4: t.tree->SelectRow(row, next(2)); break;
                case 5: t.tree->ScrollRowIntoView(row, next(2)); break;
                case 6:
                    if (row) row->SetHidden(true);
                    break;
            }
        });
        UseEverything(t);
        Rows const shown = t.tree->GetDisplayedRows();
        for (unsigned i = 0; i < shown.size(); ++i) {
            // What is displayed must be an unbroken stretch of the opened rows, whatever the
            // callbacks did: the row shown at place i is the opened row at first + i.
            EXPECT_EQ(t.tree->GetOpenedRowIndex(shown[i]), int(t.tree->GetFirstVisibleOpenedRowIndex() + i));
        }
        for (Row const& row : t.tree->GetSelectedRows()) EXPECT_TRUE(t.tree->IsRowSelected(row));
    }
}

TEST(TreeCallbacks, MayDestroyTheTree) {
    auto const press = [](ShownTree& t) { User::ClickRow(*t.tree, t[1]); };
    // One click sets off all three callbacks, so the tree disappears at three different points of
    // the same click.
    for (int callback = 0; callback < 3; ++callback) {
        ShownTree t;
        auto const destroy = [&t] {
            t.header.reset();
            t.tree.reset();
        };
        if (callback == 0) t.tree->SetRowSingleClickDownCallback([=](Row, PointF, unsigned char) { destroy(); });
        if (callback == 1) t.tree->SetRowsSelectionChangedCallback([=](Rows const&) { destroy(); });
        if (callback == 2) t.tree->SetRowSingleClickUpCallback([=](Row, PointF, unsigned char) { destroy(); });
        // Fetched before the click, as there is no tree to ask afterwards. The row outlives the
        // tree, but its cell views do not.
        Row const survivor = t[1];
        press(t);
        EXPECT_FALSE(t.tree);
        QApplication::processEvents();
        EXPECT_FALSE(survivor->GetCellView(0));
    }
}

// They may run dialogs, behind which the work goes on.
TEST(TreeCallbacks, TheScreenFollowsInsideThoseOfTheUser) {
    ShownTree t;
    int calls = 0;
    auto const change = [&] {
        ++calls;
        Row const row = MakeRow("new");
        t.tree->InsertRow(row, nullptr, nullptr);
        // No events are processed in between: the row has to be visible while the callback is
        // still running.
        EXPECT_TRUE(t.tree->IsRowVisible(row));
        t.tree->RemoveRow(row);
    };
    t.tree->SetRowSingleClickDownCallback([&](Row, PointF, unsigned char) { change(); });
    t.tree->SetRowSingleClickUpCallback([&](Row, PointF, unsigned char) { change(); });
    t.tree->SetRowDoubleClickedCallback([&](Row, PointF, unsigned char) { change(); });
    t.tree->SetRowContextMenuCallback([&](Row, PointF) { change(); });
    t.tree->SetDropSupportCallback([&](auto, auto&) { return change(), false; });
    User::DoubleClickRow(*t.tree, t[1]);
    User::ContextMenu(*t.tree, t[1]);
    User::DragFromOutside({}).Drop(*t.tree, {50, 50});
    // The double click calls three times, the context menu once and the drop three times.
    EXPECT_EQ(calls, 3 + 1 + 3);
}

TEST(TreeCallbacks, SelectionIsToldOnceWhenAllIsInPlace) {
    ShownTree t;
    std::vector<std::string> heard;
    t.tree->SetRowsSelectionChangedCallback(
        [&](Rows const& rows) { heard.push_back(Names(rows) + Names(t.tree->GetDisplayedRows()).substr(0, 5)); });
    t.tree->SelectRow(t[1], true);
    t.tree->SelectRow(t[1], true);
    t.tree->SelectAllRows();
    t.tree->SelectRows({t[0], t[3], t[1]});
    t.tree->RemoveRow(t[0]);  // with "0a" in it
    t.tree->DeselectRow(t[5]);
    t.tree->DeselectAllRows();
    // Seven calls are made but five are heard: selecting 0a again and deselecting a row that is
    // not selected change nothing.
    EXPECT_EQ(heard.size(), 5u);
    // The entry for selecting all names thirty rows and is left out of the comparison.
    heard.erase(heard.begin() + 1);
    EXPECT_EQ(heard, (std::vector<std::string>{"0a 0 0a ", "0 1 0a 0 0a ", "1 1 1a ", "1 1a "}));
    EXPECT_EQ(heard.back(), "1 1a ");
}
