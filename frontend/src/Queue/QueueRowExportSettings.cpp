/*
 * Runs the export settings dialog for an output and hands on what the user accepted.
 * LaunchEncodeSettingsDlgHelper collects the outputs, holds them, fills an ExportSettings from
 * this row's item and source, and lets the dialog change it. The other outputs affect the two
 * flags for several outputs and sources, and receive the result in ApplyExportSettings. A copy
 * taken just before the dialog shows whether a single output was changed at all.
 */
#include <algorithm>

#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/PresetSettingsDialog.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/ProjectLoadingDialog.h"
#include "frontend/src/Queue/QueueRow.h"
#include "frontend/src/Queue/SkipHold.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Picture.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/qelui/utility/Desktop.h"

// The export settings dialog on an output, or on all outputs that are selected and wait.
namespace RWT::Frontend {
using qelcore::ZString;

namespace {
constexpr char const* kEditSettingsMsg =
    "$$$/RWT/Frontend/DialogText_MultipleEditSettings=You are about to edit encoding settings for multiple outputs. "
    "The settings of all selected outputs will be replaced. Do you want to continue?";

// A preference for frames wins over everything the source says. Otherwise the frame rate and the
// source's drop frame flag decide, with the preference passed along.
TimeDisplay GetTimeDisplay(BE::IMediaInfo const& info, FrameRate rate) {
    auto const usual = TimeDisplay(foundation::CPreferences::GetOr(foundation::sIndeterminateTimeBasePrefKey));
    if (usual == kTimeDisplay_Frames) return usual;
    return GetTimeDisplayForFrameRate(rate, info.dropFrame, usual);
}

// For a single output, ApplyExportSettings is skipped when this returns true. A setting that is
// newly added to the dialog needs its comparison here, or a change to it alone would be dropped.
bool IsAlike(ExportSettings const& a, ExportSettings const& b) {
    return a.preset == b.preset && a.info.rangeKind == b.info.rangeKind && a.info.ranges == b.info.ranges &&
           a.cuePoints.size() == b.cuePoints.size() && a.metadata.AsText() == b.metadata.AsText() &&
           a.metadataSettings == b.metadataSettings && a.outputPath == b.outputPath &&
           a.replaceExisting == b.replaceExisting;
}
}  // namespace

void BatchUIItemFolderGroup::LaunchEncodeSettingsDlgHelper() {
    if (!GetPreset()) return;
    Ptr<BatchUIItemFolderGroup> const keep = this;  // the source may leave the queue meanwhile
    qelui::utility::KeyFocusLock const focus;
    std::vector<ItemIDInfo> items;
    // A click on a selected row means the whole selection, of which just the editable waiting
    // outputs are taken. A click on a row outside the selection means that row alone.
    if (mBatchUI->IsRowSelected(this))
        mBatchUI->GetSelectedEditableWaitingItems(items);
    else
        items.push_back(GetItemIDInfo());
    if (items.empty()) return;
    // Lives until the method returns, so it covers the question, the dialog and
    // ApplyExportSettings. If even one output could not be held, nothing is opened.
    ChangeStatusToSkipFromWaiting const hold(items);
    if (!hold.AllSkipped()) return;
    if (items.size() > 1 &&
        Dialogs::DisplayRWTTitledMessageBox(ZString(kEditSettingsMsg), Dialogs::kMessageBoxType_OKCancel,
                                            Dialogs::kIcon_Caution) == Dialogs::kAnswer_Cancel)
        return;

    ExportSettings settings;
    // Has to come before ReadSource, which fills in the start time code where this info has none.
    // Assigned later, it would wipe that out again.
    settings.info = mBatchItem->GetItemInfo();
    if (!ReadSource(settings)) return;
    settings.canCopySource = mBatchGroup->CanIngest();
    settings.preset = GetPreset();
    settings.presetType = mPresets.GetPresetType();
    settings.exporterParams = mBatchItem->GetExporterParams();
    settings.metadata = mBatchItem->GetOutputMetadata();
    settings.sourceMetadata = mBatchGroup->GetSourceMetadata();
    settings.metadataSettings = mBatchItem->GetMetadataSettings();
    settings.outputPath = mBatchItem->GetOutputPath();
    // Captures the item itself and not the row, so that the dialog can ask for the path under
    // another preset without going through this object.
    settings.getOutputPathWith = [output = mBatchItem](auto const& preset) {
        return output->GetOutputPathWith(preset);
    };
    settings.replaceExisting = mBatchItem->GetReplaceExisting();
    settings.severalOutputs = items.size() > 1;
    // One output of another group is enough. ApplyExportSettings then writes everything but the
    // preset to this row's output alone: with two outputs of this source and one of another, the
    // other two get just the preset.
    settings.severalSources =
        std::ranges::any_of(items, [this](ItemIDInfo const& item) { return item.groupGUID != mBatchGroup->GetGuid(); });

    UTF16String const title = GetPreset()->IsIngestPreset()
                                  ? ZString("$$$/RWT/Frontend/IngestSettingsDialogTitle=Ingest Settings")
                                  : UTF16String();
    // Copied after the last field is filled, so that any difference found later comes from the
    // dialog.
    ExportSettings const shown = settings;
    if (!RunSettingsDialog(mBatchUI->UI_GetRootNode(), title, settings)) return;
    // Of several outputs the others may have had something else. One alone stays as it is, and so does its film, which
    // an undo may bring back.
    if (settings.severalOutputs || !IsAlike(settings, shown)) ApplyExportSettings(settings, items);
}

// What the dialog shows and marks is the source of this row, whatever else is selected.
bool BatchUIItemFolderGroup::ReadSource(ExportSettings& settings) {
    auto const media = std::make_shared<SourceMedia>();
    if (!ReadSourceMedia(*mBatchUI, mBatchGroup, media)) return false;
    settings.source = media->sequence;
    settings.footage = mBatchGroup->GetFootageOverrideSettings();
    // The footage settings go into the frame rate, so time is displayed for the rate as the user
    // interpreted it, not for the one in the file.
    auto const read = EncoderHost::InterpretMediaInfo(media->sequence->GetMediaInfo(), settings.footage.get());
    settings.timeDisplay = GetTimeDisplay(*media->info, read->frameRate);
    // An output that already has a start time code keeps it; the source's is taken just for an
    // invalid one.
    if (settings.info.startTimeCode == kTime_Invalid) settings.info.startTimeCode = media->info->startTime;
    return true;
}

}  // namespace RWT::Frontend
