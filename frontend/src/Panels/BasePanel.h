#pragma once

#include <boost/signals2/signal.hpp>

#include "frontend/src/Core/Frontend.h"
#include "platform/workspace/ulk/GenericPanel.h"

namespace RWT::Frontend {

class BasePanelController;

// Every panel of the program. What it shows and does is its controller's.
class BasePanel : public ulk::workspace::GenericPanel {
public:
    using Signal = boost::signals2::signal<void()>;
    using GenericPanel::GenericPanel;

    Signal& GetSizeChangedSignal() { return mSizeChanged; }
    Signal& GetFocusChangedSignal() { return mFocusChanged; }
    Signal& GetFrameIsClosingSignal() { return mFrameIsClosing; }

    void ButtonImageSupply(qelui::controls::UI_PictureSupplyMessage* message);
    void ExecuteCommandIfEnabled(char const* commandName);
    // " (Ctrl+I)" for tool tips, or nothing.
    UTF16String GetShortCutStringForCommand(char const* commandName) const;
    BasePanelController* GetBaseController() const;

    void UI_SizeChanged(RectF const& area) override;
    void UI_FocusChanged(qelui::ui::FocusChangeReason reason) override;
    void NotifyFrameIsClosing() override;
    // Maximising and closing run the menu's commands, and show their shortcuts.
    void PopulateFlyoutMenu(OS_Menu& menu) override;
    bool DoFlyoutMenuCommand(unsigned id) override;
    void DoSaveStateData(PropList* state) override;
    void DoLoadStateData(PropList* state) override;

private:
    Signal mSizeChanged, mFocusChanged, mFrameIsClosing;
};

// Makes the panels of one type. A static object of it adds the type to the workspace:
//   PanelCreator<QueuePanelController> const sQueuePanelRegister(sPanelTabType_Queue, "$$$/…=Queue", 50200, "Panel…");
template <class Controller> class PanelCreator : public ulk::workspace::GenericPanelCreator<Controller, BasePanel> {
public:
    PanelCreator(std::string const& tabType, char const* titleKey, int windowMenuID, std::string const& layout)
        : ulk::workspace::GenericPanelCreator<Controller, BasePanel>(tabType, titleKey, windowMenuID, layout,
                                                                     &GetFrontendResMgr) {}
};

}  // namespace RWT::Frontend
