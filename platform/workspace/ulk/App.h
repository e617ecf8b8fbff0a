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

// Property lists that last from run to run, in <PrefDir>/AppPrefs.xml.
class AppSettings {
public:
    // null when absent
    PropList* GetPropertyList(std::string const& key) { return mLists.FindSubList(key); }
    // the present one, else a new one
    PropList* CreatePropertyList(std::string const& key) { return mLists.GetOrCreateSubList(key); }

    // without a file that can be read all stays as it is
    void Load();
    ZKL::Result Save() const;

private:
    PropList mLists;
};

// The application: makes and owns the workspace, the command handler and the settings.
class App {
public:
    explicit App(std::vector<qelworkspace::workspace::PanelPlace> defaultLayout);
    ~App();
    App(App const&) = delete;
    App& operator=(App const&) = delete;

    // null before and after
    static App* GetApp();
    // never null
    qelworkspace::workspace::Workspace* GetWorkspace() { return &mWorkspace; }
    qelworkspace::workspace::ManagerBase* GetWorkspaceManager() { return &mWorkspaces; }
    uisupport::CommandHandler* GetCommandHandler() { return &mCommands; }
    AppSettings* GetAppSettings() { return &mSettings; }

    // the menu bar, an item for each menu
    void SetMainMenu(Ptr<OS_Menu> menu);
    // null until it is set. Item 0 is File, which also stands for "the application menu"
    OS_Menu* GetMainMenu() const { return mMainMenu.get(); }
    // the item shows the command's shortcut
    void SetMenuKeyEquivalent(OS_Menu& menu, int commandId);

    // AppPrefs.xml, shortcuts and the current workspace from <PrefDir>; what is absent there stays as it is. The first
    // time the default layout opens without a saved one. When <PrefDir> has become another user's, nothing of the former
    // one stays.
    void LoadSettings();
    // the same three back
    ZKL::Result SaveSettings();

private:
    uisupport::CommandHandler mCommands;
    AppSettings mSettings;
    qelworkspace::workspace::Workspace mWorkspace;
    qelworkspace::workspace::ManagerBase mWorkspaces;
    Ptr<OS_Menu> mMainMenu;
    // from which the settings came; empty at first
    Dir mSettingsFolder;
};
}  // namespace ulk::app
