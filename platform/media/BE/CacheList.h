#pragma once

#include <vector>

#include "platform/core/ShortNames.h"

namespace BE {
// "MediaCache.txt" in the backend's database folder names every cache file, one path a line, so that cleaning finds
// those that lie beside their media. Any thread; several programs may share one list. For the sources of this room.
namespace CacheList {
// To be called before the file is made: what is not listed would never be cleaned. False: it cannot be listed.
bool Add(UTF16String const& path);
// Empties the list. Whoever leaves files undeleted adds them again.
std::vector<UTF16String> Take();
// False: the new folder cannot hold it, and it stays where it was.
bool Move(UTF16String const& from, UTF16String const& to);
}  // namespace CacheList
}  // namespace BE
