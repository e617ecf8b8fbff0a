/*
 * Stands between the program and its main window. Calls about panels and focus go on to
 * PanelWindow, while the title and the last progress value are kept here. Progress is shown in two
 * places, as a percentage in the window title and as a D-Bus signal for task bars. The static
 * helpers look up a panel by its type and open, raise or close it, with TabTypes supplying what is
 * needed to create one.
 */
#include "platform/workspace/qelworkspace/Workspace.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QVariantMap>

#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/workspace/native/PanelWindow.h"

namespace qelworkspace::workspace {

Workspace::Workspace() : mWindow(std::make_unique<PanelWindow>(*this)), mNode(new OS_Window) {
    qelui::ui::UI_NodeManager::Get();  // the window has the theme's look also without a panel
    qelui::native::SetWidget(*mNode, mWindow.get());
    mNode->UI_Show(false);
}

// The panels go first: their code may still ask for the window.
Workspace::~Workspace() { CloseAllPanels(); }

TabPanel* Workspace::GetFocusedTabPanel() const { return mWindow->Focused(); }
TabPanel* Workspace::GetLastTouchedTabPanel() const { return mWindow->LastTouched(); }

void Workspace::SetFocusedTabPanel(TabPanel* panel) {
    if (panel) mWindow->BringToFront(*panel);
    mWindow->SetFocused(panel);
}

void Workspace::GiveKeyboardTo(TabPanel& panel) { mWindow->GiveKeyboardTo(panel); }
void Workspace::GiveKeyboardToMain() { mWindow->GiveKeyboardToMain(); }

void Workspace::SetTargetTabTypes(std::vector<std::string> tabTypes) { mWindow->SetTargetTypes(std::move(tabTypes)); }

void Workspace::SetTitle(UTF16String const& title) {
    // Kept because DrawDockProgress puts the percentage before it and later restores the bare
    // name.
    mTitle = title;
    mWindow->setWindowTitle(qelui::native::ToQt(title));
}

void Workspace::DrawDockProgress(int value, int maximum) {
    // A repeated value changes nothing and is dropped, except at the end: after 500 of 1000, a
    // call with 500 of 500 must still clear the display.
    if (value == mDockProgress && value != maximum) return;
    mDockProgress = value;
    // Also guards the division below against a maximum of 0. With 250 of 1000 the fraction is 0.25
    // and the title begins with "25% - "; with 1000 of 1000 the bare name returns.
    bool const visible = maximum > 0 && value < maximum;
    double const fraction = visible ? double(value) / maximum : 0;
    QString const name = qelui::native::ToQt(mTitle);
    // The name is filled in last, so a percent sign with a digit in it is not taken for a place
    // marker.
    mWindow->setWindowTitle(visible ? QStringLiteral("%1% - %2").arg(int(fraction * 100)).arg(name) : name);

    // what task bars of Linux desktops listen to
    QDBusMessage signal = QDBusMessage::createSignal("/reelwright", "com.canonical.Unity.LauncherEntry", "Update");
    signal << QStringLiteral("application://reelwright.desktop")
           << QVariantMap{{"progress", fraction}, {"progress-visible", visible}};
    // Without a session bus the window title alone shows the progress.
    if (QDBusConnection::sessionBus().isConnected()) QDBusConnection::sessionBus().send(signal);
}

void Workspace::ToggleMaximization() { mWindow->ToggleMaximization(); }
bool Workspace::CanToggleMaximization() const { return mWindow->CanToggleMaximization(); }

void Workspace::ClosePanel(TabPanel* panel) {
    if (panel) mWindow->Close(*panel);
}

void Workspace::CloseAllPanels() { mWindow->CloseAll(); }

bool WorkspaceUtils::TabIsShown(Workspace* workspace, std::string const& tabType, bool& inFront) {
    TabPanel const* const panel = FindFirstTabOfType(workspace, tabType);
    // Written in either case, so the caller gets false when no panel is open. A null workspace
    // gives a null panel, and the window is then not asked.
    inFront = panel && workspace->GetPanelWindow().IsInFront(*panel);
    return panel != nullptr;
}

void WorkspaceUtils::ToggleTabState(Workspace* workspace, std::string const& tabType, bool closeWhenInFront) {
    TabType const* const type = workspace ? TabTypes::Get().Find(tabType) : nullptr;
    if (!type) return;
    bool inFront = false;
    TabIsShown(workspace, tabType, inFront);
    // A panel that is open but covered goes to Open even when the flag is true, so it is raised
    // first and closed only by a later call.
    if (inFront && closeWhenInFront)
        workspace->ClosePanel(FindFirstTabOfType(workspace, tabType));
    else
        workspace->GetPanelWindow().Open(*type);
}

void WorkspaceUtils::GoToTab(Workspace* workspace, std::string const& tabType) {
    ToggleTabState(workspace, tabType, false);
    // Looked up only now, because the call above may just have created the panel. It is null for a
    // null workspace or an unknown type, and the keyboard then stays where it is.
    if (TabPanel* const panel = FindFirstTabOfType(workspace, tabType)) workspace->GiveKeyboardTo(*panel);
}

TabPanel* WorkspaceUtils::FindFirstTabOfType(Workspace* workspace, std::string const& tabType) {
    return workspace ? workspace->GetPanelWindow().Find(tabType) : nullptr;
}

}  // namespace qelworkspace::workspace
