#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/services/VRQSManager/Extension.h"
#include "platform/services/VRQSManager/Host.h"
#include "platform/services/VRQSManager/native/InstalledExtension.h"

// For the sources of the extension host.
namespace VRQSManager {

// An entry of the application's menu or of a page's.
struct MenuEntry : IMenu::Item {
    std::string title, script;
    bool enabled = true, checked = false;
};
// Links the records, as the program expects them. Their texts stay where they are.
std::vector<PinweldMenuItem> MakeMenu(std::vector<PinweldMenuItem> items);
std::vector<MenuEntry> ReadMenu(PinweldMenuItem const* first);
// False: no entry has this text.
bool UpdateEntries(std::vector<MenuEntry>& entries, std::string const& extensionId, std::string const& text,
                   bool enabled, bool checked);

class ApplicationMenu : public IMenu {
public:
    explicit ApplicationMenu(std::vector<MenuEntry> entries) : mEntries(std::move(entries)) {}
    ~ApplicationMenu() override;

    void Prepare() override;
    int GetItemCount() const override { return int(mEntries.size()); }
    Item* GetItem(int index) override;
    void FillOSMenu(Ptr<OS_Menu> menu) override;
    std::string GetExtensionID(std::uint32_t command) const override;
    int HandleCommand(std::uint32_t command) override;
    std::vector<MenuEntry>& GetEntries() { return mEntries; }

private:
    MenuEntry const* Find(std::uint32_t command) const;

    std::vector<MenuEntry> mEntries;
    // The one that has made the commands.
    Ptr<IApplication> mApplication;
};

// What the host has between Initialize and Terminate.
struct Host {
    bool isOn = false;
    HostSettings settings;
    Ptr<IApplication> application;
    std::vector<InstalledExtension> installed;
    std::map<std::string, Ptr<Extension>> extensions;
    Ptr<ApplicationMenu> menu;
    // What scripts know as host.userID. None before the first one.
    std::optional<std::string> knownUser;
};
Host& GetHost();

// In a later turn, in the order of the calls: a script may open dialogs, and panels are built and clicks handled
// meanwhile. Errors name the extension, and the file in which the script stands.
void RunExtensionScript(std::string const& id, std::string const& script, std::string const& file = {});

}  // namespace VRQSManager
