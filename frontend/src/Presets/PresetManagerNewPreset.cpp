#include "frontend/src/Presets/PresetManager.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/RWTBatch/Presets.h"

namespace RWT::Frontend {

namespace {
constexpr char const* ZFile_PresetNewName = "$$$/RWT/Frontend/File_PresetNewName=New Preset";
}

UTF16String PresetsUIManager::CreateFreeUserPresetFilePath(UTF16String const& name) {
    return EncoderHost::FileBasedPresetHandler::CreateFreeUserPresetFile(
        RWTBatch::GetUserPresetsPath(), name.empty() ? qelcore::ZString(ZFile_PresetNewName) : name);
}

}  // namespace RWT::Frontend
