/*
 * Checks that a tree subclass can lay out and draw in its own way, and that cells show tool tips.
 * DerivedTree reorders the rows before the base class places them, paints over the base class's
 * picture, and counts its layouts. The second test sends Qt events straight to the scroll area's
 * viewport and reads the outcome from the global QToolTip.
 */
#include <gtest/gtest.h>

#include <QElapsedTimer>
#include <QHelpEvent>
#include <QMouseEvent>
#include <QToolTip>

#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Painting.h"
#include "tests/toolkit/ShownTree.h"

using namespace qelui;
using namespace treerows;

namespace {

constexpr sketchling::ColorRGBA kRed{1, 0, 0, 1};

// As the preset browser does it: one row always comes first, and a line is drawn over the rows.
struct DerivedTree : UI_MultiColumnTree {
    DerivedTree() : UI_MultiColumnTree(1, 20) {}

    void LayoutRows() override {
        ++layouts;
        Rows rows{first};
        for (Row const& row : GetTopLevelRows()) {
            // After the first layout this row is in the list already, so it is skipped here and
            // stands there once.
            if (row != first) rows.push_back(row);
        }
        SetTopLevelRows(rows);
        UI_MultiColumnTree::LayoutRows();
    }
    void UI_Draw(sketchling::Sketchling* sketchling) const override {
        UI_MultiColumnTree::UI_Draw(sketchling);
        sketchling->GetSurface()->FillRect({30, 45, 2, 2}, kRed);
    }

    Row first = MakeRow("first");
    int layouts = 0;
};

}  // namespace

TEST(TreeDerived, LaysOutAndDrawsInItsOwnWay) {
    Ptr<DerivedTree> const tree = new DerivedTree;
    Ptr<UI_MultiColumnTreeHeaderRow> const header = new UI_MultiColumnTreeHeaderRow(*tree);
    std::vector<RectF> cells;
    tree->SetDrawCellOfRowCallback([&](sketchling::Sketchling*, Row row, unsigned position, RectF cell) {
        EXPECT_EQ(position, 0u);
        if (NameOf(row) == "first") cells.push_back(cell);
    });
    QWidget& widget = *native::GetWidget(*tree);
    widget.resize(200, 100);
    widget.show();
    Row const a = Add(*tree, "a");
    tree->InsertRow(MakeRow("b"), nullptr, nullptr);
    // Without a parent or a row before it, b goes in ahead of a; the layout then puts first ahead
    // of both.
    EXPECT_EQ(Names(tree->GetOpenedRows()), "first b a ");

    tree->layouts = 0;
    {
        // Ten changes of the open state fall into this scope, and together they may cost one
        // layout.
        UI_MultiColumnTree::ScDeferLayoutForOpenAndCloseRow const defer(*tree);
        for (int i = 0; i < 5; ++i) {
            a->Open();
            a->Close();
        }
    }
    EXPECT_EQ(tree->layouts, 1);

    QImage const picture = widget.grab().toImage();
    EXPECT_EQ(picture.pixelColor(31, 46), QColor(Qt::red));
    ASSERT_FALSE(cells.empty());
    EXPECT_EQ(cells[0], (RectF{14, 20, 186, 19}));  // the only column fills the tree
}

TEST(TreeDerived, DrawnNodesHaveToolTips) {
    ShownTree const t;
    t[1]->GetCellView(1)->UI_SetToolTip(u"What this <is>");
    QWidget& viewport = *t.widget->findChild<QWidget*>("qt_scrollarea_viewport");
    // Points are relative to the viewport, which has no header: y 30 is in row 1, x 110 in the
    // second column, x 210 in the third.
    auto const tipAt = [&](QPoint point) {
        QHelpEvent help(QEvent::ToolTip, point, viewport.mapToGlobal(point));
        QApplication::sendEvent(&viewport, &help);
        return QToolTip::text().toStdString();
    };
    EXPECT_EQ(tipAt({210, 30}), "");
    EXPECT_NE(tipAt({110, 30}).find("What this &lt;is&gt;"), std::string::npos);
    // It goes with the pointer, which is still over the same widget.
    QPointF const besideIt(210, 30);
    QMouseEvent move(QEvent::MouseMove, besideIt, viewport.mapToGlobal(besideIt), Qt::NoButton, {}, {});
    QApplication::sendEvent(&viewport, &move);
    QElapsedTimer waited;
    // The tip may take a moment to go, so events run until it has, for five seconds at most.
    for (waited.start(); QToolTip::isVisible() && waited.elapsed() < 5000;) testhelp::RunEvents();
    EXPECT_FALSE(QToolTip::isVisible());
}
