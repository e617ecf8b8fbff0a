#include "app/WindowCommands.h"

#include <QApplication>
#include <QWidget>

#include "app/ShortcutDialog.h"
#include "frontend/src/Core/UIUtils.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"
#include "platform/workspace/qelworkspace/TabTypes.h"
#include "platform/workspace/ulk/KeyCommandManager.h"

namespace app {
using qelcore::ZString;
using qelworkspace::workspace::WorkspaceUtils;
using RWT::foundation::CPreferences;

namespace {
bool AsksWhenToStart() { return CPreferences::GetOr(RWT::foundation::sKeyDelayedStart); }

// A tick in the menu goes with a click. The keys only lead to the panel: who is there already means to stay.
void ShowOrClose(qelworkspace::workspace::Workspace& workspace, std::string const& tabType) {
    bool inFront = false;
    WorkspaceUtils::TabIsShown(&workspace, tabType, inFront);
    if (inFront && !ulk::uisupport::KeyCommandManager::Get().IsRunningCommand())
        workspace.ClosePanel(WorkspaceUtils::FindFirstTabOfType(&workspace, tabType));
    else
        WorkspaceUtils::GoToTab(&workspace, tabType);
}

void ShowAbout() {
    qelui::dialogs::messagebox::Box box;
    box.title = ZString("$$$/RWT/App/Menu/About=About Reelwright");
    box.text = ZString("$$$/RWT/App/AboutText=Zorvane Reelwright @0^n^nEncodes films and sound in batches.",
                       {qelui::native::FromQt(QApplication::applicationVersion())});
    box.icon = qelui::dialogs::messagebox::kNote;
    qelui::dialogs::messagebox::Messagebox(nullptr, box);
}
}  // namespace

WindowCommands::WindowCommands(ulk::app::App& app, ZKL::InterfaceRef<RWT::Frontend::IRWTFrontend> frontend)
    : mApp(app), mFrontend(std::move(frontend)) {
    auto* const workspace = mApp.GetWorkspace();
    auto const whenPanelHasFocus = [workspace](EnablementParms& parms) {
        parms.enabled = workspace->GetFocusedTabPanel() != nullptr;
        return true;
    };
    Register("File.Quit", [workspace] { qelui::native::GetWidget(*workspace->GetMainTopLevelWindow())->close(); });
    Register(
        "File.DelayedStart",
        [] { CPreferences::GetInstance()->Set(RWT::foundation::sKeyDelayedStart, !AsksWhenToStart()); },
        [](EnablementParms& parms) {
            parms.checked = AsksWhenToStart();
            return parms.enabled = true;
        });
    Register("Edit.KeyboardShortcuts", EditShortcuts);
    Register("Help.About", ShowAbout);
    Register(
        "Window.ToggleMaximization", [workspace] { workspace->ToggleMaximization(); },
        [workspace](EnablementParms& parms) {
            parms.enabled = workspace->CanToggleMaximization();
            return true;
        });
    Register(
        "Window.ClosePanel", [workspace] { workspace->ClosePanel(workspace->GetFocusedTabPanel()); },
        whenPanelHasFocus);
    RegisterPanels();
    mApp.GetCommandHandler()->AddAttachment(this);
}

WindowCommands::~WindowCommands() { mApp.GetCommandHandler()->RemoveAttachment(this); }

void WindowCommands::Register(char const* name, std::function<void()> run, Enabler enabler) {
    if (!enabler) enabler = [this](EnablementParms& parms) { return OnCommandAlwaysEnabled(parms); };
    RegisterCommandFunctions(
        RWT::UIUtils::GetCommandID(name),
        [run = std::move(run)](int) {
            run();
            return true;
        },
        std::move(enabler));
}

void WindowCommands::RegisterPanels() {
    auto* const workspace = mApp.GetWorkspace();
    for (auto const& panel : qelworkspace::workspace::TabTypes::Get().GetAll())
        RegisterCommandFunctions(
            panel.windowMenuId,
            [workspace, type = panel.tabType](int) {
                ShowOrClose(*workspace, type);
                return true;
            },
            [workspace, type = panel.tabType](EnablementParms& parms) {
                bool inFront = false;
                parms.checked = WorkspaceUtils::TabIsShown(workspace, type, inFront);
                return parms.enabled = true;
            });
}

void WindowCommands::EnableCommands(std::vector<int> const& ids) {
    for (int const id : ids)
        RegisterCommandEnabler(id, [this](EnablementParms& parms) { return OnCommandAlwaysEnabled(parms); });
}

bool WindowCommands::DoHandleCommand(int id) {
    return CommandDispatcher::DoHandleCommand(id) || mFrontend->HandleCommand(id);
}

}  // namespace app
