/*
 * Reuses the format change for a new preset; the one addition is that the preset, which the base
 * class lets be empty, is required here.
 */
#include "frontend/src/Commands/WatchFolderPresetChangeCmd.h"

#include "platform/core/qelcore/Error.h"

namespace RWT::Frontend {

WatchFolderPresetChangeCmd::WatchFolderPresetChangeCmd(std::vector<WatchFolderOutputID> const& outputs,
                                                       EncoderHost::IPresetRef newPreset, ML::IExporterModuleRef format)
    : WatchFolderFormatChangeCmd(outputs, format, newPreset) {
    qelcore::config::Require(newPreset && format, "inNewPreset && inFormat");
}

}  // namespace RWT::Frontend
