#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/ProxyPreset.h"
#include "platform/media/ML/Exporter.h"

namespace RWTBatch {
std::vector<EncoderHost::ProxyPreset> GetSystemProxyPresets(Ref<ML::IExporterModule> format);
std::vector<EncoderHost::ProxyPreset> GetUserProxyPresets(Ref<ML::IExporterModule> format, bool withIngest);
// EncoderHost::GetIngestPresets()
std::vector<EncoderHost::ProxyPreset> GetIngestProxyPresets();
// AppUtils::GetUserPresetDir()
UTF16String GetUserPresetsPath();
// CPreferences::GetSystemPrefsDir(): holds "PresetTree.xml"
UTF16String GetSystemUserPresetsPath();
// false: results lose the source's chapters
inline constexpr char const* kIncludeSourceCuePointsDefault = "IncludeSourceCuePoints";
}  // namespace RWTBatch
