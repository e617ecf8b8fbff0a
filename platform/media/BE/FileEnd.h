#pragma once

#include "platform/core/ShortNames.h"

namespace BE {
// The file says itself that it should be longer: MP4 and QuickTime, Matroska and WebM, AVI and WAV tell their sizes.
// Others, and recordings without an end, never say so. Any thread, quick.
bool LacksItsEnd(UTF16String const& path);
}  // namespace BE
