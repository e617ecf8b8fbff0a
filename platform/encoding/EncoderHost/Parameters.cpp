/*
 * Holds a table of preset parameters and uses it to check, complete and describe the values of a
 * preset against one format. A table row carries small functions that are asked with a view of the
 * format, the chosen codecs and the neighbouring values. Checking goes through the rows from top
 * to bottom and writes every answer back before the next row is judged, so a codec settles what
 * may follow it. Filling in defaults and listing parameters for display both start from values
 * checked in this way. The text readers at the end turn stored strings into numbers and frame
 * rates.
 */
#include "platform/encoding/EncoderHost/Parameters.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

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

// In frames per second, both ends included. FrameRateFromText turns what lies outside into
// kFrameRate_None.
constexpr double kLeastRate = 1, kMostRate = 120;

// What a value is judged by: the format, its codecs, and the values beside it.
struct Beside {
    // The members are initialized in the order of their declaration, and Has and Number read
    // `values`, so `channels` has to stay declared after it. The codecs are looked up once, here:
    // after a codec or the channel count changes in the container, a new Beside is needed. A codec
    // pointer is null when its value is empty or the format has no codec of that kind; an unknown
    // key yields the first codec of the format.
    Beside(Format const& itsFormat, Container const& itsValues, int channelsOfSource = 0)
        : format(itsFormat),
          values(itsValues),
          video(PickCodec(format.video, values.Get("video.codec"))),
          audio(PickCodec(format.audio, values.Get("audio.codec"))),
          channels(Has("audio.channels") ? int(Number("audio.channels")) : channelsOfSource) {}

    bool Has(char const* id) const { return !values.Get(id).empty(); }
    // Absent and unreadable both count as 0, so a caller that must tell them apart has to ask Has
    // as well.
    double Number(char const* id) const { return NumberFromText(values.Get(id)).value_or(0); }
    // Needs a video codec, since `video` is dereferenced without a test. Progressive, absent and
    // unknown values all give false.
    bool HasFields() const {
        UTF8String const fields = values.Get("video.fields");
        return video->hasFields && (fields == "upper" || fields == "lower");
    }

    // Only references are kept: the format and the container must outlive this object. Has and
    // Number therefore see later changes of the container, while the codecs and `channels` do not.
    Format const& format;
    Container const& values;
    VideoCodec const* const video;
    AudioCodec const* const audio;
    int const channels;  // 0: nobody knows yet
};

// Both ends belong to the range.
struct Range {
    double least = 0, most = 0;
};

// A parameter with all that sets it apart from the others. What is null is as usual.
struct Row {
    // Key of the value in the container. The part before the dot also decides which codec must be
    // present before the row's functions are asked, see IsThere.
    char const* id;
    char const* name;
    char const* absent = "";  // what no value means; empty: `usual` tells, or it always has one
    // False: the format cannot do without a value.
    bool (*canBeAbsent)(Beside const&) = nullptr;
    // False: the format or the codec has no such setting.
    bool (*isThere)(Beside const&) = nullptr;
    // Some settings mean something only beside others, or without them.
    bool (*hasEffect)(Beside const&) = nullptr;
    // What a user chooses from. Null: any number of the range.
    Choices (*choices)(Beside const&) = nullptr;
    // The limits shown to the user. They do not check anything by themselves: a row with a range
    // but no choices needs `taken`, because Taken would otherwise call the null `choices`.
    Range (*range)(Beside const&) = nullptr;
    // The choice that an absent value means.
    UTF8String (*usual)(Beside const&) = nullptr;
    // What the encoder makes of a value; nothing: it does not take it. Null: it takes the choices, and no others.
    UTF8String (*taken)(Beside const&, UTF8String const& value) = nullptr;
};

// to_chars writes the shortest text that reads back as the same number, with a point in every
// locale, so NumberFromText can read it again. 32 characters are enough for any double in this
// form.
UTF8String ToText(double number) {
    char text[32];
    return {text, std::to_chars(text, text + sizeof text, number).ptr};
}

// Only a format with picture and sound can do without one of them.
bool HasBoth(Beside const& beside) {
    Format const& format = beside.format;
    return !format.needsPicture && !format.video.empty() && !format.audio.empty();
}

