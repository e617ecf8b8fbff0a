#pragma once

#include <functional>

namespace ML {
struct AudioSupport {
    // true once the audio-device library has installed itself: there is an Audio Hardware page
    static bool GetUseQELAudioDeviceEngine();
    // calls what it installed
    static void SaveCurrentSettingsIO();
    // services; empty: takes it away
    static void InstallAudioDeviceEngine(std::function<void()> saveSettings);
};
}  // namespace ML
