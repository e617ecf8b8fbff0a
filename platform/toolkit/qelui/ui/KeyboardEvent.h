#pragma once

#include "platform/core/ShortNames.h"

namespace qelui::ui {
// Keys that are held down while something else happens are told as a sum of these.
constexpr unsigned char kShiftKey = 0x01, kCtrlKey = 0x04, kAltKey = 0x10;

struct KeyboardEvent {
    int key;  // Qt's number
    unsigned char modKeys;
    UTF16String text;
};
}  // namespace qelui::ui
