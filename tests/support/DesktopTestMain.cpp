#include <gmock/gmock.h>

#include <QApplication>
#include <clocale>

#include "tests/support/Screen.h"
#include "tests/support/TestEnd.h"
#include "tests/support/TestFolders.h"

namespace {
// Tests that need windows: one application object for the whole process, as in the program.
int RunTests(int argc, char** argv) {
#ifdef ON_A_SCREEN
    support::Screen const screen;
#endif
    testing::InitGoogleMock(&argc, argv);
    QApplication application(argc, argv);
    QApplication::setQuitOnLastWindowClosed(false);
    std::setlocale(LC_NUMERIC, "C");
    return RUN_ALL_TESTS();
}
}  // namespace

int main(int argc, char** argv) {
    support::PrivateHome const home;  // also for what still works when the tests have ended
    return support::EndTests(RunTests(argc, argv));
}
