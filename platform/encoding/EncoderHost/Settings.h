#pragma once

#include "platform/encoding/EncoderHost/Formats.h"
#include "platform/media/MF/ExporterParams.h"
#include "platform/media/ShortNames.h"

// What the parameters of a preset mean. Only this library reads it.
namespace EncoderHost {
// Checked against what the format and its codecs can do: a value that they cannot have counts as absent.
struct Settings {
    VideoCodec const* video = nullptr;  // null: no picture
    VideoProfile const* profile = nullptr;
    int width = 0, height = 0;  // 0: as the source
    bool fitsInside = false;    // the size is a box: pictures keep their shape in it, upright ones turn it
    PixelAspectRatio pixelAspect = kPixelAspectRatio_Unknown;
    FrameRate frameRate;  // kFrameRate_None: as the source
    FieldType fields = kFieldType_Progressive;
    double bitrate = 0, maxBitrate = 0;  // Mbps; 0: quality decides
    int quality = 0;

    AudioCodec const* audio = nullptr;  // null: no sound
    int sampleRate = 0;
    int channels = 0;      // 0: as the source
    int audioBitrate = 0;  // kbps
    int bits = 0;

    char const* PixelFormat() const;  // null: the last filter chooses
    bool KeepsAlpha() const;
    int GetSoundBitrate(int channels) const;  // kbps, as far as the codec takes it; 0: samples are stored as they are
};
// "1280x720", "up to 1280x720"; of a frame that has a size.
UTF16String FrameText(Settings const& settings);
Settings ReadSettings(Format const& format, MF::IExporterParamContainer const& params);
}  // namespace EncoderHost
