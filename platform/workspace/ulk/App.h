#pragma once

#include <string>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/utility/Menu.h"
#include "platform/workspace/qelworkspace/ManagerBase.h"
#include "platform/workspace/qelworkspace/Workspace.h"
#include "platform/workspace/ulk/Commands.h"

namespace ulk::app {

// Property lists that last from run to run, in <PrefDir>/AppPrefs.xml.; "TethrixOne_UISettings",
// "TethrixOne_Source_UISettings"
class AppSettings {
public:
    // null when absent
    PropList* GetPropertyList(std::string const& key);
    // the present one, else a new one
    PropList* CreatePropertyList(std::string const& key);
};

// The application: makes and owns the workspace, the command handler and the settings.
class App {
public:
    explicit App(std::vector<qelworkspace::workspace::PanelPlace> defaultLayout);
    // null before and after
    static App* GetApp();
    // never null
    qelworkspace::workspace::Workspace* GetWorkspace();
    qelworkspace::workspace::ManagerBase* GetWorkspaceManager();
    uisupport::CommandHandler* GetCommandHandler();
    AppSettings* GetAppSettings();

    // the menu bar, an item for each menu
    void SetMainMenu(Ptr<OS_Menu>);
    // item 0 = File, which stands for "the application menu"
    OS_Menu* GetMainMenu();
    // the item shows the command's shortcut
    void SetMenuKeyEquivalent(OS_Menu&, int commandId);

    // AppPrefs.xml, shortcuts and the current workspace from <PrefDir>; what is absent there stays as it is
    void LoadSettings();
    // the same three back
    ZKL::Result SaveSettings();
};
}  // namespace ulk::app
