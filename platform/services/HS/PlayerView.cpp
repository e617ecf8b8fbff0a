/*
 * Turns commands, keys and pulls on the timeline into seeks and speeds of a Film, and shows what
 * comes of it. Jumps, steps and new marks become wishes in a queue. FulfilWishes takes them in
 * order and stops at the first whose picture mPictures does not know yet; the callback of
 * mPictures then tries again. Playing forwards is left to mFilm, while a timer seeks from picture
 * to picture on the way back. ShowState brings the timeline, the button and the texts up to date
 * from the members, which hold times of the source itself.
 */
#include "platform/services/HS/PlayerView.h"

#include <QKeyEvent>
#include <algorithm>
#include <cmath>
#include <cstring>

#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Picture.h"
#include "platform/services/HS/Film.h"
#include "platform/services/HS/Pictures.h"
#include "platform/services/HS/PlayerCommands.h"
#include "platform/services/HS/TimeText.h"
#include "platform/services/HS/native/PlayerWidgets.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/ui/NodeBuilder.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/workspace/ulk/Commands.h"
#include "platform/workspace/ulk/KeyCommandManager.h"

namespace HS {
using namespace qelui::controls;

namespace {
constexpr int kBackTimer = 1;
constexpr double kBackInterval = 0.04;
constexpr double kFastest = 8, kSlow = 0.25;

double WidthOfPixels(BE::IMediaInfo const& info) {
    PixelAspectRatio const pixel = info.pixelAspectRatio;
    return pixel.numerator > 0 && pixel.denominator > 0 ? double(pixel.numerator) / pixel.denominator : 1;
}

// Upright, and the first row at the bottom.
Ref<MF::IVideoFrame> MakeFrame(Picture const& picture) {
    // An odd number of turns swaps the sides. Stored 4 by 2 with one turn becomes 2 by 4, and its
    // upper left pixel (0, 0) is read from stored (0, 1), the lower left one: a turn clockwise.
    bool const liesDown = picture.quarterTurns % 2 != 0;
    int const width = liesDown ? picture.height : picture.width, height = liesDown ? picture.width : picture.height;
    std::vector<std::uint8_t> pixels(std::size_t(width) * std::size_t(height) * 4);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            int storedX = x, storedY = y;
            if (picture.quarterTurns == 1) storedX = y, storedY = picture.height - 1 - x;
            if (picture.quarterTurns == 2) storedX = width - 1 - x, storedY = height - 1 - y;
            if (picture.quarterTurns == 3) storedX = picture.width - 1 - y, storedY = x;
            std::uint8_t* const pixel =
                &pixels[(std::size_t(height - 1 - y) * std::size_t(width) + std::size_t(x)) * 4];
            // Stored rows lie rowBytes apart, which need not be four times the width. The copy has
            // no gaps.
            std::memcpy(pixel, picture.pixels.get() + picture.rowBytes * std::size_t(storedY) + storedX * 4, 4);
        }
    }
    return Ref<MF::IVideoFrame>(new MF::IVideoFrame(width, height, std::move(pixels)));
}
}  // namespace

PlayerView::PlayerView(bool withControls)
    : mPictures(std::make_unique<Pictures>([this] { FulfilWishes(); })),
      mFilm(std::make_unique<Film>([this] { FilmChanged(); })) {
    // Has to come before ShowState, which writes to the controls without a check.
    MakeControls(withControls);
    ShowState();
}

PlayerView::~PlayerView() {
    // The widgets belong to their nodes and may outlast the members that these functions use.
    mScreen->sizeChanged = nullptr;
    mScreen->keyPressed = nullptr;
    mTimeline->pulled = nullptr;
}

