/*
 * Marks the outputs as skipped, and on undo resets their status instead of giving back a stored
 * one.
 */
#include "frontend/src/Commands/SkipSelection.h"

namespace RWT::Frontend {

Result SkipSelection::Execute() {
    ForEachOutput([](RWTBatch::IBatchItem& output, OutputFile const&) { output.SetStatus(RWTBatch::kStatus_Skipped); });
    return ZKL::kResult_OK;
}

Result SkipSelection::RevertAction() {
    ForEachOutput([](RWTBatch::IBatchItem& output, OutputFile const&) { output.ResetStatus(); });
    return ZKL::kResult_OK;
}

}  // namespace RWT::Frontend
