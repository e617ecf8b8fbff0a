#pragma once

#include <cstdint>

namespace MF {
// Only stored and handed on: other numbers pass through.
enum class VRProjectionType : std::int32_t { kNone = 0 };
enum class VRStereoscopicType : std::int32_t { kNone = 0 };
}  // namespace MF