void PlayerView::MakeControls(bool shown) {
    mScreen = new native::Screen;
    mScreen->sizeChanged = [this](QSize size) {
        // An empty size means that the screen is not visible. Playing stops then, and does not go
        // on by itself when it is seen again.
        if (size.isEmpty() && mSpeed != 0) Play(0);
        mFilm->SetSize(size.width(), size.height());
    };
    mScreen->keyPressed = [this](QKeyEvent const& event) {
        // Shortcuts come first, so a command that is set to an arrow key wins over the step. The
        // keys below work only without modifiers, apart from the one that marks the keypad.
        if (RunCommandWithKeys(event)) return true;
        if (event.modifiers() & ~Qt::KeypadModifier) return false;
        switch (event.key()) {
            case Qt::Key_Left: Ask({Wish::kStepLeft}); return true;
            case Qt::Key_Right: Ask({Wish::kStepRight}); return true;
            case Qt::Key_Home: SetPosition(kTime_Zero); return true;
            case Qt::Key_End: SetPosition(mDuration); return true;
            default: return false;
        }
    };
    mTimeline = new native::Timeline;
    mTimeline->pulled = [this](double place) { SetPosition(TickTime::FromSeconds(place * mDuration.Seconds())); };

    std::string layout;
    qelui::ui::UI_NodeManager::Get()->GetResourceManager()->Load("PlayerView", "xml", layout);
    auto const makeNode = [this](UTF16String const& kind) -> Ptr<UI_Node> {
        if (kind == u"PlayerScreen") return qelui::native::MakeView(mScreen);
        if (kind == u"PlayerTimeline") return qelui::native::MakeView(mTimeline);
        return nullptr;
    };
    mContent = qelui::ui::UI_NodeBuilder::Build(layout, makeNode);
    UI_SetLocalRectF(mContent->UI_GetLocalRectF());
    mContent->UI_SetLayoutBinding(qelui::ui::kFollowBoth);
    ChildPushBack(mContent);

    mControls = mContent->GetNodeForID("Controls");
    mPlayButton = mContent->GetTypedControlForID<UI_PictureButton>("UI_PictureButton_Play");
    mPositionText = mContent->GetTypedControlForID<UI_StaticText>("UI_StaticText_Position");
    mStretchText = mContent->GetTypedControlForID<UI_StaticText>("UI_StaticText_Stretch");
    // Buttons take the same way as menu commands and keys, so Answers can refuse them too. Each
    // function keeps its own copy of the code, as the loop's pair is gone when the button is
    // pressed.
    for (auto const& [id, code] : {std::pair{"UI_PictureButton_Play", kPlay},
                                   {"UI_PictureButton_In", kSetInPoint},
                                   {"UI_PictureButton_Out", kSetOutPoint}}) {
        mContent->GetTypedControlForID<UI_PictureButton>(id)->NotifyWhenChanged(
            [this, code = code](qelui::ui::Message*) { PostCommand(code); });
    }
    // The controls are made even when they are not shown, because ShowState and SetTakesMarks use
    // them in either case.
    if (shown) return;
    mControls->UI_Show(false);
    mScreen->setFocusPolicy(Qt::NoFocus);
}

void PlayerView::UI_SizeChanged(RectF const& area) {
    UI_SubView::UI_SizeChanged(area);
    if (mContent) mContent->UI_SetLocalRectF(area);
}

void PlayerView::SetSource(BE::ISequenceRef sequence, Ref<EncoderHost::FootageOverrideSettings> footage) {
    // Comes first, while mFilm and mDuration still belong to the source that was playing.
    Play(0);
    mSequence = sequence;
    mForm = sequence ? EncoderHost::InterpretMediaInfo(sequence->GetMediaInfo(), footage.get()) : BE::IMediaInfoRef();
    mPace = sequence ? EncoderHost::AssumedSpeed(*sequence->GetMediaInfo(), footage.get()) : 1;
    mDuration = sequence ? sequence->GetDuration() : kTime_Zero;
    bool const hasPictures = sequence && !sequence->GetPicture().empty() && sequence->GetFrameRate() != kFrameRate_None;
    // Stays zero for sound and for a film of no length; Fulfil then steps by tenths of a second.
    mFrame = hasPictures && mDuration > kTime_Zero ? TickTime{sequence->GetFrameRate().ticks} : kTime_Zero;
    mIn = mOut = kTime_Zero;
    mMessage.clear();
    // Has to be empty before mPictures opens the new source, whose callback would otherwise fulfil
    // wishes that were meant for the old one.
    mWishes.clear();
    mPictures->Open(sequence);
    // The last value is how much wider the pixels are to be seen than the file says: square ones
    // in the file that are read as 2:1 give 2.
    mFilm->Open(sequence, mPace, sequence ? WidthOfPixels(*mForm) / WidthOfPixels(*sequence->GetMediaInfo()) : 1);
    FilmChanged();
}

