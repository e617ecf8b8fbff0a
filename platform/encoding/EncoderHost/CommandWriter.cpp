#include "platform/encoding/EncoderHost/CommandWriter.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <ostream>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Cuts.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/EncoderHost/MasteringWords.h"
#include "platform/encoding/EncoderHost/OutputTags.h"
#include "platform/encoding/EncoderHost/Renderer.h"
#include "platform/encoding/EncoderHost/SourceTags.h"
#include "platform/encoding/EncoderHost/Subtitles.h"

namespace EncoderHost {
namespace {
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;

constexpr int kFirstPipe = 3;
// What players have to take in a second and to hold, in Mbps and bits: those of DVDs, and the best ones.
constexpr double kMostForDiscs = 9.8, kMostForPlayers = 300;
constexpr char const *kBufferOfDiscPlayers = "1835008", *kLargestBuffer = "47185920";
// How fast packets reach them.
constexpr char const *kPacketsOfDiscs = "10080000", *kPacketsOfFiles = "1000000000";

// What stills can be, whatever their names say. Only the first of them has been looked into, and one that lists other
// files would bring these into the film.
constexpr char const* kFormatsOfStills =
    "image2,bmp_pipe,dds_pipe,dpx_pipe,exr_pipe,gif,gif_pipe,j2k_pipe,jpeg_pipe,jpegls_pipe,jpegxl_pipe,mjpeg,"
    "mov,pam_pipe,pbm_pipe,pcx_pipe,pfm_pipe,pgm_pipe,png_pipe,apng,ppm_pipe,psd_pipe,qoi_pipe,sgi_pipe,sunrast_pipe,"
    "tiff_pipe,webp_pipe";

// Writes the command for one job.
class CommandWriter {
public:
    CommandWriter(Format const& format, Settings const& settings, EncodeJob const& job)
        : mFormat(format),
          mSettings(settings),
          mJob(job),
          mForm(*job.sequence->GetMediaInfo()),
          mFootage(job.footage.get()),
          mFiles(job.sequence->GetMediaInfo(), mFootage) {}

    Result Write(EncodeCommand& command) {
        mContent = ContentOf(*mJob.sequence, mJob.in, mJob.out);
        if (Result const result = ChooseStreams(); !ZKL::ResultSucceeded(result)) return result;
        command.content = mContent;
        mFiles.JoinPieces(mContent);
        if (!mContent.picture.empty()) {
            mSource = SourcePicture(mForm, mFootage);
            mTarget = TargetPicture(mFormat, mSettings, mSource);
            if (mTarget.width < mSettings.video->leastWidth || mTarget.height < mSettings.video->leastHeight)
                return kExport_PictureTooSmall;
        }

        if (mJob.stills.GetNumberOfFrames() > 0)
            ReadStills();
        else if (Result const result = ReadSequence(); !ZKL::ResultSucceeded(result))
            return result;
        // The sound may end before the stretch begins.
        if (mContent.duration <= kTime_Zero && mForm.duration > kTime_Zero) return kExport_NothingToEncode;

        Cuts const& track = mContent.picture.empty() ? mContent.sounds.front() : mContent.picture;
        auto const timeInOutput = [&](TickTime time) { return mFiles.TimeInOutput(track, time); };
        command.duration = timeInOutput(mContent.duration);
        if (command.duration == kTime_Zero) command.duration = {mTarget.rate.ticks};  // a single picture
        TaggedOutput const tagged{mJob,
                                  mFormat,
                                  mTagSource,
                                  mTagSourceBegin,
                                  mTagStream,
                                  mCover,
                                  mContent.picture.empty() ? kFrameRate_None : mTarget.rate,
                                  command.duration,
                                  mContent.duration,
                                  timeInOutput};
        if (mJob.captions && mFormat.subtitles && !mContent.picture.empty()) ReadSubtitles();
        OutputTags const tags(tagged);
        Append(mInputs, tags.Inputs());

        // Of sound alone no picture is used.
        command.beginsInTheMiddle =
            mContent.picture.empty() || std::ranges::any_of(mContent.picture, [this](BE::SequenceCut const& cut) {
                return cut.in > kTime_Zero ||
                       (mFiles.HasPicture(cut) && mFiles.Info(cut.path).searchMargin > kTime_Zero);
            });
        if (mSettings.video && mForm.needsFarProbe) command.pictures = Pictures::kUnreadable;
        if (!mContent.picture.empty()) {
            command.pictures = Pictures::kEncoded;
            command.step = {mTarget.rate.ticks};
            WritePicture();
        }
        if (!mContent.sounds.empty()) WriteSound();
        for (Cuts const& track : mContent.sounds)
            for (BE::SequenceCut const& cut : track)
                if (mFiles.HasSound(cut) && mFiles.Info(cut.path).losesSound) command.losesSoundOf = cut.path;
        WriteSubtitles();
        mOptions.push_back("-dn");
        Append(mOptions, tags.Options(mInputCount));
        Append(mOptions, mFormat.arguments);
        mOptions.push_back(OutputURL());

        command.arguments = std::move(mInputs);
        Append(command.arguments, mOptions);
        command.feeds = std::move(mFeeds);
        command.pictureStream = mPictureStream;
        command.rendersEffects = !mRendererDocument.empty();
        command.openForRenderer = std::move(mOpenForRenderer);
        std::ranges::transform(mLeftOut, std::back_inserter(command.leftOut), UTF16to8);
        command.sidecar = tags.Sidecar();
        command.packet = tags.GetPacket();
        command.missingTemplate = tags.GetMissingTemplate();
        return ZKL::kResult_OK;
    }

private:
    void ReadSubtitles() {
        mFirstSubtitles = mInputCount;
        mSubtitles = EncoderHost::WriteSubtitles(mContent.picture, mFiles, Dir(SourceFolder()), mJob.mayGoOn);
        for (SubtitleTrack const& track : mSubtitles) AddInput({"-f", "ass", "-i", "file:" + track.path});
    }

