#include <gmock/gmock.h>

#include <cstdio>
#include <cstdlib>

#include "platform/core/qelcore/Threads.h"
#include "tests/support/TestFolders.h"

int main(int argc, char** argv) {
    int result = 0;
    {
        support::PrivateHome home;
        testing::InitGoogleMock(&argc, argv);
        result = RUN_ALL_TESTS();
    }
    // As the program ends: what still works somewhere, such as an encode that has just begun, would find everything
    // gone.
    if (!qelcore::threads::WaitForExecutors(2000)) {
        std::fflush(nullptr);
        std::_Exit(result);
    }
    return result;
}
