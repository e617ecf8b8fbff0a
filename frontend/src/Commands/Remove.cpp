#include "frontend/src/Commands/Remove.h"

#include <ranges>

#include "platform/core/qelcore/Error.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchItem.h"

namespace RWT::Frontend {

Result Remove::Execute() {
    UIUtils::BusyCursor const busy;
    // Nothing is taken off before all of it can come back.
    if (mSnapshots.IsEmpty())
        for (ItemIDInfo const& entry : mOutputs) {
            RWTBatch::IBatchItemRef const output = FindOutput(entry);
            qelcore::config::Require(output, "batchItem!=NULL");
            mSnapshots.Add(output);
        }
    // From the end, so that the others keep their places. At a redo some may have gone by themselves.
    for (ItemIDInfo const& entry : mOutputs | std::views::reverse)
        std::ignore = RWTBatch::GetBatchInstance()->RemoveItem(entry.groupGUID, entry.itemGUID);
    return ZKL::kResult_OK;
}

Result Remove::RevertAction() {
    UIUtils::BusyCursor const busy;
    mSnapshots.PutBack();
    return ZKL::kResult_OK;
}

}  // namespace RWT::Frontend
