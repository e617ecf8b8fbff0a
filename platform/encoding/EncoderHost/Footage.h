#pragma once

#include "platform/core/ShortNames.h"
#include "platform/media/BE/Project.h"

namespace EncoderHost {
// Part 2.109 gives it whole. It lives here because the engine reads it
class FootageOverrideSettings;
// into the clip's VideoStream, for showing
void SetInterpretFootageSettings(Ref<BE::IMasterClip> clip, FootageOverrideSettings const& settings);
}  // namespace EncoderHost