    void WriteSubtitles() {
        if (mSubtitles.empty()) return mOptions.push_back("-sn");
        for (std::size_t i = 0; i < mSubtitles.size(); ++i) {
            SubtitleTrack const& track = mSubtitles[i];
            UTF8String const number = std::to_string(i), tag = "-metadata:s:s:" + number;
            Append(mOptions, {"-map", std::to_string(mFirstSubtitles + int(i)) + ":s:0"});
            if (!track.language.empty()) Append(mOptions, {tag, "language=" + track.language});
            if (!track.title.empty()) Append(mOptions, {tag, mFormat.titleOfTrack + ("=" + track.title)});
            UTF8String const marks = UTF8String(track.isDefault ? "+default" : "") + (track.isForced ? "+forced" : "");
            Append(mOptions, {"-disposition:s:" + number, marks.empty() ? "0" : marks});
        }
        Append(mOptions, {"-c:s", mFormat.subtitles});
    }

    // Keeps what both the source has and the preset exports.
    Result ChooseStreams() {
        if (!mSettings.video) mContent.picture.clear();
        if (!mSettings.audio) mContent.sounds.clear();
        if (Result const result = mFiles.Read(mContent); !ZKL::ResultSucceeded(result)) return result;
        // A picture stays, be it black: the sequence has one.
        std::erase_if(mContent.sounds, [this](Cuts const& track) {
            return std::ranges::none_of(
                track, [this](BE::SequenceCut const& cut) { return cut.isRendered || mFiles.HasSound(cut); });
        });
        bool const nothing = mContent.picture.empty() && (mContent.sounds.empty() || mFormat.needsPicture);
        return nothing ? kExport_NothingToEncode : ZKL::kResult_OK;
    }

    // All of the picture, or else of the sound, is what no file here holds.
    bool IsOnlyRendered() const {
        bool isRendered = false;
        for (Cuts const& track : mContent.picture.empty() ? mContent.sounds : std::vector<Cuts>{mContent.picture})
            for (BE::SequenceCut const& cut : track) {
                if (!cut.path.empty()) return false;
                isRendered = isRendered || cut.isRendered;
            }
        return isRendered;
    }

