#include "app/Application.h"

#include <QIcon>
#include <clocale>
#include <cstdio>

#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/File.h"
#include "platform/toolkit/native/Native.h"

namespace app {
namespace {
// What Qt has to say is for developers.
void Report(QtMsgType type, QMessageLogContext const&, QString const& text) {
    if (type == QtFatalMsg) std::fprintf(stderr, "%s\n", text.toUtf8().constData());
    qelcore::debug::Trace("Qt", 1, text.toStdString());
}
}  // namespace

// Qt may have something to say from its first moment on.
Application::Application(int& argc, char** argv) : QApplication((qInstallMessageHandler(Report), argc), argv) {
    // Numbers in files and commands always have a point.
    std::setlocale(LC_NUMERIC, "C");
    setQuitOnLastWindowClosed(false);
    setApplicationVersion("1.0");
    setDesktopFileName("reelwright");
    auto const resources = qelcore::filesupport::commondirs::ResourcesDir().FullPath();
    setWindowIcon(QIcon(qelui::native::ToQt(resources + u"/icons/reelwright.svg")));
}

}  // namespace app
