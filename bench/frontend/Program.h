#pragma once

#include <QElapsedTimer>
#include <QProcess>
#include <memory>
#include <stdexcept>

#include "app/Application.h"
#include "app/Profile.h"
#include "app/Session.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/TestHelp.h"
#include "tests/support/TestFolders.h"

namespace bench {

// The program with its window, and with a profile of its own.
class Program {
public:
    Program() {
        setenv("QT_QPA_PLATFORM", "offscreen", 1);
        qInstallMessageHandler([](QtMsgType, QMessageLogContext const&, QString const&) {});
        static int argc = 1;
        static char name[] = "bench", *argv[] = {name, nullptr};
        // At the end of the process Qt's own statics may go first, so it stays.
        static auto* const application = new app::Application(argc, argv);
        (void)application;
        RWT::foundation::CPreferences::SetSystemPrefsDir(Dir(qelcore::utility::UTF8to16(mConfig / "reelwright")));
        app::Profile::Open();
        mSession = std::make_unique<app::Session>();
        mSession->OpenWindow();
        qelui::testhelp::RunEvents();
    }

    app::Session& GetSession() const { return *mSession; }
    Ref<RWT::Frontend::IRWTFrontend> GetFrontend() const { return mSession->GetFrontend(); }

    // Ends it, and starts it again in a process of its own. Seconds until it answers.
    double StartAgain() {
        mSession.reset();
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("XDG_CONFIG_HOME", QString::fromStdString(mConfig.Path()));
        QProcess program;
        program.setProcessEnvironment(environment);
        QElapsedTimer time;
        time.start();
        program.start(QCoreApplication::applicationDirPath() + "/../bin/reelwright", {"--console"});
        program.write("help\n");
        if (!program.waitForReadyRead()) throw std::runtime_error("the program does not answer");
        double const seconds = double(time.nsecsElapsed()) / 1e9;
        program.terminate();
        program.waitForFinished();
        return seconds;
    }

private:
    support::TempFolder mConfig;
    std::unique_ptr<app::Session> mSession;
};

}  // namespace bench
