#include <algorithm>

#include "platform/services/VRQSManager/native/HostState.h"
#include "platform/workspace/qelworkspace/Workspace.h"
#include "platform/workspace/ulk/App.h"

namespace VRQSManager {

std::vector<PinweldMenuItem> MakeMenu(std::vector<PinweldMenuItem> items) {
    for (std::size_t i = 1; i < items.size(); ++i) items[i - 1].next = &items[i];
    return items;
}

std::vector<MenuEntry> ReadMenu(PinweldMenuItem const* first) {
    auto const text = [](char const* given) { return std::string(given ? given : ""); };
    std::vector<MenuEntry> entries;
    for (auto const* item = first; item; item = item->next) {
        MenuEntry& entry = entries.emplace_back();
        entry.extensionId = text(item->extensionId);
        entry.title = text(item->text);
        entry.script = text(item->script);
    }
    return entries;
}

bool UpdateEntries(std::vector<MenuEntry>& entries, std::string const& extensionId, std::string const& text,
                   bool enabled, bool checked) {
    bool found = false;
    for (MenuEntry& entry : entries) {
        if (entry.extensionId != extensionId || entry.title != text) continue;
        entry.enabled = enabled;
        entry.checked = checked;
        found = true;
    }
    return found;
}

ApplicationMenu::~ApplicationMenu() {
    for (MenuEntry const& entry : mEntries)
        if (mApplication && entry.command != 0) mApplication->UnregisterCommand(entry.command);
}

void ApplicationMenu::Prepare() {
    if (!mApplication) mApplication = GetHost().application;
    for (MenuEntry& entry : mEntries)
        if (mApplication && entry.command == 0) entry.command = mApplication->RegisterCommand();
}

IMenu::Item* ApplicationMenu::GetItem(int index) {
    return index >= 0 && index < GetItemCount() ? &mEntries[std::size_t(index)] : nullptr;
}

void ApplicationMenu::FillOSMenu(Ptr<OS_Menu> menu) {
    for (MenuEntry const& entry : mEntries)
        if (mApplication && entry.shown)
            mApplication->AppendMenuCommand(menu, qelcore::utility::UTF8to16(entry.title), entry.command);
    // The window's menu may outlive this one.
    menu->SetWillOpenFunction([](OS_Menu& opening) {
        Ptr<ApplicationMenu> const present = GetHost().menu;
        for (OS_Menu::Item& item : opening.GetItems()) {
            MenuEntry const* const entry = present ? present->Find(std::uint32_t(item.commandId)) : nullptr;
            item.enabled = entry && entry->enabled;
            item.checked = entry && entry->checked;
        }
    });
}

MenuEntry const* ApplicationMenu::Find(std::uint32_t command) const {
    auto const found = std::ranges::find(mEntries, command, &MenuEntry::command);
    return command == 0 || found == mEntries.end() ? nullptr : &*found;
}

std::string ApplicationMenu::GetExtensionID(std::uint32_t command) const {
    MenuEntry const* const entry = Find(command);
    return entry ? entry->extensionId : std::string();
}

int ApplicationMenu::HandleCommand(std::uint32_t command) {
    using qelworkspace::workspace::WorkspaceUtils;
    MenuEntry const* const found = Find(command);
    if (!found || !found->enabled) return 0;
    // The script may change the menu.
    MenuEntry const entry = *found;
    if (auto* const app = ulk::app::App::GetApp()) WorkspaceUtils::GoToTab(app->GetWorkspace(), entry.extensionId);
    if (!entry.script.empty()) RunExtensionScript(entry.extensionId, entry.script);
    return 1;
}

}  // namespace VRQSManager
