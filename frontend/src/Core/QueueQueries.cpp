#include "frontend/src/Core/QueueQueries.h"

#include <algorithm>

#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchItem.h"

namespace RWT::Frontend {

bool HasWaitingOutputs() {
    return std::ranges::any_of(RWTBatch::GetOutputs(),
                               [](auto const& output) { return RWTBatch::Waits(output->GetStatus()); });
}

}  // namespace RWT::Frontend
