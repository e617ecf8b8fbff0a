#pragma once

#include <functional>

#include "frontend/src/Commands/Command.h"
#include "frontend/src/Commands/OutputFile.h"
#include "frontend/src/Core/UIUtils.h"

namespace RWT::Frontend {

// What ResetStatus and SkipSelection share. Outputs that have gone, whose source is closed to edits, or that have been
// encoded since the first run are left alone.
class StatusCommand : public Command {
public:
    bool IsCurrentlyUndoable() override;
    bool IsCurrentlyRedoable() override { return IsCurrentlyUndoable(); }

protected:
    explicit StatusCommand(std::vector<ItemIDInfo> const& outputs) : mOutputs(outputs) {}
    // With the file that each had before the first run.
    void ForEachOutput(std::function<void(RWTBatch::IBatchItem& output, OutputFile const& before)> const& change);

private:
    std::vector<ItemIDInfo> const mOutputs;
    bool mFirstRun = true;
    std::vector<std::pair<ItemIDInfo, OutputFile>> mFilesBefore;
};

}  // namespace RWT::Frontend