// Codecs that this machine lacks are not offered, but a preset that has one keeps it.
template <class Codec> Choices CodecChoices(std::vector<Codec const*> const& codecs, Codec const* present) {
    // `present` may be null, when no codec is chosen; then only the installed ones are listed.
    Choices choices;
    for (Codec const* codec : codecs)
        if (codec == present || IsInstalled(codec->encoder)) choices.emplace_back(codec->key, ZString(codec->name));
    return choices;
}

// An unknown key is not dropped but becomes the key of the format's first codec, by way of
// PickCodec. The result is empty only when the value or the list is empty.
template <class Codec> UTF8String KnownCodec(std::vector<Codec const*> const& codecs, UTF8String const& value) {
    Codec const* const codec = PickCodec(codecs, value);
    return codec ? codec->key : UTF8String();
}

// The unit is only for display and stays out of the key: 192 with " kbps" is stored as "192" and
// shown as "192 kbps".
Choices Numbers(std::vector<int> const& numbers, std::string_view unit) {
    Choices choices;
    for (int number : numbers)
        choices.emplace_back(std::to_string(number), UTF8to16(std::to_string(number).append(unit)));
    return choices;
}

Choices ProfileChoices(Beside const& beside) {
    Choices choices;
    for (VideoProfile const& profile : beside.video->profiles) choices.emplace_back(profile.key, ZString(profile.name));
    return choices;
}

// A single entry suffices, because the other way of scaling, with black bars, is what the absent
// value means.
Choices FitChoices(Beside const&) {
    return {{"inside", ZString("$$$/RWT/EncoderHost/FitInside=Fit Inside, Never Enlarge")}};
}

Choices RatioChoices(Beside const&) {
    Choices choices;
    for (char const* ratio : {"1:1", "8:9", "32:27", "16:15", "64:45", "4:3", "3:2", "2:1"})
        choices.emplace_back(ratio, UTF8to16(ratio));
    return choices;
}

// These spellings are the stored keys. TakenRate also searches here, so that a rate it had to
// change gets the spelling that the list offers, such as "30000/1001".
constexpr std::array kUsualRates{"10", "12", "12.5", "15",         "24000/1001", "24",  "25", "30000/1001",
                                 "30", "48", "50",   "60000/1001", "60",         "100", "120"};

Choices RateChoices(Beside const&) {
    Choices choices;
    for (char const* rate : kUsualRates) choices.emplace_back(rate, GetFPSLocString(FrameRateFromText(rate)));
    return choices;
}

// HasFields compares with the keys "upper" and "lower"; a change here has to be made there too.
Choices FieldChoices(Beside const&) {
    return {{"progressive", ZString("$$$/RWT/EncoderHost/Progressive=Progressive")},
            {"upper", ZString("$$$/RWT/EncoderHost/UpperFirst=Upper Field First")},
            {"lower", ZString("$$$/RWT/EncoderHost/LowerFirst=Lower Field First")}};
}

// Runs upward from the best number to the worst. OnScale takes the first and last entries as the
// ends of the scale and so relies on this order.
Choices QualityChoices(Beside const& beside) {
    std::vector<int> steps;
    for (int step = beside.video->quality.best; step <= beside.video->quality.worst; ++step) steps.push_back(step);
    return Numbers(steps, "");
}

// The display function gets the rate as the length of one sample in ticks, while the key is the
// plain number of samples per second.
Choices SampleRateChoices(Beside const& beside) {
    Choices choices;
    for (int rate : beside.audio->rates)
        choices.emplace_back(std::to_string(rate), GetAudioHzLocString(FrameRate{kTicksPerSecond / rate}));
    return choices;
}

Choices ChannelChoices(Beside const& beside) {
    Choices choices{{"1", ZString("$$$/RWT/EncoderHost/Mono=Mono")},
                    {"2", ZString("$$$/RWT/EncoderHost/Stereo=Stereo")}};
    // 5.1 is six channels, hence the key "6". A codec with fewer does not offer it, and a stored
    // "6" then becomes absent, which means as the source.
    if (beside.audio->mostChannels >= 6) choices.emplace_back("6", u"5.1");
    return choices;
}

