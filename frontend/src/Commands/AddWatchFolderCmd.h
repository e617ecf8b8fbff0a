#pragma once

#include "frontend/src/Commands/WatchFolderCommand.h"
#include "frontend/src/Core/UIUtils.h"

namespace RWT::Frontend {

// Has folders watched. Each gets an output with the format and preset that were last used for watch folders.
class AddWatchFolderCmd : public WatchFolderCommand {
public:
    explicit AddWatchFolderCmd(std::vector<Dir> const& directories) : mDirectories(directories) {}

    // Stops at a folder that cannot be watched, and tells the user why. Those before it stay; without any it is a
    // failure.
    Result Execute() override;
    Result RevertAction() override { return Remove(mFolders, mRemoved); }
    static int GetCommandId() { return UIUtils::GetCommandID("File.AddWatchFolder"); }
    static UTF16String GetCommandName() { return u"Add Watch Folder"; }

private:
    Result AddFolders();

    std::vector<Dir> mDirectories;
    std::vector<Guid> mFolders;  // added by the first run
    RemovedFolders mRemoved;
    bool mFirstRun = true;
};

// What menu and drops do: one step of undo, then the panel comes to the front.
void AddWatchFolders(std::vector<Dir> const& directories);

}  // namespace RWT::Frontend
