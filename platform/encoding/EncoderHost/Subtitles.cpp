/*
 * Collects the text subtitles of the source files and writes them as ASS files timed for the
 * output. WriteSubtitles walks the cuts in order and adds up their durations; for a cut with a
 * picture, a FileSubtitles opens the file, reads the packets around the cut and appends lines to
 * tracks that all cuts share. The files are written only after the last cut, since any cut may
 * still add to a track.
 */
#include "platform/encoding/EncoderHost/Subtitles.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <map>
#include <set>
#include <sstream>

#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/SourceTags.h"
#include "platform/media/BE/MediaFile.h"

namespace EncoderHost {
namespace {
// A subtitle that is on the screen when a cut begins came earlier.
constexpr TickTime kLongestSubtitle{30 * kTicksPerSecond};

// One output file in the making. Its header and description come from the first stream that brings
// a header, its lines from all files.
struct Track {
    UTF8String header;
    SubtitleTrack track;
    std::ostringstream lines;
    bool isEmpty = true;
};

// "1:02:03.45"
UTF8String TimeText(double seconds) {
    // Rounding comes first, so that it carries over: 59.999 seconds become 6000 hundredths and
    // "0:01:00.00", never 60 seconds. 3723.45 seconds give 1 hour, 62 % 60 = 2 minutes, 3 seconds
    // and 45 hundredths.
    long const hundredths = std::lround(std::max(seconds, 0.0) * 100);
    char text[32];
    std::snprintf(text, sizeof text, "%ld:%02ld:%02ld.%02ld", hundredths / 360000, hundredths / 6000 % 60,
                  hundredths / 100 % 60, hundredths % 100);
    return text;
}

BE::AVPtr<AVCodecContext> OpenTextDecoder(AVStream const& stream) {
    AVCodecDescriptor const* const kind = avcodec_descriptor_get(stream.codecpar->codec_id);
    AVCodec const* const codec = avcodec_find_decoder(stream.codecpar->codec_id);
    // Subtitles that are pictures have no text to write and get no decoder.
    if (!kind || !(kind->props & AV_CODEC_PROP_TEXT_SUB) || !codec) return {};
    BE::AVPtr<AVCodecContext> decoder(avcodec_alloc_context3(codec));
    decoder->pkt_timebase = stream.time_base;
    if (avcodec_parameters_to_context(decoder.get(), stream.codecpar) < 0 ||
        avcodec_open2(decoder.get(), codec, nullptr) < 0)
        return {};
    return decoder;
}

// What one file gives to the tracks. Its first texts go into the first track, and so on.
class FileSubtitles {
public:
    FileSubtitles(BE::IMediaInfo const& info, BE::SequenceCut const& cut, TickTime start, double speed)
        : mInfo(info), mCut(cut), mStart(start), mSpeed(speed) {}

    // False: the file has no subtitles at all.
    bool Read(std::vector<Track>& tracks, std::function<bool()> const& mayGoOn) {
        if (!ZKL::ResultSucceeded(mFile.Open(mCut.path)) || !OpenDecoders(tracks)) return false;
        // For a cut that begins at 100 seconds, reading starts around 70. A cut within the first
        // 30 seconds is read from the start of the file.
        if (mCut.in > kLongestSubtitle) mFile.Seek(mCut.in - kLongestSubtitle);
        BE::AVPtr<AVPacket> const packet(av_packet_alloc());
        // Ends with the first packet of a stream still being read that lies at or past the end of
        // the cut. Packets without a time don't end it.
        for (bool isBefore = true; isBefore && mayGoOn() && mFile.ReadPacket(*packet);) {
            AVStream const& stream = *mFile.Container().streams[packet->stream_index];
            TickTime const time = TimeOf(stream, packet->pts);
            isBefore = packet->pts == AV_NOPTS_VALUE || time < mCut.in + mCut.duration;
            auto const decoder = mDecoders.find(packet->stream_index);
            if (isBefore && decoder != mDecoders.end())
                Write(*decoder->second.decoder, *packet, time, stream, tracks[decoder->second.track]);
            // The same packet is filled again in the next round, so its data must be released
            // whether it was used or not.
            av_packet_unref(packet.get());
        }
        // Also true when reading was stopped or no line fell into the cut: the caller remembers
        // false for the whole file, and another cut may find some.
        return true;
    }

private:
    struct Decoder {
        BE::AVPtr<AVCodecContext> decoder;
        std::size_t track;
    };

