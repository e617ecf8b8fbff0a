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
UTF16String GetUserPresetsPath() { return RWT::foundation::AppUtils::GetUserPresetDir().FullPath(); }
UTF16String GetSystemUserPresetsPath() { return RWT::foundation::CPreferences::GetSystemPrefsDir().FullPath(); }
}  // namespace RWTBatch
