// Waiting for a slow disk.
#include <gtest/gtest.h>

#include <QTimer>
#include <memory>
#include <thread>

#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"
#include "tests/toolkit/ShownWindow.h"

using qelui::utility::WaitForWork;

TEST(BusyWait, EndsWithTheWorkOrWithEscape) {
    ShownWindow const window;
    auto const disk = std::make_shared<qelcore::threads::Gate>();
    QTimer::singleShot(300, [disk] { disk->Open(); });
    EXPECT_TRUE(WaitForWork([disk] { disk->PassThrough(); }));

    disk->Close();
    QTimer::singleShot(300, [] {
        qelui::testhelp::User::Press(Qt::Key_A);
        qelui::testhelp::User::Press(Qt::Key_Escape);
    });
    EXPECT_FALSE(WaitForWork([disk] { disk->PassThrough(); }));
    disk->Open();
}

// The work may have a question for the user, and only that hears him.
TEST(BusyWait, DialogsThatOpenMeanwhileAreAnswered) {
    ShownWindow const window;
    int answer = -1;
    EXPECT_TRUE(WaitForWork([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        qelcore::threads::SyncCallFromMainThread([&] {
            Ptr<qelui::ui::UI_Dialog> const question = new qelui::ui::UI_Dialog(u"Question", nullptr);
            QTimer::singleShot(100, [] { qelui::testhelp::User::Press(Qt::Key_Escape); });
            answer = question->RunModal();
        });
    }));
    EXPECT_EQ(answer, 0);
}
