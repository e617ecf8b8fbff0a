#pragma once

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/media/MF/ExporterParams.h"
#include "platform/media/ShortNames.h"

namespace EncoderHost {
// ticks a frame; negative: none is set
FrameRate GetFrameRateValue(Ref<MF::IExporterParamContainer> params);
// ticks a sample
FrameRate GetAudioFrameRateValue(Ref<MF::IExporterParamContainer> params);
// all 0: none is set
ZKL::ParamRect<int> GetFrameSize(Ref<MF::IExporterParamContainer> params);
// Mbps, of the picture or else the sound; 0: quality decides
double GetAverageBitRateValue(Ref<MF::IExporterParamContainer> params);
// "29.97 fps"
UTF16String GetFPSLocString(FrameRate rate);
// "48 kHz", below 1000 "800 Hz"
UTF16String GetAudioHzLocString(FrameRate rate);
// "1920x1080"
UTF16String GetFrameSizeLocString(ZKL::ParamRect<int> const& size);
// "12 Mbps", below 1 "256 kbps"
UTF16String GetBitrateMbpsLocString(double mbps);
}  // namespace EncoderHost
