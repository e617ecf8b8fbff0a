/*
 * Runs the modal settings dialog, either on given export settings or on a single preset. The
 * preset variant packs the preset, its name and the right to change it into a local
 * ExportSettings, sends that through RunSettingsDialog and copies the result back to the caller
 * after acceptance.
 */
#include "frontend/src/Core/PresetSettingsDialog.h"

#include "frontend/src/Core/MessageBoxes.h"
#include "platform/core/qelcore/Localizer.h"

namespace RWT::Frontend {
using qelcore::ZString;

bool RunSettingsDialog(UI_Node* owner, UTF16String const& title, ExportSettings& settings) {
    auto const dialog = ZKL::CreateClassInstanceRef(kRWTSettingsUIClassID).Query<IRWTSettingsDlg>();
    // An answer of 0 is acceptance. A negative one brings up an error box, a positive one ends
    // quietly, and both give false.
    int const answer = dialog->RunModal(owner, title, settings);
    if (answer < 0) Dialogs::DisplaySettingsDialogError();
    return answer == 0;
}

bool RunPresetSettingsDialog(UI_Node* owner, EncoderHost::IPresetRef& preset, UTF16String& name, bool canChange) {
    // @0 is the place of the preset's name, which is handed over when the title is built below.
    char const* const title =
        preset->IsIngestPreset()
            ? "$$$/RWT/Frontend/PresetsRow_IngestSettingsTitleAndName=Ingest Preset Settings \"@0\""
            : "$$$/RWT/Frontend/PresetsRow_SettingsTitleAndName=Preset Settings \"@0\"";
    ExportSettings settings;
    settings.use = ExportSettings::kPreset;
    settings.preset = preset;
    settings.presetType = canChange ? kPresetType_User : kPresetType_System;
    settings.presetName = preset->GetName();
    if (!RunSettingsDialog(owner, ZString(title, {settings.presetName}), settings)) return false;
    preset = settings.preset;
    name = settings.presetName;
    return true;
}

}  // namespace RWT::Frontend
