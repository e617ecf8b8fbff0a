/*
 * Keeps the main thread waiting without freezing the windows: a nested event loop runs while an
 * event filter on the application swallows the user's input. WaitForWork starts the work on a
 * worker, and StartAndWait first blocks briefly, then waits in a BusyWait; the form without a time
 * limit goes on to a modal dialog. The worker opens a gate and then has the main thread end
 * whichever wait is running. Both sides share one Shared, so a worker that outlasts its caller
 * still finds valid data.
 */
#include "platform/toolkit/qelui/utility/BusyWait.h"

#include <QApplication>
#include <QEventLoop>
#include <QKeyEvent>
#include <QTimer>
#include <memory>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/qelui/dialogs/ProgressDialog.h"

namespace qelui::utility {

class BusyWait::Pause : public QObject {
public:
    Pause() {
        QApplication::setOverrideCursor(Qt::WaitCursor);
        qApp->installEventFilter(this);
    }
    ~Pause() override {
        qApp->removeEventFilter(this);
        QApplication::restoreOverrideCursor();
    }

    Outcome Run() {
        // End counts only while this loop runs, since exec forgets an earlier exit.
        mLoop.exec();
        return mOutcome;
    }
    void End(Outcome outcome) {
        mOutcome = outcome;
        mLoop.exit();
    }

    bool eventFilter(QObject*, QEvent* event) override {
        // The work may have a question.
        if (QApplication::activeModalWidget() != mBefore || QApplication::activePopupWidget()) return false;
        switch (event->type()) {
            // Once accepted, the override starts no shortcut; Qt treats the key as a plain one.
            case QEvent::ShortcutOverride:
            case QEvent::KeyPress:
                if (static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape) End(kCancelled);
                event->accept();
                return true;
            case QEvent::Shortcut:
            case QEvent::KeyRelease:
            case QEvent::MouseButtonPress:
            case QEvent::MouseButtonRelease:
            case QEvent::MouseButtonDblClick:
            case QEvent::MouseMove:
            case QEvent::Wheel:
            case QEvent::ContextMenu: return true;
            // An ignored close leaves the window open.
            case QEvent::Close:
            case QEvent::DragEnter:
            case QEvent::DragMove:
            case QEvent::Drop: event->ignore(); return true;
            default: return false;
        }
    }

private:
    QEventLoop mLoop;
    QWidget const* const mBefore = QApplication::activeModalWidget();
    Outcome mOutcome = kCancelled;  // the end of the program ends the loop, too
};

BusyWait::BusyWait() : mPause(std::make_unique<Pause>()) {}
BusyWait::~BusyWait() = default;

BusyWait::Outcome BusyWait::Run() { return mPause->Run(); }

BusyWait::Outcome BusyWait::Run(int milliseconds) {
    // The Pause is the context of the timer, so the timer dies with it and cannot fire into a wait
    // that is over.
    QTimer::singleShot(milliseconds, mPause.get(), [this] { mPause->End(kTakesLonger); });
    return Run();
}

void BusyWait::End() { mPause->End(kDone); }

namespace {
struct Shared {
    qelcore::threads::Gate done;
    // Main thread only.
    BusyWait* wait = nullptr;
    Ptr<dialogs::UI_ProgressDialog> dialog;
};

BusyWait::Outcome StartAndWait(std::shared_ptr<Shared> const& shared, std::function<void()> work, int milliseconds) {
    constexpr int kUnnoticed = 100;
    qelcore::threads::AsyncExecutor worker;
    worker.AsyncCall([shared, work = std::move(work)] {
        qelcore::debug::RunGuarded("Work that the user waits for", work);
        shared->done.Open();
        qelcore::threads::AsyncCallFromMainThread([shared] {
            if (shared->wait) shared->wait->End();
            if (shared->dialog) shared->dialog->Close(1);
        });
    });
    // Work that ends within 100 ms never shows the busy cursor. No events are handled during this
    // block, so it must stay short. The caller's time starts after it: 3000 ends after about 3100.
    if (shared->done.PassThrough(kUnnoticed)) return BusyWait::kDone;
    BusyWait wait;
    shared->wait = &wait;
    auto const outcome = wait.Run(milliseconds);
    // The worker's last call may come after the return, and must then find null and not a dead
    // object.
    shared->wait = nullptr;
    return outcome;
}
}  // namespace

bool WaitForWork(std::function<void()> work, int milliseconds) {
    return StartAndWait(std::make_shared<Shared>(), std::move(work), milliseconds) == BusyWait::kDone;
}

bool WaitForWork(std::function<void()> work) {
    constexpr int kWithoutWindow = 3000;  // milliseconds
    auto const shared = std::make_shared<Shared>();
    auto const outcome = StartAndWait(shared, std::move(work), kWithoutWindow);
    if (outcome != BusyWait::kTakesLonger) return outcome == BusyWait::kDone;
    // The work may have ended just as the time ran out; then no dialog flashes up.
    if (shared->done.PassThrough(0)) return true;
    // A drive that is dead never answers, and nobody would guess the Escape key.
    shared->dialog = new dialogs::UI_ProgressDialog(
        qelcore::ZString("$$$/RWT/Dialogs/PleaseWait=Please Wait"),
        qelcore::ZString("$$$/RWT/Dialogs/SlowDrive=This takes longer than usual. A drive may be slow to answer."),
        nullptr);
    shared->dialog->SetUnknownProgress();
    bool const isDone = shared->dialog->RunModal() == 1;
    // The worker may still hold Shared. Cleared here, the dialog is released on the main thread,
    // and a late call leaves it alone.
    shared->dialog = nullptr;
    return isDone;
}

}  // namespace qelui::utility
