/*
 * Runs a batch operation and waits for its end, at first without a window if the caller wishes,
 * then with a modal one. BeginBatchOperation listens to the operation's station, starts it and
 * waits; the messages arrive through ListenToMessage and move the bar, change the text or end the
 * waiting. mIsComplete and mIsCancelled carry the outcome from the messages and the user back to
 * BeginBatchOperation.
 */
#include "frontend/src/Commands/BatchProgressDialog.h"

#include "frontend/src/Core/Frontend.h"
#include "platform/toolkit/qelui/controls/Buttons.h"

namespace RWT::Frontend {
using namespace qelui::controls;

BatchProgressDialog::BatchProgressDialog(qelui::ui::UI_Node* owner, UTF16String const& title,
                                         UTF16String const& description, Ref<ZKL::IBatchOperation> operation)
    : UI_ArchivedDialog(GetFrontendResMgr(), "BatchProgressDialog", title, owner),
      mOperation(operation),
      mProgressText(GetTypedControlForID<UI_StaticText>("UI_ProgressText")),
      mProgressBar(GetTypedControlForID<UI_ProgressBar>("UI_ProgressBar")) {
    SetCancelButton(GetTypedControlForID<UI_TextButton>("UI_CancelButton"));
    // A long path keeps the file's name.
    mProgressText->SetTextTruncation(kCutMiddle);
    mProgressText->SetValue(description);
}

bool BatchProgressDialog::BeginBatchOperation(Appearance appearance) {
    if (!mOperation) return false;
    // Listening begins before Start, so that messages sent while it starts are not missed.
    ZKL::StationUtils::AddListener(mOperation->GetStationID(), this);
    // Without work that runs nothing would ever close the dialog.
    if (!mOperation->Start()) return false;
    if (appearance == kWhenItTakesLonger) WaitWithoutWindow();
    // The quiet wait may have ended with either flag set, and then there is nothing left to show.
    if (!mIsComplete && !mIsCancelled) RunModal();
    // When the program is asked to end, the dialog goes before its work.
    if (!mIsComplete && !mIsCancelled) Cancel();
    // Both flags can be set, since an operation may still report its end after it was told to
    // abort. That does not count as success.
    return mIsComplete && !mIsCancelled;
}

void BatchProgressDialog::WaitWithoutWindow() {
    qelui::utility::BusyWait wait;
    // Points to a local object, so it is valid only while Run is at work and is cleared right
    // after. OnOperationCompleteMessage tells by it which kind of waiting to end.
    mWait = &wait;
    auto const outcome = wait.Run(sMillisecondsWithoutWindow);
    mWait = nullptr;
    // When the time is simply up, neither flag is set, and the caller goes on to the window.
    if (outcome == qelui::utility::BusyWait::kCancelled) Cancel();
}

void BatchProgressDialog::Cancel() {
    mIsCancelled = true;
    mOperation->Abort();
}

void BatchProgressDialog::ListenToMessage(ZKL::Message const& message) {
    // Main and secondary progress move the same bar, so the latest message of either kind is what
    // it shows.
    if (auto const* progress = message.As<ZKL::UpdateOperationProgressMessage>())
        OnOperationProgressMessage(progress->fraction);
    else if (auto const* secondary = message.As<ZKL::UpdateOperationSecondaryProgressMessage>())
        OnOperationProgressMessage(secondary->fraction);
    else if (auto const* description = message.As<ZKL::UpdateOperationDescriptionMessage>())
        OnOperationDescriptionMessage(description->text);
    else if (message.As<ZKL::OperationCompleteMessage>())
        OnOperationCompleteMessage();
}

void BatchProgressDialog::OnOperationProgressMessage(float fraction) {
    // Cuts off to whole percents: 0.257 becomes 25 of 100. The fraction must not be negative, as
    // it is turned into an unsigned number.
    mProgressBar->SetProgress(unsigned(fraction * 100), 100);
}

void BatchProgressDialog::OnOperationDescriptionMessage(UTF16String const& text) { mProgressText->SetValue(text); }

void BatchProgressDialog::OnOperationCompleteMessage() {
    mIsComplete = true;
    // During the quiet wait no window is open, so the wait is ended; otherwise the dialog is asked
    // to close, which ends RunModal.
    mWait ? mWait->End() : PostClose();
}

// Closing the window aborts the work as well. mIsCancelled is then set, so BeginBatchOperation
// does not cancel a second time.
void BatchProgressDialog::DefaultCloseCancel() {
    Cancel();
    UI_ArchivedDialog::DefaultCloseCancel();
}

}  // namespace RWT::Frontend
