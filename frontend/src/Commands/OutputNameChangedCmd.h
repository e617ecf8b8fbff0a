#pragma once

#include "frontend/src/Commands/Command.h"
#include "frontend/src/Commands/OutputPath.h"

namespace RWT::Frontend {

// Gives an output the file that the user named. No other output of the queue writes there: then it gets a free name.
class OutputNameChangedCmd : public Command {
public:
    OutputNameChangedCmd(ItemIDInfo const& item, OutputPath inNewPath);

    // A failure: the output is being encoded, and the user has read so.
    Result Execute() override;
    Result RevertAction() override;
    bool IsCurrentlyUndoable() override { return !IsAnyEncoding({mItem}); }
    bool IsCurrentlyRedoable() override { return !IsAnyEncoding({mItem}); }

private:
    Result Give(OutputPath const& path) const;

    ItemIDInfo const mItem;
    OutputPath mNewPath;
    OutputPath mOldPath;  // empty before the first run
};

}  // namespace RWT::Frontend
