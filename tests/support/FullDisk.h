#pragma once

#include <sys/resource.h>

namespace support {
// No larger file can be written, as on a full disk; files can still be deleted.
class FullDisk {
public:
    explicit FullDisk(rlim_t largestFile = 0);
    ~FullDisk();
    FullDisk(FullDisk const&) = delete;
    FullDisk& operator=(FullDisk const&) = delete;

private:
    rlimit mBefore;
};
}  // namespace support
