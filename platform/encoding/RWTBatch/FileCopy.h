#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"

namespace RWTBatch {
struct PlaceOfCopy {
    UTF16String path;
    bool isCopied = false;    // this very file lies there already
    bool mayReplace = false;  // what lies there may go
};
constexpr Result kCopy_NameIsTaken = Result(0xA00F0101);

// Copies a file, with its date; it appears in its place only when it is complete. `progress` gets the bytes so far and
// answers false to stop. A file is never copied onto itself: that succeeds at once. A failure has a text that names the
// file.
Result CopyFile(UTF16String const& from, PlaceOfCopy const& to, std::function<bool(std::int64_t)> const& progress,
                UTF16String& error);

// Which file, and the bytes so far of all.
using ProgressOfFiles = std::function<bool(UTF16String const&, std::int64_t)>;
// Copies files that belong together. When somebody else takes one of their names meanwhile, `choose` gives new places.
Result CopyFiles(std::vector<UTF16String> const& from, std::function<std::vector<PlaceOfCopy>()> const& choose,
                 ProgressOfFiles const& progress, std::vector<UTF16String>& copies, UTF16String& error);

// Whether a file begins with all that the other one holds.
bool BeginsWith(UTF16String const& path, UTF16String const& other, std::function<bool(std::int64_t)> const& progress);
// What some pieces of the first `size` bytes hold, in short. Empty: the file cannot be read.
using Pieces = std::vector<std::size_t>;
Pieces TakePieces(UTF16String const& path, std::int64_t size);
// Most of what was there is in its place now too: one is a version of the other, as of a film that is still written.
bool HasMostOf(Pieces const& now, Pieces const& before);

// "No space left on device", or what it means to somebody who fills a stick.
UTF16String DescribeSystemError(int error);
// "clip.mov: No space left on device", for the last failed system call.
UTF16String DescribeSystemError(UTF16String const& path);
}  // namespace RWTBatch
