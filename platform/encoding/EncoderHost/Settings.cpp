#include "platform/encoding/EncoderHost/Settings.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <optional>

#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/Picture.h"
#include "platform/encoding/EncoderHost/PresetTexts.h"

namespace EncoderHost {
namespace {
using qelcore::ZString, qelcore::utility::UTF8to16;
using Container = MF::IExporterParamContainer;
using Choices = std::vector<std::pair<UTF8String, UTF16String>>;

constexpr double kLeastRate = 1, kMostRate = 120;
constexpr int kUsualSampleRate = 48000, kUsualAudioBitrate = 192, kUsualBits = 24;

enum class Kind { kChoice, kNumber, kEvenNumber, kRatio, kRate };

struct Row {
    char const* id;
    char const* name;
    char const* absent;  // empty: it always has a value
    Kind kind = Kind::kChoice;
    double least = 0, most = 0;
};

constexpr std::array kRows{
    Row{"video.codec", "$$$/RWT/EncoderHost/VideoCodec=Video Codec", ""},
    Row{"video.profile", "$$$/RWT/EncoderHost/Profile=Profile", ""},
    Row{"video.width", "$$$/RWT/EncoderHost/Width=Width", "$$$/RWT/EncoderHost/AsSource=As Source", Kind::kEvenNumber,
        16, 8192},
    Row{"video.height", "$$$/RWT/EncoderHost/Height=Height", "$$$/RWT/EncoderHost/AsSource=As Source",
        Kind::kEvenNumber, 16, 8192},
    Row{"video.fit", "$$$/RWT/EncoderHost/SizeMeans=Other Shapes", "$$$/RWT/EncoderHost/BlackBars=Get Black Bars"},
    Row{"video.par", "$$$/RWT/EncoderHost/PixelAspect=Pixel Aspect Ratio",
        "$$$/RWT/EncoderHost/PixelAspectAuto=Automatic", Kind::kRatio},
    Row{"video.rate", "$$$/RWT/EncoderHost/FrameRate=Frame Rate", "$$$/RWT/EncoderHost/AsSource=As Source",
        Kind::kRate},
    Row{"video.fields", "$$$/RWT/EncoderHost/Fields=Fields", ""},
    Row{"video.bitrate", "$$$/RWT/EncoderHost/Bitrate=Bitrate (Mbps)",
        "$$$/RWT/EncoderHost/QualityDecides=Quality Decides", Kind::kNumber, 0.05, 800},
    Row{"video.max", "$$$/RWT/EncoderHost/MaxBitrate=Largest Bitrate (Mbps)", "$$$/RWT/EncoderHost/NoLimit=No Limit",
        Kind::kNumber, 0.05, 800},
    Row{"video.quality", "$$$/RWT/EncoderHost/Quality=Quality (Lower Is Better)", ""},
    Row{"audio.codec", "$$$/RWT/EncoderHost/AudioCodec=Audio Codec", ""},
    Row{"audio.rate", "$$$/RWT/EncoderHost/SampleRate=Sample Rate", ""},
    Row{"audio.channels", "$$$/RWT/EncoderHost/Channels=Channels", "$$$/RWT/EncoderHost/AsSource=As Source"},
    Row{"audio.bitrate", "$$$/RWT/EncoderHost/AudioBitrate=Bitrate", ""},
    Row{"audio.bits", "$$$/RWT/EncoderHost/Bits=Bits a Sample", ""},
};

constexpr auto kIDs = [] {
    std::array<char const*, kRows.size()> ids{};
    for (std::size_t i = 0; i < ids.size(); ++i) ids[i] = kRows[i].id;
    return ids;
}();

struct Codecs {
    VideoCodec const* video = nullptr;
    AudioCodec const* audio = nullptr;
};

// What an absent value means, where that is one of the choices.
UTF8String UsualValue(std::string_view id, Codecs const& codecs, Settings const& settings) {
    if (id == "video.par" && settings.width > 0) return "1:1";
    if (id == "video.profile") return codecs.video->profiles.front().key;
    if (id == "video.fields") return "progressive";
    if (id == "video.quality") return std::to_string(codecs.video->quality.usual);
    if (id == "audio.rate") return std::to_string(kUsualSampleRate);
    if (id == "audio.bitrate") return std::to_string(kUsualAudioBitrate);
    if (id == "audio.bits") return std::to_string(kUsualBits);
    return {};
}

template <class Codec> Codec const* Pick(std::vector<Codec const*> const& codecs, UTF8String const& key) {
    if (key.empty() || codecs.empty()) return nullptr;
    auto const found = std::ranges::find(codecs, key, [](Codec const* codec) { return UTF8String(codec->key); });
    return found == codecs.end() ? codecs.front() : *found;
}

Codecs PickCodecs(Format const& format, Container const& params) {
    return {Pick(format.video, params.Get("video.codec")), Pick(format.audio, params.Get("audio.codec"))};
}

std::optional<double> Number(std::string_view text) {
    double number = 0;
    auto const [stop, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc{} || stop != text.data() + text.size() || !std::isfinite(number)) return {};
    return number;
}

// "64:45", "30000/1001"
std::optional<std::pair<std::uint32_t, std::uint32_t>> Fraction(std::string_view text, char divider) {
    auto const middle = text.find(divider);
    if (middle == text.npos) return {};
    std::uint32_t numbers[2]{};
    std::string_view const parts[2]{text.substr(0, middle), text.substr(middle + 1)};
    for (int i = 0; i < 2; ++i) {
        auto const end = parts[i].data() + parts[i].size();
        auto const [stop, error] = std::from_chars(parts[i].data(), end, numbers[i]);
        if (error != std::errc{} || stop != end || numbers[i] == 0 || numbers[i] > 1'000'000) return {};
    }
    return std::pair{numbers[0], numbers[1]};
}

// Players of some films know the shape of the whole picture only.
bool HasShape(VideoCodec const& codec, Container const& params, UTF8String const& ratio) {
    auto const pixels = Fraction(ratio, ':');
    if (codec.hasWideShapes || !pixels || pixels->first == pixels->second) return true;
    double const width = Number(params.Get("video.width")).value_or(0);
    double const height = Number(params.Get("video.height")).value_or(0);
    double const shape = width / std::max(1.0, height) * pixels->first / pixels->second;
    return std::abs(shape - 4.0 / 3) < 0.01 || std::abs(shape - 16.0 / 9) < 0.01;
}

// What would fail, or come out as something else: it is not offered.
bool IsRefused(std::string_view id, Format const& format, Codecs const& codecs, Container const& params,
               UTF8String const& value) {
    if (id == "video.codec") return !IsInstalled(Pick(format.video, value)->encoder);
    if (id == "audio.codec") return !IsInstalled(Pick(format.audio, value)->encoder);
    if (id == "video.rate") return RateIn(format, FrameRateFromText(value)) != FrameRateFromText(value);
    if (id == "video.par") return !HasShape(*codecs.video, params, value);
    if (id != "audio.bitrate" || params.Get("audio.channels") != "1" || codecs.audio->mostOfOneChannel == 0)
        return false;
    return Number(value) > codecs.audio->mostOfOneChannel;
}

// Some settings mean something only beside others, or without them.
bool HasEffect(std::string_view id, Settings const& settings) {
    if (id == "video.fit") return settings.width > 0;
    if (id == "video.par") return !settings.fitsInside;
    if (id == "video.max") return settings.bitrate > 0;
    return id != "video.quality" || settings.bitrate == 0;
}

// Leaves the sizes and bitrates that the codec takes.
Row Narrowed(Row row, VideoCodec const* codec, Settings const& settings) {
    std::string_view const id = row.id;
    if (!codec || !id.starts_with("video.") || row.most == 0) return row;
    bool const isSize = row.kind == Kind::kEvenNumber;
    row.most = isSize ? codec->mostSize : codec->mostBitrate;
    if (isSize)
        row.least = id == "video.width" ? codec->leastWidth : codec->leastHeight;
    else
        row.least = std::max(codec->leastBitrate, id == "video.max" ? settings.bitrate : 0);
    return row;
}

template <class Codec> Choices CodecChoices(std::vector<Codec const*> const& codecs) {
    Choices choices;
    for (auto const* codec : codecs) choices.emplace_back(codec->key, ZString(codec->name));
    return choices;
}

Choices Numbers(std::vector<int> const& numbers, std::string_view unit) {
    Choices choices;
    for (int number : numbers)
        choices.emplace_back(std::to_string(number), UTF8to16(std::to_string(number).append(unit)));
    return choices;
}

Choices SampleRateChoices(AudioCodec const& codec) {
    Choices choices;
    for (int rate : codec.rates)
        choices.emplace_back(std::to_string(rate), GetAudioHzLocString(FrameRate{kTicksPerSecond / rate}));
    return choices;
}

Choices ChannelChoices(AudioCodec const& codec) {
    Choices choices{{"1", ZString("$$$/RWT/EncoderHost/Mono=Mono")},
                    {"2", ZString("$$$/RWT/EncoderHost/Stereo=Stereo")}};
    if (codec.mostChannels >= 6) choices.emplace_back("6", u"5.1");
    return choices;
}

Choices AudioBitrateChoices(AudioCodec const& codec) {
    std::vector<int> rates{64, 96, 128, 160, 192, 224, 256, 320, 384};
    std::erase_if(rates, [&](int rate) { return rate > codec.mostBitrate; });
    return Numbers(rates, " kbps");
}

Choices QualityChoices(QualityScale const& scale) {
    std::vector<int> steps;
    for (int step = scale.best; step <= scale.worst; ++step) steps.push_back(step);
    return Numbers(steps, "");
}

Choices FieldChoices() {
    return {{"progressive", ZString("$$$/RWT/EncoderHost/Progressive=Progressive")},
            {"upper", ZString("$$$/RWT/EncoderHost/UpperFirst=Upper Field First")},
            {"lower", ZString("$$$/RWT/EncoderHost/LowerFirst=Lower Field First")}};
}

Choices FitChoices() { return {{"inside", ZString("$$$/RWT/EncoderHost/FitInside=Fit Inside, Never Larger")}}; }

Choices ProfileChoices(VideoCodec const& codec) {
    Choices choices;
    for (auto const& profile : codec.profiles) choices.emplace_back(profile.key, ZString(profile.name));
    return choices;
}

Choices RateChoices() {
    Choices choices;
    for (char const* rate : {"10", "12", "12.5", "15", "24000/1001", "24", "25", "30000/1001", "30", "48", "50",
                             "60000/1001", "60", "100", "120"})
        choices.emplace_back(rate, GetFPSLocString(FrameRateFromText(rate)));
    return choices;
}

Choices RatioChoices() {
    Choices choices;
    for (char const* ratio : {"1:1", "8:9", "32:27", "16:15", "64:45", "4:3", "3:2", "2:1"})
        choices.emplace_back(ratio, UTF8to16(ratio));
    return choices;
}

// Where `values` are given, only they are allowed; ratios and rates may be others than those that a dialog offers.
// Nothing: the format has no such setting.
std::optional<Choices> ChoicesOf(std::string_view id, Format const& format, Codecs const& codecs) {
    VideoCodec const* video = codecs.video;
    AudioCodec const* audio = codecs.audio;
    auto const given = [](bool has, auto choices) { return has ? std::optional<Choices>(choices()) : std::nullopt; };
    if (id == "video.codec") return given(!format.video.empty(), [&] { return CodecChoices(format.video); });
    if (id == "audio.codec") return given(!format.audio.empty(), [&] { return CodecChoices(format.audio); });
    if (id.starts_with("video.") && !video) return {};
    if (id.starts_with("audio.") && !audio) return {};
    if (id == "video.profile") return given(!video->profiles.empty(), [&] { return ProfileChoices(*video); });
    if (id == "video.fields") return given(video->hasFields, FieldChoices);
    if (id == "video.quality") return given(video->quality.option, [&] { return QualityChoices(video->quality); });
    if (id == "video.bitrate" || id == "video.max") return given(video->hasBitrate, [] { return Choices(); });
    if (id == "video.fit") return FitChoices();
    if (id == "video.par") return given(video != format.squarePixels, RatioChoices);
    if (id == "video.rate") return RateChoices();
    if (id == "audio.rate") return SampleRateChoices(*audio);
    if (id == "audio.channels") return ChannelChoices(*audio);
    if (id == "audio.bitrate") return given(audio->mostBitrate > 0, [&] { return AudioBitrateChoices(*audio); });
    if (id == "audio.bits") return given(audio->mostBitrate == 0, [] { return Numbers({16, 24}, ""); });
    return Choices();
}

bool Allows(Row const& row, Choices const& choices, std::string_view text) {
    switch (row.kind) {
        case Kind::kRatio: return Fraction(text, ':').has_value();
        case Kind::kRate: return FrameRateFromText(text) != kFrameRate_None;
        case Kind::kChoice: return std::ranges::find(choices, text, &Choices::value_type::first) != choices.end();
        case Kind::kNumber:
        case Kind::kEvenNumber: break;
    }
    auto const number = Number(text);
    if (!number || *number < row.least || *number > row.most) return false;
    return row.kind == Kind::kNumber || std::fmod(*number, 2) == 0;
}

// Values that need another one beside them.
bool Fits(Row const& row, Container const& params) {
    std::string_view const id = row.id;
    if (id == "video.width") return Allows(row, {}, params.Get("video.height"));
    if (id == "video.height") return Allows(row, {}, params.Get("video.width"));
    if (id == "video.fit") return !params.Get("video.width").empty() && !params.Get("video.height").empty();
    if (id != "video.max") return true;
    auto const bitrate = Number(params.Get("video.bitrate"));
    return bitrate && Number(params.Get("video.max")).value_or(0) >= *bitrate;
}
}  // namespace

char const* Settings::PixelFormat() const {
    return profile && profile->pixelFormat ? profile->pixelFormat : video->pixelFormat;
}

bool Settings::KeepsAlpha() const { return video->keepsAlpha || (profile && profile->keepsAlpha); }

int Settings::GetSoundBitrate(int soundChannels) const {
    int const most = audio->mostOfOneChannel > 0 ? audio->mostOfOneChannel * soundChannels : audio->mostBitrate;
    return std::min(audioBitrate, most);
}

UTF16String FrameText(Settings const& settings) {
    return GetFrameSizeLocString({0, 0, settings.width, settings.height}, settings.fitsInside);
}

std::span<char const* const> ParameterIDs() { return kIDs; }

UTF8String CheckedValue(Format const& format, Container const& params, std::string_view id) {
    UTF8String value = params.Get(UTF8String(id));
    if (value.empty()) return {};
    auto const row = std::ranges::find(kRows, id, &Row::id);
    if (row == kRows.end()) return {};
    auto const choices = ChoicesOf(id, format, PickCodecs(format, params));
    bool const allowed = choices && Allows(*row, *choices, value) && Fits(*row, params);
    return allowed ? value : UTF8String();
}

FrameRate FrameRateFromText(std::string_view text) {
    double frames = 0;
    FrameRate rate;
    if (auto const fraction = Fraction(text, '/')) {
        frames = double(fraction->first) / fraction->second;
        rate = FrameRate::FromFraction(fraction->first, fraction->second);
    } else if (auto const number = Number(text)) {
        frames = *number;
        rate = {std::llround(kTicksPerSecond / std::max(frames, kLeastRate))};
    }
    return frames >= kLeastRate && frames <= kMostRate ? rate : kFrameRate_None;
}

Settings ReadSettings(Format const& format, Container const& params) {
    auto const text = [&](char const* id) { return CheckedValue(format, params, id); };
    auto const number = [&](char const* id, double absent) { return Number(text(id)).value_or(absent); };
    auto const codecs = PickCodecs(format, params);

    Settings settings;
    if (VideoCodec const* video = settings.video = codecs.video) {
        if (!video->profiles.empty()) {
            auto const found = std::ranges::find(video->profiles, text("video.profile"),
                                                 [](VideoProfile const& profile) { return UTF8String(profile.key); });
            settings.profile = found == video->profiles.end() ? &video->profiles.front() : &*found;
        }
        settings.width = int(number("video.width", 0));
        settings.height = int(number("video.height", 0));
        if (!settings.width || !settings.height) settings.width = settings.height = 0;
        settings.fitsInside = settings.width && !text("video.fit").empty();
        if (auto const ratio = Fraction(text("video.par"), ':'))
            settings.pixelAspect = {ratio->first, ratio->second};
        else if (settings.width)
            settings.pixelAspect = kPixelAspectRatio_Square;
        settings.frameRate = FrameRateFromText(text("video.rate"));
        UTF8String const fields = text("video.fields");
        if (fields == "upper") settings.fields = kFieldType_UpperFirst;
        if (fields == "lower") settings.fields = kFieldType_LowerFirst;
        settings.bitrate = number("video.bitrate", 0);
        settings.maxBitrate = settings.bitrate > 0 ? number("video.max", 0) : 0;
        settings.quality = int(number("video.quality", video->quality.usual));
    }
    if (AudioCodec const* audio = settings.audio = codecs.audio) {
        settings.sampleRate = int(number("audio.rate", kUsualSampleRate));
        settings.channels = int(number("audio.channels", 0));
        settings.audioBitrate = int(number("audio.bitrate", audio->mostBitrate > 0 ? kUsualAudioBitrate : 0));
        settings.bits = int(number("audio.bits", audio->mostBitrate > 0 ? 0 : kUsualBits));
    }
    return settings;
}

std::vector<Parameter> GetParameters(Ref<ML::IExporterModule> format, Ref<Container> params) {
    std::vector<Parameter> parameters;
    Format const* found = FindFormat(format);
    if (!found || !params) return parameters;
    auto const codecs = PickCodecs(*found, *params);
    Settings const settings = ReadSettings(*found, *params);
    for (Row const& usualRow : kRows) {
        Row const row = Narrowed(usualRow, codecs.video, settings);
        auto choices = ChoicesOf(row.id, *found, codecs);
        if (!choices || !HasEffect(row.id, settings)) continue;
        UTF8String const value = CheckedValue(*found, *params, row.id);
        std::erase_if(*choices, [&](auto const& choice) {
            return choice.first != value && IsRefused(row.id, *found, codecs, *params, choice.first);
        });
        auto const at = [&](UTF8String const& key) {
            return std::ranges::find(*choices, key, &Choices::value_type::first);
        };
        // A stored value stands in the list even when it is none of the usual ones.
        if (!value.empty() && !choices->empty() && at(value) == choices->end())
            choices->emplace_back(value, UTF8to16(value));

        UTF16String absent = ZString(row.absent);
        if (auto const usual = at(UsualValue(row.id, codecs, settings)); usual != choices->end()) {
            absent = usual->second;
            if (usual->first != value) choices->erase(usual);
        }
        parameters.push_back({row.id, ZString(row.name), absent, std::move(*choices), row.least, row.most});
    }
    // Only a format with both can do without one of them.
    if (!found->needsPicture && !found->video.empty() && !found->audio.empty()) {
        for (Parameter& parameter : parameters) {
            if (parameter.id == "video.codec") parameter.absent = ZString("$$$/RWT/EncoderHost/NoPicture=No Picture");
            if (parameter.id == "audio.codec") parameter.absent = ZString("$$$/RWT/EncoderHost/NoSound=No Sound");
        }
    }
    return parameters;
}
}  // namespace EncoderHost
