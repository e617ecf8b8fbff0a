/*
 * Connects the preset tree, its search field and its buttons to the menu commands and to messages
 * from the rest of the frontend. Buttons run commands by name, and the state of commands decides
 * which buttons are enabled. The panel joins the frontend's station in its constructor, before the
 * controls exist, so messages and state calls do nothing until ConnectControls has found the tree.
 * Selection changes arrive as messages and refresh the buttons, while text in the search field
 * limits the tree.
 */
#include "frontend/src/Panels/PresetsPanelController.h"

#include "frontend/src/Core/FrontendMessages.h"
#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Core/UIUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Text.h"
#include "platform/core/qelcore/Threads.h"

namespace RWT::Frontend {
using namespace qelui::controls;
using qelui::ui::BindMessageFunction;

namespace {
PanelCreator<PresetsPanelController> const sPresetsPanelCreator(sPanelTabType_Presets,
                                                                "$$$/RWT/Frontend/PresetsPanelTitle=Preset Browser",
                                                                50203, "PanelContent_Presets");
constexpr char const* kApplyToolTip =
    "$$$/RWT/Frontend/PresetButtonApplyTo_Mac=Apply Presets or Groups to the Queue. Alt+click to apply to Watch "
    "Folders.";
}  // namespace

PresetsPanelController::PresetsPanelController(ulk::workspace::GenericPanel* panel) : BasePanelController(panel) {
    ZKL::StationUtils::AddListener(GetFrontendMain()->GetStationID(), this);
}

PresetsPanelController::~PresetsPanelController() {
    // Leaving the stations first keeps messages from reaching a panel that is half gone, also
    // those that the end of the edit may send.
    LeaveAllStations();
    // The name that somebody types while he closes the panel, or the program.
    if (mPresetsUI) qelcore::debug::RunGuarded("The end of an edit", [this] { mPresetsUI->DoStopRenameItem(); });
}

// These kinds are made here and not in the base class; ConnectControls later fetches the nodes by
// ID and needs them to have these types.
Ptr<UI_Node> PresetsPanelController::CreateCustomNode(UTF16String const& kind) {
    if (kind == u"PresetsUI") return new PresetsUI(kTreeRowHeight);
    if (kind == u"UI_TextEditSearch") return new UI_TextEditSearch;
    return BasePanelController::CreateCustomNode(kind);
}

void PresetsPanelController::ConnectControls() {
    BasePanelController::ConnectControls();
    BasePanel* const panel = GetBasePanel();
    mSearchField = panel->GetTypedControlForID<UI_TextEditSearch>("SearchField");
    mPresetsUI = panel->GetTypedControlForID<PresetsUI>("PresetTree");
    mCreatePopup = panel->GetTypedControlForID<UI_PicturePopup>("UI_PicturePopup_Create");
    mApplyButton = panel->GetTypedControlForID<UI_TextButton>("UI_TextButton_Apply");

    struct ButtonLine {
        // A reference to the panel's member, so the loop below fills the member itself.
        PictureButton& button;
        char const* id;
        char const* command;
    };
    for (auto const& [button, id, command] : {
             ButtonLine{mDeleteButton, "UI_PictureButton_Delete", "Edit.Remove"},
             ButtonLine{mNewGroupButton, "UI_PictureButton_NewGroup", "Preset.CreateGroup"},
             ButtonLine{mSettingsButton, "UI_PictureButton_Settings", "Preset.EditPreset"},
             ButtonLine{mImportButton, "UI_PictureButton_Import", "Preset.Import"},
             ButtonLine{mExportButton, "UI_PictureButton_Export", "Preset.Export"},
         }) {
        button = panel->GetTypedControlForID<UI_PictureButton>(id);
        button->SetImageSupplyFunction(BindMessageFunction(&BasePanel::ButtonImageSupply, panel));
        // The callback keeps a pointer to the command name. It points to a literal and so stays
        // valid after the loop and its list are gone.
        button->NotifyWhenChanged([this, command](qelui::ui::Message*) { ExecuteCommandIfEnabled(command); });
    }
    mApplyButton->NotifyWhenChanged([this](qelui::ui::Message*) { ExecuteCommandIfEnabled("Preset.Apply"); });
    mApplyButton->UI_SetToolTip(qelcore::ZString(kApplyToolTip));
    mCreatePopup->SetImageSupplyFunction([](qelui::ui::Message* message) {
        UIUtils::ButtonImageSupply(qelcore::utility::NonOptionalDynamicCast<UI_PictureSupplyMessage>(message),
                                   "AddTri_Md");
    });
    mCreatePopup->NotifyWhenChanged(BindMessageFunction(&PresetsPanelController::OnCreatePopupChanged, this));
    // Until somebody answers for their commands.
    for (UI_Button* const button : std::initializer_list<UI_Button*>{
             mCreatePopup.get(), mDeleteButton.get(), mNewGroupButton.get(), mSettingsButton.get(), mImportButton.get(),
             mExportButton.get(), mApplyButton.get()})
        button->UI_SetDisabled(true);

    mSearchField->NotifyWhenChangedInteractively(
        BindMessageFunction(&PresetsPanelController::OnSearchTextFieldChanged, this));
    mSearchField->NotifyWhenChanged([this](qelui::ui::Message*) { Search(mSearchField->GetValue()); });
    // Comes last because it goes through all the buttons, which must have been fetched and
    // disabled by then.
    UpdateButtonEnabled();
}

void PresetsPanelController::DoSaveStateData(PropList& state) {
    if (mPresetsUI) mPresetsUI->DoSaveStateData(state);
}

void PresetsPanelController::DoLoadStateData(PropList& state) {
    if (mPresetsUI) mPresetsUI->DoLoadStateData(state);
}

void PresetsPanelController::ListenToMessage(ZKL::Message const& message) {
    if (!mPresetsUI) return;
    // A selection in the tree can change what each button may do, while one in the queue or the
    // watch folders matters only to Apply.
    if (message.As<PresetsUISelectionChange>())
        UpdateButtonEnabled();
    else if (message.As<PresetsUIResetSearch>())
        mSearchField->SetValue({});
    else if (message.As<BatchUISelectionChange>() || message.As<WatchFolderUISelectionChange>())
        UpdateApplyButtonEnabled();
}

// ---- search

void PresetsPanelController::Search(UTF16String const& text) {
    // The tree gets the text in lower case, so Web and WEB both arrive as web.
    mPresetsUI->DoLimitBySearchText(qelcore::utility::LowerCase(text));
}

// With Escape the field has its former text again.
void PresetsPanelController::OnSearchTextFieldChanged(UI_InteractiveControlChangedMessage* message) {
    // Other interactive notices leave the tree alone. On cancel the search must run again, or the
    // tree would stay limited by the text just given up.
    int const change = message->GetChangeMessage();
    if (change == UI_InteractiveControlChangedMessage::kChange ||
        change == UI_InteractiveControlChangedMessage::kCancel)
        Search(mSearchField->GetValue());
}

// ---- buttons

// The command may open a dialog; the menu is closed by then, and the same entry can be chosen again.
void PresetsPanelController::OnCreatePopupChanged(UI_ControlChangedMessage*) {
    // Read before the value is reset, since the reset drops the choice. A value of 1 means the
    // ingest preset, and any other value the ordinary one.
    char const* const command = mCreatePopup->GetValue() == 1 ? "Preset.CreateIngestPreset" : "Preset.CreatePreset";
    mCreatePopup->SetValue(-1);
    // The call captures the command name and not the panel, so it does not depend on the panel
    // still being there.
    qelcore::threads::AsyncCallFromMainThread([command] { UIUtils::ExecuteCommandIfEnabled(command); });
}

void PresetsPanelController::UpdateButtonEnabled() {
    SetupButtonEnabledFromCommmadEnabled(u"Preset.CreatePreset", mCreatePopup);
    SetupButtonEnabledFromCommmadEnabled(u"Preset.CreateGroup", mNewGroupButton);
    SetupButtonEnabledFromCommmadEnabled(u"Preset.EditPreset", mSettingsButton);
    SetupButtonEnabledFromCommmadEnabled(u"Edit.RemovePresets", mDeleteButton);
    SetupButtonEnabledFromCommmadEnabled(u"Preset.Import", mImportButton);
    SetupButtonEnabledFromCommmadEnabled(u"Preset.Export", mExportButton);
    UpdateApplyButtonEnabled();
}

void PresetsPanelController::UpdateApplyButtonEnabled() {
    SetupButtonEnabledFromCommmadEnabled(u"Preset.Apply", mApplyButton);
}

void PresetsPanelController::DoDisableButton(Button button) {
    // Asked before the base class disables the button, because afterwards the button may have lost
    // the focus. The tree then takes it over, so the keyboard still works in this panel.
    bool const hadFocus = button->UI_HasKeyboardFocus();
    BasePanelController::DoDisableButton(button);
    if (hadFocus) mPresetsUI->UI_GainKeyboardFocus();
}

}  // namespace RWT::Frontend
