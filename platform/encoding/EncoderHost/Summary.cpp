/*
 * Describes Settings in up to three short texts for people to read: picture, sound and bitrate.
 * Summarize decides by the codec pointers which of them exist, and the helpers use those pointers
 * unchecked, so they may be called only for a half that has a codec. The helpers for picture and
 * sound leave a part empty when there is nothing to say, and Join drops it.
 */
#include "platform/encoding/EncoderHost/Summary.h"

#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/PresetTexts.h"

namespace EncoderHost {
namespace {
using qelcore::ZString;

// An empty part takes its comma with it: "A", "" and "B" give "A, B".
UTF16String Join(std::vector<UTF16String> const& parts) {
    UTF16String text;
    for (UTF16String const& part : parts)
        if (!part.empty()) text += (text.empty() ? u"" : u", ") + part;
    return text;
}

UTF16String VideoSummary(Settings const& settings) {
    UTF16String const asSource = ZString("$$$/RWT/EncoderHost/AsSource=As Source");
    UTF16String codec = ZString(settings.video->name);
    if (settings.profile) codec += u" " + ZString(settings.profile->name);
    UTF16String fields;
    if (settings.fields == kFieldType_UpperFirst) fields = ZString("$$$/RWT/EncoderHost/UpperFirst=Upper Field First");
    if (settings.fields == kFieldType_LowerFirst) fields = ZString("$$$/RWT/EncoderHost/LowerFirst=Lower Field First");
    // A missing size is named "As Source", but a missing frame rate is just left out.
    return Join({codec, settings.width ? FrameText(settings) : asSource,
                 settings.frameRate == kFrameRate_None ? UTF16String() : GetFPSLocString(settings.frameRate), fields});
}

UTF16String AudioSummary(Settings const& settings) {
    // Other counts, such as 0 for "as the source", leave this empty.
    UTF16String channels;
    if (settings.channels == 1) channels = ZString("$$$/RWT/EncoderHost/Mono=Mono");
    if (settings.channels == 2) channels = ZString("$$$/RWT/EncoderHost/Stereo=Stereo");
    if (settings.channels == 6) channels = u"5.1";
    // A bit depth means that size follows from the samples, so it is shown in place of a bitrate.
    // Otherwise kbps become Mbps: 320 is shown as 0.32.
    UTF16String const size = settings.bits ? ZString("$$$/RWT/EncoderHost/BitDepth=@0 bit",
                                                     {qelcore::utility::NumberToString(settings.bits)})
                                           : GetBitrateMbpsLocString(settings.audioBitrate / 1000.0);
    return Join({ZString(settings.audio->name), size,
                 GetAudioHzLocString(FrameRate::FromFraction(settings.sampleRate, 1)), channels});
}

UTF16String BitrateSummary(Settings const& settings) {
    // The order of the cases matters. A bitrate of 8 with a limit of 12 shows both, 8 with 8 is
    // constant, and 8 with no limit or a lower one falls through to the plain number.
    if (settings.bitrate > 0 && settings.maxBitrate > settings.bitrate)
        return ZString("$$$/RWT/EncoderHost/RateWithLimit=@0, at most @1",
                       {GetBitrateMbpsLocString(settings.bitrate), GetBitrateMbpsLocString(settings.maxBitrate)});
    if (settings.bitrate > 0 && settings.maxBitrate == settings.bitrate)
        return ZString("$$$/RWT/EncoderHost/SteadyRate=constant @0", {GetBitrateMbpsLocString(settings.bitrate)});
    if (settings.bitrate > 0) return GetBitrateMbpsLocString(settings.bitrate);
    // Reached only without a bitrate. A codec that has no option for quality then gets an empty
    // text, as the number would mean nothing.
    if (!settings.video->quality.option) return {};
    return ZString("$$$/RWT/EncoderHost/QualityOf=Quality @0", {qelcore::utility::NumberToString(settings.quality)});
}
}  // namespace

EncoderSummary Summarize(Settings const& settings) {
    EncoderSummary summary;
    if (settings.video) summary.video = VideoSummary(settings);
    if (settings.audio) summary.audio = AudioSummary(settings);
    // This is the picture's bitrate only; that of the sound is already part of its own text.
    if (settings.video) summary.bitrate = BitrateSummary(settings);
    return summary;
}
}  // namespace EncoderHost
