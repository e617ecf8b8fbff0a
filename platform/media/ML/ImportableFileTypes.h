#pragma once

#include "platform/core/ShortNames.h"

// Project files, by their names.
namespace ML::ImportableFileTypeUtils {
// ".mlt", ".kdenlive"
bool IsFennickProject(UTF16String const& path);
// There is no such program here: always false.
bool IsMarrowgateOneProject(UTF16String const& path);
}  // namespace ML::ImportableFileTypeUtils
