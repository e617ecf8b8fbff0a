#include "platform/services/HS/Film.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <new>
#include <string_view>

#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Error.h"
#include "platform/media/BE/MediaClock.h"
#include "platform/services/HS/FilmSource.h"
#include "platform/services/HS/Mpv.h"
#include "platform/services/qelaudiodeviceui/AudioDeviceUI.h"

namespace HS {
namespace {

constexpr std::size_t RoundUp(std::size_t size) {
    return (size + Picture::kAlignment - 1) / Picture::kAlignment * Picture::kAlignment;
}

// Which command a reply belongs to. The number of the film is added to the last one.
constexpr std::uint64_t kSeek = 1, kOpen = 2;

constexpr std::pair<char const*, char const*> kOptions[] = {
    {"vo", "libmpv"},
    {"hwdec", "no"},
    {"pause", "yes"},
    // The last picture stays.
    {"keep-open", "yes"},
    {"hr-seek", "yes"},
    // Pictures come when it is their time, and are drawn at once.
    {"video-timing-offset", "0"},
    // The renderer of plain memory ends the program at a film that has to be turned.
    {"video-rotate", "no"},
    // What is drawn has the shape that the picture is to be seen in, which the user may have corrected.
    {"keepaspect", "no"},
    {"sws-scaler", "bilinear"},
    {"sws-fast", "yes"},
    {"zimg-scaler", "bilinear"},
    {"zimg-dither", "no"},
    // A film plays on a machine without sound, too.
    {"audio-fallback-to-null", "yes"},
    {"audio-client-name", "Reelwright"},
    // Nothing of the user's own player, no scripts, and no other files than the one that was asked for.
    {"config", "no"},
    {"load-scripts", "no"},
    {"ytdl", "no"},
    {"osc", "no"},
    {"input-default-bindings", "no"},
    {"autoload-files", "no"},
    // The encode does not follow them.
    {"ordered-chapters", "no"},
    {"sid", "no"},
};

}  // namespace

Picture::Picture(int pictureWidth, int pictureHeight)
    : width(pictureWidth),
      height(pictureHeight),
      rowBytes(RoundUp(std::size_t(width) * 4)),
      pixels(static_cast<unsigned char*>(std::aligned_alloc(kAlignment, rowBytes * std::size_t(height)))) {
    if (!pixels) throw std::bad_alloc();
}

// libmpv, on the thread of the film's executor. It only gets requests that it answers later: a call that waits for it
// while it waits for a picture to be drawn would hang both.
class Film::Player : public std::enable_shared_from_this<Player> {
public:
    Player(qelcore::threads::Link<Film> film, std::weak_ptr<qelcore::threads::AsyncExecutor> executor)
        : mFilm(std::move(film)), mExecutor(std::move(executor)) {}

    void Open(BE::ISequenceRef const& sequence, double widening, int number);
    void SetSize(int width, int height);
    void Set(char const* property, char const* value);
    void Pause(bool isPaused);
    void Seek(double seconds);
    void End();

private:
    bool Start();
    bool MakeRenderer();
    // From libmpv's threads: the work is done on ours, and only once for any number of calls.
    void Later(std::atomic<bool>& isAsked, void (Player::*work)());
    void HearEvents();
    void Hear(mpv_event const& event);
    void HearProperty(mpv_event_property const& property);
    void DrawNext();
    void Draw();
    Shot const* FindShot() const;
    std::shared_ptr<Picture> FindBuffer(int width, int height);
    void Load(std::uint64_t reply);
    void Command(std::initializer_list<char const*> words, std::uint64_t reply = 0);
    void Tell() {
        mFilm.Tell([state = mState](Film& film) { film.Take(state); });
    }

    qelcore::threads::Link<Film> const mFilm;
    std::weak_ptr<qelcore::threads::AsyncExecutor> const mExecutor;
    Mpv const* mMpv = nullptr;
    mpv_handle* mHandle = nullptr;
    mpv_render_context* mRenderer = nullptr;
    std::atomic<bool> mHasEvents = false, mHasPicture = false;

