#include <algorithm>
#include <optional>
#include <ranges>

#include "frontend/src/Commands/Duplicate.h"
#include "frontend/src/Commands/Remove.h"
#include "frontend/src/Commands/ResetStatus.h"
#include "frontend/src/Commands/SkipSelection.h"
#include "frontend/src/Commands/StitchClipChangeCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/QueueQueries.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/Batch.h"

// What the Edit menu does with the selection of the queue. The commands take what they can of it.
namespace RWT::Frontend {
using namespace RWTBatch;
using qelcore::ZString;

namespace {
constexpr char const* ZRemoveMessage =
    "$$$/RWT/Frontend/RemoveMessage=Are you sure you want to remove the selected items and their settings from the "
    "queue?^n^nNOTE: Removing items from the queue will not remove files from your computer.";
constexpr char const* ZRemoveMessageNoteUndoable =
    "$$$/RWT/Frontend/RemoveMessageNoteUndoable=^n^nNOTE: Removing items added by Zorvane Harkwell is not undo-able. "
    "To re-add them, please use Zorvane Harkwell again.";

// Only that application can add them again.
bool IsFromAudioApplication(IBatchItemGroupRef const& group) {
    return group && group->GetClientAppType() == kClient_Audio;
}
}  // namespace

void RWTFrontendMain::DoDuplicate(bool queueOnly) {
    if (!queueOnly && GetPresetsHaveFocus()) return DoDuplicatePresets();
    if (!mBatchTree || (!queueOnly && !GetQueueHasFocus()) || !mBatchTree->AbleToDuplicateSelection()) return;
    auto const isRefused = [this](IBatchItemRef const& output) {
        return !output || !mBatchTree->AbleToDuplicateSelectedItem(output, IsOfWatchFolder(*output));
    };
    Duplicate::Groups sources;
    std::vector<ItemIDInfo> outputs;
    mBatchTree->GetOnlySelectedBatchGroups(sources);
    if (sources.empty()) mBatchTree->GetOnlySelectedBatchItems(outputs);
    // One whose file has gone would end the command half way.
    std::erase_if(sources, [&](IBatchItemGroupRef const& source) {
        return IsFromAudioApplication(source) || isRefused(source->GetItemAt(0));
    });
    std::erase_if(outputs, [&](ItemIDInfo const& entry) { return isRefused(Command::FindOutput(entry)); });
    if (sources.empty() && outputs.empty()) return;

    BatchUI::ScDeferLayoutForOpenAndCloseRow const together(*mBatchTree);
    mBatchTree->DeselectAllRows();
    UIUtils::ExecuteAndPostCmd(sources.empty() ? new Duplicate(outputs) : new Duplicate(sources),
                               sources.size() + outputs.size() == 1 ? ZDeed_DuplicateQItem : ZDeed_DuplicateQItems);
}

void RWTFrontendMain::DoRemove(bool queueOnly) {
    if (queueOnly || GetQueueHasFocus()) {
        if (!mBatchTree) return;
        std::vector<ItemIDInfo> entries;
        if (mBatchTree->AbleToRemoveSelection())
            GetSelectedBatchItems(entries);
        else
            DoRemoveSelectedStitchSources(entries);
        DoRemove(entries);
    } else if (GetWatchFoldersHaveFocus()) {
        DoRemoveWatchFolder();
    } else if (GetPresetsHaveFocus()) {
        DoRemovePresets();
    }
}

void RWTFrontendMain::DoRemoveSelectedStitchSources(std::vector<ItemIDInfo>& entries) {
    IBatchItemGroupRef group;
    std::vector<std::size_t> positions;
    mBatchTree->GetRemovableStitchSources(group, positions);
    if (!group) return;
    IngestGlue::StitchClip clip = group->GetStitchClip();
    for (std::size_t const position : positions | std::views::reverse) clip.RemoveFile(position);
    if (clip.GetNumFiles() == 0) {
        for (unsigned index = 0; IBatchItemRef const output = group->GetItemAt(index); ++index)
            entries.push_back({group->GetGuid(), output->GetGuid()});
        return;
    }
    if (auto* const usage = qelcore::config::UsageLogger::Get())
        usage->LogEvent("StitchClip", "RemoveSourceFiles", "SourceFilesRemoved")
            .Add("NumFilesRemoved", std::int64_t(positions.size()));
    UIUtils::ExecuteAndPostCmd(new StitchClipChangeCmd(group->GetGuid(), clip), ZDeed_RemoveFromStitchClip);
}

void RWTFrontendMain::DoRemove(std::vector<ItemIDInfo> const& entries) {
    std::vector<ItemIDInfo> undoable, others;
    for (ItemIDInfo const& entry : entries)
        (IsFromAudioApplication(GetBatchInstance()->GetItemGroup(entry.groupGUID)) ? others : undoable)
            .push_back(entry);
    UTF16String question = ZString(ZRemoveMessage);
    if (!others.empty()) question += ZString(ZRemoveMessageNoteUndoable);
    if (!mBatchTree || entries.empty() || !Dialogs::AskBeforeRemoval(question, Dialogs::kIcon_Caution)) return;

    // While the question stood there, some may have gone, and some begun to encode: nobody agreed to stop those.
    auto const hasChanged = [](ItemIDInfo const& entry) {
        IBatchItemRef const output = Command::FindOutput(entry);
        return !output || !output->IsEditable();
    };
    std::erase_if(undoable, hasChanged);
    std::erase_if(others, hasChanged);
    BatchUI::ScDeferLayoutForOpenAndCloseRow const together(*mBatchTree);
    if (!others.empty()) std::ignore = Ptr<Command>(new Remove(others))->Execute();  // always 0
    if (!undoable.empty())
        UIUtils::ExecuteAndPostCmd(new Remove(undoable), undoable.size() == 1 ? ZDeed_RemoveQItem : ZDeed_RemoveQItems);
}

void RWTFrontendMain::DoResetStatus() {
    std::vector<ItemIDInfo> entries;
    GetSelectedBatchItems(entries);
    std::erase_if(entries, [this](ItemIDInfo const& entry) {
        IBatchItemRef const output = Command::FindOutput(entry);
        return !output || !mBatchTree->AbleToResetSelectedItem(output, IsOfWatchFolder(*output));
    });
    if (!entries.empty())
        UIUtils::ExecuteAndPostCmd(new ResetStatus(entries), entries.size() == 1 ? ZDeed_ResetItem : ZDeed_ResetItems);
}

void RWTFrontendMain::DoPerformUndo() {
    std::optional<NoRowsSelected> deselected;
    if (mBatchTree) deselected.emplace(mBatchTree);
    if (auto* const undoer = GetUndoManager()) undoer->Undo();
}

void RWTFrontendMain::DoPerformRedo() {
    std::optional<NoRowsSelected> deselected;
    if (mBatchTree) deselected.emplace(mBatchTree);
    if (auto* const undoer = GetUndoManager()) undoer->Redo();
}

void RWTFrontendMain::DoSkipSelection() {
    std::vector<ItemIDInfo> entries;
    GetSelectedBatchItemsHavingWaitingStatus(entries);
    std::erase_if(entries, [this](ItemIDInfo const& entry) {
        IBatchItemRef const output = Command::FindOutput(entry);
        return !output || !mBatchTree->AbleToSkipSelectedItem(output);
    });
    if (!entries.empty())
        UIUtils::ExecuteAndPostCmd(new SkipSelection(entries), entries.size() == 1 ? ZDeed_SkipItem : ZDeed_SkipItems);
}

}  // namespace RWT::Frontend
