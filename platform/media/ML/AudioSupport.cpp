/*
 * Holds one callback; whether it is set is also the answer to whether the audio-device library is
 * there.
 */
#include "platform/media/ML/AudioSupport.h"

#include <utility>

namespace ML {

namespace {
std::function<void()> sSaveSettings;
}

bool AudioSupport::GetUseQELAudioDeviceEngine() { return static_cast<bool>(sSaveSettings); }

void AudioSupport::SaveCurrentSettingsIO() {
    // Calling an empty std::function throws, so without an installed callback this does nothing.
    if (sSaveSettings) sSaveSettings();
}

void AudioSupport::InstallAudioDeviceEngine(std::function<void()> saveSettings) {
    sSaveSettings = std::move(saveSettings);
}

}  // namespace ML