// The lower limit for mono counts only if the codec states one and the channel count is known to
// be 1; an unknown count, 0, gets the general limit. With 256 as the limit for one channel, 320
// and 384 drop out, and OnScale then turns a stored "320" into "256". The list must stay ascending
// for that.
Choices AudioBitrateChoices(Beside const& beside) {
    AudioCodec const& codec = *beside.audio;
    bool const isMono = beside.channels == 1 && codec.mostOfOneChannel > 0;
    std::vector<int> rates{64, 96, 128, 160, 192, 224, 256, 320, 384};
    std::erase_if(rates, [&](int rate) { return rate > (isMono ? codec.mostOfOneChannel : codec.mostBitrate); });
    return Numbers(rates, " kbps");
}

Range BitrateRange(Beside const& beside) { return {beside.video->leastBitrate, beside.video->mostBitrate}; }

// Beyond the end of a scale, its end is meant.
UTF8String OnScale(Choices const& scale, UTF8String const& value) {
    // The scale must be ascending. On one from 64 to 384, "500" becomes "384" and "10" becomes
    // "64", but "200", which lies between two steps, becomes absent rather than rounded. Between
    // the ends the text itself is compared, so "192.0" is not found either.
    auto const number = NumberFromText(value);
    if (!number || scale.empty()) return {};
    if (*number < NumberFromText(scale.front().first)) return scale.front().first;
    if (*number > NumberFromText(scale.back().first)) return scale.back().first;
    return std::ranges::find(scale, value, &Choices::value_type::first) == scale.end() ? UTF8String() : value;
}

// A remainder of exactly 0 also rules out fractions: 1080 passes, 1081 and 1080.5 do not.
bool IsEvenIn(Range const& range, UTF8String const& value) {
    auto const number = NumberFromText(value);
    return number && *number >= range.least && *number <= range.most && std::fmod(*number, 2) == 0;
}

Range WidthRange(Beside const& beside) { return {double(beside.video->leastWidth), double(beside.video->mostSize)}; }
Range HeightRange(Beside const& beside) { return {double(beside.video->leastHeight), double(beside.video->mostSize)}; }

// A frame has both, or the size of the source.
bool HasSize(Beside const& beside) {
    // Judges the pair, so one bad number discards both. With 1920 by 1081 the width row is emptied
    // first, and the height then fails for want of a width.
    return IsEvenIn(WidthRange(beside), beside.values.Get("video.width")) &&
           IsEvenIn(HeightRange(beside), beside.values.Get("video.height"));
}

UTF8String TakenWidth(Beside const& beside, UTF8String const& value) { return HasSize(beside) ? value : UTF8String(); }

// Reads the height from the container instead of the argument; during checking the two are the
// same. The row of the fields comes later and is still unchecked here, but HasFields accepts only
// what that check would let through.
UTF8String TakenHeight(Beside const& beside, UTF8String const&) {
    if (!HasSize(beside)) return {};
    int const height = int(beside.Number("video.height"));
    return std::to_string(beside.video->GetWholeHeight(height, beside.HasFields()));
}

// Players of some films know the shape of the whole picture only.
UTF8String TakenRatio(Beside const& beside, UTF8String const& value) {
    // Square pixels pass with any codec, and so does every readable ratio where the codec has wide
    // shapes. Otherwise the picture as a whole must come out as 4:3 or 16:9: 720 by 576 with 64:45
    // gives 1.25 × 64 / 45 = 1.778 and is kept, while 8:9 gives 1.111 and becomes absent.
    auto const pixels = FractionFromText(value, ':');
    if (!pixels) return {};
    if (beside.video->hasWideShapes || pixels->first == pixels->second) return value;
    // Without a stored size the width counts as 0 and the divisor as 1, so the shape is 0 and
    // matches neither. Only square pixels remain then.
    double const shape =
        beside.Number("video.width") / std::max(1.0, beside.Number("video.height")) * pixels->first / pixels->second;
    bool const isKnown = std::abs(shape - 4.0 / 3) < 0.01 || std::abs(shape - 16.0 / 9) < 0.01;
    return isKnown ? value : UTF8String();
}

