/*
 * Links a panel to its controller and to the program's commands. Size, focus and closing events go
 * to the base class first and then out as signals, which controllers listen to. The state calls go
 * straight to the controller. The flyout menu's own entries for maximising and closing are
 * replaced by commands, both when the menu is filled and when an entry is chosen.
 */
#include "frontend/src/Panels/BasePanel.h"

#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Panels/BasePanelController.h"
#include "platform/workspace/ulk/App.h"
#include "platform/workspace/ulk/Commands.h"
#include "platform/workspace/ulk/KeyCommandManager.h"

namespace RWT::Frontend {
namespace {
struct WindowCommand {
    int panelCommand;
    char const* name;
};
// Read in both directions: PopulateFlyoutMenu searches by panel command, DoFlyoutMenuCommand by
// the id of the name.
constexpr WindowCommand kWindowCommands[] = {
    {BasePanel::kMaximize, "Window.ToggleMaximization"},
    {BasePanel::kClose, "Window.ClosePanel"},
};
}  // namespace

void BasePanel::ButtonImageSupply(qelui::controls::UI_PictureSupplyMessage* message) {
    UIUtils::ButtonImageSupply(message);
}

void BasePanel::ExecuteCommandIfEnabled(char const* commandName) { UIUtils::ExecuteCommandIfEnabled(commandName); }

UTF16String BasePanel::GetShortCutStringForCommand(char const* commandName) const {
    UTF16String keys;
    if (!ulk::uisupport::KeyCommandManager::Get().GetShortcutString(UIUtils::GetCommandID(commandName), keys))
        return {};
    return u" (" + keys + u")";
}

// Null when there is no controller or one of another class; callers must test.
BasePanelController* BasePanel::GetBaseController() const {
    return dynamic_cast<BasePanelController*>(GetController().get());
}

void BasePanel::UI_SizeChanged(RectF const& area) {
    GenericPanel::UI_SizeChanged(area);
    mSizeChanged();
}

void BasePanel::UI_FocusChanged(qelui::ui::FocusChangeReason reason) {
    GenericPanel::UI_FocusChanged(reason);
    mFocusChanged();
}

void BasePanel::NotifyFrameIsClosing() {
    GenericPanel::NotifyFrameIsClosing();
    mFrameIsClosing();
}

void BasePanel::PopulateFlyoutMenu(OS_Menu& menu) {
    GenericPanel::PopulateFlyoutMenu(menu);
    for (auto& item : menu.GetItems())
        for (WindowCommand const& command : kWindowCommands)
            if (item.commandId == command.panelCommand) {
                // The shortcut is looked up by the new id, so the id is replaced first.
                item.commandId = UIUtils::GetCommandID(command.name);
                ulk::app::App::GetApp()->SetMenuKeyEquivalent(menu, item.commandId);
                break;
            }
}

bool BasePanel::DoFlyoutMenuCommand(unsigned id) {
    // Entries changed by PopulateFlyoutMenu come back with their command's id and go down the
    // command chain; other ids are left to the base class.
    for (WindowCommand const& command : kWindowCommands)
        if (int(id) == UIUtils::GetCommandID(command.name))
            return ulk::uisupport::CommandHandler::CallCommandChain(int(id));
    return GenericPanel::DoFlyoutMenuCommand(id);
}

void BasePanel::DoSaveStateData(PropList* state) {
    auto* const controller = GetBaseController();
    if (state && controller) controller->DoSaveStateData(*state);
}

void BasePanel::DoLoadStateData(PropList* state) {
    auto* const controller = GetBaseController();
    if (state && controller) controller->DoLoadStateData(*state);
}

}  // namespace RWT::Frontend
