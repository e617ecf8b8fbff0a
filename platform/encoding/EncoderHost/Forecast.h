#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Encoder.h"
#include "platform/encoding/EncoderHost/Footage.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/media/BE/MediaInfo.h"
#include "platform/media/ShortNames.h"

namespace EncoderHost {
// What a preset makes of a source.
struct Forecast {
    int width = 0, height = 0;  // 0: no picture
    PixelAspectRatio pixelAspect;
    FrameRate frameRate;
    FieldType fields = kFieldType_Progressive;
    int sampleRate = 0, channels = 0;  // 0: no sound
    double speed = 1;                  // 2: an assumed frame rate plays it twice as fast
    double bitrate = 0;                // Mbps, of picture and sound together; 0: nobody knows before the encode
    EncoderSummary summary;            // with these numbers in place of "As Source"
};
// `footage` may be null: the source is read as it says. Any thread, cheap.
Forecast GetForecast(IPresetRef preset, BE::IMediaInfo const& source, FootageOverrideSettings const* footage);
}  // namespace EncoderHost
