#include "platform/media/BE/MediaFile.h"

extern "C" {
#include <libavutil/display.h>
#include <libavutil/intreadwrite.h>
}

#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <span>
#include <string_view>

#include "platform/core/qelcore/Debug.h"
#include "platform/media/BE/AVVersions.h"
#include "platform/media/BE/MediaInfo.h"

namespace BE {

namespace {

void TraceMessage(void* sender, int level, char const* format, va_list values) {
    if (level > AV_LOG_WARNING) return;
    char line[1024];
    int withPrefix = 1;
    av_log_format_line2(sender, level, format, values, line, sizeof line, &withPrefix);
    std::string_view text = line;
    if (text.ends_with('\n')) text.remove_suffix(1);
    qelcore::debug::Trace("libav", level > AV_LOG_ERROR ? 2 : 1, UTF8String(text));
}

// Lists that name other files, text that is drawn as a picture, any JSON, and notes and tables that look like
// subtitles: whatever they are called, they are no media.
bool IsRefused(AVInputFormat const& format) {
    constexpr std::string_view kRefused[] = {"concat",      "concatf", "hls",     "dash", "imf",     "sdp",
                                             "tedcaptions", "tty",     "vplayer", "pjs",  "xbm_pipe"};
    return std::find(std::begin(kRefused), std::end(kRefused), format.name) != std::end(kRefused);
}

// Decoders unpack the texts and the colour profile of a PNG, which nobody reads here: a few kilobytes could become more
// than the memory holds. What they don't know by its name they pass over.
void HidePackedTexts(AVCodecID codec, std::uint8_t* data, std::size_t size) {
    if (codec != AV_CODEC_ID_PNG && codec != AV_CODEC_ID_APNG) return;
    constexpr std::size_t kSignature = 8, kAroundChunk = 12;
    for (std::size_t at = codec == AV_CODEC_ID_PNG ? kSignature : 0; at + kAroundChunk <= size;
         at += kAroundChunk + AV_RB32(data + at)) {
        std::string_view const kind(reinterpret_cast<char const*>(data + at + 4), 4);
        if (kind == "zTXt" || kind == "iTXt" || kind == "iCCP") data[at + 4] = 'x';
    }
}

Result LookAt(UTF8String const& path) {
    struct stat status {};
    if (stat(path.c_str(), &status) != 0) return errno == EACCES ? kImport_NoAccess : kImport_FileMissing;
    // Opening a pipe would wait for somebody who writes into it.
    if (!S_ISREG(status.st_mode)) return kImport_NotMedia;
    return status.st_size == 0 ? kImport_SourceEmpty : ZKL::kResult_OK;
}

// Recordings of whole channels hold several programs, and the sound of one tells nothing about the picture of another.
bool GoTogether(AVFormatContext& container, AVStream const& picture, AVStream const& sound) {
    AVProgram* program = nullptr;
    while ((program = av_find_program_from_stream(&container, program, sound.index))) {
        std::span const streams(program->stream_index, program->nb_stream_indexes);
        if (std::ranges::find(streams, unsigned(picture.index)) != streams.end()) return true;
    }
    return !av_find_program_from_stream(&container, nullptr, sound.index);
}

}  // namespace

// Each time: the player's library takes the messages for itself, and leaves them to the terminal when it goes.
void TraceLibraryMessages() { av_log_set_callback(TraceMessage); }

bool ShowsItIsMedia(UTF8String const& path) {
    TraceLibraryMessages();
    AVIOContext* opened = nullptr;
    if (avio_open(&opened, ("file:" + path).c_str(), AVIO_FLAG_READ) < 0) return false;
    AVPtr<AVIOContext> const io(opened);
    AVInputFormat const* format = nullptr;
    // By their names, texts could be anything.
    constexpr char const* kNoName = "";
    return av_probe_input_buffer2(io.get(), &format, kNoName, nullptr, 0, 0) > AVPROBE_SCORE_RETRY &&
           !IsRefused(*format);
}

UTF8String const& GetFormatsOfMedia() {
    static auto const& names = *new UTF8String([] {
        UTF8String all;
        void* place = nullptr;
        while (AVInputFormat const* const format = av_demuxer_iterate(&place))
            if (!IsRefused(*format)) all += (all.empty() ? "" : ",") + UTF8String(format->name);
        return all;
    }());
    return names;
}

Result MediaFile::Open(UTF16String const& path) {
    TraceLibraryMessages();
    // The system would read no further than a zero character, and open another file.
    if (path.find(u'\0') != path.npos) return kImport_FileMissing;
    UTF8String const name = qelcore::utility::UTF16to8(path);
    if (Result const look = LookAt(name); !ZKL::ResultSucceeded(look)) return look;

    // The prefix keeps names with a colon from being taken for addresses.
    UTF8String const address = "file:" + name;
    StartWaiting();
    AVIOInterruptCB const interrupt{[](void* file) { return int(static_cast<MediaFile*>(file)->IsStuck()); }, this};
    AVIOContext* io = nullptr;
    if (avio_open2(&io, address.c_str(), AVIO_FLAG_READ, &interrupt, nullptr) < 0) return kImport_NoAccess;
    mIO.reset(io);

    // The format is looked at before its reader runs: a list would open the files that it names.
    AVInputFormat const* format = nullptr;
    if (av_probe_input_buffer2(io, &format, address.c_str(), nullptr, 0, 0) < 0 || IsRefused(*format))
        return kImport_NotMedia;
    for (bool const isFar : {false, true}) {
        mContainer.reset();
        avio_seek(io, 0, SEEK_SET);
        AVFormatContext* container = avformat_alloc_context();
        container->pb = io;
        container->interrupt_callback = interrupt;
        if (isFar) {
            container->probesize = kFarProbe.bytes;
            container->max_analyze_duration = kFarProbe.microseconds;
        }
        // "shot%03d.png" is the name of one picture, not of a sequence.
        AVDictionary* options = nullptr;
        av_dict_set(&options, "pattern_type", "none", 0);
        int const opened = avformat_open_input(&container, address.c_str(), format, &options);
        av_dict_free(&options);
        if (opened < 0) return kImport_NotMedia;
        mContainer.reset(container);
        // Somebody would have to join the tiles and turn the photo, and not all versions of ffmpeg tell how to turn it.
        if (avformat_find_stream_info(container, nullptr) < 0 || ConsistsOfTiles(*container)) return kImport_NotMedia;
        mNeedsFarProbe = isFar;
        if (ChooseStreams()) break;
    }

    return mPicture || mSound ? ZKL::kResult_OK : kImport_NotMedia;
}

bool MediaFile::ChooseStreams() {
    mPicture = mSound = nullptr;
    bool hasPictures = false, hasSounds = false;
    std::span const streams(mContainer->streams, mContainer->nb_streams);
    for (AVStream* const stream : streams) {
        if (stream->codecpar->codec_type != AVMEDIA_TYPE_VIDEO || IsCover(*stream) || IsEmpty(*stream)) continue;
        hasPictures = true;
        if (stream->codecpar->width <= 0) continue;
        mPicture = stream;
        break;  // to see whether another one is empty, all of the film might have to be read
    }
    for (AVStream* const stream : streams) {
        if (stream->codecpar->codec_type != AVMEDIA_TYPE_AUDIO) continue;
        if (mPicture && !GoTogether(*mContainer, *mPicture, *stream)) continue;
        hasSounds = true;
        if (stream->codecpar->sample_rate <= 0) continue;
        bool const isBetter = mSound && stream->disposition & ~mSound->disposition & AV_DISPOSITION_DEFAULT;
        if (!mSound || isBetter) mSound = stream;
    }
    return (mPicture || !hasPictures) && (mSound || !hasSounds);
}

bool MediaFile::IsEmpty(AVStream& track) {
    std::string_view const format = mContainer->iformat->name;
    bool const listsPackets = format.starts_with("mov,") || format.starts_with("matroska,");
    if (!listsPackets || avformat_index_get_entries_count(&track) > 0) return false;
    // Its first packet may only come late.
    AVPtr<AVPacket> const packet(av_packet_alloc());
    bool isEmpty = true;
    while (isEmpty && ReadPacket(*packet)) {
        isEmpty = packet->stream_index != track.index;
        av_packet_unref(packet.get());
    }
    // A search goes by the pictures unless these are left out, and there are none at the start.
    track.discard = AVDISCARD_ALL;
    Seek(kTime_Zero);
    if (!isEmpty) track.discard = AVDISCARD_DEFAULT;
    return isEmpty;
}

AVStream* MediaFile::TaggedStream() const {
    if (mContainer->iformat->name != std::string_view("ogg")) return nullptr;
    return mSound ? mSound : mPicture;
}

bool MediaFile::IsSinglePicture() const {
    std::string_view const format = mContainer->iformat->name;
    return format.ends_with("_pipe") || format == "image2";
}

int MediaFile::GetQuarterTurns(AVFrame const* picture) const {
    AVFrameSideData const* const own = picture ? av_frame_get_side_data(picture, AV_FRAME_DATA_DISPLAYMATRIX) : nullptr;
    auto const* const matrix =
        reinterpret_cast<std::int32_t const*>(own ? own->data : FindSideData(*mPicture, AV_PKT_DATA_DISPLAYMATRIX));
    double const counterclockwise = matrix ? av_display_rotation_get(matrix) : 0;
    return std::isnan(counterclockwise) ? 0 : static_cast<int>(std::lround(-counterclockwise / 90)) & 3;
}

bool MediaFile::ReadPacket(AVPacket& packet) {
    StartWaiting();
    return av_read_frame(mContainer.get(), &packet) >= 0;
}

// Many films don't begin at 0 of their own clock.
TickTime MediaFile::GetStart() const {
    std::int64_t const start = mContainer->start_time;
    return {start == AV_NOPTS_VALUE ? 0 : start * (kTicksPerSecond / AV_TIME_BASE)};
}

bool MediaFile::Seek(TickTime time) {
    StartWaiting();
    if (mDecoder) avcodec_flush_buffers(mDecoder.get());
    // Broadcast formats have no index. A search for their first time finds the second picture that can be entered.
    bool const isStream = mContainer->iformat->flags & AVFMT_TS_DISCONT;
    if (isStream && time == kTime_Zero) return av_seek_frame(mContainer.get(), -1, 0, AVSEEK_FLAG_BYTE) >= 0;
    std::int64_t const microseconds = (GetStart() + time).ticks / (kTicksPerSecond / AV_TIME_BASE);
    if (av_seek_frame(mContainer.get(), -1, microseconds, AVSEEK_FLAG_BACKWARD) >= 0) return true;
    // Old Flash films begin with sound, and nothing can be entered before the first picture.
    return time == kTime_Zero && av_seek_frame(mContainer.get(), -1, microseconds, 0) >= 0;
}

TickTime MediaFile::TimeOf(AVFrame const& picture) const {
    if (picture.best_effort_timestamp == AV_NOPTS_VALUE) return kTime_Zero;
    return ToTime(picture.best_effort_timestamp, mPicture->time_base) - GetStart();
}

bool MediaFile::OpenDecoder() {
    AVCodec const* codec = FindAlphaDecoder(*mPicture);
    if (!codec) codec = avcodec_find_decoder(mPicture->codecpar->codec_id);
    if (!codec) return false;
    mDecoder.reset(avcodec_alloc_context3(codec));
    mDecoder->thread_count = 1;
    mDecoder->pkt_timebase = mPicture->time_base;
    if (avcodec_parameters_to_context(mDecoder.get(), mPicture->codecpar) >= 0) {
        HidePackedTexts(codec->id, mDecoder->extradata, std::size_t(mDecoder->extradata_size));
        if (avcodec_open2(mDecoder.get(), codec, nullptr) >= 0) return true;
    }
    mDecoder.reset();
    return false;
}

AVPtr<AVFrame> MediaFile::DecodePicture() {
    if (!mPicture || (!mDecoder && !OpenDecoder())) return {};
    AVPtr<AVFrame> frame(av_frame_alloc());
    AVPtr<AVPacket> const packet(av_packet_alloc());
    // Broken packets give no picture, but a later one may. A film that is broken all through is not read to its end.
    constexpr int kMostTries = 500;
    for (int tries = 0; tries < kMostTries;) {
        int const received = avcodec_receive_frame(mDecoder.get(), frame.get());
        if (received >= 0) return frame;
        if (received == AVERROR_EOF) break;
        bool const more = ReadPacket(*packet);
        if (!more || packet->stream_index == mPicture->index) {
            if (more && av_packet_make_writable(packet.get()) >= 0)
                HidePackedTexts(mDecoder->codec_id, packet->data, std::size_t(packet->size));
            // At the end, what the decoder still holds comes out.
            avcodec_send_packet(mDecoder.get(), more ? packet.get() : nullptr);
            ++tries;
        }
        av_packet_unref(packet.get());
    }
    return {};
}

void MediaFile::StartWaiting() { mGiveUp = std::chrono::steady_clock::now() + std::chrono::seconds(30); }

bool MediaFile::IsStuck() const { return std::chrono::steady_clock::now() > mGiveUp; }

AVCodec const* FindAlphaDecoder(AVStream const& picture) {
    AVDictionaryEntry const* const mode = av_dict_get(picture.metadata, "alpha_mode", nullptr, 0);
    if (!mode || std::string_view(mode->value) != "1") return nullptr;
    switch (picture.codecpar->codec_id) {
        case AV_CODEC_ID_VP8: return avcodec_find_decoder_by_name("libvpx");
        case AV_CODEC_ID_VP9: return avcodec_find_decoder_by_name("libvpx-vp9");
        default: return nullptr;
    }
}

}  // namespace BE
