#pragma once

#include <array>
#include <utility>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/ui/Message.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::dialogs::messagebox {

enum Button : unsigned { kOK = 0x1, kYes = 0x10, kNo = 0x40, kCancel = 0x800, kThird = 0x4000, kFourth = 0x8000 };
enum Icon { kNoIcon = 0, kStop = 1, kCaution = 2, kNote = 4 };

struct Box {
    UTF16String title;
    UTF16String text;
    unsigned buttons = kOK;                 // a sum
    std::array<UTF16String, 4> ownButtons;  // when one is set, these instead; they answer kOK, kCancel, kThird, kFourth
    unsigned defaultButton = kOK;           // Enter presses it
    int icon = kNoIcon;
    ui::MessageFunction pictureSupply;  // a picture instead of the icon
    UTF16String checkboxText;
    bool* checkbox = nullptr;  // state in, state out, whatever the answer is
};

// Asks the user, over the owner's window, and waits for the answer. Any thread may call it. Escape and the close box
// answer kCancel, on a box with OK only kOK.
unsigned Messagebox(ui::UI_Node* owner, Box const&);
void ShowStop(ui::UI_Node* owner, UTF16String const& title, UTF16String const& text);

// What the box offers, from left to right: answers and their texts. As in all dialogs the button for Enter stands last,
// and before it Yes or OK.
std::vector<std::pair<unsigned, UTF16String>> GetButtons(Box const&);
unsigned GetCloseAnswer(Box const&);  // of Escape and the close box

}  // namespace qelui::dialogs::messagebox