    bool OpenDecoders(std::vector<Track>& tracks) {
        AVFormatContext& container = mFile.Container();
        for (unsigned i = 0; i < container.nb_streams; ++i) {
            AVStream& stream = *container.streams[i];
            // The demuxer drops what nobody decodes, which spares reading through pictures and
            // sound.
            stream.discard = AVDISCARD_ALL;
            BE::AVPtr<AVCodecContext> decoder = OpenTextDecoder(stream);
            if (!decoder) continue;
            stream.discard = AVDISCARD_DEFAULT;
            // Counts the text streams of this file so far: if streams 2 and 5 are texts, they go
            // into tracks 0 and 1. Earlier files may have made more tracks than this one needs.
            std::size_t const track = mDecoders.size();
            if (track == tracks.size()) tracks.emplace_back();
            // A later file adds its lines below the header that is there, and the language, title
            // and flags stay those of the first.
            if (tracks[track].header.empty() && decoder->subtitle_header) {
                tracks[track].header.assign(reinterpret_cast<char const*>(decoder->subtitle_header),
                                            std::size_t(decoder->subtitle_header_size));
                tracks[track].track = {{},
                                       ReadStreamTag(stream, "language"),
                                       ReadStreamTag(stream, "title"),
                                       (stream.disposition & AV_DISPOSITION_DEFAULT) != 0,
                                       (stream.disposition & AV_DISPOSITION_FORCED) != 0};
            }
            mDecoders[int(i)] = {std::move(decoder), track};
        }
        // Its pictures tell when the cut is over, where no further subtitle does.
        bool const isToItsEnd = mCut.in + mCut.duration >= mInfo.duration;
        // Without key frames, the loop in Read would go on until the next subtitle or the end of
        // the file. Key frames are enough, as they only have to show that the end has passed.
        if (mFile.Picture() && !isToItsEnd) mFile.Picture()->discard = AVDISCARD_NONKEY;
        return !mDecoders.empty();
    }

    TickTime TimeOf(AVStream const& stream, std::int64_t time) const {
        if (time == AV_NOPTS_VALUE) return kTime_Zero;
        // Brings the time onto the scale of mCut.in, with which Read and Write compare it.
        return BE::ToTime(time, stream.time_base) - mFile.GetStart() - mInfo.pictureDelay;
    }

    void Write(AVCodecContext& decoder, AVPacket& packet, TickTime time, AVStream const& stream, Track& track) const {
        AVSubtitle subtitle{};
        int isThere = 0;
        if (avcodec_decode_subtitle2(&decoder, &subtitle, &isThere, &packet) < 0 || !isThere) return;
        TickTime const length = BE::ToTime(packet.duration, stream.time_base);
        // Only the part within the cut stays. For a cut from 100 to 110 seconds that starts at 20
        // in the output at double speed, a subtitle from 98 to 104 becomes 100 to 104, and is
        // written as 20 to 22.
        TickTime const begin = std::max(time, mCut.in), end = std::min(time + length, mCut.in + mCut.duration);
        auto const inOutput = [this](TickTime shown) {
            return TimeText(mStart.Seconds() + (shown - mCut.in).Seconds() / mSpeed);
        };
        // Nothing is written if no time is left within the cut, or if the packet has no duration;
        // the subtitle is still freed below.
        for (unsigned i = 0; begin < end && i < subtitle.num_rects; ++i) {
            // "<number>,<layer>,<style and text>"
            std::string_view const line = subtitle.rects[i]->ass ? subtitle.rects[i]->ass : "";
            // No comma makes find return npos, and adding 1 wraps it to 0. In
            // "5,0,Default,,0,0,0,,Hello", layer is 2 and rest is 3: the "5" is dropped, and the
            // times go between "0" and ",Default".
            auto const layer = line.find(',') + 1, rest = line.find(',', layer);
            if (layer == 0 || rest == line.npos) continue;
            track.lines << "Dialogue: " << line.substr(layer, rest - layer) << ',' << inOutput(begin) << ','
                        << inOutput(end) << line.substr(rest) << '\n';
            track.isEmpty = false;
        }
        avsubtitle_free(&subtitle);
    }

    // These refer to objects of the caller, which must outlive this one. WriteSubtitles uses it
    // within a single expression.
    BE::IMediaInfo const& mInfo;
    BE::SequenceCut const& mCut;
    TickTime const mStart;
    double const mSpeed;
    BE::MediaFile mFile;
    std::map<int, Decoder> mDecoders;  // by their streams
};
}  // namespace

std::vector<SubtitleTrack> WriteSubtitles(Cuts const& cuts, SourceFiles const& files, Dir const& folder,
                                          std::function<bool()> const& mayGoOn) {
    std::vector<Track> tracks;
    TickTime start;
    // Projects cut one file into thousands of pieces: each is opened once when it has none.
    std::set<UTF16String> without;
    for (BE::SequenceCut const& cut : cuts) {
        // Leaves only the loop: what was collected so far is still written.
        if (!mayGoOn()) break;
        if (files.HasPicture(cut) && !without.contains(cut.path) &&
            !FileSubtitles(files.Info(cut.path), cut, files.TimeInOutput(cuts, start), files.SpeedOf(cut))
                 .Read(tracks, mayGoOn))
            without.insert(cut.path);
        // Cuts without a picture or subtitles take up time as well, so the start moves on for each
        // of them.
        start = start + cut.duration;
    }
    std::vector<SubtitleTrack> written;
    for (Track const& track : tracks) {
        if (track.isEmpty) continue;
        // Numbered by what is written, not by track: if only tracks 0 and 2 have lines, they
        // become "subtitles0.ass" and "subtitles1.ass".
        UTF8String const name = "/subtitles" + std::to_string(written.size()) + ".ass";
        written.push_back(track.track);
        written.back().path = qelcore::utility::UTF16to8(folder.FullPath()) + name;
        // ffmpeg's header ends with the format line of the events, so the dialogue lines can
        // follow at once.
        WriteWorkFile(written.back().path, [&](std::ostream& file) {
            file << track.header << '\n' << track.lines.str();
        });
    }
    return written;
}
}  // namespace EncoderHost
