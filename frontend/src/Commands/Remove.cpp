/*
 * Takes outputs off the queue through mSnapshots, which also puts them back on undo.
 */
#include "frontend/src/Commands/Remove.h"

#include "platform/core/qelcore/Error.h"
#include "platform/encoding/RWTBatch/BatchItem.h"

namespace RWT::Frontend {

Result Remove::Execute() {
    UIUtils::BusyCursor const busy;
    // Only the first run insists that each output is there; a redo passes over missing ones.
    if (std::exchange(mFirstExecute, false))
        for (ItemIDInfo const& entry : mOutputs) qelcore::config::Require(FindOutput(entry), "batchItem!=NULL");
    mSnapshots.TakeOff(mOutputs);
    return ZKL::kResult_OK;
}

Result Remove::RevertAction() {
    UIUtils::BusyCursor const busy;
    mSnapshots.PutBack();
    return ZKL::kResult_OK;
}

}  // namespace RWT::Frontend
