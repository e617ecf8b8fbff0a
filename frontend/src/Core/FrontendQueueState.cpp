#include "frontend/src/Commands/QueueControlCommands.h"
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/FrontendMessages.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/QueueMessages.h"
#include "frontend/src/WatchFolders/WatchTree.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/BatchEncoder.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/foundation/LogFile.h"
#include "platform/media/ML/Exporter.h"
#include "platform/services/RWTUI/Dialogs.h"
#include "platform/workspace/qelworkspace/Workspace.h"
#include "platform/workspace/ulk/App.h"

namespace RWT::Frontend {
using ZKL::StationUtils::BroadcastMessage;

namespace {
constexpr int kFullDockProgress = 1000;

void LogQueueState(char const* key) {
    auto& log = foundation::LogFile::GetInstance();
    log.AddNewLineSeperator();
    log.WriteToLog(qelcore::ZString(key));
}

void DrawDockProgress(int value) {
    if (auto* const app = ulk::app::App::GetApp()) app->GetWorkspace()->DrawDockProgress(value, kFullDockProgress);
}
}  // namespace

void RWTFrontendMain::ListenToMessage(ZKL::Message const& message) {
    if (auto const* started = message.As<RWTBatch::NewItemEncodeStartedMessage>())
        OnNewItemEncodeStartedMessage(started->item);
    else if (auto const* complete = message.As<RWTBatch::EncodeCompleteMessage>())
        OnEncodingComplete(complete->item);
    else if (auto const* status = message.As<RWTBatch::BatchEncoderStatusMessage>())
        OnBatchEncoderStatusChange(status->status);
    else if (message.As<RWTBatch::RunTakesAllMessage>())
        OnRunTakesAll();
    else if (auto const* progress = message.As<RWTBatch::EncodingItemProgressMessage>())
        OnEncodingItemProgressUpdate(progress->item, progress->progress);
    else if (message.As<InvokeImportToBatch>())
        DoAdd();
    else if (message.As<AddWatchFolder>())
        DoAddWatchFolder();
    else if (message.As<RemoveWatchFolder>())
        DoRemoveWatchFolder();
    else if (message.As<RemoveSelectedBatchItems>())
        DoRemove(false);
    else if (message.As<DuplicateSelectedBatchItems>())
        DoDuplicate(false);
    else if (message.As<SkipSelectedBatchItems>())
        DoSkipSelection();
    else if (message.As<ResetStatusSelectedBatchItems>())
        DoResetStatus();
    else if (auto const* warning = message.As<ML::ShowExportWarningDialog>())
        OnExportWarningDialog(warning->text);
}

void RWTFrontendMain::OnUpdateKeyboardShortCut() { BroadcastMessage(mStationID, UpdateFromKeyboardShortCut{}); }

unsigned RWTFrontendMain::GetBatchStatus() { return RWTBatch::GetEncoder()->GetEncoderStatus(); }
bool RWTFrontendMain::GetIsBatchStopped() { return GetBatchStatus() == RWTBatch::kEncoder_Stopped; }
bool RWTFrontendMain::GetIsBatchPaused() { return GetBatchStatus() == RWTBatch::kEncoder_Paused; }
bool RWTFrontendMain::GetIsBatchRunning() { return GetBatchStatus() == RWTBatch::kEncoder_Running; }
bool RWTFrontendMain::GetIsBatchInStopping() { return GetBatchStatus() == RWTBatch::kEncoder_Stopping; }

void RWTFrontendMain::AnnounceEnabledState() { BroadcastMessage(mStationID, UpdateEnabledState{}); }

void RWTFrontendMain::OnBatchEncoderStatusChange(unsigned long status) {
    bool const wasRunning = std::exchange(mRunIsOn, status != RWTBatch::kEncoder_Stopped);
    AnnounceEnabledState();
    switch (status) {
        case RWTBatch::kEncoder_Stopped:
            mStopAfterCurrentItem = false;
            DrawDockProgress(kFullDockProgress);  // a film that waits again has left it where it was
            LogQueueState("$$$/RWT/Frontend/QueueStoppedMsg=Queue Stopped");
            if (mNotificationManager) mNotificationManager->QueueCompleted(Notifier::kResult_Success);
            break;
        case RWTBatch::kEncoder_Paused: LogQueueState("$$$/RWT/Frontend/QueuePausedMsg=Queue Paused"); break;
        case RWTBatch::kEncoder_Running:
            LogQueueState(wasRunning ? "$$$/RWT/Frontend/QueueResumedMsg=Queue Resumed"
                                     : "$$$/RWT/Frontend/QueueStartedMsg=Queue Started");
            if (mNotificationManager) mNotificationManager->QueueStarted(Notifier::kResult_Success);
            break;
        default: break;
    }
}

// The user may have wanted it to stop after the current file, and now wants it to go on with his own.
void RWTFrontendMain::OnRunTakesAll() {
    mStopAfterCurrentItem = false;
    AnnounceEnabledState();
}

void RWTFrontendMain::OnNewItemEncodeStartedMessage(RWTBatch::IBatchItemRef) {
    if (mNotificationManager) mNotificationManager->ItemStarted(Notifier::kResult_Success);
    AnnounceEnabledState();
}

void RWTFrontendMain::OnEncodingComplete(RWTBatch::IBatchItemRef item) {
    // Interrupted, it has not ended: it waits again.
    if (item && RWTBatch::Waits(item->GetStatus())) return AnnounceEnabledState();
    if (!RWTBatch::GetEncoder()->IsEncodingItem()) {
        DrawDockProgress(kFullDockProgress);
        if (std::exchange(mStopAfterCurrentItem, false)) RunCommand<StopQueue>();
    }
    AnnounceEnabledState();
    bool const failed = !item || item->GetStatus() == RWTBatch::kStatus_Failed;
    if (mNotificationManager)
        mNotificationManager->ItemCompleted(failed ? Notifier::kResult_Failure : Notifier::kResult_Success);
}

void RWTFrontendMain::OnEncodingItemProgressUpdate(RWTBatch::IBatchItemRef, float progress) {
    DrawDockProgress(int(progress * 1000.0f));
}

void RWTFrontendMain::OnExportWarningDialog(UTF16String const& text) {
    RWTUI::Dialogs::DisplayExportWarningPopupDialog(UIUtils::GetTopLevelModalOrMainWindow(), text);
}

}  // namespace RWT::Frontend
