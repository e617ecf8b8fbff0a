#pragma once

#include <map>
#include <memory>
#include <vector>

#include "platform/media/ML/Exporter.h"
#include "platform/services/HS/PlayerView.h"
#include "platform/services/RWTUI/ParameterList.h"
#include "platform/services/RWTUI/PresetChoice.h"
#include "platform/services/RWTUI/SettingsDialog.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "platform/toolkit/qelui/ui/Dialog.h"

namespace RWTUI {

// One window for everything about an output: format, preset and each single setting, the stretch of its source, its
// name and its metadata. Works on a copy of what it is given.
class ExportSettingsDialog : public qelui::ui::UI_ArchivedDialog {
public:
    ExportSettingsDialog(UI_Node* owner, UTF16String const& title, RWT::ExportSettings const& settings);
    ~ExportSettingsDialog() override;

    // After OK.
    RWT::ExportSettings GetResult() const;

private:
    using Button = void (ExportSettingsDialog::*)();
    void Hear(char const* id, Button pressed);
    ML::IExporterModuleRef GetFormat() const;
    template <class T> T& Control(char const* id) const {
        return *const_cast<ExportSettingsDialog*>(this)->GetTypedControlForID<T>(id);
    }
    void ShowControl(char const* id, bool show) const;

    // ExportSettingsDialog.cpp: the window, and what is exported
    void ConnectControls();
    void FillControls();
    void ShowWhatTheUseNeeds();
    void OnlyLook();
    void KeepSize() const;
    void PlaceViews();
    void Show();
    void ShowFormats();
    void ShowSwitches();
    void ShowFolders();
    void ShowSummary();

    // ExportSettingsChanges.cpp: what the user does
    template <class Act> void Change(Act act);
    void ChangeParameters(ParameterList::Changes const& changes);
    std::vector<UTF8String> GetChangedByHand() const;
    void RememberChangesByHand();
    void PickFormat();
    void PickPreset();
    void SwitchVideo() { Switch("video.codec", "UI_Checkbox_Video"); }
    void SwitchAudio() { Switch("audio.codec", "UI_Checkbox_Audio"); }
    void Switch(char const* codec, char const* checkbox);
    bool OffersCopy() const { return mPreset->IsIngestPreset() && mSettings.canCopySource; }
    void SwitchCopy();
    void SwitchTranscode();
    void SwitchDelivery();
    void SetCopyFolder(UTF16String const& folder);
    void SetDeliveryFolder(UTF16String const& folder);
    void ChooseCopyFolder();
    void ChooseDeliveryFolder();
    UTF16String AskForFolder(UTF16String const& present);
    UTF16String GetOutputPath() const;
    void ChooseOutput();
    void EditMetadata();

    // ExportSettingsRange.cpp: the stretch of the source
    void FillRanges();
    void ShowRange();
    void PickRange();
    void TakeMarks();
    void TypeMark(qelui::controls::UI_TextEdit* edit);
    RWTBatch::TimeRange GetStretch() const;
    UTF16String ToTimecode(TickTime time) const;
    FrameRate GetMarkRate() const;
    double GetPace() const;

    RWT::ExportSettings mSettings;
    // What the user picked, and what he made of it; the same object while he has changed nothing.
    EncoderHost::IPresetRef mBase, mPreset;
    std::map<UTF8String, UTF8String> mByHand;  // over changes of the format
    RWT::PresetChoice mChoice;
    std::vector<Ref<ML::IExporterModule>> mFormats;
    std::vector<std::int32_t> mRangeKinds;  // as in their popup
    bool mRenamed = false;                  // by the user, in this dialog
    Ptr<HS::PlayerView> mPlayer;
    std::unique_ptr<ParameterList> mParameters;
};

}  // namespace RWTUI
