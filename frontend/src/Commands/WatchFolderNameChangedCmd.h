#pragma once

#include "frontend/src/Commands/WatchFolderCommand.h"

namespace RWT::Frontend {

// Sends what watch folders encode to another folder.
class WatchFolderNameChangedCmd : public WatchFolderCommand {
public:
    WatchFolderNameChangedCmd(std::vector<WatchFolderOutputID> const& outputs, UTF16String const& newPath);

    Result Execute() override;
    Result RevertAction() override;

private:
    static UTF16String GetChosenPath(WatchFolderOutputID const& output);
    static Result SetPath(WatchFolderOutputID const& output, UTF16String const& path);

    std::vector<WatchFolderOutputID> mOutputs;
    UTF16String mNewPath;
    std::vector<UTF16String> mOldPaths;  // one for each output, as Execute found it
};

}  // namespace RWT::Frontend
