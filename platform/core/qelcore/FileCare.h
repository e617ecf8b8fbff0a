#pragma once

#include <cstdint>

#include "platform/core/ZKL/Interface.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/PropList.h"

namespace qelcore::filesupport {
// Tells whether a file is still the one that was looked at: another stamp means that somebody changed or replaced it.
struct FileStamp {
    std::int64_t size = -1;  // -1: no such file
    std::int64_t time = 0;   // of the last change, in nanoseconds
    std::uint64_t node = 0;  // its number on the disk; 0 in a stamp that was stored without it

    static FileStamp Of(UTF16String const& path);
    // Of the file that this descriptor holds open, whatever has its name now.
    static FileStamp OfOpen(int descriptor);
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

// For the lists that the program keeps from run to run. False and unchanged when there is nothing to read; a damaged
// file is put aside.
bool ReadSettings(File const& file, proplist::PropList& list);
// Makes the folder. A failure is reported and returned.
ZKL::Result WriteSettings(File const& file, proplist::PropList const& list);
}  // namespace qelcore::filesupport
