#pragma once

#include <functional>

namespace ML {
// The audio-device library, when there is one.
struct AudioSupport {
    // True once it has installed itself: there is an Audio Hardware page.
    static bool GetUseQELAudioDeviceEngine();
    // Calls what it installed.
    static void SaveCurrentSettingsIO();
    // empty: takes it away
    static void InstallAudioDeviceEngine(std::function<void()> saveSettings);
};
}  // namespace ML
