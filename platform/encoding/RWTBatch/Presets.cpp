#include "platform/encoding/RWTBatch/Presets.h"

#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWTBatch {
std::vector<EncoderHost::ProxyPreset> GetSystemProxyPresets(Ref<ML::IExporterModule> format) {
    return EncoderHost::InstantiatePresetManager(format)->GetSystemPresets();
}
std::vector<EncoderHost::ProxyPreset> GetUserProxyPresets(Ref<ML::IExporterModule> format, bool withIngest) {
    return EncoderHost::InstantiatePresetManager(format)->GetUserPresets(withIngest);
}
std::vector<EncoderHost::ProxyPreset> GetIngestProxyPresets() { return EncoderHost::GetIngestPresets(); }

EncoderHost::IPresetRef GetFirstPreset(Ref<ML::IExporterModule> const& format) {
    Ref<EncoderHost::IPresetManager> const manager = EncoderHost::InstantiatePresetManager(format);
    if (!manager) return {};
    for (auto const& preset : manager->GetSystemPresets())
        if (auto const found = preset.GetPreset()) return found;
    for (auto const& preset : manager->GetUserPresets(false))
        if (auto const found = preset.GetPreset()) return found;
    return {};
}

UTF16String GetUserPresetsPath() { return RWT::foundation::AppUtils::GetUserPresetDir().FullPath(); }
UTF16String GetSystemUserPresetsPath() { return RWT::foundation::CPreferences::GetSystemPrefsDir().FullPath(); }
}  // namespace RWTBatch
