#pragma once

#include "platform/core/ShortNames.h"

namespace qelui::ui {
// key: Qt's number
struct KeyboardEvent {
    int key;
    unsigned char modKeys;
    UTF16String text;
};
}  // namespace qelui::ui
