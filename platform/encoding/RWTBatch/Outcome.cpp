#include "platform/encoding/RWTBatch/Outcome.h"

#include <algorithm>
#include <boost/algorithm/string/join.hpp>
#include <cerrno>
#include <map>
#include <system_error>

#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/EncoderHost/Renderer.h"
#include "platform/encoding/RWTBatch/FileCopy.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/media/BE/FileEnd.h"

namespace RWTBatch {
using qelcore::ZString;
using qelcore::utility::UTF8to16;
using RWT::foundation::AppUtils::SecondsToHHMMSSString;

namespace {
constexpr char const* kSourceEndsEarly = "$$$/RWT/Batch/SourceEndsEarly=The source ends after @0 of @1.";

struct Stretch {
    TickTime in, out;
};

// Of each file, from the first moment that is used until the last one.
std::map<UTF16String, Stretch> FindStretches(EncoderHost::Content const& content) {
    std::map<UTF16String, Stretch> stretches;
    auto const add = [&](EncoderHost::Cuts const& track) {
        for (BE::SequenceCut const& cut : track) {
            Stretch const used{cut.in, cut.in + cut.duration};
            auto const [known, isNew] = stretches.try_emplace(cut.path, used);
            if (!isNew) known->second = {std::min(known->second.in, used.in), std::max(known->second.out, used.out)};
        }
    };
    add(content.picture);
    std::ranges::for_each(content.sounds, add);
    stretches.erase(UTF16String());  // black and silence
    return stretches;
}

// The duration of the film when all of the stretch could be read. `isQuick`: when it ends as it should, it has no break
// before that.
TickTime FindEnd(BE::IMediaInfo const& film, Stretch const& stretch, bool isQuick,
                 std::function<bool()> const& mayGoOn) {
    constexpr TickTime kSecond{kTicksPerSecond};
    // A project may use more than the whole film has, and sound codecs fill their last packet.
    TickTime const end = std::min(stretch.out, film.duration), enough = end - kSecond;
    auto const read = [&](TickTime from) { return BE::ReadUntilBreak(film, from, end, mayGoOn); };
    if (stretch.in >= enough || (isQuick && read(enough - kSecond) >= enough)) return film.duration;
    TickTime const reached = read(stretch.in);
    return reached >= enough ? film.duration : reached;
}

// A film that was copied only in part is encoded as far as it goes, where nothing in it tells how long it should be.
// Empty: no file that is used until its end is of this kind.
UTF16String DescribeMissingEnd(EndedEncode const& encode) {
    constexpr TickTime kSecond{kTicksPerSecond};
    for (auto const& [path, stretch] : FindStretches(encode.command.content)) {
        if (!encode.files.IsThere(path) || !BE::LacksItsEnd(path)) continue;
        BE::IMediaInfoRef film;
        if (!ZKL::ResultSucceeded(BE::ReadMediaInfo(path, film)) || stretch.out < film->duration - kSecond) continue;
        return File(path).Name() + u": " +
               ZString("$$$/RWT/Batch/SourceIsCutOff=The file is not complete. It ends after @0.",
                       {SecondsToHHMMSSString(film->duration.Seconds())});
    }
    return {};
}

bool Names(std::string const& text, int error, char const* english) {
    // ffmpeg speaks English, this program the user's language.
    return text.find(english) != text.npos || text.find(std::generic_category().message(error)) != text.npos;
}

// Of the whole result, from what is there of it.
std::uint64_t EstimateSize(EndedEncode const& encode) {
    constexpr double kAtLeast = 0.01;
    double written = 0;
    for (File const& film : encode.films)
        written += double(std::max<std::int64_t>(0, qelcore::filesupport::FileStamp::Of(film.FullPath()).size));
    double const duration = encode.command.duration.Seconds(),
                 part = duration > 0 ? encode.result.reached.Seconds() / duration : 1;
    return std::uint64_t(written / std::clamp(part, kAtLeast, 1.0));
}

// Negative: there is no film. The time that ffmpeg reports may be that of another output of its run, or of the stream
// that ends first.
Result FindLength(EndedEncode const& encode, TickTime& length) {
    length = encode.result.reached;
    if (encode.films.size() != 1) return ZKL::kResult_OK;  // pictures
    BE::IMediaInfoRef film;
    Result const read = BE::ReadMediaInfo(encode.films.front().FullPath(), film);
    if (!ZKL::ResultSucceeded(read) || film->duration <= kTime_Zero || film->durationIsGuess) return read;
    length = std::max(film->pictureDuration, film->soundDuration);  // subtitles may go on for longer
    return read;
}

// Of a film that is whole. Empty: nothing.
UTF16String DescribeWhatIsLeftOut(EndedEncode const& encode) {
    if (UTF16String const& film = encode.command.losesSoundOf; !film.empty())
        return File(film).Name() + u": " +
               ZString(
                   "$$$/RWT/Batch/SoundLost=Most of its sound is missing. This system's version of ffmpeg cannot "
                   "decode it, newer ones can.");
    std::vector<UTF16String> effects;
    if (encode.command.rendersEffects)
        std::ranges::transform(encode.result.leftOut, std::back_inserter(effects), UTF8to16);
    else
        effects = encode.sequence->GetLeftOut();
    if (!effects.empty()) {
        bool const isUnconfined =
            !encode.command.rendersEffects && EncoderHost::CheckRenderer() == EncoderHost::kExport_RendererUnconfined;
        return encode.sourceName + u": " +
               ZString(isUnconfined
                           ? "$$$/RWT/Batch/LeftOutUnconfined=This system cannot keep the program \"melt\" away from "
                             "private files, so these effects were left out: @0"
                           : "$$$/RWT/Batch/LeftOut=These effects were left out: @0",
                       {boost::algorithm::join(effects, u", ")});
    }
    UTF16String const& missing = encode.command.missingTemplate;
    if (missing.empty()) return {};
    return File(encode.path).Name() + u": " +
           ZString("$$$/RWT/Batch/TemplateGone=Metadata was left out, since this template is missing: @0",
                   {File(missing).GetTitle()});
}
}  // namespace

int FindFullDisk(std::string const& text) {
    return Names(text, ENOSPC, "No space left on device") ? ENOSPC
           : Names(text, EDQUOT, "Disk quota exceeded")   ? EDQUOT
                                                          : 0;
}

bool IsDiskBroken(std::string const& text) {
    return Names(text, EIO, "Input/output error") || Names(text, EROFS, "Read-only file system");
}

UTF16String FindBreak(EndedEncode const& encode, std::function<bool()> const& mayGoOn) {
    UTF16String const error = UTF8to16(encode.result.readError);
    if (error.empty() && encode.command.feeds.empty()) return {};
    for (auto const& [path, stretch] : FindStretches(encode.command.content)) {
        BE::IMediaInfoRef film;
        if (!encode.files.IsThere(path) || !ZKL::ResultSucceeded(BE::ReadMediaInfo(path, film))) continue;
        if (film->durationIsGuess && error.empty()) continue;
        // The renderer of projects says nothing of disks.
        TickTime const end = FindEnd(*film, stretch, error.empty() && !encode.command.rendersEffects, mayGoOn);
        if (end == film->duration) continue;
        UTF16String const time = SecondsToHHMMSSString(end.Seconds()),
                          all = SecondsToHHMMSSString(film->duration.Seconds());
        return File(path).Name() + u": " +
               (error.empty() ? ZString(kSourceEndsEarly, {time, all})
                              : ZString("$$$/RWT/Batch/SourceUnreadableBehind=The disk cannot read it behind @0: @1",
                                        {time, error}));
    }
    if (error.empty()) return {};
    return encode.sourceName + u": " +
           ZString("$$$/RWT/Batch/SourceUnreadable=The disk cannot read it to its end: @0", {error});
}

Outcome Judge(EndedEncode const& encode, UTF16String const& breakInSource) {
    EncodeProcess::Result const& result = encode.result;
    UTF16String const source = encode.sourceName + u": ", film = File(encode.path).Name() + u": ";
    Outcome outcome;
    auto const fail = [&](UTF16String const& text) {
        outcome.text = text;
        return outcome;
    };
    for (std::string const& message : result.messages) outcome.messages += message + "\n";
    if (!result.messages.empty()) outcome.text = source + UTF8to16(result.messages.front());
    if (!result.damage.empty() && (result.succeeded || result.ended)) outcome.text = source + result.damage;
    Dir const folder = File(encode.path).Parent();
    if (int const error = FindFullDisk(outcome.messages)) {
        outcome.fullFolder = folder.FullPath();
        outcome.room = EstimateSize(encode);
        outcome.text = film + (error == ENOSPC ? ZString("$$$/RWT/Batch/DiskFull=The disk is full.")
                                               : UTF8to16(std::generic_category().message(error)));
    } else if (Names(outcome.messages, EFBIG, "File too large")) {
        outcome.text = film + DescribeSystemError(EFBIG);
    }
    if (!folder.Exists())
        return fail(folder.FullPath() + u": " + ZString("$$$/RWT/Batch/FolderGone=The folder is no longer there."));
    if (!result.succeeded && outcome.text.empty())
        outcome.text = source + ZString("$$$/RWT/Batch/EncodeBroke=The encode ended unexpectedly.");
    if (!result.succeeded) return outcome;
    if (!breakInSource.empty()) return fail(breakInSource);

    // A source that was cut off, or a feed that broke, gives a short film without any complaint.
    TickTime length;
    if (!ZKL::ResultSucceeded(FindLength(encode, length)))
        return fail(film + ZString("$$$/RWT/Batch/NoResult=The encode gave no result."));
    double const duration = encode.command.duration.Seconds(), missing = duration - length.Seconds();
    bool const isGuess = encode.sequence->GetMediaInfo()->durationIsGuess;
    if (missing > std::max(1.0, encode.command.step.Seconds()) && (!isGuess || missing > duration / 20)) {
        outcome.text = source + ZString(kSourceEndsEarly,
                                        {SecondsToHHMMSSString(length.Seconds()), SecondsToHHMMSSString(duration)});
        if (!isGuess) return outcome;
    }
    if (UTF16String const text = DescribeMissingEnd(encode); !text.empty()) outcome.text = text;
    if (outcome.text.empty()) outcome.text = DescribeWhatIsLeftOut(encode);
    outcome.status = outcome.text.empty() ? kStatus_Done : kStatus_DoneWithWarnings;
    return outcome;
}
}  // namespace RWTBatch
