#pragma once

#include "platform/core/ShortNames.h"

namespace EncoderHost {
// Screens show HDR films right when they know on which one, and how bright, they were made. libx265 forgets it unless
// it is told, in its own words: ":master-display=…:max-cll=…". Empty: the film does not say.
UTF8String MasteringWords(UTF16String const& film);
}  // namespace EncoderHost
