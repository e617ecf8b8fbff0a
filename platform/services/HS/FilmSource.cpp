#include "platform/services/HS/FilmSource.h"

#include <strings.h>
#include <sys/mman.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <map>

#include "platform/media/BE/MediaClock.h"
#include "platform/media/BE/MediaFile.h"
#include "platform/media/BE/MediaInfo.h"
#include "platform/media/MF/StillSequence.h"

namespace HS {
namespace {

using Cuts = std::vector<BE::SequenceCut>;

// libmpv takes what begins so for a list of films or a cue sheet, whatever follows, and opens what that names, on the
// web too. It can be a sound, which is all that others find in the file.
bool IsList(UTF16String const& path) {
    constexpr std::string_view kListOfFilms = "# mpv EDL v0", kBeforeWords = " \f\n\r\t\v\xA0\xEF\xBB\xBF";
    constexpr std::string_view kWordsOfCueSheets[] = {"FILE",       "TRACK", "INDEX",      "TITLE",     "CATALOG",
                                                      "CDTEXTFILE", "FLAGS", "ISRC",       "PERFORMER", "POSTGAP",
                                                      "PREGAP",     "REM",   "SONGWRITER", "MESSAGE"};
    constexpr std::size_t kLookedAt = 4096;
    std::string text(kLookedAt, '\0');
    std::ifstream(qelcore::utility::UTF16to8(path), std::ios::binary).read(text.data(), std::streamsize(text.size()));
    if (text.starts_with(kListOfFilms)) return true;
    text.erase(0, text.find_first_not_of(kBeforeWords));
    return std::ranges::any_of(kWordsOfCueSheets, [&](std::string_view word) {
        return strncasecmp(text.c_str(), word.data(), word.size()) == 0;
    });
}

// Files that nobody has looked into stay closed: libmpv would follow a list of web addresses that calls itself a film.
class Files {
public:
    BE::IMediaInfoRef Find(UTF16String const& path) {
        if (path.empty()) return {};
        auto const [entry, isNew] = mInfos.try_emplace(path);
        if (isNew && ZKL::ResultSucceeded(BE::ReadMediaInfo(path, entry->second)) && IsList(path)) entry->second = {};
        return entry->second;
    }

