#pragma once

#include <functional>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/MediaInfo.h"

namespace BE {
// The file says itself that it should be longer: MP4 and QuickTime, Matroska and WebM, AVI and WAV tell their sizes.
// Discs and broadcasts don't, but none of them ends in a megabyte of zeros. Others, and recordings without an end,
// never say so. Any thread, quick.
bool LacksItsEnd(UTF16String const& path);

// Its format says how long the file is, so that LacksItsEnd knows.
bool TellsItsEnd(UTF16String const& path);

// Reads a stretch of a film or sound, as far as it can be read, and tells where that ends; `to`, or a little less, when
// all is there. Decodes nothing. Any thread but the main one: it takes as long as the disk does.
TickTime ReadUntilBreak(IMediaInfo const& film, TickTime from, TickTime to, std::function<bool()> const& mayGoOn);
}  // namespace BE