    void ReadFiles() {
        std::erase_if(mContent.sounds, [](Cuts const& track) {
            return std::ranges::all_of(track, [](BE::SequenceCut const& cut) { return cut.path.empty(); });
        });
        IsOneFile() ? ReadFile() : ReadFeeds();
    }

    // One stretch of one file gives the whole output.
    bool IsOneFile() const {
        std::vector<Cuts> tracks = mContent.sounds;
        if (!mContent.picture.empty()) tracks.push_back(mContent.picture);
        BE::SequenceCut const& cut = tracks.front().front();
        bool const hasAll = mContent.picture.empty() ? mFiles.HasSound(cut) : mFiles.HasPicture(cut);
        return hasAll && !EndsBefore(cut) && mContent.sounds.size() <= 1 &&
               std::ranges::all_of(tracks,
                                   [&](Cuts const& track) { return track.size() == 1 && track.front() == cut; });
    }

    // The file is shorter than its stretch, or has only sound there: editors hold the last picture until the end.
    bool EndsBefore(BE::SequenceCut const& cut) const {
        BE::IMediaInfo const& info = mFiles.Info(cut.path);
        if (!mContent.picture.empty() && PictureStart(cut, info) < cut.in) return true;
        TickTime const missing = cut.in + cut.duration - info.duration;
        return !IsSinglePicture(info) && missing.ticks > mForm.frameRate.ticks;
    }

    void ReadFile() {
        bool const hasPicture = !mContent.picture.empty();
        BE::SequenceCut cut = hasPicture ? mContent.picture.front() : mContent.sounds.front().front();
        BE::IMediaInfo const& info = mFiles.Info(cut.path);
        TickTime const seen = hasPicture ? BeginWithWhatIsSeen(info, cut) : kTime_Zero;
        TickTime const end = std::max(hasPicture ? info.pictureDuration : kTime_Zero,
                                      mContent.sounds.empty() ? kTime_Zero : info.soundDuration);
        if (!IsSinglePicture(info)) mContent.duration = std::min(mContent.duration, end - cut.in);
        FileReading const reading(info, cut, !hasPicture, seen);
        // The filters take pictures of any size, and made anew they would lose one.
        if (info.shapeMayChange && info.quarterTurns == 0) Append(mInputs, {"-reinit_filter:v", "0"});
        AddInput(reading.Input());
        mPictureStream = "0:V:" + std::to_string(info.pictureStream);
        mTagSource = info.path;
        mTagSourceBegin = cut.in;
        mTagStream = info.tagStream;
        mPictureFilters = reading.PictureFilters();
        double const speed = AssumedSpeed(info, mFootage);
        TickTime length{std::llround(double(mContent.duration.ticks) / speed)};
        if (hasPicture && mJob.in < mJob.out) KeepEdges(info, reading.IsToItsEnd(), length);
        if (hasPicture) FitPicture(info, SourcePicture(info, mFootage));
        // The output needs the length as well: for its chapters, and where the source would give a frame too many.
        if (!reading.IsToItsEnd()) Append(mOptions, {"-t", Microseconds(length.ticks)});
        if (info.soundMayChange) AddInput(StartOfSound(info));
        if (mFormat.hasCover && !hasPicture) mCover = info.coverStream;
        mSoundFilters.Add(SoundInPlace(info, 0)).Add(reading.SoundFilters()).Add(TempoFilters(speed));
        mInputChannels = info.channels;
        // Some decoders tell only how many channels there are, and encoders refuse to guess what these are.
        if (info.channels == 1 || info.channels == 2)
            mSoundFilters.Add(UTF8String("aformat=channel_layouts=") + (info.channels == 1 ? "mono" : "stereo"));
        if (mFormat.endsTogether && !mContent.sounds.empty()) EndTogether(info, reading.IsToItsEnd(), length);
    }

