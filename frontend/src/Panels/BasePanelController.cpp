/*
 * Connects a controller to its panel's signals and holds what the controllers share.
 * ConnectControls subscribes to the three signals and passes them to virtual handlers, which do
 * nothing until overridden; commands and shortcut texts go through the panel.
 */
#include "frontend/src/Panels/BasePanelController.h"

#include "frontend/src/Panels/ColorView.h"
#include "platform/toolkit/qelui/ui/Theme.h"
#include "platform/workspace/ulk/Commands.h"

namespace RWT::Frontend {

BasePanel* BasePanelController::GetBasePanel() const { return dynamic_cast<BasePanel*>(GetTabPanel()); }

void BasePanelController::ExecuteCommandIfEnabled(char const* commandName) {
    // The panel must be a BasePanel, as GetBasePanel gives null for another kind.
    GetBasePanel()->ExecuteCommandIfEnabled(commandName);
}

UTF16String BasePanelController::GetShortCutStringForCommand(char const* commandName) const {
    return GetBasePanel()->GetShortCutStringForCommand(commandName);
}

void BasePanelController::SetupButtonEnabledFromCommmadEnabled(UTF16String const& commandName, Button button) {
    int const id = ulk::uisupport::CommandRegistry::Get().CommandIDForName(commandName, true);
    bool enabled = false, checked = false;
    UTF16String menuText;
    if (!ulk::uisupport::CommandHandler::CallEnablementChain(id, enabled, checked, menuText)) return;
    // Goes through the virtual pair, so a controller can show the state in its own way.
    enabled ? DoEnableButton(button) : DoDisableButton(button);
}

void BasePanelController::ConnectControls() {
    GenericPanelController::ConnectControls();
    BasePanel* const panel = GetBasePanel();
    // The connections are scoped: they end with the controller, so the captured `this` is not
    // called afterwards, and connecting anew drops the old ones.
    mSizeChanged = panel->GetSizeChangedSignal().connect([this] { OnPanelSizeChanged(); });
    mFocusChanged = panel->GetFocusChangedSignal().connect([this] { OnPanelFocusChanged(); });
    mFrameIsClosing = panel->GetFrameIsClosingSignal().connect([this] { OnFrameIsClosingChanged(); });
}

Ptr<UI_Node> BasePanelController::CreateCustomNode(UTF16String const& kind) {
    if (kind == u"UI_ColorView") {
        Ptr<qelui::ui::UI_ColorView> const view = new qelui::ui::UI_ColorView;
        view->UI_SetColorID(qelui::ui::kWindowColor);
        return view;
    }
    if (kind == u"UI_StaticTextBold") return new qelui::controls::UI_StaticTextBold;
    return {};
}

}  // namespace RWT::Frontend
