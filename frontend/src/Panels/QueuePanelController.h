/*
 * Listens to messages and control changes and sets the queue panel's controls to match. The
 * controls are null until ConnectControls has run. Between calls the class also keeps the renderer
 * last shown or chosen and whether an update of the buttons is pending.
 */
#pragma once

#include <memory>

#include "frontend/src/Panels/BasePanelController.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/ZKL/Station.h"
#include "platform/core/qelcore/Reachable.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"

namespace RWT::Frontend {

// The queue with its buttons. Each button runs a menu command and is enabled like it.
class QueuePanelController : public BasePanelController, public ZKL::Listener {
public:
    explicit QueuePanelController(ulk::workspace::GenericPanel* panel);
    ~QueuePanelController() override;

    void ConnectControls() override;
    Ptr<UI_Node> CreateCustomNode(UTF16String const& kind) override;
    void DoSaveStateData(PropList& state) override;
    void DoLoadStateData(PropList& state) override;
    void OnPanelFocusChanged() override { UpdateButtonEnabled(); }
    void UpdateButtonEnabled() override;
    void DoDisableButton(Button button) override;
    void ListenToMessage(ZKL::Message const& message) override;

private:
    using PictureButton = Ptr<qelui::controls::UI_PictureButton>;

    void InitializeBatchUI();
    // Posts a single update for a run of messages, where UpdateButtonEnabled itself asks the
    // commands at once.
    void UpdateButtonEnabledSoon();

    void OnUpdateFromPreferences();
    void OnUpdateFromKeyboardShortCut();
    void SetupAutomateCheckboxFromPref();
    void OnAutomateCheckboxChanged(qelui::controls::UI_ControlChangedMessage* message);
    void SetupStopButtonToolTipForAutomat(bool on);
    void SetupPlayButtonToolTipForBatchStatus();
    void SetupElapsedQueueTimeFromPref();
    void UpdateElapsedQueueTime(double seconds);
    void RefreshRendererPopup();
    void OnRenderPopupChanged(qelui::controls::UI_ControlChangedMessage* message);

    // A choice in the renderer menu that equals this is not applied again.
    Guid mCurrentRendererID;
    PictureButton mAddButton, mAddOutputButton, mDuplicateButton, mRemoveButton, mStopButton, mPlayButton;
    Ptr<qelui::controls::UI_Popup> mRendererPopup;
    Ptr<qelui::controls::UI_Checkbox> mAutomateCheckbox;
    Ptr<qelui::controls::UI_StaticText> mElapsedQueueTimeText;
    Ptr<BatchUI> mBatchUI;
    // Set by UpdateButtonEnabledSoon when it posts a call, and cleared by UpdateButtonEnabled
    // whichever way that is reached.
    bool mButtonsAreStale = false;
    // As the last member it is destroyed first, while the members that a posted call would use
    // still exist.
    qelcore::threads::Reachable<QueuePanelController> mReachable{*this};
};

}  // namespace RWT::Frontend