    // Tells for how long the first picture has been seen already when the cut begins.
    TickTime BeginWithWhatIsSeen(BE::IMediaInfo const& info, BE::SequenceCut& cut) {
        if (cut.in == kTime_Zero || IsSinglePicture(info)) return kTime_Zero;
        auto const [start, end] = FindPictures(info, {cut.in}).front();
        // One that is about to go gets a whole frame, or it would take the place of the next one.
        TickTime const frame{mTarget.rate.ticks}, lead = cut.in - std::max(start, end - frame);
        if (lead > kTime_Zero && (end - cut.in).ticks < frame.ticks / 2) {
            cut.in = cut.in - lead;
            cut.duration = cut.duration + lead;
            mContent.duration = mContent.duration + lead;
        }
        return cut.in - start;
    }

    // The pictures that were marked are the first and the last one of the result, which lasts for whole frames.
    void KeepEdges(BE::IMediaInfo const& info, bool isToItsEnd, TickTime& length) {
        if (IsSinglePicture(info) || SourcePicture(info, mFootage).IsInterlaced()) return;
        constexpr double kRounding = 0.1;
        std::int64_t frames = 0;
        if (!isToItsEnd) {
            frames =
                std::max(1L, std::lround(std::ceil(double(length.ticks) / double(mTarget.rate.ticks) - kRounding)));
            length.ticks = frames * mTarget.rate.ticks;
        }
        mStretch = {true, mTarget.IsInterlaced() ? frames * 2 : frames};
    }

    UTF16String SourceFolder() const {
        Dir const& folder = mJob.sourceFolder.FullPath().empty() ? mJob.workFolder : mJob.sourceFolder;
        return folder.FullPath();
    }

    // A list of the frames in the stretch; each lasts as long as its rate says.
    void ReadStills() {
        FrameRate const rate = mForm.frameRate;
        std::int64_t const in = mJob.in < mJob.out ? (mJob.in.ticks + rate.ticks / 2) / rate.ticks : 0;
        std::int64_t const count = (mContent.duration.ticks + rate.ticks / 2) / rate.ticks;
        std::int64_t const end = std::min<std::int64_t>(in + count, mJob.stills.GetNumberOfFrames());
        UTF8String const path = UTF16to8(SourceFolder()) + "/stills.txt";
        WriteWorkFile(path, [&](std::ostream& list) {
            list << "ffconcat version 1.0\n";
            auto const microseconds = [&](std::int64_t frame) { return frame * rate.ticks / kTicksPerMicrosecond; };
            for (std::int64_t i = in; i < end; ++i) {
                UTF8String quoted;
                for (char letter : FileURL(mJob.stills.GenerateNthFileName(int(i))))
                    quoted += letter == '\'' ? "'\\''" : UTF8String(1, letter);
                // The rate is what times are counted in, and a name is no pattern for a series. What the stills can be
                // stands with each of them, since for all at once lists would have to be allowed, too.
                list << "file '" << quoted << "'\noption pattern_type none\noption format_whitelist "
                     << kFormatsOfStills << "\noption framerate " << FractionText(rate) << "\nduration "
                     << microseconds(i + 1) - microseconds(i) << "us\n";
            }
        });
        AddInput({"-reinit_filter", "0", "-f", "concat", "-safe", "0", "-i", "file:" + path});
        mPictureFilters = FittingFiltersForStills(mSource, mTarget);
        mSource.width = mTarget.width;
        mSource.height = mTarget.height;
        mSource.pixelAspect = mTarget.pixelAspect;
        FitPicture(mForm, mSource);
    }

    // Cuts cannot show the effects of a project. The program that its editor renders with can, where there is one.
    Result ReadSequence() {
        bool const hasEffects = !mJob.sequence->GetLeftOut().empty();
        Result const renderer = hasEffects ? CheckRenderer() : ZKL::kResult_OK;
        if (hasEffects && ZKL::ResultSucceeded(renderer)) return ReadRenderer();
        if (hasEffects && IsOnlyRendered()) return renderer;
        ReadFiles();
        return ZKL::kResult_OK;
    }

