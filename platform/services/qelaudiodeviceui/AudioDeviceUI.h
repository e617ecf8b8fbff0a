#pragma once

#include <functional>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelaudiodeviceui {
// Goes back to the output that the user chose last, and tells ML::AudioSupport that there is a choice.
void Initialize();
// Forgets the functions below, which belong to the frontend.
void Terminate();
namespace dialogs {
// Called when a player finds its output gone and the user wants another one.
void SetLaunchHardwarePrefFunction(std::function<void()> launch);
// What the user is asked before the output changes under a player that plays.
void SetCustomDeviceChangedWarningMessage(UTF16String const& text);
}  // namespace dialogs
// The page in the preferences. Its popup "UI_Popup_Output" holds the system's choice first, then all outputs.
class AudioDevicePrefsView : public UI_SubView {
public:
    // Playback is stopped before each change.
    static Ptr<AudioDevicePrefsView> Create(std::function<void()> stopPlayback);
    // Call it when the dialog ends, whichever way.
    void EndDialog();
    // Call it after that when the user cancelled: the former output comes back.
    void Cancel();
};
}  // namespace qelaudiodeviceui
