#pragma once

#include <vector>

#include "frontend/src/Commands/Command.h"
#include "frontend/src/Commands/OutputFile.h"

namespace RWT::Frontend {

// Gives outputs another format and, unless it is empty, this preset of it. An output that the engine refuses stays as
// it was, and the user reads why.
class FormatChangeCmd : public Command {
public:
    FormatChangeCmd(std::vector<ItemIDInfo> const& items, ML::IExporterModuleRef inNewFormat,
                    EncoderHost::IPresetRef inNewPreset);

    // A failure: nothing has changed.
    Result Execute() override;
    Result RevertAction() override { return ExchangeSettings(); }
    bool IsCurrentlyUndoable() override { return !IsAnyEncoding(mIDVec); }
    bool IsCurrentlyRedoable() override { return !IsAnyEncoding(mIDVec); }

private:
    // All of an output that the change touches.
    struct Settings {
        ML::IExporterModuleRef format;
        EncoderHost::IPresetRef preset;
        OutputFile file;

        static Settings Of(RWTBatch::IBatchItem const& output);
        Result GiveTo(RWTBatch::IBatchItem& output) const;
    };
    bool ChangesFormat(RWTBatch::IBatchItem const& output) const;
    bool ChangesPreset(RWTBatch::IBatchItem const& output) const;
    Result Apply(RWTBatch::IBatchItem& output) const;
    Result ExchangeSettings();

    std::vector<ItemIDInfo> const mIDVec;
    ML::IExporterModuleRef const mFormat;
    EncoderHost::IPresetRef const mPreset;
    bool mFirstExecute = true;
    std::vector<std::pair<ItemIDInfo, Settings>> mOtherSettings;  // the old ones, and after an undo the new ones
};

}  // namespace RWT::Frontend
