#pragma once

#include "platform/core/ShortNames.h"

// The settings files of the workspace room, a PropList each.
namespace qelworkspace {
// False and unchanged when there is nothing to read. A damaged file is put aside.
bool ReadSettings(File const& file, PropList& list);
// Makes the folder. A failure is reported and returned.
ZKL::Result WriteSettings(File const& file, PropList const& list);
}  // namespace qelworkspace
