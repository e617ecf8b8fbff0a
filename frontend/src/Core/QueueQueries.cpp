#include "frontend/src/Core/QueueQueries.h"

#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"

namespace RWT::Frontend {

bool HasWaitingOutputs() {
    auto const batch = RWTBatch::GetBatchInstance();
    for (unsigned i = 0; i < batch->GetItemGroupCount(); ++i) {
        auto const group = batch->GetItemGroupAt(i);
        for (unsigned j = 0; j < group->GetItemCount(); ++j)
            if (RWTBatch::Waits(group->GetItemAt(j)->GetStatus())) return true;
    }
    return false;
}

bool IsOfWatchFolder(RWTBatch::IBatchItem const& output) {
    return output.GetItemGroup()->GetClientAppType() == RWTBatch::kClient_WatchFolder;
}

}  // namespace RWT::Frontend
