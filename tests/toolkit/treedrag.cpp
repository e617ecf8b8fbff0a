/*
 * Drives simulated drags over trees and checks what the drop callback is told and what the source
 * of the drag gets back. Target notes each call in heard and the latest position in place, so a
 * test moves the drag and then compares strings. A drag comes from outside with ready data, or
 * from a tree, whose own callback has to call DoDragAndDrop while the test's function steers the
 * pointer.
 */
#include <gtest/gtest.h>

#include <QApplication>
#include <QDeadlineTimer>
#include <QDragEnterEvent>
#include <QMimeData>
#include <stdexcept>

#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/utility/Desktop.h"
#include "tests/support/TestFolders.h"
#include "tests/toolkit/ShownTree.h"

using namespace qelui;
using namespace treerows;
using datatransfer::OS_SendData;
using testhelp::User;
using Tree = UI_MultiColumnTree;

namespace {

UTF16String const kRows = u"RWT_BatchDrag";

// Takes rows as a move and files as a copy, and notes where.
struct Target : ShownTree {
    Target() {
        tree->SetDropSupportCallback([this](Tree::DropAction action, Tree::DropSupportData& d) {
            // The action serves as an index here, so its values must run from 0 to 3 in the order
            // enter, over, leave, drop.
            heard += "eold"[action];
            tree->ShowDragFeedback(true);
            // Leaving returns before place is set, so the last place can still be checked
            // afterwards.
            if (action == Tree::left) return false;
            place = NameOf(d.row) + " " + std::to_string(d.betweenIndex);
            bool const rows = d.data->HasType(kRows);
            d.effect = rows ? datatransfer::kMove : datatransfer::kCopy;
            d.accept = rows || d.data->HasType(datatransfer::kFilesType);
            if (action == Tree::drop) d.data->GetFiles(files, folders);
            return true;
        });
    }

    std::string heard, place;
    std::vector<File> files;
    std::vector<Dir> folders;
};

OS_SendData RowsData() {
    OS_SendData data;
    data.PutAsString(kRows, u"Move");
    return data;
}

}  // namespace

TEST(TreeDrag, QuartersOfARowSayWhere) {
    Target t;
    auto drag = User::DragFromOutside(RowsData());
    // The header and each row are 20 high, so row 0 spans 20 to 40. Its upper quarter means the
    // gap before it (-1), its lower quarter, from 35, the gap after it (0), and the middle the row
    // itself, with -2 for no gap.
    struct {
        float y;
        char const* place;
    } const cases[] = {{10, "- -2"},  // the header
                       {21, "- -1"}, {26, "0 -2"}, {34, "0 -2"}, {36, "- 0"}, {44, "- 0"}, {45, "0a -2"}};
    for (auto const& c : cases) {
        drag.Over(*t.tree, {50, c.y});
        EXPECT_EQ(t.place, c.place) << c.y;
    }
    while (t.tree->CountRows(false) > 3) t.tree->RemoveRow(t.tree->GetTopLevelRows().back());
    // The three rows left end at 80. Half a row below them still counts as the gap after the last
    // one, so 89 gives 2 and 91 gives no gap.
    for (auto const& c : {std::pair{78, "- 2"}, {89, "- 2"}, {91, "- -2"}, {200, "- -2"}}) {
        drag.Over(*t.tree, {50, float(c.first)});
        EXPECT_EQ(t.place, c.second) << c.first;
    }
    t.tree->RemoveRow(t[0]);
    drag.Over(*t.tree, {50, 30});
    EXPECT_EQ(t.place, "- -2");
}

TEST(TreeDrag, RowsMoveWithinATreeAndBetweenTrees) {
    Target here, there;
    int effect = -1;
    here.tree->SetSelectedRowsBeingDraggedCallback([&] {
        OS_SendData data = RowsData();
        effect = data.DoDragAndDrop(datatransfer::kCopy | datatransfer::kMove);
    });
    here.tree->SelectRows({here[1], here[4]});
    User::DragRows(*here.tree, [&](User::Drag& drag) {
        EXPECT_EQ(here.Selected(), "0a 1a ");
        EXPECT_EQ(drag.Over(*here.tree, {50, 50}), datatransfer::kMove);
        EXPECT_EQ(drag.Over(*there.tree, {50, 50}), datatransfer::kMove);
        EXPECT_EQ(drag.Drop(*here.tree, {50, 71}), datatransfer::kMove);
    });
    EXPECT_EQ(effect, datatransfer::kMove);
    // Entering, going over to the other tree and coming back for the drop make e, o, l and then e,
    // o, d.
    EXPECT_EQ(here.heard, "eoleod");
    EXPECT_EQ(here.place, "0b -2");
    EXPECT_EQ(there.heard, "eol");
    EXPECT_EQ(there.place, "0a -2");

    User::DragRows(*here.tree, [&](User::Drag& drag) { drag.Over(*here.tree, {50, 50}); });
    EXPECT_EQ(effect, datatransfer::kNoDrop);
    EXPECT_TRUE(here.heard.ends_with("eol"));
}

