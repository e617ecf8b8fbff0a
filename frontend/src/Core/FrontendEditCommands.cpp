/*
 * Answers the Edit menu. The enabling handlers fill in EnablementParms and the edit handlers act;
 * both look up the focused text field, the focused tree or the next deed afresh, so nothing is
 * remembered between them. Cut, copy and paste reach only text fields, while select and deselect
 * try a text field first and then a tree. Undo and redo share RunUndoCommand, which may first ask
 * to stop the encoding.
 */
#include <algorithm>
#include <optional>

#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "frontend/src/Queue/QueueTree.h"
#include "frontend/src/Queue/SkipHold.h"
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

// A deed that is no CommandDeed, or null, yields false, because dynamic_cast then gives null.
// False alone therefore does not mean that the queue is in the way.
bool CanRunNow(Deed const* deed, bool undo) {
    auto const* const command = dynamic_cast<CommandDeed const*>(deed);
    return command && (undo ? command->IsCurrentlyUndoable() : command->IsCurrentlyRedoable());
}

// Whether the queue must stand still for this deed. A group asks for each of its deeds.
bool NeedsStoppedQueue(Deed const* deed, bool undo) {
    // One entry that cannot run now is enough: of three deeds answering yes, no, yes the group
    // needs a stop. An empty group needs none, since all_of holds for an empty range.
    if (auto const* const group = dynamic_cast<CommandMultiDeed const*>(deed))
        return !std::all_of(group->begin(), group->end(),
                            [&](auto const& entry) { return CanRunNow(entry.get(), undo); });
    return dynamic_cast<CommandDeed const*>(deed) && !CanRunNow(deed, undo);
}
}  // namespace

// Enabled even when the deed would need a stopped queue; RunUndoCommand asks about that once the
// command is chosen.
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

bool RWTFrontendMain::OnCommandEditUndo(int) {
    RunUndoCommand(true);
    return true;
}

bool RWTFrontendMain::OnCommandEditRedo(int) {
    RunUndoCommand(false);
    return true;
}

void RWTFrontendMain::RunUndoCommand(bool undo) {
    Ptr<ulk::undo::MultiUndoer> const undoer = GetUndoManager();
    if (!undoer) return;
    // Both live outside the lambda so that they last through the whole Undo or Redo call and end
    // when this method is left, by an exception too. Deselected ends first, then interrupted.
    std::optional<InterruptedQueue> interrupted;
    std::optional<NoRowsSelected> deselected;
    auto const prepare = [&](Deed const& step) {
        if (NeedsStoppedQueue(&step, undo)) {
            // Any answer but Yes refuses the step before either guard is set for it.
            if (Dialogs::DisplayRWTTitledMessageBox(ZString(ZStopUndoRedoMessage), Dialogs::kMessageBoxType_YesNo,
                                                    Dialogs::kIcon_Caution) != Dialogs::kAnswer_Yes)
                return false;
            // The encode that was in the way may have ended meanwhile, and another one begun.
            if (NeedsStoppedQueue(&step, undo)) interrupted.emplace();
        }
        if (mBatchTree) deselected.emplace(mBatchTree);
        return true;
    };
    undo ? undoer->Undo(prepare) : undoer->Redo(prepare);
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

// The first area with the focus decides and no later one is tried: with the focus in the watch
// folders and mWatchTree null, the result is null even if the queue has a tree.
qelui::controls::UI_MultiColumnTree* RWTFrontendMain::GetFocusedTree() {
    if (GetWatchFoldersHaveFocus()) return mWatchTree.get();
    if (GetQueueHasFocus()) return mBatchTree.get();
    return GetPresetsHaveFocus() ? GetPresetsUIManager()->GetPresetsUITree() : nullptr;
}

bool RWTFrontendMain::OnCommandEditSelectAll(int) {
    if (auto* const text = FocusedText()) {
        text->SelectAll();
        return true;
    }
    auto* const tree = GetFocusedTree();
    if (tree) tree->SelectAllRows();
    return tree;
}

bool RWTFrontendMain::OnCommandEditDeselectAll(int) {
    if (auto* const text = FocusedText()) {
        // Both ends get the same position, so 4 gives the empty range 4 to 4 and the text stays
        // unchanged.
        int const position = text->GetSelectionPosition();
        text->SetSelection(position, position);
        return true;
    }
    auto* const tree = GetFocusedTree();
    if (tree) tree->DeselectAllRows();
    return tree;
}

// Without the focus in a view of ours another one may answer.
bool RWTFrontendMain::OnCommandEnabledSelectAll(EnablementParms& parms) {
    auto const* const tree = GetFocusedTree();
    bool const inText = FocusedText() != nullptr;
    // The return value tells whether the command is ours, enabled whether it can run. A focused
    // queue without rows gives enabled false but returns true. For presets the rows are not
    // counted.
    parms.enabled = inText || GetPresetsHaveFocus() || (tree && tree->CountRows(false) > 0);
    return inText || tree;
}

bool RWTFrontendMain::OnCommandEnabledDeselectAll(EnablementParms& parms) {
    auto const* const tree = GetFocusedTree();
    bool const inText = FocusedText() != nullptr;
    // A focused queue with three rows and none selected is disabled yet returns true; presets are
    // enabled whatever is selected.
    parms.enabled = inText || GetPresetsHaveFocus() || (tree && !tree->GetSelectedRows().empty());
    return inText || tree;
}

}  // namespace RWT::Frontend
