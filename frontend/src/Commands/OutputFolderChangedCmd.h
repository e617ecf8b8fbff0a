#pragma once

#include <utility>
#include <vector>

#include "frontend/src/Commands/Command.h"
#include "frontend/src/Commands/OutputFile.h"

namespace RWT::Frontend {

// Gives outputs another folder; their names stay, unless another output already writes to that name there. The user
// reads which outputs are being encoded and stay.
class OutputFolderChangedCmd : public Command {
public:
    OutputFolderChangedCmd(std::vector<ItemIDInfo> const& items, UTF16String const& inNewFolder);

    // A failure: all of them stay.
    Result Execute() override;
    Result RevertAction() override { return ExchangeFiles(); }
    bool IsCurrentlyUndoable() override { return !IsAnyEncoding(mItems); }
    bool IsCurrentlyRedoable() override { return !IsAnyEncoding(mItems); }

private:
    Result ExchangeFiles();

    std::vector<ItemIDInfo> const mItems;
    UTF16String const mNewFolder;
    std::vector<std::pair<ItemIDInfo, OutputFile>> mOtherFiles;  // the old ones, and after an undo the new ones
    bool mFirstExecute = true;
};

}  // namespace RWT::Frontend
