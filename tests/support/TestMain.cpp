#include <gmock/gmock.h>

#include "tests/support/TestFolders.h"

int main(int argc, char** argv) {
    support::PrivateHome home;
    testing::InitGoogleMock(&argc, argv);
    return RUN_ALL_TESTS();
}
