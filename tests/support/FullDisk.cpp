#include "tests/support/FullDisk.h"

#include <csignal>

namespace support {

FullDisk::FullDisk(rlim_t largestFile) {
    std::signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &mBefore);
    rlimit const full{largestFile, mBefore.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
}

FullDisk::~FullDisk() { setrlimit(RLIMIT_FSIZE, &mBefore); }

}  // namespace support
