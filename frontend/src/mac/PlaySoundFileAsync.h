#pragma once

#include "platform/core/ShortNames.h"

namespace RWT::Frontend {
// Returns at once, and always true: without a sound device it is silent.
bool PlaySoundFileAsync(UTF16String const& path);
}  // namespace RWT::Frontend
