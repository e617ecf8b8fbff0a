#pragma once

#include "frontend/src/Panels/BasePanelController.h"
#include "frontend/src/Panels/TextEditSearch.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/core/ZKL/Station.h"
#include "platform/toolkit/qelui/controls/Buttons.h"

namespace RWT::Frontend {

// The preset browser with its search field and buttons. Each button runs a menu command and is enabled like it.
class PresetsPanelController : public BasePanelController, public ZKL::Listener {
public:
    explicit PresetsPanelController(ulk::workspace::GenericPanel* panel);
    ~PresetsPanelController() override;

    void ConnectControls() override;
    Ptr<UI_Node> CreateCustomNode(UTF16String const& kind) override;
    void DoSaveStateData(PropList& state) override;
    void DoLoadStateData(PropList& state) override;
    void UpdateButtonEnabled() override;
    void DoDisableButton(Button button) override;
    void ListenToMessage(ZKL::Message const& message) override;

private:
    using PictureButton = Ptr<qelui::controls::UI_PictureButton>;

    // Depends on the queue and the watch folders too.
    void UpdateApplyButtonEnabled();
    void Search(UTF16String const& text);
    void OnSearchTextFieldChanged(qelui::controls::UI_InteractiveControlChangedMessage* message);
    void OnCreatePopupChanged(qelui::controls::UI_ControlChangedMessage* message);

    Ptr<qelui::controls::UI_TextEditSearch> mSearchField;
    Ptr<qelui::controls::UI_PicturePopup> mCreatePopup;
    PictureButton mDeleteButton, mNewGroupButton, mSettingsButton, mImportButton, mExportButton;
    Ptr<qelui::controls::UI_TextButton> mApplyButton;
    Ptr<PresetsUI> mPresetsUI;
};

}  // namespace RWT::Frontend
