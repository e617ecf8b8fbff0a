#include "platform/media/ML/MediaCache.h"

extern "C" {
#include <libavutil/imgutils.h>
#include <libswscale/swscale.h>
}

#include <sys/stat.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <shared_mutex>
#include <string_view>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/media/BE/Backend.h"
#include "platform/media/BE/CacheList.h"
#include "platform/media/BE/MediaFile.h"
#include "platform/media/BE/MediaInfo.h"
#include "platform/media/ML/AcceleratedRenderer.h"
#include "platform/media/ML/TransmitHost.h"

using qelcore::utility::UTF16to8;

namespace ML {

namespace {

constexpr int kThumbnailWidth = 320;
constexpr std::u16string_view kThumbnailEnding = u".reelwright-thumbnail.png";

// Readers share it; the end of the program waits a moment for them.
std::shared_timed_mutex sReading;
std::atomic<bool> sIsOver = false;

struct Pixels {
    int width = 0;
    int height = 0;
    std::vector<std::uint8_t> bytes;

    std::uint32_t* Row(int y) { return reinterpret_cast<std::uint32_t*>(bytes.data()) + std::size_t(y) * width; }
};

Pixels MakePixels(int width, int height) {
    return {width, height, std::vector<std::uint8_t>(std::size_t(width) * height * 4)};
}

Pixels Turn(Pixels source, int quarterTurns) {
    for (; quarterTurns > 0; --quarterTurns) {
        Pixels turned = MakePixels(source.height, source.width);
        for (int y = 0; y < source.height; ++y)
            for (int x = 0; x < source.width; ++x) turned.Row(x)[source.height - 1 - y] = source.Row(y)[x];
        source = std::move(turned);
    }
    return source;
}

// Four bytes a pixel, the top row first.
Pixels Scale(AVFrame const& frame, AVPixelFormat format, double pixelWidth, int maxWidth, int maxHeight) {
    double const width = frame.width * pixelWidth;
    double const factor = std::min({1.0, maxWidth / width, maxHeight / double(frame.height)});
    Pixels scaled =
        MakePixels(std::max(1, int(std::lround(width * factor))), std::max(1, int(std::lround(frame.height * factor))));
    SwsContext* const scaler =
        sws_getContext(frame.width, frame.height, static_cast<AVPixelFormat>(frame.format), scaled.width, scaled.height,
                       format, SWS_BILINEAR, nullptr, nullptr, nullptr);
    if (!scaler) return {};
    // Large pictures that don't say how their colours are meant follow the rule for HD.
    int const colours = frame.colorspace != AVCOL_SPC_UNSPECIFIED ? frame.colorspace
                        : frame.height > 576                      ? SWS_CS_ITU709
                                                                  : SWS_CS_ITU601;
    sws_setColorspaceDetails(scaler, sws_getCoefficients(colours), frame.color_range == AVCOL_RANGE_JPEG,
                             sws_getCoefficients(SWS_CS_DEFAULT), 1, 0, 1 << 16, 1 << 16);
    // The scaler writes whole groups of pixels. In a frame that it makes itself, each row has room for the last one.
    BE::AVPtr<AVFrame> const roomy(av_frame_alloc());
    bool const isScaled = sws_scale_frame(scaler, roomy.get(), &frame) >= 0;
    sws_freeContext(scaler);
    if (!isScaled) return {};
    av_image_copy_plane(scaled.bytes.data(), scaled.width * 4, roomy->data[0], roomy->linesize[0], scaled.width * 4,
                        scaled.height);
    return scaled;
}

// The last picture that begins no later, else the first one that comes.
BE::AVPtr<AVFrame> DecodeUpTo(BE::MediaFile& file, TickTime latest) {
    BE::AVPtr<AVFrame> shown;
    while (BE::AVPtr<AVFrame> frame = file.DecodePicture()) {
        bool const isLate = file.TimeOf(*frame) > latest;
        if (!isLate || !shown) shown = std::move(frame);
        if (isLate) break;
    }
    return shown;
}

// The picture that is shown at that time.
BE::AVPtr<AVFrame> DecodeAt(BE::MediaFile& file, TickTime time) {
    if (file.IsSinglePicture()) return file.DecodePicture();
    // Times of pictures are rounded to the clock of their file.
    TickTime const latest = time + TickTime::FromSeconds(0.001);
    BE::AVPtr<AVFrame> shown;
    // Transport streams have no index, so their pictures may begin too late: then further back.
    for (double const back : {0, 2, 10}) {
        file.Seek(std::max(kTime_Zero, time - TickTime::FromSeconds(back)));
        if (BE::AVPtr<AVFrame> frame = DecodeUpTo(file, latest)) shown = std::move(frame);
        if (shown && file.TimeOf(*shown) <= latest) break;
    }
    return shown;
}

// Upright and with square pixels.
Pixels MakeUpright(BE::MediaFile const& file, AVFrame* frame, AVPixelFormat format, int maxWidth, int maxHeight) {
    if (!frame) return {};
    int const turns = file.GetQuarterTurns(frame);
    if (turns % 2 != 0) std::swap(maxWidth, maxHeight);
    AVRational const pixel = av_guess_sample_aspect_ratio(&file.Container(), file.Picture(), frame);
    double const pixelWidth = pixel.num > 0 && pixel.den > 0 ? av_q2d(pixel) : 1;
    return Turn(Scale(*frame, format, pixelWidth, maxWidth, maxHeight), turns);
}

UTF8String EncodePNG(Pixels& pixels) {
    AVCodec const* const codec = avcodec_find_encoder(AV_CODEC_ID_PNG);
    if (!codec) return {};
    BE::AVPtr<AVCodecContext> const encoder(avcodec_alloc_context3(codec));
    encoder->width = pixels.width;
    encoder->height = pixels.height;
    encoder->pix_fmt = AV_PIX_FMT_RGBA;
    encoder->time_base = {1, 25};
    if (avcodec_open2(encoder.get(), codec, nullptr) < 0) return {};
    BE::AVPtr<AVFrame> const frame(av_frame_alloc());
    frame->width = pixels.width;
    frame->height = pixels.height;
    frame->format = AV_PIX_FMT_RGBA;
    frame->data[0] = pixels.bytes.data();
    frame->linesize[0] = pixels.width * 4;
    BE::AVPtr<AVPacket> const packet(av_packet_alloc());
    if (avcodec_send_frame(encoder.get(), frame.get()) < 0 || avcodec_receive_packet(encoder.get(), packet.get()) < 0)
        return {};
    return {reinterpret_cast<char const*>(packet->data), std::size_t(packet->size)};
}

// Where the thumbnail of a file may lie: the place for a new one first. Its name holds path, size and date of the file,
// so a changed file gets a new one.
std::vector<File> ThumbnailPlaces(UTF16String const& path) {
    struct stat status {};
    if (stat(UTF16to8(path).c_str(), &status) != 0) return {};
    std::size_t const hash = std::hash<UTF16String>()(path);
    UTF16String const name = u"." + qelcore::utility::NumberToString(hash) + u"-" +
                             qelcore::utility::NumberToString(status.st_size) + u"-" +
                             qelcore::utility::NumberToString(status.st_mtim.tv_sec) + UTF16String(kThumbnailEnding);
    auto const in = [&](Dir const& folder) { return File(ZKL::PathUtils::AddTrailingSlash(folder.FullPath()) + name); };
    std::vector<File> places{in(Dir(BE::GetBackend()->GetCacheFilesFolder()))};
    bool sideBySide = false;
    BE::GetBackend()->GetValue(BE::kPrefsMediaCacheFilesSideBySide, sideBySide);
    Dir const folder = File(path).Parent();
    places.insert(sideBySide && folder.IsWriteable() ? places.begin() : places.end(), in(folder));
    return places;
}

// Beside a film that comes from elsewhere, anything may have that name: a pipe would hold up the window for ever.
bool IsThumbnail(File const& file) {
    constexpr std::string_view kBeginning = "\x89PNG";
    std::filesystem::path const path = UTF16to8(file.FullPath());
    std::error_code error;
    if (!std::filesystem::is_regular_file(path, error)) return false;
    std::string beginning(kBeginning.size(), '\0');
    std::ifstream(path, std::ios::binary).read(beginning.data(), std::streamsize(beginning.size()));
    return beginning == kBeginning;
}

UTF16String FindIn(std::vector<File> const& places) {
    auto const found = std::find_if(places.begin(), places.end(), IsThumbnail);
    return found == places.end() ? UTF16String() : found->FullPath();
}

class CleanCacheOperation : public ZKL::WorkerOperation {
public:
    UTF16String GetDescription() override {
        return qelcore::ZString("$$$/RWT/Preferences/PrfCleaningDatabase=Cleaning Media Cache Database...");
    }

protected:
    void Run() override {
        std::vector<UTF16String> paths = BE::CacheList::Take();
        // A lost list does not keep the folder full.
        for (File const& file : Dir(BE::GetBackend()->GetCacheFilesFolder()).Files()) paths.push_back(file.FullPath());
        for (std::size_t i = 0; i < paths.size(); ++i) {
            NotifyProgress(static_cast<float>(i) / paths.size());
            // Whatever else a list may name is not ours to delete.
            if (!paths[i].ends_with(kThumbnailEnding)) continue;
            if (GetAbort() || !File(paths[i]).Delete()) BE::CacheList::Add(paths[i]);
        }
        NotifyProgress(1);
    }
};

}  // namespace

Ref<MF::IVideoFrame> ReadPicture(UTF16String const& path, TickTime time, int maxWidth, int maxHeight) {
    std::shared_lock const reading(sReading);
    BE::MediaFile file;
    if (sIsOver || !ZKL::ResultSucceeded(file.Open(path)) || !file.Picture()) return {};
    Pixels pixels = MakeUpright(file, DecodeAt(file, time).get(), AV_PIX_FMT_BGRA, maxWidth, maxHeight);
    if (pixels.bytes.empty()) return {};
    for (int top = 0, bottom = pixels.height - 1; top < bottom; ++top, --bottom)
        std::swap_ranges(pixels.Row(top), pixels.Row(top) + pixels.width, pixels.Row(bottom));
    return Ref<MF::IVideoFrame>(new MF::IVideoFrame(pixels.width, pixels.height, std::move(pixels.bytes)));
}

UTF16String FindThumbnail(UTF16String const& path) { return FindIn(ThumbnailPlaces(path)); }

UTF16String MakeThumbnail(UTF16String const& path) {
    std::vector<File> const places = ThumbnailPlaces(path);
    if (UTF16String const old = FindIn(places); !old.empty()) return old;
    std::shared_lock const reading(sReading);
    BE::MediaFile file;
    if (sIsOver || places.empty() || !ZKL::ResultSucceeded(file.Open(path)) || !file.Picture()) return {};
    // Films often begin with black. Any picture from there on will do.
    std::int64_t const tenth = std::max<std::int64_t>(0, file.Container().duration / 10);
    if (!file.IsSinglePicture()) file.Seek({tenth * (kTicksPerSecond / AV_TIME_BASE)});
    BE::AVPtr<AVFrame> frame = file.DecodePicture();
    // After a step into the middle some films give none.
    if (!frame && file.Seek(kTime_Zero)) frame = file.DecodePicture();
    Pixels pixels = MakeUpright(file, frame.get(), AV_PIX_FMT_RGBA, kThumbnailWidth, kThumbnailWidth * 4);
    if (pixels.bytes.empty()) return {};
    UTF8String const png = EncodePNG(pixels);
    for (File const& place : places) {
        if (png.empty() || !place.Parent().Create() || !BE::CacheList::Add(place.FullPath())) continue;
        // A link would lead it over another file of the user.
        if (!IsThumbnail(place) && !place.Delete()) continue;
        try {
            qelcore::filesupport::SafeSave::Write(place, png);
            return place.FullPath();
        } catch (qelcore::filesupport::file_exception const&) {
            qelcore::debug::ReportException("ML::MakeThumbnail");
        }
    }
    return {};
}

Ref<ZKL::IBatchOperation> CreateCleanCacheOperation() { return Ref<ZKL::IBatchOperation>(new CleanCacheOperation); }

void InitializeTransmitHost() {
    sIsOver = false;
    qelcore::threads::AsyncExecutor().AsyncCall([] { IAcceleratedRendererModule::GetModules(); });
}

void TerminateTransmitHost() {
    // First, or those that are still to come would keep the program from its end.
    sIsOver = true;
    // A picture may be enormous, or its drive not answer.
    std::unique_lock const reading(sReading, std::chrono::seconds(1));
}

}  // namespace ML
