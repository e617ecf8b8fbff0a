#include "platform/encoding/EncoderHost/Forecast.h"

#include <algorithm>

#include "platform/encoding/EncoderHost/Picture.h"
#include "platform/encoding/EncoderHost/StoredPreset.h"
#include "platform/encoding/EncoderHost/Summary.h"

namespace EncoderHost {
namespace {
// Mbps; 0: quality decides.
double BitrateOf(Settings const& settings) {
    if (settings.video && settings.bitrate == 0) return 0;
    double bitrate = settings.video ? settings.bitrate : 0;
    if (settings.audio && settings.bits > 0)
        bitrate += double(settings.sampleRate) * settings.channels * settings.bits / 1'000'000;
    else if (settings.audio)
        bitrate += settings.GetSoundBitrate(settings.channels) / 1000.0;
    return bitrate;
}
}  // namespace

Forecast GetForecast(IPresetRef preset, BE::IMediaInfo const& source, FootageOverrideSettings const* footage) {
    Forecast forecast;
    auto const stored = preset.Query<StoredPreset>();
    if (!stored || !stored->GetFormat()) return forecast;
    Settings settings = stored->GetSettings();
    if (!source.hasVideo) settings.video = nullptr;
    if (!source.hasAudio) settings.audio = nullptr;
    if (settings.video) {
        Picture const picture = TargetPicture(*stored->GetFormat(), settings, SourcePicture(source, footage));
        forecast.width = settings.width = picture.width;
        forecast.height = settings.height = picture.height;
        forecast.pixelAspect = picture.pixelAspect;
        forecast.frameRate = settings.frameRate = picture.rate;
        forecast.fields = settings.fields = picture.fields;
        settings.fitsInside = false;
    }
    forecast.speed = AssumedSpeed(source, footage);
    if (settings.audio) {
        forecast.sampleRate = settings.sampleRate;
        if (settings.channels == 0) settings.channels = std::clamp(source.channels, 1, settings.audio->mostChannels);
        forecast.channels = settings.channels;
        settings.audioBitrate = settings.GetSoundBitrate(settings.channels);
    }
    forecast.bitrate = BitrateOf(settings);
    forecast.summary = Summarize(settings);
    return forecast;
}
}  // namespace EncoderHost
