#include "tests/support/SessionFixture.h"

#include <QApplication>
#include <QTest>
#include <cstdlib>

#include "app/Profile.h"
#include "frontend/src/Core/UIUtils.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "platform/workspace/qelworkspace/Workspace.h"
#include "platform/workspace/ulk/Commands.h"

using qelworkspace::workspace::TabPanel;
using qelworkspace::workspace::WorkspaceUtils;
using ulk::uisupport::CommandHandler;

SessionFixture::SessionFixture() { Restart(); }
SessionFixture::~SessionFixture() = default;

void SessionFixture::Restart(std::function<void()> meanwhile) {
    mSession.reset();
    if (meanwhile) meanwhile();
    RWT::foundation::CPreferences::SetSystemPrefsDir(Dir(qelcore::utility::UTF8to16(mProfileFolder)));
    app::Profile::Open();
    mSession = std::make_unique<app::Session>();
    mSession->OpenWindow();
    // All columns of all panels can be seen and clicked.
    qelui::native::MainWindow()->resize(2400, 900);
    qelui::testhelp::RunEvents();
}

void SessionFixture::GoToComputer(std::string const& folder) {
    Restart([&] {
        mProfileFolder = folder;
        setenv("XDG_STATE_HOME", (folder + "/state").c_str(), 1);
    });
}

SessionFixture::CommandState SessionFixture::AskCommand(char const* name) {
    CommandState state;
    state.answered =
        CommandHandler::CallEnablementChain(RWT::UIUtils::GetCommandID(name), state.enabled, state.checked, state.text);
    return state;
}

bool SessionFixture::RunCommand(char const* name) {
    return CommandHandler::RunCommandIfEnabled(RWT::UIUtils::GetCommandID(name));
}

TabPanel* SessionFixture::OpenPanel(char const* tabType) {
    RWT::UIUtils::ShowTabPanelFront(tabType);
    return WorkspaceUtils::FindFirstTabOfType(ulk::app::App::GetApp()->GetWorkspace(), tabType);
}

void SessionFixture::PressPanel(char const* tabType) {
    TabPanel* const panel = OpenPanel(tabType);
    ASSERT_TRUE(panel) << tabType;
    qelui::testhelp::User::Click(*panel);
}

void SessionFixture::Resume() {
    ZKL::StationUtils::BroadcastMessage(ZKL::kStation_AppResume, ZKL::ApplicationResumedMessage{});
}

void SessionFixture::WaitFor(std::function<bool()> condition, int milliseconds) {
    ASSERT_TRUE(QTest::qWaitFor(condition, milliseconds)) << "still waiting";
}