    TickTime GetClockStart(BE::IMediaInfo const& info) {
        auto const [entry, isNew] = mStarts.try_emplace(info.path);
        if (isNew) entry->second = BE::ReadClockStart(info);
        return entry->second;
    }

private:
    std::map<UTF16String, BE::IMediaInfoRef> mInfos;
    std::map<UTF16String, TickTime> mStarts;
};

double GetAspect(BE::IMediaInfo const& info) {
    if (!info.hasVideo) return info.coverAspect;
    PixelAspectRatio const pixel = info.pixelAspectRatio;
    bool const isKnown = pixel.numerator > 0 && pixel.denominator > 0;
    double const stretch = isKnown ? double(pixel.numerator) / pixel.denominator : 1;
    return stretch * info.width / info.height;
}

Shot MakeShot(double start, BE::IMediaInfo const& info) { return {start, info.quarterTurns, GetAspect(info)}; }

std::string Number(double value) {
    char text[64];
    std::snprintf(text, sizeof text, "%.6f", value);
    return text;
}

// Texts with a length before them may hold any character.
std::string Quote(std::string const& text) { return "%" + std::to_string(text.size()) + "%" + text; }

std::string MixSounds(int first, int count) {
    std::string filter;
    for (int i = 0; i < count; ++i) filter += "[aid" + std::to_string(first + i) + "]";
    return filter + "amix=inputs=" + std::to_string(count) + ":normalize=0[ao]";
}

// Films that were cut without encoding keep what lies before the cut. libmpv would show it, unlike all others. In files
// without an index it finds a time only when it begins to look well before it. And it looks further than others for
// what a file is: to it, a sound could be the description of a broadcast, for which it would ask the network.
std::string ReadingOptions(TickTime searchMargin) {
    std::string const reader = "advanced_editlist=1,format_whitelist=" + Quote(BE::GetFormatsOfMedia());
    std::string const options = ",demuxer-lavf-o=" + Quote(reader);
    if (searchMargin == kTime_Zero) return options;
    return options + ",hr-seek-demuxer-offset=" + Number(searchMargin.Seconds());
}

TickTime GetSearchMargin(BE::IMediaInfo const& info) {
    constexpr TickTime kMore{kTicksPerSecond / 2};
    return info.playerMargin > kTime_Zero ? info.playerMargin + kMore : info.orderMargin;
}

FilmSource PlayFile(BE::IMediaInfoRef const& file, TickTime duration) {
    BE::IMediaInfo const& info = *file;
    FilmSource source;
    source.file = file;
    source.address = qelcore::utility::UTF16to8(info.path);
    // Its readers don't agree on what else the clock should begin with.
    source.options = "access-references=no,rebase-start-time=no" + ReadingOptions(GetSearchMargin(info));
    if (info.monoStreams >= 2)
        source.options += ",lavfi-complex=" + Quote(MixSounds(1, info.monoStreams));
    else if (info.hasAudio)
        source.options += ",aid=" + std::to_string(info.soundStream + 1);
    if (info.pictureStream > 0) source.options += ",vid=" + std::to_string(info.pictureStream + 1);
    // A single picture has no time of its own.
    if (info.duration == kTime_Zero)
        source.options += ",image-display-duration=" + (duration > kTime_Zero ? Number(duration.Seconds()) : "inf");
    if (info.hasVideo || info.coverStream >= 0) source.shots = {MakeShot(0, info)};
    return source;
}

// A film of numbered pictures names the first of them.
bool IsOfStills(BE::ISequence const& sequence, BE::IMediaInfo const& file) {
    return file.hasVideo && file.frameRate == kFrameRate_None && sequence.GetFrameRate() != kFrameRate_None &&
           sequence.GetMediaInfo()->path == file.path;
}

// The pictures that the film had when it was made.
MF::StillSequence FindStills(UTF16String const& first, int count) {
    bool isNumbered = false, isPadded = false;
    UTF16String prefix, suffix;
    int number = 0, digits = 0, last = 0;
    Dir const folder = File(first).Parent();
    auto const parse = [&](UTF16String const& path, int& parsed) {
        ML::NumericFileNameParser::ParseFileName(path, isNumbered, prefix, suffix, parsed, digits, isPadded);
    };
    parse(first, number);
    MF::StillSequence stills;
    if (isNumbered) {
        stills = MF::StillSequence(folder, prefix, suffix, number, number + count - 1, digits, isPadded);
        parse(stills.GenerateNthFileName(count - 1), last);
    }
    // Others were taken in the order of their names.
    if (!isNumbered || last != number + count - 1)
        std::ignore = ML::StillSequenceFactory::MakeAlphabeticalStillSequence(folder, first, stills);
    return stills;
}

FilmSource PlayStills(BE::ISequence const& sequence, BE::IMediaInfo const& first) {
    FrameRate const rate = sequence.GetFrameRate();
    int const count = int((sequence.GetDuration().ticks + rate.ticks / 2) / rate.ticks);
    MF::StillSequence const stills = FindStills(first.path, count);
    std::string names;
    for (int i = 0; i < std::min(count, stills.GetNumberOfFrames()); ++i)
        names += qelcore::utility::UTF16to8(stills.GenerateNthFileName(i)) + "\n";
    FilmSource source;
    source.list = std::make_shared<qelcore::filesupport::Descriptor>(memfd_create("stills", MFD_CLOEXEC));
    if (!qelcore::filesupport::WriteAll(source.list->Get(), names)) return source;
    source.address = "mf://@/proc/self/fd/" + std::to_string(source.list->Get());
    source.options = "aid=no,mf-fps=" + Number(rate.FramesPerSecond());
    source.shots = {MakeShot(0, first)};
    return source;
}

// libmpv takes a picture that begins by a rounding before the end of its part for one that is seen there. So parts end
// a hair's breadth early.
std::string Length(double seconds) {
    constexpr double kRounding = 0.000001;
    return ",length=" + Number(seconds - kRounding);
}

// Black and silent, for gaps and for files that are missing: ten seconds, as often as needed.
void ListGap(std::vector<std::string>& list, double seconds) {
    constexpr double kLength = 10;
    static std::string const clip = Quote(qelcore::utility::UTF16to8(
        Dir(qelcore::filesupport::commondirs::ResourcesDir(), u"films").FullPath() + u"/Black.mkv"));
    for (; seconds > kLength; seconds -= kLength) list.push_back(clip + Length(kLength));
    list.push_back(clip + Length(seconds));
}

std::string ListCuts(Cuts const& cuts, Files& files) {
    constexpr double kHair = 0.001;  // as in the encode, no rounding may lose the first picture
    std::vector<std::string> list;
    for (BE::SequenceCut const& cut : cuts) {
        BE::IMediaInfoRef const info = files.Find(cut.path);
        if (!info) {
            ListGap(list, cut.duration.Seconds());
            continue;
        }
        double const start = std::max((files.GetClockStart(*info) + cut.in).Seconds() - kHair, 0.0);
        list.push_back(Quote(qelcore::utility::UTF16to8(cut.path)) + ",start=" + Number(start) +
                       Length(cut.duration.Seconds()));
    }
    std::string text;
    for (std::string const& entry : list) text += (text.empty() ? "" : ";") + entry;
    return text;
}

struct Streams {
    int picture = 0, sound = 0;
    bool operator==(Streams const&) const = default;
};

// Those of the parts of one recording. Parts that differ are played with the first streams, which all of them have.
Streams FindStreams(Cuts const& cuts, Files& files) {
    auto const find = [&](BE::SequenceCut const& cut) {
        BE::IMediaInfoRef const info = files.Find(cut.path);
        return info ? Streams{info->pictureStream, info->soundStream} : Streams();
    };
    Streams const streams = find(cuts[0]);
    return std::ranges::all_of(cuts, [&](auto const& cut) { return find(cut) == streams; }) ? streams : Streams();
}

}  // namespace

std::optional<FilmSource> ReadFilmSource(BE::ISequence const& sequence) {
    Files files;
    Cuts const picture = sequence.GetPicture();
    std::vector<Cuts> const sounds = sequence.GetSounds();
    Cuts const& first = !picture.empty() || sounds.empty() ? picture : sounds[0];
    if (first.empty()) return {};
    bool const firstIsHeard = !sounds.empty() && sounds[0] == first;

    if (first.size() == 1 && first[0].in == kTime_Zero && sounds.size() == std::size_t(firstIsHeard)) {
        BE::IMediaInfoRef const info = files.Find(first[0].path);
        if (!info) return {};
        if (IsOfStills(sequence, *info)) return PlayStills(sequence, *info);
        if (first[0].duration >= info->duration) return PlayFile(info, first[0].duration);
    }

    FilmSource source;
    source.address = "edl://" + ListCuts(first, files);
    TickTime start, margin;
    for (BE::SequenceCut const& cut : picture) {
        BE::IMediaInfoRef const info = files.Find(cut.path);
        if (info) {
            source.shots.push_back(MakeShot(start.Seconds(), *info));
            margin = std::max(margin, GetSearchMargin(*info));
        }
        start = start + cut.duration;
    }
    // Each further list is a stream of its own.
    for (std::size_t i = firstIsHeard; i < sounds.size(); ++i)
        source.address += ";!new_stream;" + ListCuts(sounds[i], files);
    int const firstSound = firstIsHeard ? 1 : 2;
    Streams const streams = FindStreams(first, files);
    if (sounds.size() > 1)
        source.options = "lavfi-complex=" + Quote(MixSounds(firstSound, int(sounds.size())));
    else
        source.options =
            sounds.empty() ? "aid=no" : "aid=" + std::to_string(firstSound + (firstIsHeard ? streams.sound : 0));
    if (streams.picture > 0) source.options += ",vid=" + std::to_string(streams.picture + 1);
    source.options += ReadingOptions(margin);
    return source;
}

}  // namespace HS
