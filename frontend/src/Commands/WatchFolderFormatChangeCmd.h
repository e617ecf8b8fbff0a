#pragma once

#include "frontend/src/Commands/WatchFolderCommand.h"

namespace RWT::Frontend {

// Gives outputs of watch folders another format, and a preset of it.
class WatchFolderFormatChangeCmd : public WatchFolderCommand {
public:
    // An empty preset: the engine chooses one for each output that gets another format.
    WatchFolderFormatChangeCmd(std::vector<WatchFolderOutputID> const& outputs, ML::IExporterModuleRef newFormat,
                               EncoderHost::IPresetRef newPreset);

    // Whether any of the outputs has something else.
    bool IsChange() const;
    Result Execute() override;
    Result RevertAction() override;

private:
    struct WatchFolderInfo {
        ML::IExporterModuleRef format;
        EncoderHost::IPresetRef preset;
    };
    static WatchFolderInfo GetInfo(WatchFolderOutputID const& output);
    // Only what differs. An empty preset stays what it is.
    static Result SetInfo(WatchFolderOutputID const& output, WatchFolderInfo const& info);

    std::vector<WatchFolderOutputID> mOutputs;
    WatchFolderInfo mNew;
    std::vector<WatchFolderInfo> mOld;  // one for each output, as Execute found it
};

}  // namespace RWT::Frontend
