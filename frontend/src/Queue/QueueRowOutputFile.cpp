/*
 * Handles clicks on an output's file link and gives the output a new path. The tree may deal with
 * the click first; otherwise the file is revealed or the save dialog opens, depending on ingest
 * and status. A path that differs goes through UpdateOutputFileName as a command, while the old
 * path, chosen again, just sets the flag for replacing.
 */
#include "frontend/src/Commands/OutputNameChangedCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/QueueRow.h"
#include "frontend/src/Queue/SkipHold.h"
#include "platform/core/ZKL/PathUtils.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/services/RWTUI/Dialogs.h"
#include "platform/toolkit/qelui/utility/Desktop.h"

// The link to an output's file: it leads to a finished one, and asks where an output that waits shall go.
namespace RWT::Frontend {
using namespace ZKL;

void BatchUIItemFolderGroup::OnOutputFileLinkStatusChange(qelui::controls::UI_ControlChangedMessage* message) {
    if (mBatchUI->HandleOutputPathStatusChange(mBatchItem)) return;
    // Tested before the status, so an output with ingest controls never reaches the save dialog
    // from here, even while it waits.
    if (ShowIngestControls())
        qelui::utility::FileUtils::RevealAndSelectFile(GetOutputFileName());
    else if (RWTBatch::IsDone(mStatus))
        BatchUI::RevealBatchOutput(mBatchItem, false);
    else
        LaunchSaveAsDlg(message);
}

void BatchUIItemFolderGroup::LaunchSaveAsDlg(qelui::controls::UI_ControlChangedMessage*) {
    Ptr<BatchUIItemFolderGroup> const keep = this;  // the source may leave the queue meanwhile
    qelui::utility::KeyFocusLock const focus;
    ChangeStatusToSkipFromWaiting const hold({GetItemIDInfo()});
    if (!hold.AllSkipped()) return;

    UTF16String const current = mBatchItem->GetOutputPath();
    UI_Node* const owner = UIUtils::GetTopLevelModalOrMainWindow();
    UTF16String chosen;
    bool replaceExisting = false;
    RWTUI::Dialogs::DisplaySaveAsDialog(owner, chosen, PathUtils::GetFullDirectoryPart(current),
                                        PathUtils::GetFullFilePart(current), PathUtils::GetExtensionPart(current),
                                        replaceExisting);
    // Without a chosen path, both the old path and its replace flag stay as they were.
    if (chosen.empty()) return;
    RWTUI::Dialogs::WarnIfNotWritableFilePath(owner, chosen);
    // The same path needs no command, so nothing is posted for undo; the answer about replacing is
    // still stored.
    if (chosen == current)
        mBatchItem->SetReplaceExisting(replaceExisting);
    else
        UpdateOutputFileName(chosen, replaceExisting);
}

void BatchUIItemFolderGroup::UpdateOutputFileName(UTF16String const& path, bool replaceExisting) {
    // The base path is derived with the name of the preset the row has at this moment.
    // ApplyExportSettings therefore has to run its preset change before it calls this.
    UTF16String const base =
        foundation::AppUtils::AppendPresetNameUtils::GetBaseOutputFilePath(path, GetPreset()->GetName());
    UIUtils::ExecuteAndPostCmd(new OutputNameChangedCmd(GetItemIDInfo(), {path, base, replaceExisting}),
                               ZDeed_ChangeOutputFile);
}

}  // namespace RWT::Frontend
