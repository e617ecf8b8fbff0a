#include "platform/toolkit/qelui/utility/BusyWait.h"

#include <QApplication>
#include <QEventLoop>
#include <QKeyEvent>
#include <memory>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Threads.h"

namespace qelui::utility {
namespace {
constexpr int kUnnoticed = 100;  // milliseconds

// Nobody can use the program meanwhile: what the user does besides waiting goes nowhere.
class Pause : public QObject {
public:
    Pause() {
        QApplication::setOverrideCursor(Qt::WaitCursor);
        qApp->installEventFilter(this);
    }
    ~Pause() override {
        qApp->removeEventFilter(this);
        QApplication::restoreOverrideCursor();
    }

    bool Run() { return mLoop.exec() == 0; }
    void End() { mLoop.exit(0); }

    bool eventFilter(QObject*, QEvent* event) override {
        switch (event->type()) {
            case QEvent::ShortcutOverride:
            case QEvent::KeyPress:
                if (static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape) mLoop.exit(1);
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
            case QEvent::Close:
            case QEvent::DragEnter:
            case QEvent::DragMove:
            case QEvent::Drop: event->ignore(); return true;
            default: return false;
        }
    }

private:
    QEventLoop mLoop;
};
}  // namespace

bool WaitForWork(std::function<void()> work) {
    struct Shared {
        qelcore::threads::Gate done;
        Pause* pause = nullptr;  // main thread only
    };
    auto const shared = std::make_shared<Shared>();
    qelcore::threads::AsyncExecutor worker;
    worker.AsyncCall([shared, work = std::move(work)] {
        qelcore::debug::RunGuarded("Work that the user waits for", work);
        shared->done.Open();
        qelcore::threads::AsyncCallFromMainThread([shared] {
            if (shared->pause) shared->pause->End();
        });
    });
    if (shared->done.PassThrough(kUnnoticed)) return true;
    Pause pause;
    shared->pause = &pause;
    bool const isDone = pause.Run();
    shared->pause = nullptr;
    return isDone;
}

}  // namespace qelui::utility
