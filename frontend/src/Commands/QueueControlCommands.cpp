/*
 * Passes queue commands on to the batch and its encoder, and opens the logs and the help. Apart
 * from saving, the commands return success whatever happens, so trouble with a log or the help
 * reaches the user through a message box and not through the result.
 */
#include "frontend/src/Commands/QueueControlCommands.h"

#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/UIUtils.h"
#include "platform/core/ZKL/Language.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchEncoder.h"
#include "platform/encoding/foundation/LogFile.h"
#include "platform/services/zhclient/HelpClient.h"

namespace RWT::Frontend {
using RWTBatch::GetEncoder;

namespace {
// A log that does not exist yet is passed over in silence. The callback holds its own copy of the
// path, so it does not depend on the caller's string.
void OpenLog(UTF16String const& path) {
    if (!File(path).Exists()) return;
    qelcore::utility::OpenFileInDefaultApplication(path, [path] {
        Dialogs::DisplayRWTTitledCautionMessageBox(
            qelcore::ZString("$$$/RWT/Frontend/NoProgramForLog=This computer has no program that opens text files. "
                             "Install a text editor, or read the file elsewhere:^n@0",
                             {path}));
    });
}

void ShowHelpError(char const* key) {
    Dialogs::DisplayStopMessageBox(qelcore::ZString("$$$/RWT/Frontend/RWTHelpErrorTitle=Help Error"),
                                   qelcore::ZString(key));
}
}  // namespace

int SaveQueue::GetCommandId() { return UIUtils::GetCommandID("File.SaveQueue"); }
int StartQueue::GetCommandId() { return UIUtils::GetCommandID("File.StartQueue"); }
int StopQueue::GetCommandId() { return UIUtils::GetCommandID("File.StopQueue"); }
int StopCurrentFile::GetCommandId() { return UIUtils::GetCommandID("File.StopCurrentItem"); }
int ShowLog::GetCommandId() { return UIUtils::GetCommandID("File.ShowLog"); }
int ShowErrors::GetCommandId() { return UIUtils::GetCommandID("File.ShowErrors"); }
int HelpUsingRWTCmd::GetCommandId() { return UIUtils::GetCommandID("Help.RWTHelp"); }

// The one result here that can be a failure; RunCommand turns it into false.
Result SaveQueue::Execute() { return RWTBatch::GetBatchInstance()->Save(mPath); }

Result StartQueue::Execute() {
    GetEncoder()->Start();
    return ZKL::kResult_OK;
}

Result PauseQueue::Execute() {
    GetEncoder()->Pause();
    return ZKL::kResult_OK;
}

Result StopQueue::Execute() {
    // Named, so that it lasts until the function returns; an unnamed temporary would be gone
    // before the encoder is asked to stop.
    UIUtils::BusyCursor const busy;
    GetEncoder()->Stop(true);
    return ZKL::kResult_OK;
}

Result StopCurrentFile::Execute() {
    UIUtils::BusyCursor const busy;
    GetEncoder()->StopCurrentItem();
    return ZKL::kResult_OK;
}

Result ShowLog::Execute() {
    OpenLog(foundation::LogFile::GetInstance().GetLogFilePath());
    return ZKL::kResult_OK;
}

Result ShowErrors::Execute() {
    OpenLog(foundation::LogFile::GetInstance().GetErrorLogFilePath());
    return ZKL::kResult_OK;
}

Result HelpUsingRWTCmd::Execute() {
    // Shared by both ways a launch can fail: a nonzero return below, and the callback handed to
    // the help client.
    auto const tellOfFailure = [] {
        ShowHelpError("$$$/RWT/Frontend/RWTHelpLaunchErrorMessage=Zorvane Help client failed to launch.");
    };
    // Nonzero means failure. The page is asked for only after the client has been initialized, so
    // a failed start shows one message and not two.
    if (InitializeZorvaneHelpClient("ReelwrightApp_11.0", ZKL::GetLanguageString()) != 0)
        ShowHelpError("$$$/RWT/Frontend/RWTHelpInitErrorMessage=Zorvane Help initialization failed.");
    else if (DisplayZorvaneHelpClientPage("ZH_HOME", tellOfFailure) != 0)
        tellOfFailure();
    return ZKL::kResult_OK;
}

}  // namespace RWT::Frontend
