/*
 * Ties one queue row to the engine object it stands for and turns that object's messages into
 * changes of the row. The constructor subscribes a source row to its group's station and an output
 * row to its item's; ListenToMessage then sends each message down the branch for that kind.
 * Controls are built only in InsertViews, so a handler may run while the views are still null.
 * Rows of steps after the encode are added and removed here too, and the open state of a source is
 * written back to its group.
 */
#include "frontend/src/Queue/QueueRow.h"

#include <algorithm>

#include "frontend/src/Queue/PostEncodeRow.h"
#include "platform/encoding/RWTBatch/Messages.h"

namespace RWT::Frontend {
using namespace RWTBatch;

// Only what concerns this row is heard: with thousands of outputs a message to all of them would cost too much.
BatchUIItemFolderGroup::BatchUIItemFolderGroup(BatchUI* tree, IBatchItemRef output, BatchItemType type)
    : BatchUIItem(tree, output), mType(type) {
    if (IsSource()) {
        ZKL::StationUtils::AddListener(mBatchGroup->GetStationID(), this);
        ZKL::StationUtils::AddListener(ZKL::kStation_AppResume, this);
        ReadSourceName();
        // The open state lives in the group, where SerializeDisclosureState puts it, so a new row
        // for the same source starts as the last one was left.
        if (mBatchGroup->GetOpenState()) Open();
    } else {
        ZKL::StationUtils::AddListener(mBatchItem->GetStationID(), this);
        // Set directly, since there is no view to refresh yet; CreateStatusColView shows it later.
        mStatus = mBatchItem->GetStatus();
        UpdateControls();
        mPresets.SetPreset(mBatchItem->GetPreset());
    }
    BatchUIItemFolderGroup::DoUpdateFillColor();
}

void BatchUIItemFolderGroup::ListenToMessage(ZKL::Message const& message) {
    IsSource() ? HearSource(message) : HearOutput(message);
}

void BatchUIItemFolderGroup::HearOutput(ZKL::Message const& message) {
    if (auto const* const status = message.As<BatchItemStatusMessage>())
        OnStatusChange(status->status);
    else if (message.As<BatchItemErrorEventMessage>())
        SetErrorStringInToolTip();
    else if (message.As<OutputFileNameMessage>())
        UpdateIngestDestinationText();
    else if (auto const* const format = message.As<FormatNameMessage>())
        OnFormatChange(format->name);
    else if (auto const* const change = message.As<PresetMessage>())
        OnPresetChange(change->preset);
    else if (message.As<PresetListUpdateMessage>())
        OnUpdatePresetList();
    else if (auto const* const added = message.As<PostProcessorAdded>())
        OnPostProcessorAdded(added->step);
    else if (auto const* const removed = message.As<PostProcessorRemoved>())
        OnPostProcessorRemoved(removed->step);
}

void BatchUIItemFolderGroup::HearSource(ZKL::Message const& message) {
    if (message.As<FootageOverrideSettingsUpdateMessage>())
        SetSourceToolTip();
    else if (message.As<ThumbnailAvailable>())
        OnUpdateIcon();
    else if (message.As<BatchItemStitchClipChangedMessage>())
        OnBatchItemStitchClipChange();
    else if (message.As<ZKL::ApplicationResumedMessage>())
        OnApplicationResumed();
}

void BatchUIItemFolderGroup::InsertViews() {
    if (IsSource()) {
        if (!mOneLineView) CreateGroupOneLine();
        PutAcrossCells(mOneLineView);
        UpdateOneRowForBatchGroup();
    } else {
        // mOutputView stands for all four columns: they are built at the first showing, and later
        // calls only place them.
        if (!mOutputView) {
            CreateSettingsColView();
            CreateFormatColView();
            CreateOutputColView();
            CreateStatusColView();
            UpdateIngestDestinationSelection();
            UpdatePresetList();
        }
        PutViewsIntoCells();
    }
}

// ---- steps after the encode

namespace {
// Null when no child row holds the step. The cast passes over children of other kinds.
qelui::controls::Row FindStepRow(BatchUIItem const& output, Ref<IPostProcessItem> const& step) {
    auto const& rows = output.GetChildRows();
    auto const found = std::ranges::find_if(rows, [&](qelui::controls::Row const& row) {
        auto const* const stepRow = dynamic_cast<BatchUIItemPostProcessor*>(row.get());
        return stepRow && stepRow->GetPostProcessItem() == step;
    });
    return found == rows.end() ? nullptr : *found;
}
}  // namespace

void BatchUIItemFolderGroup::InsertStepRow(Ref<IPostProcessItem> step) {
    AppendChildRow(new BatchUIItemPostProcessor(mBatchUI, mBatchItem, step));
    Open();
    // Without views nothing needs placing; InsertViews does it when the row first appears.
    if (mOutputView) PutViewsIntoCells();
}

// It may have come while the output got its row, which then shows it already.
void BatchUIItemFolderGroup::OnPostProcessorAdded(Ref<IPostProcessItem> step) {
    if (FindStepRow(*this, step)) return;
    InsertStepRow(step);
    // The new row is the last child because InsertStepRow appends it.
    mBatchUI->UpdateAfterInsertRow(GetChildRows().back(), true);
}

void BatchUIItemFolderGroup::OnPostProcessorRemoved(Ref<IPostProcessItem> step) {
    // A step that has no row is passed over.
    if (qelui::controls::Row const row = FindStepRow(*this, step)) mBatchUI->RemoveRow(row);
    if (mOutputView) PutViewsIntoCells();
}

void BatchUIItemFolderGroup::DoUpdateFillColor() {
    if (IsSource()) BatchUIItem::DoUpdateFillColor();
}

void BatchUIItemFolderGroup::OnRowOpenStateChanged(bool) {
    SerializeDisclosureState();
    // A closed source sums up its outputs and an open one does not, so the summary changes with
    // the state.
    UpdateSummaryText();
}

void BatchUIItemFolderGroup::SerializeDisclosureState() {
    if (IsSource()) mBatchGroup->SetOpenState(IsOpen());
}

}  // namespace RWT::Frontend
