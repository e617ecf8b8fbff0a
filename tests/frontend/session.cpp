// The program keeps what the user did.
#include <gmock/gmock.h>

#include <filesystem>

#include "platform/core/TestHelp.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/TestHelp.h"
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