void PlayerView::ShowMessage(UTF16String const& message) {
    mMessage = message;
    FilmChanged();
}

void PlayerView::SetMarks(TickTime in, TickTime out) {
    mIn = in;
    mOut = out;
    ShowState();
}

void PlayerView::SetTakesMarks(bool takesMarks) {
    mTakesMarks = takesMarks;
    for (char const* id : {"UI_PictureButton_In", "UI_PictureButton_Out"})
        mContent->GetNodeForID(id)->UI_Show(takesMarks);
}

void PlayerView::MarkByUser(TickTime in, TickTime out) {
    // The marks are set before the call, so that the function finds the new ones in GetMarks.
    SetMarks(in, out);
    if (mMarksChanged) mMarksChanged();
}

// ---- playing

void PlayerView::Play(double speed) {
    if (mDuration == kTime_Zero) speed = 0;
    // The timer runs only while mSpeed is negative. It is removed even if the new speed is
    // negative too, and installed again below with a new starting point.
    if (mSpeed < 0) UI_RemoveTimer(kBackTimer);
    if (speed > 0) {
        // One and a half pictures before the end still count as the last one. At 40 ms a picture,
        // a film of 10 s starts again from 9.94 s on. A waiting wish prevents this, as it may lead
        // elsewhere.
        bool const isLastPicture = mDuration - GetTime() <= TickTime{mFrame.ticks * 3 / 2};
        if (mWishes.empty() && (mFilm->IsAtEnd() || isLastPicture)) GoTo(kTime_Zero);
        mFilm->Play(speed);
    } else if (mSpeed > 0) {
        mFilm->Stop();
    }
    mSpeed = speed;
    if (speed < 0) {
        // mSpeed is negative by now, so this is the time itself and not the beginning of its
        // picture, unless a jump is still waiting.
        mBackFrom = GetPosition().Seconds();
        mBackSince = qelcore::utility::UpTime();
        UI_InstallTimer(kBackInterval, kBackTimer);
    }
    ShowState();
}

// Picture by picture, at the pace of the clock: what takes too long to find is left out. libmpv's own way back keeps
// all pictures since the last key frame in memory, and loses some of large ones.
void PlayerView::GoBack() {
    // Skipping this turn loses no pace, since the next one works out the place from the clock
    // again.
    if (mFilm->IsSeeking()) return;
    double const elapsed = double(qelcore::utility::UpTime() - mBackSince) / 1e9;
    // From 10 s at speed -2 and pace 1, the place after 1.5 s is 10 - 2 * 1.5 = 7 s.
    double const seconds = mBackFrom + mSpeed * mPace * elapsed;
    auto const picture = mPictures->Find(TickTime::FromSeconds(std::max(seconds, 0.0)));
    if (!picture) return;
    mFilm->Seek(picture->start.Seconds());
    // Stops only after the first picture has been found and sought; until then the timer keeps
    // trying.
    if (seconds <= 0) Play(0);
}

bool PlayerView::UI_DoTimerNotify(int id) {
    if (id != kBackTimer) return UI_SubView::UI_DoTimerNotify(id);
    GoBack();
    return true;
}

void PlayerView::Shuttle(int direction) {
    // Repeated calls give 1, 2, 4, 8 and stay at 8. Slow speeds, a standstill and the other
    // direction all begin at 1: from -4, a shuttle to the right gives 1.
    bool const isFaster = mSpeed * direction >= 1;
    Play(isFaster ? std::clamp(mSpeed * 2, -kFastest, kFastest) : direction);
}

void PlayerView::ShuttleSlowly(int direction) { Play(kSlow * direction); }

