#pragma once

#include "frontend/src/Commands/FormatChangeCmd.h"

namespace RWT::Frontend {

// Gives outputs a preset, and with it the preset's format.
class PresetChangeCmd : public FormatChangeCmd {
public:
    // Neither may be empty, and the format must be the preset's own.
    PresetChangeCmd(std::vector<ItemIDInfo> const& items, EncoderHost::IPresetRef inNewPreset,
                    ML::IExporterModuleRef inFormat);
};

}  // namespace RWT::Frontend
