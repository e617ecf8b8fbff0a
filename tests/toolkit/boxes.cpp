/*
 * Checks message boxes with clicks and keys on the real window, or with prepared answers. A
 * ModalDeeds or Answers object is set up first, then comes the call that shows the box; a deed
 * runs while that call is still waiting, and the results are compared afterwards. Covered are the
 * answers of buttons and keys, the checkbox, long texts, calls from another thread, a box over a
 * box and the cursor.
 */
#include <gtest/gtest.h>

#include <QCheckBox>
#include <QPushButton>
#include <QTextEdit>
#include <stdexcept>
#include <thread>

#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/TestInput.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "tests/toolkit/ModalDeeds.h"
#include "tests/toolkit/ShownWindow.h"

using namespace qelui;
using namespace qelui::dialogs::messagebox;
using testhelp::Answers;
using testhelp::User;

namespace {

QPushButton& FindButton(QWidget& window, QString const& text) {
    for (QPushButton* const button : window.findChildren<QPushButton*>()) {
        if (button->text() == text) return *button;
    }
    // ModalDeeds catches this and reports it as a failure of the test.
    throw std::runtime_error("no button " + text.toStdString());
}

// Near the left edge and not in the middle, since a wide checkbox reacts only on its box and its
// text.
void Click(QAbstractButton& button) { native::testinput::Click(button, QPoint(8, button.height() / 2)); }
ModalDeeds::Deed ClickOn(char const* text) {
    return [text](QWidget& window) { Click(FindButton(window, text)); };
}
void Enter(QWidget&) { User::Press(Qt::Key_Return); }
void Escape(QWidget&) { User::Press(Qt::Key_Escape); }
void CloseBox(QWidget& window) { window.close(); }

}  // namespace

TEST(Boxes, AnswerEveryButtonAndKey) {
    // The place of a text decides the answer: kOK, kCancel, kThird and kFourth in this order. An
    // empty text keeps its place, so Upload below is still the fourth.
    std::array<UTF16String, 4> const threeTexts = {u"Replace", u"Skip", u"Re & name"};
    std::array<UTF16String, 4> const lastThree = {u"", u"Cancel", u"Don't", u"Upload"};
    // Escape and closing answer kCancel even for Yes and No, where no such button is asked for; a
    // box with OK alone answers kOK. The ampersand in Re & name is doubled on the button, as Qt
    // would take a single one for a shortcut.
    struct {
        char const* name;
        Box box;
        ModalDeeds::Deed deed;
        unsigned answer;
    } const cases[] = {
        {"OK", {.buttons = kOK}, ClickOn("OK"), kOK},
        {"OK, Escape", {.buttons = kOK}, Escape, kOK},
        {"OK, closed", {.buttons = kOK}, CloseBox, kOK},
        {"OK Cancel, Enter", {.buttons = kOK | kCancel}, Enter, kOK},
        {"OK Cancel, Cancel", {.buttons = kOK | kCancel}, ClickOn("Cancel"), kCancel},
        {"Yes No, Enter", {.buttons = kYes | kNo, .defaultButton = kYes}, Enter, kYes},
        {"Yes No, Enter on No", {.buttons = kYes | kNo, .defaultButton = kNo}, Enter, kNo},
        {"Yes No, closed", {.buttons = kYes | kNo, .defaultButton = kYes}, CloseBox, kCancel},
        {"Yes No Cancel, No", {.buttons = kYes | kNo | kCancel, .defaultButton = kYes}, ClickOn("No"), kNo},
        {"Yes No Cancel, Escape", {.buttons = kYes | kNo | kCancel, .defaultButton = kYes}, Escape, kCancel},
        {"own, first", {.ownButtons = threeTexts}, Enter, kOK},
        {"own, second", {.ownButtons = threeTexts}, ClickOn("Skip"), kCancel},
        {"own, third", {.ownButtons = threeTexts}, ClickOn("Re && name"), kThird},
        {"own, fourth", {.ownButtons = lastThree, .defaultButton = kFourth}, Enter, kFourth},
        {"own, Escape", {.ownButtons = lastThree, .defaultButton = kFourth}, Escape, kCancel},
    };
    for (auto const& [name, box, deed, answer] : cases) {
        SCOPED_TRACE(name);
        // Compares with the default button only: no other may lie to the right of it. This must
        // come before the deed, which closes the box.
        ModalDeeds const user({[&](QWidget& window) {
            // One order everywhere: the button for Enter last.
            for (QPushButton const* const button : window.findChildren<QPushButton*>())
                for (QPushButton const* const other : window.findChildren<QPushButton*>())
                    if (other->isDefault()) EXPECT_LE(button->x(), other->x());
            deed(window);
        }});
        EXPECT_EQ(Messagebox(nullptr, box), answer);
    }
}

