#include <QCloseEvent>
#include <QSocketNotifier>
#include <QWidget>
#include <iostream>

#include "app/Application.h"
#include "app/Modes.h"
#include "app/Profile.h"
#include "app/Session.h"
#include "app/Signals.h"
#include "app/SingleWindow.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/services/ScriptLayer/Engine.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/dialogs/ModalHook.h"

namespace app {
namespace {
// Closing the main window ends the program, unless the user would rather let the queue run.
class CloseFilter : public QObject {
public:
    explicit CloseFilter(Session& session) : mSession(session) {}

    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() != QEvent::Close) return false;
        // quit() would close the floating panels one by one, and they would be missing at the next start.
        if (mSession.MayEnd())
            QCoreApplication::exit();
        else
            event->ignore();
        return true;
    }

private:
    Session& mSession;
};

// At a logout nobody is there to answer: open dialogs count as cancelled, and so does each that would still come. A
// script that waits for one does not go on.
void EndAtOnce() {
    qelui::dialogs::SetModalHook([](qelui::dialogs::ModalRun&) { return 0; });
    ScriptLayer::EndAllScripts();
    QCoreApplication::exit();
}

// On X11 a logout comes as this event. Qt would close window by window, and stop at the first question.
class QuitFilter : public QObject {
public:
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() != QEvent::Quit) return false;
        EndAtOnce();
        return true;
    }
};

// Runs what is typed at the terminal.
void OpenConsole() {
    auto* const input = new QSocketNotifier(STDIN_FILENO, QSocketNotifier::Read, QCoreApplication::instance());
    // So std::cin knows which lines have come together with the first: the system does not tell of them again.
    std::ios::sync_with_stdio(false);
    QObject::connect(input, &QSocketNotifier::activated, input, [input] {
        do {
            std::string line;
            if (!std::getline(std::cin, line)) return input->setEnabled(false);
            std::cout << qelcore::utility::UTF16to8(
                             qelcore::console::CommandRegistry::Run(qelcore::utility::UTF8to16(line)))
                      << std::endl;
        } while (std::cin.rdbuf()->in_avail() > 0);
    });
}
}  // namespace

int RunWindow(int argc, char** argv, std::vector<UTF16String> const& files, bool console) {
    Application application(argc, argv);
    SingleWindow single;
    if (!single.Claim(files)) {
        // On X11 the pointer stays busy until a program that was started from the desktop shows something.
        QWidget unseen(nullptr, Qt::ToolTip);
        unseen.setGeometry(-1, -1, 1, 1);
        if (Application::platformName() == "xcb") unseen.show();
        return 0;
    }

    Profile::Open();
    Session session;
    CloseFilter closing(session);
    qelui::native::MainWindow()->installEventFilter(&closing);
    HandleEndSignals(EndAtOnce);
    QuitFilter quitting;
    application.installEventFilter(&quitting);
    session.OpenWindow();
    if (!files.empty()) qelcore::threads::AsyncCallFromMainThread([&] { session.AddFiles(files); });
    single.SetAddFunction([&session](std::vector<UTF16String> const& paths) { session.AddFiles(paths); });
    if (console) OpenConsole();
    return Application::exec();
}

}  // namespace app
