/*
 * Provides a view that paints one theme colour behind its content, and a static text preset to
 * bold; EncodeUIItem makes both by hand for its layout.
 */
#pragma once

#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::ui {

// A view filled with a colour of the theme.
class UI_ColorView : public UI_SubView {
public:
    // All bits set, so that id 0 stays usable; UI_Draw skips the fill for it.
    static constexpr unsigned long kNoColor = ~0ul;

    UI_ColorView() { UI_SetNodeID("UI_ColorView"); }

    void UI_SetColorID(unsigned long id) { mColorID = id; }
    unsigned long UI_GetColorID() const { return mColorID; }

    void UI_Draw(sketchling::Sketchling* context) const override;

private:
    unsigned long mColorID = kNoColor;
};

}  // namespace qelui::ui

namespace qelui::controls {

class UI_StaticTextBold : public UI_StaticText {
public:
    UI_StaticTextBold() { SetFontStyleName("Bold"); }
};

}  // namespace qelui::controls
