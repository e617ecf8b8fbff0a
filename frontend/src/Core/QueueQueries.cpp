#include "frontend/src/Core/QueueQueries.h"

#include <algorithm>

#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"

namespace RWT::Frontend {

bool HasWaitingOutputs() {
    return std::ranges::any_of(RWTBatch::GetOutputs(),
                               [](auto const& output) { return RWTBatch::Waits(output->GetStatus()); });
}

bool IsOfWatchFolder(RWTBatch::IBatchItem const& output) {
    return output.GetItemGroup()->GetClientAppType() == RWTBatch::kClient_WatchFolder;
}

}  // namespace RWT::Frontend
