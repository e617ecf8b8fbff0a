#pragma once

#include "frontend/src/Panels/BasePanelController.h"
#include "frontend/src/WatchFolders/WatchTree.h"
#include "platform/core/ZKL/Station.h"

namespace RWT::Frontend {

// The watch folders with their buttons. Each button runs a menu command and is enabled like it.
class WatchFoldersPanelController : public BasePanelController, public ZKL::Listener {
public:
    explicit WatchFoldersPanelController(ulk::workspace::GenericPanel* panel);
    ~WatchFoldersPanelController() override;

    void ConnectControls() override;
    Ptr<UI_Node> CreateCustomNode(UTF16String const& kind) override;
    void DoSaveStateData(PropList& state) override;
    void DoLoadStateData(PropList& state) override;
    void UpdateButtonEnabled() override;
    void DoDisableButton(Button button) override;
    void ListenToMessage(ZKL::Message const& message) override;

private:
    void InitializeWatchUI();

    Ptr<qelui::controls::UI_PictureButton> mAddFolderButton, mAddOutputButton, mRemoveButton;
    Ptr<WatchUI> mWatchUI;
};

}  // namespace RWT::Frontend
