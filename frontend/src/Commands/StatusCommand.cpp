#include "frontend/src/Commands/StatusCommand.h"

#include <algorithm>

#include "platform/encoding/RWTBatch/BatchItemGroup.h"

namespace RWT::Frontend {
using RWTBatch::IBatchItemRef;

namespace {
IBatchItemRef FindEditable(ItemIDInfo const& entry) {
    IBatchItemRef const output = Command::FindOutput(entry);
    return output && !output->GetItemGroup()->IsEditLocked() ? output : IBatchItemRef();
}

// One that was stopped has made nothing.
bool WasEncodedSince(RWTBatch::IBatchItem const& output, OutputFile const& before) {
    RWTBatch::LastEncode const last = output.GetEncodeState().last;
    return last.result != RWTBatch::kStatus_Stopped && last != before.encode.last;
}
}  // namespace

// What is paused keeps its status anyhow.
bool StatusCommand::IsCurrentlyUndoable() {
    return std::ranges::none_of(mOutputs, [](ItemIDInfo const& entry) {
        IBatchItemRef const output = FindOutput(entry);
        return output && output->GetStatus() == RWTBatch::kStatus_Encoding;
    });
}

void StatusCommand::ForEachOutput(
    std::function<void(RWTBatch::IBatchItem& output, OutputFile const& before)> const& change) {
    if (std::exchange(mFirstRun, false))
        for (ItemIDInfo const& entry : mOutputs)
            if (IBatchItemRef const output = FindEditable(entry))
                mFilesBefore.emplace_back(entry, OutputFile::Of(*output));
    for (auto const& [entry, before] : mFilesBefore)
        if (IBatchItemRef const output = FindEditable(entry); output && !WasEncodedSince(*output, before))
            change(*output, before);
}

}  // namespace RWT::Frontend