    Result WriteRendererDocument() {
        TickTime const in = mJob.in < mJob.out ? mJob.in : kTime_Zero;
        TickTime out = in + mContent.duration;
        bool const hasAlpha = !mContent.picture.empty() && mSettings.KeepsAlpha() && mSettings.video->hasHalfAlpha;
        // Outputs that share this folder may differ in what lies under the film.
        mRendererDocument = SourceFolder() + (hasAlpha ? u"/clear.mlt" : u"/project.mlt");
        std::vector<UTF16String> files;
        Result const result =
            BE::WriteRendererDocument(mJob.sequence, in, out, hasAlpha, File(mRendererDocument), mLeftOut, files);
        mOpenForRenderer = FindPlacesOfRenderer();
        std::ranges::transform(files, std::back_inserter(mOpenForRenderer.files), UTF16to8);
        mContent.duration = out - in;
        return result;
    }

    Result ReadRenderer() {
        if (Result const result = WriteRendererDocument(); !ZKL::ResultSucceeded(result)) return result;
        bool const upperFirst = mForm.fieldType == kFieldType_UpperFirst;
        char const* const pixels = mContent.picture.empty() ? "yuv420p" : mSettings.PixelFormat();
        // This is fast. In formats that hold more, thin coloured lines would lose half of their colour.
        bool const halvesColours = pixels && std::strstr(pixels, "420");
        // The light of an HDR film has more steps than others have.
        UTF8String const colours = mTarget.transfer.empty() ? "rgba" : "rgba64";
        // The renderer starts the thread that writes its film, and only then notes that this thread is to run. If a
        // busy system interrupts it between the two, the film has no picture, or never ends. After it has waited for a
        // command, even for one that the system refuses to start, it has enough time for both.
        char const* const pause = "ante=:";
        Arguments renderer = GetRendererCommand(UTF16to8(File(mJob.sequence->GetProjectPath()).Parent().FullPath()));
        Append(renderer, {UTF16to8(mRendererDocument), "-consumer", "avformat:pipe:3", "f=matroska",
                          "strict=experimental", "vcodec=rawvideo", "pix_fmt=" + (halvesColours ? pixels : colours),
                          "acodec=pcm_s16le", "channels=" + std::to_string(mForm.channels),
                          upperFirst ? "top_field_first=1" : "top_field_first=0", "real_time=-1", pause});
        if (!halvesColours) renderer.push_back("mlt_image_format=" + colours);
        mFeeds.push_back({renderer});
        AddInput({"-f", "matroska", "-i", "pipe:" + std::to_string(kFirstPipe)});
        if (!mContent.picture.empty()) {
            // Its pictures do not say that they consist of fields.
            if (mSource.IsInterlaced()) mPictureFilters.Add(upperFirst ? "setfield=tff" : "setfield=bff");
            BE::IMediaInfo film = mForm;
            if (!halvesColours) film.colours = "gbr";
            FitPicture(film, SourcePicture(film, mFootage));
        }
        mSoundFilters.Add("[0:a:0]anull");
        return ZKL::kResult_OK;
    }

    void ReadFeeds() {
        if (!mContent.picture.empty()) {
            VideoCodec const& codec = *mSettings.video;
            PipedPicture const piped{mSource, mTarget, mSettings.PixelFormat() ? mSettings.PixelFormat() : "rgba",
                                     mSettings.KeepsAlpha()};
            AddInput(PipedPictureInput(piped, kFirstPipe));
            mFeeds.push_back(PictureFeed(mContent.picture, mFiles, piped));
            mPictureFilters.Add("setsar=" + std::to_string(mTarget.pixelAspect.numerator) + "/" +
                                std::to_string(mTarget.pixelAspect.denominator));
            mPictureFilters.Add(ColourLabel(mTarget));
            mPictureFilters.Add(FinalFilters(codec, mTarget, false));
        }
        int const channels = mSettings.channels ? mSettings.channels : std::clamp(mForm.channels, 1, 8);
        PipedSound const piped{mSettings.sampleRate, channels};
        mInputChannels = channels;
        UTF8String sounds;
        for (Cuts const& track : mContent.sounds) {
            sounds += "[" + std::to_string(mInputCount) + ":a:0]";
            AddInput(PipedSoundInput(piped, kFirstPipe + int(mFeeds.size())));
            mFeeds.push_back(SoundFeed(track, mFiles, piped));
        }
        mSoundFilters.Add(sounds + "amix=inputs=" + std::to_string(mContent.sounds.size()) + ":normalize=0");
    }

