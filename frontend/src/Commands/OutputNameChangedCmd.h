#pragma once

#include "frontend/src/Commands/Command.h"
#include "frontend/src/Commands/OutputFile.h"

namespace RWT::Frontend {

// Gives an output the file that the user named. No other output of the queue writes there: then it gets a free name.
class OutputNameChangedCmd : public Command {
public:
    OutputNameChangedCmd(ItemIDInfo const& item, OutputFile inNewFile);

    // A failure: the output is being encoded, and the user has read so.
    Result Execute() override;
    Result RevertAction() override { return ExchangeFile(); }
    bool IsCurrentlyUndoable() override { return !IsAnyEncoding({mItem}); }
    bool IsCurrentlyRedoable() override { return !IsAnyEncoding({mItem}); }

private:
    Result ExchangeFile();

    ItemIDInfo const mItem;
    OutputFile mOtherFile;  // the new one, and while the output has that, the old one
    bool mFirstExecute = true;
};

}  // namespace RWT::Frontend
