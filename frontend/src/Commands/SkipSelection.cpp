#include "frontend/src/Commands/SkipSelection.h"

#include "platform/encoding/RWTBatch/BatchItem.h"

namespace RWT::Frontend {

Result SkipSelection::Execute() {
    for (ItemIDInfo const& entry : mOutputs)
        if (auto const output = FindEditable(entry)) output->SetStatus(RWTBatch::kStatus_Skipped);
    return ZKL::kResult_OK;
}

Result SkipSelection::RevertAction() {
    for (ItemIDInfo const& entry : mOutputs)
        if (auto const output = FindEditable(entry)) output->ResetStatus();
    return ZKL::kResult_OK;
}

}  // namespace RWT::Frontend