    void AddInput(Arguments const& arguments) {
        Append(mInputs, arguments);
        ++mInputCount;
    }

    void FitPicture(BE::IMediaInfo const& info, Picture const& source) {
        mPictureFilters.Add(ReadingFilters(info, mFootage));
        mPictureFilters.Add(FittingFilters(source, mSource, mTarget, mSettings.KeepsAlpha()));
        mPictureFilters.Add(EvenSteps(source, mTarget, mStretch));
        mPictureFilters.Add(ColourFilters(source, mTarget, mSettings.PixelFormat(), mSettings.KeepsAlpha()));
        bool const untouched = source.IsInterlaced() && !NeedsScaling(source, mTarget);
        mPictureFilters.Add(FinalFilters(*mSettings.video, mTarget, untouched));
    }

    // Silence follows a sound that is too short. With sounds that go on, the last picture stays.
    void EndTogether(BE::IMediaInfo const& info, bool isToItsEnd, TickTime length) {
        constexpr std::int64_t kLongestPadding = kTicksPerSecond / 20;  // sound codecs fill their last packet
        TickTime const rest = info.soundDuration - info.pictureDuration;
        if (rest.ticks > kLongestPadding)
            mPictureFilters.Add("tpad=stop_mode=clone:stop_duration=" +
                                Microseconds(rest.ticks + mTarget.rate.ticks * 9 / 20));
        // The format ends with the last picture, so there may be a little too much silence.
        mSoundFilters.Add(info.durationIsGuess ? "apad"
                                               : "apad=whole_dur=" + Microseconds(length.ticks + kTicksPerSecond));
        // Newer versions of ffmpeg then lose the last picture of some films, as all do beside "-t".
        if (isToItsEnd && info.durationIsGuess) mOptions.push_back("-shortest");
    }

    void WritePicture() {
        VideoCodec const& codec = *mSettings.video;
        Append(mOptions, {"-map", mPictureStream, "-vf", mPictureFilters.Text(), "-c:v", codec.encoder});
        Append(mOptions, codec.arguments);
        if (codec.takesMasteringWords && !mTarget.transfer.empty() && !mTagSource.empty())
            mOptions.back() += MasteringWords(mTagSource);
        if (mSettings.profile) Append(mOptions, mSettings.profile->arguments);
        if (mSettings.PixelFormat()) Append(mOptions, {"-pix_fmt", mSettings.PixelFormat()});
        WriteRate();
        if (mTarget.IsInterlaced()) Append(mOptions, {"-flags:v", "+ildct+ilme"});
        if (mTarget.fields == kFieldType_LowerFirst) Append(mOptions, codec.lowerFirst);
    }

    static UTF8String Bits(double mbps) { return std::to_string(std::llround(mbps * 1'000'000)); }

    // Films of this format in standard definition are made for DVDs.
    bool IsForDiscs() const {
        return mFormat.isForPlayers && mTarget.height <= 576 && mSettings.maxBitrate > 0 &&
               mSettings.maxBitrate <= kMostForDiscs;
    }

    // A steady rate fills pictures up that need less. Small ones have little room for that.
    double GetLeastRate() const {
        double const bytes = mSettings.video->mostBytesOfBlock, columns = std::ceil(mTarget.width / 16.0),
                     rows = std::ceil(mTarget.height / 16.0);
        double const most = columns * rows * bytes * 8 * mTarget.rate.FramesPerSecond() / 1'000'000;
        return bytes > 0 ? std::min(mSettings.bitrate, most) : mSettings.bitrate;
    }

    void WriteRate() {
        if (mSettings.bitrate > 0) {
            Append(mOptions, {"-b:v", Bits(mSettings.bitrate)});
        } else if (QualityScale const& scale = mSettings.video->quality; scale.option) {
            Append(mOptions, {scale.option, std::to_string(mSettings.quality)});
            Append(mOptions, scale.arguments);
        }
        if (mSettings.maxBitrate > 0)
            Append(mOptions, {"-maxrate", Bits(mSettings.maxBitrate), "-bufsize",
                              IsForDiscs() ? kBufferOfDiscPlayers : Bits(mSettings.maxBitrate)});
        else if (mFormat.isForPlayers)
            Append(mOptions, {"-maxrate", Bits(kMostForPlayers), "-bufsize", kLargestBuffer});
        if (mSettings.maxBitrate > 0 && mSettings.maxBitrate == mSettings.bitrate)
            Append(mOptions, {"-minrate", Bits(GetLeastRate())});
        if (mFormat.isForPlayers) Append(mOptions, {"-muxrate", IsForDiscs() ? kPacketsOfDiscs : kPacketsOfFiles});
    }

