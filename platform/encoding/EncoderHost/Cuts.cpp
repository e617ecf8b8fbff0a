#include "platform/encoding/EncoderHost/Cuts.h"

extern "C" {
#include <libavutil/cpu.h>
}

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <cmath>
#include <fstream>
#include <system_error>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Text.h"
#include "platform/media/BE/MediaFile.h"
#include "platform/media/ML/AcceleratedRenderer.h"

namespace EncoderHost {
namespace {
// Containers round their times, so a picture may begin a little later than its time code says.
constexpr TickTime kHair{kTicksPerSecond / 1000};

Cuts Trim(Cuts const& cuts, TickTime in, TickTime out) {
    Cuts trimmed;
    TickTime start;
    for (BE::SequenceCut const& cut : cuts) {
        TickTime const end = start + cut.duration;
        TickTime const from = std::max(start, in), to = std::min(end, out);
        if (from < to) trimmed.push_back({cut.path, cut.in + (from - start), to - from, cut.isRendered});
        start = end;
    }
    return trimmed;
}

// Where a broadcast does not say how long its pictures last, ffmpeg expects the next one at once when it decodes with a
// single thread, as it does by itself on a computer with one core. It takes the wait for a jump in time and moves all
// pictures.
constexpr int kThreadsOfBroadcasts = 2;

// Frames or samples from the start of the sequence until each cut ends, so that roundings never add up.
std::vector<std::int64_t> Lengths(Cuts const& cuts, SourceFiles const& files, std::int64_t unit) {
    std::vector<std::int64_t> lengths;
    TickTime time;
    std::int64_t counted = 0;
    for (BE::SequenceCut const& cut : cuts) {
        time = time + files.TimeInOutput({cut}, cut.duration);
        std::int64_t const end = (time.ticks + unit / 2) / unit;
        lengths.push_back(end - counted);
        counted = end;
    }
    return lengths;
}

// The decoder of the graphics card that the user has chosen.
UTF8String DecodingDevice() {
    Guid const chosen = ML::GetCurrentAcceleratedSequenceRendererID();
    if (chosen == Guid()) return {};
    for (auto const& module : ML::IAcceleratedRendererModule::GetModules())
        if (module->GetID() == chosen) return module->GetDecoderOption();
    return {};
}

// For how long the first picture of each cut has been there when the cut begins. Zero: another one takes its place at
// once. Broadcasts need not be asked, nor films that have a picture at least every other frame. All others are opened
// once for all their cuts.
std::vector<TickTime> SeenBefore(Cuts const& cuts, SourceFiles const& files, FrameRate rate) {
    std::map<UTF16String, std::vector<std::size_t>> cutsOfFilms;
    for (std::size_t i = 0; i < cuts.size(); ++i) {
        if (!files.HasPicture(cuts[i]) || cuts[i].in == kTime_Zero) continue;
        BE::IMediaInfo const& info = files.Info(cuts[i].path);
        bool const isSteady = info.hasFixedRate && info.frameRate.ticks <= 2 * rate.ticks;
        if (info.searchMargin == kTime_Zero && !isSteady) cutsOfFilms[cuts[i].path].push_back(i);
    }
    std::vector<TickTime> seen(cuts.size());
    for (auto const& [path, numbers] : cutsOfFilms) {
        std::vector<TickTime> starts;
        for (std::size_t const i : numbers) starts.push_back(PictureStart(cuts[i], files.Info(path)));
        auto const pictures = FindPictures(files.Info(path), starts);
        for (std::size_t i = 0; i < numbers.size(); ++i)
            if ((pictures[i].end - starts[i]).ticks > rate.ticks / 2) seen[numbers[i]] = starts[i] - pictures[i].start;
    }
    return seen;
}

// How long before a cut to begin. Where pictures are stored out of their order, ffmpeg searches a little before the
// place that it is given, also when only the sound is wanted. If that is before the first picture, some formats go on
// anywhere and lose seconds. So what begins near the start is read from the start.
TickTime SearchBefore(BE::IMediaInfo const& info, TickTime in, TickTime margin) {
    constexpr TickTime kNearStart{kTicksPerSecond / 2};
    bool const startsEarlier = margin > kTime_Zero || info.orderMargin > kTime_Zero;
    return startsEarlier && in < margin + kNearStart ? in : margin;
}

// Packets of MP3 borrow from those before them, and other decoders need a moment, too: a cut would begin with silence.
constexpr TickTime kSoundBefore{kTicksPerSecond / 4};

// Broadcasts and recorded windows may change their size on the way. ffmpeg would make the filters of all cuts of a run
// anew, and each of them would begin again. So the pictures get one size before anything else looks at them. Those that
// ffmpeg turns upright are none of these, and it turns them before.
bool MayChangeSize(BE::IMediaInfo const& info) {
    return info.quarterTurns == 0 && !info.pixelFormat.empty() && !IsSinglePicture(info);
}

FilterChain OneSizeFilters(BE::IMediaInfo const& info) {
    if (!MayChangeSize(info)) return {};
    return FilterChain()
        .Add("scale=" + std::to_string(info.width) + ":" + std::to_string(info.height) + ":interl=-1")
        .Add("format=" + info.pixelFormat);  // else the filter would also choose another one
}

// Runs that write cuts one after the other. Starting a program takes longer than a short cut, so each run has several,
// but not so many that their open files and decoders fill the memory.
class JoinedCuts {
public:
    static constexpr std::int64_t kMostPixels = 8 * 1920 * 1080, kAlone = kMostPixels + 1;

