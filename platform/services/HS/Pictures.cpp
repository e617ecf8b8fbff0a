/*
 * Tells when the picture at a given time begins and ends. Find answers at once from the stretch in
 * mTimes; where that falls short, Read looks into the film on a worker, Take stores the result and
 * mFound lets the owner ask again. Sequences that are not one whole film are never read, but
 * divided evenly by their frame rate.
 */
#include "platform/services/HS/Pictures.h"

#include <algorithm>
#include <cstdlib>

#include "platform/core/qelcore/Error.h"

namespace HS {
namespace {

// Cuts, gaps and numbered pictures are laid out by the frame rate of their sequence.
bool IsOneFilm(BE::ISequence const& sequence) {
    BE::IMediaInfo const& info = *sequence.GetMediaInfo();
    auto const picture = sequence.GetPicture();
    return picture.size() == 1 && picture[0] == BE::SequenceCut{info.path, kTime_Zero, info.duration};
}

}  // namespace

Pictures::Pictures(std::function<void()> found)
    : mFound(std::move(found)), mExecutor(std::make_shared<qelcore::threads::AsyncExecutor>()) {}

void Pictures::Open(BE::ISequenceRef const& sequence) {
    // Results of reads for an earlier sequence carry an older number and are dropped, so the next
    // read needn't wait for them.
    ++mOpened;
    mIsReading = false;
    mDuration = sequence ? sequence->GetDuration() : kTime_Zero;
    bool const hasPictures = sequence && !sequence->GetPicture().empty() && sequence->GetFrameRate() != kFrameRate_None;
    mFrame = hasPictures ? TickTime{sequence->GetFrameRate().ticks} : kTime_Zero;
    mFilm = hasPictures && IsOneFilm(*sequence) ? sequence->GetMediaInfo() : BE::IMediaInfoRef();
    // A stretch that ends at -1 holds no time, so nothing is known before the first read.
    mTimes = {kTime_Zero, mFilm ? TickTime{-1} : mDuration, {}};
    if (mFilm) Read(kTime_Zero);
}

std::optional<Pictures::Picture> Pictures::Find(TickTime time) {
    constexpr TickTime kAhead{kTicksPerSecond};
    if (mFrame == kTime_Zero) return Picture{time, time};
    time = std::clamp(time + kTolerance, kTime_Zero, mDuration);
    // It goes on reading before it is asked for what it does not know.
    bool const isKnown = mTimes.from <= time && time <= mTimes.to;
    bool const isNearEdge =
        std::max(time - kAhead, kTime_Zero) < mTimes.from || std::min(time + kAhead, mDuration) > mTimes.to;
    // Without this, a stretch that ends close by would be read again at each call.
    bool const hasMoved = std::abs((time - mReadAround).ticks) > kAhead.ticks;
    if (!isKnown || (isNearEdge && hasMoved)) Read(time);
    if (!isKnown) return {};

    if (mTimes.starts.empty()) {
        // With 90 ticks and frames of 30, the last picture begins at 60: the end itself belongs to
        // it.
        TickTime const last{std::max<std::int64_t>(mDuration.ticks - 1, 0) / mFrame.ticks * mFrame.ticks};
        TickTime const start = std::min(TickTime{time.ticks / mFrame.ticks * mFrame.ticks}, last);
        return Picture{start, std::min(start + mFrame, mDuration)};
    }
    return mTimes.At(time);
}

void Pictures::Read(TickTime time) {
    if (!mFilm || std::exchange(mIsReading, true)) return;
    mReadAround = time;
    mExecutor->AsyncCall([film = mFilm, time, opened = mOpened, link = mReachable.GetLink()] {
        constexpr TickTime kBehind{4 * kTicksPerSecond};
        // Without starts, Find counts by the frame rate. This stands if the read brings nothing.
        BE::PictureTimes times{kTime_Zero, film->duration, {}};
        qelcore::debug::RunGuarded("The player", [&] { times = BE::ReadPictureTimes(*film, time, kBehind); });
        link.Tell([=](Pictures& pictures) {
            if (pictures.mOpened == opened) pictures.Take(times, time);
        });
    });
}

void Pictures::Take(BE::PictureTimes times, TickTime wanted) {
    mIsReading = false;
    bool const isFound = times.from <= wanted && wanted <= times.to;
    // A stretch without the wanted time would make Find ask for it forever.
    mTimes = isFound ? std::move(times) : BE::PictureTimes{kTime_Zero, mDuration, {}};
    mFound();
}

}  // namespace HS
