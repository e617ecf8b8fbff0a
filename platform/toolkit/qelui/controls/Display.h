#pragma once

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/ControlView.h"

namespace qelui::controls {

// Where a text that is too long is cut. A path loses its beginning, so that the file's name can be read.
enum TextTruncation { kDontCut = 0, kCutEnd = 2, kCutMiddle = 3, kCutPath = 4 };

class UI_StaticText : public UI_ControlView {
public:
    void SetValue(UTF16String const&);
    UTF16String GetValue() const { return mText; }
    void SetFontStyleName(char const* style);  // "Regular", "Bold", "Italic"; bold and italic add up
    void SetTextTruncation(int truncation);
    void SetAlignment(int alignment);  // 0 left, 1 centre, 2 right
    float GetTextWidth() const;        // of the whole text on one line

    void UI_Draw(sketchling::Sketchling*) const override;

protected:
    void MakeWidget(native::NodeWidget&) override;
    void WriteState(native::NodeWidget&) const override;
    void ReadState(native::NodeWidget&) override;
    SizeF MeasureContent() const override;

private:
    UTF16String mText;
    unsigned char mStyle = 0;
    unsigned char mTruncation = kDontCut;
    unsigned char mAlignment = 0;
    bool mTop = false;   // else in the middle of its height
    bool mWrap = false;  // layouts can ask for it
};

// A picture, fitted into the rectangle.
class UI_StaticImage : public UI_ControlView {
public:
    void SetImageSupplyFunction(ui::MessageFunction);  // asked at each drawing

    void UI_Draw(sketchling::Sketchling*) const override;

private:
    ui::MessageFunction mSupply;
};

class UI_ProgressBar : public UI_ControlView {
public:
    void SetProgress(unsigned value, unsigned maximum);  // clamps, and ends the unknown state
    void SetFraction(float done) { SetProgress(unsigned(done * 1000), 1000); }
    void SetValueUnknown();
    bool IsValueUnknown() const { return mUnknown; }
    unsigned GetValue() const { return mValue; }
    unsigned GetMaximum() const { return mMaximum; }

    void UI_Draw(sketchling::Sketchling*) const override;
    bool UI_DoTimerNotify(int id) override;

protected:
    void MakeWidget(native::NodeWidget&) override;
    void WriteState(native::NodeWidget&) const override;
    void ReadState(native::NodeWidget&) override;
    SizeF MeasureContent() const override;

private:
    unsigned mValue = 0, mMaximum = 100;
    bool mUnknown = false;
};

// A frame with a gap for its title.
class UI_OutlineBox : public UI_ControlView {
public:
    void SetClipRectForHeaderView(UI_StaticText*);  // the gap follows the label, which has the same parent
    void SetLocalClipRect(RectF const&);            // in the box's coordinates
    void SetClipRect(RectF const&);                 // in the parent's

    void UI_Draw(sketchling::Sketchling*) const override;

private:
    RectF Gap() const;

    RectF mGap;
    Ptr<UI_StaticText> mHeader;
};

}  // namespace qelui::controls