    // Either pictures or sound.
    JoinedCuts(bool arePictures, Arguments const& output) : mArePictures(arePictures), mOutput(output) {}

    // Each cut begins with this. `pixels` is the size of the pictures that are decoded for it.
    void Begin(std::int64_t pixels) {
        constexpr int kMostCuts = 16;
        if (mCuts == kMostCuts || (mCuts > 0 && mPixels + pixels > kMostPixels)) EndRun();
        mPixels += pixels;
    }
    // Gives its number.
    int AddInput(Arguments const& input, int threads = 1) {
        Append(mInputs, {"-threads", std::to_string(threads)});
        Append(mInputs, input);
        return mInputCount++;
    }
    int AddInput(BE::IMediaInfo const& info, Arguments const& input, int threads = 1) {
        int const number = AddInput(input, threads);
        // In a broadcast ffmpeg counts from the first stream that it uses. So it also uses the one that this run does
        // not read, and the picture stays with its sound. With both, newer versions at times wait for ever.
        if (info.searchMargin > kTime_Zero && info.hasAudio)
            Append(mUsed,
                   {"-map", std::to_string(number) + (mArePictures ? ":a:" + std::to_string(info.soundStream)
                                                                   : ":V:" + std::to_string(info.pictureStream))});
        return number;
    }
    // Filters, with the streams that they read in front.
    void End(UTF8String const& filters) {
        UTF8String const name = "[cut" + std::to_string(mCuts++) + "]";
        mGraph += filters + name + ";";
        mNames += name;
    }
    std::vector<Arguments> TakeRuns() {
        if (mCuts > 0) EndRun();
        return std::move(mRuns);
    }

private:
    void EndRun() {
        Arguments& run = mRuns.emplace_back(Arguments{"ffmpeg", "-nostdin", "-hide_banner", "-v", kVerbosity});
        Append(run, mInputs);
        // After a cut of one picture the next one would get the same time, and ffmpeg calls that an error.
        UTF8String const kind = mArePictures ? ":v=1:a=0,setpts=N/TB" : ":v=0:a=1";
        Append(run, {"-filter_complex", mGraph + mNames + "concat=n=" + std::to_string(mCuts) + kind + "[all]", "-map",
                     "[all]"});
        Append(run, mOutput);
        if (!mUsed.empty()) {
            Append(run, mUsed);
            // Short, since newer versions also wait when this goes on after the pictures' end.
            Append(run, {"-c", "copy", "-t", "0.01", "-f", "null", "-"});
        }
        mInputs.clear();
        mUsed.clear();
        mGraph.clear();
        mNames.clear();
        mInputCount = mCuts = 0;
        mPixels = 0;
    }

