#pragma once

#include <cstdio>
#include <cstdlib>

#include "platform/core/qelcore/Threads.h"

namespace support {
// As the program ends: what still works somewhere, such as an encode that has just begun or a player that is being
// loaded, would find everything gone.
inline int EndTests(int result) {
    if (!qelcore::threads::WaitForExecutors(2000)) {
        std::fflush(nullptr);
        std::_Exit(result);
    }
    return result;
}
}  // namespace support
