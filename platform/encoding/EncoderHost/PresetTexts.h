#pragma once

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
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
// Mbps, of the picture or else the sound; 0: quality decides.
double GetAverageBitRateValue(Ref<MF::IExporterParamContainer> params);

UTF16String GetFPSLocString(FrameRate rate);                         // "29.97 fps"
UTF16String GetAudioHzLocString(FrameRate rate);                     // "48 kHz", below 1000 "800 Hz"
UTF16String GetFrameSizeLocString(ZKL::ParamRect<int> const& size);  // "1920x1080"
UTF16String GetBitrateMbpsLocString(double mbps);                    // "12 Mbps", below 1 "256 kbps"
}  // namespace EncoderHost
