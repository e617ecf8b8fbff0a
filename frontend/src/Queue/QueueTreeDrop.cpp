#include "frontend/src/Commands/AddTethrixOneItem.h"
#include "frontend/src/Commands/Duplicate.h"
#include "frontend/src/Commands/PresetChangeCmd.h"
#include "frontend/src/Commands/ResetStatus.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/DroppedFiles.h"
#include "frontend/src/Core/QueueQueries.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Presets/PresetDragDropData.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "frontend/src/Queue/DropZones.h"
#include "frontend/src/Queue/QueueRow.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/services/tethrixui/Pickers.h"

// What is dropped on the queue: its own rows, files, presets. What a drop does is decided at every move, so that the
// pointer never promises anything else.
namespace RWT::Frontend {
using namespace qelui::datatransfer;

namespace {
// A drag of another program may only look like one of ours.
std::vector<Guid> ReadPresets(OS_ReceiveData const& data) {
    constexpr std::size_t kLongestText = 1'000'000;
    UTF16String text;
    PresetDragDropData dragged;
    if (data.GetAsString(PresetsUI::GetDragAndDropType(), text) && text.size() < kLongestText)
        dragged.SerializeIn(text);
    std::vector<Guid> presets = dragged.GetPresetList();
    std::erase(presets, Guid());
    return presets;
}
}  // namespace

bool BatchUI::OnSelectedRowsBeingDropped(DropAction action, DropSupportData& drop) {
    DropAnswer const answer = action == left ? DropAnswer() : AnswerDrag(drop);
    drop.accept = bool(answer.drop);
    drop.effect = answer.effect;
    bool const isOver = action == entered || action == over;
    ShowDragFeedback(isOver && drop.accept);
    ShowDropZones(action, drop);
    isOver ? UIUtils::ShowDragCursor(answer.cursor) : UIUtils::EndDragCursor();
    if (action == DropAction::drop && drop.accept) answer.drop();
    return drop.accept;
}

BatchUI::DropAnswer BatchUI::AnswerDrag(DropSupportData const& drop) {
    if (auto const clip = GetStitchDropTarget(drop)) return AnswerOverStitchClip(*clip, drop);
    if (mIsDraggingRows) return AnswerRows(drop.point);
    bool const hasSequences = drop.data->HasType(tethrixui::GetDragAndDropType());
    return hasSequences || drop.data->HasType(kFilesType) ? AnswerSources(drop) : AnswerPresets(drop);
}

void BatchUI::ShowDropZones(DropAction action, DropSupportData const& drop) {
    auto* const zones = dynamic_cast<RWTDropZoneController*>(UI_GetParentNode());
    if (!zones) return;
    if (action == left || action == DropAction::drop)
        zones->SetMode(kDropZones_Hidden, action == DropAction::drop);
    else if (!mIsDraggingRows && !mDraggedStitchSources && drop.data->HasType(kFilesType))
        // Over a stitched clip the files are for that clip.
        zones->SetMode(GetStitchDropTarget(drop) ? kDropZones_Shown : kDropZones_Individual, true);
}

// ---- files, and sequences of projects by their addresses

namespace {
void AddSources(OS_ReceiveData const& data) {
    UTF16String const sequences = tethrixui::GetDragAndDropType();
    if (data.HasType(sequences))
        return AddTethrixOneItemAfterDrop(data.GetBytes(sequences), {PresetsUIManager::GetDefaultPresetID()});
    ReceiveDroppedFiles(data, [](FileAssets const& files) {
        if (auto const frontend = GetFrontendMain()) frontend->AddFilesToBatch(files);
    });
}
}  // namespace

// They join the queue at its end, wherever they are dropped.
BatchUI::DropAnswer BatchUI::AnswerSources(DropSupportData const& drop) {
    SetDragOverRow(nullptr);
    SetDragBetweenIndex(-2);
    return {[data = drop.data] { AddSources(*data); }, kCopy, UIUtils::kCursor_Add};
}

// ---- presets

// One preset on an output replaces that of the output. All others make new outputs: behind the output, at the end of
// the source, or, on the line below the source, at its beginning.
BatchUI::DropAnswer BatchUI::AnswerPresets(DropSupportData const& drop) {
    std::vector<Guid> const presets = ReadPresets(*drop.data);
    Row row = drop.row ? drop.row : drop.betweenIndex >= 0 ? GetOpenedRow(unsigned(drop.betweenIndex)) : nullptr;
    if (!drop.row && AsStepRow(row)) row = row->GetParentRow();
    if (presets.empty() || !IsRowAllowToDragOn(row)) return {};
    auto const* const target = AsGroupRow(row);
    bool const isSource = target->GetType() == kBatchItem_Source;
    PresetDrop const dropped{
        .presets = presets,
        .target = {target->GetBatchGrpRef()->GetGuid(), isSource ? Guid() : target->GetBatchItemRef()->GetGuid()},
        .replaces = drop.row && !isSource && presets.size() == 1,
        .atEnd = drop.row != nullptr};
    // Questions may come, and the drag has to end before.
    auto const later = [tree = Ptr<BatchUI>(this), dropped] {
        qelcore::threads::AsyncCallFromMainThread([tree, dropped] { tree->DropPresets(dropped); });
    };
    return {later, kCopy, dropped.replaces ? UIUtils::kCursor_Replace : UIUtils::kCursor_Add};
}

void BatchUI::DropPresets(PresetDrop const& drop) {
    RWTBatch::IBatchItemGroupRef const source = RWTBatch::GetBatchInstance()->GetItemGroup(drop.target.groupGUID);
    bool const isSource = drop.target.itemGUID == Guid();
    if (!source || (!isSource && !Command::FindOutput(drop.target))) return;
    if (!Command::CheckForExporters(drop.presets, true) ||
        !Command::CheckForIncompatiblePresets(std::vector{source}, drop.presets, true))
        return;
    if (drop.replaces) {
        ReplaceOutputPreset(drop.target, drop.presets.front());
    } else {
        DeselectAllRows();
        UIUtils::ExecuteAndPostCmd(isSource ? new Duplicate(source, drop.presets, drop.atEnd)
                                            : new Duplicate(std::vector{drop.target}, drop.presets, false),
                                   drop.presets.size() == 1 ? ZDeed_AddQueueOutput : ZDeed_AddQueueOutputs);
    }
    UIUtils::SetQueueTabPanelFocus(this);
}

void BatchUI::ReplaceOutputPreset(ItemIDInfo const& entry, Guid const& id) {
    RWTBatch::IBatchItemRef const output = Command::FindOutput(entry);
    // It may have begun to encode while a question was open.
    if (!output || !output->IsEditable()) return;
    bool const resets = AbleToResetSelectedItem(output, IsOfWatchFolder(*output));
    ML::IExporterModuleRef format;
    EncoderHost::IPresetRef const preset = Command::GetPreset(id, format);
    UIUtils::UndoGroup const together(ZDeed_ReplaceQueueOutput, resets);
    UIUtils::ExecuteAndPostCmd(new PresetChangeCmd({entry}, preset, format), ZDeed_ReplaceQueueOutput);
    if (resets) UIUtils::ExecuteAndPostCmd(new ResetStatus({entry}), ZDeed_ResetItem);
}

}  // namespace RWT::Frontend
