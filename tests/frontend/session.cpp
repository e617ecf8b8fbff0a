// The program as a whole: it keeps what the user did, and tells everybody what is there.
#include <gmock/gmock.h>

#include <QAccessible>
#include <QWidget>
#include <filesystem>

#include "platform/core/TestHelp.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/utility/Menu.h"
#include "platform/workspace/ulk/App.h"
#include "platform/workspace/ulk/Commands.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"

class SavedQueue : public QueueRows {};

TEST_F(SavedQueue, IsSavedAgainWhenItFailedForAMoment) {
    std::filesystem::path const file = mFolder / "drive/Queue.xml";
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sKeyBatchSaveLocation,
                                                      qelcore::utility::UTF8to16(file.string()));
    Add(support::PlainClip(), {u"Phone"});
    qelcore::testhelp::TestClock clock;
    clock.Advance(std::chrono::seconds(4));
    EXPECT_FALSE(exists(file)) << "the drive is not there";
    {
        qelui::testhelp::Answers answers;
        answers.Box(qelui::dialogs::messagebox::kNo);
        EXPECT_FALSE(Session().MayEnd()) << "the user would lose his queue";
    }

    create_directory(file.parent_path());
    clock.Advance(std::chrono::seconds(4));
    EXPECT_THAT(support::ReadFile(file), testing::HasSubstr("plain"));
    EXPECT_TRUE(Session().MayEnd());
}

namespace {
// Controls, also those inside others, that a screen reader could only call "button" or "text".
void FindNameless(QAccessibleInterface const* part, std::string const& place, std::vector<std::string>& found) {
    bool const isControl = part->object() && part->object()->isWidgetType() && part->state().focusable;
    std::string const name = part->text(QAccessible::Name).toStdString();
    if (isControl && name.empty()) found.push_back(place + part->object()->metaObject()->className());
    for (int child = 0; child < part->childCount(); ++child)
        if (auto const* const inner = part->child(child); inner && !inner->state().invisible)
            FindNameless(inner, name.empty() ? place : name + " / ", found);
}

// Entries that would do nothing, whatever the user has selected.
void FindUnanswered(qelui::utility::OS_Menu& menu, std::vector<std::string>& found) {
    for (auto const& entry : menu.GetItems()) {
        if (entry.submenu) FindUnanswered(*entry.submenu, found);
        if (entry.submenu || entry.text.empty()) continue;
        bool enabled = false, checked = false;
        UTF16String text;
        if (!ulk::uisupport::CommandHandler::CallEnablementChain(entry.commandId, enabled, checked, text))
            found.push_back(qelcore::utility::UTF16to8(entry.text));
    }
}
}  // namespace

using OpenSession = SessionFixture;

TEST_F(OpenSession, EveryEntryOfTheMainMenuHasACommand) {
    std::vector<std::string> unanswered;
    FindUnanswered(*ulk::app::App::GetApp()->GetMainMenu(), unanswered);
    EXPECT_THAT(unanswered, testing::IsEmpty());
}

TEST_F(OpenSession, EveryControlHasANameForScreenReaders) {
    std::vector<std::string> nameless;
    FindNameless(QAccessible::queryAccessibleInterface(qelui::native::MainWindow()), "", nameless);
    EXPECT_THAT(nameless, testing::IsEmpty());
}
