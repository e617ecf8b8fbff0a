#pragma once

#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Guid.h"

// Folders in which work grows, hidden beside the place of its result. Each belongs to a program as long as that holds
// it, and whatever ends the program lets go of it: so the next one can tell what was left behind.
namespace qelcore::filesupport {
Dir MakeHeldFolderPath(Dir const& place, utility::Guid const& id);
// The folder gets this path only when it is held. Throws std::filesystem::filesystem_error.
Descriptor HoldFolder(Dir const& newFolder, Dir const& path);
// Wherever it is now: the folder around it may have been moved, or its drive taken off and mounted again.
void DeleteHeldFolder(Descriptor const& hold, Dir const& path);
// Those that no living program holds, with all that is in them.
void DeleteAbandonedFolders(Dir const& place);
}  // namespace qelcore::filesupport
