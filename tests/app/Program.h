#pragma once

#include <gtest/gtest.h>

#include <QElapsedTimer>
#include <QProcess>
#include <filesystem>
#include <thread>

#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

namespace fs = std::filesystem;
using namespace std::chrono_literals;

// The program itself, started as a user starts it, with a profile of its own.
class Program : public testing::Test {
protected:
    struct Run {
        int code;
        std::string out, errors;
    };

    std::string Film(std::string const& name, std::string const& clip = support::PlainClip()) {
        fs::copy_file(clip, mFolder / name);
        return mFolder / name;
    }

    std::unique_ptr<QProcess> Start(QStringList const& arguments) {
        auto process = std::make_unique<QProcess>();
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("QT_QPA_PLATFORM", "offscreen");
        environment.insert("XDG_CONFIG_HOME", QString::fromStdString(mConfig.Path()));
        if (!mTemporary.empty()) environment.insert("TMPDIR", QString::fromStdString(mTemporary));
        process->setProcessEnvironment(environment);
        process->start(QString::fromStdString(mProgram), arguments);
        EXPECT_TRUE(process->waitForStarted());
        return process;
    }
    static Run End(QProcess& process) {
        EXPECT_TRUE(process.waitForFinished(120000));
        return {process.exitStatus() == QProcess::NormalExit ? process.exitCode() : -1,
                process.readAllStandardOutput().toStdString(), process.readAllStandardError().toStdString()};
    }
    Run Ask(QStringList const& arguments) { return End(*Start(arguments)); }

    // A window answers at its console as soon as it is there.
    std::unique_ptr<QProcess> OpenWindow(QStringList const& files = {}) {
        auto process = Start(QStringList{"--console"} + files);
        process->write("help\n");
        EXPECT_TRUE(process->waitForReadyRead(60000));
        return process;
    }
    // By itself, two seconds after the start.
    void LetQueueStart() const {
        fs::create_directories(mConfig / "reelwright");
        support::WriteFile(mConfig / "reelwright/Preferences.xml",
                           "<PropList><Value name=\"StartWhenIdle\" text=\"true\"/>"
                           "<Value name=\"IdleTime\" text=\"0\"/></PropList>");
    }
    std::string SavedQueue() const {
        std::string const file = mConfig / "reelwright/Queue.xml";
        return fs::exists(file) ? support::ReadFile(file) : std::string();
    }
    static void WaitFor(std::function<bool()> const& condition) {
        QElapsedTimer time;
        time.start();
        while (!condition()) {
            ASSERT_LT(time.elapsed(), 60000) << "still waiting";
            std::this_thread::sleep_for(20ms);
        }
    }

    support::TempFolder mFolder, mConfig;
    std::string mTemporary;  // empty: the system's
    std::string mProgram = PROGRAM;
};
