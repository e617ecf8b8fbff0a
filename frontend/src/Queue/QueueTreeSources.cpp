/*
 * Opens two dialogs for the selection, one to interpret footage and one for source settings. Each
 * helper first gathers what the dialog applies to and returns if there is nothing, then holds the
 * editable waiting outputs. The hold and the focus lock are locals, so they last until the helper
 * returns.
 */
#include "frontend/src/Import/InterpretFootageDialog.h"
#include "frontend/src/Queue/ProjectLoadingDialog.h"
#include "frontend/src/Queue/QueueTree.h"
#include "frontend/src/Queue/SkipHold.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/toolkit/qelui/utility/Desktop.h"

// Dialogs about the selected sources. What they change is no command: there is no way back.
namespace RWT::Frontend {
using namespace RWTBatch;

void BatchUI::LaunchInterpretFootageDlgHelper() {
    std::vector<IBatchItemGroupRef> groups;
    GetSelectedGroupsHavingWaitingStatusItemAndVideo(groups);
    if (groups.empty()) return;
    std::vector<ItemIDInfo> waiting;
    GetSelectedEditableWaitingItems(waiting);
    ChangeStatusToSkipFromWaiting const hold(waiting);
    qelui::utility::KeyFocusLock const focus;
    DoInterpretFootageDialog(UI_GetRootNode(), groups);
}

void BatchUI::LaunchSourceSettingsDlgHelper() {
    std::vector<ItemIDInfo> waiting;
    GetSelectedItemsHavingWaitingStatus(waiting);
    if (waiting.empty()) return;
    // The list is in queue order, so with several sources selected the one with the first waiting
    // output gets the dialog.
    IBatchItemGroupRef const source = GetBatchInstance()->GetItemGroup(waiting.front().groupGUID);
    qelcore::config::Require(source, "outBatchGrp!=NULL");
    auto const media = std::make_shared<SourceMedia>();
    if (!ReadSourceMedia(*this, source, media) || !media->info->hasSourceSettings) return;

    // The getter appends, so the list is emptied before it is filled with the editable outputs
    // only.
    waiting.clear();
    GetSelectedEditableWaitingItems(waiting);
    ChangeStatusToSkipFromWaiting const hold(waiting);
    qelui::utility::KeyFocusLock const focus;
    // A negative result leaves the source with its old settings.
    if (source->GetMediaCreator()->ShowSourceSettingsDialog(media->settings, media->sequence) >= 0)
        source->SetSourceSettings(media->settings);
}

}  // namespace RWT::Frontend
