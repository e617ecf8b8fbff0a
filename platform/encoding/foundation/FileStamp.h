#pragma once

#include <cstdint>

#include "platform/core/ShortNames.h"

namespace RWT::foundation {
// Tells whether a file is still the one that was read: another stamp means that somebody changed or replaced it.
struct FileStamp {
    std::int64_t time = 0;   // of the last change, in nanoseconds
    std::int64_t size = -1;  // -1: no such file
    std::uint64_t node = 0;

    static FileStamp Of(File const& file);
    bool Exists() const { return size >= 0; }
    bool operator==(FileStamp const&) const = default;
};
}  // namespace RWT::foundation
