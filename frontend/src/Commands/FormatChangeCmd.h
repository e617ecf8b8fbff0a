#pragma once

#include <vector>

#include "frontend/src/Commands/Command.h"
#include "frontend/src/Commands/OutputPath.h"

namespace RWT::Frontend {

// Gives outputs another format and, unless it is empty, this preset of it. An output that the engine refuses stays as
// it was, and the user reads why.
class FormatChangeCmd : public Command {
public:
    FormatChangeCmd(std::vector<ItemIDInfo> const& items, ML::IExporterModuleRef inNewFormat,
                    EncoderHost::IPresetRef inNewPreset);

    // A failure: nothing has changed.
    Result Execute() override;
    Result RevertAction() override;
    bool IsCurrentlyUndoable() override { return !IsAnyEncoding(mIDVec); }
    bool IsCurrentlyRedoable() override { return !IsAnyEncoding(mIDVec); }

private:
    // All of an output that the change touches.
    struct Settings {
        ML::IExporterModuleRef format;
        EncoderHost::IPresetRef preset;
        OutputPath path;

        static Settings Of(RWTBatch::IBatchItem const& output);
        Result GiveTo(RWTBatch::IBatchItem& output) const;
    };
    struct Change {
        ItemIDInfo item;
        Settings before, after;
    };
    Result Apply(RWTBatch::IBatchItem& output) const;
    Result GiveToAll(Settings Change::*settings) const;

    std::vector<ItemIDInfo> const mIDVec;
    ML::IExporterModuleRef const mFormat;
    EncoderHost::IPresetRef const mPreset;
    bool mFirstExecute = true;
    std::vector<Change> mChanges;  // filled by the first run; undo and redo only replay them
};

}  // namespace RWT::Frontend
