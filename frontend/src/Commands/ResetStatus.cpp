#include "frontend/src/Commands/ResetStatus.h"

namespace RWT::Frontend {

Result ResetStatus::Execute() {
    ForEachOutput([](RWTBatch::IBatchItem& output, OutputFile const&) { output.ResetStatus(); });
    return ZKL::kResult_OK;
}

// The file too: an encode that was interrupted has taken another name.
Result ResetStatus::RevertAction() {
    ForEachOutput([](RWTBatch::IBatchItem& output, OutputFile const& before) { std::ignore = before.GiveTo(output); });
    return ZKL::kResult_OK;
}

}  // namespace RWT::Frontend
