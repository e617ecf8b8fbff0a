#pragma once

#include <cstdint>
#include <memory>

namespace memorybalancer {
// the memory panes show and set it
class MemoryBalancer {
public:
    // bytes
    std::uint64_t GetInstalled() const;
    // at first a quarter
    std::uint64_t GetReservedForOthers() const;
    // kept over runs
    void SetReservedForOthers(std::uint64_t bytes);
    // what may still be taken; RWTBatch asks before it starts one more output at once
    std::uint64_t GetFree() const;
};
}  // namespace memorybalancer
namespace MF {
std::shared_ptr<memorybalancer::MemoryBalancer> GetMemoryBalancer();
}
