#pragma once

#include <cstdint>

namespace UIF {
// commands made at run time
struct SyntheticCommand {
    // never the same twice
    static std::uint32_t MakeID();
    // 19 = extension command
    static void RegisterCommand(std::uint32_t id, int kind);
    static void UnregisterCommand(std::uint32_t id);
    // false: not registered
    static bool GetCommandInfo(std::uint32_t id, int& kind);
    // registered now
    static bool IsSynthetic(std::uint32_t id);
};

}  // namespace UIF
