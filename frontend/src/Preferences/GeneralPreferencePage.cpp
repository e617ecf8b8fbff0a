#include "frontend/src/Preferences/GeneralPreferencePage.h"

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Preferences/ChooseFolder.h"
#include "frontend/src/Preferences/RendererChoice.h"
#include "platform/core/ZKL/Station.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/Projects.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/ML/AcceleratedRenderer.h"

namespace RWT::Frontend {
using foundation::CPreferences;
using qelui::ui::BindMessageFunction;
using namespace qelui::controls;

namespace {
struct Option {
    char const* checkbox;
    foundation::Preference<bool> preference;
    char const* usage;  // the name of a change in the usage log
};
constexpr Option kOptions[] = {
    {"UI_CheckboxAppendPresetName", foundation::sAppendPresetNameToFilename, "AppendPresetNameToFileName"},
    {"UI_CheckboxIncrement", foundation::sIncrementOutputFilePath, "IncrementFileName"},
    {"UI_CheckboxStartWhenIdle", foundation::sKeyStartWhenIdle, "StartOnIdle"},
    {"UI_CheckboxRemoveFiles", foundation::sRemoveFilesOnExit, "RemoveFilesOnExit"},
    {"UI_CheckboxPlayChime", foundation::sPrefKeyPlayChimeOnDoneEncode, "SoundChimeOnComplete"},
    {"UI_CheckboxDisplayElapsedTime", foundation::sPrefKeyDisplayElapsedQueueTime, "DisplayElapsedTime"},
    {"UI_CheckboxOutputFileLabel", foundation::sUseOutputFilePath, "PlaceOutputFilesIn"},
    {"UI_CheckboxDisplayPreview", foundation::sDisplayPreview, "PreviewWhileEncoding"},
    {"UI_CheckboxSkipProcessOfflineMedia", foundation::sSkipOfflineMediaSources, "SkipSourceWithOfflineMedia"},
    {"UI_CheckboxParallelEncoding", foundation::sKeyEnableParallelEncoding, "EnableParallelEncoding"},
    {"UI_CheckboxStopOnDecodeErrors", foundation::sPrefStopOnDecodeErrors, "StopOnDecodeErrors"},
    {"UI_CheckboxWatchFolderWait", foundation::sPrefKeyWatchFolderWait, "WatchFolderWait"},
};

// A control that can be used only while a box is checked.
struct Dependency {
    char const* checkbox;
    char const* control;
};
constexpr Dependency kDependencies[] = {
    {"UI_CheckboxOutputFileLabel", "UI_TextButtonBrowseOuput"},
    {"UI_CheckboxOutputFileLabel", "UI_StaticTextOutputFilePath"},
    {"UI_CheckboxStartWhenIdle", "UI_HotTextIdleTime"},
    {"UI_CheckboxWatchFolderWait", "UI_HotTextWatchFolderWaitTime"},
    {"UI_CheckboxWatchFolderWait", "UI_StaticTextWatchFolderWaitTime"},
    {"UI_CheckboxNativeSequenceRendering", "UI_CheckboxSkipProcessOfflineMedia"},
};

void LogSwitch(char const* option, bool on) {
    if (auto* const logger = qelcore::config::UsageLogger::Get())
        logger->LogEvent(option, {}, on ? "Turned On" : "Turned Off");
}
}  // namespace

GeneralPreferencePage::GeneralPreferencePage(unsigned pageId)
    : UI_ArchivedPageBase(GetFrontendResMgr(), "PreferencesDialog", pageId,
                          qelcore::ZString("$$$/RWT/Preferences/GeneralPageTitle=General")),
      mStationID(ZKL::StationRegistry::RegisterUniqueStation()),
      mNativeLoadAtOpening(RWTBatch::AllowNativeProjectLoadPreference()),
      mRendererAtOpening(ML::GetCurrentAcceleratedSequenceRendererID()) {
    PutTitle("UI_OutlineBox_Queue", "UI_StaticText_Queue");
    PutTitle("UI_OutlineBox_Output", "UI_StaticText_Output");
    PutTitle("UI_OutlineBox_VideoRendering", "UI_StaticText_VideoRendering");
    PutTitle("UI_OutlineBox_FNK_Source", "UI_StaticText_FNK_Source");
    for (Option const& option : kOptions) {
        bool const on = CPreferences::GetOr(option.preference);
        FindControl<UI_Checkbox>(option.checkbox)->SetChecked(on);
        mChecksAtOpening.push_back(on);
    }
    // Without the other way there is no choice.
    bool const canChoose = RWTBatch::CheckNonNativeProjectLoadAvailable();
    auto* const native = FindControl<UI_Checkbox>("UI_CheckboxNativeSequenceRendering");
    native->SetChecked(mNativeLoadAtOpening || !canChoose);
    native->UI_SetDisabled(!canChoose);

    ShowNumber("UI_HotTextIdleTime", "UI_CheckboxStartWhenIdle", foundation::sIdleTime);
    ShowNumber("UI_HotTextWatchFolderWaitTime", "UI_CheckboxWatchFolderWait", foundation::sWatchFolderWaitTime);
    auto* const folder = FindControl<UI_StaticText>("UI_StaticTextOutputFilePath");
    folder->SetTextTruncation(kCutPath);
    folder->SetValue(CPreferences::GetOr(foundation::sOutputFilePath));
    FillRendererPopup(*FindControl<UI_Popup>("UI_PopupRenderer"), mRendererAtOpening);

    for (Dependency const& dependency : kDependencies)
        FindControl<UI_Checkbox>(dependency.checkbox)->NotifyWhenChanged([this](auto*) { EnableDependentControls(); });
    EnableDependentControls();
    FindControl<UI_TextButton>("UI_TextButton_ResetAllWarnings")
        ->NotifyWhenChanged(BindMessageFunction(&GeneralPreferencePage::OnResetAllwarnings, this));
    FindControl<UI_TextButton>("UI_TextButtonBrowseOuput")
        ->NotifyWhenChanged(BindMessageFunction(&GeneralPreferencePage::OnButtonBrowseOutputLocation, this));
}

GeneralPreferencePage::~GeneralPreferencePage() { ZKL::StationRegistry::DisposeStation(mStationID); }

bool GeneralPreferencePage::IsChecked(char const* checkbox) { return FindControl<UI_Checkbox>(checkbox)->IsChecked(); }

void GeneralPreferencePage::EnableDependentControls() {
    for (Dependency const& dependency : kDependencies)
        FindControl<UI_Node>(dependency.control)->UI_SetDisabled(!IsChecked(dependency.checkbox));
}

void GeneralPreferencePage::ShowNumber(char const* field, char const* checkbox,
                                       foundation::Preference<double> const& preference) {
    auto* const number = FindControl<UI_HotTextNumber>(field);
    if (IsChecked(checkbox)) number->SetValue(CPreferences::GetOr(preference));
}

void GeneralPreferencePage::SaveNumber(char const* field, char const* checkbox,
                                       foundation::Preference<double> const& preference) {
    if (IsChecked(checkbox))
        CPreferences::GetInstance()->Set(preference, FindControl<UI_HotTextNumber>(field)->GetValue());
}

void GeneralPreferencePage::OnResetAllwarnings(UI_ButtonChangedMessage*) {
    CPreferences::GetInstance()->Set(foundation::sKeyWarnOnRemove, true);
    if (auto* const logger = qelcore::config::UsageLogger::Get())
        logger->LogEvent("ResetAllWarnings", {}, "Button Clicked");
}

void GeneralPreferencePage::OnButtonBrowseOutputLocation(UI_ButtonChangedMessage*) {
    auto* const folder = FindControl<UI_StaticText>("UI_StaticTextOutputFilePath");
    if (UTF16String const chosen = ChooseFolder(folder->GetValue()); !chosen.empty()) folder->SetValue(chosen);
}

void GeneralPreferencePage::CommitProps() {
    auto* const preferences = CPreferences::GetInstance();
    for (Option const& option : kOptions) preferences->Set(option.preference, IsChecked(option.checkbox));
    if (!FindControl<UI_Node>("UI_CheckboxNativeSequenceRendering")->UI_IsDisabled())
        RWTBatch::SetAllowNativeProjectLoadPreference(IsChecked("UI_CheckboxNativeSequenceRendering"));
    SaveNumber("UI_HotTextIdleTime", "UI_CheckboxStartWhenIdle", foundation::sIdleTime);
    SaveNumber("UI_HotTextWatchFolderWaitTime", "UI_CheckboxWatchFolderWait", foundation::sWatchFolderWaitTime);
    preferences->Set(foundation::sOutputFilePath,
                     FindControl<UI_StaticText>("UI_StaticTextOutputFilePath")->GetValue());
    LogUsage();
    Guid const renderer = GetChosenRenderer(*FindControl<UI_Popup>("UI_PopupRenderer"));
    if (renderer != mRendererAtOpening) ApplyRendererChoice(renderer);
    ZKL::StationUtils::BroadcastMessage(mStationID, ApplicationPreferenceChanged{});
}

void GeneralPreferencePage::LogUsage() {
    for (std::size_t i = 0; i < mChecksAtOpening.size(); ++i)
        if (bool const on = IsChecked(kOptions[i].checkbox); on != mChecksAtOpening[i])
            LogSwitch(kOptions[i].usage, on);
    if (bool const on = IsChecked("UI_CheckboxNativeSequenceRendering"); on != mNativeLoadAtOpening)
        LogSwitch("EnableNativeSequenceRendering", on);
}

}  // namespace RWT::Frontend
