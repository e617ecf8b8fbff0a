#pragma once

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/media/MF/ExporterParams.h"
#include "platform/media/ShortNames.h"

// What lists show about a preset's parameters.
namespace EncoderHost {
// Ticks a frame; negative: none is set.
FrameRate GetFrameRateValue(Ref<MF::IExporterParamContainer> params);
// Ticks a sample.
FrameRate GetAudioFrameRateValue(Ref<MF::IExporterParamContainer> params);
// All 0: none is set.
ZKL::ParamRect<int> GetFrameSize(Ref<MF::IExporterParamContainer> params);
// The size is a box into which pictures of all shapes are made to fit.
bool GetFitsInside(Ref<MF::IExporterParamContainer> params);
// Mbps, of the picture or else the sound; 0: quality decides.
double GetAverageBitRateValue(Ref<MF::IExporterParamContainer> params);

// What a preset file names as the delivery folder although it is no full path; such a folder is not used.
UTF16String GetUnusableDeliveryFolder(IPreset const& preset);
inline constexpr char const* ZPresetDeliversNowhere =
    "$$$/RWT/EncoderHost/DeliversNowhere=No copies are delivered: \"@0\" is no full path to a folder.";

UTF16String GetFPSLocString(FrameRate rate);      // "29.97 fps"
UTF16String GetAudioHzLocString(FrameRate rate);  // "48 kHz", below 1000 "800 Hz"
// "1920x1080", "up to 1920x1080"
UTF16String GetFrameSizeLocString(ZKL::ParamRect<int> const& size, bool fitsInside = false);
UTF16String GetBitrateMbpsLocString(double mbps);  // "12 Mbps", below 1 "256 kbps"
}  // namespace EncoderHost
