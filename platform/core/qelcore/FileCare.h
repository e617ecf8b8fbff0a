#pragma once

#include <cstdint>

#include "platform/core/ZKL/Interface.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/PropList.h"

struct statx;

namespace qelcore::filesupport {
// Tells whether a file is still the one that was looked at: another stamp means that somebody changed or replaced it.
struct FileStamp {
    std::int64_t size = -1;  // -1: no such file
    std::int64_t time = 0;   // of the last change, in nanoseconds
    // Which file it is, so that another one of the same size and date is not taken for it: its number on the disk, and
    // when it was made there. 0 in a stamp that was stored without them, and where the disk does not know.
    std::uint64_t node = 0;
    std::int64_t made = 0;

    static FileStamp Of(UTF16String const& path);
    // Of the file that this descriptor holds open, whatever has its name now.
    static FileStamp OfOpen(int descriptor);
    static FileStamp From(struct ::statx const& facts);
    bool Exists() const { return size >= 0; }
    bool operator==(FileStamp const& other) const {
        bool const isSameNode = node == other.node || node == 0 || other.node == 0;
        bool const isSameCopy = PutThere() == other.PutThere() || made == 0 || other.made == 0;
        return size == other.size && time == other.time && isSameNode && isSameCopy;
    }
    // The same size and date, as exactly as both disks know it: also true of a copy that has kept its date.
    bool IsLike(FileStamp const& other) const;
    // When a copy that has kept its old date came. 0: it is no such copy. File servers that don't know when a file was
    // made give the oldest of its other dates, which changes as soon as somebody reads it.
    std::int64_t PutThere() const { return made > time ? made : 0; }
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
