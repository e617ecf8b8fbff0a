#include <QAbstractEventDispatcher>
#include <QAbstractItemView>
#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QRadioButton>
#include <QSlider>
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

void User::Type(ui::UI_Node& node, UTF16String const& text) {
    if (!node.UI_HasKeyboardFocus()) Click(node);
    hand::Key(Qt::Key_A, Qt::ControlModifier);
    if (text.empty()) return hand::Key(Qt::Key_Delete);
    for (char16_t const letter : text) hand::Key(0, {}, QString(QChar(letter)));
}

void User::Press(int key, unsigned char modKeys) {
    // After a menu or dialog the window behind it needs a turn to be active again.
    if (!QApplication::activeWindow()) RunEvents();
    Qt::KeyboardModifiers const keys = native::ToQtKeys(modKeys);
    bool const isLetter = key >= Qt::Key_Space && key <= Qt::Key_AsciiTilde && !(keys & ~Qt::ShiftModifier);
    hand::Key(key, keys, isLetter || key == Qt::Key_Space ? QString(QChar(key)) : QString());
}

void User::Pick(controls::UI_Popup& popup, int item) {
    QWidget* const box = Reach(popup).widget;
    hand::Click(*box, QPoint(box->width() - 5, box->height() / 2));  // the arrow: one can type beside it
    QAbstractItemView* const list = NodeWidget::Of(popup)->As<QComboBox>()->view();
    if (!list->isVisible()) throw std::runtime_error("the popup " + popup.UI_GetNodeID() + " does not open");
    list->setCurrentIndex(list->model()->index(item, 0));
    hand::Key(Qt::Key_Return);
}

void User::Slide(controls::UI_Slider& slider, double value) {
    Reach(slider);
    auto* const widget = NodeWidget::Of(slider)->As<QSlider>();
    widget->setSliderDown(true);
    widget->setSliderPosition(slider.StepOf(value));
    widget->setSliderDown(false);
}

Answers::Answers() {
    mBefore = dialogs::SetModalHook([this](dialogs::ModalRun& run) -> std::optional<int> {
        mSeen.push_back(run);
        if (mAnswers.empty()) {
            std::fprintf(stderr, "Nobody expected the modal run \"%s\"\n", qPrintable(native::ToQt(run.title)));
            for (UTF16String const& text : run.texts) std::fprintf(stderr, "  %s\n", qPrintable(native::ToQt(text)));
            std::abort();
        }
        Answer const answer = std::move(mAnswers.front());
        mAnswers.pop_front();
        return answer(run);
    });
}

Answers::~Answers() { dialogs::SetModalHook(std::move(mBefore)); }

void Answers::Box(unsigned button, bool checkbox) {
    mAnswers.push_back([=](dialogs::ModalRun& run) {
        if (run.box && run.box->checkbox) *run.box->checkbox = checkbox;
        return int(button);
    });
}

void Answers::Files(std::vector<File> files) {
    mAnswers.push_back([=](dialogs::ModalRun& run) {
        run.files = files;
        return files.empty() ? 0 : 1;
    });
}

void Answers::Folder(Dir folder) {
    mAnswers.push_back([=](dialogs::ModalRun& run) {
        run.folder = folder;
        return folder.FullPath().empty() ? 0 : 1;
    });
}

void Answers::Menu(int commandId) {
    mAnswers.push_back([=](dialogs::ModalRun&) { return commandId; });
}

void Answers::Dialog(std::function<void(ui::UI_Dialog&)> act) {
    mAnswers.push_back([=](dialogs::ModalRun& run) -> std::optional<int> {
        try {
            act(dynamic_cast<ui::UI_Dialog&>(*run.window));
        } catch (std::exception const& error) {
            // Nobody would close the dialog any more.
            std::fprintf(stderr, "In the dialog \"%s\": %s\n", qPrintable(native::ToQt(run.title)), error.what());
            std::abort();
        }
        return std::nullopt;
    });
}

void RunEvents() {
    constexpr int kManyTurns = 1000;  // something that posts itself again and again must not hang the test
    for (int turn = 0; turn < kManyTurns; ++turn) {
        bool const didSomething = QAbstractEventDispatcher::instance()->processEvents(QEventLoop::AllEvents);
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        if (!didSomething) return;
    }
}

}  // namespace qelui::testhelp
