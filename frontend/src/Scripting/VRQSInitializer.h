#pragma once

#include <string>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/services/VRQSManager/Extension.h"
#include "platform/toolkit/ShortNames.h"

namespace RWT::Frontend {

// The host of the extensions runs as long as this object lives. The frontend object has it.
class VRQSInitializer {
public:
    VRQSInitializer();
    ~VRQSInitializer();
    VRQSInitializer(VRQSInitializer const&) = delete;
    VRQSInitializer& operator=(VRQSInitializer const&) = delete;

    // VRQSInitializerMenus.cpp
    // Appends a submenu with the entries of all extensions, and for each of these its command and its extension.
    void AddVrqsMenuCommandsToApplicationMenu(Ptr<OS_Menu> menu, std::vector<int>& commandIDs,
                                              std::vector<std::string>& extensionIDs);
    // Runs the entry, and gives the extension that it belongs to. False: the command is no extension's.
    bool OnCommand(int commandID, Ptr<VRQSManager::IExtension>& extension);
    static bool IsPrimaryUserGuid(UTF16String const& user);
};

}  // namespace RWT::Frontend