// Others than those of the list are fine too, where the format has them.
UTF8String TakenRate(Beside const& beside, UTF8String const& value) {
    FrameRate const wanted = FrameRateFromText(value);
    if (wanted == kFrameRate_None) return {};
    // The format may answer with another rate than the wanted one. If it agrees, the text stays as
    // the user spelled it; if not, the new rate is written as in kUsualRates or, when it is not
    // listed there, as a fraction.
    FrameRate const rate = RateIn(beside.format, wanted);
    if (rate == wanted) return value;
    auto const usual = std::ranges::find(kUsualRates, rate, FrameRateFromText);
    return usual == kUsualRates.end() ? FractionText(rate) : *usual;
}

// Zero, negative and unreadable values become absent instead of being raised to the least bitrate.
// Others are clamped, and one already within the range keeps its text.
UTF8String TakenBitrate(Beside const& beside, UTF8String const& value) {
    auto const number = NumberFromText(value);
    if (!number || *number <= 0) return {};
    auto const [least, most] = BitrateRange(beside);
    return *number < least || *number > most ? ToText(std::clamp(*number, least, most)) : value;
}

// One that has become too small is no limit: raised to the bitrate it would force a steady one on the film.
UTF8String TakenMaximum(Beside const& beside, UTF8String const& value) {
    // Relies on the bitrate row having been checked before, so `bitrate` is already within the
    // codec's range. For a bitrate of 20 and a codec that reaches 50, a maximum of 15 is dropped,
    // 20 and 30 stay, and 80 becomes 50. With a bitrate of 50 the 80 is dropped, since cutting it
    // to 50 would make the bitrate steady.
    double const maximum = NumberFromText(value).value_or(0), bitrate = beside.Number("video.bitrate");
    if (bitrate == 0 || maximum < bitrate) return {};
    double const most = beside.video->mostBitrate;
    if (maximum <= most) return value;
    return bitrate < most ? ToText(most) : UTF8String();
}

// A codec with 0 here has no bitrate to set, and the row disappears.
bool HasSoundBitrate(Beside const& beside) { return beside.audio->mostBitrate > 0; }

constexpr char const* kAsSource = "$$$/RWT/EncoderHost/AsSource=As Source";

