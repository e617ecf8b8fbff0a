#pragma once

#include <vector>

#include "platform/core/qelcore/File.h"

// Where drives are mounted.
namespace qelcore::filesupport {
// `alsoUnused`: with places whose drives the system mounts only when they are used. Asking for one of these mounts it.
std::vector<UTF8String> GetMountPoints(bool alsoUnused = false);
// That of the drive which holds this path, by the names alone: no drive is asked, and no link is followed. Main thread
// only.
UTF8String FindMountPoint(UTF8String const& path);

// The folder itself, or the nearest one above it while it is still to be made.
Dir FindExistingFolder(Dir folder);
// The system's table has a drive for this place, but it is not mounted. What is there instead is an empty folder of
// another disk, and a film in it would be hidden when the drive is back. Or it is the place of a drive that was
// unplugged.
bool LacksItsDrive(Dir const& folder);
}  // namespace qelcore::filesupport
