#include "app/Application.h"

#include <QMessageBox>
#include <clocale>
#include <cstdio>
#include <stdexcept>

#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/native/Native.h"

namespace app {
namespace {
// What Qt has to say is for developers.
void Report(QtMsgType type, QMessageLogContext const&, QString const& text) {
    if (type == QtFatalMsg) std::fprintf(stderr, "%s\n", text.toUtf8().constData());
    qelcore::debug::Trace("Qt", 1, text.toStdString());
}

// Without them there are no windows and no presets.
void RequireResources() {
    Dir const folder = qelcore::filesupport::commondirs::ResourcesDir();
    if (Dir(folder, u"layouts").Exists() && Dir(folder, u"presets").Exists()) return;
    UTF16String const reason = qelcore::ZString(
        "$$$/RWT/App/NoResources=Reelwright cannot start, since files that belong to it are missing. Please install it "
        "again.^nThey should be in this folder: @0",
        {folder.FullPath()});
    // Whoever starts it from the desktop sees no terminal.
    if (QGuiApplication::platformName() != "offscreen")
        QMessageBox::critical(nullptr, "Reelwright", qelui::native::ToQt(reason));
    throw std::runtime_error(qelcore::utility::UTF16to8(reason));
}
}  // namespace

// Qt may have something to say from its first moment on.
Application::Application(int& argc, char** argv) : QApplication((qInstallMessageHandler(Report), argc), argv) {
    // Numbers in files and commands always have a point.
    std::setlocale(LC_NUMERIC, "C");
    setQuitOnLastWindowClosed(false);
    setApplicationVersion(VERSION);
    setDesktopFileName("reelwright");
    RequireResources();
}

}  // namespace app
