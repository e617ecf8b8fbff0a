// What scripts do with the program.
#include <gmock/gmock.h>

#include <QTimer>
#include <filesystem>

#include "frontend/src/Core/FileErrorDialog.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/services/ScriptLayer/Engine.h"
#include "platform/toolkit/TestHelp.h"
#include "tests/frontend/Questions.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"

using testing::HasSubstr;

class ScriptedQueue : public QueueRows {
protected:
    std::string Film(std::string const& name) {
        std::filesystem::copy_file(support::PlainClip(), mFolder / name);
        return mFolder / name;
    }
    // As a developer runs it at the console. Scripts know the folder of the films.
    std::string Run(std::string const& script) {
        support::WriteFile(mFolder / "test.js", "var folder = '" + mFolder.Path() + "/';\n" + script);
        return UTF16to8(qelcore::console::CommandRegistry::Run(u"RWT.RunScript " + UTF8to16(mFolder / "test.js")));
    }
    static unsigned Sources() { return RWTBatch::GetBatchInstance()->GetItemGroupCount(); }
};

TEST_F(ScriptedQueue, GetsFilmsAndPictureSequences) {
    Film("it's a “film” ü.mp4");
    support::RunProgram({"ffmpeg", "-v", "error", "-i", support::PlainClip(), "-frames:v", "3", mFolder / "s%02d.png"});
    EXPECT_EQ(Run("var queue = getFrontend(), heard = 0;"
                  "queue.onItemAddedToBatch = function () { ++heard; };"
                  "[queue.addItemToBatch(folder + \"it's a “film” ü.mp4\"), heard,"
                  " queue.addFileSequenceToBatch(folder, 's01.png'), heard, queue.stopBatch()]"),
              "true,1,true,2,true");
    ASSERT_EQ(Sources(), 2u);
    EXPECT_EQ(RWTBatch::GetBatchInstance()->GetItemGroupAt(0)->GetItemCount(), 1u) << "with the queue's own preset";

    Add(support::PlainClip());
    EXPECT_EQ(Run("heard"), "3") << "also what the user adds";
}

// Each of the others is no reason to stop, and the user reads of all of them at once.
TEST_F(ScriptedQueue, GetsAFilmAlsoWhenOthersCannotBeAdded) {
    Film("a.mp4");
    Questions answers;
    EXPECT_EQ(Run("var queue = getFrontend(), inHandler;"
                  "queue.onItemAddedToBatch = function () { inHandler = queue.addItemToBatch(folder + '1.mp4'); };"
                  "[queue.addItemToBatch(folder + 'a.mp4'), inHandler,"
                  " queue.addItemToBatch(folder + '2.mp4'), queue.addItemToBatch(folder + '3.mp4')]"),
              "true,false,false,false");
    std::vector<UTF16String> names;
    answers.Dialog([&](qelui::ui::UI_Dialog& dialog) {
        EXPECT_EQ(dialog.GetTitle(), u"File Import Failure");
        for (auto const& error : dynamic_cast<RWT::Frontend::FileErrorDialog&>(dialog).GetErrors().entries)
            names.push_back(error.first);
        dialog.Close(1);
    });
    qelui::testhelp::RunEvents();
    EXPECT_THAT(names, testing::ElementsAre(u"1.mp4", u"2.mp4", u"3.mp4"));
}

// No window comes up for work that is so quick. Keys and clicks do nothing meanwhile, except for Escape.
TEST_F(ScriptedQueue, EndsTheScriptWhenTheUserPressesEscape) {
    Film("a.mp4");
    int windows = 0;
    Questions answers;
    answers.duringWork = [&](RWT::Frontend::BatchProgressDialog&) { ++windows; };
    QTimer::singleShot(300, [&] {
        EXPECT_EQ(windows, 0);
        User::Press(Qt::Key_Delete);
        User::Press(Qt::Key_Escape);
    });
    EXPECT_THAT(Run("while (true) getFrontend().addItemToBatch(folder + 'a.mp4')"), HasSubstr("has cancelled"));
}

TEST_F(ScriptedQueue, TakesASourceAwayAgainWhileTheScriptWaits) {
    class Remover : public ZKL::Listener {
        void ListenToMessage(ZKL::Message const& message) override {
            if (auto const* const inserted = message.As<RWTBatch::InsertBatchItemGrMessage>())
                std::ignore = RWTBatch::GetBatchInstance()->RemoveItemGroup(inserted->group);
        }
    } remover;
    ZKL::StationUtils::AddListener(RWTBatch::GetBatchInstance()->GetStationID(), &remover);
    Film("a.mp4");
    EXPECT_EQ(Run("getFrontend().addItemToBatch(folder + 'a.mp4')"), "true");
    EXPECT_EQ(Sources(), 0u);
}

TEST_F(ScriptedQueue, IsLeftAloneWhenTheProgramEnds) {
    Questions answers;
    qelcore::threads::AsyncCallFromMainThread(ScriptLayer::EndAllScripts);
    answers.Dialog([](qelui::ui::UI_Dialog& errors) { errors.Close(1); });
    EXPECT_THAT(Run("while (!getFrontend().addItemToBatch(folder + 'missing.mp4')) {}"), HasSubstr("was ended"));
    qelui::testhelp::RunEvents();
}

TEST_F(ScriptedQueue, IsThereWithoutAskingAndTellsListeners) {
    Film("a.mp4");
    Film("b.mp4");
    std::string const add = "heard = 0; FrontendAutomation.addItemToBatch(folder + ";
    Run("var heard = 0; function hear() { ++heard; } FrontendAutomation.onItemAddedToBatch = hear;"
        "FrontendAutomation.addEventListener(RWTFrontendEvent.onItemAddedToBatch, function (event) { heard += 10; });");
    EXPECT_EQ(Run(add + "'a.mp4')"), "true");
    qelui::testhelp::RunEvents();
    EXPECT_EQ(Run("heard"), "1");
    qelcore::debug::DebugDatabase::SetEntry("RWT.ScriptLayer.EnableQuenlith", "true");
    EXPECT_EQ(Run(add + "'b.mp4')"), "true");
    qelui::testhelp::RunEvents();
    EXPECT_EQ(Run("heard"), "10");
}

TEST_F(ScriptedQueue, ConsoleFindsPresets) {
    std::string const found = UTF16to8(qelcore::console::CommandRegistry::Run(u"RWT.SearchPreset pho%"));
    EXPECT_THAT(found, HasSubstr("'pho%'\n" + std::string(47, '-') + "\n"));
    EXPECT_THAT(found, HasSubstr("\nPhone\n"));
    EXPECT_THAT(found, testing::EndsWith(" secs\n"));
}
