#pragma once

#include "platform/core/ShortNames.h"

// The user's folder of preferences, presets and queue.
namespace app::Profile {

// Takes over the current user's preferences and gives absent ones their defaults.
void Open();

// Works on a copy in that folder from now on: nothing that is saved reaches the user's own files. Gives back where his
// presets were and where their copies are.
struct MovedPresets {
    UTF16String from, to;
};
MovedPresets OpenCopy(Dir const& folder);

}  // namespace app::Profile
