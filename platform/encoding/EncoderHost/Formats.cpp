#include "platform/encoding/EncoderHost/Formats.h"

#include <algorithm>

extern "C" {
#include <libavcodec/avcodec.h>
}

namespace EncoderHost {
namespace {
using ML::FourLetters;

// clang-format off
VideoCodec const kH264{
    .key = "h264", .name = "H.264", .encoder = "libx264", .pixelFormat = "yuv420p",
    .profiles = {{"high", "High", {"-profile:v", "high"}}, {"main", "Main", {"-profile:v", "main"}}},
    .quality = {"-crf", 1, 51, 20}, .hasBitrate = true, .hasFields = true,
    .lowerFirst = {"-x264-params", "bff=1"}, .stepOfFields = 4};
VideoCodec const kHEVC{
    .key = "hevc", .name = "HEVC", .encoder = "libx265", .pixelFormat = "yuv420p",
    .arguments = {"-tag:v", "hvc1", "-x265-params", "log-level=error"},
    .profiles = {{"main", "Main", {}}, {"main10", "Main 10", {}, "yuv420p10le"}},
    .quality = {"-crf", 0, 51, 20}, .hasBitrate = true, .takesMasteringWords = true};
VideoCodec const kProRes{
    .key = "prores", .name = "ProRes", .encoder = "prores_ks", .pixelFormat = "yuv422p10le",
    .profiles = {{"standard", "422", {"-profile:v", "standard"}}, {"hq", "422 HQ", {"-profile:v", "hq"}},
                 {"lt", "422 LT", {"-profile:v", "lt"}}, {"proxy", "422 Proxy", {"-profile:v", "proxy"}},
                 {"4444", "4444", {"-profile:v", "4444"}, "yuva444p10le", true}},
    .hasFields = true};
VideoCodec const kDNxHR{
    .key = "dnxhr", .name = "DNxHR", .encoder = "dnxhd", .pixelFormat = "yuv422p",
    .profiles = {{"hq", "HQ", {"-profile:v", "dnxhr_hq"}}, {"sq", "SQ", {"-profile:v", "dnxhr_sq"}},
                 {"lb", "LB", {"-profile:v", "dnxhr_lb"}},
                 {"hqx", "HQX", {"-profile:v", "dnxhr_hqx"}, "yuv422p10le"}},
    .knowsNoSD = true, .leastWidth = 256, .leastHeight = 120};
VideoCodec const kMPEG2{
    .key = "mpeg2", .name = "MPEG-2", .encoder = "mpeg2video", .pixelFormat = "yuv420p",
    .arguments = {"-g", "12", "-bf", "2"},
    .profiles = {{"main", "Main", {}},
                 {"422", "4:2:2", {"-profile:v", "422", "-level:v", "2", "-intra_vlc", "1", "-dc", "10", "-qmin", "1",
                                   "-qmax", "28"}, "yuv422p"}},
    .quality = {"-q:v", 2, 31, 3}, .hasBitrate = true, .hasFields = true, .mostSize = 4094, .leastBitrate = 1,
    .mostBitrate = 300, .mostBytesOfBlock = 3000, .hasWideShapes = false};
VideoCodec const kVP9{
    .key = "vp9", .name = "VP9", .encoder = "libvpx-vp9", .pixelFormat = "yuv420p",
    .arguments = {"-row-mt", "1", "-cpu-used", "4"},
    .quality = {"-crf", 0, 63, 30, {"-b:v", "0"}}, .hasBitrate = true};
VideoCodec const kAV1{
    .key = "av1", .name = "AV1", .encoder = "libsvtav1", .pixelFormat = "yuv420p",
    .arguments = {"-preset", "8"},
    .quality = {"-crf", 1, 63, 30}, .hasBitrate = true, .takesMaximum = false, .leastWidth = 64, .leastHeight = 64,
    .mostBitrate = 100};
VideoCodec const kGIF{
    .key = "gif", .name = "GIF", .encoder = "gif", .pixelFormat = nullptr, .keepsAlpha = true, .hasHalfAlpha = false,
    .lastFilter = "split[a][b];[a]palettegen[p];[b][p]paletteuse"};
VideoCodec const kPNG{
    .key = "png", .name = "PNG", .encoder = "png", .pixelFormat = nullptr, .keepsAlpha = true,
    .lastFilter = "format=rgb24|rgba"};
VideoCodec const kTIFF{
    .key = "tiff", .name = "TIFF", .encoder = "tiff", .pixelFormat = nullptr,
    .arguments = {"-compression_algo", "deflate"}, .keepsAlpha = true, .lastFilter = "format=rgb24|rgba"};
VideoCodec const kJPEG{
    .key = "jpeg", .name = "JPEG", .encoder = "mjpeg", .pixelFormat = "yuvj422p", .quality = {"-q:v", 2, 31, 3}};
VideoCodec const kDPX{.key = "dpx", .name = "DPX", .encoder = "dpx", .pixelFormat = "gbrp10le"};

// Players expect the speakers behind, not at the side as on discs.
AudioCodec const kAAC{
    .key = "aac", .name = "AAC", .encoder = "aac", .rates = {44100, 48000, 96000}, .mostChannels = 16,
    .mostBitrate = 384, .mostOfOneChannel = 256, .layoutOfSix = "5.1"};
AudioCodec const kMP3{"mp3", "MP3", "libmp3lame", {44100, 48000}, 2, 320};
AudioCodec const kOpus{
    .key = "opus", .name = "Opus", .encoder = "libopus", .rates = {48000}, .mostChannels = 8, .mostBitrate = 384,
    .mostOfOneChannel = 256, .layouts = "7.1|5.1|stereo|mono"};
AudioCodec const kMP2{"mp2", "MPEG Layer II", "mp2", {44100, 48000}, 2, 384};
AudioCodec const kAC3{"ac3", "AC-3", "ac3", {44100, 48000}, 6, 384};
AudioCodec const kPCM{
    .key = "pcm", .name = "PCM", .encoder = "pcm_s24le", .rates = {44100, 48000, 96000}, .mostChannels = 64,
    .encoderOf16 = "pcm_s16le"};
AudioCodec const kBroadcastPCM{
    .key = "pcm", .name = "PCM", .encoder = "pcm_s24le", .rates = {48000}, .mostChannels = 64,
    .encoderOf16 = "pcm_s16le"};

constexpr std::int32_t kOwn = FourLetters("RWT ");

std::vector<Format> MakeFormats() {
    return {
        {.key = "h264", .name = "H.264", .classID = kOwn, .fileType = FourLetters("W4VN"), .extension = "mp4",
         .arguments = {"-f", "mp4", "-movflags", "+faststart"}, .video = {&kH264}, .audio = {&kAAC},
         .metadata = Metadata::kPacketAtEnd, .subtitles = "mov_text", .titleOfTrack = "handler_name"},
        {.key = "hevc", .name = "HEVC (H.265)", .classID = FourLetters("HEVC"), .fileType = FourLetters("W4VN"),
         .extension = "mp4", .arguments = {"-f", "mp4", "-movflags", "+faststart"}, .video = {&kHEVC},
         .audio = {&kAAC}, .metadata = Metadata::kPacketAtEnd, .subtitles = "mov_text", .titleOfTrack = "handler_name"},
        {.key = "quicktime", .name = "QuickTime", .classID = kOwn, .fileType = FourLetters("MOOV"), .extension = "mov",
         .arguments = {"-f", "mov"}, .video = {&kProRes, &kDNxHR, &kH264}, .audio = {&kPCM, &kAAC},
         .metadata = Metadata::kPacketAsTag, .subtitles = "mov_text", .titleOfTrack = "handler_name"},
        {.key = "mxf", .name = "MXF OP1a", .classID = kOwn, .fileType = FourLetters("MXF1"), .extension = "mxf",
         .arguments = {"-f", "mxf"}, .video = {&kDNxHR, &kMPEG2}, .audio = {&kBroadcastPCM}, .needsPicture = true,
         .needsUsualRate = true, .endsTogether = true, .squarePixels = &kDNxHR,
         .metadata = Metadata::kNone},
        {.key = "mpeg2", .name = "MPEG2", .classID = kOwn, .fileType = FourLetters("MPG2"), .extension = "mpg",
         .arguments = {"-f", "dvd"}, .video = {&kMPEG2}, .audio = {&kMP2, &kAC3},
         .needsUsualRate = true, .isForPlayers = true, .metadata = Metadata::kNone},
        {.key = "webm", .name = "WebM", .classID = kOwn, .fileType = FourLetters("WQVN"), .extension = "webm",
         .arguments = {"-f", "webm"}, .video = {&kVP9, &kAV1}, .audio = {&kOpus},
         .subtitles = "webvtt"},
        {.key = "gif", .name = "$$$/RWT/EncoderHost/FormatGIF=Animated GIF", .classID = kOwn,
         .fileType = FourLetters("GIFA"), .extension = "gif", .arguments = {"-f", "gif"}, .video = {&kGIF},
         .needsPicture = true, .mostFrames = 50, .squarePixels = &kGIF,
         .metadata = Metadata::kNone},
        {.key = "png", .name = "$$$/RWT/EncoderHost/FormatPNG=PNG Sequence", .classID = kOwn,
         .fileType = FourLetters("PNGS"), .extension = "png", .arguments = {"-f", "image2"}, .video = {&kPNG},
         .needsPicture = true, .squarePixels = &kPNG, .isStills = true},
        {.key = "jpeg", .name = "$$$/RWT/EncoderHost/FormatJPEG=JPEG Sequence", .classID = kOwn,
         .fileType = FourLetters("JPGS"), .extension = "jpg", .arguments = {"-f", "image2"}, .video = {&kJPEG},
         .needsPicture = true, .squarePixels = &kJPEG, .isStills = true},
        {.key = "tiff", .name = "$$$/RWT/EncoderHost/FormatTIFF=TIFF Sequence", .classID = kOwn,
         .fileType = FourLetters("TIFS"), .extension = "tif", .arguments = {"-f", "image2"}, .video = {&kTIFF},
         .needsPicture = true, .squarePixels = &kTIFF, .isStills = true},
        {.key = "dpx", .name = "$$$/RWT/EncoderHost/FormatDPX=DPX Sequence", .classID = kOwn,
         .fileType = FourLetters("DPXS"), .extension = "dpx", .arguments = {"-f", "image2"}, .video = {&kDPX},
         .needsPicture = true, .squarePixels = &kDPX, .isStills = true},
        {.key = "aac", .name = "$$$/RWT/EncoderHost/FormatAAC=AAC Audio", .classID = kOwn,
         .fileType = FourLetters("AACA"), .extension = "m4a",
         .arguments = {"-f", "ipod", "-movflags", "+faststart"}, .audio = {&kAAC}, .hasCover = true},
        {.key = "mp3", .name = "$$$/RWT/EncoderHost/FormatMP3=MP3 Audio", .classID = kOwn,
         .fileType = FourLetters("MP3A"), .extension = "mp3",
         .arguments = {"-f", "mp3", "-id3v2_version", "3"}, .audio = {&kMP3}, .hasCover = true},
        {.key = "wav", .name = "$$$/RWT/EncoderHost/FormatWAV=WAV Audio", .classID = kOwn,
         .fileType = FourLetters("WAVA"), .extension = "wav", .arguments = {"-f", "wav", "-rf64", "auto"},
         .audio = {&kPCM}},
    };
}
// clang-format on
}  // namespace

std::vector<Format> const& AllFormats() {
    static std::vector<Format> const formats = MakeFormats();
    return formats;
}

Format const* FindFormat(std::string_view key) {
    auto const found = std::ranges::find(AllFormats(), key, &Format::key);
    return found == AllFormats().end() ? nullptr : &*found;
}

Format const* FindFormat(std::int32_t fileType, std::int32_t classID) {
    auto const found = std::ranges::find_if(
        AllFormats(), [&](Format const& format) { return format.fileType == fileType && format.classID == classID; });
    return found == AllFormats().end() ? nullptr : &*found;
}

Format const* FindFormat(Ref<ML::IExporterModule> const& module) {
    return module ? FindFormat(module->GetFileType(), module->GetClassID()) : nullptr;
}

bool IsInstalled(char const* encoder) { return avcodec_find_encoder_by_name(encoder) != nullptr; }
}  // namespace EncoderHost