// In the order in which they are shown and stored. A value may depend on those before it; only the size also depends
// on the fields.
std::array const kRows{
    Row{.id = "video.codec",
        .name = "$$$/RWT/EncoderHost/VideoCodec=Video Codec",
        .absent = "$$$/RWT/EncoderHost/NoPicture=No Picture",
        .canBeAbsent = HasBoth,
        .isThere = [](Beside const& beside) { return !beside.format.video.empty(); },
        .choices = [](Beside const& beside) { return CodecChoices(beside.format.video, beside.video); },
        .taken = [](Beside const& beside, UTF8String const& value) { return KnownCodec(beside.format.video, value); }},
    Row{.id = "video.profile",
        .name = "$$$/RWT/EncoderHost/Profile=Profile",
        .isThere = [](Beside const& beside) { return !beside.video->profiles.empty(); },
        .choices = ProfileChoices,
        .usual = [](Beside const& beside) { return UTF8String(beside.video->profiles.front().key); }},
    Row{.id = "video.width",
        .name = "$$$/RWT/EncoderHost/Width=Width",
        .absent = kAsSource,
        .range = WidthRange,
        .taken = TakenWidth},
    Row{.id = "video.height",
        .name = "$$$/RWT/EncoderHost/Height=Height",
        .absent = kAsSource,
        .range = HeightRange,
        .taken = TakenHeight},
    Row{.id = "video.fit",
        .name = "$$$/RWT/EncoderHost/SizeMeans=Scaling",
        .absent = "$$$/RWT/EncoderHost/BlackBars=Fit with Black Bars",
        .hasEffect = [](Beside const& beside) { return beside.Has("video.width"); },
        .choices = FitChoices,
        .taken = [](Beside const& beside,
                    UTF8String const&) { return UTF8String(beside.Has("video.width") ? "inside" : ""); }},
    Row{.id = "video.par",
        .name = "$$$/RWT/EncoderHost/PixelAspect=Pixel Aspect Ratio",
        .absent = "$$$/RWT/EncoderHost/PixelAspectAuto=Automatic",
        .isThere = [](Beside const& beside) { return beside.video != beside.format.squarePixels; },
        .hasEffect = [](Beside const& beside) { return !beside.Has("video.width") || !beside.Has("video.fit"); },
        .choices = RatioChoices,
        .usual = [](Beside const& beside) { return UTF8String(beside.Has("video.width") ? "1:1" : ""); },
        .taken = TakenRatio},
    Row{.id = "video.rate",
        .name = "$$$/RWT/EncoderHost/FrameRate=Frame Rate",
        .absent = kAsSource,
        .choices = RateChoices,
        .taken = TakenRate},
    Row{.id = "video.fields",
        .name = "$$$/RWT/EncoderHost/Fields=Fields",
        .isThere = [](Beside const& beside) { return beside.video->hasFields; },
        .choices = FieldChoices,
        .usual = [](Beside const&) { return UTF8String("progressive"); }},
    Row{.id = "video.bitrate",
        .name = "$$$/RWT/EncoderHost/Bitrate=Bitrate (Mbps)",
        .absent = "$$$/RWT/EncoderHost/QualityDecides=Quality Decides",
        .isThere = [](Beside const& beside) { return beside.video->hasBitrate; },
        .range = BitrateRange,
        .taken = TakenBitrate},
    Row{.id = "video.max",
        .name = "$$$/RWT/EncoderHost/MaxBitrate=Maximum Bitrate (Mbps)",
        .absent = "$$$/RWT/EncoderHost/NoLimit=No Limit",
        .isThere = [](Beside const& beside) { return beside.video->hasBitrate && beside.video->takesMaximum; },
        .hasEffect = [](Beside const& beside) { return beside.Has("video.bitrate"); },
        .range = BitrateRange,
        .taken = TakenMaximum},
    Row{.id = "video.quality",
        .name = "$$$/RWT/EncoderHost/Quality=Quality (Lower Is Better)",
        .isThere = [](Beside const& beside) { return beside.video->quality.option != nullptr; },
        .hasEffect = [](Beside const& beside) { return !beside.Has("video.bitrate"); },
        .choices = QualityChoices,
        .usual = [](Beside const& beside) { return std::to_string(beside.video->quality.usual); },
        .taken = [](Beside const& beside, UTF8String const& value) { return OnScale(QualityChoices(beside), value); }},
    Row{.id = "audio.codec",
        .name = "$$$/RWT/EncoderHost/AudioCodec=Audio Codec",
        .absent = "$$$/RWT/EncoderHost/NoSound=No Sound",
        .canBeAbsent = HasBoth,
        .isThere = [](Beside const& beside) { return !beside.format.audio.empty(); },
        .choices = [](Beside const& beside) { return CodecChoices(beside.format.audio, beside.audio); },
        .taken = [](Beside const& beside, UTF8String const& value) { return KnownCodec(beside.format.audio, value); }},
    Row{.id = "audio.rate",
        .name = "$$$/RWT/EncoderHost/SampleRate=Sample Rate",
        .choices = SampleRateChoices,
        .usual = [](Beside const&) { return UTF8String("48000"); }},
    Row{.id = "audio.channels",
        .name = "$$$/RWT/EncoderHost/Channels=Channels",
        .absent = kAsSource,
        .choices = ChannelChoices},
    Row{.id = "audio.bitrate",
        .name = "$$$/RWT/EncoderHost/AudioBitrate=Bitrate",
        .isThere = HasSoundBitrate,
        .choices = AudioBitrateChoices,
        .usual = [](Beside const&) { return UTF8String("192"); },
        .taken = [](Beside const& beside,
                    UTF8String const& value) { return OnScale(AudioBitrateChoices(beside), value); }},
    Row{.id = "audio.bits",
        .name = "$$$/RWT/EncoderHost/Bits=Bit Depth",
        .isThere = [](Beside const& beside) { return beside.audio->encoderOf16 != nullptr; },
        .choices =
            [](Beside const&) {
                return Numbers({16, 24}, "");
            },
        .usual = [](Beside const&) { return UTF8String("24"); }},
};

