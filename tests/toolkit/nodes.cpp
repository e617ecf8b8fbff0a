/*
 * Checks how nodes behave on top of Qt widgets: layout, moves between windows, lifetime, errors,
 * focus, timers, texts, scrolling, drags and visibility. Most tests put nodes into a ShownWindow,
 * act on them through User and then ask the nodes or the widgets beneath them. Where time matters
 * a TestClock stands in for waiting, and Advance makes timers and delayed calls fall due.
 * RunEvents is needed wherever a result depends on events that Qt has still to deliver.
 */
#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QApplication>
#include <QToolTip>
#include <stdexcept>

#include "platform/core/TestHelp.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/ToolTip.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/controls/ScrollView.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "tests/toolkit/ShownWindow.h"

using namespace qelui;
using namespace qelui::controls;
using testhelp::User;

namespace {

// What the toolkit reports while it lives.
struct Reports {
    Reports() {
        // The callback holds this, so the object must stay where it is while it is installed.
        qelcore::debug::SetErrorReport([this](std::string const& line) { lines.push_back(line); });
    }
    // Runs before lines is destroyed, so no report can reach a dead vector. It sets an empty
    // function and not the previous one, so two of these cannot be nested.
    ~Reports() { qelcore::debug::SetErrorReport({}); }
    std::vector<std::string> lines;
};

template <class T> Ptr<T> Child(ui::UI_SubView& parent, RectF const& rect, int binding = ui::kStay) {
    Ptr<T> const child = new T;
    // Rectangle and binding are set before the child joins its parent, so later changes of the
    // parent's size start from this rectangle.
    child->UI_SetLocalRectF(rect);
    child->UI_SetLayoutBinding(binding);
    parent.ChildPushBack(child);
    return child;
}

}  // namespace

TEST(Nodes, FollowTheirParentByTheirBinding) {
    // The layout has to come out the same with and without a window, so everything runs once for
    // each.
    for (bool const shown : {false, true}) {
        SCOPED_TRACE(shown);
        ShownWindow window;
        Ptr<ui::UI_SubView> const view = new ui::UI_SubView;
        view->UI_SetLocalRectF({0, 0, 100, 50});
        if (shown) window.node->ChildPushBack(view);
        auto const stay = Child<ui::UI_SubView>(*view, {10, 10, 20, 20}, ui::kStay);
        auto const wide = Child<ui::UI_SubView>(*view, {10, 10, 80, 20}, 1);
        auto const right = Child<ui::UI_SubView>(*view, {70, 10, 20, 20}, ui::kStayRight);
        auto const both = Child<ui::UI_SubView>(*view, {0, 0, 100, 50}, ui::kFollowBoth);
        // This one hangs on both, so a change must pass through two levels: both grows by 100, and
        // inner moves from 90 to 190.
        auto const inner = Child<ui::UI_SubView>(*both, {90, 0, 10, 10}, ui::kStayRight);
        int told = 0;
        wide->UI_InstallSizeChangedNotifyFunction([&] { ++told; });

        view->UI_SetLocalRectF({5, 5, 100, 50});
        // The view has moved but kept its size, so nobody is told of a new one.
        EXPECT_EQ(told, 0);
        view->UI_SetLocalRectF({5, 5, 10, 10});  // smaller than what they leave free
        // Ten units stay free on either side of wide, so a parent of 10 leaves 10 - 20 = -10,
        // which is held at 0.
        EXPECT_EQ(wide->UI_GetLocalRectF().width, 0);
        view->UI_SetLocalRectF({5, 5, 200, 60});
        // One call for 80 to 0 and one for 0 to 180. The width comes from the free margins, 200 -
        // 20 = 180; adding the parent's growth of 190 to the 0 would give 190.
        EXPECT_EQ(told, 2);
        EXPECT_EQ(stay->UI_GetLocalRectF(true), (RectF{10, 10, 20, 20}));
        EXPECT_EQ(wide->UI_GetLocalRectF(true), (RectF{10, 10, 180, 20}));
        EXPECT_EQ(right->UI_GetLocalRectF(true), (RectF{170, 10, 20, 20}));
        EXPECT_EQ(both->UI_GetLocalRectF(true), (RectF{0, 0, 200, 60}));
        EXPECT_EQ(inner->UI_GetLocalRectF(true), (RectF{190, 0, 10, 10}));
    }
}

