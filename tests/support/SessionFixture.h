#pragma once

#include <gtest/gtest.h>

#include <memory>

#include "app/Session.h"
#include "platform/toolkit/TestHelp.h"
#include "tests/support/TestFolders.h"

using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;
using qelui::testhelp::Answers, qelui::testhelp::RunEvents, qelui::testhelp::User;

// The program as a user has it before him: a profile of its own, the engines, the frontend and the window.
class SessionFixture : public ::testing::Test {
protected:
    SessionFixture();
    ~SessionFixture() override;

    app::Session& Session() { return *mSession; }
    ZKL::InterfaceRef<RWT::Frontend::IRWTFrontend> Frontend() { return mSession->GetFrontend(); }
    // Ends the program and starts it again on the same profile.
    void Restart(std::function<void()> meanwhile = {});
    // Before a folder goes that it writes into at its end.
    void End() { mSession.reset(); }
    // Ends it, and starts it on another computer, which keeps its profile in this folder.
    void GoToComputer(std::string const& folder);
    std::string const& Profile() const { return mProfileFolder; }

    struct CommandState {
        bool answered = false, enabled = false, checked = false;
        qelcore::UTF16String text;
    };
    // As a menu asks.
    CommandState AskCommand(char const* name);
    // As a menu does it: only when it is enabled.
    bool RunCommand(char const* name);

    qelworkspace::workspace::TabPanel* OpenPanel(char const* tabType);
    // The user clicks into it.
    void PressPanel(char const* tabType);
    // The application becomes active again.
    void Resume();
    // Runs the event loop until it holds; a test that waits too long fails.
    void WaitFor(std::function<bool()> condition, int milliseconds = 60000);

private:
    support::TempFolder mProfile;
    std::string mProfileFolder = mProfile.Path();
    std::unique_ptr<app::Session> mSession;
};
