#include <gmock/gmock.h>

#include "tests/support/TestEnd.h"
#include "tests/support/TestFolders.h"

namespace {
int RunTests(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    return RUN_ALL_TESTS();
}
}  // namespace

int main(int argc, char** argv) {
    support::PrivateHome const home;  // also for what still works when the tests have ended
    return support::EndTests(RunTests(argc, argv));
}