// The codec itself can be chosen also while there is none.
bool IsThere(Row const& row, Beside const& beside) {
    // This test is what lets the functions of the other rows dereference `video` or `audio`
    // without asking for null: a row is put to its own `isThere` only when the codec of its group
    // exists. The codec rows get there without one, so their functions must be able to cope with a
    // null codec.
    std::string_view const id = row.id;
    bool const hasCodec =
        id.ends_with(".codec") || (id.starts_with("video.") ? bool(beside.video) : bool(beside.audio));
    return hasCodec && (!row.isThere || row.isThere(beside));
}

// An empty result means absent. Values of a row that is not there are cleared, so without a video
// codec nothing of the picture's settings survives checking.
UTF8String Taken(Row const& row, Beside const& beside, UTF8String const& value) {
    if (value.empty() || !IsThere(row, beside)) return {};
    if (row.taken) return row.taken(beside, value);
    // Rows without `taken` come here and must have `choices`. The text has to match a key exactly;
    // nothing is moved to a neighbour.
    Choices const choices = row.choices(beside);
    return std::ranges::find(choices, value, &Choices::value_type::first) == choices.end() ? UTF8String() : value;
}

// Expects values that have been checked and a row for which IsThere holds, because the row's
// functions use the codec at once.
Parameter Describe(Row const& row, Beside const& beside) {
    UTF8String const value = beside.values.Get(row.id);
    // When the format cannot do without the value, the text for its absence stays empty.
    bool const canBeAbsent = !row.canBeAbsent || row.canBeAbsent(beside);
    Parameter parameter{row.id, ZString(row.name), ZString(canBeAbsent ? row.absent : ""), value};
    if (row.range) {
        Range const range = row.range(beside);
        parameter.least = range.least;
        parameter.most = range.most;
    }
    if (!row.choices) return parameter;
    // A reference into the result, so erasing and adding below change the list that is returned.
    Choices& choices = parameter.values = row.choices(beside);
    // What would fail, or come out as something else, is not offered.
    std::erase_if(choices, [&](auto const& choice) { return Taken(row, beside, choice.first) != choice.first; });
    // Searches anew at each call, because erasing and adding make earlier iterators invalid.
    auto const at = [&](UTF8String const& key) { return std::ranges::find(choices, key, &Choices::value_type::first); };
    // A stored value stands in the list even when it is none of the usual ones.
    if (!value.empty() && at(value) == choices.end()) choices.emplace_back(value, UTF8to16(value));
    // The choice that absence stands for would otherwise appear twice. For the fields,
    // "Progressive" becomes the text of the absent value and leaves the list, unless "progressive"
    // is stored explicitly; then it stays, so that the current value can be found. A row without
    // `usual` searches for an empty key, which no list contains.
    if (auto const usual = at(row.usual ? row.usual(beside) : UTF8String()); usual != choices.end()) {
        parameter.absent = usual->second;
        if (usual->first != value) choices.erase(usual);
    }
    return parameter;
}
}  // namespace

// Built at the first call and kept until the program ends, so the returned span stays valid.
std::span<char const* const> ParameterIDs() {
    static auto const ids = [] {
        std::array<char const*, kRows.size()> all{};
        std::ranges::transform(kRows, all.begin(), &Row::id);
        return all;
    }();
    return ids;
}

Ref<Container> GetCheckedValues(Format const& format, Container const& params, int channelsOfSource) {
    Ref<Container> const values = params.Copy();
    // The order of the table matters: later rows read what earlier ones have just written. Beside
    // is built anew for every row because it resolves the codecs and the channel count in its
    // constructor. If an unknown codec key is replaced by the first codec, the size, rate and
    // bitrate below are judged by that codec.
    for (Row const& row : kRows)
        values->Set(row.id, Taken(row, Beside(format, *values, channelsOfSource), values->Get(row.id)));
    return values;
}

