#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/Reachable.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/ui/Node.h"

// Which of the machine's sound outputs this program is heard on. Main thread.
namespace qelaudiodeviceui {
// Goes back to the output that the user chose last, and tells ML::AudioSupport that there is a choice.
void Initialize();
void Terminate();
// Calls it, at once or soon, when what it starts is heard on the chosen output. One that is unplugged gives way to the
// system's own.
void WhenReady(std::function<void()> play);
// The sound server's name for the output in use. Empty: the system's choice.
std::string GetOutput();

// The popup "UI_Popup_Output" with the system's choice and all outputs. What is picked counts at once, and is kept when
// ML::AudioSupport saves.
class AudioDevicePrefsView : public UI_SubView {
public:
    AudioDevicePrefsView();
    // The former output comes back.
    void Cancel();

private:
    struct Output {
        std::string id;
        UTF16String name;
    };
    void ShowOutputs(std::vector<Output> outputs);

    std::string const mFormer;
    Ptr<qelui::controls::UI_Popup> mPopup;
    std::vector<Output> mOutputs;  // one for each item
    qelcore::threads::Reachable<AudioDevicePrefsView> mReachable{*this};
};
}  // namespace qelaudiodeviceui
