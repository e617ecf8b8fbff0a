#pragma once

#include <functional>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelaudiodeviceui {
// takes the stored output, installs the engine in ML::AudioSupport
void Initialize();
// forgets the functions below
void Terminate();
namespace dialogs {
// when a player finds its output gone and the user wants another
void SetLaunchHardwarePrefFunction(std::function<void()> launch);
// asked before a change while a player plays
void SetCustomDeviceChangedWarningMessage(UTF16String const& text);
}  // namespace dialogs
// popup "UI_Popup_Output": the system's choice, then the outputs
class AudioDevicePrefsView : public UI_SubView {
public:
    // called before a change
    static Ptr<AudioDevicePrefsView> Create(std::function<void()> stopPlayback);
    // on OK and Cancel
    void EndDialog();
    // on Cancel, after it: the former output is back
    void Cancel();
};
}  // namespace qelaudiodeviceui
