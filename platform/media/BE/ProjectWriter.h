#pragma once

#include "platform/media/BE/Project.h"

namespace BE {
// The document that ProjectReader reads, and that editors open. For the sources of this room.
UTF8String WriteProjectDocument(IProject const& project);
}  // namespace BE
