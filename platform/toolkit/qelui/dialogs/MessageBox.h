#pragma once

#include <array>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/ui/Message.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::dialogs::messagebox {
enum Button : unsigned { kOK = 0x1, kYes = 0x10, kNo = 0x40, kCancel = 0x800, kThird = 0x4000, kFourth = 0x8000 };
enum Icon { kNoIcon = 0, kStop = 1, kCaution = 2, kNote = 4 };
struct Box {
    UTF16String title, text;
    // a sum, shown in the order OK, Yes, No, Cancel
    unsigned buttons = kOK;
    // when one is set, these instead; they answer kOK, kCancel, kThird, kFourth
    std::array<UTF16String, 4> ownButtons;
    unsigned defaultButton = kOK;
    int icon = kNoIcon;
    // a picture instead of the icon
    ui::MessageFunction pictureSupply;
    // state in, state out, on EVERY answer
    UTF16String checkboxText;
    bool* checkbox = nullptr;
};
// Escape and closing answer kCancel, on a box with OK only kOK
unsigned Messagebox(ui::UI_Node* owner, Box const&);
void ShowStop(ui::UI_Node* owner, UTF16String const& title, UTF16String const& text);
}  // namespace qelui::dialogs::messagebox
