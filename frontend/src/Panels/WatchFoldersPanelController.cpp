/*
 * Joins the tree of watch folders with three buttons and the menu commands behind them.
 * ConnectControls finds the controls, ties each button to the name of its command and fills the
 * tree; until then the pointer to the tree is null. Later messages about the selection or the
 * enabled state lead to UpdateButtonEnabled, which sets each button by its command.
 */
#include "frontend/src/Panels/WatchFoldersPanelController.h"

#include "frontend/src/Core/FrontendMessages.h"
#include "frontend/src/Core/PanelTypes.h"

namespace RWT::Frontend {
using namespace qelui::controls;

namespace {
PanelCreator<WatchFoldersPanelController> const sWatchFoldersPanelCreator(
    sPanelTabType_WatchFolders, "$$$/RWT/Frontend/WatchFoldersPanelTitle=Watch Folders", 50202,
    "PanelContent_WatchFolders");
}  // namespace

WatchFoldersPanelController::WatchFoldersPanelController(ulk::workspace::GenericPanel* panel)
    : BasePanelController(panel) {
    ZKL::StationUtils::AddListener(GetFrontendMain()->GetStationID(), this);
}

WatchFoldersPanelController::~WatchFoldersPanelController() {
    // The stations are left first, so that none of their messages comes in while the tree is being
    // let go.
    LeaveAllStations();
    SetWatchTree(nullptr);
}

Ptr<UI_Node> WatchFoldersPanelController::CreateCustomNode(UTF16String const& kind) {
    if (kind == u"WatchUI") return new WatchUI(kTreeRowHeight);
    return BasePanelController::CreateCustomNode(kind);
}

void WatchFoldersPanelController::ConnectControls() {
    BasePanelController::ConnectControls();
    BasePanel* const panel = GetBasePanel();
    mWatchUI = panel->GetTypedControlForID<WatchUI>("WatchTree");

    struct ButtonLine {
        Ptr<UI_PictureButton>& button;
        char const* id;
        char const* command;
    };
    // The first field is a reference, so the assignment in the loop fills the member itself,
    // although the line is const. The command is a string literal, so the pointer captured by the
    // handler stays valid.
    for (auto const& [button, id, command] : {
             ButtonLine{mAddFolderButton, "UI_PictureButton_AddFolder", "File.AddWatchFolder"},
             ButtonLine{mAddOutputButton, "UI_PictureButton_AddOutputFolder", "File.AddOutputWatchFolder"},
             ButtonLine{mRemoveButton, "UI_PictureButton_RemoveFolder", "Edit.RemoveWatchFolder"},
         }) {
        button = panel->GetTypedControlForID<UI_PictureButton>(id);
        button->SetImageSupplyFunction(qelui::ui::BindMessageFunction(&BasePanel::ButtonImageSupply, panel));
        button->NotifyWhenChanged([this, command](qelui::ui::Message*) { ExecuteCommandIfEnabled(command); });
    }
    SetWatchTree(mWatchUI.get());
    InitializeWatchUI();
    // Listening starts only after the tree is filled, so the rows put in above do not call back
    // here. The update below then sets the buttons once for all of them.
    mWatchUI->AddListener(this);
    UpdateButtonEnabled();
}

// The folders are watched before their panel is there.
void WatchFoldersPanelController::InitializeWatchUI() {
    for (unsigned index = 0; index < mWatchUI->CountWatchFolders(); ++index) mWatchUI->OnInsertWatchFolderToUI(index);
}

void WatchFoldersPanelController::DoSaveStateData(PropList& state) {
    // Without a tree, as before ConnectControls, nothing is saved.
    if (mWatchUI) mWatchUI->DoSaveStateData(state);
}

void WatchFoldersPanelController::DoLoadStateData(PropList& state) {
    if (mWatchUI) mWatchUI->DoLoadStateData(state);
}

void WatchFoldersPanelController::ListenToMessage(ZKL::Message const& message) {
    // The constructor already joins the station, so a message can come before the controls are
    // there.
    if (mWatchUI && (message.As<OnWatchFolderSelectionChange>() || message.As<UpdateEnabledState>()))
        UpdateButtonEnabled();
}

void WatchFoldersPanelController::UpdateButtonEnabled() {
    SetupButtonEnabledFromCommmadEnabled(u"File.AddWatchFolder", mAddFolderButton);
    SetupButtonEnabledFromCommmadEnabled(u"File.AddOutputWatchFolder", mAddOutputButton);
    SetupButtonEnabledFromCommmadEnabled(u"Edit.RemoveWatchFolder", mRemoveButton);
}

void WatchFoldersPanelController::DoDisableButton(Button button) {
    // Asked before the button is disabled, since that may take the focus from it. The tree then
    // gets the focus, and the keyboard stays in this panel.
    bool const hadFocus = button->UI_HasKeyboardFocus();
    BasePanelController::DoDisableButton(button);
    if (hadFocus) mWatchUI->UI_GainKeyboardFocus();
}

}  // namespace RWT::Frontend
