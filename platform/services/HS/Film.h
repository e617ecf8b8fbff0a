#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "platform/core/qelcore/Reachable.h"
#include "platform/media/BE/Sequence.h"

namespace HS {
// A picture that was drawn for the screen. The top row comes first; a pixel is blue, green, red and 255.
struct Picture {
    static constexpr std::size_t kAlignment = 64;  // libmpv draws faster into such memory
    struct Free {
        void operator()(unsigned char* pixels) const { std::free(pixels); }
    };

    Picture(int pictureWidth, int pictureHeight);

    int const width, height;
    std::size_t const rowBytes;
    std::unique_ptr<unsigned char, Free> const pixels;
    int quarterTurns = 0;  // clockwise, until it stands upright
};

// Plays a sequence. Belongs to the main thread, where all calls return at once: libmpv works on threads of its own, and
// a film on a disk that does not answer keeps nobody else waiting.
class Film {
public:
    // `changed` is called for each new picture and time.
    explicit Film(std::function<void()> changed);
    ~Film();

    // Shows the first picture. Empty: nothing any more. Some films are meant to be seen faster than their files say, or
    // wider: so many times.
    void Open(BE::ISequenceRef sequence, double pace = 1, double widening = 1);
    // In pixels of the screen: pictures are made as large as fits. Nothing is drawn for an empty size.
    void SetSize(int width, int height);
    // Above 0. Only the normal speed is heard.
    void Play(double speed);
    void Stop();
    // Goes to the picture that begins there. A new place takes over from one that has yet to be reached.
    void Seek(double seconds);

    // Where it is, or where it has been sent.
    double GetSeconds() const;
    bool IsSeeking() const { return mIsSeeking; }
    bool IsAtEnd() const { return mState.atEnd && !mIsSeeking; }
    // It cannot be played.
    bool HasFailed() const { return mState.hasFailed; }
    std::shared_ptr<Picture const> const& GetPicture() const { return mState.picture; }

private:
    class Player;
    struct State {
        int opened = 0;    // which film it tells of
        int arrivals = 0;  // how many places were reached
        double seconds = 0;
        bool atEnd = false, hasFailed = false;
        std::shared_ptr<Picture const> picture;
    };

    template <class Call> void Ask(Call call);
    void Take(State const& state);
    void SendSeek();

    std::function<void()> mChanged;
    State mState;
    int mOpened = 0;
    double mPace = 1;
    bool mIsSeeking = false;
    double mTarget = 0;
    std::optional<double> mNext;  // the place after the one that it is on the way to
    std::shared_ptr<qelcore::threads::AsyncExecutor> mExecutor;
    std::shared_ptr<Player> mPlayer;
    qelcore::threads::Reachable<Film> mReachable{*this};
};
}  // namespace HS
