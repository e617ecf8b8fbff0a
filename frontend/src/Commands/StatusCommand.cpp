#include "frontend/src/Commands/StatusCommand.h"

#include <algorithm>

#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"

namespace RWT::Frontend {
using RWTBatch::IBatchItemRef;

// What is paused keeps its status anyhow.
bool StatusCommand::IsCurrentlyUndoable() {
    return std::ranges::none_of(mOutputs, [](ItemIDInfo const& entry) {
        IBatchItemRef const output = FindOutput(entry);
        return output && output->GetStatus() == RWTBatch::kStatus_Encoding;
    });
}

IBatchItemRef StatusCommand::FindEditable(ItemIDInfo const& entry) {
    IBatchItemRef const output = FindOutput(entry);
    return output && !output->GetItemGroup()->IsEditLocked() ? output : IBatchItemRef();
}

}  // namespace RWT::Frontend
