#include <algorithm>

#include "frontend/src/Commands/QueueControlCommands.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/QueueTree.h"
#include "frontend/src/WatchFolders/WatchTree.h"
#include "platform/core/qelcore/Localizer.h"

namespace RWT::Frontend {
using qelcore::ZString;
using qelui::controls::OS_EditText;
using ulk::undo::Deed;

namespace {
constexpr char const* ZUndoMenuString = "$$$/RWT/Frontend/Undo=Undo";
constexpr char const* ZRedoMenuString = "$$$/RWT/Frontend/Redo=Redo";
constexpr char const* ZStopUndoRedoMessage =
    "$$$/RWT/Frontend/UndoRedoStopMessage=This will stop the current encoding. Would you like to continue?";

OS_EditText* FocusedText() { return UIUtils::GetKeyboardFocusEditTextControl(); }

Deed* NextDeed(bool undo) {
    auto* const undoer = GetUndoManager();
    if (!undoer) return nullptr;
    return undo ? undoer->CouldUndoDeed() : undoer->CouldRedoDeed();
}

bool CanRunNow(Deed const* deed, bool undo) {
    auto const* const command = dynamic_cast<CommandDeed const*>(deed);
    return command && (undo ? command->IsCurrentlyUndoable() : command->IsCurrentlyRedoable());
}

// Whether the queue must stand still for this deed. A group asks for each of its deeds.
bool NeedsStoppedQueue(Deed const* deed, bool undo) {
    if (auto const* const group = dynamic_cast<CommandMultiDeed const*>(deed))
        return !std::all_of(group->begin(), group->end(),
                            [&](auto const& entry) { return CanRunNow(entry.get(), undo); });
    return dynamic_cast<CommandDeed const*>(deed) && !CanRunNow(deed, undo);
}
}  // namespace

bool RWTFrontendMain::OnCommandEnabledUndo(EnablementParms& parms) {
    Deed const* const deed = NextDeed(true);
    parms.enabled = deed != nullptr;
    parms.menuText = deed ? deed->GetUndoDescription() : ZString(ZUndoMenuString);
    return true;
}

bool RWTFrontendMain::OnCommandEnabledRedo(EnablementParms& parms) {
    Deed const* const deed = NextDeed(false);
    parms.enabled = deed != nullptr;
    parms.menuText = deed ? deed->GetRedoDescription() : ZString(ZRedoMenuString);
    return true;
}

// Nothing is selected in place of rows that an undo takes away.
void RWTFrontendMain::UndoOrRedo(bool undo) {
    Ptr<BatchUI> const tree = mBatchTree;
    if (tree) {
        tree->DeselectAllRows();
        tree->SetSelectAfterRemove(false);
    }
    undo ? GetUndoManager()->Undo() : GetUndoManager()->Redo();
    if (tree) tree->SetSelectAfterRemove(true);
}

bool RWTFrontendMain::OnCommandEditUndo(int) {
    RunUndoCommand(true);
    return true;
}

bool RWTFrontendMain::OnCommandEditRedo(int) {
    RunUndoCommand(false);
    return true;
}

void RWTFrontendMain::RunUndoCommand(bool undo) {
    if (!GetUndoManager()) return;
    if (!NeedsStoppedQueue(NextDeed(undo), undo)) return UndoOrRedo(undo);
    if (Dialogs::DisplayRWTTitledMessageBox(ZString(ZStopUndoRedoMessage), Dialogs::kMessageBoxType_YesNo,
                                            Dialogs::kIcon_Caution) != Dialogs::kAnswer_Yes)
        return;
    bool const wasStopped = GetIsBatchStopped();
    RunCommand<StopQueue>();
    UndoOrRedo(undo);
    if (!wasStopped) RunCommand<StartQueue>();
}

bool RWTFrontendMain::OnCommandEditCut(int) {
    if (auto* const text = FocusedText()) {
        text->Cut();
        text->NotifyTextChanged();
    }
    return true;
}

bool RWTFrontendMain::OnCommandEditCopy(int) {
    if (auto* const text = FocusedText()) text->Copy();
    return true;
}

bool RWTFrontendMain::OnCommandEditPaste(int) {
    if (auto* const text = FocusedText()) {
        text->Paste();
        text->NotifyTextChanged();
    }
    return true;
}

bool RWTFrontendMain::OnCommandEnabledCut(EnablementParms& parms) {
    auto const* const text = FocusedText();
    parms.enabled = text && text->CanCut();
    return true;
}

bool RWTFrontendMain::OnCommandEnabledCopy(EnablementParms& parms) {
    auto const* const text = FocusedText();
    parms.enabled = text && text->CanCopy();
    return true;
}

bool RWTFrontendMain::OnCommandEnabledPaste(EnablementParms& parms) {
    auto const* const text = FocusedText();
    parms.enabled = text && text->CanPaste();
    return true;
}

bool RWTFrontendMain::OnCommandEditSelectAll(int) {
    if (auto* const text = FocusedText()) {
        text->SelectAll();
        return true;
    }
    if (GetWatchFoldersHaveFocus()) {
        mWatchTree->SelectAllRows();
        return true;
    }
    if (!GetQueueHasFocus()) return false;
    mBatchTree->SelectAllRows();
    return true;
}

bool RWTFrontendMain::OnCommandEditDeselectAll(int) {
    if (auto* const text = FocusedText()) {
        int const position = text->GetSelectionPosition();
        text->SetSelection(position, position);
        return true;
    }
    if (GetWatchFoldersHaveFocus()) {
        mWatchTree->DeselectAllRows();
        return true;
    }
    if (!GetQueueHasFocus()) return false;
    mBatchTree->DeselectAllRows();
    return true;
}

// Without the focus in a view of ours another one may answer.
bool RWTFrontendMain::OnCommandEnabledSelectAll(EnablementParms& parms) {
    bool const inText = FocusedText() != nullptr, inQueue = GetQueueHasFocus(), inWatch = GetWatchFoldersHaveFocus();
    parms.enabled =
        inText || (inQueue && GetQueueRowsCount(false) > 0) || (inWatch && GetWatchFolderRowsCount(false) > 0);
    return inText || inQueue || inWatch;
}

bool RWTFrontendMain::OnCommandEnabledDeselectAll(EnablementParms& parms) {
    bool const inText = FocusedText() != nullptr, inQueue = GetQueueHasFocus(), inWatch = GetWatchFoldersHaveFocus();
    parms.enabled = inText || (inQueue && GetQueueRowsCount(false) > 0 && GetQueueSelectionCount(true) > 0) ||
                    (inWatch && GetWatchFolderSelectionCount(false) > 0);
    return inText || inQueue || inWatch;
}

}  // namespace RWT::Frontend
