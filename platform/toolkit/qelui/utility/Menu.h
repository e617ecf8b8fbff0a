#pragma once

#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"

namespace qelui::utility {
// plain data; the native menu is built when it opens
class OS_Menu : public virtual RefCountedObject {
public:
    struct Item {
        UTF16String text;
        int commandId = 0;
        bool enabled = true, checked = false;
        UTF16String shortcut;
        Ptr<OS_Menu> submenu;
    };
    // no text and no submenu: a separator
    std::vector<Item>& GetItems();
    void AppendItem(UTF16String const& text, int commandId, bool enabled = true, bool checked = false);
    void AppendSeparator();
    void AppendSubmenu(UTF16String const& title, Ptr<OS_Menu>, int commandId = 0);
    void SetWillOpenFunction(std::function<void(OS_Menu&)>);
    void SetChosenFunction(std::function<void(int commandId)>);
};
Ptr<OS_Menu> CreateOSMenu();

}  // namespace qelui::utility
