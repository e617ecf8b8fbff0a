#pragma once

#include <boost/signals2/connection.hpp>

#include "frontend/src/Panels/BasePanel.h"
#include "platform/toolkit/qelui/controls/Buttons.h"

namespace RWT::Frontend {

// Base of all panel controllers. Override what the panel has.
class BasePanelController : public ulk::workspace::GenericPanelController {
public:
    using Button = Ptr<qelui::controls::UI_Button>;
    explicit BasePanelController(ulk::workspace::GenericPanel* panel) : GenericPanelController(panel) {}

    BasePanel* GetBasePanel() const;
    void ExecuteCommandIfEnabled(char const* commandName);
    UTF16String GetShortCutStringForCommand(char const* commandName) const;
    // The button follows the command, as a menu entry would. Nobody answers for it: it stays as it is.
    void SetupButtonEnabledFromCommmadEnabled(UTF16String const& commandName, Button button);

    // Call this one first, then wire the panel's own controls.
    void ConnectControls() override;
    // "UI_ColorView" and "UI_StaticTextBold", for every layout.
    Ptr<UI_Node> CreateCustomNode(UTF16String const& kind) override;

    virtual void DoSaveStateData(PropList&) {}
    virtual void DoLoadStateData(PropList&) {}
    virtual void OnPanelSizeChanged() {}
    virtual void OnPanelFocusChanged() {}
    virtual void OnFrameIsClosingChanged() {}
    virtual void UpdateButtonEnabled() {}
    virtual void DoEnableButton(Button button) { button->UI_SetDisabled(false); }
    virtual void DoDisableButton(Button button) { button->UI_SetDisabled(true); }

private:
    boost::signals2::scoped_connection mSizeChanged, mFocusChanged, mFrameIsClosing;
};

}  // namespace RWT::Frontend
