#pragma once

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::dialogs {
// the user can close it: response 0
class UI_ProgressDialog : public ui::UI_Dialog {
public:
    UI_ProgressDialog(UTF16String const& title, UTF16String const& text, ui::UI_Node* owner);
    void SetProgress(unsigned done, unsigned total, UTF16String const& text = {});
    void SetUnknownProgress();
    void SetExtraText(UTF16String const&);
};

}  // namespace qelui::dialogs