    State mState;
    FilmSource mSource;
    double mZero = 0;             // what the clock shows at the first picture
    bool mIsOpening = false;      // what libmpv tells is still about the film before
    std::optional<double> mGoal;  // where a search is on the way to
    bool mIsPaused = true;
    bool mStaysAtGoal = false;    // it was sent there while it stood still
    Shot const* mShot = nullptr;  // as which the picture was drawn
    int mWidth = 0, mHeight = 0;
    std::vector<std::shared_ptr<Picture>> mBuffers;
};

bool Film::Player::Start() {
    if (mHandle) return true;
    mMpv = Mpv::Get();
    mHandle = mMpv ? mMpv->create() : nullptr;
    if (!mHandle) return false;
    for (auto const& [name, value] : kOptions) {
        if (mMpv->setOption(mHandle, name, value) < 0)
            qelcore::debug::Trace("player", 1, std::string("libmpv does not know ") + name);
    }
    using qelcore::debug::DebugDatabase;
    if (auto const output = DebugDatabase::GetEntryAs<UTF8String>("Player.Sound", {}); !output.empty())
        mMpv->setOption(mHandle, "ao", output.c_str());
    if (mMpv->initialize(mHandle) < 0 || !MakeRenderer()) {
        End();
        return false;
    }
    mMpv->observe(mHandle, 0, "time-pos", MPV_FORMAT_DOUBLE);
    mMpv->observe(mHandle, 0, "eof-reached", MPV_FORMAT_FLAG);
    mMpv->setWakeup(
        mHandle,
        [](void* self) {
            auto* const player = static_cast<Player*>(self);
            player->Later(player->mHasEvents, &Player::HearEvents);
        },
        this);
    return true;
}

bool Film::Player::MakeRenderer() {
    char type[] = MPV_RENDER_API_TYPE_SW;
    mpv_render_param parameters[] = {{MPV_RENDER_PARAM_API_TYPE, type}, {}};
    if (mMpv->createRenderer(&mRenderer, mHandle, parameters) < 0) return false;
    mMpv->setUpdate(
        mRenderer,
        [](void* self) {
            auto* const player = static_cast<Player*>(self);
            player->Later(player->mHasPicture, &Player::DrawNext);
        },
        this);
    return true;
}

void Film::Player::End() {
    if (mRenderer) mMpv->freeRenderer(std::exchange(mRenderer, nullptr));
    if (mHandle) mMpv->destroy(std::exchange(mHandle, nullptr));
}

void Film::Player::Later(std::atomic<bool>& isAsked, void (Player::*work)()) {
    if (isAsked.exchange(true)) return;
    auto const executor = mExecutor.lock();
    if (!executor) return;
    executor->AsyncCall([self = shared_from_this(), &isAsked, work] {
        isAsked = false;
        if (self->mHandle) ((*self).*work)();
    });
}

void Film::Player::Open(BE::ISequenceRef const& sequence, double widening, int number) {
    mState = {};
    mState.opened = number;
    mIsOpening = true;
    mGoal = {};
    mStaysAtGoal = false;
    mShot = nullptr;
    std::optional<FilmSource> const source = sequence ? ReadFilmSource(*sequence) : std::nullopt;
    mSource = source.value_or(FilmSource{});
    for (Shot& shot : mSource.shots) shot.aspect *= widening;
    if (!source || !Start()) {
        if (mHandle) Command({"stop"});
        ++mState.arrivals;
        mState.hasFailed = bool(sequence);
        return Tell();
    }
    Pause(true);
    Load(kOpen + std::uint64_t(number));
    // While libmpv opens it, too. What it says comes later.
    mZero = mSource.file ? BE::ReadClockStart(*mSource.file).Seconds() : 0;
}

void Film::Player::SetSize(int width, int height) {
    mWidth = width;
    mHeight = height;
    if (mState.picture) Draw();
}

void Film::Player::Set(char const* property, char const* value) {
    if (mHandle) mMpv->setProperty(mHandle, 0, property, MPV_FORMAT_STRING, &value);
}

void Film::Player::Pause(bool isPaused) {
    mIsPaused = isPaused;
    if (!isPaused) mStaysAtGoal = false;
    Set("pause", isPaused ? "yes" : "no");
}

// Each argument has its name, since their order is not the same in all versions of libmpv.
void Film::Player::Load(std::uint64_t reply) {
    std::string words[][2] = {{"name", "loadfile"}, {"url", mSource.address}, {"options", mSource.options}};
    constexpr int kCount = std::size(words);
    char* names[kCount];
    mpv_node values[kCount], command;
    for (int i = 0; i < kCount; ++i) {
        names[i] = words[i][0].data();
        values[i].format = MPV_FORMAT_STRING;
        values[i].u.string = words[i][1].data();
    }
    mpv_node_list arguments{kCount, values, names};
    command.format = MPV_FORMAT_NODE_MAP;
    command.u.list = &arguments;
    mMpv->commandWithNames(mHandle, reply, &command);
}

void Film::Player::Command(std::initializer_list<char const*> words, std::uint64_t reply) {
    std::vector<char const*> command(words);
    command.push_back(nullptr);
    mMpv->command(mHandle, reply, command.data());
}

void Film::Player::Seek(double seconds) {
    if (!mHandle) return;
    char place[64];
    mGoal = seconds;
    mStaysAtGoal = mIsPaused;
    // A search ends at the first picture that begins no more than 5 ms before its place. Of films in slow motion that
    // would be an earlier one. Negative places count from the end.
    double const lead = mSource.shots.empty() ? 0 : 0.0045;
    std::snprintf(place, sizeof place, "%.6f", std::max(seconds + mZero + lead, 0.0));
    Command({"seek", place, "absolute+exact"}, kSeek);
}

void Film::Player::HearEvents() {
    while (mHandle) {
        mpv_event const* const event = mMpv->waitEvent(mHandle, 0);
        if (event->event_id == MPV_EVENT_NONE) return;
        Hear(*event);
    }
}

void Film::Player::Hear(mpv_event const& event) {
    // The film before may arrive somewhere, or fail, until libmpv has turned to this one.
    if (event.event_id == MPV_EVENT_COMMAND_REPLY && event.reply_userdata == kOpen + std::uint64_t(mState.opened))
        mIsOpening = false;
    if (mIsOpening && event.event_id != MPV_EVENT_PROPERTY_CHANGE) return;
    switch (event.event_id) {
        case MPV_EVENT_PROPERTY_CHANGE: HearProperty(*static_cast<mpv_event_property const*>(event.data)); break;
        case MPV_EVENT_COMMAND_REPLY:
            // One that has begun ends with a restart.
            if (event.reply_userdata != kSeek || event.error >= 0) break;
            mStaysAtGoal = false;
            [[fallthrough]];
        case MPV_EVENT_PLAYBACK_RESTART:
            // If something has failed, it was the film before.
            if (event.event_id == MPV_EVENT_PLAYBACK_RESTART) mState.hasFailed = false;
            if (mGoal) mState.seconds = *std::exchange(mGoal, std::nullopt);
            ++mState.arrivals;
            if (mState.picture && FindShot() != mShot) Draw();
            Tell();
            break;
        case MPV_EVENT_END_FILE:
            // The film before gives way to the present one, which is no failure.
            if (static_cast<mpv_event_end_file const*>(event.data)->reason != MPV_END_FILE_REASON_ERROR) break;
            ++mState.arrivals;
            mState.atEnd = mState.hasFailed = true;
            Tell();
            break;
        default: break;
    }
}

void Film::Player::HearProperty(mpv_event_property const& property) {
    if (!property.data) return;
    if (std::string_view(property.name) == "time-pos") {
        // On the way it is the place that was searched for, not that of a picture. Of AVI films libmpv sometimes tells
        // the time of the next picture when it has arrived.
        if (mGoal || mStaysAtGoal) return;
        mState.seconds = std::max(*static_cast<double const*>(property.data) - mZero, 0.0);
        if (mState.picture && FindShot() != mShot) Draw();
    } else {
        mState.atEnd = *static_cast<int const*>(property.data);
    }
    Tell();
}

Shot const* Film::Player::FindShot() const {
    constexpr double kTolerance = 0.001;
    Shot const* found = mSource.shots.empty() ? nullptr : &mSource.shots[0];
    for (Shot const& shot : mSource.shots) {
        if (shot.start <= mState.seconds + kTolerance) found = &shot;
    }
    return found;
}

void Film::Player::DrawNext() {
    if (mMpv->update(mRenderer) & MPV_RENDER_UPDATE_FRAME) Draw();
}

// Three are enough: one is on the screen, one on the way there, and one is being drawn.
std::shared_ptr<Picture> Film::Player::FindBuffer(int width, int height) {
    std::erase_if(mBuffers, [&](auto const& buffer) { return buffer->width != width || buffer->height != height; });
    for (auto const& buffer : mBuffers) {
        if (buffer.use_count() > 1) continue;
        std::atomic_thread_fence(std::memory_order_acquire);
        return buffer;
    }
    return mBuffers.emplace_back(std::make_shared<Picture>(width, height));
}

void Film::Player::Draw() {
    int doNotWait = 0, skip = 1;
    Shot const* const shot = FindShot();
    if (mWidth <= 0 || mHeight <= 0 || !shot) {
        // It goes on only when somebody has taken its picture.
        mpv_render_param parameters[] = {
            {MPV_RENDER_PARAM_BLOCK_FOR_TARGET_TIME, &doNotWait}, {MPV_RENDER_PARAM_SKIP_RENDERING, &skip}, {}};
        mMpv->render(mRenderer, parameters);
        return;
    }
    bool const liesDown = shot->quarterTurns % 2 != 0;
    double const width = liesDown ? mHeight : mWidth, height = liesDown ? mWidth : mHeight;
    double const fitted = std::min(width, height * shot->aspect);
    int size[] = {std::max(int(std::lround(fitted)), 1), std::max(int(std::lround(fitted / shot->aspect)), 1)};

    std::shared_ptr<Picture> const picture = FindBuffer(size[0], size[1]);
    char format[] = "bgr0";
    std::size_t rowBytes = picture->rowBytes;
    mpv_render_param parameters[] = {{MPV_RENDER_PARAM_SW_SIZE, size},
                                     {MPV_RENDER_PARAM_SW_FORMAT, format},
                                     {MPV_RENDER_PARAM_SW_STRIDE, &rowBytes},
                                     {MPV_RENDER_PARAM_SW_POINTER, picture->pixels.get()},
                                     {MPV_RENDER_PARAM_BLOCK_FOR_TARGET_TIME, &doNotWait},
                                     {}};
    if (mMpv->render(mRenderer, parameters) < 0) return;
    // libmpv leaves garbage in the fourth byte of each pixel. On Wayland it would say how much is seen of what lies
    // behind the window.
    auto* const pixels = reinterpret_cast<std::uint32_t*>(picture->pixels.get());
    for (std::size_t i = 0; i < rowBytes / 4 * std::size_t(picture->height); ++i) pixels[i] |= 0xFF000000;
    picture->quarterTurns = shot->quarterTurns;
    mShot = shot;
    mState.picture = picture;
    Tell();
}

// ---- the main thread

Film::Film(std::function<void()> changed)
    : mChanged(std::move(changed)), mExecutor(std::make_shared<qelcore::threads::AsyncExecutor>()) {
    mPlayer = std::make_shared<Player>(mReachable.GetLink(), mExecutor);
}

Film::~Film() {
    mReachable.End();
    Ask([](Player& player) { player.End(); });
}

template <class Call> void Film::Ask(Call call) {
    mExecutor->AsyncCall([player = mPlayer, call = std::move(call)] {
        qelcore::debug::RunGuarded("The player", [&] { call(*player); });
    });
}

void Film::Open(BE::ISequenceRef sequence, double pace, double widening) {
    mPace = pace;
    mState = {};
    mNext = {};
    mTarget = 0;
    mIsSeeking = true;
    Ask([=, number = ++mOpened](Player& player) { player.Open(sequence, widening, number); });
    // By the time it plays, an output that is gone has given way to another one.
    qelaudiodeviceui::WhenReady([] {});
}

void Film::SetSize(int width, int height) {
    Ask([=](Player& player) { player.SetSize(width, height); });
}

void Film::Play(double speed) {
    char text[32];
    std::snprintf(text, sizeof text, "%.6f", speed * mPace);
    std::string const output = qelaudiodeviceui::GetOutput();
    Ask([speed, value = std::string(text), device = output.empty() ? "auto" : "pulse/" + output](Player& player) {
        player.Set("audio-device", device.c_str());
        player.Set("mute", speed == 1 ? "no" : "yes");
        player.Set("speed", value.c_str());
        player.Pause(false);
    });
}

void Film::Stop() {
    Ask([](Player& player) { player.Pause(true); });
}

void Film::Seek(double seconds) {
    mNext = seconds;
    if (!mIsSeeking) SendSeek();
}

void Film::SendSeek() {
    mTarget = *std::exchange(mNext, std::nullopt);
    mIsSeeking = true;
    Ask([seconds = mTarget](Player& player) { player.Seek(seconds); });
}

double Film::GetSeconds() const { return mNext ? *mNext : mIsSeeking ? mTarget : mState.seconds; }

void Film::Take(State const& state) {
    if (state.opened != mOpened) return;
    bool const hasArrived = state.arrivals != mState.arrivals;
    mState = state;
    if (hasArrived) mIsSeeking = false;
    if (hasArrived && mNext) SendSeek();
    if (mChanged) mChanged();
}

}  // namespace HS
