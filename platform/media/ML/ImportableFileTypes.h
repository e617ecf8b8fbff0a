#pragma once

#include "platform/core/ShortNames.h"

namespace ML::ImportableFileTypeUtils {
// ".mlt", ".kdenlive"; RWTBatch::IsProject: type 1
bool IsFennickProject(UTF16String const& path);
// no such program here: false
bool IsMarrowgateOneProject(UTF16String const& path);
}  // namespace ML::ImportableFileTypeUtils
