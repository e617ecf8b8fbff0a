#pragma once

#include <cstdint>
#include <functional>

#include "platform/core/ShortNames.h"

namespace RWTBatch {
// Copies a file, with its date, over whatever has the target's name; it appears there only when it is complete.
// `progress` gets the bytes so far and answers false to stop. A file is never copied onto itself: that succeeds at
// once. A failure has a text that names the file.
Result CopyFile(UTF16String const& from, UTF16String const& to, std::function<bool(std::int64_t)> const& progress,
                UTF16String& error);

// "clip.mov: No space left on device", for the last failed system call.
UTF16String DescribeSystemError(UTF16String const& path);
}  // namespace RWTBatch
