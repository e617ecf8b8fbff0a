/*
 * Works on single outputs of watch folders, named by their ids. Undo relies on mRemoved alone, so
 * Execute has to come before RevertAction.
 */
#pragma once

#include "frontend/src/Commands/WatchFolderCommand.h"

namespace RWT::Frontend {

// Takes outputs out of their watch folders.
class RemoveWatchFolderOutputCmd : public WatchFolderCommand {
public:
    explicit RemoveWatchFolderOutputCmd(std::vector<WatchFolderOutputID> const& outputs) : mOutputs(outputs) {}

    Result Execute() override { return Remove(mOutputs, mRemoved); }
    Result RevertAction() override { return Restore(mRemoved); }

private:
    std::vector<WatchFolderOutputID> mOutputs;
    RemovedOutputs mRemoved;
};

}  // namespace RWT::Frontend
