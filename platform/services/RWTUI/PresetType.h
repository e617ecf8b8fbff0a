#pragma once

#include <cstdint>

namespace RWT {
// Where a preset comes from. Stored files hold the numbers.
enum PresetType : std::int32_t {
    kPresetType_System = 0,
    kPresetType_User = 1,
    kPresetType_Custom = 2,  // changed by hand, in no list
    kPresetType_None = 3,
};
}  // namespace RWT
