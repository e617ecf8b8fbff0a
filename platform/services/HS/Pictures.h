#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "platform/core/qelcore/Reachable.h"
#include "platform/media/BE/PictureTimes.h"
#include "platform/media/BE/Sequence.h"

namespace HS {
// Knows when the pictures of a sequence begin. Belongs to the main thread, and looks into films on one of its own.
class Pictures {
public:
    using Picture = BE::PictureTimes::Picture;

    // Times that were rounded on their way may lie a little before their picture.
    static constexpr TickTime kTolerance{kTicksPerSecond / 1000};

    // `found` is called when it knows more than before.
    explicit Pictures(std::function<void()> found);

    // Empty: nothing any more.
    void Open(BE::ISequenceRef const& sequence);
    // The picture that is seen at this time; sound alone has some of no length. Empty: it is being looked for.
    std::optional<Picture> Find(TickTime time);

private:
    void Read(TickTime time);
    void Take(BE::PictureTimes times, TickTime wanted);

    std::function<void()> mFound;
    BE::IMediaInfoRef mFilm;
    TickTime mDuration, mFrame;
    BE::PictureTimes mTimes;
    int mOpened = 0;
    bool mIsReading = false;
    TickTime mReadAround;
    std::shared_ptr<qelcore::threads::AsyncExecutor> mExecutor;
    qelcore::threads::Reachable<Pictures> mReachable{*this};
};
}  // namespace HS