    void WriteSound() {
        AudioCodec const& codec = *mSettings.audio;
        int const channels =
            std::min(codec.mostChannels, std::max(1, mSettings.channels ? mSettings.channels : mInputChannels));
        bool const staysSix = !mSettings.channels && mInputChannels == 6;
        if (char const* const layouts = staysSix && codec.layoutOfSix ? codec.layoutOfSix : codec.layouts)
            mSoundFilters.Add(UTF8String("aformat=channel_layouts=") + layouts);
        mSoundFilters.Add(MixingFilters(mInputChannels, channels));
        Append(mOptions, {"-filter_complex", mSoundFilters.Text() + "[sound]", "-map", "[sound]"});
        Append(mOptions, {"-c:a", mSettings.bits == 16 ? codec.encoderOf16 : codec.encoder});
        if (int const bitrate = mSettings.GetSoundBitrate(channels); bitrate > 0)
            Append(mOptions, {"-b:a", std::to_string(bitrate) + "k"});
        Append(mOptions, {"-ar", std::to_string(mSettings.sampleRate)});
        if (mSettings.channels > 0) Append(mOptions, {"-ac", std::to_string(mSettings.channels)});
        // What only the renderer lets hear is in no file.
        Cuts const& track = mContent.sounds.front();
        auto const heard =
            std::ranges::find_if(track, [this](BE::SequenceCut const& cut) { return mFiles.HasSound(cut); });
        UTF8String const language =
            heard == track.end() ? UTF8String() : ReadSoundLanguage(mFiles.Info(heard->path).path);
        if (!language.empty()) Append(mOptions, {"-metadata:s:a", "language=" + language});
    }

    UTF8String OutputURL() const {
        if (!mFormat.isStills) return FileURL(mJob.outputPath);
        // Each picture gets a number; a "%" in the path is none.
        UTF8String url = FileURL(mJob.outputPath), doubled;
        url.resize(url.size() - UTF16to8(ZKL::PathUtils::GetExtensionPart(mJob.outputPath)).size());
        for (char letter : url) doubled += letter == '%' ? "%%" : UTF8String(1, letter);
        return doubled + "_%05d." + mFormat.extension;
    }

    Format const& mFormat;
    Settings const& mSettings;
    EncodeJob const& mJob;
    BE::IMediaInfo const& mForm;
    FootageOverrideSettings const* const mFootage;
    SourceFiles mFiles;
    Content mContent;
    Picture mSource, mTarget;

    UTF8String mPictureStream = "0:V:0";
    FilterChain mPictureFilters;
    Stretch mStretch;
    FilterChain mSoundFilters;  // from the streams of the inputs on
    int mInputChannels = mForm.channels;
    UTF16String mTagSource;
    TickTime mTagSourceBegin;
    int mTagStream = -1, mCover = -1;
    UTF16String mRendererDocument;
    qelcore::utility::OpenPlaces mOpenForRenderer;
    std::vector<UTF16String> mLeftOut;
    std::vector<SubtitleTrack> mSubtitles;
    int mFirstSubtitles = 0;  // the number of their first input

    Arguments mInputs, mOptions;
    int mInputCount = 0;
    std::vector<std::vector<Arguments>> mFeeds;
};
}  // namespace

Result WriteCommand(Format const& format, Settings const& settings, EncodeJob const& job, EncodeCommand& command) {
    Result const result = CommandWriter(format, settings, job).Write(command);
    return result == kExport_NothingToEncode && job.in < job.out ? kExport_NothingBetweenMarks : result;
}
}  // namespace EncoderHost