TEST(Nodes, KeepTheirStateWhenTheyMoveBetweenWindows) {
    ShownWindow first, second;
    auto const edit = first.Add<UI_TextEdit>();
    auto const box = first.Add<UI_Checkbox>();
    User::Type(*edit, u"<typed & kept>");
    User::Click(*box);
    // Goes to the other window and back. Adding a node to a new parent takes it out of the old
    // one, which is why second ends up empty.
    for (auto* const window : {&second, &first}) {
        window->node->ChildPushBack(edit);
        window->node->ChildPushBack(box);
        EXPECT_EQ(edit->UI_GetRootNode(), window->node.get());
        EXPECT_EQ(edit->GetValue(), u"<typed & kept>");
        EXPECT_TRUE(box->IsChecked());
        // Two clicks leave the box checked, as the next round expects, but the clicks have to work
        // in the new window too.
        User::Click(*box);
        User::Click(*box);
    }
    EXPECT_EQ(second.node->GetChildCount(), 0u);
    // No node can lie in itself.
    first.node->ChildPushBack(first.node);
    // The push above has no effect. A node that was its own parent would send any walk up to the
    // root round in circles.
    EXPECT_EQ(first.node->UI_GetParentNode(), nullptr);
}

TEST(Nodes, CostLittleUntilTheyAreShown) {
    // sizeof counts the object itself and not what it points to. A member added by value to a
    // common base uses up this room in all of these classes, so large or rare state belongs behind
    // a pointer.
    EXPECT_LE(sizeof(UI_StaticText), 234u);  // and 16 for the heap
    EXPECT_LE(sizeof(UI_HotTextButton), 234u);
    EXPECT_LE(sizeof(UI_PictureButton), 234u);
    EXPECT_LE(sizeof(UI_Popup), 234u);
    EXPECT_LE(sizeof(ui::UI_SubView), 234u);
}

TEST(Nodes, HandlersMayDestroyTheirOwnControl) {
    ShownWindow window;
    auto button = window.Add<UI_TextButton>();
    auto box = window.Add<UI_Checkbox>();
    // The handler gives up the window's hold on the button and the test's own, so the message must
    // still lead to a whole UI_TextButton while the call lasts. The two Ptrs are not const for
    // this reason.
    button->NotifyWhenChanged([&](ui::Message* message) {
        window.node->DeleteAllChildren();
        button = nullptr;
        box = nullptr;
        EXPECT_NE(dynamic_cast<UI_TextButton*>(message->GetControl()), nullptr);
    });
    User::Click(*button);
    // Events left over from the click must not reach the destroyed controls.
    testhelp::RunEvents();
    EXPECT_EQ(window.node->GetChildCount(), 0u);
}

TEST(Nodes, WhatHandlersThrowIsReportedAndTheProgramGoesOn) {
    ShownWindow window;
    Reports reports;
    qelcore::testhelp::TestClock clock;
    struct Timer : UI_StaticText {
        int calls = 0;
        bool UI_DoTimerNotify(int) override {
            ++calls;
            throw std::runtime_error("timer");
        }
    };
    auto const timer = window.Add<Timer>();
    timer->UI_InstallTimer(1, 1);
    // Two steps, because the timer has to come again after its first call has thrown.
    clock.Advance(std::chrono::seconds(1));
    clock.Advance(std::chrono::seconds(1));
    EXPECT_EQ(timer->calls, 2);

    auto const button = window.Add<UI_TextButton>();
    button->NotifyWhenChanged([](ui::Message*) { throw std::runtime_error("handler"); });
    User::Click(*button);

    int drawn = 0;
    // Otherwise the timer could add reports of its own among those of the drawing.
    timer->UI_RemoveTimer(1);
    timer->UI_SetCustomDrawFunction([&](ui::UI_Node const*, sketchling::Sketchling* sketchling) -> bool {
        ++drawn;
        // The state is saved and not restored before the throw, so whoever called has to cope with
        // a surface left unbalanced.
        sketchling->GetSurface()->SaveState();
        throw std::runtime_error("drawing");
    });
    testhelp::RunEvents();
    // Qt may paint more than once, so there is only a lower bound here and for the reports.
    EXPECT_GE(drawn, 1);
    ASSERT_GE(reports.lines.size(), 4u);
    // Reports 0 and 1 come from the two timer calls, 2 from the click and 3 from the first
    // drawing.
    EXPECT_NE(reports.lines[0].find("timer"), std::string::npos);
    EXPECT_NE(reports.lines[2].find("handler"), std::string::npos);
    EXPECT_NE(reports.lines[3].find("drawing"), std::string::npos);
}

