/*
 * Sets one status on many outputs and remembers what each had before. Undo and redo are the same
 * step: it swaps each output with its stored state, and leaves out those encoded in the meantime.
 */
#include "frontend/src/Commands/StatusCommand.h"

#include "platform/encoding/RWTBatch/BatchItemGroup.h"

namespace RWT::Frontend {
using RWTBatch::IBatchItemRef;

namespace {
IBatchItemRef FindEditable(ItemIDInfo const& entry) {
    IBatchItemRef const output = Command::FindOutput(entry);
    return output && !output->GetItemGroup()->IsEditLocked() ? output : IBatchItemRef();
}

// One that was stopped or has failed has made nothing.
bool WasEncodedSince(RWTBatch::IBatchItem const& output, RWTBatch::LastEncode const& before) {
    RWTBatch::LastEncode const last = output.GetEncodeState().last;
    return last.result != RWTBatch::kStatus_Stopped && last.result != RWTBatch::kStatus_Failed && last != before;
}
}  // namespace

Result StatusCommand::Execute() {
    if (!std::exchange(mFirstExecute, false)) return ExchangeFiles();
    for (ItemIDInfo const& entry : mOutputs) {
        IBatchItemRef const output = FindEditable(entry);
        if (!output) continue;
        OutputFile const before = OutputFile::Of(*output);
        // Recorded from the state before SetStatus, which undo needs.
        mChanged.push_back({entry, before, before.encode.last});
        output->SetStatus(mStatus);
    }
    return ZKL::kResult_OK;
}

// The file too: an encode that was interrupted has taken another name.
Result StatusCommand::ExchangeFiles() {
    for (auto& [entry, otherFile, last] : mChanged) {
        IBatchItemRef const output = FindEditable(entry);
        // An output that finished an encode after the last step keeps its result; one that failed
        // or was stopped is still swapped.
        if (!output || WasEncodedSince(*output, last)) continue;
        std::ignore = Exchange(*output, otherFile);
        // Read again after the swap, or the next step could take the swap itself for a new encode.
        last = output->GetEncodeState().last;
    }
    return ZKL::kResult_OK;
}

}  // namespace RWT::Frontend
