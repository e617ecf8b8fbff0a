/*
 * Describes a menu as a list of items, with submenus nested by reference, and two functions: one
 * called before it opens and one that takes the chosen command.
 */
#pragma once

#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"

namespace qelui::utility {

// Plain data. The native menu is built when it opens.
class OS_Menu : public virtual RefCountedObject {
public:
    struct Item {
        UTF16String text;  // without text and submenu: a separator
        // UI_DoContextMenu returns 0 for no choice, so a command that its caller must recognise
        // needs another value.
        int commandId = 0;
        bool enabled = true;
        bool checked = false;
        UTF16String shortcut;
        Ptr<OS_Menu> submenu;
    };

    // The list itself, not a copy: the will-open function can clear and rebuild it.
    std::vector<Item>& GetItems() { return mItems; }
    void AppendItem(UTF16String const& text, int commandId, bool enabled = true, bool checked = false) {
        mItems.push_back({text, commandId, enabled, checked, {}, nullptr});
    }
    void AppendSeparator() { mItems.emplace_back(); }
    void AppendSubmenu(UTF16String const& title, Ptr<OS_Menu> submenu, int commandId = 0) {
        mItems.push_back({title, commandId, true, false, {}, std::move(submenu)});
    }

    void SetWillOpenFunction(std::function<void(OS_Menu&)> function) { mWillOpen = std::move(function); }
    // The function also gets the commands of submenus that have none of their own.
    void SetChosenFunction(std::function<void(int commandId)> function) { mChosen = std::move(function); }
    std::function<void(OS_Menu&)> const& GetWillOpenFunction() const { return mWillOpen; }
    std::function<void(int)> const& GetChosenFunction() const { return mChosen; }

private:
    std::vector<Item> mItems;
    std::function<void(OS_Menu&)> mWillOpen;
    std::function<void(int)> mChosen;
};
Ptr<OS_Menu> CreateOSMenu();

}  // namespace qelui::utility