TEST(Nodes, TheFocusGoesToTheNearestNodeThatWantsIt) {
    ShownWindow window;
    auto const panel = window.Add(Ptr<ui::UI_SubView>(new ui::UI_SubView), 200);
    panel->SetWantsKeyboardFocus(true);
    // The group does not ask for the focus, so the search upwards from a field has to pass it and
    // end at the panel.
    auto const group = Child<ui::UI_SubView>(*panel, {0, 0, 200, 200});
    auto const first = Child<UI_TextEdit>(*group, {0, 0, 100, 20});
    auto const second = Child<UI_TextEdit>(*group, {0, 30, 100, 20});
    auto const third = Child<UI_TextEdit>(*group, {0, 60, 100, 20});
    User::Click(*first);
    first->UI_SetDisabled(true);
    EXPECT_EQ(ui::UI_Node::UI_GetKeyboardFocusLeafNode(), panel.get());
    User::Click(*second);
    // The test still holds second, so the node lives on; leaving the tree is enough to lose the
    // focus.
    group->ChildRemove(second.get());
    EXPECT_EQ(ui::UI_Node::UI_GetKeyboardFocusLeafNode(), panel.get());
    User::Click(*third);
    // True for a node that merely contains the one with the focus.
    EXPECT_TRUE(group->UI_HasKeyboardFocus());
    // Here the field itself is untouched; an ancestor between it and the panel disappears.
    group->UI_Show(false);
    EXPECT_EQ(ui::UI_Node::UI_GetKeyboardFocusLeafNode(), panel.get());
}

TEST(Nodes, TimersFireInTheirOrderAndNeverInsideEachOther) {
    struct Timer : ui::UI_SubView {
        std::vector<int>* log = nullptr;
        std::function<void()> meanwhile;
        bool UI_DoTimerNotify(int id) override {
            // The id on entry and its negative on exit: a call inside another would show as 1, 2,
            // -2, -1.
            log->push_back(id);
            if (meanwhile) meanwhile();
            log->push_back(-id);
            return true;
        }
    };
    qelcore::testhelp::TestClock clock;
    std::vector<int> log;
    Ptr<Timer> a = new Timer, b = new Timer;
    a->log = b->log = &log;
    // Installed as 3, 1, 2, so that the order of the log can only come from the times. The nodes
    // lie in no window, and their timers run all the same.
    a->UI_InstallTimer(0.3, 3);
    b->UI_InstallTimer(0.1, 1);
    a->UI_InstallTimer(0.2, 2);
    // While the first call is still running the clock moves on, and the other two fall due. They
    // have to wait until it has returned.
    b->meanwhile = [&] { clock.Advance(std::chrono::milliseconds(300)); };
    clock.Advance(std::chrono::milliseconds(300));
    EXPECT_EQ(log, (std::vector{1, -1, 2, -2, 3, -3}));
    log.clear();
    b->meanwhile = nullptr;
    a = nullptr;  // its timers end with it
    clock.Advance(std::chrono::milliseconds(300));
    // Three intervals of 0.1 s pass in one step, yet the timer is called once and not three times.
    EXPECT_EQ(log, (std::vector{1, -1}));
}

