#include "platform/encoding/EncoderHost/PresetTexts.h"

#include <charconv>
#include <cmath>

#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Parameters.h"

namespace EncoderHost {
namespace {
using qelcore::ZString, qelcore::UTF16OutputStream;
using Params = Ref<MF::IExporterParamContainer>;

double Number(Params const& params, char const* id) {
    UTF8String const text = params->Get(id);
    double number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

UTF16String WithDecimals(double number, double places) {
    UTF16OutputStream stream;
    stream << std::round(number * places) / places;
    return stream.Text();
}
}  // namespace

FrameRate GetFrameRateValue(Params params) {
    FrameRate const rate = FrameRateFromText(params->Get("video.rate"));
    return rate == kFrameRate_None ? FrameRate{-1} : rate;
}

FrameRate GetAudioFrameRateValue(Params params) {
    double const rate = params->Get("audio.rate").empty() ? 48000 : Number(params, "audio.rate");
    return params->Get("audio.codec").empty() || rate <= 0 ? FrameRate{-1}
                                                           : FrameRate{std::llround(kTicksPerSecond / rate)};
}

ZKL::ParamRect<int> GetFrameSize(Params params) {
    return {0, 0, int(Number(params, "video.width")), int(Number(params, "video.height"))};
}

bool GetFitsInside(Params params) { return !params->Get("video.fit").empty(); }

double GetAverageBitRateValue(Params params) {
    if (!params->Get("video.codec").empty()) return Number(params, "video.bitrate");
    return Number(params, "audio.bitrate") / 1000;
}

UTF16String GetFPSLocString(FrameRate rate) {
    return ZString("$$$/RWT/EncoderHost/FPS=@0 fps", {WithDecimals(rate.FramesPerSecond(), 100)});
}

UTF16String GetAudioHzLocString(FrameRate rate) {
    double const hertz = rate.FramesPerSecond();
    if (hertz < 1000) return ZString("$$$/RWT/EncoderHost/Hz=@0 Hz", {WithDecimals(hertz, 1)});
    return ZString("$$$/RWT/EncoderHost/KHz=@0 kHz", {WithDecimals(hertz / 1000, 10)});
}

UTF16String GetFrameSizeLocString(ZKL::ParamRect<int> const& size, bool fitsInside) {
    UTF16OutputStream stream;
    stream << size.right - size.left << u'x' << size.bottom - size.top;
    return fitsInside ? ZString("$$$/RWT/EncoderHost/UpTo=up to @0", {stream.Text()}) : stream.Text();
}

UTF16String GetBitrateMbpsLocString(double mbps) {
    if (mbps < 1) return ZString("$$$/RWT/EncoderHost/Kbps=@0 kbps", {WithDecimals(mbps * 1000, 1)});
    return ZString("$$$/RWT/EncoderHost/Mbps=@0 Mbps", {WithDecimals(mbps, 100)});
}
}  // namespace EncoderHost
