#include "frontend/src/Queue/QueueRow.h"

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
        if (mBatchGroup->GetOpenState()) Open();
    } else {
        ZKL::StationUtils::AddListener(mBatchItem->GetStationID(), this);
        mStatus = mBatchItem->GetStatus();
        mIngestDone = !mBatchItem->IsIngestJob();
        UpdateControls();
        SetPreset(mBatchItem->GetPreset());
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
        if (Ptr<UI_SubView> const cell = GetCellView(0))
            static_cast<UI_SubView*>(cell->UI_GetParentNode())->ChildPushBack(mOneLineView);
        UpdateOneRowForBatchGroup();
    } else {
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

void BatchUIItemFolderGroup::DoUpdateFillColor() {
    if (IsSource()) BatchUIItem::DoUpdateFillColor();
}

void BatchUIItemFolderGroup::OnRowOpenStateChanged(bool) {
    SerializeDisclosureState();
    UpdateSummaryText();
}

void BatchUIItemFolderGroup::SerializeDisclosureState() {
    if (IsSource()) mBatchGroup->SetOpenState(IsOpen());
}

}  // namespace RWT::Frontend