TEST(Nodes, DelayedCallsComeFromAnyThread) {
    auto* const executor = ui::UI_NodeManager::Get()->GetExecutor();
    qelcore::testhelp::TestClock clock;
    std::vector<int> log;
    qelcore::threads::AsyncExecutor worker;
    worker.AsyncCall([&] {
        // The delayed call is posted first, so 1 before 2 shows that the delay counts and not the
        // order of posting. The worker merely posts; the calls themselves run in this thread, so
        // the log needs no lock.
        executor->Post([&] { log.push_back(2); }, 50);
        executor->Post([&] { log.push_back(1); });
    });
    // Both calls must have been posted before the events are run, or the first check would depend
    // on chance.
    worker.Wait();
    testhelp::RunEvents();
    EXPECT_EQ(log, std::vector{1});
    clock.Advance(std::chrono::milliseconds(50));
    EXPECT_EQ(log, (std::vector{1, 2}));
}

TEST(Nodes, TextsFromOutsideStandAsTheyAre) {
    UTF16String const text = u"<b>A</b> && B &c";
    ShownWindow window;
    auto const button = window.Add<UI_TextButton>();
    button->SetText(text);
    EXPECT_EQ(button->GetText(), text);
    // Qt reads a single ampersand as the mark of a shortcut letter, so each one is doubled: &&
    // becomes four and &c becomes &&c. GetText still returns the text as it was set.
    EXPECT_EQ(native::NodeWidget::Of(*button)->As<QAbstractButton>()->text(), "<b>A</b> &&&& B &&c");
    button->UI_SetToolTip(u"<i>x</i>\nsecond & last line");
    // The tooltip is passed to Qt as markup, so the text's own signs are escaped and its line
    // break becomes a br.
    EXPECT_EQ(native::ToolTipMarkup(button->UI_GetToolTip(), 400),
              "<p style='white-space:pre'>&lt;i&gt;x&lt;/i&gt;<br>second &amp; last line</p>");
    ASSERT_TRUE(native::ShowToolTip(*button, {}));
    EXPECT_TRUE(QToolTip::isVisible());
    // Tooltips are held back for as long as this object lives.
    ui::UI_SuspendToolTips const none;
    EXPECT_FALSE(native::ShowToolTip(*button, {}));
}

TEST(Nodes, AScrollViewKeepsWhatItShows) {
    ShownWindow window;
    auto const scroll = window.Add(Ptr<UI_ScrollView>(new UI_ScrollView), 100);
    auto const line = Child<UI_StaticText>(*scroll->GetContentView(), {0, 280, 50, 20});
    scroll->SetContentRectF({0, 0, 150, 300});
    testhelp::RunEvents();
    EXPECT_EQ(scroll->GetContentRectF(), (RectF{0, 0, 150, 300}));
    EXPECT_EQ(line->UI_GetLocalRectF(true), (RectF{0, 280, 50, 20}));
    // The view is now wider than its content and much lower. The content must keep its height of
    // 300 and not shrink to the 50 of the view.
    scroll->UI_SetLocalRectF({10, 10, 300, 50});
    EXPECT_EQ(scroll->GetContentRectF().height, 300);
}

// Space would otherwise check a box that the user does not see.
TEST(Nodes, AScrollViewShowsTheControlToWhichTheKeyboardComes) {
    ShownWindow window;
    auto const scroll = window.Add(Ptr<UI_ScrollView>(new UI_ScrollView), 100);
    auto const upper = Child<UI_Checkbox>(*scroll->GetContentView(), {20, 10, 300, 24});
    auto const lower = Child<UI_Checkbox>(*scroll->GetContentView(), {20, 500, 300, 24});
    auto const button = window.Add<UI_TextButton>();
    scroll->SetContentRectF({0, 0, 400, 600});
    testhelp::RunEvents();
    // The button comes after the scroll view, so Backtab reaches lower first and then upper.
    // Showing lower at 500 moves upper out of sight, so the view has to scroll both ways.
    native::GetWidget(*button)->setFocus();
    for (auto const& box : {lower, upper}) {
        User::Press(Qt::Key_Backtab);
        QWidget const& widget = *native::GetWidget(*box);
        EXPECT_TRUE(widget.hasFocus());
        // The whole height must be in sight, but of the width just the first 100 pixels, as the
        // box is 300 wide.
        EXPECT_TRUE(widget.visibleRegion().contains(QRect(0, 0, 100, widget.height())));
    }
}

