#pragma once

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/ControlView.h"
#include "platform/toolkit/qelui/ui/Message.h"

namespace qelui::controls {
// 3: paths keep their file name
enum TextTruncation { kDontCut = 0, kCutEnd = 2, kCutMiddle = 3 };
class UI_StaticText : public UI_ControlView {
public:
    void SetValue(UTF16String const&);
    UTF16String GetValue() const;
    // "Regular", "Bold", "Italic"; bold and italic add up
    void SetFontStyleName(char const*);
    // 0 left, 1 centre, 2 right
    void SetTextTruncation(int);
    void SetAlignment(int);
    // of the whole text on one line
    float GetTextWidth() const;
};
// fitted into its rectangle
class UI_StaticImage : public UI_ControlView {
public:
    void SetImageSupplyFunction(ui::MessageFunction);
};
// clamps; ends the unknown state
class UI_ProgressBar : public UI_ControlView {
public:
    void SetProgress(unsigned value, unsigned maximum);
    void SetValueUnknown();
    bool IsValueUnknown() const;
    unsigned GetValue() const;
};
// a frame with a gap for its title
class UI_OutlineBox : public UI_ControlView {
public:
    // the gap follows the label
    void SetClipRectForHeaderView(UI_StaticText*);
    // in the box's, in the parent's coordinates
    void SetLocalClipRect(RectF const&);
    void SetClipRect(RectF const&);
};

}  // namespace qelui::controls