    bool const mArePictures;
    Arguments const mOutput;
    std::vector<Arguments> mRuns;
    // of the run that is not yet complete
    Arguments mInputs, mUsed;
    UTF8String mGraph, mNames;
    int mInputCount = 0, mCuts = 0;
    std::int64_t mPixels = 0;
};
}  // namespace

Content ContentOf(BE::ISequence const& sequence, TickTime in, TickTime out) {
    if (in >= out) {
        in = kTime_Zero;
        out = sequence.GetDuration();
    }
    // A joined clip may have lost files since it was marked.
    out = std::min(out, sequence.GetDuration());
    if (out == kTime_Zero) return {sequence.GetPicture(), sequence.GetSounds(), out};  // a single picture
    Content content{Trim(sequence.GetPicture(), in, out), {}, out - in};
    for (Cuts const& track : sequence.GetSounds()) content.sounds.push_back(Trim(track, in, out));
    return content;
}

Result SourceFiles::Read(Content const& content) {
    std::vector<Cuts> tracks = content.sounds;
    tracks.push_back(content.picture);
    for (Cuts const& track : tracks) {
        for (BE::SequenceCut const& cut : track) {
            if (cut.path.empty() || mInfos.contains(cut.path)) continue;
            if (!ZKL::PathUtils::ExistsOnDisk(cut.path)) return BE::kImport_FileMissing;
            BE::IMediaInfoRef info = mForm;
            if (cut.path != mForm->path)
                if (Result const result = BE::ReadMediaInfo(cut.path, info); !ZKL::ResultSucceeded(result))
                    return result;
            mInfos[cut.path] = info;
        }
    }
    return ZKL::kResult_OK;
}

void SourceFiles::JoinPieces(Content& content) {
    JoinPieces(content.picture);
    std::ranges::for_each(content.sounds, [this](Cuts& track) { JoinPieces(track); });
}

// Read one by one, each piece would end with silence: the sound of its last pictures comes with the next file.
void SourceFiles::JoinPieces(Cuts& cuts) {
    constexpr std::size_t kMostOpen = 200;
    for (std::size_t i = cuts.size(); i-- > 1;) {
        BE::SequenceCut &cut = cuts[i - 1], &next = cuts[i];
        UTF16String const both = cut.path + u'\n' + next.path;
        // ffmpeg takes a bar for the end of a name.
        if (cut.path.empty() || next.path.empty() || both.find(u'|') != both.npos) continue;
        BE::IMediaInfo const &first = Info(cut.path), &second = Info(next.path);
        if (!BE::GoesOn(first, second) || second.continuation.size() >= kMostOpen) continue;
        TickTime const begin = first.clock + cut.in, joint = second.clock + next.in;
        if (std::abs((begin + cut.duration - joint).ticks) > first.frameRate.ticks) continue;
        mInfos.try_emplace(both, BE::Join(first, second));
        cut = {both, cut.in, joint + next.duration - begin};
        cuts.erase(cuts.begin() + std::ptrdiff_t(i));
    }
}

TickTime SourceFiles::TimeInOutput(Cuts const& cuts, TickTime time) const {
    TickTime shown;
    for (BE::SequenceCut const& cut : cuts) {
        TickTime const part = std::min(cut.duration, time);
        double const speed = SpeedOf(cut);
        shown = shown + (speed == 1 ? part : TickTime{std::llround(double(part.ticks) / speed)});
        time = time - part;
    }
    return shown + time;
}

void Append(Arguments& arguments, Arguments const& more) {
    arguments.insert(arguments.end(), more.begin(), more.end());
}

UTF8String FileURL(BE::IMediaInfo const& info) {
    UTF8String url = (info.continuation.empty() ? "" : "concat:") + FileURL(info.path);
    for (UTF16String const& path : info.continuation) url += "|" + FileURL(path);
    return url;
}

UTF8String FileURL(UTF16String const& path) {
    return "file:" + qelcore::utility::UTF16to8(ZKL::PathUtils::ToNormalizedPath(path));
}

void WriteWorkFile(UTF8String const& path, std::function<void(std::ostream&)> const& write) {
    std::ofstream file(path, std::ios::binary);
    write(file);
    file.close();
    if (!file) throw qelcore::filesupport::file_exception(path + ": " + std::generic_category().message(errno));
}

UTF8String Microseconds(std::int64_t ticks) { return std::to_string(ticks / kTicksPerMicrosecond) + "us"; }

bool IsSinglePicture(BE::IMediaInfo const& info) {
    return info.hasVideo && info.duration == kTime_Zero && info.frameRate == kFrameRate_None;
}

std::vector<BE::PictureTimes::Picture> FindPictures(BE::IMediaInfo const& info, std::vector<TickTime> const& times) {
    std::vector<BE::PictureTimes::Picture> pictures;
    BE::MediaFile file;
    bool const isOpen = ZKL::ResultSucceeded(file.Open(info.path));
    for (TickTime const time : times) {
        BE::PictureTimes known;
        if (isOpen) known = BE::ReadPictureTimes(file, info, time + kHair, kTime_Zero, kTime_Zero);
        pictures.push_back(known.starts.empty() ? BE::PictureTimes::Picture{time, time + TickTime{info.frameRate.ticks}}
                                                : known.At(time + kHair));
    }
    return pictures;
}

TickTime PictureStart(BE::SequenceCut const& cut, BE::IMediaInfo const& info) {
    TickTime const end = info.pictureDuration;  // zero: a single picture
    return end > kTime_Zero && cut.in >= end ? std::max(kTime_Zero, end - TickTime{info.frameRate.ticks}) : cut.in;
}

FileReading::FileReading(BE::IMediaInfo const& info, BE::SequenceCut const& cut, bool exact, TickTime seen)
    : mInfo(info),
      mCut(cut),
      mExact(exact),
      mSeen(seen > kHair ? seen + kHair : kTime_Zero),
      mDecodingDelay(exact ? kTime_Zero : info.decodingDelay),
      mEarly(SearchBefore(info, cut.in,
                          info.searchMargin + mSeen + mDecodingDelay + (exact ? kSoundBefore : info.orderMargin))),
      mHair(exact ? 0 : kHair.ticks) {}

Arguments FileReading::Input() const {
    if (IsSinglePicture(mInfo)) {
        // Its name is no pattern for a series of them.
        Arguments picture{"-f", "image2", "-pattern_type", "none"};
        if (mCut.duration > kTime_Zero) Append(picture, {"-loop", "1", "-t", Microseconds(mCut.duration.ticks)});
        Append(picture, {"-i", FileURL(mInfo.path)});
        return picture;
    }
    Arguments arguments;
    if (mInfo.hasVideo && !mExact) {
        if (!mInfo.decoder.empty())
            Append(arguments, {"-c:v", mInfo.decoder});
        else if (UTF8String const device = DecodingDevice(); !device.empty())
            Append(arguments, {"-hwaccel", device});
    }
    if (mInfo.searchMargin > kTime_Zero && !mExact && av_cpu_count() == 1)
        Append(arguments, {"-threads", std::to_string(kThreadsOfBroadcasts)});
    if (IsTrimmed()) {
        if (mCut.in > mEarly) Append(arguments, {"-ss", Microseconds((mCut.in - mEarly).ticks)});
        if (!IsToItsEnd()) Append(arguments, {"-t", Microseconds((mEarly + mCut.duration).ticks + kTicksPerSecond)});
    } else {
        if (mCut.in.ticks > mHair) Append(arguments, {"-ss", Microseconds(mCut.in.ticks - mHair)});
        if (!IsToItsEnd()) Append(arguments, {"-t", Microseconds(mCut.duration.ticks - 2 * mHair)});
    }
    // At the start of a broadcast ffmpeg counts from the first stream that it uses, unless it is given an offset.
    if (mInfo.pictureDelay > kTime_Zero)
        Append(arguments, {"-itsoffset", "-" + Microseconds(mInfo.pictureDelay.ticks)});
    else if (mInfo.searchMargin > kTime_Zero)
        Append(arguments, {"-itsoffset", "1us"});
    if (mInfo.needsFarProbe)
        Append(arguments, {"-probesize", std::to_string(BE::kFarProbe.bytes), "-analyzeduration",
                           std::to_string(BE::kFarProbe.microseconds)});
    Append(arguments, {"-format_whitelist", BE::GetFormatsOfMedia(), "-i", FileURL(mInfo)});
    return arguments;
}

FilterChain FileReading::PictureFilters() const {
    FilterChain filters;
    if (mDecodingDelay > kTime_Zero)
        filters.Add("setpts=PTS-" + std::to_string(mDecodingDelay.ticks / kTicksPerMicrosecond) + "/1000000/TB");
    if (!IsTrimmed() && IsToItsEnd()) return filters;
    // Some files count in nothing finer than their pictures, and a cut may begin or end inside one.
    filters.Add("settb=AVTB");
    if (IsTrimmed()) return filters.Add(Trim("trim", "setpts", mSeen));
    // "-t" counts from the first picture, and that one may come later than the sound.
    return filters.Add("trim=end=" + Microseconds(std::min(mCut.in.ticks, mHair) + mCut.duration.ticks - mHair));
}

FilterChain FileReading::Trim(UTF8String const& trim, UTF8String const& shift, TickTime keptBefore) const {
    if (!IsTrimmed()) return {};
    std::int64_t const start = mEarly.ticks - mHair;
    UTF8String const end = IsToItsEnd() ? "" : ":end=" + Microseconds(start + mCut.duration.ticks);
    return FilterChain()
        .Add(trim + "=start=" + Microseconds(std::max<std::int64_t>(start - keptBefore.ticks, 0)) + end)
        .Add(shift + "=PTS-" + std::to_string(start / kTicksPerMicrosecond) + "/1000000/TB");
}

std::vector<Arguments> PictureFeed(Cuts const& cuts, SourceFiles const& files, PipedPicture const& piped) {
    FrameRate const rate = piped.target.IsInterlaced() ? TwiceTheRate(piped.target.rate) : piped.target.rate;
    auto const lengths = Lengths(cuts, files, rate.ticks);
    auto const seen = SeenBefore(cuts, files, rate);
    JoinedCuts joined(true, {"-fps_mode", "passthrough", "-f", "rawvideo", "-pix_fmt", piped.pixelFormat, "pipe:1"});
    for (std::size_t i = 0; i < cuts.size(); ++i) {
        if (lengths[i] == 0) continue;
        UTF8String const frames = std::to_string(lengths[i]);
        UTF8String stream;
        FilterChain filters;
        if (files.HasPicture(cuts[i])) {
            BE::IMediaInfo const& info = files.Info(cuts[i].path);
            joined.Begin(std::int64_t{info.width} * info.height);
            BE::SequenceCut const cut{cuts[i].path, PictureStart(cuts[i], info), cuts[i].duration};
            FileReading const reading(info, cut, false, seen[i]);
            int const threads = info.searchMargin > kTime_Zero ? kThreadsOfBroadcasts : 1;
            Arguments input = MayChangeSize(info) ? Arguments{"-reinit_filter", "0"} : Arguments{};
            Append(input, reading.Input());
            stream = "[" + std::to_string(joined.AddInput(info, input, threads)) +
                     ":V:" + std::to_string(info.pictureStream) + "]";
            Picture const source = SourcePicture(info, files.GetFootage());
            // Where only sound is heard at first, the first picture is seen already.
            filters.Add(OneSizeFilters(info))
                .Add(reading.PictureFilters())
                .Add("setpts='if(N,PTS,0)'")
                .Add(ReadingFilters(info, files.GetFootage()));
            // Cuts last for whole frames. What begins in the last half of one was not meant to be seen, unless the file
            // ends there. Newer versions of ffmpeg count in nothing finer than frames where pulldown was removed.
            TickTime const rest = info.duration - cuts[i].in - cuts[i].duration;
            if (rest.ticks > rate.ticks / 2)
                filters.Add("settb=AVTB").Add("trim=end=" + Microseconds(lengths[i] * rate.ticks - rate.ticks / 2));
            filters.Add(FittingFilters(source, piped.frame, piped.target, piped.keepsAlpha))
                .Add(EvenSteps(source, piped.target, {true, lengths[i]}))
                .Add(ColourFilters(source, piped.target, piped.pixelFormat, piped.keepsAlpha));
            // A file that ends too early shows its last frame, so that everything behind it stays in its place.
            filters.Add("tpad=stop_mode=clone:stop=" + frames);
        } else {
            joined.Begin(0);
            filters
                .Add("color=black:s=" + std::to_string(piped.target.width) + "x" + std::to_string(piped.target.height) +
                     ":r=" + FractionText(rate))
                .Add("setsar=" + std::to_string(piped.target.pixelAspect.numerator) + "/" +
                     std::to_string(piped.target.pixelAspect.denominator));
        }
        joined.End(stream + filters.Add("trim=end_frame=" + frames).Text());
    }
    return joined.TakeRuns();
}

Arguments PipedPictureInput(PipedPicture const& piped, int pipe) {
    FrameRate const rate = piped.target.IsInterlaced() ? TwiceTheRate(piped.target.rate) : piped.target.rate;
    return {"-f",
            "rawvideo",
            "-pixel_format",
            piped.pixelFormat,
            "-video_size",
            std::to_string(piped.target.width) + "x" + std::to_string(piped.target.height),
            "-framerate",
            FractionText(rate),
            "-i",
            "pipe:" + std::to_string(pipe)};
}

std::vector<Arguments> SoundFeed(Cuts const& cuts, SourceFiles const& files, PipedSound const& piped) {
    UTF8String const sampleRate = std::to_string(piped.sampleRate), channels = std::to_string(piped.channels);
    auto const lengths = Lengths(cuts, files, kTicksPerSecond / piped.sampleRate);
    JoinedCuts joined(false, {"-f", "f32le", "-ar", sampleRate, "-ac", channels, "pipe:1"});
    for (std::size_t i = 0; i < cuts.size(); ++i) {
        if (lengths[i] == 0) continue;
        UTF8String const end = "atrim=end_pts=" + std::to_string(lengths[i]);
        // Where a broadcast changes between stereo and surround, ffmpeg makes the filters of all cuts of its run anew.
        bool const isAlone = files.HasSound(cuts[i]) && files.Info(cuts[i].path).soundMayChange;
        joined.Begin(isAlone ? JoinedCuts::kAlone : 0);
        if (!files.HasSound(cuts[i])) {
            joined.End("anullsrc=r=" + sampleRate + "," + end);
            continue;
        }
        BE::IMediaInfo const& info = files.Info(cuts[i].path);
        FileReading const reading(info, cuts[i], true);
        int const input = joined.AddInput(info, reading.Input());
        if (isAlone) joined.AddInput(StartOfSound(info));
        joined.End(FilterChain()
                       .Add(SoundInPlace(info, input))
                       .Add(reading.SoundFilters())
                       .Add("aresample=" + sampleRate)
                       .Add(TempoFilters(files.SpeedOf(cuts[i])))
                       .Add(MixingFilters(info.channels, piped.channels))
                       .Add("apad")
                       .Add("asetpts=if(isnan(PTS)\\,N/SR/TB\\,PTS)")  // silence alone has no times
                       .Add(end)
                       .Text());
    }
    return joined.TakeRuns();
}

Arguments PipedSoundInput(PipedSound const& piped, int pipe) {
    return {"-f",  "f32le",
            "-ar", std::to_string(piped.sampleRate),
            "-ac", std::to_string(piped.channels),
            "-i",  "pipe:" + std::to_string(pipe)};
}

UTF8String SoundInPlace(BE::IMediaInfo const& info, int input) {
    UTF8String const file = "[" + std::to_string(input) + ":a:", start = "[" + std::to_string(input + 1) + ":a:0]",
                     inPlace = "aresample=async=1:min_hard_comp=0.04";
    // Several streams of a camera hold one channel each: the first two belong together.
    if (info.monoStreams >= 2)
        return file + "0]" + file + "1]join=inputs=2:channel_layout=stereo," + inPlace + ":first_pts=0";
    UTF8String const sound = file + std::to_string(info.soundStream) + "]";
    if (!info.soundMayChange) return sound + inPlace + ":first_pts=0";
    // The first filter gives the sample the form of the sound, not the other way round.
    return start + "aresample[start];[start]" + sound + "concat=v=0:a=1," + inPlace;
}

Arguments StartOfSound(BE::IMediaInfo const& info) {
    return {"-f", "lavfi", "-i", "anullsrc=n=1:r=" + std::to_string(info.sampleRate) + ",atrim=end_sample=1"};
}

FilterChain TempoFilters(double speed) {
    FilterChain filters;
    for (constexpr double kSlowest = 0.5; speed < kSlowest; speed /= kSlowest) filters.Add("atempo=0.5");
    if (speed == 1) return filters;
    char text[32];
    return filters.Add("atempo=" + UTF8String(text, std::to_chars(text, text + sizeof text, speed).ptr));
}

FilterChain MixingFilters(int channels, int channelsOfResult) {
    if (channels <= channelsOfResult || channelsOfResult > 2) return {};
    // Half of each: nothing is cut off, and speech stays as loud as it is.
    if (channels == 2) return FilterChain().Add("aresample=rematrix_maxval=1").Add("aformat=channel_layouts=mono");
    // The limiter looks ahead, and without "latency" all sound would come later by so much.
    return FilterChain()
        .Add(UTF8String("aformat=channel_layouts=") + (channelsOfResult == 1 ? "mono" : "stereo"))
        .Add("alimiter=limit=0.9:level=disabled:latency=1");
}
}  // namespace EncoderHost
