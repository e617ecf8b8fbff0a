/*
 * Brings the commands of extensions into the program's menu and carries out the chosen one. An
 * extension gets its command id from the application object, which registers it under one common
 * kind. The menu is then filled with entries that carry these ids, and OnCommand uses the kind to
 * tell them from other commands before it looks for the extension.
 */
#include <algorithm>

#include "frontend/src/Scripting/ExtensionCallbacks.h"
#include "frontend/src/Scripting/VRQSInitializer.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/services/VRQSManager/Host.h"
#include "platform/workspace/UIF/SyntheticCommand.h"

namespace RWT::Frontend {
namespace {
using UIF::SyntheticCommand;
// RegisterCommand and OnCommand must use the same kind, or no entry of an extension is recognized.
constexpr int kExtensionCommand = 19;

// Makes the commands of extensions, and takes those back that are left.
class Application : public VRQSManager::IApplication {
public:
    // Ids that were given back earlier are no longer in the list, so none is unregistered twice.
    ~Application() override { std::ranges::for_each(mCommands, SyntheticCommand::UnregisterCommand); }

    std::uint32_t RegisterCommand() override {
        std::uint32_t const command = SyntheticCommand::MakeID();
        SyntheticCommand::RegisterCommand(command, kExtensionCommand);
        // emplace_back returns the new element, so this both remembers the id and gives it to the
        // caller.
        return mCommands.emplace_back(command);
    }
    void UnregisterCommand(std::uint32_t command) override {
        // An id that wasn't made here, or was already given back, erases nothing and is ignored.
        if (std::erase(mCommands, command) > 0) SyntheticCommand::UnregisterCommand(command);
    }
    void AppendMenuCommand(Ptr<OS_Menu> menu, UTF16String const& title, std::uint32_t command) override {
        menu->AppendItem(title, int(command));
    }
    bool AllowStageResize(std::int32_t) override { return true; }

private:
    std::vector<std::uint32_t> mCommands;
};
}  // namespace

Ptr<VRQSManager::IApplication> CreateExtensionApplication() { return new Application; }

// Both vectors grow by one element per item, so equal positions belong together if they had equal
// lengths before. What they already hold is kept.
void VRQSInitializer::AddVrqsMenuCommandsToApplicationMenu(Ptr<OS_Menu> menu, std::vector<int>& commandIDs,
                                                           std::vector<std::string>& extensionIDs) {
    Ptr<VRQSManager::IMenu> const entries =
        VRQSManager::IsVRQSEnabled() ? VRQSManager::GetApplicationMenu() : Ptr<VRQSManager::IMenu>();
    if (!entries) return;
    Ptr<OS_Menu> const submenu = qelui::utility::CreateOSMenu();
    entries->Prepare();
    // Entries are marked after Prepare and before the fill, so that FillOSMenu finds them all
    // marked as shown.
    for (int i = 0; i < entries->GetItemCount(); ++i) entries->GetItem(i)->shown = true;
    entries->FillOSMenu(submenu);
    for (OS_Menu::Item const& item : submenu->GetItems()) {
        commandIDs.push_back(item.commandId);
        extensionIDs.push_back(entries->GetExtensionID(std::uint32_t(item.commandId)));
    }
    // With no entries the menu gets no empty submenu, and the vectors are unchanged.
    if (!submenu->GetItems().empty())
        menu->AppendSubmenu(qelcore::ZString("$$$/RWT/Frontend/Menu/Extensions=Extensions"), submenu);
}

bool VRQSInitializer::OnCommand(int commandID, Ptr<VRQSManager::IExtension>& extension) {
    int kind = 0;
    // Commands of another kind leave here, before the menu or an extension is touched.
    if (!SyntheticCommand::GetCommandInfo(std::uint32_t(commandID), kind) || kind != kExtensionCommand) return false;
    Ptr<VRQSManager::IMenu> const menu = VRQSManager::GetApplicationMenu();
    if (!menu) return false;
    Ptr<VRQSManager::IExtension> const found =
        VRQSManager::GetExtensionByID(menu->GetExtensionID(std::uint32_t(commandID)));
    if (!found) return false;
    // The extension is loaded and made visible before its entry is handled. The out parameter is
    // set by then, whatever HandleCommand returns.
    if (!found->IsLoaded()) found->Load();
    extension = found;
    found->SetVisible(true);
    return menu->HandleCommand(std::uint32_t(commandID)) != 0;
}

// Nobody is: what a user has on this machine never counts more than what he has in his account.
bool VRQSInitializer::IsPrimaryUserGuid(UTF16String const&) { return false; }

}  // namespace RWT::Frontend
