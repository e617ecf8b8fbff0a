#pragma once

#include "frontend/src/Commands/WatchFolderFormatChangeCmd.h"

namespace RWT::Frontend {

// Gives outputs of watch folders another preset, together with its format.
class WatchFolderPresetChangeCmd : public WatchFolderFormatChangeCmd {
public:
    WatchFolderPresetChangeCmd(std::vector<WatchFolderOutputID> const& outputs, EncoderHost::IPresetRef newPreset,
                               ML::IExporterModuleRef format);
};

}  // namespace RWT::Frontend
