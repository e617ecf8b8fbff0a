/*
 * Looks after the list of watch folders from loading to saving, and answers questions about what
 * is selected in its view. LoadWatchFolders creates the manager that the other methods work on, so
 * it has to run before InitializeWatchFolders, which relies on there being one.
 * InitializeWatchFolders asks about folders that have vanished and then starts those that remain.
 * Removal at the user's request goes through commands posted for undo, while the removals at
 * start-up change the manager directly.
 */
#include <algorithm>

#include "frontend/src/Commands/AddWatchFolderCmd.h"
#include "frontend/src/Commands/RemoveWatchFolderCmd.h"
#include "frontend/src/Commands/RemoveWatchFolderOutputCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/FrontendStatics.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Core/StartBatchWhenIdle.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/WatchFolders/WatchTree.h"
#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Mounts.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/qelui/dialogs/FileDialogs.h"
#include "platform/workspace/qelworkspace/TabPanel.h"
#include "platform/workspace/qelworkspace/Workspace.h"
#include "platform/workspace/ulk/App.h"

namespace RWT::Frontend {
using foundation::CPreferences;
using qelcore::ZString;
using qelcore::utility::UTF16to8;
using RWTWatchFolder::IWatchFolder;
using RWTWatchFolder::WatchFolderOutput;

namespace {
constexpr char const* ZWatchFolderAddDialogTitle =
    "$$$/RWT/Frontend/WatchFolderAddDialogTitle=Choose a Folder to Watch";
constexpr char const* ZWatchFolderDoesNotExistMsg =
    "$$$/RWT/Frontend/WatchFolderDoesNotExistMsg=Watch Folder '@0' does not exist at this location:^n^n@1 ^n^nDo you "
    "want to remove it from the Watch Folder list? ";
constexpr char const* ZWatchFolderOutputFolderDoesNotExistMsg =
    "$$$/RWT/Frontend/WatchFolderOutputFolderDoesNotExistMsg=Watch Folder '@0' specifies an output folder that does "
    "not exist:^n^n@1 ^n^nDo you want to remove '@2' from the Watch Folder list? ";
constexpr char const* ZRemoveWatchFolderMessage =
    "$$$/RWT/Frontend/RemoveWatchFolderMessage=Are you sure you want to remove the selected watch folders?^n^nNOTE: "
    "Removing watch folders from the list will not remove the folders from your computer.";
constexpr char const* ZRemoveWatchFolderOutputMessage =
    "$$$/RWT/Frontend/RemoveWatchFolderOutputMessage=Are you sure you want to remove the selected watch folder "
    "outputs?";

UTF16String GetSaveLocation() { return CPreferences::GetOr(foundation::sKeyWatchFolderSaveLocation); }

// A drive that does not answer, or is not mounted, may be there again soon.
bool IsGone(UTF16String const& folder) {
    // The first argument is the answer when the disk gives none, so a silent drive counts as not
    // gone. The lambda owns its copy of the folder and needs nothing from this call's stack.
    return qelcore::threads::AskDiskOr(
        false, folder, [dir = Dir(folder)] { return !dir.Exists() && !qelcore::filesupport::LacksItsDrive(dir); });
}

// False: the user takes the folder off the list, or it is left without outputs.
bool IsToStay(IWatchFolder& folder) {
    // The questions below pass false for `unasked`: when the user has switched off questions about
    // removals, a missing folder or output stays, since nobody agreed to lose it.
    UTF16String const path = folder.GetPath(), name = ZKL::PathUtils::GetFullFilePart(path);
    // It keeps its settings, until the disk is there again.
    if (IsGone(path))
        return !Dialogs::AskBeforeRemoval(ZString(ZWatchFolderDoesNotExistMsg, {name, path}), Dialogs::kIcon_Note,
                                          false);

    WatchFolderOutput output;
    for (std::uint32_t index = 0; folder.GetOutput(index, output);) {
        UTF16String const target = output.folder;  // empty: the usual one, made when it is missing
        // The tests stop at the first that fails: the user is asked only about a named folder that
        // is gone, and RemoveOutput runs only after a Yes.
        bool const removed =
            !target.empty() && IsGone(target) &&
            Dialogs::AskBeforeRemoval(ZString(ZWatchFolderOutputFolderDoesNotExistMsg, {name, target, target}),
                                      Dialogs::kIcon_Note, false) &&
            ZKL::ResultSucceeded(folder.RemoveOutput(output.id));
        // After a removal the next output moves up to the same index: of outputs 0, 1 and 2,
        // taking out 1 puts the former 2 at 1. A refused or failed removal must advance, or the
        // same output would come up forever.
        if (!removed) ++index;
    }
    return !folder.IsEmpty();
}
}  // namespace

void RWTFrontendMain::LoadWatchFolders() {
    auto const manager = GetStatics().watchFolderManager = RWTWatchFolder::CreateWatchFolderManager();
    manager->AddListener(mStartWhenIdle.get());
    if (!ZKL::ResultSucceeded(manager->Load(GetSaveLocation())))
        qelcore::debug::ReportError("The watch folders could not be read: " + UTF16to8(GetSaveLocation()));
}

void RWTFrontendMain::SaveWatchFolders() {
    auto const manager = GetWatchFolderManagerRef();
    if (manager && !ZKL::ResultSucceeded(manager->Save(GetSaveLocation())))
        qelcore::debug::ReportError("The watch folders could not be saved: " + UTF16to8(GetSaveLocation()));
}

void RWTFrontendMain::InitializeWatchFolders() {
    auto const manager = GetWatchFolderManagerRef();
    // Backwards, so that a removal shifts only folders already looked at: of three, taking out 1
    // leaves 0 where it was. The counter stops at 1 and not below 0, which an unsigned number
    // cannot reach.
    for (std::uint32_t index = manager->GetCount(); index > 0; --index)
        if (!IsToStay(*manager->GetFolder(index - 1)) && !ZKL::ResultSucceeded(manager->RemoveFolder(index - 1)))
            qelcore::debug::ReportError("A watch folder could not be taken off the list.");
    // Not earlier: an open question lets everything else go on.
    for (std::uint32_t index = 0; index < manager->GetCount(); ++index) manager->GetFolder(index)->StartUp();
}

void RWTFrontendMain::DoAddWatchFolder() {
    qelui::dialogs::OS_FolderChooserDialog chooser(UIUtils::GetTopLevelModalOrMainWindow());
    UTF16String start = Dir::UserDocsDir().FullPath();
    CPreferences::GetInstance()->Get(foundation::sDefaultWatchFolderPath, start);
    chooser.SetStartFolder(start);
    chooser.SetTitle(ZString(ZWatchFolderAddDialogTitle));
    chooser.RunModal();
    // An empty path means that no folder was chosen. A folder on a drive that does not answer is
    // accepted, as IsGone is false for it.
    if (Dir const chosen = chooser.GetFolder(); !chosen.FullPath().empty() && !IsGone(chosen.FullPath()))
        AddWatchFolders({chosen});
}

void RWTFrontendMain::DoRemoveWatchFolder() {
    if (!mWatchTree) return;
    std::vector<Guid> folders;
    std::vector<WatchFolderOutputID> outputs;
    mWatchTree->GetSelectedWatchFolders(folders);
    mWatchTree->GetOnlySelectedWatchFolderOutputs(outputs);
    if (folders.empty() && outputs.empty()) return;
    char const* const question = outputs.empty() ? ZRemoveWatchFolderMessage : ZRemoveWatchFolderOutputMessage;
    // Unlike at start-up, a user who wants no questions gets the removal at once, since `unasked`
    // is true by default.
    if (!Dialogs::AskBeforeRemoval(ZString(question), Dialogs::kIcon_Caution)) return;

    auto const manager = GetWatchFolderManagerRef();
    bool const oneOutput = outputs.size() == 1 && folders.empty();
    auto const itsFolder = oneOutput ? manager->GetFolder(outputs.front().folder) : Ref<IWatchFolder>();
    // An output that is its folder's last takes the folder with it, which makes two items: one of
    // three outputs gets the singular name, a sole output the plural. The count is read here
    // because the command below changes it.
    bool const oneItem = oneOutput && (!itsFolder || itsFolder->GetOutputCount() != 1);
    char const* const name = oneItem ? ZDeed_RemoveWatchFolderItem : ZDeed_RemoveWatchFolderItems;

    // The group lives to the end of the function, so both commands fall within it. The outputs go
    // first, because the loop after them looks for folders left empty.
    UIUtils::UndoGroup const together(name);
    if (!outputs.empty())
        UIUtils::ExecuteAndPostCmd(new RemoveWatchFolderOutputCmd(outputs),
                                   oneOutput ? ZDeed_RemoveWatchFolderItem : ZDeed_RemoveWatchFolderItems);
    // A folder without outputs does nothing any more.
    for (std::uint32_t index = 0; index < manager->GetCount(); ++index)
        if (auto const folder = manager->GetFolder(index); folder->IsEmpty()) folders.push_back(folder->GetGuid());
    // A folder can be both selected and empty, and unique drops only equal neighbours, hence the
    // sort: B, A, B becomes A, B, B and then A, B.
    std::ranges::sort(folders);
    folders.erase(std::ranges::unique(folders).begin(), folders.end());
    if (!folders.empty()) UIUtils::ExecuteAndPostCmd(new RemoveWatchFolderCmd(folders), name);
}

// ---- answers about the view; without one nothing is listed or selected

int RWTFrontendMain::GetWatchFolderRowsCount(bool opened) const {
    return mWatchTree ? int(mWatchTree->CountRows(opened)) : 0;
}

int RWTFrontendMain::GetWatchFolderSelectionCount(bool outputs) {
    if (!mWatchTree) return 0;
    std::vector<Guid> folders;
    std::vector<WatchFolderOutputID> selected;
    mWatchTree->GetSelectedWatchFolders(folders);
    mWatchTree->GetSelectedWatchFolderOutputs(selected);
    return int(outputs ? selected.size() : folders.size());
}

int RWTFrontendMain::GetWatchFolderOutputsSelectionCount() {
    std::vector<WatchFolderOutputID> outputs;
    if (mWatchTree) mWatchTree->GetOnlySelectedWatchFolderOutputs(outputs);
    return int(outputs.size());
}

bool RWTFrontendMain::GetSelectedOutputsBelongToSameWatchFolder() { return GetWatchFolderOutputsSelectionCount() == 1; }

bool RWTFrontendMain::GetLastFocusTabPanelWasWatchFolder() {
    auto const* const panel = ulk::app::App::GetApp()->GetWorkspace()->GetLastTouchedTabPanel();
    return mWatchTree && panel && panel->GetTabType() == sPanelTabType_WatchFolders;
}

bool RWTFrontendMain::GetWatchFoldersHaveFocus() {
    // The focus counts whether the tree itself or its tab panel holds it.
    return mWatchTree && (mWatchTree->UI_HasKeyboardFocus() || GetWatchFolderTabPanelHasFocus());
}

}  // namespace RWT::Frontend
