#pragma once

#include <QString>
#include <cstddef>

namespace qelui::controls {
class UI_MultiColumnTreeRow;
}

namespace qelui::native {

class TreeWidget;

// What a screen reader sees of a tree: a table of cells, with the header as its first row.
struct TreeAccess {
    static void Install();

    // What the user reads in a cell. Empty before the row first comes on the screen.
    static QString TextIn(controls::UI_MultiColumnTreeRow const&, unsigned column);

    // What a screen reader knows so far.
    struct Told {
        int rows = 0;
        int place = -1;
        controls::UI_MultiColumnTreeRow const* current = nullptr;  // only compared
        bool isOpen = false;
        bool hasFocus = false;
        size_t selected = 0;
    };
    // After each change: where the keyboard is, whether that row is open, what is selected, and that rows have come.
    static void TellChanges(TreeWidget&, Told&);
};

}  // namespace qelui::native
