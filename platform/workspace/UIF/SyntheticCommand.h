#pragma once

#include <cstdint>

namespace UIF {
// Commands made at run time, as those that open the panels of extensions. Kind 19 is an extension's.
struct SyntheticCommand {
    // never the same twice
    static std::uint32_t MakeID();
    static void RegisterCommand(std::uint32_t id, int kind);
    static void UnregisterCommand(std::uint32_t id);
    // false: not registered
    static bool GetCommandInfo(std::uint32_t id, int& kind);
    // registered now
    static bool IsSynthetic(std::uint32_t id);
};
}  // namespace UIF
