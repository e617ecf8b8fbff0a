#pragma once

#include <memory>

#include "platform/core/ShortNames.h"
#include "platform/encoding/RWTBatch/WorkFolder.h"

// The user's folder of preferences, presets and queue.
namespace app::Profile {

// Takes over the current user's preferences and gives absent ones their defaults.
void Open();

// Works on a copy from now on: nothing that is saved reaches the user's own files. It goes with this object; after a
// kill, at the next start.
class Copy {
public:
    // Throws a text for the user when there is no room for all of it: he would get other presets than his own.
    Copy();

    // Where his presets were, and where their copies are.
    UTF16String const& GetOldPresets() const { return mOldPresets; }
    UTF16String const& GetNewPresets() const { return mNewPresets; }

private:
    std::unique_ptr<RWTBatch::WorkFolder> mFolder;
    UTF16String mOldPresets, mNewPresets;
};

}  // namespace app::Profile
