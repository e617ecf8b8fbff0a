// Waiting for a slow disk.
#include <gtest/gtest.h>

#include <QTimer>
#include <algorithm>
#include <memory>
#include <thread>

#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/qelui/dialogs/ModalHook.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"
#include "tests/toolkit/ShownWindow.h"

using qelui::utility::WaitForWork;

TEST(BusyWait, EndsWithTheWorkOrWithEscape) {
    ShownWindow const window;
    // Shared with the work, which may still wait at the gate after WaitForWork has given up.
    auto const disk = std::make_shared<qelcore::threads::Gate>();
    QTimer::singleShot(300, [disk] { disk->Open(); });
    EXPECT_TRUE(WaitForWork([disk] { disk->PassThrough(); }));

    disk->Close();
    QTimer::singleShot(300, [] {
        // Another key first: it must not end the wait.
        qelui::testhelp::User::Press(Qt::Key_A);
        qelui::testhelp::User::Press(Qt::Key_Escape);
    });
    EXPECT_FALSE(WaitForWork([disk] { disk->PassThrough(); }));
    // The work given up still stands at the gate; this lets it end.
    disk->Open();
}

// A drive that is dead would hold up for good whoever does not think of the Escape key.
TEST(BusyWait, OffersCancelWhenItTakesLong) {
    ShownWindow const window;
    auto const disk = std::make_shared<qelcore::threads::Gate>();
    // With 0 the user cancels, and the wait gives false. With 1 the box is left open while the
    // disk comes back, so the wait ends with success and without an answer.
    for (int const answer : {0, 1}) {
        disk->Close();
        std::vector<UTF16String> texts;
        auto const former = qelui::dialogs::SetModalHook([&](qelui::dialogs::ModalRun& run) -> std::optional<int> {
            texts = run.texts;
            if (answer == 0) return 0;
            disk->Open();
            return {};
        });
        EXPECT_EQ(WaitForWork([disk] { disk->PassThrough(); }), answer == 1);
        // Must be undone within the round, as the hook refers to texts.
        qelui::dialogs::SetModalHook(former);
        EXPECT_EQ(std::ranges::count(texts, u"Cancel"), 1);
        disk->Open();
    }
}

// The work may have a question for the user, and only that hears him.
TEST(BusyWait, DialogsThatOpenMeanwhileAreAnswered) {
    ShownWindow const window;
    // Differs from the 0 that Escape gives, so a dialog that did not run would show.
    int answer = -1;
    EXPECT_TRUE(WaitForWork([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        qelcore::threads::SyncCallFromMainThread([&] {
            Ptr<qelui::ui::UI_Dialog> const question = new qelui::ui::UI_Dialog(u"Question", nullptr);
            // Set before RunModal, which returns only when the dialog is answered. The Escape must
            // reach the dialog alone; if it ended the wait, WaitForWork would give false.
            QTimer::singleShot(100, [] { qelui::testhelp::User::Press(Qt::Key_Escape); });
            answer = question->RunModal();
        });
    }));
    EXPECT_EQ(answer, 0);
}