// Relies on the order of Wish::Kind, where the moves stand before the marks. It stops at a waiting
// mark, because the moves before that one decide where it is set.
void PlayerView::SetPosition(TickTime time) {
    // Another place that it has yet to go to does not matter any more.
    while (!mWishes.empty() && mWishes.back().kind <= Wish::kStepRight) mWishes.pop_back();
    Ask({Wish::kGo, std::clamp(time, kTime_Zero, mDuration)});
}

void PlayerView::GoTo(TickTime time) {
    TickTime const place = std::clamp(time, kTime_Zero, mDuration);
    mFilm->Seek(place.Seconds());
    // Begins the way back anew from here. Otherwise the next GoBack would return to the place that
    // the old start and clock give.
    mBackFrom = place.Seconds();
    mBackSince = qelcore::utility::UpTime();
}

TickTime PlayerView::GetTime() const {
    return std::clamp(TickTime::FromSeconds(mFilm->GetSeconds()), kTime_Zero, mDuration);
}

// Where it stands still, that is exactly where the picture begins.
TickTime PlayerView::GetPosition() const {
    // A waiting jump counts as done, so the timeline and the text do not spring back while its
    // picture is looked for.
    if (!mWishes.empty() && mWishes.back().kind == Wish::kGo) return mWishes.back().time;
    auto const picture = mPictures->Find(GetTime());
    return picture && mSpeed == 0 ? picture->start : GetTime();
}

// ---- wishes

void PlayerView::Ask(Wish wish) {
    mWishes.push_back(wish);
    FulfilWishes();
}

void PlayerView::FulfilWishes() {
    while (!mWishes.empty()) {
        Wish const wish = mWishes.front();
        // Taken out before it is tried, so that GetPosition no longer reports it and a call from
        // the marks function cannot fulfil it twice. If its picture is unknown it returns to the
        // front, which keeps the order.
        mWishes.pop_front();
        if (Fulfil(wish)) continue;
        mWishes.push_front(wish);
        break;
    }
    ShowState();
}

bool PlayerView::Fulfil(Wish const& wish) {
    constexpr TickTime kSoundStep{kTicksPerSecond / 10};
    bool const isSound = mFrame == kTime_Zero;
    // Steps and marks start from where the film is when their turn comes, not from where it was
    // when they were asked for.
    auto const picture = mPictures->Find(wish.kind == Wish::kGo ? wish.time : GetTime());
    if (!picture) return false;
    auto const [start, end] = *picture;
    switch (wish.kind) {
        case Wish::kGo: GoTo(start); break;
        case Wish::kStepLeft: {
            // Goes back by more than the tolerance, since a time just before `start` may still be
            // taken for this picture.
            auto const before = mPictures->Find(start - Pictures::kTolerance - TickTime{1});
            if (!before) return false;
            GoTo(isSound ? start - kSoundStep : before->start);
            break;
        }
        case Wish::kStepRight:
            // The end of a picture is where the next one begins. At the last picture nothing
            // moves, but the wish is fulfilled and leaves the queue.
            if (isSound || end < mDuration) GoTo(isSound ? start + kSoundStep : end);
            break;
        // A mark on the wrong side of the other one replaces it by the film's end.
        case Wish::kMarkIn: MarkByUser(start, mOut > start ? mOut : mDuration); break;
        // Marks the end of the picture, so that it lies within the stretch. With the in point at 3
        // s, a picture from 2.00 to 2.04 s gives a stretch from 0 to 2.04 s.
        case Wish::kMarkOut: MarkByUser(mIn < end ? mIn : kTime_Zero, end); break;
    }
    return true;
}

Ref<MF::IVideoFrame> PlayerView::GetPicture() const {
    auto const& picture = mFilm->GetPicture();
    return picture ? MakeFrame(*picture) : Ref<MF::IVideoFrame>();
}

// ---- commands

bool PlayerView::Answers(int code) const {
    // Clearing counts as marking, so a view that takes no marks refuses it as well, also from the
    // keyboard.
    bool const isMark = code == kSetInPoint || code == kSetOutPoint || code == kClearInAndOutPoints;
    return mDuration > kTime_Zero && (mTakesMarks || !isMark);
}