TEST(Boxes, KeepTheCheckboxOnEveryAnswer) {
    for (ModalDeeds::Deed const& answer : {ClickOn("OK"), ClickOn("Cancel"), ModalDeeds::Deed(Escape)}) {
        for (bool const before : {false, true}) {
            bool checked = before;
            // One click turns the mark, and the caller's variable must show that even after Cancel
            // or Escape.
            ModalDeeds const user({[&](QWidget& window) {
                auto* const checkbox = window.findChild<QCheckBox*>();
                EXPECT_EQ(checkbox->isChecked(), before);
                Click(*checkbox);
                answer(window);
            }});
            Messagebox(nullptr, {.buttons = kOK | kCancel, .checkboxText = u"Don't ask again", .checkbox = &checked});
            EXPECT_EQ(checked, !before);
        }
    }
}

TEST(Boxes, ShowTextsFromOutsideAsTheyStand) {
    UTF16String text = u"<b>x</b> & \"y\"\n";
    // Each line has 113 characters without a space, and there are 200 of them; the box must stay
    // within the limits below all the same.
    for (int i = 0; i < 200; ++i) text += u"/a/very/long/NameWithoutAnyBreak_" + UTF16String(80, u'x') + u"\n";
    ModalDeeds const user({[&](QWidget& window) {
        // Equal plain text shows that the markup was not interpreted and nothing was cut off.
        EXPECT_EQ(window.findChild<QTextEdit*>()->toPlainText(), native::ToQt(text));
        EXPECT_LT(window.width(), 700);
        EXPECT_LT(window.height(), 500);
        User::Press(Qt::Key_Escape);
    }});
    Messagebox(nullptr, {.title = u"Title", .text = text, .icon = kCaution});
}

TEST(Boxes, ComeFromOtherThreads) {
    Answers answers;
    // Answers are used up in the order in which they are set; the first also ticks the checkbox.
    answers.Box(kYes, true);
    answers.Box(kOK);
    unsigned answer = 0;
    bool checked = false;
    qelcore::threads::Gate done;
    std::thread worker([&] {
        answer = Messagebox(nullptr, {.buttons = kYes | kNo, .checkboxText = u"All", .checkbox = &checked});
        ShowStop(nullptr, u"Title", u"Source Missing");
        done.Open();
    });
    // The user-interface thread waits for the worker, as when it stops one.
    EXPECT_TRUE(done.PassThrough(5000));
    // Only after the join may answer and checked be read, which the worker wrote.
    worker.join();
    EXPECT_EQ(answer, kYes);
    EXPECT_TRUE(checked);
    ASSERT_EQ(answers.Seen().size(), 2u);
    // The text comes first, then the buttons, then the checkbox.
    EXPECT_EQ(answers.Seen()[0].texts, (std::vector<UTF16String>{u"", u"No", u"Yes", u"All"}));
    EXPECT_EQ(answers.Seen()[1].texts, (std::vector<UTF16String>{u"Source Missing", u"OK"}));
}

TEST(Boxes, LieOverEachOther) {
    ShownWindow window;
    std::vector<UTF16String> order;
    // The first deed belongs to the outer box and the second to the inner one, which opens while
    // the outer still waits.
    ModalDeeds const user({
        [&](QWidget& outer) {
            EXPECT_EQ(outer.parentWidget(), native::GetWidget(*window.node));
            ui::OS_Window* const modal = ui::UI_NodeManager::Get()->GetModalWindow();
            EXPECT_TRUE(modal);
            // Calls posted from anywhere run behind an open box, and one of them may open the next.
            qelcore::threads::AsyncCallFromMainThread([&, modal] {
                EXPECT_EQ(Messagebox(nullptr, {.buttons = kYes | kNo}), kNo);
                order.push_back(u"inner");
                EXPECT_EQ(ui::UI_NodeManager::Get()->GetModalWindow(), modal);
                testhelp::RunEvents();
                EXPECT_EQ(QApplication::activeWindow(), &outer);
                // Ends the outer box, hence its kCancel; the inner one is already closed.
                User::Press(Qt::Key_Escape);
            });
        },
        [&](QWidget& inner) {
            EXPECT_TRUE(inner.parentWidget()->isModal());
            Click(FindButton(inner, "No"));
        },
    });
    EXPECT_EQ(Messagebox(window.node.get(), {.buttons = kOK | kCancel}), kCancel);
    order.push_back(u"outer");
    EXPECT_EQ(order, (std::vector<UTF16String>{u"inner", u"outer"}));
    EXPECT_FALSE(ui::UI_NodeManager::Get()->HasModalWindow());
    testhelp::RunEvents();
    EXPECT_EQ(QApplication::activeWindow(), native::GetWidget(*window.node));
}

TEST(Boxes, HaveTheNormalCursorWhileWorkIsBusy) {
    utility::ResourceManager& resources = *ui::UI_NodeManager::Get()->GetResourceManager();
    resources.SetCursor(2);
    // The box lifts the wait cursor while it is open and brings it back afterwards.
    ModalDeeds const user({[](QWidget&) {
        EXPECT_FALSE(QApplication::overrideCursor());
        User::Press(Qt::Key_Return);
    }});
    ShowStop(nullptr, u"Title", u"Source Missing");
    ASSERT_TRUE(QApplication::overrideCursor());
    EXPECT_EQ(QApplication::overrideCursor()->shape(), Qt::WaitCursor);
    resources.SetCursor(0);
    EXPECT_FALSE(QApplication::overrideCursor());
}
