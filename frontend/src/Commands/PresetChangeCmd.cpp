/*
 * Hands the outputs, the preset and its format to FormatChangeCmd, whose constructor runs before
 * the preset is checked here.
 */
#include "frontend/src/Commands/PresetChangeCmd.h"

#include "platform/core/qelcore/Error.h"

namespace RWT::Frontend {

PresetChangeCmd::PresetChangeCmd(std::vector<ItemIDInfo> const& items, EncoderHost::IPresetRef inNewPreset,
                                 ML::IExporterModuleRef inFormat)
    : FormatChangeCmd(items, inFormat, inNewPreset) {
    qelcore::config::Require(inNewPreset, "inNewPreset && inFormat");
}

}  // namespace RWT::Frontend
