#include "frontend/src/Commands/Command.h"
#include "frontend/src/Presets/PresetManager.h"

namespace RWT::Frontend {
using EncoderHost::IPresetRef;

namespace {
IPresetRef GetLastPreset(bool forWatchFolder) {
    ML::IExporterModuleRef exporter;
    if (IPresetRef const preset = Command::GetDefaultPreset(exporter, forWatchFolder, false)) return preset;
    return PresetsUIManager::GetDefaultBuildInPreset();
}
}  // namespace

IPresetRef PresetsUIManager::GetLastQueuePreset() { return GetLastPreset(false); }
IPresetRef PresetsUIManager::GetLastWatchFolderPreset() { return GetLastPreset(true); }

IPresetRef PresetsUIManager::GetDefaultBuildInPreset() {
    ML::IExporterModuleRef exporter;
    return Command::GetDefaultPreset(exporter, false, true);
}

IPresetRef PresetsUIManager::GetLastIngestPreset() {
    EncoderHost::ProxyPreset preset;
    return Command::GetDefaultIngestPreset(preset) ? preset.GetPreset() : GetLastQueuePreset();
}

IPresetRef PresetsUIManager::GetDefaultPreset(bool ingest) {
    return ingest ? GetLastIngestPreset() : GetLastQueuePreset();
}

Guid PresetsUIManager::GetDefaultPresetID() { return GetLastQueuePreset()->GetUniqueID(); }

}  // namespace RWT::Frontend
