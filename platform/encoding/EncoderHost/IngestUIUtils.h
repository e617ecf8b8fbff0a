#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Preset.h"

// the namespace of the Parts; the file stands here because it knows presets
namespace RWT::foundation::IngestUIUtils {
inline constexpr char const* kZIngest_FormatName = "$$$/RWT/Foundation/Ingest/FormatName=Ingest";
// always the text of that key
UTF16String MakeIngestFormatString(EncoderHost::IPresetRef preset);
// name, "Copy to: …", "Encode with: <format>, <preset>"
UTF16String MakeIngestToolTip(EncoderHost::IPresetRef preset);
}  // namespace RWT::foundation::IngestUIUtils
