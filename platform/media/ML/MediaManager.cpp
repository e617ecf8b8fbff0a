/*
 * Works out how much memory may still be taken: what the Linux kernel reports as available in
 * /proc/meminfo, less a share left to other programs. The share is a stored setting, while the
 * kernel's numbers are read anew at each call.
 */
#include "platform/media/ML/MediaManager.h"

#include <fstream>
#include <string>

#include "platform/media/BE/Backend.h"

namespace {

ImmutableString const kReservedForOthers{"MemoryReservedForOthers"};

// "MemTotal:       16303428 kB"
std::uint64_t ReadMemory(std::string const& name) {
    std::ifstream lines("/proc/meminfo");
    std::string key, unit;
    std::uint64_t kilobytes = 0;
    while (lines >> key >> kilobytes) {
        if (key == name) return kilobytes * 1024;
        // Drops the rest of the line, " kB" or nothing, so that the next read starts at a key.
        std::getline(lines, unit);
    }
    return 0;
}

}  // namespace

namespace memorybalancer {

std::uint64_t MemoryBalancer::GetInstalled() const { return ReadMemory("MemTotal:"); }

std::uint64_t MemoryBalancer::GetReservedForOthers() const {
    std::int64_t reserved = static_cast<std::int64_t>(GetInstalled() / 4);
    BE::GetBackend()->GetValue(kReservedForOthers, reserved);
    return reserved;
}

void MemoryBalancer::SetReservedForOthers(std::uint64_t bytes) {
    BE::GetBackend()->SetValue(kReservedForOthers, static_cast<std::int64_t>(bytes), 1);
}

std::uint64_t MemoryBalancer::GetFree() const {
    std::uint64_t const available = ReadMemory("MemAvailable:");
    std::uint64_t const reserved = GetReservedForOthers();
    // The amounts are unsigned: 3 GB available with 4 GB reserved would wrap to a huge number.
    return available > reserved ? available - reserved : 0;
}

}  // namespace memorybalancer

namespace MF {

std::shared_ptr<memorybalancer::MemoryBalancer> GetMemoryBalancer() {
    static auto const sBalancer = std::make_shared<memorybalancer::MemoryBalancer>();
    return sBalancer;
}

}  // namespace MF
