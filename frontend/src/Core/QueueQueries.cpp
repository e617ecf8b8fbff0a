#include "frontend/src/Core/QueueQueries.h"

#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"

namespace RWT::Frontend {

// Asked at every turn: the first one that waits is enough, and of thousands no list is made.
bool HasWaitingOutputs() {
    auto const batch = RWTBatch::GetBatchInstance();
    for (unsigned i = 0; i < batch->GetItemGroupCount(); ++i) {
        auto const group = batch->GetItemGroupAt(i);
        for (unsigned j = 0; group && j < group->GetItemCount(); ++j)
            if (auto const output = group->GetItemAt(j); output && RWTBatch::Waits(output->GetStatus())) return true;
    }
    return false;
}

bool IsOfWatchFolder(RWTBatch::IBatchItem const& output) {
    return output.GetItemGroup()->GetClientAppType() == RWTBatch::kClient_WatchFolder;
}

}  // namespace RWT::Frontend
