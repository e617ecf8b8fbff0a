#pragma once

#include <span>

#include "platform/core/ShortNames.h"

// Project files, by their names.
namespace ML::ImportableFileTypeUtils {
// Those of editing projects, without the dot.
std::span<char16_t const* const> GetFennickProjectExtensions();
bool IsFennickProject(UTF16String const& path);
// There is no such program here: always false.
bool IsMarrowgateOneProject(UTF16String const& path);
}  // namespace ML::ImportableFileTypeUtils
