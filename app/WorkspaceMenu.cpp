/*
 * Builds a menu out of the saved workspaces and carries out what is picked from it. No list is
 * kept here: when the menu is about to open, Fill makes the entries anew from the workspace
 * manager, and Choose later gets the number that Fill gave to the picked entry. Low numbers are
 * fixed commands and the rest are positions in the manager's list of names, so both functions have
 * to count alike. Saving under another workspace's name and deleting ask first, and a refusal
 * leaves everything as it was.
 */
#include "app/WorkspaceMenu.h"

#include <algorithm>

#include "frontend/src/Core/Frontend.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"
#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/workspace/ulk/App.h"

namespace app {
using qelcore::ZString;
using namespace qelui;

namespace {
// kFirstWorkspace has to stay last. Workspace i gets kFirstWorkspace + i, so the first has 4 and
// the second 5, and a command placed behind it would share its number with a workspace.
enum : int { kSaveAs = 1, kDelete, kReset, kFirstWorkspace };

auto& Workspaces() { return *ulk::app::App::GetApp()->GetWorkspaceManager(); }

// Empty: the user thought better of it.
UTF16String AskForName() {
    Ptr<ui::UI_Dialog> const dialog =
        new ui::UI_ArchivedDialog(RWT::Frontend::GetFrontendResMgr(), "WorkspaceNameDialog",
                                  ZString("$$$/RWT/App/Workspace/SaveAs=Save Workspace"), nullptr);
    dialog->SetOkButton(dialog->GetTypedControlForID<controls::UI_TextButton>("UI_TextButtonOK"));
    dialog->SetCancelButton(dialog->GetTypedControlForID<controls::UI_TextButton>("UI_TextButtonCancel"));
    auto* const name = dialog->GetTypedControlForID<controls::UI_TextEdit>("UI_TextEditName");
    name->SetValue(Workspaces().GetCurrentName());
    // A cancelled dialog and a confirmed but cleared field both come out as the empty string, and
    // SaveAs stops at either.
    return dialog->RunModal() == 1 ? name->GetValue() : UTF16String();
}

// "No" is the default: what the answer does can't be undone.
bool Agrees(UTF16String const& title, UTF16String const& question) {
    dialogs::messagebox::Box box;
    box.title = title;
    box.text = question;
    box.buttons = dialogs::messagebox::kYes | dialogs::messagebox::kNo;
    box.defaultButton = dialogs::messagebox::kNo;
    box.icon = dialogs::messagebox::kCaution;
    return dialogs::messagebox::Messagebox(nullptr, box) == dialogs::messagebox::kYes;
}

void SaveAs() {
    UTF16String const name = AskForName();
    if (name.empty()) return;
    UTF16String const title = ZString("$$$/RWT/App/Workspace/SaveAs=Save Workspace");
    // Saving under the current name needs no question. With "Edit" current and "Color" also in the
    // list, "Edit" and a new "Sound" are saved at once, while "Color" asks.
    bool const isOther = name != Workspaces().GetCurrentName() && std::ranges::count(Workspaces().GetNames(), name) > 0;
    if (isOther &&
        !Agrees(title, ZString("$$$/RWT/App/Workspace/Replace=The workspace \"@0\" exists already. Do you want to "
                               "replace it?",
                               {name})))
        return;
    if (ZKL::ResultSucceeded(Workspaces().SaveAs(name))) return;
    // Looked at after the failure, to choose between the message about the name and the general
    // one.
    bool const isPlain = qelcore::utility::FileUtils::IsPlainFileName(name);
    dialogs::messagebox::ShowStop(
        nullptr, title,
        isPlain ? ZString("$$$/RWT/App/Workspace/SaveFailed=The workspace could not be saved as \"@0\".", {name})
                : ZString("$$$/RWT/App/Workspace/BadName=A workspace cannot have the name \"@0\". Choose one without "
                          "a slash.",
                          {name}));
}

void Delete() {
    UTF16String const name = Workspaces().GetCurrentName();
    UTF16String const title = ZString("$$$/RWT/App/Workspace/Delete=Delete Workspace");
    if (!Agrees(title,
                ZString("$$$/RWT/App/Workspace/DeleteQuestion=Do you want to delete the workspace \"@0\"?", {name})))
        return;
    if (ZKL::ResultSucceeded(Workspaces().Remove(name))) return;
    dialogs::messagebox::ShowStop(
        nullptr, title,
        ZString("$$$/RWT/App/Workspace/DeleteFailed=The workspace \"@0\" could not be deleted.", {name}));
}

void Fill(utility::OS_Menu& menu) {
    // Fill runs for each opening, and without this the entries of the last one would stay in front
    // of the new ones.
    menu.GetItems().clear();
    auto const names = Workspaces().GetNames();
    UTF16String const current = Workspaces().GetCurrentName();
    for (std::size_t i = 0; i < names.size(); ++i)
        menu.AppendItem(names[i], kFirstWorkspace + int(i), true, names[i] == current);
    menu.AppendSeparator();
    menu.AppendItem(ZString("$$$/RWT/App/Menu/WorkspaceSaveAs=Save As..."), kSaveAs);
    // The first workspace in the list cannot be deleted from here. front() needs a list with at
    // least one name.
    menu.AppendItem(ZString("$$$/RWT/App/Menu/WorkspaceDelete=Delete..."), kDelete, current != names.front());
    menu.AppendItem(ZString("$$$/RWT/App/Menu/WorkspaceReset=Reset"), kReset);
}

void Choose(int entry) {
    if (entry == kSaveAs) return SaveAs();
    if (entry == kDelete) return Delete();
    if (entry == kReset) return Workspaces().Reset();
    auto const names = Workspaces().GetNames();
    // An entry below kFirstWorkspace turns into a huge unsigned number, so the one comparison that
    // follows drops it as well as a position past the end.
    std::size_t const index = std::size_t(entry - kFirstWorkspace);
    if (index < names.size()) Workspaces().Open(names[index]);
}
}  // namespace

Ptr<utility::OS_Menu> BuildWorkspaceMenu() {
    auto const menu = utility::CreateOSMenu();
    menu->SetWillOpenFunction(Fill);
    menu->SetChosenFunction(Choose);
    return menu;
}

}  // namespace app
