#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"
#include "platform/toolkit/qelui/ui/Node.h"
#include "platform/toolkit/qelui/utility/Menu.h"

namespace qelui::dialogs {
// Anything that is about to run modally: boxes, choosers, dialogs, context menus. Tests and `--encode` answer
// here.
struct ModalRun {
    // the dialog's node, to read and press its controls; null for boxes, choosers, menus
    ui::UI_Node* window;
    // all that it says: text, buttons, entries
    UTF16String title;
    std::vector<UTF16String> texts;
    // null unless it is one
    messagebox::Box const* box;
    utility::OS_Menu* menu;
    // a chooser's answer, with result 1
    std::vector<File> files;
    Dir folder;
};
// a number ends the run with it (a menu: the command id); none: the user decides
using ModalHook = std::function<std::optional<int>(ModalRun&)>;
// gives the former one back. Called on the first turn of the modal loop
ModalHook SetModalHook(ModalHook);
}  // namespace qelui::dialogs
