#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Commands/WatchFolderPresetChangeCmd.h"
#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/WatchFolders/WatchOutputRow.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"

// Format and preset of an output, as the engine reports them, and what the user picks instead.
namespace RWT::Frontend {
using EncoderHost::IPresetRef;
using qelui::controls::UI_ControlChangedMessage;

void WatchUIOutputItem::SetFormat(UTF16String const& name) {
    mFormatColView->GetPopup().SetValue(mFormatColView->GetPopup().FindStringExact(name));
    mFormatColView->SetText(name, name);
}

void WatchUIOutputItem::SetPreset(IPresetRef preset) {
    mPresets.SetPreset(preset);
    ShowPreset();
    // New watch folders get what was used last.
    auto* const preferences = foundation::CPreferences::GetInstance();
    preferences->Set(foundation::sWatchFolderLastFormatClassID, preset->GetExporterClassID());
    preferences->Set(foundation::sWatchFolderLastFormatFileType, preset->GetExporterFileType());
    preferences->Set(foundation::sWatchFolderLastPresetPref, preset->GetUniqueID().AsString());
}

void WatchUIOutputItem::ShowPreset() {
    mPresets.FillPopup(mSettingsColView->GetPopup());
    mSettingsColView->SetText(mPresets.GetName(), mPresets.GetName(), 1500);
}

void WatchUIOutputItem::OnUpdatePresetList() {
    if (!mPresets.ReadListsAnew()) return UpdatePresetListSelection();
    ShowPreset();
}

// As in the queue: only a removal of which the user was warned gives the output another one.
void WatchUIOutputItem::UpdatePresetListSelection() {
    auto const* const manager = GetPresetsUIManager();
    if (!manager || !manager->IsRemovedWithItsOutputs(GetPreset()->GetUniqueID())) return ShowPreset();
    ML::IExporterModuleRef format;
    if (IPresetRef const preset = Command::GetPresetInPlaceOf(mPresets, format, true))
        UIUtils::ExecuteAndPostCmd(new WatchFolderPresetChangeCmd({GetID()}, preset, format),
                                   ZDeed_ReplaceWatchFolderOutput);
}

// The popups go back to what is still true; the engine's answer brings them up to date.
void WatchUIOutputItem::FormatButtonClicked(UI_ControlChangedMessage*) {
    int const picked = mFormatColView->GetPopup().GetValue();
    SetFormat(mFormatColView->GetText());
    auto const formats = EncoderHost::GetVisibleExporters();
    if (picked < 0 || picked >= int(formats.size())) return;
    Ptr<WatchFolderFormatChangeCmd> const command =
        new WatchFolderFormatChangeCmd(GetTargets(), formats[std::size_t(picked)], {});
    if (command->IsChange()) UIUtils::ExecuteAndPostCmd(command, ZDeed_ChangeFormat);
}

void WatchUIOutputItem::PresetButtonClicked(UI_ControlChangedMessage*) {
    IPresetRef const preset = mPresets.GetPresetAt(mSettingsColView->GetPopup().GetValue());
    ShowPreset();
    if (!preset) return;
    Ptr<WatchFolderPresetChangeCmd> const command =
        new WatchFolderPresetChangeCmd(GetTargets(), preset, mWatchFolder->GetFormat(mOutputGuid));
    if (command->IsChange()) UIUtils::ExecuteAndPostCmd(command, ZDeed_ChangePreset);
}

}  // namespace RWT::Frontend
