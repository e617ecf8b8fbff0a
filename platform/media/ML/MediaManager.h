#pragma once

#include <cstdint>
#include <memory>

namespace memorybalancer {
// How much memory encoding may take. All amounts are bytes.
class MemoryBalancer {
public:
    std::uint64_t GetInstalled() const;
    // for other programs; at first a quarter
    std::uint64_t GetReservedForOthers() const;
    // Kept over runs. Main thread.
    void SetReservedForOthers(std::uint64_t bytes);
    // What may still be taken: ask before one more output starts beside the others.
    std::uint64_t GetFree() const;
};
}  // namespace memorybalancer

namespace MF {
std::shared_ptr<memorybalancer::MemoryBalancer> GetMemoryBalancer();
}
