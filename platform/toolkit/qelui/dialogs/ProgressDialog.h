#pragma once

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/ui/Dialog.h"

namespace qelui::dialogs {

// Shows how far some work has come. When the user closes it the response is 0; whoever ends it himself sets another
// one.
class UI_ProgressDialog : public ui::UI_Dialog {
public:
    UI_ProgressDialog(UTF16String const& title, UTF16String const& text, ui::UI_Node* owner);

    void SetProgress(unsigned done, unsigned total, UTF16String const& text = {});  // no text: the one before stays
    void SetUnknownProgress();
    void SetExtraText(UTF16String const&);  // a second line, under the bar

private:
    Ptr<controls::UI_StaticText> mText;
    Ptr<controls::UI_ProgressBar> mBar;
    Ptr<controls::UI_StaticText> mExtraText;
};

}  // namespace qelui::dialogs
