#pragma once

#include "frontend/src/Commands/WatchFolderCommand.h"

namespace RWT::Frontend {

// Has folders watched no more. On disk they stay.
class RemoveWatchFolderCmd : public WatchFolderCommand {
public:
    explicit RemoveWatchFolderCmd(std::vector<Guid> const& folders) : mFolders(folders) {}

    Result Execute() override { return Remove(mFolders, mRemoved); }
    Result RevertAction() override { return Restore(mRemoved); }

private:
    std::vector<Guid> mFolders;
    RemovedFolders mRemoved;
};

}  // namespace RWT::Frontend
