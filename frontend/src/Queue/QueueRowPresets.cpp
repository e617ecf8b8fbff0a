#include "frontend/src/Commands/PresetChangeCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/TextKeys.h"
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

// The preset has gone: the output gets the first one that is left. The engine reports it back.
void BatchUIItemFolderGroup::UpdatePresetListSelection() {
    // The next step may bring it back. Until then the settings stay without their name.
    if (auto const* const undoer = GetUndoManager(); undoer && undoer->IsRunning()) return UpdatePresetList();
    ML::IExporterModuleRef format;
    IPresetRef const preset = Command::GetPresetInPlaceOf(mPresets, format, false);
    if (!preset) return;
    // The user has removed it himself, and his undo gives it back.
    if (UIUtils::IsInGroupUndoRedoMode()) {
        UIUtils::ExecuteAndPostCmd(new PresetChangeCmd({GetItemIDInfo()}, preset, format), ZDeed_ChangePreset);
        return;
    }
    // An output that begins to encode just now keeps what it has.
    if (format != mBatchItem->GetExporter()) std::ignore = mBatchItem->SetExporter(format);
    std::ignore = mBatchItem->SetPreset(preset);
}

}  // namespace RWT::Frontend
