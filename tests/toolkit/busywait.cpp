// Waiting for a slow disk.
#include <gtest/gtest.h>

#include <QTimer>
#include <memory>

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
