#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"
#include "platform/toolkit/qelui/ui/Node.h"
#include "platform/toolkit/qelui/utility/Menu.h"

namespace qelui::dialogs {

// Something that runs modally: a box, a chooser, a dialog, a context menu.
struct ModalRun {
    ui::UI_Node* window;  // the dialog's node, to read and press its controls; null for the others
    UTF16String title;
    std::vector<UTF16String> texts;  // all that it says: text, buttons, entries
    messagebox::Box const* box;      // null unless it is one
    utility::OS_Menu* menu;          // likewise
    std::vector<File> files;         // the answer to a chooser, with result 1
    Dir folder;                      // likewise; until then the folder in which the chooser begins
};

// Answers in the user's place, on the first turn of the modal loop. A number ends the run with it; of a menu it is the
// command id. None: the user decides.
using ModalHook = std::function<std::optional<int>(ModalRun&)>;
ModalHook SetModalHook(ModalHook);  // gives the former one back

}  // namespace qelui::dialogs
