/*
 * Sends the program's sound to the output the user chose by naming it in an environment variable
 * before anything plays. The choice is read from the backend at the start, changed by the popup,
 * and stored when ML::AudioSupport calls back. Before playing, WhenReady looks for the choice in a
 * fresh list that ffmpeg gives on another thread, and takes the system's output when it is
 * missing. The choice itself is handled on the main thread, so no lock guards it.
 */
#include "platform/services/qelaudiodeviceui/AudioDeviceUI.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <sstream>
#include <utility>

#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Program.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/media/BE/Backend.h"
#include "platform/media/ML/AudioSupport.h"
#include "platform/services/TestHelp.h"
#include "platform/toolkit/qelui/controls/Display.h"

namespace qelaudiodeviceui {
namespace {
using Outputs = std::vector<std::pair<std::string, UTF16String>>;  // id and name
ImmutableString const kAudioOutput{"AudioOutput"};
// Whatever plays through the sound server looks here, in this program and in those that it starts.
constexpr char const* kVariable = "PULSE_SINK";

std::string sChosen;  // empty: the system's choice
std::string sInUse;   // the same, unless that one is unplugged
// What the variable held before Initialize. It stands for the system's choice whenever no output
// is named, and is put back at the end.
std::optional<std::string> sFromOutside;
std::optional<Outputs> sTestOutputs;

// Leaves sChosen alone, so that an output can give way for now without being forgotten.
void Use(std::string const& output) {
    sInUse = output;
    if (!output.empty())
        setenv(kVariable, output.c_str(), 1);
    else if (sFromOutside)
        setenv(kVariable, sFromOutside->c_str(), 1);
    else
        unsetenv(kVariable);
}

// "* alsa_output.usb-1 [Headset [left]] (none)"
Outputs ReadList(std::string const& text) {
    constexpr std::size_t kMark = 2;
    Outputs outputs;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        // The first opening bracket and the last closing one, since a description may have
        // brackets too. In the example begin is 19 and end is 35, which gives the 17 characters of
        // the id and the text "Headset [left]". Lines without both are left out.
        auto const begin = line.find(" [", kMark), end = line.rfind(']');
        if (begin == line.npos || end == line.npos || end < begin) continue;
        outputs.emplace_back(line.substr(kMark, begin - kMark),
                             qelcore::utility::UTF8to16(line.substr(begin + 2, end - begin - 2)));
    }
    return outputs;
}

// The answer comes on the main thread.
void AskForOutputs(std::function<void(Outputs const&)> answer) {
    if (sTestOutputs) return answer(*sTestOutputs);
    qelcore::threads::AsyncExecutor().AsyncCall([answer = std::move(answer)] {
        std::string const list = qelcore::utility::ReadProgram({"ffmpeg", "-hide_banner", "-sinks", "pulse"});
        qelcore::threads::AsyncCallFromMainThread([answer, outputs = ReadList(list)] { answer(outputs); });
    });
}
}  // namespace

void Initialize() {
    // Before the first Use, which overwrites the variable with the program's own choice.
    if (char const* const output = std::getenv(kVariable)) sFromOutside = output;
    BE::GetBackend()->GetValue(kAudioOutput, sChosen);
    Use(sChosen);
    ML::AudioSupport::InstallAudioDeviceEngine([] { BE::GetBackend()->SetValue(kAudioOutput, sChosen, 1); });
}

void Terminate() {
    // First, so that a later save cannot store the choice that is cleared below.
    ML::AudioSupport::InstallAudioDeviceEngine({});
    Use({});
    sChosen.clear();
}

void WhenReady(std::function<void()> play) {
    if (sChosen.empty()) return play();
    AskForOutputs([play = std::move(play)](Outputs const& outputs) {
        // Looks for sChosen as it is now, since the user may have picked another while the list
        // was read.
        bool const isThere = std::ranges::find(outputs, sChosen, &Outputs::value_type::first) != outputs.end();
        Use(isThere ? sChosen : std::string());
        play();
    });
}

std::string GetOutput() { return sInUse; }

AudioDevicePrefsView::AudioDevicePrefsView() : mFormer(sChosen), mPopup(new qelui::controls::UI_Popup) {
    constexpr float kHeight = 26, kLabelWidth = 60, kPopupWidth = 380;
    Ptr<qelui::controls::UI_StaticText> const label = new qelui::controls::UI_StaticText;
    label->SetValue(qelcore::ZString("$$$/RWT/AudioHardware/Output=Output:"));
    label->UI_SetLocalRectF({0, 0, kLabelWidth, kHeight});
    ChildPushBack(label);
    mPopup->UI_SetNodeID("UI_Popup_Output");
    mPopup->UI_SetLocalRectF({kLabelWidth, 0, kPopupWidth, kHeight});
    mPopup->NotifyWhenChanged([this](auto*) {
        sChosen = mOutputs.at(std::size_t(mPopup->GetValue())).id;
        Use(sChosen);
    });
    ChildPushBack(mPopup);
    // Gives the popup its first items, and mOutputs its entries, while the list is still being
    // read.
    ShowOutputs({});
    AskForOutputs([link = mReachable.GetLink()](Outputs const& found) {
        link.TellNow([&](AudioDevicePrefsView& view) {
            std::vector<Output> outputs;
            for (auto const& [id, name] : found) outputs.push_back({id, name});
            view.ShowOutputs(std::move(outputs));
        });
    });
}

void AudioDevicePrefsView::ShowOutputs(std::vector<Output> outputs) {
    // With its empty id it matches an empty choice, so the search below always finds an item. With
    // usb-1 chosen and only hdmi found, the items are the default, hdmi and usb-1 as not
    // connected, and item 2 is set.
    outputs.insert(outputs.begin(), {{}, qelcore::ZString("$$$/RWT/AudioHardware/SystemDefault=System Default")});
    // One that is unplugged stays chosen until the user picks another.
    if (std::ranges::find(outputs, sChosen, &Output::id) == outputs.end())
        outputs.push_back({sChosen, qelcore::ZString("$$$/RWT/AudioHardware/NotConnected=@0 (not connected)",
                                                     {qelcore::utility::UTF8to16(sChosen)})});
    mPopup->DeleteAllItems();
    for (Output const& output : outputs) mPopup->AddItem(output.name);
    mPopup->SetValue(int(std::ranges::find(outputs, sChosen, &Output::id) - outputs.begin()));
    mOutputs = std::move(outputs);
}

void AudioDevicePrefsView::Cancel() {
    sChosen = mFormer;
    Use(sChosen);
}

void testhelp::SetOutputs(std::vector<std::pair<std::string, UTF16String>> outputs) {
    sTestOutputs = std::move(outputs);
}
}  // namespace qelaudiodeviceui
