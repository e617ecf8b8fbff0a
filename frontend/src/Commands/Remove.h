#pragma once

#include "frontend/src/Commands/OutputSnapshots.h"
#include "frontend/src/Core/UIUtils.h"

namespace RWT::Frontend {

// Takes outputs out of the queue, and a source with its last output. Undo puts them back as they were.
class Remove : public Command {
public:
    // In queue order, and all of them in the queue.
    explicit Remove(std::vector<ItemIDInfo> const& outputs) : mOutputs(outputs) {}

    Result Execute() override;
    Result RevertAction() override;
    bool IsCurrentlyUndoable() override { return true; }
    bool IsCurrentlyRedoable() override { return !IsAnyEncoding(mOutputs); }

    static int GetCommandId() { return UIUtils::GetCommandID("Edit.Remove"); }
    static UTF16String GetCommandName() { return u"Remove"; }

private:
    std::vector<ItemIDInfo> const mOutputs;
    OutputSnapshots mSnapshots;
    bool mFirstExecute = true;
};

}  // namespace RWT::Frontend