TEST(Nodes, ADragReachesTheTopmostViewThatWantsIt) {
    struct Zone : ui::UI_SubView {
        std::string name;
        std::string* log = nullptr;
        bool UI_WantsDragDropEvents() override { return true; }
        bool UI_HandleDragEnter(PointF, datatransfer::OS_ReceiveData&, int&) override {
            *log += name + "+ ";
            // A refusal here does not end the drag: UI_HandleDragOver is still asked, and its
            // answer counts.
            return false;
        }
        bool UI_HandleDragOver(PointF point, datatransfer::OS_ReceiveData&, int& effect) override {
            effect = datatransfer::kCopy;
            // The effect is set in either case, so a refusal at x = 100 must give kNoDrop although
            // effect says kCopy.
            return point.x < 50;
        }
        void UI_HandleDragLeave(datatransfer::OS_ReceiveData&) override { *log += name + "- "; }
        bool UI_HandleDrop(PointF, datatransfer::OS_ReceiveData& data, int& effect) override {
            UTF16String text;
            data.GetAsString(u"Test.Text", text);
            *log += name + qelcore::utility::UTF16to8(text);
            effect = datatransfer::kCopy;
            return true;
        }
    };
    ShownWindow window;
    std::string log;
    auto const below = window.Add(Ptr<Zone>(new Zone), 200);
    auto const above = Child<Zone>(*below, {0, 0, 200, 50});
    auto const label = Child<UI_StaticText>(*above, {0, 0, 200, 50});  // wants none
    below->name = "below";
    above->name = "above";
    below->log = above->log = &log;

    datatransfer::OS_SendData data;
    data.PutAsString(u"Test.Text", u"!");
    auto drag = User::DragFromOutside(data);
    EXPECT_EQ(drag.Over(*below, {10, 100}), datatransfer::kCopy);
    // What above refuses is not offered to below instead; the log has no second entry for below.
    EXPECT_EQ(drag.Over(*label, {100, 10}), datatransfer::kNoDrop);
    EXPECT_EQ(drag.Over(*label, {10, 10}), datatransfer::kCopy);
    EXPECT_EQ(drag.Drop(*label, {10, 10}), datatransfer::kCopy);
    // From one point of above to another there is no new enter, and a drop ends the drag without a
    // leave.
    EXPECT_EQ(log, "below+ below- above+ above!");
}

// Whoever makes pictures for a view asks this first.
TEST(Nodes, KnowWhetherTheUserSeesThem) {
    ShownWindow window;
    auto const scroll = window.Add(Ptr<UI_ScrollView>(new UI_ScrollView), 100);
    auto const node = Child<ui::UI_SubView>(*scroll->GetContentView(), {0, 0, 50, 50});
    scroll->SetContentRectF({0, 0, 200, 1000});
    testhelp::RunEvents();
    EXPECT_TRUE(node->UI_IsOnScreen());

    node->UI_SetLocalRectF({0, 500, 50, 50});
    // The node and its parents are all shown, but it lies outside the part that the view is
    // scrolled to.
    EXPECT_FALSE(node->UI_IsOnScreen());
    node->UI_SetLocalRectF({0, 80, 50, 50});
    EXPECT_TRUE(node->UI_IsOnScreen());

    // Hiding a parent is enough, and showing it again brings the node back without a call on the
    // node itself.
    scroll->UI_Show(false);
    EXPECT_FALSE(node->UI_IsOnScreen());
    scroll->UI_Show(true);
    EXPECT_TRUE(node->UI_IsOnScreen());

    // Hidden through Qt and not through the node, so the answer has to come from the widgets and
    // not from a flag kept by the nodes.
    native::GetWidget(*window.node)->hide();
    EXPECT_FALSE(node->UI_IsOnScreen());
    EXPECT_FALSE(Ptr<ui::UI_Node>(new ui::UI_SubView)->UI_IsOnScreen());
}
