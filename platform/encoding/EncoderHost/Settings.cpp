/*
 * Turns the text values of a preset's parameters into typed Settings, and answers a few questions
 * that depend on codec and profile together. ReadSettings finds the codecs by their keys first,
 * since the profile is looked up within the video codec and the other numbers count only beside a
 * codec. A half whose codec is not found keeps its defaults.
 */
#include "platform/encoding/EncoderHost/Settings.h"

#include <algorithm>

#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Parameters.h"
#include "platform/encoding/EncoderHost/PresetTexts.h"

namespace EncoderHost {
using qelcore::ZString;

// The profile's own format goes before that of the codec. Without one, `video` must be set.
char const* Settings::PixelFormat() const {
    return profile && profile->pixelFormat ? profile->pixelFormat : video->pixelFormat;
}

bool Settings::KeepsAlpha() const { return video->keepsAlpha || (profile && profile->keepsAlpha); }

int Settings::GetSoundBitrate(int soundChannels) const {
    // A limit for one channel goes before the total one: with 256 for a channel, stereo may have
    // 512, so 640 becomes 512. The number of channels must be the real one here, as 0 would make
    // that limit 0.
    int const most = audio->mostOfOneChannel > 0 ? audio->mostOfOneChannel * soundChannels : audio->mostBitrate;
    return std::min(audioBitrate, most);
}

UTF16String FrameText(Settings const& settings) {
    return GetFrameSizeLocString({0, 0, settings.width, settings.height}, settings.fitsInside);
}

Settings ReadSettings(Format const& format, MF::IExporterParamContainer const& params) {
    auto const values = GetUsedValues(format, params);
    auto const text = [&](char const* id) { return values->Get(id); };
    // Text that is absent or no number becomes 0, which most fields of Settings take as "not
    // given".
    auto const number = [&](char const* id) { return NumberFromText(text(id)).value_or(0); };

    Settings settings;
    if (VideoCodec const* video = settings.video = PickCodec(format.video, text("video.codec"))) {
        auto const profile = std::ranges::find(video->profiles, text("video.profile"), &VideoProfile::key);
        // This points into the codec's own list of profiles. An unknown key leaves null.
        if (profile != video->profiles.end()) settings.profile = &*profile;
        settings.width = int(number("video.width"));
        settings.height = int(number("video.height"));
        settings.fitsInside = !text("video.fit").empty();
        if (auto const ratio = FractionFromText(text("video.par"), ':'))
            settings.pixelAspect = {ratio->first, ratio->second};
        settings.frameRate = FrameRateFromText(text("video.rate"));
        UTF8String const fields = text("video.fields");
        // Other texts leave the picture progressive.
        if (fields == "upper") settings.fields = kFieldType_UpperFirst;
        if (fields == "lower") settings.fields = kFieldType_LowerFirst;
        settings.bitrate = number("video.bitrate");
        settings.maxBitrate = number("video.max");
        settings.quality = int(number("video.quality"));
    }
    if ((settings.audio = PickCodec(format.audio, text("audio.codec")))) {
        settings.sampleRate = int(number("audio.rate"));
        settings.channels = int(number("audio.channels"));
        settings.audioBitrate = int(number("audio.bitrate"));
        settings.bits = int(number("audio.bits"));
    }
    return settings;
}
}  // namespace EncoderHost
