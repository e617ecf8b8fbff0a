/*
 * Shows status and progress on the rows of BatchUIItemFolderGroup, a class that serves outputs and
 * sources alike, with IsSource() choosing the path. News starts at an output: SetStatus and
 * SetStatusProgress refresh its own row, then pass the change up to the parent source row. A
 * source shows the sum of its outputs only while it is closed and has child rows; once opened, it
 * hides these views. The error image, the tool tip and the click on the status button follow the
 * same split between output and source.
 */
#include "frontend/src/Commands/QueueControlCommands.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/QueueRow.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/Batch.h"

// Status and progress of outputs, and their sum on a closed source.
namespace RWT::Frontend {
using namespace qelui::controls;
using namespace RWTBatch;
using qelcore::ZString;

// ---- an output

void BatchUIItemFolderGroup::SetStatus(BatchItemStatusType status) {
    if (IsSource()) return;
    BatchUIItem::SetStatus(status);
    // Hands up the status of the whole group, not the argument: one output can be done while
    // others of the same source still wait.
    if (auto* const source = AsGroupRow(GetParentRow())) source->SetBatchGroupStatus(mBatchGroup->GetStatus());
    mBatchUI->OnBatchItemStatusChange(*this);
    UpdateControls();
    ShowProgress();
}

void BatchUIItemFolderGroup::SetStatusProgress(float progress, bool known) {
    if (IsSource()) return;
    SetStatusProgressInternal(progress, known);
    if (auto* const source = AsGroupRow(GetParentRow())) source->SetBatchGroupStatusProgress();
}

void BatchUIItemFolderGroup::UpdateControls() { Waits(mStatus) ? EnableControls() : DisableControls(); }

void BatchUIItemFolderGroup::ShowProgress() {
    float const progress = mBatchItem->GetProgress();
    // Negative progress means that the amount is unknown: -1 is shown as not known, 0 as a known
    // start.
    SetStatusProgressInternal(progress, progress >= 0);
}

void BatchUIItemFolderGroup::EnableControls() {
    // A hidden exporter keeps the controls off even while the output waits.
    mControlsEnabled = !mBatchItem->GetExporter()->IsHidden();
    ShowControlsEnabled();
}

void BatchUIItemFolderGroup::DisableControls() {
    mControlsEnabled = false;
    ShowControlsEnabled();
}

void BatchUIItemFolderGroup::ShowControlsEnabled() {
    // The preset and format views are used below without a check of their own, so they must exist
    // whenever mOutputView does.
    if (!mOutputView) return;
    bool const canChange = mControlsEnabled && IsItemEditable();
    mPresetView->UI_SetDisabled(!canChange);
    mFormatView->UI_SetDisabled(!canChange);
    // A finished file can still be reached.
    mOutputView->UI_SetDisabled(!mControlsEnabled && !IsDone(mStatus));
}

// ---- an output that copies its source

bool BatchUIItemFolderGroup::ShowIngestControls() const { return !IsSource() && GetPreset()->IsIngestPreset(); }

bool BatchUIItemFolderGroup::ShowIngestAndEncodeDest() const {
    return !IsSource() && mBatchItem->CopiesSource() && GetPreset()->Transcodes();
}

void BatchUIItemFolderGroup::OnIngestStarted() { OnStatusChange(kStatus_Encoding); }
void BatchUIItemFolderGroup::OnIngestProgressChange(float progress) { SetStatusProgress(progress, true); }
void BatchUIItemFolderGroup::OnIngestCompleted() {
    // The end of the copy counts as the end of the output only if the item itself is done;
    // otherwise the row keeps its status.
    if (mBatchItem->GetStatus() == kStatus_Done) OnStatusChange(kStatus_Done);
}

// ---- a source

void BatchUIItemFolderGroup::SetBatchGroupStatus(BatchItemStatusType status) {
    if (!mOneLineView) return;
    if (IsOpen() || CountChildRows() == 0) return ShowStatusViews(0);
    // Joined to the other flags, so the icon appears beside them: a paused source with a failed
    // output shows bar, text and icon. Ready and skipped sources leave it out.
    int const error = mBatchGroup->HasErrors() ? kShowIcon : 0;
    switch (status) {
        case kStatus_Ready:
            mStatusText->SetValue(ZString("$$$/RWT/Frontend/Status_Ready=Ready"));
            ShowStatusViews(kShowText);
            break;
        case kStatus_Skipped:
            mStatusText->SetValue(ZString("$$$/RWT/Frontend/Status_Not_Queued=Not Queued"));
            ShowStatusViews(kShowText);
            break;
        case kStatus_Encoding: ShowStatusViews(kShowBar | error); break;
        case kStatus_Paused:
            mStatusText->SetValue(ZString("$$$/RWT/Frontend/Status_Paused=Paused"));
            ShowStatusViews(kShowBar | kShowText | error);
            break;
        // Done has no case of its own and lands here, as does every status not named above.
        default:
            mStatusHotText->SetText(
                ZString(error ? "$$$/RWT/Frontend/Status_Group_Errors=Errors" : ZFrontEnd_Status_Done));
            ShowStatusViews(kShowLink | error);
    }
    SetErrorStringInToolTip();
    SetBatchGroupStatusProgress();
}

void BatchUIItemFolderGroup::SetBatchGroupStatusProgress() {
    // A closed source takes the encoder's progress directly instead of adding up its outputs.
    if (!IsOpen() && mBatchGroup->IsEncoding()) SetStatusProgressInternal(GetEncoder()->GetProgress(), true);
}

// ---- both

void BatchUIItemFolderGroup::SetErrorStringInToolTip() {
    if (!IsSource()) return BatchUIItem::SetErrorStringInToolTip();
    if (!mOneLineView) return;
    UTF16String text;
    // The first output with an error text wins: with "", "A" and "B" the tool tip says "A".
    // Without errors the text stays empty.
    for (unsigned index = 0; text.empty() && index < mBatchGroup->GetItemCount(); ++index)
        text = mBatchGroup->GetItemAt(index)->GetErrorText();
    SetStatusToolTip(text);
}

void BatchUIItemFolderGroup::GetStatusImage(UI_PictureSupplyMessage* message) {
    if (!IsSource())
        BatchUIItem::GetStatusImage(message);
    else if (mBatchGroup->HasErrors())
        message->SetImage(UIUtils::GetThemeImageFromName(UIUtils::kEncodeErrorIcon));
}

// For a source this asks the same question as GetStatusImage, so a click beside the error icon
// runs ShowErrors.
void BatchUIItemFolderGroup::OnStatusButtonClicked(UI_ControlChangedMessage* message) {
    if (!IsSource())
        BatchUIItem::OnStatusButtonClicked(message);
    else if (mBatchGroup->HasErrors())
        RunCommand<ShowErrors>();
    else
        RunCommand<ShowLog>();
}

}  // namespace RWT::Frontend
