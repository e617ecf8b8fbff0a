#include <algorithm>

#include "frontend/src/Commands/QueueControlCommands.h"
#include "frontend/src/Core/DelayedStartDialog.h"
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/FrontendMessages.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/QueueQueries.h"
#include "frontend/src/Core/StartBatchWhenIdle.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/BatchEncoder.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"

namespace RWT::Frontend {
using foundation::CPreferences;
using qelcore::ZString;
using RWTBatch::GetEncoder;

namespace {
void LogUsage(char const* group, char const* event) {
    if (auto* const logger = qelcore::config::UsageLogger::Get()) logger->LogEvent(group, {}, event);
}

// Files in copy destinations that a start would replace. False: the user wants to keep them.
bool AgreeToOverwrite(std::vector<UTF16String> const& files) {
    if (files.empty()) return true;
    constexpr std::size_t kMostListed = 10;
    UTF16String text =
        files.size() == 1
            ? ZString(
                  "$$$/RWT/Frontend/Ingest/OneFileExists=The following file already exists in the copy destination "
                  "and will be overwritten. Would you like to continue?^n^n")
            : ZString(
                  "$$$/RWT/Frontend/Ingest/MultipleFilesExist=The following @0 files already exist in the copy "
                  "destination and will be overwritten. Would you like to continue?^n^n",
                  {qelcore::utility::NumberToString(files.size())});
    for (std::size_t i = 0; i < std::min(files.size(), kMostListed); ++i) text += files[i] + u"\n";
    if (files.size() > kMostListed) text += ZString("$$$/RWT/Frontend/Ingest/Ellipsis=...");
    return Dialogs::DisplayRWTTitledMessageBox(text, Dialogs::kMessageBoxType_OKCancel, Dialogs::kIcon_Caution) !=
           Dialogs::kAnswer_Cancel;
}
}  // namespace

bool RWTFrontendMain::OnCommandEnabledStartQueue(EnablementParms& parms) {
    auto const status = GetEncoder()->GetStatusForUser();
    parms.enabled = status != RWTBatch::kEncoder_Stopped || HasWaitingOutputs();
    parms.menuText = ZString(status == RWTBatch::kEncoder_Paused    ? "$$$/RWT/Frontend/Continue=Continue Queue"
                             : status == RWTBatch::kEncoder_Stopped ? "$$$/RWT/Frontend/Start=Start Queue"
                                                                    : "$$$/RWT/Frontend/Pause=Pause Queue");
    return true;
}

bool RWTFrontendMain::OnCommandEnabledStopQueue(EnablementParms& parms) {
    parms.enabled = !GetIsBatchStopped();
    return true;
}

bool RWTFrontendMain::OnCommandEnabledStopCurrentItem(EnablementParms& parms) {
    parms.enabled = GetEncoder()->IsEncodingItem();
    return true;
}

bool RWTFrontendMain::OnCommandFileStartQueue(int) {
    if (mBatchTree) mBatchTree->KeepTypedNames();  // films are named after their clips
    switch (GetEncoder()->GetStatusForUser()) {
        case RWTBatch::kEncoder_Stopped: DoStartQueue(); break;
        case RWTBatch::kEncoder_Running: RunCommand<PauseQueue>(); break;
        case RWTBatch::kEncoder_Paused: RunCommand<StartQueue>(); break;
        case RWTBatch::kEncoder_Stopping: break;
    }
    return true;
}

bool RWTFrontendMain::OnCommandFileStopQueue(int) {
    DoStopQueue(false);
    return true;
}

bool RWTFrontendMain::OnCommandFileStopCurrentItem(int) {
    DoStopQueue(true);
    return true;
}

bool RWTFrontendMain::OnCommandFileShowLog(int) {
    DoShowLog();
    return true;
}

bool RWTFrontendMain::OnCommandFileShowErrors(int) {
    DoShowErrors();
    return true;
}

bool RWTFrontendMain::OnCommandFileSaveQueue(int) {
    DoFileSaveQueue(true);
    return true;
}

bool RWTFrontendMain::OnCommandHelpRWTHelp(int) {
    RunCommand<HelpUsingRWTCmd>();
    return true;
}

void RWTFrontendMain::DoShowLog() { RunCommand<ShowLog>(); }
void RWTFrontendMain::DoShowErrors() { RunCommand<ShowErrors>(); }

void RWTFrontendMain::DoStartQueue() {
    bool const later = CPreferences::GetOr(foundation::sKeyDelayedStart);
    if (later) {
        Ptr<DelayedStartDialog> const dialog = new DelayedStartDialog(UIUtils::GetTopLevelModalOrMainWindow());
        bool const confirmed = dialog->RunModal() == 1;
        LogUsage("Feature", "DelayedStart");
        if (confirmed) {
            mDelayedStartDelay = dialog->GetDelayTime();
            mDelayedStartBegin = qelcore::utility::UpTime();
        }
        return;
    }
    DoFileSaveQueue(false);
    mDelayedStartDelay = kNoDelayedStart;
    // The drive of a copy destination may not answer.
    auto const existing = std::make_shared<std::vector<UTF16String>>();
    auto const look = [existing] { *existing = GetEncoder()->GetExistingFilesInCopyDestinations(); };
    if (!qelui::utility::WaitForWork(look) || !AgreeToOverwrite(*existing)) return;
    GetEncoder()->AgreeToReplaceCopies();
    RunCommand<StartQueue>();
}

void RWTFrontendMain::DoStopQueue(bool currentItemOnly) {
    auto const stop = [&] { currentItemOnly ? RunCommand<StopCurrentFile>() : RunCommand<StopQueue>(); };
    bool const ask = CPreferences::GetOr(foundation::sKeyWarnOnRemove);
    if (!ask) return stop();

    // Nothing goes on behind the question.
    bool const wasRunning = GetIsBatchRunning();
    if (wasRunning) GetEncoder()->Pause();
    unsigned const answer =
        currentItemOnly
            ? Dialogs::DisplayRWTTitledDontAskAgainMessageBox(
                  ZString("$$$/RWT/Frontend/StopCurrentMessage=Do you want to stop encoding the current file?"),
                  Dialogs::kMessageBoxType_OKCancel, Dialogs::kIcon_Caution, foundation::sKeyWarnOnRemove, true)
            : Dialogs::DisplayRWTTitledDontAskAgainMessageBox(
                  ZString("$$$/RWT/Frontend/StopQueueMessage=You have chosen to stop the queue. Would you like to "
                          "finish the current file before the queue stops?"),
                  Dialogs::kMessageBoxType_YesNoCancel, Dialogs::kIcon_Caution, foundation::sKeyWarnOnRemove, true);
    if (answer == Dialogs::kAnswer_No) return stop();
    // A file is finished only by a queue that goes on, also when it was paused before.
    if (wasRunning || answer == Dialogs::kAnswer_Yes) GetEncoder()->Start();
    if (answer == Dialogs::kAnswer_Yes)
        mStopAfterCurrentItem = true;
    else if (answer == Dialogs::kAnswer_OK)
        stop();
}

void RWTFrontendMain::DoFileSaveQueue(bool askedByUser) {
    LogUsage("SaveQueue", "SaveQueueInvokedByUser");
    UTF16String const path = CPreferences::GetOr(foundation::sKeyBatchSaveLocation);
    bool const saved = RunCommand<SaveQueue>(path);
    SaveWatchFolders();
    if (auto* const presets = GetPresetsUIManager()) presets->SaveTreeStructure();
    if (saved || path.empty()) return;
    if (askedByUser)
        Dialogs::DisplayRWTTitledStopMessageBox(
            ZString("$$$/RWT/Frontend/SaveQueueFailed=The queue could not be saved to this file:^n@0", {path}));
}

void RWTFrontendMain::OnDelayedStartQueue() {
    TickIdleStart();
    TickDelayedStart();
}

void RWTFrontendMain::TickIdleStart() {
    bool const modal = qelui::ui::UI_NodeManager::Get()->HasModalWindow();
    if (mIdleCounterDisabled) {
        if (modal) return;
        if (GetIsBatchStopped()) mStartWhenIdle->StartIdleLoop();
        mIdleCounterDisabled = false;
        return;
    }
    UpdateDelayStartQueueText countdown{.seconds = 0, .show = false};
    if (mStartWhenIdle->IsEnabled()) {
        if (modal) {
            mStartWhenIdle->Reset();
            mIdleCounterDisabled = true;
        } else if (mStartWhenIdle->ShouldStartBatch()) {
            mStartWhenIdle->ResetTimer();
            RunCommand<StartQueue>();
        } else {
            countdown = {.seconds = double(std::uint32_t(mStartWhenIdle->RemainingTime())), .show = true};
        }
    }
    ZKL::StationUtils::BroadcastMessage(mStationID, countdown);
}

// Also behind a modal dialog. Nobody is there to answer, so nothing is saved or asked.
void RWTFrontendMain::TickDelayedStart() {
    if (mDelayedStartDelay == kNoDelayedStart) return;
    double const milliseconds = double(qelcore::utility::UpTime() - mDelayedStartBegin) / 1e6;
    if (milliseconds <= mDelayedStartDelay) return;
    mDelayedStartDelay = kNoDelayedStart;
    RunCommand<StartQueue>();
}

}  // namespace RWT::Frontend
