#include "frontend/src/Commands/PresetChangeCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Queue/QueueRow.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/IngestUIUtils.h"

// The preset of an output, as the engine reports it.
namespace RWT::Frontend {
using EncoderHost::IPresetRef;
using qelcore::ZString;

void BatchUIItemFolderGroup::OnPresetChange(IPresetRef preset) {
    mPresets.SetPreset(preset);
    UpdateIngestDestinationSelection();
    UpdatePresetList();
}

// Also in the other columns, which follow from the preset.
void BatchUIItemFolderGroup::UpdatePresetList() {
    if (!mPresetView) return;
    mPresets.FillPopup(mPresetView->GetPopup());
    mPresetView->SetText(mPresets.GetName(), MakePresetToolTip(), kWideToolTip);
    SetFormat(GetFormatName());
    UpdateIngestDestinationText();
}

UTF16String BatchUIItemFolderGroup::MakePresetToolTip() const {
    if (ShowIngestControls()) return foundation::IngestUIUtils::MakeIngestToolTip(GetPreset());
    EncoderHost::EncoderSummary const summary = mBatchItem->GetSummary();
    UTF16String text = mPresets.GetName();
    auto const add = [&text](char const* label, UTF16String const& value) {
        if (!value.empty()) text += u'\n' + ZString(label) + value;
    };
    add(kSummary_Video, summary.video);
    add("$$$/RWT/Frontend/Summary_Bitrate=Bitrate: ", summary.bitrate);
    add(kSummary_Audio, summary.audio);
    return text;
}

void BatchUIItemFolderGroup::OnUpdatePresetList() {
    if (!mPresets.ReadListsAnew() && RWTBatch::Waits(mStatus)) return UpdatePresetListSelection();
    UpdatePresetList();
}

// The user has removed its preset, though he was told that this output gets another one. Where nobody was asked, as
// when presets go with the settings of an account or with their files, its settings stay without their name.
void BatchUIItemFolderGroup::UpdatePresetListSelection() {
    auto const* const manager = GetPresetsUIManager();
    if (!manager || !manager->IsRemovedWithItsOutputs(GetPreset()->GetUniqueID())) return UpdatePresetList();
    ML::IExporterModuleRef format;
    if (IPresetRef const preset = Command::GetPresetInPlaceOf(mPresets, format, false))
        UIUtils::ExecuteAndPostCmd(new PresetChangeCmd({GetItemIDInfo()}, preset, format), ZDeed_ChangePreset);
}

}  // namespace RWT::Frontend