bool PlayerView::PostCommand(int code) {
    if (!Answers(code)) return false;
    switch (code) {
        // Stops at any speed, backwards too, and otherwise starts at normal speed.
        case kPlay: Play(mSpeed == 0 ? 1 : 0); return true;
        case kShuttleStop: Play(0); return true;
        case kShuttleLeft: Shuttle(-1); return true;
        case kShuttleRight: Shuttle(1); return true;
        case kShuttleSlowLeft: ShuttleSlowly(-1); return true;
        case kShuttleSlowRight: ShuttleSlowly(1); return true;
        case kSetInPoint: Ask({Wish::kMarkIn}); return true;
        case kSetOutPoint: Ask({Wish::kMarkOut}); return true;
        case kClearInAndOutPoints: MarkByUser(kTime_Zero, kTime_Zero); return true;
        default: return false;
    }
}

bool PlayerView::GetCommandStatus(int code, bool& enabled, bool& checked, UTF16String&) {
    enabled = Answers(code);
    checked = code == kPlay && mSpeed != 0;
    return true;
}

// The main window would find them, but a player in a dialog has the same keys.
bool PlayerView::RunCommandWithKeys(QKeyEvent const& event) {
    std::string const keys = QKeySequence(event.keyCombination()).toString(QKeySequence::PortableText).toStdString();
    for (PlayerCommand const& command : kPlayerCommands) {
        int const id = ulk::uisupport::CommandRegistry::Get().CommandIDForName(command.name, true);
        // The first command with these keys decides. If PostCommand refuses it, the result is
        // false and the key is still free for other uses.
        if (ulk::uisupport::KeyCommandManager::Get().GetShortcut(id) == keys) return PostCommand(command.code);
    }
    return false;
}

void PlayerView::UI_FocusChanged(qelui::ui::FocusChangeReason reason) {
    UI_SubView::UI_FocusChanged(reason);
    // Another player may have become the target already, so losing the focus clears it only if it
    // is still this one.
    if (reason == qelui::ui::kGained)
        SetTarget(this);
    else if (GetTarget() == this)
        SetTarget(nullptr);
}

// ---- what is shown

void PlayerView::FilmChanged() {
    bool const isSound = mSequence && mSequence->GetPicture().empty();
    UTF16String const message =
        mFilm->HasFailed() ? qelcore::ZString("$$$/RWT/Player/CannotPlay=This clip cannot be played on this computer.")
                           : mMessage;
    mScreen->Show(mFilm->GetPicture(), isSound, qelui::native::ToQt(message));
    // With a wish waiting it keeps its speed at the end, as the wish may lead away from there.
    if (mSpeed > 0 && mFilm->IsAtEnd() && mWishes.empty()) Play(0);
    ShowState();
}

void PlayerView::ShowState() {
    // Without a source this avoids a division by zero, and all three places become 0.
    double const duration = std::max(mDuration.Seconds(), 1e-9);
    mTimeline->Show(GetPosition().Seconds() / duration, mIn.Seconds() / duration, mOut.Seconds() / duration);
    mControls->UI_SetDisabled(mDuration == kTime_Zero);
    mPlayButton->SetImageBaseName(mSpeed == 0 ? "Play_Sm" : "Pause_Sm");
    auto const makeText = [this](TickTime time) {
        // Only the texts follow the pace: at a pace of 2, 10 s of the source are written as 5 s.
        // mForm is null without a source, but mDuration is zero then, so it is not used.
        TickTime const shown{std::llround(double(time.ticks) / mPace)};
        return mDuration > kTime_Zero ? MakeTimeText(shown, *mForm) : UTF16String();
    };
    mPositionText->SetValue(makeText(GetPosition()));
    // The length of the marked stretch, or of the whole film when nothing is marked.
    mStretchText->SetValue(makeText(mOut > mIn ? mOut - mIn : mDuration));
}

}  // namespace HS
