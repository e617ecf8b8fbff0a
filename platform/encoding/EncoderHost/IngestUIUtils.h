#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Preset.h"

// Texts about ingest presets for queue and preset browser. They stand in this folder because they know presets.
namespace RWT::foundation::IngestUIUtils {
inline constexpr char const* kZIngest_FormatName = "$$$/RWT/Foundation/Ingest/FormatName=Ingest";

// Always the text of that key.
UTF16String MakeIngestFormatString(EncoderHost::IPresetRef preset);
// A line each: name, "Copy to: …", "Encode with: <format>, <preset>".
UTF16String MakeIngestToolTip(EncoderHost::IPresetRef preset);
}  // namespace RWT::foundation::IngestUIUtils