// Checks first and fills in afterwards, so a value rejected by the check also gets its usual one:
// an audio bitrate of "200" is cleared and then becomes "192". Codecs, size and frame rate have no
// `usual` and stay absent. The source's channel count is not known here, so the mono limit applies
// only if the preset itself says one channel.
Ref<Container> GetUsedValues(Format const& format, Container const& params) {
    Ref<Container> const values = GetCheckedValues(format, params);
    for (Row const& row : kRows) {
        Beside const beside(format, *values);
        // `hasEffect` is not asked: a quality is filled in even beside a bitrate.
        if (row.usual && !beside.Has(row.id) && IsThere(row, beside)) values->Set(row.id, row.usual(beside));
    }
    return values;
}

std::vector<Parameter> GetParameters(Ref<ML::IExporterModule> format, Ref<Container> params, int channelsOfSource) {
    std::vector<Parameter> parameters;
    Format const* found = FindFormat(format);
    // An unknown format or null parameters give an empty list, not an error.
    if (!found || !params) return parameters;
    Ref<Container> const values = GetCheckedValues(*found, *params, channelsOfSource);
    // One Beside serves all rows here, since the values no longer change.
    Beside const beside(*found, *values, channelsOfSource);
    // Rows without effect are left out of the list, though their values remain stored. With a
    // bitrate, for example, the maximum appears and the quality disappears.
    for (Row const& row : kRows)
        if (IsThere(row, beside) && (!row.hasEffect || row.hasEffect(beside)))
            parameters.push_back(Describe(row, beside));
    return parameters;
}

void ChangeParameter(Ref<Container> params, UTF8String const& id, UTF8String const& value) {
    // Both old numbers must be read before Set, which may overwrite either of them; their relation
    // decides what happens to the maximum.
    double const before = NumberFromText(params->Get("video.bitrate")).value_or(0);
    double const maximum = NumberFromText(params->Get("video.max")).value_or(0);
    params->Set(id, value);
    double const bitrate = NumberFromText(params->Get("video.bitrate")).value_or(0);
    // Only a new bitrate moves the maximum, and only if there was a bitrate and a maximum not
    // below it. An absent maximum counts as 0 and ends here too.
    if (id != "video.bitrate" || before <= 0 || bitrate <= 0 || maximum < before) return;
    // A steady bitrate stays steady, and any other one does not become so by itself.
    if (bitrate < maximum && before < maximum) return;
    // Keeps the old proportion, rounded to hundredths. From 20 with a maximum of 30, a bitrate of
    // 25 leaves the 30 alone, but 40 raises it to 60. From a steady 20 and 20, a bitrate of 10
    // gives 10 and 10. The codec's own limit is not regarded here; GetCheckedValues applies it.
    params->Set("video.max", ToText(std::round(bitrate * maximum / before * 100) / 100));
}

std::optional<double> NumberFromText(std::string_view text) {
    double number = 0;
    auto const [stop, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be a number, so "12.5" is read but "12,5", "12 " and an empty text are
    // not. from_chars also accepts "inf" and "nan", which the last test turns away.
    if (error != std::errc{} || stop != text.data() + text.size() || !std::isfinite(number)) return {};
    return number;
}

// Both numbers must be whole and from 1 to 1,000,000, so callers can divide by either. The text is
// split at the first divider, and "4:3:2" fails because the second part is not read to its end.
// The fraction is not reduced: "2:2" gives 2 and 2.
std::optional<std::pair<std::uint32_t, std::uint32_t>> FractionFromText(std::string_view text, char divider) {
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

// A fraction is tried first because it keeps rates such as 30000/1001 exact. A text like "24/0"
// fails there, fails again as a number because of the slash, and leaves `frames` at 0, which the
// last line rejects.
FrameRate FrameRateFromText(std::string_view text) {
    double frames = 0;
    FrameRate rate;
    if (auto const fraction = FractionFromText(text, '/')) {
        frames = double(fraction->first) / fraction->second;
        rate = FrameRate::FromFraction(fraction->first, fraction->second);
    } else if (auto const number = NumberFromText(text)) {
        frames = *number;
        // The rate is the length of a frame in ticks. Raising `frames` to kLeastRate avoids a
        // division by zero; the result for such a number is discarded below, since `frames` itself
        // keeps its value.
        rate = {std::llround(kTicksPerSecond / std::max(frames, kLeastRate))};
    }
    return frames >= kLeastRate && frames <= kMostRate ? rate : kFrameRate_None;
}
}  // namespace EncoderHost
