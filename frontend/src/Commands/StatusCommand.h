#pragma once

#include "frontend/src/Commands/Command.h"
#include "frontend/src/Commands/OutputFile.h"
#include "frontend/src/Core/UIUtils.h"

namespace RWT::Frontend {

// What ResetStatus and SkipSelection share. Outputs that have gone, whose source is closed to edits, or that have been
// encoded since the last step are left alone.
class StatusCommand : public Command {
public:
    Result Execute() override;
    Result RevertAction() override { return ExchangeFiles(); }
    bool IsCurrentlyUndoable() override { return !IsAnyEncoding(mOutputs); }
    bool IsCurrentlyRedoable() override { return IsCurrentlyUndoable(); }

protected:
    StatusCommand(std::vector<ItemIDInfo> const& outputs, RWTBatch::BatchItemStatusType status)
        : mOutputs(outputs), mStatus(status) {}

private:
    Result ExchangeFiles();

    struct Changed {
        ItemIDInfo output;
        OutputFile otherFile;       // as it was before, and after an undo as it was then
        RWTBatch::LastEncode last;  // of the output, after the last step
    };
    std::vector<ItemIDInfo> const mOutputs;
    RWTBatch::BatchItemStatusType const mStatus;
    bool mFirstExecute = true;
    std::vector<Changed> mChanged;
};

}  // namespace RWT::Frontend
