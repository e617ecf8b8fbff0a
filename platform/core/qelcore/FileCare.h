#pragma once

#include <cstdint>

#include "platform/core/qelcore/File.h"

namespace qelcore::filesupport {
// Tells whether a file is still the one that was looked at: another stamp means that somebody changed or replaced it.
struct FileStamp {
    std::int64_t size = -1;  // -1: no such file
    std::int64_t time = 0;   // of the last change, in nanoseconds
    std::uint64_t node = 0;  // its number on the disk; 0 in a stamp that was stored without it

    static FileStamp Of(UTF16String const& path);
    bool Exists() const { return size >= 0; }
    bool operator==(FileStamp const& other) const {
        return size == other.size && time == other.time && (node == other.node || node == 0 || other.node == 0);
    }
};

// Keeps a file that cannot be read as "<name>.unreadable" under a free name, so that the next save does not replace it.
// The error log tells of it. False: it is still in its place.
bool PutAside(File const& file);
// Likewise when some of it could be read: a copy is kept, and the file stays.
bool KeepCopy(File const& file);
}  // namespace qelcore::filesupport
