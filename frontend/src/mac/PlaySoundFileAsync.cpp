/*
 * Hands the playing to WhenReady with its own copy of the path, since the caller's string may be
 * gone by then.
 */
#include "frontend/src/mac/PlaySoundFileAsync.h"

#include "platform/core/qelcore/Desktop.h"
#include "platform/services/qelaudiodeviceui/AudioDeviceUI.h"

namespace RWT::Frontend {

bool PlaySoundFileAsync(UTF16String const& path) {
    qelaudiodeviceui::WhenReady([path] { qelcore::utility::PlaySoundFile(path); });
    return true;
}

}  // namespace RWT::Frontend
