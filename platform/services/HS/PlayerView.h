#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <utility>

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Footage.h"
#include "platform/media/BE/Sequence.h"
#include "platform/media/MF/VideoFrame.h"
#include "platform/media/ShortNames.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/ui/Node.h"
#include "platform/workspace/UIF/Commander.h"

class QKeyEvent;

namespace HS {
class Film;
class Pictures;
namespace native {
class Screen;
class Timeline;
}  // namespace native

// Shows a sequence and plays it, with sound at normal speed. Answers the nine player codes.
class PlayerView : public UI_SubView, public UIF::Commander {
public:
    // Without controls it is a picture only, which takes no keys.
    explicit PlayerView(bool withControls = true);

    // Shows its first picture, with nothing marked; an empty one clears the view. With `footage` it is seen, and its
    // times are written, as the user wants the source to be read. All times that are asked and told stay its own.
    void SetSource(BE::ISequenceRef sequence, Ref<EncoderHost::FootageOverrideSettings> footage = {});
    // Why there is no picture, in its place; until the next source.
    void ShowMessage(UTF16String const& message);
    // Both zero when nothing is marked.
    void SetMarks(TickTime in, TickTime out);
    std::pair<TickTime, TickTime> GetMarks() const { return {mIn, mOut}; }
    // False: the user cannot mark anything.
    void SetTakesMarks(bool takesMarks);
    // Called when the user moves a mark, and never by SetMarks.
    void SetMarksChangedFunction(std::function<void()> changed) { mMarksChanged = std::move(changed); }
    // 1 is the normal speed, negative ones go backwards, and 0 stops.
    void Play(double speed);
    double GetSpeed() const { return mSpeed; }
    void SetPosition(TickTime time);
    TickTime GetPosition() const;
    TickTime GetDuration() const { return mDuration; }
    // What is on the screen now, or empty.
    Ref<MF::IVideoFrame> GetPicture() const;
    bool PostCommand(int code) override;
    bool GetCommandStatus(int code, bool& enabled, bool& checked, UTF16String& menuText) override;

    void UI_SizeChanged(RectF const& area) override;
    void UI_FocusChanged(qelui::ui::FocusChangeReason reason) override;
    bool UI_DoTimerNotify(int id) override;

protected:
    ~PlayerView() override;

private:
    void MakeControls(bool shown);
    bool Answers(int code) const;
    bool RunCommandWithKeys(QKeyEvent const& event);
    void Shuttle(int direction);
    void ShuttleSlowly(int direction);
    void MarkByUser(TickTime in, TickTime out);
    void GoBack();
    void FilmChanged();
    void ShowState();

    // What the user wants of a picture. It waits until that picture is known, for a moment after a leap.
    struct Wish {
        enum Kind { kGo, kStepLeft, kStepRight, kMarkIn, kMarkOut } kind;
        TickTime time = {};  // where to go
    };
    void Ask(Wish wish);
    void FulfilWishes();
    bool Fulfil(Wish const& wish);
    void GoTo(TickTime time);
    TickTime GetTime() const;

    BE::ISequenceRef mSequence;
    BE::IMediaInfoRef mForm;  // as the user wants it to be read
    double mPace = 1;         // how many times faster than its file says
    TickTime mDuration;
    TickTime mFrame;  // how long a picture is shown; 0: sound, or a single picture
    TickTime mIn, mOut;
    bool mTakesMarks = true;
    std::function<void()> mMarksChanged;
    UTF16String mMessage;

    double mSpeed = 0;
    // Where and when it began to go backwards.
    double mBackFrom = 0;
    std::int64_t mBackSince = 0;

    std::deque<Wish> mWishes;
    std::unique_ptr<Pictures> mPictures;
    std::unique_ptr<Film> mFilm;
    Ptr<UI_Node> mContent, mControls;
    // Belong to their nodes, which are in there.
    native::Screen* mScreen = nullptr;
    native::Timeline* mTimeline = nullptr;
    Ptr<qelui::controls::UI_PictureButton> mPlayButton;
    Ptr<qelui::controls::UI_StaticText> mPositionText, mStretchText;
};
}  // namespace HS
