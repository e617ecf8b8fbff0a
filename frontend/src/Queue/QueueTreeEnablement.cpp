/*
 * Answers whether a command can be offered for what is selected in the queue. The selection
 * questions collect sources or outputs from the tree, then put the matching question about one
 * output to them and combine the answers. Remove needs a yes from every selected output, while
 * skip, reset, edit and duplicate need just one. Nothing is changed here, so the answers hold for
 * the moment of asking and a command may find another state later.
 */
#include <algorithm>

#include "frontend/src/Core/QueueQueries.h"
#include "frontend/src/Import/FootageAnalysis.h"
#include "frontend/src/Queue/QueueRow.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/media/ML/ImportableFileTypes.h"

// What menus and buttons may offer for the selection. The engine is asked, not the rows.
namespace RWT::Frontend {
using namespace RWTBatch;
using qelcore::config::Require;

namespace {
// None of its steps after the encode runs now.
bool CanModify(IBatchItemRef const& output) {
    return GetBatchInstance()->GetPostProcessManager()->CanModifyItem(output);
}

// What has left the queue is passed over.
std::vector<IBatchItemRef> FindOutputs(std::vector<ItemIDInfo> const& entries) {
    std::vector<IBatchItemRef> outputs;
    for (ItemIDInfo const& entry : entries)
        if (IBatchItemRef const output = Command::FindOutput(entry)) outputs.push_back(output);
    return outputs;
}

// The tree gives IDs here, which still have to be looked up, so the result can be shorter than the
// selection or empty.
std::vector<IBatchItemRef> SelectedOutputs(BatchUI& tree) {
    std::vector<ItemIDInfo> entries;
    tree.GetSelectedBatchItems(entries, kStatus_NoText, false, false);
    return FindOutputs(entries);
}

std::vector<IBatchItemGroupRef> SelectedSources(BatchUI& tree) {
    std::vector<IBatchItemGroupRef> groups;
    tree.GetOnlySelectedBatchGroups(groups);
    return groups;
}

std::vector<IBatchItemRef> OnlySelectedOutputs(BatchUI& tree) {
    std::vector<IBatchItemRef> items;
    tree.GetOnlySelectedBatchItems(items);
    return items;
}
}  // namespace

// none_of is true for an empty list, hence the separate test for a selection without sources. One
// unknown source among several is enough for a no; a source without a row does not count as
// unknown.
bool BatchUI::AbleToAddOutputToSelection() {
    std::vector<IBatchItemGroupRef> groups;
    GetBatchGroupsFromSelection(groups);
    return !groups.empty() && std::ranges::none_of(groups, [this](IBatchItemGroupRef const& group) {
        Ptr<BatchUIItem> const source = InternalGetBatchRow(group);
        return source && source->GetIsUnknownSource();
    });
}

// The size is tested first because front() needs an element. Two selected sources give false, even
// if both could be revealed.
bool BatchUI::AbleToRevealSource() {
    auto const groups = SelectedSources(*this);
    return groups.size() == 1 && groups.front()->GetClientAppType() != kClient_WatchFolder &&
           !groups.front()->IsEditLocked();
}

bool BatchUI::AbleToRevealOutput() {
    auto const outputs = OnlySelectedOutputs(*this);
    return outputs.size() == 1 && IsDone(outputs.front()->GetStatus());
}

// Outputs and sources selected together give false. With sources alone, the first output answers
// for its source, because edit lock and unknown source are read from the source anyway; a source
// without outputs counts as a no.
bool BatchUI::AbleToDuplicateSelection() {
    auto const canDuplicate = [this](IBatchItemRef const& output) {
        return AbleToDuplicateSelectedItem(output, IsOfWatchFolder(*output));
    };
    if (!InternalIsSelectionContainsBatchGroup()) return std::ranges::any_of(OnlySelectedOutputs(*this), canDuplicate);
    if (InternalIsSelectionContainsBatchItem()) return false;
    return std::ranges::any_of(SelectedSources(*this), [&](IBatchItemGroupRef const& group) {
        return group->GetClientAppType() != kClient_Audio && group->GetItemCount() > 0 &&
               canDuplicate(group->GetItemAt(0));
    });
}

// With three outputs selected and one of them encoding, the answer is false. The test for an empty
// list is needed since all_of would be true for it.
bool BatchUI::AbleToRemoveSelection() {
    auto const outputs = SelectedOutputs(*this);
    return !outputs.empty() && std::ranges::all_of(outputs, [this](IBatchItemRef const& output) {
        return AbleToRemoveSelectedItem(output);
    });
}

bool BatchUI::AbleToSkipSelection() {
    return std::ranges::any_of(SelectedOutputs(*this),
                               [this](IBatchItemRef const& output) { return AbleToSkipSelectedItem(output); });
}

bool BatchUI::AbleToResetSelection() {
    return std::ranges::any_of(SelectedOutputs(*this), [this](IBatchItemRef const& output) {
        return AbleToResetSelectedItem(output, IsOfWatchFolder(*output));
    });
}

bool BatchUI::AbleToEditSettingsOnSelection() {
    if (InternalIsSelectionContainsBatchGroup()) return false;
    return std::ranges::any_of(OnlySelectedOutputs(*this), [this](IBatchItemRef const& output) {
        return AbleToEditSettingsOnSelectedItem(output, IsOfWatchFolder(*output));
    });
}

// The first source decides.
bool BatchUI::IsInterpretFootageDialogEnabled() {
    auto const groups = SelectedSources(*this);
    return !groups.empty() && CanInterpretFootage(groups.front());
}

bool BatchUI::IsOnlyBatchGroupSelected() {
    return InternalIsSelectionContainsBatchGroup() && !InternalIsSelectionContainsBatchItem();
}

bool BatchUI::IsSourceSettingsDialogAvailable() {
    if (!IsOnlyBatchGroupSelected()) return false;
    // front() needs a selected source, so the check above has to stay before it.
    IBatchItemGroupRef const source = SelectedSources(*this).front();
    return ML::ImportableFileTypeUtils::IsMarrowgateOneProject(source->GetSourcePath()) ||
           source->IsSourceSettingsEnabled();
}

// ---- one output

bool BatchUI::AbleToResetSelectedItem(IBatchItemRef output, bool inWatchFolder) {
    // Null is a mistake of the caller here, whereas AbleToRemoveSelectedItem takes it and answers
    // false.
    Require(output, "inBatchItem!=NULL");
    BatchItemStatusType const status = output->GetStatus();
    // In a watch folder a skipped output is the one case for a reset, and the edit lock is not
    // asked.
    if (inWatchFolder) return status == kStatus_Skipped && CanModify(output);
    if (status == kStatus_Ready || status == kStatus_Ready2 || Encodes(status)) return false;
    // An automatic output can be reset as long as its state before the encode is 0.
    if (status == kStatus_Automatic && output->GetPreEncodingState() != 0) return false;
    return !output->GetItemGroup()->IsEditLocked() && CanModify(output);
}

bool BatchUI::AbleToSkipSelectedItem(IBatchItemRef output) {
    Require(output, "inBatchItem!=NULL");
    return output->GetStatus() == kStatus_Ready;
}

bool BatchUI::AbleToEditSettingsOnSelectedItem(IBatchItemRef output, bool inWatchFolder) {
    Require(output, "inBatchItem!=NULL");
    return !inWatchFolder && output->IsEditable() && output->GetStatus() == kStatus_Ready;
}

bool BatchUI::AbleToDuplicateSelectedItem(IBatchItemRef output, bool inWatchFolder) {
    if (inWatchFolder || output->GetItemGroup()->IsEditLocked()) return false;
    Ptr<BatchUIItem> const source = InternalGetBatchRow(output->GetItemGroup());
    // Without a row for the source there is nothing that marks it as unknown, so duplicating stays
    // possible.
    return !source || !source->GetIsUnknownSource();
}

bool BatchUI::AbleToRemoveSelectedItem(IBatchItemRef output) {
    // The null test has to come first, as the rest reads from the output.
    return output && !Encodes(output->GetStatus()) && output->GetPreEncodingState() == 0 && CanModify(output);
}

}  // namespace RWT::Frontend
