#include "frontend/src/Commands/ResetStatus.h"

#include "platform/encoding/RWTBatch/BatchItem.h"

namespace RWT::Frontend {
using RWTBatch::IBatchItemRef;

Result ResetStatus::Execute() {
    bool const isFirst = std::exchange(mFirstExecute, false);
    for (ItemIDInfo const& entry : mOutputs) {
        IBatchItemRef const output = FindEditable(entry);
        if (!output) continue;
        if (isFirst) mPreviousStatus.emplace_back(entry, output->GetStatus());
        output->ResetStatus();
    }
    return ZKL::kResult_OK;
}

Result ResetStatus::RevertAction() {
    for (auto const& [entry, status] : mPreviousStatus)
        if (IBatchItemRef const output = FindEditable(entry)) output->SetStatus(status);
    return ZKL::kResult_OK;
}

}  // namespace RWT::Frontend
