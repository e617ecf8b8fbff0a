/*
 * Turns a pick in a row's format or preset popup into one command on a list of outputs. An
 * ordinary pick gathers the outputs with GetItemsToChange, drops those that already have the
 * choice and hands the rest to a command. The ingest entry of the format list goes another way: it
 * looks for a preset, may ask the user to create one, and runs the change at once.
 */
#include <algorithm>

#include "frontend/src/Commands/PresetChangeCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/QueueRow.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetManager.h"

// What the user picks in the lists of format and preset. The lists go back at once; rows show what the engine reports.
namespace RWT::Frontend {
using namespace qelui::controls;
using EncoderHost::IPresetRef;
using qelcore::ZString;
using RWTBatch::IBatchItem;
using RWTBatch::IBatchItemRef;

namespace {
// Also drops items whose output can no longer be found, so has is only called with an existing
// one.
template <class Has> std::vector<ItemIDInfo> WithoutThoseThat(Has const& has, std::vector<ItemIDInfo> items) {
    std::erase_if(items, [&](ItemIDInfo const& item) {
        IBatchItemRef const output = Command::FindOutput(item);
        return !output || has(*output);
    });
    return items;
}

// Null when no exporter is found for the preset or the check turns it down; callers then change
// nothing.
Ptr<PresetChangeCmd> MakePresetChange(std::vector<ItemIDInfo> const& items, IPresetRef const& preset) {
    auto const format = EncoderHost::FindExporter(*preset);
    if (!format || !Command::CheckForIncompatiblePreset(items, preset, true)) return nullptr;
    return new PresetChangeCmd(items, preset, format);
}

// The user may make the first one now.
IPresetRef GetIngestPreset() {
    EncoderHost::ProxyPreset preset;
    if (Command::GetDefaultIngestPreset(preset)) return preset.GetPreset();
    unsigned const answer = Dialogs::DisplayMessageBox(
        ZString("$$$/RWT/Frontend/IngestNeedPresetDialogTitle=Ingest preset"),
        ZString("$$$/RWT/Frontend/IngestNeedPresetDialogCaption=No ingest presets found.  Click OK to create a new "
                "ingest preset."),
        Dialogs::kMessageBoxType_OKCancel, Dialogs::kIcon_Stop);
    if (answer == Dialogs::kAnswer_OK) UIUtils::ExecuteCommandIfEnabled("Preset.CreateIngestPreset");
    // Asked again because the answer to the box does not tell whether a preset was made. After a
    // cancel this normally gives null.
    return Command::GetDefaultIngestPreset(preset) ? preset.GetPreset() : IPresetRef();
}
}  // namespace

// All that is selected, when this row is.
std::vector<ItemIDInfo> BatchUIItemFolderGroup::GetItemsToChange() {
    std::vector<ItemIDInfo> items;
    // With three outputs selected, a pick on one of them changes those of the three that are
    // editable and waiting; a pick on an unselected row concerns that row alone.
    if (mBatchUI->IsRowSelected(this))
        mBatchUI->GetSelectedEditableWaitingItems(items);
    else if (IsItemEditable() && RWTBatch::Waits(mBatchItem->GetStatus()))
        items.push_back(GetItemIDInfo());
    return items;
}

void BatchUIItemFolderGroup::FormatButtonClicked(UI_ControlChangedMessage*) {
    // Read before SetFormat puts the popup back, or the pick would be lost.
    int const picked = mFormatView->GetPopup().GetValue();
    SetFormat(GetFormatName());
    std::vector<ItemIDInfo> items = GetItemsToChange();
    if (items.empty()) return;
    if (picked == kIngestFormat) {
        // This choice alone cannot be undone.
        if (IPresetRef const preset = GetIngestPreset())
            if (auto const change = MakePresetChange(items, preset)) std::ignore = change->Execute();
        return;
    }
    auto const formats = GetFormatList();
    // Entry 0 is ingest and 1 the divider. With five formats, entry 4 means formats[2], while 1
    // and 7 are turned away.
    if (picked < kFirstFormat || picked >= kFirstFormat + int(formats.size())) return;
    ML::IExporterModuleRef const format = formats[std::size_t(picked - kFirstFormat)];
    // An output with an ingest preset does not count as having the format, even with the same
    // exporter, so it still gets the change.
    auto const hasIt = [&](IBatchItem const& output) {
        return output.GetExporter() == format && !output.GetPreset()->IsIngestPreset();
    };
    items = WithoutThoseThat(hasIt, std::move(items));
    if (!items.empty()) UIUtils::ExecuteAndPostCmd(new FormatChangeCmd(items, format, {}), ZDeed_ChangeFormat);
}

void BatchUIItemFolderGroup::PresetButtonClicked(UI_ControlChangedMessage*) {
    // Taken before FillPopup resets the list, for the same reason as in FormatButtonClicked.
    IPresetRef const preset = mPresets.GetPresetAt(mPresetView->GetPopup().GetValue());
    mPresets.FillPopup(mPresetView->GetPopup());
    if (!preset) return;
    auto const hasIt = [&](IBatchItem const& output) {
        return EncoderHost::IsSamePreset(*output.GetPreset(), *preset);
    };
    std::vector<ItemIDInfo> const items = WithoutThoseThat(hasIt, GetItemsToChange());
    if (items.empty()) return;
    if (auto const change = MakePresetChange(items, preset)) UIUtils::ExecuteAndPostCmd(change, ZDeed_ChangePreset);
}

}  // namespace RWT::Frontend
