#pragma once

#include "platform/core/ShortNames.h"

// The settings files of the workspace room, a PropList each.
namespace qelworkspace {
// False and unchanged when there is nothing to read. A file that is damaged is kept beside its place under
// "<name>.damaged", since the next save replaces it.
bool ReadSettings(File const& file, PropList& list);
// Makes the folder. A failure is reported and returned.
ZKL::Result WriteSettings(File const& file, PropList const& list);
}  // namespace qelworkspace
