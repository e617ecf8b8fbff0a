#include "platform/toolkit/native/Modal.h"

#include <QApplication>
#include <QEventLoop>
#include <QLineEdit>
#include <QPointer>
#include <QTimer>
#include <QWindow>
#include <algorithm>
#include <vector>

#include "platform/core/qelcore/Finally.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/ScreenFit.h"
#include "platform/toolkit/native/Timers.h"
#include "platform/toolkit/qelui/utility/ResourceManager.h"

namespace qelui::native {
namespace {

struct OpenRun {
    ui::OS_Window* node;
    QPointer<QWidget> window;
};
std::vector<OpenRun> sRuns;

// Long work shows the busy cursor. When it asks something the user needs the normal one.
class NormalCursor {
public:
    NormalCursor() {
        QCursor const* const shown = QApplication::overrideCursor();
        if (shown && shown->shape() == Qt::WaitCursor) QApplication::restoreOverrideCursor();
    }
    ~NormalCursor() {
        bool const isBusy = utility::ResourceManager::GetCursor() == utility::ResourceManager::kBusy;
        if (isBusy && !QApplication::overrideCursor()) QApplication::setOverrideCursor(Qt::WaitCursor);
    }
};

dialogs::ModalHook& Hook() {
    static auto& hook = *new dialogs::ModalHook;
    return hook;
}

// What the user types into a window that has just opened replaces the text of its first field, as it does when he comes
// there with the Tab key.
void SelectFirstText(QWidget& window) {
    QWidget* first = window.focusWidget();
    for (QWidget* next = window.nextInFocusChain(); !first && next != &window; next = next->nextInFocusChain()) {
        bool const isReached = next->focusPolicy() & Qt::TabFocus && !next->focusProxy();
        if (isReached && next->isEnabledTo(&window) && next->isVisibleTo(&window)) first = next;
    }
    auto* text = qobject_cast<QLineEdit*>(first);
    if (!text && first) text = first->findChild<QLineEdit*>(QString(), Qt::FindDirectChildrenOnly);
    if (text) text->selectAll();
}

// Qt leaves no window active when a dialog has closed. The next dialog may open at once: were the system's word that
// this window has the keyboard again to come then, Qt would pass it on to that dialog, and the window would hear no
// shortcuts for good.
void BringBack(QWidget& window) {
    constexpr int kLongestWait = 300;  // milliseconds; not every window manager does it
    if (QApplication::activeWindow() == &window) return;
    QEventLoop isActive;
    QObject::connect(qApp, &QGuiApplication::focusWindowChanged, &isActive, [&](QWindow const* focused) {
        if (focused) isActive.quit();
    });
    QTimer::singleShot(kLongestWait, &isActive, &QEventLoop::quit);
    window.activateWindow();
    if (QApplication::activeWindow() != &window) isActive.exec(QEventLoop::ExcludeUserInputEvents);
}

}  // namespace

int RunModal(QWidget& window, dialogs::ModalRun& run, std::function<int()> const& execute,
             std::function<void(int)> const& finish) {
    QPointer<QWidget> const before = QApplication::activeWindow();
    bool const isMenu = run.menu != nullptr;
    auto* node = dynamic_cast<ui::OS_Window*>(run.window);
    Ptr<ui::OS_Window> foreign;
    if (!node && !isMenu) {
        foreign = new ui::OS_Window;
        node = foreign.get();
        NodeWidget::Lend(*node, &window);
    }
    sRuns.push_back({node, &window});
    qelcore::Finally const end([] { sRuns.pop_back(); });
    NormalCursor const cursor;

    std::optional<int> answer;
    QTimer firstTurn;
    firstTurn.setSingleShot(true);
    QObject::connect(&firstTurn, &QTimer::timeout, [&] {
        RunDueTimers();  // those that waited for the end of a notice, inside which this run has begun
        if (!Hook()) return;
        auto const hook = Hook();
        qelcore::debug::RunGuarded("modal hook", [&] { answer = hook(run); });
        if (answer) finish(*answer);
    });
    firstTurn.start(0);

    if (!isMenu) FitScreen(window);
    SelectFirstText(window);
    int const result = execute();
    // Names that complete a typed path may still be shown, and while they are, Qt makes no window active.
    while (QWidget* const popup = isMenu ? nullptr : QApplication::activePopupWidget())
        if (!popup->close()) break;
    if (before && before->isVisible()) BringBack(*before);
    return answer.value_or(result);
}

int ModalRunCount() { return int(sRuns.size()); }

// Menus are no windows.
static OpenRun const* TopmostWindow() {
    auto const top = std::find_if(sRuns.rbegin(), sRuns.rend(), [](OpenRun const& run) { return run.node != nullptr; });
    return top == sRuns.rend() ? nullptr : &*top;
}

ui::OS_Window* ModalWindow() {
    OpenRun const* const top = TopmostWindow();
    return top ? top->node : nullptr;
}

QWidget* WindowFor(ui::UI_Node* owner) {
    if (QWidget* const widget = owner ? NodeWidget::NearestWidget(*owner) : nullptr) return widget->window();
    OpenRun const* const top = TopmostWindow();
    return top && top->window ? top->window.data() : MainWindow();
}

}  // namespace qelui::native

namespace qelui::dialogs {
ModalHook SetModalHook(ModalHook hook) { return std::exchange(native::Hook(), std::move(hook)); }
}  // namespace qelui::dialogs
