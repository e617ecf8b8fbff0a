#pragma once

#include <functional>

#include "frontend/src/Commands/Command.h"
#include "frontend/src/Core/UIUtils.h"

namespace RWT::Frontend {

// What ResetStatus and SkipSelection share. Outputs that have gone, or whose source is closed to edits, are left alone.
class StatusCommand : public Command {
public:
    bool IsCurrentlyUndoable() override;
    bool IsCurrentlyRedoable() override { return IsCurrentlyUndoable(); }

protected:
    explicit StatusCommand(std::vector<ItemIDInfo> const& outputs) : mOutputs(outputs) {}
    static RWTBatch::IBatchItemRef FindEditable(ItemIDInfo const& entry);

    std::vector<ItemIDInfo> mOutputs;
};

}  // namespace RWT::Frontend
