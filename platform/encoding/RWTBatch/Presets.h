#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/ProxyPreset.h"
#include "platform/encoding/foundation/Preference.h"
#include "platform/media/ML/Exporter.h"

namespace RWTBatch {
std::vector<EncoderHost::ProxyPreset> GetSystemProxyPresets(Ref<ML::IExporterModule> format);
std::vector<EncoderHost::ProxyPreset> GetUserProxyPresets(Ref<ML::IExporterModule> format, bool withIngest);
std::vector<EncoderHost::ProxyPreset> GetIngestProxyPresets();
// The first one of a format that can be read; the system's come before the user's.
EncoderHost::IPresetRef GetFirstPreset(Ref<ML::IExporterModule> const& format);
UTF16String GetUserPresetsPath();
// Holds the preset tree.
UTF16String GetSystemUserPresetsPath();
// The preference that decides whether results keep the source's chapters.
inline constexpr RWT::foundation::Preference<bool> kIncludeSourceCuePointsDefault{"IncludeSourceCuePoints", true};
}  // namespace RWTBatch
