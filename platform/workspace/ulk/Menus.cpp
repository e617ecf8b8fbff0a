#include "platform/workspace/ulk/Menus.h"

#include <map>
#include <memory>

#include "platform/core/qelcore/Localizer.h"
#include "platform/workspace/ulk/Commands.h"
#include "platform/workspace/ulk/KeyCommandManager.h"

namespace ulk::uisupport {
namespace {

// Lets the items of a menu follow the command chain. An enabler that leaves the text alone gets the item's own text,
// not the one that another state has put there.
class ItemStates {
public:
    void Update(OS_Menu& menu) {
        for (OS_Menu::Item& item : menu.GetItems())
            if (item.commandId != 0) Update(item);
    }

private:
    struct Texts {
        UTF16String own;
        UTF16String shown;
    };

    void Update(OS_Menu::Item& item) {
        Texts& texts = mTexts[item.commandId];
        // new, or somebody has given it another title
        if (item.text != texts.shown) texts.own = item.text;
        item.text = texts.own;
        item.enabled = false;
        item.checked = false;
        CommandHandler::CallEnablementChain(item.commandId, item.enabled, item.checked, item.text);
        texts.shown = item.text;
        item.shortcut.clear();
        KeyCommandManager::Get().GetShortcutString(item.commandId, item.shortcut);
    }

    std::map<int, Texts> mTexts;
};

void AppendEntry(OS_Menu& menu, MenuEntry const& entry) {
    if (!entry.textKey) return menu.AppendSeparator();
    UTF16String const text = qelcore::ZString(entry.textKey);
    int const id =
        entry.command ? CommandRegistry::Get().CommandIDForName(qelcore::utility::UTF8to16(entry.command), true) : 0;
    if (entry.keys) KeyCommandManager::Get().SetDefault(id, entry.keys);
    if (entry.entries.empty())
        menu.AppendItem(text, id);
    else
        menu.AppendSubmenu(text, BuildMenu(entry.entries), id);
}

}  // namespace

Ptr<OS_Menu> BuildMenu(std::vector<MenuEntry> const& entries) {
    Ptr<OS_Menu> const menu = qelui::utility::CreateOSMenu();
    for (MenuEntry const& entry : entries) AppendEntry(*menu, entry);
    menu->SetWillOpenFunction([states = std::make_shared<ItemStates>()](OS_Menu& opening) { states->Update(opening); });
    menu->SetChosenFunction(CommandHandler::RunCommandIfEnabled);
    return menu;
}

}  // namespace ulk::uisupport
