#include "platform/media/BE/MediaLength.h"

extern "C" {
#include <libavutil/intreadwrite.h>
#include <libavutil/parseutils.h>
}

#include <algorithm>
#include <sstream>

namespace BE {
namespace {
// For files that don't tell their length, such as recordings of browsers: up to the end of the last packet. Picture and
// sound need not begin together.
TickTime MeasureDuration(MediaFile& file, IMediaInfo const& info) {
    AVPtr<AVPacket> const packet(av_packet_alloc());
    TickTime end;
    std::int64_t pictures = 0;
    while (file.ReadPacket(*packet)) {
        AVStream const& stream = *file.Container().streams[packet->stream_index];
        bool const isPicture = &stream == file.Picture();
        pictures += isPicture;
        TickTime length = ToTime(packet->duration, stream.time_base);
        if (isPicture && length == kTime_Zero) length.ticks = info.frameRate.ticks;
        if (packet->pts != AV_NOPTS_VALUE)
            end = std::max(end, ToTime(packet->pts, stream.time_base) + length - file.GetStart());
        av_packet_unref(packet.get());
    }
    file.Seek(kTime_Zero);
    // Bare streams have no times at all.
    return end.ticks > 0 || !file.Picture() ? end - info.pictureDelay : TickTime{pictures * info.frameRate.ticks};
}

// Who writes an AVI film into a pipe cannot know its length, and claims this many frames.
bool KnowsItsLength(AVStream const& stream) {
    constexpr std::int64_t kUnknown = 1 << 30;
    return stream.nb_frames != kUnknown;
}

// From the first picture to the end of this stream, or of the file when it doesn't tell.
TickTime ReadStreamEnd(MediaFile const& file, AVStream const& stream, IMediaInfo const& info) {
    AVDictionaryEntry const* const told = av_dict_get(stream.metadata, "DURATION", nullptr, 0);
    std::int64_t microseconds = 0;
    TickTime end = info.duration;
    // Then no stream tells, and what stands there is a guess.
    if (file.Container().duration_estimation_method == AVFMT_DURATION_FROM_BITRATE) return end;
    if (stream.duration != AV_NOPTS_VALUE && stream.start_time != AV_NOPTS_VALUE && KnowsItsLength(stream))
        end = ToTime(stream.start_time + stream.duration, stream.time_base) - file.GetStart() - info.pictureDelay;
    else if (told && av_parse_time(&microseconds, told->value, 1) >= 0)
        end = TickTime{microseconds * kTicksPerMicrosecond} - info.pictureDelay;
    return end;
}

// Subtitles may go on when the film has ended, and some files tell only the time of all together.
bool MayEndEarlier(MediaFile const& file) {
    AVFormatContext const& container = file.Container();
    AVStream const* const stream = file.Picture() ? file.Picture() : file.Sound();
    if (!stream || stream->duration != AV_NOPTS_VALUE || av_dict_get(stream->metadata, "DURATION", nullptr, 0))
        return false;
    return std::any_of(container.streams, container.streams + container.nb_streams,
                       [](AVStream const* other) { return other->codecpar->codec_type == AVMEDIA_TYPE_SUBTITLE; });
}

// Flash films tell when their last packet comes, or nothing at all, and that one need not be what is seen last. They
// name the size of each packet behind it, so the last ones are found from the end, unless that was torn off.
bool SeekLastPackets(MediaFile& file) {
    constexpr int kPackets = 100;
    constexpr std::int64_t kSizeOfNumber = 4, kSizeOfHead = 11;
    AVFormatContext& container = file.Container();
    if (container.iformat->name != std::string_view("flv")) return false;
    std::int64_t place = avio_size(container.pb);
    for (int i = 0; i < kPackets; ++i) {
        avio_seek(container.pb, place - kSizeOfNumber, SEEK_SET);
        std::int64_t const size = avio_rb32(container.pb), begin = place - kSizeOfNumber - size;
        if (i > 0 && size == 0) break;  // in front of the first one
        avio_seek(container.pb, begin + 1, SEEK_SET);
        if (begin <= 0 || avio_rb24(container.pb) + kSizeOfHead != size) {
            file.Seek(kTime_Zero);
            return false;
        }
        place = begin;
    }
    return av_seek_frame(&container, -1, place, AVSEEK_FLAG_BYTE) >= 0;
}

// MP3 encoders say in front of the first packet how many samples of silence come before the sound and behind it. The
// last ones of these hold what decoders give late.
std::int64_t ReadSilenceBehindMP3(MediaFile& file, std::int64_t before) {
    constexpr std::int64_t kLongestPacket = 1441, kLateSamples = 529;
    constexpr std::size_t kPlace = 141;  // counted from the word
    AVPtr<AVPacket> const first(av_packet_alloc());
    do {
        av_packet_unref(first.get());  // covers come before all sound
        if (!file.ReadPacket(*first)) return 0;
    } while (first->stream_index != file.Sound()->index);
    std::int64_t const begin = std::max<std::int64_t>(first->pos - kLongestPacket, 0);
    std::string head(std::size_t(std::max(first->pos - begin, std::int64_t{0})), '\0');
    avio_seek(file.Container().pb, begin, SEEK_SET);
    avio_read(file.Container().pb, reinterpret_cast<unsigned char*>(head.data()), int(head.size()));
    file.Seek(kTime_Zero);
    for (char const* const word : {"Info", "Xing"}) {
        std::size_t const found = head.rfind(word);
        if (found == head.npos || found + kPlace + 3 > head.size()) continue;
        std::int64_t const both = AV_RB24(&head[found + kPlace]);
        if (both / 4096 + kLateSamples == before) return std::max<std::int64_t>(both % 4096 - kLateSamples, 0);
    }
    return 0;
}

// What music shops sell as MP4 says how many samples are heard: that is the last one of four numbers.
std::int64_t ReadSilenceInMP4(MediaFile const& file) {
    AVDictionaryEntry const* const told = av_dict_get(file.Container().metadata, "iTunSMPB", nullptr, 0);
    if (!told) return 0;
    std::istringstream numbers(told->value);
    std::uint64_t heard = 0;
    for (int i = 0; i < 4; ++i) numbers >> std::hex >> heard;
    int const rate = file.Sound()->codecpar->sample_rate;
    std::uint64_t const all = av_rescale(file.Container().duration, rate, AV_TIME_BASE), most = rate / 5;
    return numbers && heard < all && all - heard < most ? std::int64_t(all - heard) : 0;
}

// Codecs put silence around a sound, and decoders take it away again. Some bare sounds count it all the same.
TickTime ReadCountedSilence(MediaFile& file) {
    AVStream const& sound = *file.Sound();
    std::string_view const format = file.Container().iformat->name;
    AVRational const sample{1, sound.codecpar->sample_rate};
    std::int64_t silence = format == "ogg" ? sound.codecpar->initial_padding : 0;
    // Of whole packets the length consists only as long as the silence is counted.
    constexpr std::int64_t kSmallestPacketOfMP3 = 576;
    bool const isCounted = av_rescale_q(sound.duration, sound.time_base, sample) % kSmallestPacketOfMP3 == 0;
    if (format == "mp3" && sound.start_time > 0 && isCounted) {
        silence = av_rescale_q(sound.start_time, sound.time_base, sample);
        silence += ReadSilenceBehindMP3(file, silence);
    }
    if (format.starts_with("mov,") && sound.start_time > 0) silence = ReadSilenceInMP4(file);
    return ToTime(silence, sample);
}

void ReadDuration(MediaFile& file, IMediaInfo& info) {
    AVFormatContext const& container = file.Container();
    bool const isUnknown = file.Picture() && !KnowsItsLength(*file.Picture());
    if (SeekLastPackets(file) || container.duration == AV_NOPTS_VALUE || container.duration <= 0 || isUnknown) {
        info.duration = MeasureDuration(file, info);
        return;
    }
    // Bare sounds such as MP3 need not tell their length, and their first packets say little about the rest.
    bool const isBareSound = !file.Picture() && container.duration_estimation_method == AVFMT_DURATION_FROM_BITRATE;
    if (TickTime const measured = isBareSound ? MeasureDuration(file, info) : kTime_Zero; measured > kTime_Zero) {
        info.duration = measured;
        info.durationIsGuess = true;  // a damaged place can hide some of it
        return;
    }
    // Some programs count the time before the first picture or sound, others don't.
    constexpr std::int64_t kLateStart = AV_TIME_BASE / 2;
    if (container.start_time > kLateStart && container.duration_estimation_method == AVFMT_DURATION_FROM_STREAM) {
        file.Seek({container.duration * kTicksPerMicrosecond});
        info.duration = MeasureDuration(file, info);
        return;
    }
    info.duration.ticks = container.duration * kTicksPerMicrosecond - info.pictureDelay.ticks;
    AVStream const* const picture = file.Picture();
    if (!picture) info.duration = info.duration - ReadCountedSilence(file);
    // Every picture of a DV tape has the same size.
    bool const isTape = picture && picture->codecpar->codec_id == AV_CODEC_ID_DVVIDEO;
    bool const isFromBitrate = container.duration_estimation_method == AVFMT_DURATION_FROM_BITRATE && !isTape;
    info.durationIsGuess = isFromBitrate || MayEndEarlier(file);

    // A fixed rate gives the exact end of the last picture. Sound that goes on for a little is only padding. Without
    // such sound the last picture comes late.
    if (!info.hasFixedRate) return;
    TickTime const frame{info.frameRate.ticks};
    TickTime const pictures = info.firstPicture + TickTime{picture->nb_frames * frame.ticks};
    TickTime const rest = info.duration - pictures;
    bool const isLate =
        rest > frame && (!file.Sound() || ReadStreamEnd(file, *file.Sound(), info) + frame < info.duration);
    // Films that were cut without encoding hold pictures that are not seen any more.
    bool const isCut = rest.ticks < -frame.ticks * 3 / 2;
    if (rest.ticks < kTicksPerSecond / 2 && !isLate && !isCut) info.duration = pictures;
}
}  // namespace

void ReadLengths(MediaFile& file, IMediaInfo& info) {
    ReadDuration(file, info);
    if (file.Picture()) info.pictureDuration = std::min(info.duration, ReadStreamEnd(file, *file.Picture(), info));
    if (file.Sound()) info.soundDuration = ReadStreamEnd(file, *file.Sound(), info);
    if (!file.Picture()) info.soundDuration = std::min(info.soundDuration, info.duration);
}
}  // namespace BE