TEST(TreeDrag, RowsGoOutAsFilesAndFilesComeIn) {
    Target t;
    support::TempFolder const folder;
    // The file is not created, as just its path travels.
    File const file(qelcore::utility::UTF8to16(folder / "out.mp4"));
    t.tree->SetSelectedRowsBeingDraggedCallback([&] {
        OS_SendData data;
        data.PutFiles({file}, {});
        data.DoDragAndDrop(datatransfer::kCopy);
    });
    t.tree->SelectRow(t[1], true);
    User::DragRows(*t.tree, [&](User::Drag& drag) {
        EXPECT_EQ(drag.allowed, datatransfer::kCopy);
        EXPECT_TRUE(drag.data.GetContent().contains(datatransfer::kFilesType));
        drag.Drop(*t.tree, {50, 50});
    });
    EXPECT_EQ(t.files, std::vector{file});

    OS_SendData data;
    data.PutFiles({}, {Dir(qelcore::utility::UTF8to16(folder.Path()))});
    auto drag = User::DragFromOutside(data);
    EXPECT_EQ(drag.Drop(*t.tree, {50, 50}), datatransfer::kCopy);
    EXPECT_EQ(t.folders.size(), 1u);
}

TEST(TreeDrag, GoesOnAtTheEdges) {
    Target t;
    auto drag = User::DragFromOutside(RowsData());
    // Rests the pointer at y and runs events until the wanted row is the first in sight, or five
    // seconds have passed.
    auto const scroll = [&](Target& target, float y, unsigned first) {
        drag.Over(*target.tree, {50, y});
        auto const isThere = [&] { return target.tree->GetFirstVisibleOpenedRowIndex() == first; };
        for (QDeadlineTimer end(5000); !isThere() && !end.hasExpired();) QApplication::processEvents();
        EXPECT_TRUE(isThere());
    };
    scroll(t, 210, 5);
    // With row 5 on top, y 210 is (210 - 20) / 20 = 9 rows further down, in row 14, which is 4b.
    EXPECT_EQ(t.place, "4b -2") << "the pointer rests, and another row is under it";
    scroll(t, 25, 0);
    drag.Over(*t.tree, {50, 215});
    drag.Leave();
    unsigned const first = t.tree->GetFirstVisibleOpenedRowIndex();
    // Another tree scrolls to its end meanwhile.
    Target other;
    // The second tree serves as a clock: while it scrolls by five rows, a scroll still running in
    // t would show.
    scroll(other, 210, 5);
    EXPECT_EQ(t.tree->GetFirstVisibleOpenedRowIndex(), first);
}

TEST(TreeDrag, KeysAreSeenWhileDragging) {
    Target t;
    std::vector<int> keys;
    t.tree->SetDropSupportCallback([&](auto, auto&) { return keys.push_back(utility::GetCurrentModKeys()), true; });
    auto drag = User::DragFromOutside(RowsData());
    for (int const held : std::vector<int>{0, ui::kAltKey, ui::kAltKey | ui::kCtrlKey}) {
        drag.modKeys = static_cast<unsigned char>(held);
        drag.Over(*t.tree, {50, 50});
    }
    // The first Over reaches the callback twice, for entering and for being over, hence two zeros.
    EXPECT_EQ(keys, (std::vector<int>{0, 0, ui::kAltKey, ui::kAltKey | ui::kCtrlKey}));
}

TEST(TreeDrag, WhatIsRefusedIsNotDropped) {
    Target t;
    OS_SendData data;
    data.PutAsString(u"something else", u"");
    auto drag = User::DragFromOutside(data);
    EXPECT_EQ(drag.Over(*t.tree, {50, 50}), datatransfer::kNoDrop);
    EXPECT_EQ(drag.Drop(*t.tree, {50, 50}), datatransfer::kNoDrop);
    // Drop goes over the tree once more, and then the tree hears a leave in place of the drop.
    EXPECT_EQ(t.heard, "eool");

    t.tree->SetDropSupportCallback([](auto, auto& d) {
        d.accept = true;
        d.effect = datatransfer::kMove;
        // What the callback has set before it throws must not count. The return after it gives the
        // lambda its bool result; without it the lambda would return void.
        throw std::runtime_error("a drop");
        return true;
    });
    EXPECT_EQ(drag.Over(*t.tree, {50, 50}), datatransfer::kNoDrop);
}

// On Wayland Qt drags them as other programs do files, to the main window around the tree.
TEST(TreeDrag, PanelsAreNotForTheTree) {
    Target t;
    QMimeData panel;
    panel.setData("application/x-qt-mainwindowdrag-window", "1");
    QDragEnterEvent entered({50, 30}, Qt::CopyAction, &panel, Qt::LeftButton, {});
    // An enter event that stays unaccepted leaves the drag to the widgets around the tree.
    QApplication::sendEvent(native::GetWidget(*t.tree), &entered);
    EXPECT_FALSE(entered.isAccepted());
}
