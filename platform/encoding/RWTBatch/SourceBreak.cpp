#include "platform/encoding/RWTBatch/SourceBreak.h"

#include <algorithm>
#include <map>

#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/media/BE/FileEnd.h"

namespace RWTBatch {
using qelcore::ZString;
using RWT::foundation::AppUtils::SecondsToHHMMSSString;

namespace {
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

// The duration of the film when all of the stretch could be read.
TickTime FindEnd(BE::IMediaInfo const& film, Stretch const& stretch, ReadingReport const& report) {
    constexpr TickTime kSecond{kTicksPerSecond};
    // A project may use more than the whole film has, and sound codecs fill their last packet.
    TickTime const end = std::min(stretch.out, film.duration), enough = end - kSecond;
    auto const read = [&](TickTime from) { return BE::ReadUntilBreak(film, from, end, report.mayGoOn); };
    // Without an error, a film that ends as it should has no break before.
    bool const isQuick = report.error.empty() && !report.mayHide;
    if (stretch.in >= enough || (isQuick && read(enough - kSecond) >= enough)) return film.duration;
    TickTime const reached = read(stretch.in);
    return reached >= enough ? film.duration : reached;
}
}  // namespace

UTF16String DescribeBreak(EncoderHost::Content const& content, SourceFiles const& files, ReadingReport const& report) {
    for (auto const& [path, stretch] : FindStretches(content)) {
        BE::IMediaInfoRef film;
        if (!files.IsThere(path) || !ZKL::ResultSucceeded(BE::ReadMediaInfo(path, film))) continue;
        if (film->durationIsGuess && report.error.empty()) continue;
        TickTime const end = FindEnd(*film, stretch, report);
        if (end == film->duration) continue;
        UTF16String const time = SecondsToHHMMSSString(end.Seconds()),
                          all = SecondsToHHMMSSString(film->duration.Seconds()),
                          error = qelcore::utility::UTF8to16(report.error);
        return File(path).Name() + u": " +
               (error.empty() ? ZString(kSourceEndsEarly, {time, all})
                              : ZString("$$$/RWT/Batch/SourceUnreadableBehind=The disk cannot read it behind @0: @1",
                                        {time, error}));
    }
    return {};
}

UTF16String DescribeMissingEnd(EncoderHost::Content const& content, SourceFiles const& files) {
    constexpr TickTime kSecond{kTicksPerSecond};
    for (auto const& [path, stretch] : FindStretches(content)) {
        if (!files.IsThere(path) || !BE::LacksItsEnd(path)) continue;
        BE::IMediaInfoRef film;
        if (!ZKL::ResultSucceeded(BE::ReadMediaInfo(path, film)) || stretch.out < film->duration - kSecond) continue;
        return File(path).Name() + u": " +
               ZString("$$$/RWT/Batch/SourceIsCutOff=The file is not complete. It ends after @0.",
                       {SecondsToHHMMSSString(film->duration.Seconds())});
    }
    return {};
}
}  // namespace RWTBatch
