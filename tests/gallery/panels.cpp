/*
 * Runs a workspace of list tabs with a Window menu, to try out moving, closing, maximizing and
 * restoring panels. The creators register tab types, the App's layout places them, and menu items
 * reach the workspace through named commands in a dispatcher attached to the App's command
 * handler. Settings are loaded before the window is shown and saved after the event loop ends.
 */
#include <QApplication>
#include <QWidget>
#include <clocale>
#include <string>

#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/workspace/qelworkspace/TabTypes.h"
#include "platform/workspace/qelworkspace/ToolsTab.h"
#include "platform/workspace/ulk/App.h"
#include "platform/workspace/ulk/GenericPanel.h"
#include "platform/workspace/ulk/Menus.h"

using namespace qelworkspace::workspace;
using ulk::uisupport::CommandDispatcher;
using ulk::uisupport::CommandRegistry;

namespace {

// The type serves as the tab's name, its title and the prefix of its twelve rows. TabTypes gets
// the address of the creator, so it must stay in place while tabs can be made.
struct ListCreator : TabCreator {
    ListCreator(std::string type, int menuId) : type(std::move(type)) {
        TabTypes::Get().Add({this->type, this->type, menuId, this});
    }
    Ptr<TabPanel> CreateTabPanel(Workspace* workspace, WorkspaceFrameBase* frame) const override {
        Ptr<ulk::workspace::GenericPanel> const panel =
            new ulk::workspace::GenericPanel(workspace, frame, qelcore::utility::UTF8to16(type), type);
        Ptr<qelui::controls::UI_ListBox> const list = new qelui::controls::UI_ListBox;
        for (int i = 1; i <= 12; ++i) list->AppendItem(qelcore::utility::UTF8to16(type + " row " + std::to_string(i)));
        panel->ChildPushBack(list);
        list->UI_SetLayoutBinding(qelui::ui::kFollowBoth);
        return panel;
    }
    std::string type;
};

// Needs the workspace manager, so unlike the list creators it can only be made once the App
// exists. That is why Tools is not in the App's starting layout.
struct ToolsCreator : TabCreator {
    explicit ToolsCreator(ManagerBase& manager) : manager(manager) { TabTypes::Get().Add({"Tools", "Tools", 9, this}); }
    Ptr<TabPanel> CreateTabPanel(Workspace* workspace, WorkspaceFrameBase* frame) const override {
        return new qelworkspace::sharedui::ToolsTab(manager, workspace, frame, "Tools", u"Tools");
    }
    ManagerBase& manager;
};

}  // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    QApplication::setApplicationDisplayName("Panels");
    // On Unix, QApplication's constructor sets the C locale from the environment, so this has to
    // come after it. Otherwise a decimal comma could get into C number conversions.
    std::setlocale(LC_NUMERIC, "C");
    // The names must match those in the layout below, which is given to the App right afterwards.
    ListCreator const queue("Queue", 1), watch("Watch Folders", 2), media("Media", 3), presets("Presets", 4),
        log("Log", 5);
    ulk::app::App app({{"Media", PanelPlace::Left, "", 430},
                       {"Presets", PanelPlace::Below, "Media", 430},
                       {"Queue", PanelPlace::Right, "", 850},
                       {"Log", PanelPlace::Below, "Queue", 300},
                       {"Watch Folders", PanelPlace::Behind, "Queue"}});
    ToolsCreator const tools(*app.GetWorkspaceManager());

    Workspace& workspace = *app.GetWorkspace();
    CommandDispatcher commands;
    // Binds a function to a command name and marks the command as enabled at all times. The
    // function is copied into the callback, while the dispatcher is held by reference.
    auto const add = [&](char16_t const* name, std::function<void()> run) {
        commands.RegisterCommandFunctions(
            CommandRegistry::Get().CommandIDForName(name, true),
            [run](int) {
                run();
                return true;
            },
            [&](auto& parms) { return commands.OnCommandAlwaysEnabled(parms); });
    };
    add(u"Maximize", [&] { workspace.ToggleMaximization(); });
    add(u"Close", [&] { workspace.ClosePanel(workspace.GetFocusedTabPanel()); });
    add(u"Tools", [&] { WorkspaceUtils::ToggleTabState(&workspace, "Tools", true); });
    add(u"Media", [&] { WorkspaceUtils::ToggleTabState(&workspace, "Media", true); });
    add(u"Reset", [&] { app.GetWorkspaceManager()->Reset(); });
    app.GetCommandHandler()->AddAttachment(&commands);
    // The second text of each item is a command name and must match one registered with add above,
    // as "Close Panel" does with "Close".
    app.SetMainMenu(ulk::uisupport::BuildMenu({{"Window",
                                                nullptr,
                                                nullptr,
                                                {{"Maximize Panel", "Maximize", "Ctrl+M"},
                                                 {"Close Panel", "Close", "Ctrl+W"},
                                                 {},
                                                 {"Media", "Media", "Ctrl+1"},
                                                 {"Tools", "Tools", "Ctrl+2"},
                                                 {"Reset Workspace", "Reset"}}}}));
    app.LoadSettings();
    workspace.SetFocusedTabPanel(WorkspaceUtils::FindFirstTabOfType(&workspace, "Queue"));
    workspace.GetMainTopLevelWindow()->UI_Show(true);
    int const result = QApplication::exec();
    // A negative result from saving turns the exit code into 1, whatever the event loop returned.
    return app.SaveSettings() < 0 ? 1 : result;
}
