#include "platform/encoding/EncoderHost/Picture.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

extern "C" {
#include <libavutil/rational.h>
}

namespace EncoderHost {
namespace {
constexpr FrameRate kRateOfSinglePictures = FrameRate::FromFraction(25, 1);

// Standard definition is named after its true ratio of 11:10 and the like, but files and players use the ratios that
// make 720 columns fill the whole picture.
PixelAspectRatio TrueAspect(PixelAspectRatio aspect, int width) {
    static constexpr std::array<std::pair<PixelAspectRatio, PixelAspectRatio>, 4> kStandardDefinition{
        {{kPixelAspectRatio_DVNTSC, {8, 9}},
         {kPixelAspectRatio_DVNTSCWide, {32, 27}},
         {kPixelAspectRatio_DVPAL, {16, 15}},
         {kPixelAspectRatio_DVPALWide, {64, 45}}}};
    if (aspect.numerator == 0 || aspect.denominator == 0) return kPixelAspectRatio_Square;
    if (width == 720)
        for (auto const& [named, real] : kStandardDefinition)
            if (aspect == named) return real;
    return aspect;
}

bool IsRate(FrameRate rate) { return rate.ticks > 0 && rate != kFrameRate_None; }

bool RemovesPulldown(BE::IMediaInfo const& info, FootageOverrideSettings const* footage) {
    return footage && footage->removePulldown && BE::MayHavePulldown(info);
}

// That of the frames which the file really has: of five under a pulldown only four are left.
FrameRate FileRate(BE::IMediaInfo const& info, FootageOverrideSettings const* footage) {
    return RemovesPulldown(info, footage) ? FrameRate{info.frameRate.ticks / 4 * 5} : info.frameRate;
}

bool IsRateAssumed(BE::IMediaInfo const& info, FootageOverrideSettings const* footage) {
    return footage && footage->overrideFrameRate && IsRate(footage->overriddenFrameRate) && IsRate(info.frameRate) &&
           footage->overriddenFrameRate != FileRate(info, footage);
}

// The rate of films and television that shows every frame equally long, else the next higher one.
FrameRate UsualRate(FrameRate rate) {
    constexpr std::array kUsual{FrameRate::FromFraction(24000, 1001), FrameRate::FromFraction(24, 1),
                                FrameRate::FromFraction(25, 1),       FrameRate::FromFraction(30000, 1001),
                                FrameRate::FromFraction(30, 1),       FrameRate::FromFraction(50, 1),
                                FrameRate::FromFraction(60000, 1001), FrameRate::FromFraction(60, 1)};
    for (FrameRate usual : kUsual) {
        double const times = double(rate.ticks) / double(usual.ticks);
        if (times > 0.99 && std::abs(times - std::round(times)) < 0.0005) return usual;
    }
    for (FrameRate usual : kUsual)
        if (usual.ticks <= rate.ticks) return usual;
    return kUsual.back();
}

int RoundToEven(double size) { return std::max(2, int(std::lround(size / 2)) * 2); }

// How much of the frame a picture of another shape fills, in width and height. Bars of less than a hundredth of the
// frame are nothing but an eyesore.
std::pair<double, double> Filling(double pictureAspect, double frameAspect) {
    double const ratio = pictureAspect / frameAspect;
    if (std::abs(ratio - 1) < 0.01) return {1, 1};
    return {std::min(1.0, ratio), std::min(1.0, 1 / ratio)};
}

constexpr std::string_view kRGB = "gbr", kHD = "bt709", kSD = "smpte170m", kPAL = "bt470bg";

// Two names for the same colours of standard definition.
std::string_view Plain(std::string_view colours) { return colours == kPAL ? kSD : colours; }

// What a file says of its colours, beside which players need no guess. Only the number of lines tells the two systems
// of old television apart.
UTF8String ColourWords(std::string_view colours, int height) {
    UTF8String const words = "setparams=colorspace=" + UTF8String(colours);
    std::string_view const plain = Plain(colours);
    if (plain != kHD && plain != kSD) return words;
    bool const isPAL = plain == kSD && (height == 576 || height == 288 || colours == kPAL);
    return words + ":color_primaries=" + UTF8String(isPAL ? kPAL : plain) + ":color_trc=" + UTF8String(plain);
}

// HDR needs ten bits, and a file that says so: those of red, green and blue have no word for it.
bool CanKeepHDR(std::string_view pixels) { return pixels.starts_with("yuv") && pixels.ends_with("10le"); }

// How this result stores colours. Those of a film stay as they are, and its file says so. A frame of a given size is
// made for players and checks that expect the colours of that size.
UTF8String TargetColours(Format const& format, Settings const& settings, Picture const& source, Picture const& target) {
    std::string_view const pixels = settings.PixelFormat() ? settings.PixelFormat() : kRGB;
    if (pixels.starts_with("gbr")) return UTF8String(kRGB);
    if (pixels.starts_with("yuvj")) return UTF8String(kSD);  // single pictures know no others
    bool const isHDR = !source.transfer.empty(), staysHDR = !target.transfer.empty();
    bool const hasGivenFrame = format.isForPlayers || (settings.width > 0 && !settings.fitsInside);
    if (source.colours == kRGB && staysHDR) return "bt2020nc";
    bool const isNew = source.colours == kRGB || (hasGivenFrame && !staysHDR) || isHDR != staysHDR;
    UTF8String const colours = isNew ? BE::GetUsualColours(target.width, target.height) : source.colours;
    return settings.video->knowsNoSD && Plain(colours) == kSD ? UTF8String(kHD) : colours;
}

void MakePixelsSquare(Picture& picture) {
    if (picture.pixelAspect == kPixelAspectRatio_Square) return;
    picture.width = RoundToEven(picture.height * picture.DisplayAspect());
    picture.pixelAspect = kPixelAspectRatio_Square;
}

// Some films hold the shape of the whole picture instead of that of its pixels, and know two besides square ones.
bool CanHoldShape(VideoCodec const& codec, Picture const& picture) {
    constexpr double kRounding = 0.02;
    double const shape = picture.DisplayAspect();
    return codec.hasWideShapes || picture.pixelAspect == kPixelAspectRatio_Square ||
           std::abs(shape - 4.0 / 3) < kRounding || std::abs(shape - 16.0 / 9) < kRounding;
}

// Films that were held upright turn the box; small ones are not blown up.
void FitInside(int width, int height, Picture& picture) {
    if ((picture.width > picture.height) != (width > height)) std::swap(width, height);
    double const times = std::max(double(picture.width) / width, double(picture.height) / height);
    if (times <= 1) return;
    picture.width = RoundToEven(picture.width / times);
    picture.height = RoundToEven(picture.height / times);
}

bool IsHDR(Picture const& picture) { return picture.transfer == "smpte2084" || picture.transfer == "arib-std-b67"; }

// What HDR films store is light. White is as bright as paper beside a lamp, and the little room above it holds all that
// shines, so that other colours stay what they are.
FilterChain LightFilters(Picture const& source, Picture const& target, std::string_view pixels, bool keepsAlpha) {
    auto const transfer = [](Picture const& picture) {
        return picture.transfer.empty() ? UTF8String(kHD) : picture.transfer;
    };
    auto const primaries = [](Picture const& picture) {
        return picture.transfer.empty() ? UTF8String(kHD) : picture.primaries;
    };
    bool const isYUV = pixels.starts_with("yuv"), isFull = !isYUV || pixels.starts_with("yuvj");
    UTF8String const alpha = source.hasAlpha && keepsAlpha ? "a" : "", white = ":npl=203";
    FilterChain filters;
    // The next filter knows few kinds of red, green and blue.
    if (source.colours == kRGB) filters.Add("format=gbr" + alpha + "p16le");
    filters.Add("zscale=transferin=" + transfer(source) + ":primariesin=" + primaries(source) +
                ":transfer=linear:primaries=" + primaries(target) + white);
    filters.Add("format=gbr" + alpha + "pf32le");
    if (target.transfer.empty() && IsHDR(source)) {
        filters.Add("tonemap=mobius:param=0.94:peak=5:desat=0");
        // Newer versions of ffmpeg would write into the result how bright the film was.
        filters.Add("sidedata=delete:MASTERING_DISPLAY_METADATA").Add("sidedata=delete:CONTENT_LIGHT_LEVEL");
    }
    filters.Add("zscale=transfer=" + transfer(target) + ":matrix=" + target.colours +
                ":range=" + (isFull ? "full" : "limited") + white);
    return filters.Add("format=" + (isYUV || pixels.starts_with("gbrp") ? UTF8String(pixels) : "gbr" + alpha + "p"));
}

// Each field becomes a picture of its own where the result has room for them.
bool GivesFields(Picture const& source, Picture const& target) {
    return source.IsInterlaced() && (target.IsInterlaced() || source.rate.ticks >= target.rate.ticks * 2 * 0.99);
}

UTF8String SizeText(int width, int height) { return std::to_string(width) + ":" + std::to_string(height); }

// Each picture keeps its own shape, in a frame of that which the film has at its beginning. The few columns that some
// pictures of television lack change no shape. Recorded windows of an odd size stay as they are, since "pad" refuses
// them, and so do films that ffmpeg turns upright.
FilterChain OneShapeFilters(BE::IMediaInfo const& info, Picture const& source) {
    bool const isOdd = info.width % 2 != 0 || info.height % 2 != 0;
    if (!info.shapeMayChange || info.pixelFormat != "yuv420p" || isOdd || info.quarterTurns != 0) return {};
    std::string const width = std::to_string(info.width), height = std::to_string(info.height),
                      shape = "(dar*" + height + "/" + width + "*" + std::to_string(source.pixelAspect.denominator) +
                              "/" + std::to_string(source.pixelAspect.numerator) + ")";
    auto const part = [&](std::string const& whole, std::string const& filled) {
        return "'if(between(" + shape + ",0.9,1.1)," + whole + ",2*round(" + whole + "/2*min(1," + filled + ")))'";
    };
    return FilterChain()
        .Add("scale=" + part(width, shape) + ":" + part(height, "1/" + shape) + ":interl=-1:eval=frame")
        .Add("pad=" + SizeText(info.width, info.height) + ":(ow-iw)/2:(oh-ih)/2:eval=frame")
        .Add("format=" + info.pixelFormat);  // else they would also take others, and guess the colours
}

// An odd line or column goes, and up to three lines where the codec takes fields in fours: scaling by so little would
// blur the whole picture, and mix its fields.
bool IsCropped(Picture const& source, int width, int height, bool fields) {
    int const columns = source.width - width, lines = source.height - height;
    return columns >= 0 && columns < 2 && lines >= 0 && lines < (fields ? 4 : 2);
}
}  // namespace

double Picture::DisplayAspect() const {
    return double(width) * pixelAspect.numerator / (double(height) * pixelAspect.denominator);
}

Picture SourcePicture(BE::IMediaInfo const& info, FootageOverrideSettings const* footage) {
    Picture picture{info.width,
                    info.height,
                    info.pixelAspectRatio,
                    info.frameRate,
                    info.fieldType,
                    info.hasAlpha,
                    info.colours.empty() ? BE::GetUsualColours(info.width, info.height) : info.colours,
                    info.transfer,
                    info.primaries};
    if (footage) {
        picture.rate = IsRateAssumed(info, footage) ? footage->overriddenFrameRate : FileRate(info, footage);
        if (footage->overridePAR) picture.pixelAspect = footage->overriddenPAR;
        if (footage->overrideFieldType) picture.fields = footage->overriddenFieldType;
        if (RemovesPulldown(info, footage)) picture.fields = kFieldType_Progressive;
    }
    picture.pixelAspect = TrueAspect(picture.pixelAspect, info.width);
    if (info.quarterTurns % 2 != 0) {
        std::swap(picture.width, picture.height);
        std::swap(picture.pixelAspect.numerator, picture.pixelAspect.denominator);
    }
    return picture;
}

FrameRate RateIn(Format const& format, FrameRate rate) {
    if (format.needsUsualRate) return UsualRate(rate);
    // Every second frame, so that the rest stay evenly apart.
    while (format.mostFrames > 0 && rate.ticks * format.mostFrames < kTicksPerSecond) rate.ticks *= 2;
    return rate;
}

Picture TargetPicture(Format const& format, Settings const& settings, Picture const& source) {
    Picture target = source;
    target.fields = settings.fields;
    bool const isSquare = settings.video == format.squarePixels || settings.fitsInside;
    if (isSquare || !CanHoldShape(*settings.video, target)) MakePixelsSquare(target);
    if (settings.fitsInside) {
        FitInside(settings.width, settings.height, target);
    } else if (settings.width > 0) {
        target.width = settings.width;
        target.height = settings.height;
    }
    if (settings.video->NeedsEvenSize()) target.width = std::max(2, target.width & ~1);
    target.height = settings.video->GetWholeHeight(target.height, target.IsInterlaced());
    if (settings.pixelAspect != kPixelAspectRatio_Unknown && !isSquare) target.pixelAspect = settings.pixelAspect;
    if (IsRate(settings.frameRate)) target.rate = settings.frameRate;
    if (!IsRate(target.rate)) target.rate = kRateOfSinglePictures;
    target.rate = RateIn(format, target.rate);
    if (!CanKeepHDR(settings.PixelFormat() ? settings.PixelFormat() : "")) target.transfer = target.primaries = "";
    target.colours = TargetColours(format, settings, source, target);
    return target;
}

FilterChain& FilterChain::Add(UTF8String const& filter) {
    if (!mText.empty() && !filter.empty()) mText += ',';
    mText += filter;
    return *this;
}

FilterChain ReadingFilters(BE::IMediaInfo const& info, FootageOverrideSettings const* footage) {
    FilterChain filters;
    // ffmpeg takes a palette for colours without transparency when it may choose.
    if (info.pixelFormat == "pal8") filters.Add("format=rgba");
    if (!footage || !footage->overridePAR) filters.Add(OneShapeFilters(info, SourcePicture(info, nullptr)));
    if (!info.saysColours && !info.colours.empty() && info.colours != kRGB)
        filters.Add(info.transfer.empty() ? ColourWords(info.colours, info.height)
                                          : "setparams=colorspace=" + info.colours);
    if (!footage) return filters;
    if (footage->overrideFieldType) {
        switch (footage->overriddenFieldType) {
            case kFieldType_Progressive: filters.Add("setfield=prog"); break;
            case kFieldType_UpperFirst: filters.Add("setfield=tff"); break;
            case kFieldType_LowerFirst: filters.Add("setfield=bff"); break;
            default: break;
        }
    }
    if (RemovesPulldown(info, footage)) filters.Add("fieldmatch,yadif=deint=interlaced,decimate");
    if (info.hasAlpha && footage->ignoreAlpha)
        filters.Add("lut=c3=maxval");
    else if (info.hasAlpha && footage->invertAlpha)
        filters.Add("lut=c3=negval");
    // Only now: "decimate" counts the frames at the rate of the file.
    if (IsRateAssumed(info, footage)) {
        int longer = 1, shorter = 1;
        av_reduce(&longer, &shorter, footage->overriddenFrameRate.ticks, FileRate(info, footage).ticks, 1 << 30);
        // Some files count in nothing finer than frames: two pictures would get the same time, and one be lost.
        filters.Add("settb=AVTB");
        filters.Add("setpts=PTS*" + std::to_string(longer) + "/" + std::to_string(shorter));
    }
    return filters;
}

bool NeedsScaling(Picture const& source, Picture const& target) {
    return !IsCropped(source, target.width, target.height, target.IsInterlaced()) ||
           Filling(source.DisplayAspect(), target.DisplayAspect()) != std::pair{1.0, 1.0};
}

FilterChain FittingFiltersForStills(Picture const& source, Picture const& target) {
    auto const ratio = [](PixelAspectRatio aspect) {
        return std::to_string(aspect.numerator) + "/" + std::to_string(aspect.denominator);
    };
    std::string const width = std::to_string(target.width), height = std::to_string(target.height);
    std::string const aspect = "(iw/ih*" + ratio(source.pixelAspect) + "/(" + ratio(target.pixelAspect) + "))";
    return FilterChain()
        .Add("scale='round(min(" + width + "," + height + "*" + aspect + "))':'round(min(" + height + "," + width +
             "/" + aspect + "))':eval=frame")
        .Add("pad=" + SizeText(target.width, target.height) + ":(ow-iw)/2:(oh-ih)/2:eval=frame")
        .Add("setsar=" + ratio(target.pixelAspect));
}

FilterChain FittingFilters(Picture const& source, Picture const& frame, Picture const& target, bool keepsAlpha) {
    FilterChain filters;
    if (source.IsInterlaced())
        filters.Add(GivesFields(source, target) ? "yadif=mode=send_field:deint=interlaced" : "yadif=deint=interlaced");
    // What lies under transparent pixels would show where the result has no alpha.
    if (source.hasAlpha && !keepsAlpha) filters.Add("format=gbrap|gbrap10|gbrap12|gbrap16,premultiply=inplace=1");

    auto const [frameWidth, frameHeight] = Filling(frame.DisplayAspect(), target.DisplayAspect());
    auto const [ownWidth, ownHeight] = Filling(source.DisplayAspect(), frame.DisplayAspect());
    double const fillsWidth = frameWidth * ownWidth, fillsHeight = frameHeight * ownHeight;
    // Sizes are whole numbers, so a picture may miss the shape of its frame by a pixel or two.
    auto const filled = [](int whole, double part) {
        int const size = part == 1 ? whole : RoundToEven(whole * part);
        return whole - size <= 2 ? whole : size;
    };
    int const width = filled(target.width, fillsWidth), height = filled(target.height, fillsHeight);
    if (IsCropped(source, width, height, target.IsInterlaced())) {
        if (width != source.width || height != source.height) filters.Add("crop=" + SizeText(width, height) + ":0:0");
    } else {
        filters.Add("scale=" + SizeText(width, height));
    }
    if (width != target.width || height != target.height)
        filters.Add("pad=" + SizeText(target.width, target.height) + ":(ow-iw)/2:(oh-ih)/2");
    return filters.Add("setsar=" + std::to_string(target.pixelAspect.numerator) + "/" +
                       std::to_string(target.pixelAspect.denominator));
}

FilterChain EvenSteps(Picture const& source, Picture const& target, Stretch const& stretch) {
    FrameRate const rate = target.IsInterlaced() ? TwiceTheRate(target.rate) : target.rate;
    double const seen = double(source.rate.ticks) / (GivesFields(source, target) ? 2 : 1);
    constexpr double kAsFast = 0.99;  // files round their rates
    bool const keepsAll = seen > double(rate.ticks) * kAsFast;
    UTF8String const steps = FractionText(rate);
    // All times are counted in steps: that of the picture, and the steps of the two pictures before it.
    UTF8String const own = "ld(0)", before = "ld(1)", earlier = "ld(2)";
    // "setpts" is also asked when the film ends, without being told so. Then the film ends at the next step above the
    // answer, while a picture takes the step that is nearest to it. So a little below a step is this step, or the end
    // right before it; a little above is the same step, or the end behind it. No film is without any picture.
    UTF8String const little = "0.2", stepButLittle = "0.8";
    // Where every second picture lies between two steps it is always the same one that goes, also in films that count
    // in milliseconds.
    UTF8String const moreThanHalf = "0.52";
    UTF8String const nearSecondStep = "0.6";
    UTF8String const earliest = "-0.1", latest = "1.6";  // behind the step before, to take the next one

    UTF8String time = "PTS*TB*" + steps;
    if (stretch.keepsFirst) time = "max(" + time + ",if(N," + nearSecondStep + ",0))";
    UTF8String const known =
        "st(2," + before + ");st(1,if(N,round(PREV_OUTPTS*TB*" + steps + "),-1));st(0," + time + ")";
    UTF8String const nearest = "max(floor(" + own + "+" + moreThanHalf + ")-" + little + "," + little + ")";
    // Where pictures have to go, the last one may be among them, unless it was waited for.
    bool const keepsLast = keepsAll || stretch.frames > 0;
    UTF8String const same =
        before + "+" + (keepsLast ? little : "if(gt(" + before + "-" + earlier + ",1)," + little + ",-" + little + ")");
    UTF8String answer = "max(" + nearest + "," + same + ")";
    // The next step, unless the picture comes much too early or too late for it.
    if (keepsAll)
        answer = "if(between(" + own + "-" + before + "," + earliest + "," + latest + ")," + before + "+" +
                 stepButLittle + "," + answer + ")";
    if (stretch.frames > 0) answer = "min(" + answer + "," + std::to_string(stretch.frames) + "-" + stepButLittle + ")";
    // Some files count in nothing finer than frames. And where only sound is heard at first, the first picture is seen
    // already, also in formats that could do without.
    return FilterChain()
        .Add("settb=AVTB")
        .Add("setpts='" + known + ";(" + answer + ")/TB/(" + steps + ")'")
        .Add("fps=" + steps + ":start_time=0:eof_action=pass");
}

FilterChain ColourFilters(Picture const& source, Picture const& target, char const* pixelFormat, bool keepsAlpha) {
    FilterChain filters;
    std::string_view const pixels = pixelFormat ? pixelFormat : "gbr", from = Plain(source.colours);
    bool const fromRGB = from == kRGB || (source.hasAlpha && !keepsAlpha);
    bool const isOtherLight = source.transfer != target.transfer;
    if (!isOtherLight && (target.colours == kRGB || (!fromRGB && from == Plain(target.colours)))) return filters;
    bool const isFilm = !fromRGB && (from == kHD || from == kSD);
    if (isOtherLight) {
        filters.Add(LightFilters(source, target, pixels, keepsAlpha));
    } else if (isFilm && (pixels == "yuv420p" || pixels == "yuv422p")) {
        // Much faster than the other way, but not for all.
        filters.Add("format=" + UTF8String(pixels)).Add("colormatrix=" + source.colours + ":" + target.colours);
    } else {
        bool const isFull = pixels.starts_with("yuvj");
        filters.Add("scale=out_color_matrix=" + target.colours + ":out_range=" + (isFull ? "full" : "limited"));
        filters.Add("format=" + UTF8String(pixels));
    }
    return filters.Add(ColourLabel(target));
}

FilterChain ColourLabel(Picture const& target) {
    FilterChain label;
    if (target.colours == kRGB) return label;
    if (target.transfer.empty()) return label.Add(ColourWords(target.colours, target.height));
    return label.Add("setparams=colorspace=" + target.colours + ":color_primaries=" + target.primaries +
                     ":color_trc=" + target.transfer);
}

FilterChain FinalFilters(VideoCodec const& codec, Picture const& target, bool untouched) {
    FilterChain filters;
    // "interlace" lets pictures pass that say they have fields already, as those of some films do that have none.
    if (target.IsInterlaced())
        filters.Add(UTF8String("setfield=prog,interlace=scan=") +
                    (target.fields == kFieldType_LowerFirst ? "bff" : "tff") + (untouched ? ":lowpass=off" : ""));
    return filters.Add(codec.lastFilter ? codec.lastFilter : "");
}

BE::IMediaInfoRef InterpretMediaInfo(BE::IMediaInfoRef info, FootageOverrideSettings const* footage) {
    if (!footage) return info;
    Picture const picture = SourcePicture(*info, footage);
    BE::IMediaInfoRef const read(new BE::IMediaInfo(*info));
    if (footage->overridePAR) read->pixelAspectRatio = footage->overriddenPAR;
    read->fieldType = picture.fields;
    if (picture.rate == info->frameRate) return read;
    read->frameRate = picture.rate;
    read->timeDisplay = GetTimeDisplayForFrameRate(picture.rate, info->dropFrame, kTimeDisplay_None);
    return read;
}

double AssumedSpeed(BE::IMediaInfo const& info, FootageOverrideSettings const* footage) {
    if (!IsRateAssumed(info, footage)) return 1;
    return double(FileRate(info, footage).ticks) / double(footage->overriddenFrameRate.ticks);
}

UTF8String FractionText(FrameRate rate) {
    int frames = 0, seconds = 1;
    av_reduce(&frames, &seconds, kTicksPerSecond, rate.ticks, 1'001'000);
    return std::to_string(frames) + "/" + std::to_string(seconds);
}

FrameRate TwiceTheRate(FrameRate rate) { return {rate.ticks / 2}; }
}  // namespace EncoderHost
