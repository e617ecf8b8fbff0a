/*
 * Removes watch folders by their ids and restores them on undo, through the helpers of
 * WatchFolderCommand. Undo gets nothing but mRemoved, which the removal was handed, so Execute has
 * to run before RevertAction.
 */
#pragma once

#include "frontend/src/Commands/WatchFolderCommand.h"
#include "frontend/src/Core/UIUtils.h"

namespace RWT::Frontend {

// Has folders watched no more. On disk they stay.
class RemoveWatchFolderCmd : public WatchFolderCommand {
public:
    explicit RemoveWatchFolderCmd(std::vector<Guid> const& folders) : mFolders(folders) {}

    Result Execute() override { return Remove(mFolders, mRemoved); }
    Result RevertAction() override { return Restore(mRemoved); }
    static int GetCommandId() { return UIUtils::GetCommandID("Edit.RemoveWatchFolder"); }
    static UTF16String GetCommandName() { return u"Remove Watch Folder"; }

private:
    std::vector<Guid> mFolders;
    RemovedFolders mRemoved;
};

}  // namespace RWT::Frontend
