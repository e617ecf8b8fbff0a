#pragma once

#include "frontend/src/Commands/WatchFolderCommand.h"
#include "frontend/src/Core/UIUtils.h"

namespace RWT::Frontend {

// Gives watch folders more outputs.
class AddWatchFolderOutputCmd : public WatchFolderCommand {
public:
    struct OutputInfoStruct {
        Guid watchFolder;
        Guid preset;
        UTF16String outputFolder;  // empty: the default one
    };
    explicit AddWatchFolderOutputCmd(std::vector<OutputInfoStruct> const& outputs) : mOutputsToAdd(outputs) {}

    // Passes over what names a preset or folder that is gone. A failure when nothing was added.
    Result Execute() override;
    Result RevertAction() override { return Remove(mAdded, mRemoved); }
    static int GetCommandId() { return UIUtils::GetCommandID("File.AddOutputWatchFolder"); }
    static UTF16String GetCommandName() { return u"Add Watch Folder Output"; }

private:
    Result AddOutputs();

    std::vector<OutputInfoStruct> mOutputsToAdd;
    std::vector<WatchFolderOutputID> mAdded;  // by the first run
    RemovedOutputs mRemoved;
    bool mFirstRun = true;
};

// One output for each preset in each of the folders, as one step of undo.
void AddWatchFolderOutputs(std::vector<Guid> const& watchFolders, std::vector<Guid> const& presets);

}  // namespace RWT::Frontend
