/*
 * Plays the user's clicks, keys and choices on nodes, and answers what runs modally while a test
 * acts. Clicks, picks and slides go through Reach, which refuses hidden or disabled nodes and
 * finds the widget and the point to hit. Answers keeps a queue of replies and serves them from a
 * modal hook, first in, first out, so a reply has to be queued before its run begins. A reply that
 * does not fit the run aborts the program.
 */
#include <QAbstractEventDispatcher>
#include <QAbstractItemView>
#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QRadioButton>
#include <QSlider>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>

#include "platform/core/TestHelp.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/TestInput.h"
#include "platform/toolkit/native/Timers.h"

namespace qelui::testhelp {

using native::NodeWidget;
namespace hand = native::testinput;

namespace {

// A test's clock moves the toolkit's timers along.
bool const sFollowsClock = (qelcore::testhelp::FollowTestClock(native::RunDueTimers), true);

// The widget at the node's place, which need not be the node's own: rows are drawn.
struct Target {
    QWidget* widget;
    QPoint point;
};

// The point is the middle of the node, or 8 from the left on a check box or radio button: 200 by
// 26 gives (100, 13) or (8, 13). It is converted by way of the screen, because the widget found
// may not be the node's own and may begin elsewhere.
Target Reach(ui::UI_Node& node) {
    QWidget* const widget = NodeWidget::NearestWidget(node);
    if (!widget || !widget->isVisible() || !NodeWidget::IsVisible(node)) {
        throw std::runtime_error("the user cannot see " + node.UI_GetNodeID());
    }
    if (!widget->isEnabled() || !NodeWidget::IsEnabled(node)) {
        throw std::runtime_error(node.UI_GetNodeID() + " is disabled");
    }
    if (!QApplication::activePopupWidget() && !widget->window()->isActiveWindow()) {
        widget->window()->activateWindow();  // as every desktop does for a click
        // Lets the activation arrive before the caller sends its click.
        RunEvents();
    }
    RectF const rect = node.UI_GetLocalRectF();
    // Beside its text a check box does not hear the click.
    bool const hasMark = qobject_cast<QCheckBox*>(widget) || qobject_cast<QRadioButton*>(widget);
    QPoint const point = NodeWidget::ToScreen(node, {hasMark ? 8 : rect.width / 2, rect.height / 2});
    return {widget, widget->mapFromGlobal(point)};
}

}  // namespace

void User::Click(ui::UI_Node& node, unsigned char modKeys) {
    auto const [widget, point] = Reach(node);
    hand::Click(*widget, point, Qt::LeftButton, native::ToQtKeys(modKeys));
}

void User::DoubleClick(ui::UI_Node& node) {
    auto const [widget, point] = Reach(node);
    hand::DoubleClick(*widget, point);
}

// Ctrl+A selects the old text, so the first letter replaces it; with no letters to send, Delete
// has to remove it. Each UTF-16 unit is a key event of its own, so a character that needs a
// surrogate pair arrives as two.
void User::Type(ui::UI_Node& node, UTF16String const& text) {
    if (!node.UI_HasKeyboardFocus()) Click(node);
    hand::Key(Qt::Key_A, Qt::ControlModifier);
    if (text.empty()) return hand::Key(Qt::Key_Delete);
    for (char16_t const letter : text) hand::Key(0, {}, QString(QChar(letter)));
}

void User::Press(int key, unsigned char modKeys) {
    // A dialog that has just opened needs a turn to be active, and so does the window behind one that has closed.
    QWidget const* const active = QApplication::activeWindow();
    QWidget const* const modal = QApplication::activeModalWidget();
    if (!active || (modal && active != modal)) RunEvents();
    Qt::KeyboardModifiers const keys = native::ToQtKeys(modKeys);
    // Printable ASCII carries text unless a modifier other than Shift is held: Key_A sends "A",
    // and Ctrl+A sends no text. The letter is a capital even without Shift, because Qt numbers
    // letter keys by their capitals. Space keeps its text with any modifier.
    bool const isLetter = key >= Qt::Key_Space && key <= Qt::Key_AsciiTilde && !(keys & ~Qt::ShiftModifier);
    hand::Key(key, keys, isLetter || key == Qt::Key_Space ? QString(QChar(key)) : QString());
}

void User::Pick(controls::UI_Popup& popup, int item) {
    QWidget* const box = Reach(popup).widget;
    hand::Click(*box, QPoint(box->width() - 5, box->height() / 2));  // the arrow: one can type beside it
    QAbstractItemView* const list = NodeWidget::Of(popup)->As<QComboBox>()->view();
    if (!list->isVisible()) throw std::runtime_error("the popup " + popup.UI_GetNodeID() + " does not open");
    // This moves the highlight in the open list; Return then makes it the choice.
    list->setCurrentIndex(list->model()->index(item, 0));
    hand::Key(Qt::Key_Return);
}

// Reach is called for its checks alone. Holding the slider down around the change makes Qt report
// a press, a move and a release, as a drag with the mouse does.
void User::Slide(controls::UI_Slider& slider, double value) {
    Reach(slider);
    auto* const widget = NodeWidget::Of(slider)->As<QSlider>();
    widget->setSliderDown(true);
    widget->setSliderPosition(slider.StepOf(value));
    widget->setSliderDown(false);
}

// Nobody would end the modal run any more, so the test cannot go on.
[[noreturn]] static void GiveUp(dialogs::ModalRun const& run, std::string const& why) {
    std::fprintf(stderr, "%s: \"%s\"\n", why.c_str(), qPrintable(native::ToQt(run.title)));
    for (UTF16String const& text : run.texts) std::fprintf(stderr, "  %s\n", qPrintable(native::ToQt(text)));
    std::abort();
}

// Searches submenus too. The commands in a disabled submenu do not count, and an item that has a
// submenu is not matched by its own commandId.
static bool Offers(utility::OS_Menu& menu, int commandId) {
    for (utility::OS_Menu::Item const& item : menu.GetItems()) {
        if (!item.enabled) continue;
        if (item.submenu ? Offers(*item.submenu, commandId) : item.commandId == commandId) return true;
    }
    return false;
}

static bool Offers(dialogs::messagebox::Box const& box, unsigned answer) {
    auto const buttons = GetButtons(box);
    // Closing the box is a valid answer even when no button stands for it.
    return answer == GetCloseAnswer(box) ||
           std::any_of(buttons.begin(), buttons.end(), [&](auto const& button) { return button.first == answer; });
}

Answers::Answers() {
    mBefore = dialogs::SetModalHook([this](dialogs::ModalRun& run) -> std::optional<int> {
        mSeen.push_back(run);
        if (mAnswers.empty()) GiveUp(run, "Nobody expected this modal run");
        // Taken out of the queue before it runs: a dialog's answer may open another modal run,
        // which enters this hook again and must find the next answer in front.
        Answer const answer = std::move(mAnswers.front());
        mAnswers.pop_front();
        return answer(run);
    });
}

// Puts the former hook back, so nested objects have to end in the reverse order of their
// construction.
Answers::~Answers() { dialogs::SetModalHook(std::move(mBefore)); }

void Answers::Box(unsigned button, bool checkbox) {
    mAnswers.push_back([=](dialogs::ModalRun& run) {
        if (!run.box || !Offers(*run.box, button)) GiveUp(run, "No box with the button " + std::to_string(button));
        if (run.box->checkbox) *run.box->checkbox = checkbox;
        return int(button);
    });
}

void Answers::Files(std::vector<File> files) {
    mAnswers.push_back([=](dialogs::ModalRun& run) {
        // A chooser is recognised by what it lacks: the run has no box, menu or window. Folder
        // uses the same test.
        if (run.box || run.menu || run.window) GiveUp(run, "No file chooser");
        run.files = files;
        return files.empty() ? 0 : 1;
    });
}

void Answers::Folder(Dir folder) {
    mAnswers.push_back([=](dialogs::ModalRun& run) {
        if (run.box || run.menu || run.window) GiveUp(run, "No folder chooser");
        run.folder = folder;
        return folder.FullPath().empty() ? 0 : 1;
    });
}

void Answers::Menu(int commandId) {
    mAnswers.push_back([=](dialogs::ModalRun& run) {
        // 0 is accepted for any menu, without a search for an item.
        bool const canChoose = run.menu && (commandId == 0 || Offers(*run.menu, commandId));
        if (!canChoose) GiveUp(run, "No menu with the command " + std::to_string(commandId));
        return commandId;
    });
}

// An exception from the test's function ends the program here with its message, and does not
// travel on through the modal run. The other answers return a number; this one returns nullopt,
// since the function closes the dialog itself.
void Answers::Dialog(std::function<void(ui::UI_Dialog&)> act) {
    mAnswers.push_back([=](dialogs::ModalRun& run) -> std::optional<int> {
        auto* const dialog = dynamic_cast<ui::UI_Dialog*>(run.window);
        if (!dialog) GiveUp(run, "No dialog");
        try {
            act(*dialog);
        } catch (std::exception const& error) {
            GiveUp(run, error.what());
        }
        return std::nullopt;
    });
}

void RunEvents() {
    constexpr int kManyTurns = 1000;  // something that posts itself again and again must not hang the test
    for (int turn = 0; turn < kManyTurns; ++turn) {
        bool const didSomething = QAbstractEventDispatcher::instance()->processEvents(QEventLoop::AllEvents);
        // Qt holds back objects given to deleteLater until control returns to the loop they were
        // posted from, so processEvents alone could leave them alive. This call deletes them in
        // each turn.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        if (!didSomething) return;
    }
}

}  // namespace qelui::testhelp
