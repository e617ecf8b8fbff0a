#include "platform/media/BE/MediaInfo.h"

extern "C" {
#include <libavutil/pixdesc.h>
}

#include <algorithm>
#include <cmath>
#include <numeric>

#include "platform/media/BE/AVVersions.h"
#include "platform/media/BE/MediaFile.h"
#include "platform/media/BE/MediaLength.h"

namespace BE {

namespace {

constexpr AVRational kUsualRates[] = {{12, 1}, {15, 1}, {24000, 1001}, {24, 1}, {25, 1},  {30000, 1001},  {30, 1},
                                      {48, 1}, {50, 1}, {60000, 1001}, {60, 1}, {100, 1}, {120000, 1001}, {120, 1}};

// How far the usual rate that is nearest to this one lies from it.
std::pair<double, AVRational> FindUsualRate(double rate) {
    std::pair<double, AVRational> nearest{HUGE_VAL, {}};
    for (AVRational const usual : kUsualRates)
        if (double const distance = std::abs(std::log(rate / av_q2d(usual))); distance < nearest.first)
            nearest = {distance, usual};
    return nearest;
}

// The times of all pictures, where the film has a list of them.
std::vector<std::int64_t> ReadListedTimes(AVStream& picture) {
    std::vector<std::int64_t> times;
    int const count = avformat_index_get_entries_count(&picture);
    if (picture.nb_frames <= 0 || count < picture.nb_frames) return times;
    for (int i = 0; i < count; ++i) times.push_back(avformat_index_get_entry(&picture, i)->timestamp);
    return times;
}

// The times of the next pictures.
std::vector<std::int64_t> ReadNextTimes(MediaFile& file) {
    constexpr std::size_t kEnough = 200;
    constexpr int kMostPackets = 2000;
    std::vector<std::int64_t> times;
    AVPtr<AVPacket> const packet(av_packet_alloc());
    for (int i = 0; i < kMostPackets && times.size() < kEnough && file.ReadPacket(*packet); ++i) {
        if (packet->stream_index == file.Picture()->index && packet->pts != AV_NOPTS_VALUE)
            times.push_back(packet->pts);
        av_packet_unref(packet.get());
    }
    return times;
}

// How many seconds lie between the pictures of a film: of all, or else of the next ones.
std::vector<double> ReadDistances(MediaFile& file) {
    std::vector<std::int64_t> times = ReadListedTimes(*file.Picture());
    if (times.empty()) times = ReadNextTimes(file);
    std::ranges::sort(times);
    std::vector<double> distances;
    for (std::size_t i = 1; i < times.size(); ++i)
        distances.push_back(double(times[i] - times[i - 1]) * av_q2d(file.Picture()->time_base));
    return distances;
}

// Pictures a second where they follow one another fastest, for long enough to be no hiccup. 0: they are too few.
double FindFastestRate(std::vector<double> const& distances) {
    constexpr std::size_t kRun = 10;
    double fastest = 0;
    for (std::size_t i = 0; i + kRun <= distances.size(); ++i)
        if (double const seconds = std::accumulate(&distances[i], &distances[i] + kRun, 0.0); seconds > 0)
            fastest = std::max(fastest, kRun / seconds);
    return fastest;
}

// The rate that most pictures keep. But cameras take fewer of them while it is dark, and screens are recorded when
// something moves there: where a part is clearly faster, its rate counts, or half of its pictures would be lost.
double MeasureRate(MediaFile& file, std::vector<double> const& beginning) {
    constexpr int kPlaces = 5;  // where the beginning is all that is known
    constexpr double kClearly = 1.15;
    std::vector<double> sorted = beginning;
    std::ranges::sort(sorted);
    double const usual = sorted.empty() ? 0 : sorted[sorted.size() / 2];
    if (usual <= 0) return 0;

    double fastest = FindFastestRate(beginning);
    TickTime const length{std::max<std::int64_t>(file.Container().duration, 0) * kTicksPerMicrosecond};
    TickTime const known = TickTime::FromSeconds(std::accumulate(beginning.begin(), beginning.end(), 0.0));
    for (int i = 1; i < kPlaces; ++i)
        if (TickTime const place{length.ticks / kPlaces * i}; place > known && file.Seek(place))
            fastest = std::max(fastest, FindFastestRate(ReadDistances(file)));
    file.Seek(kTime_Zero);
    return fastest < kClearly / usual ? 1 / usual : fastest;
}

// Where pictures come as they please, libavformat calls the finest grid that holds all of them the rate.
bool IsAverage(AVStream const& picture, AVRational rate) {
    AVRational const average = picture.avg_frame_rate;
    bool const isFixed =
        picture.codecpar->codec_id == AV_CODEC_ID_MPEG2VIDEO || picture.codecpar->codec_id == AV_CODEC_ID_MPEG1VIDEO;
    return isFixed || (average.num > 0 && average.den > 0 && std::abs(av_q2d(average) / av_q2d(rate) - 1) < 0.1);
}

// Containers round the rate, and phones miss it by a frame or two: then the usual rate is meant. What browsers and
// screens record has no rate at all. Some files tell only the rate of their beginning, and a slow one may be that of a
// camera in the dark.
FrameRate ReadFrameRate(MediaFile& file) {
    constexpr double kSlow = 20;
    AVRational const told = av_guess_frame_rate(&file.Container(), file.Picture(), nullptr);
    if (told.num <= 0 || told.den <= 0) return kFrameRate_VideoNTSC;
    auto const [difference, usual] = FindUsualRate(av_q2d(told));
    AVRational rate = difference < 0.002 ? usual : told;
    if (difference >= 0.002 || av_q2d(told) < kSlow || !IsAverage(*file.Picture(), told)) {
        constexpr double kRounding = 0.002;  // some containers count in milliseconds
        std::vector<double> const distances = ReadDistances(file);
        double const measured = MeasureRate(file, distances);
        auto const [shortest, longest] = std::ranges::minmax_element(distances);
        bool const isAsTold =
            measured > 0 && *longest - *shortest <= kRounding && std::abs(av_q2d(told) / measured - 1) < 0.1;
        // 30 rather than 29.97: only television has broken rates.
        if (measured > 0 && !isAsTold) rate = {int(std::lround(av_q2d(FindUsualRate(measured).second))), 1};
    }
    return FrameRate::FromFraction(rate.num, rate.den);
}

// DV and DVD give the picture's ratio over its whole width, the constants leave out the borders.
PixelAspectRatio ReadPixelAspectRatio(MediaFile const& file) {
    AVRational const told = av_guess_sample_aspect_ratio(&file.Container(), file.Picture(), nullptr);
    if (told.num <= 0 || told.den <= 0) return kPixelAspectRatio_Square;
    AVCodecParameters const& codec = *file.Picture()->codecpar;
    if (codec.width == 720 && (codec.height == 480 || codec.height == 576)) {
        bool const isNTSC = codec.height == 480;
        for (PixelAspectRatio const ratio : {isNTSC ? kPixelAspectRatio_DVNTSC : kPixelAspectRatio_DVPAL,
                                             isNTSC ? kPixelAspectRatio_DVNTSCWide : kPixelAspectRatio_DVPALWide})
            if (std::abs(av_q2d(told) * ratio.denominator / ratio.numerator - 1) < 0.03) return ratio;
    }
    return {std::uint32_t(told.num), std::uint32_t(told.den)};
}

// Most containers or parsers know it. With these codecs only a decoded picture tells. QuickTime files name the field
// that the first line belongs to: "TB" is the earlier one, so the upper field comes first. The header of libavcodec
// describes "TB" and "BT" the other way round, but its own programs read and write them like this; only of MXF files
// the header is right.
FieldType ReadFieldType(MediaFile& file) {
    AVCodecParameters const& codec = *file.Picture()->codecpar;
    bool const isMXF = std::string_view(file.Container().iformat->name) == "mxf";
    switch (codec.field_order) {
        case AV_FIELD_TT: return kFieldType_UpperFirst;
        case AV_FIELD_TB: return isMXF ? kFieldType_LowerFirst : kFieldType_UpperFirst;
        case AV_FIELD_BB: return kFieldType_LowerFirst;
        case AV_FIELD_BT: return isMXF ? kFieldType_UpperFirst : kFieldType_LowerFirst;
        case AV_FIELD_PROGRESSIVE: return kFieldType_Progressive;
        default: break;
    }
    AVCodecID const mayHaveFields[] = {AV_CODEC_ID_DVVIDEO,    AV_CODEC_ID_MJPEG, AV_CODEC_ID_MPEG4,  AV_CODEC_ID_DNXHD,
                                       AV_CODEC_ID_MPEG2VIDEO, AV_CODEC_ID_H264,  AV_CODEC_ID_PRORES, AV_CODEC_ID_VC1};
    if (std::find(std::begin(mayHaveFields), std::end(mayHaveFields), codec.codec_id) == std::end(mayHaveFields))
        return kFieldType_Progressive;
    AVPtr<AVFrame> const frame = file.DecodePicture();
    if (!frame || !IsInterlaced(*frame)) return kFieldType_Progressive;
    return IsUpperFirst(*frame) ? kFieldType_UpperFirst : kFieldType_LowerFirst;
}

// Broadcasts may begin with parts of pictures.
std::int64_t FindFirstWholePicture(MediaFile& file) {
    constexpr int kMostPackets = 500;  // behind these, editors count from the start
    std::int64_t found = AV_NOPTS_VALUE;
    AVPtr<AVPacket> const packet(av_packet_alloc());
    file.Seek(kTime_Zero);
    for (int i = 0; i < kMostPackets && found == AV_NOPTS_VALUE && file.ReadPacket(*packet); ++i) {
        if (packet->stream_index == file.Picture()->index && packet->flags & AV_PKT_FLAG_KEY) found = packet->pts;
        av_packet_unref(packet.get());
    }
    file.Seek(kTime_Zero);
    return found;
}

void ReadFirstPicture(MediaFile& file, IMediaInfo& info) {
    constexpr TickTime kLongestLeadIn{kTicksPerSecond / 20};
    AVStream const& picture = *file.Picture();
    auto const delay = [&](std::int64_t time) {
        return time == AV_NOPTS_VALUE ? kTime_Zero
                                      : std::max(ToTime(time, picture.time_base) - file.GetStart(), kTime_Zero);
    };
    // Where the picture begins much later, sound alone is meant to be heard.
    TickTime const begin = file.Sound() ? delay(picture.start_time) : kTime_Zero;
    if (begin <= kLongestLeadIn) info.pictureDelay = begin;
    bool const isBroadcast = file.Container().iformat->flags & AVFMT_TS_DISCONT;
    TickTime const whole = isBroadcast ? delay(FindFirstWholePicture(file)) : begin;
    info.firstPicture = std::max(whole - info.pictureDelay, kTime_Zero);
}

// Broadcasts and most recordings have a whole picture every few seconds. Where sound would begin in the middle of a
// packet, or the file has no times at all, only its start is a good place.
TickTime ReadSearchMargin(MediaFile const& file, IMediaInfo const& info) {
    std::string_view const format = file.Container().iformat->name;
    if (format == "mpegts") return TickTime::FromSeconds(15);
    return format == "mpeg" || file.Picture()->start_time == AV_NOPTS_VALUE ? info.duration : kTime_Zero;
}

// Discs have a whole picture at least twice a second.
TickTime ReadPlayerMargin(MediaFile const& file, IMediaInfo const& info) {
    bool const isDisc = file.Container().iformat->name == std::string_view("mpeg");
    return isDisc && file.Picture()->start_time != AV_NOPTS_VALUE ? TickTime::FromSeconds(3) : info.searchMargin;
}

// Encoders put at most eight pictures behind a whole one, and hold back a few more.
TickTime ReadOrderMargin(MediaFile const& file, IMediaInfo const& info) {
    constexpr int kMostPictures = 12;
    std::string_view const format = file.Container().iformat->name;
    bool const searchesByStorage = format.starts_with("mov,") || format == "flv" || format == "avi";
    return searchesByStorage && file.Picture()->codecpar->video_delay > 0
               ? TickTime{kMostPictures * info.frameRate.ticks}
               : kTime_Zero;
}

TickTime ReadDecodingDelay(MediaFile& file) {
    AVStream const& picture = *file.Picture();
    if (std::string_view(file.Container().iformat->name) != "avi" || picture.codecpar->video_delay == 0)
        return kTime_Zero;
    file.Seek(kTime_Zero);
    AVPtr<AVFrame> const first = file.DecodePicture();
    return first ? std::max(file.TimeOf(*first) - ToTime(picture.start_time, picture.time_base), kTime_Zero)
                 : kTime_Zero;
}

TickTime ReadClock(MediaFile const& file, IMediaInfo const& info) {
    std::string_view const format = file.Container().iformat->name;
    bool const runsOn = (format == "mpegts" || format == "mpeg") && file.Container().start_time != AV_NOPTS_VALUE;
    return runsOn ? file.GetStart() + info.pictureDelay : kTime_Invalid;
}

char const* FindTimecode(MediaFile const& file) {
    AVFormatContext const& container = file.Container();
    std::vector<AVDictionary const*> places{file.Picture()->metadata, container.metadata};
    for (unsigned i = 0; i < container.nb_streams; ++i) places.push_back(container.streams[i]->metadata);
    for (AVDictionary const* place : places)
        if (AVDictionaryEntry const* entry = av_dict_get(place, "timecode", nullptr, 0)) return entry->value;
    return "";
}

void ReadTimecode(MediaFile const& file, IMediaInfo& info) {
    UTF16String const text = qelcore::utility::UTF8to16(FindTimecode(file));
    info.startTime = ZKL::Timecode::FromString(text, info.frameRate);
    info.dropFrame = info.startTime != kTime_Invalid && text.find_first_of(u";.") != text.npos;
    info.timeDisplay = GetTimeDisplayForFrameRate(info.frameRate, info.dropFrame, kTimeDisplay_2997NonDrop);
}

void ReadPicture(MediaFile& file, IMediaInfo& info) {
    AVStream const& picture = *file.Picture();
    AVCodecParameters const& codec = *picture.codecpar;
    info.hasVideo = true;
    for (int i = 0; i < picture.index; ++i) {
        AVStream const& earlier = *file.Container().streams[i];
        info.pictureStream += earlier.codecpar->codec_type == AVMEDIA_TYPE_VIDEO && !IsCover(earlier);
    }
    info.width = codec.width;
    info.height = codec.height;
    bool const isPhoto = file.IsSinglePicture() && codec.codec_id == AV_CODEC_ID_MJPEG;
    info.quarterTurns = file.GetQuarterTurns(isPhoto ? file.DecodePicture().get() : nullptr);
    info.pixelAspectRatio = ReadPixelAspectRatio(file);
    AVPixFmtDescriptor const* const pixels = av_pix_fmt_desc_get(static_cast<AVPixelFormat>(codec.format));
    auto const has = [pixels](auto flags) { return pixels && pixels->flags & flags; };
    info.hasAlpha = has(AV_PIX_FMT_FLAG_ALPHA);
    // A damaged film may say something that has no name.
    char const* const colours = av_color_space_name(codec.color_space);
    info.saysColours = colours && codec.color_space != AVCOL_SPC_UNSPECIFIED;
    info.colours = info.saysColours ? colours : GetUsualColours(info.width, info.height);
    if (codec.color_trc == AVCOL_TRC_SMPTE2084 || codec.color_trc == AVCOL_TRC_ARIB_STD_B67) {
        char const* const primaries = av_color_primaries_name(codec.color_primaries);
        bool const saysPrimaries = primaries && codec.color_primaries != AVCOL_PRI_UNSPECIFIED;
        info.transfer = av_color_transfer_name(codec.color_trc);
        info.primaries = saysPrimaries ? primaries : "bt2020";
        if (!info.saysColours) info.colours = "bt2020nc";
    } else if (codec.color_primaries == AVCOL_PRI_BT2020) {
        info.transfer = "bt2020-10";
        info.primaries = "bt2020";
    }
    if (file.IsSinglePicture() || has(AV_PIX_FMT_FLAG_RGB | AV_PIX_FMT_FLAG_PAL)) info.colours = "gbr";
    if (AVCodec const* const decoder = FindAlphaDecoder(picture)) {
        info.hasAlpha = true;
        info.decoder = decoder->name;
    }
    if (pixels) info.pixelFormat = info.decoder.empty() ? pixels->name : "yuva420p";
    if (file.IsSinglePicture()) return;
    info.frameRate = ReadFrameRate(file);
    // AVI films also count the places where no new picture comes, but do not list them.
    info.hasFixedRate = picture.nb_frames > 0 && av_cmp_q(picture.avg_frame_rate, picture.r_frame_rate) == 0 &&
                        avformat_index_get_entries_count(&picture) >= picture.nb_frames;
    ReadFirstPicture(file, info);
    ReadTimecode(file, info);
}

std::string_view GetTag(AVStream const& stream, char const* name) {
    AVDictionaryEntry const* const tag = av_dict_get(stream.metadata, name, nullptr, 0);
    return tag ? tag->value : "";
}

// Cameras write the microphones of a film one by one, as plain samples. Sounds with a title or a purpose of their own
// are others: the comment on an old film, a description for the blind.
bool IsMicrophone(AVStream const& stream, AVStream const& first) {
    return stream.codecpar->ch_layout.nb_channels == 1 && av_get_exact_bits_per_sample(stream.codecpar->codec_id) > 0 &&
           (stream.disposition & ~AV_DISPOSITION_DEFAULT) == 0 && GetTag(stream, "title").empty() &&
           GetTag(stream, "language") == GetTag(first, "language");
}

void ReadSound(MediaFile const& file, IMediaInfo& info) {
    AVFormatContext const& container = file.Container();
    info.hasAudio = true;
    info.channels = file.Sound()->codecpar->ch_layout.nb_channels;
    info.sampleRate = file.Sound()->codecpar->sample_rate;
    // All other sounds are described once, at the beginning, or are plain samples. The description of a LATM sound is
    // only what the decoder has found in the first packets.
    AVCodecID const codec = file.Sound()->codecpar->codec_id;
    bool const isDescribedOnce = file.Sound()->codecpar->extradata_size > 0 && codec != AV_CODEC_ID_AAC_LATM;
    info.soundMayChange = !isDescribedOnce && av_get_exact_bits_per_sample(codec) == 0;
    info.losesSound = LosesSound(*file.Sound());
    int streams = 0, microphones = 0;
    for (unsigned i = 0; i < container.nb_streams; ++i) {
        AVStream const& stream = *container.streams[i];
        if (stream.codecpar->codec_type != AVMEDIA_TYPE_AUDIO) continue;
        if (&stream == file.Sound()) info.soundStream = streams;
        ++streams;
        microphones += IsMicrophone(stream, *file.Sound());
    }
    if (streams < 2 || microphones != streams) return;
    info.monoStreams = microphones;
    info.channels = 2;
}

// Other kinds of pictures have no place in the files that albums become, and neither has one that is not what it is
// said to be: without a size, no file can be written.
void ReadCover(MediaFile const& file, IMediaInfo& info) {
    AVFormatContext const& container = file.Container();
    for (unsigned i = 0; i < container.nb_streams && info.coverStream < 0; ++i) {
        AVStream const& stream = *container.streams[i];
        AVCodecID const codec = stream.codecpar->codec_id;
        bool const canBeWritten =
            stream.codecpar->width > 0 && (codec == AV_CODEC_ID_MJPEG || codec == AV_CODEC_ID_PNG);
        if (!IsCover(stream) || !canBeWritten) continue;
        info.coverStream = int(i);
        info.coverAspect = double(stream.codecpar->width) / stream.codecpar->height;
    }
}

}  // namespace

UTF8String GetUsualColours(int width, int height) { return width >= 1280 || height > 576 ? "bt709" : "smpte170m"; }

bool GoesOn(IMediaInfo const& first, IMediaInfo const& next) {
    constexpr TickTime kMostSoundBehind{kTicksPerSecond};
    if (first.clock == kTime_Invalid || next.clock == kTime_Invalid) return false;
    auto const form = [](IMediaInfo const& info) {
        return std::tuple(info.width, info.height, info.frameRate.ticks, info.channels, info.sampleRate);
    };
    TickTime const length = next.clock - first.clock, early = first.duration - length;
    return form(first) == form(next) && length > kMostSoundBehind && early < kMostSoundBehind &&
           kTime_Zero - early < kMostSoundBehind;
}

IMediaInfoRef Join(IMediaInfo const& first, IMediaInfo const& next) {
    IMediaInfoRef const all(new IMediaInfo(first));
    TickTime const begin = next.clock - first.clock;
    all->continuation.push_back(next.path);
    std::ranges::copy(next.continuation, std::back_inserter(all->continuation));
    all->duration = begin + next.duration;
    all->pictureDuration = begin + next.pictureDuration;
    all->soundDuration = begin + next.soundDuration;
    if (first.searchMargin == first.duration) all->searchMargin = all->duration;
    return all;
}

Result ReadMediaInfo(UTF16String const& path, IMediaInfoRef& info) {
    MediaFile file;
    if (Result const opened = file.Open(path); !ZKL::ResultSucceeded(opened)) return opened;
    IMediaInfoRef const read(new IMediaInfo);
    read->path = path;
    read->needsFarProbe = file.NeedsFarProbe();
    if (AVStream const* const tagged = file.TaggedStream()) read->tagStream = tagged->index;
    if (file.Sound()) ReadSound(file, *read);
    if (file.Picture())
        ReadPicture(file, *read);
    else
        ReadCover(file, *read);
    if (!file.IsSinglePicture()) {
        ReadLengths(file, *read);
        read->clock = ReadClock(file, *read);
        if (file.Picture()) {
            read->searchMargin = ReadSearchMargin(file, *read);
            AVCodecID const codec = file.Picture()->codecpar->codec_id;
            read->shapeMayChange =
                read->searchMargin > kTime_Zero || codec == AV_CODEC_ID_VP8 || codec == AV_CODEC_ID_VP9;
            read->playerMargin = ReadPlayerMargin(file, *read);
            read->orderMargin = ReadOrderMargin(file, *read);
            read->decodingDelay = ReadDecodingDelay(file);
            read->fieldType = ReadFieldType(file);
        }
    }
    if (!file.Picture() && read->duration == kTime_Zero) return kImport_SourceEmpty;
    info = read;
    return ZKL::kResult_OK;
}

Result ReadMediaInfo(MF::StillSequence const& stills, FrameRate rate, IMediaInfoRef& info) {
    // Encoder and player get a list with a name on each line. What follows a break would name another file to them, or
    // even an address on the web.
    auto const hasLineBreak = [](UTF16String const& name) { return name.find_first_of(u"\r\n") != name.npos; };
    if (hasLineBreak(stills.GetFolder().FullPath()) || std::ranges::any_of(stills.GetNames(), hasLineBreak))
        return kImport_LineBreakInName;
    IMediaInfoRef first;
    if (Result const read = ReadMediaInfo(stills.GenerateNthFileName(0), first); !ZKL::ResultSucceeded(read))
        return read;
    first->frameRate = rate;
    first->duration.ticks = stills.GetNumberOfFrames() * rate.ticks;
    first->timeDisplay = GetTimeDisplayForFrameRate(rate, false, kTimeDisplay_2997NonDrop);
    info = first;
    return ZKL::kResult_OK;
}

}  // namespace BE
