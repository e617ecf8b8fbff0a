#pragma once

#include "platform/core/ShortNames.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"

namespace RWT::Frontend {

// A list and its chosen entry in one cell of a tree: an arrow that opens the list, beside it the entry as a link. While
// nobody hears the picks there is no arrow, and while nobody hears the clicks the entry is plain text.
class PopupLink : public UI_SubView {
public:
    // truncation: how a text is cut that is too long
    explicit PopupLink(int truncation);

    void NotifyWhenPicked(MessageFunction picked);
    void NotifyWhenClicked(MessageFunction clicked);
    // Some cells have a list only at times.
    void ShowArrow(bool show);

    void SetText(UTF16String const& text, UTF16String const& toolTip, int toolTipWidth = 400);
    UTF16String GetText() const { return mText->GetValue(); }
    qelui::controls::UI_Popup& GetPopup() const { return *mPopup; }

    void UI_SizeChanged(RectF const& area) override;

private:
    void Layout();

    Ptr<qelui::controls::UI_Popup> mPopup;
    Ptr<qelui::controls::UI_StaticText> mText;
    Ptr<qelui::controls::UI_HotTextButton> mLink;  // in place of the text; made when somebody hears its clicks
    int mTruncation;
};

// Makes a link as wide as its text, or as the room when that is less: only the text can be clicked.
void FitLink(qelui::controls::UI_HotTextButton& link, float left, float room, float height);

}  // namespace RWT::Frontend
