/*
 * Opens the encode settings for a selected output and lets several waiting outputs share one new
 * folder. EditEncodeSettings offers the selected rows one by one to LaunchEncodeSettingsDialog
 * until one accepts. HandleOutputPathStatusChange gathers the outputs that can change, asks once,
 * and changes them all with a single command.
 */
#include <algorithm>

#include "frontend/src/Commands/OutputFolderChangedCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/QueueRow.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/services/RWTUI/Dialogs.h"
#include "platform/toolkit/qelui/dialogs/FileDialogs.h"
#include "platform/toolkit/qelui/utility/Desktop.h"

// Dialogs about all that is selected.
namespace RWT::Frontend {
using namespace RWTBatch;

void BatchUI::EditEncodeSettings() {
    // A row of another kind becomes null and is refused. With a step, a finished output and a
    // waiting editable one selected, the dialog opens for the third.
    for (Row const& row : GetSelectedRows())
        if (LaunchEncodeSettingsDialog(dynamic_cast<BatchUIItemFolderGroup*>(row.get()))) return;
}

bool BatchUI::LaunchEncodeSettingsDialog(GroupRow const& row) {
    if (!row || row->GetStatus() != kStatus_Ready || !row->IsItemEditable()) return false;
    row->LaunchEncodeSettingsDlgHelper();
    return true;
}

bool BatchUI::HandleOutputPathStatusChange(IBatchItemRef const& item) {
    std::vector<IBatchItemRef> ready;
    GetOnlySelectedBatchItems(ready);
    std::erase_if(ready, [](IBatchItemRef const& output) {
        return output->GetStatus() != kStatus_Ready || output->IsExcludedFromFolderChange();
    });
    // With three selected, one of them done and one excluded, a single output is left, so the
    // caller handles the click for that output alone.
    if (ready.size() < 2 || std::ranges::find(ready, item) == ready.end()) return false;

    std::vector<ItemIDInfo> entries;
    for (IBatchItemRef const& output : ready) entries.push_back({output->GetItemGroup()->GetGuid(), output->GetGuid()});

    // Lives until the function returns, so it covers the dialog as well as the warning.
    qelui::utility::KeyFocusLock const focus;
    UI_Node* const owner = UIUtils::GetTopLevelModalOrMainWindow();
    qelui::dialogs::OS_FolderChooserDialog chooser(owner);
    chooser.SetTitle(qelcore::ZString("$$$/RWT/Frontend/SelectOutputFolder=Select an output folder"));
    // The clicked output's folder is the starting value; a folder stored in the preferences takes
    // its place.
    UTF16String start = ZKL::PathUtils::GetFullDirectoryPart(item->GetOutputPath());
    foundation::CPreferences::GetInstance()->Get(foundation::sKeyOuputFolderSaveLocation, start);
    chooser.SetStartFolder(start);
    chooser.RunModal();
    UTF16String const folder = chooser.GetFolder().FullPath();
    // No folder was chosen. The click still counts as handled, or the caller would go on to ask
    // about the one output.
    if (folder.empty()) return true;

    foundation::CPreferences::GetInstance()->Set(foundation::sKeyOuputFolderSaveLocation, folder);
    // This only warns: the command below runs whatever the outcome. The path tried is the new
    // folder with the clicked output's file name.
    RWTUI::Dialogs::WarnIfNotWritableFilePath(
        owner, ZKL::PathUtils::AddTrailingSlash(folder) + ZKL::PathUtils::GetFullFilePart(item->GetOutputPath()));
    UIUtils::ExecuteAndPostCmd(new OutputFolderChangedCmd(entries, folder), ZDeed_ChangeOutputFile);
    return true;
}

}  // namespace RWT::Frontend
