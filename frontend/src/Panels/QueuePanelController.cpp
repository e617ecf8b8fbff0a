/*
 * Shows the encoding queue and keeps its buttons, tooltips, automation checkbox and renderer menu
 * in step with the commands, the preferences and the encoder. Buttons run commands, and the
 * checkbox writes a preference that is then read back to set the controls. The constructor joins
 * the stations of the frontend and the encoder, and ConnectControls joins that of the tree once
 * the tree is filled. Messages are dropped until the tree has been found. Bursts of selection
 * messages are merged into one deferred update of the buttons.
 */
#include "frontend/src/Panels/QueuePanelController.h"

#include "frontend/src/Core/FrontendMessages.h"
#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Preferences/RendererChoice.h"
#include "frontend/src/Queue/DropZones.h"
#include "frontend/src/Queue/QueueMessages.h"
#include "frontend/src/Queue/QueueRow.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/ML/AcceleratedRenderer.h"

namespace RWT::Frontend {
using namespace qelui::controls;
using qelcore::ZString;
using qelui::ui::BindMessageFunction;
using ZKL::StationUtils::AddListener;

namespace {
PanelCreator<QueuePanelController> const sQueuePanelCreator(sPanelTabType_Queue,
                                                            "$$$/RWT/Frontend/QueuPanelTitle=Queue", 50200,
                                                            "PanelContent_Queue");

bool IsAutomated() { return foundation::CPreferences::GetOr(foundation::sPrefAutomateWatchFolderJobs); }
}  // namespace

QueuePanelController::QueuePanelController(ulk::workspace::GenericPanel* panel) : BasePanelController(panel) {
    AddListener(GetFrontendMain()->GetStationID(), this);
    AddListener(RWTBatch::GetEncoder()->GetStationID(), this);
}

QueuePanelController::~QueuePanelController() {
    // The stations are left first, so no message arrives while the tree is being withdrawn. The
    // next call takes back the raw pointer that ConnectControls gave out.
    LeaveAllStations();
    SetBatchTree(nullptr);
}

Ptr<UI_Node> QueuePanelController::CreateCustomNode(UTF16String const& kind) {
    if (kind == u"BatchUI") return new BatchUI(kTreeRowHeight);
    if (kind == u"RWTDropZoneController") return new RWTDropZoneController;
    return BasePanelController::CreateCustomNode(kind);
}

void QueuePanelController::ConnectControls() {
    BasePanelController::ConnectControls();
    BasePanel* const panel = GetBasePanel();
    mBatchUI = panel->GetTypedControlForID<BatchUI>("BatchTree");
    mAutomateCheckbox = panel->GetTypedControlForID<UI_Checkbox>("UI_Checkbox_Auto");
    mElapsedQueueTimeText = panel->GetTypedControlForID<UI_StaticText>("UI_StaticText_ElapsedQTimeValue");
    mRendererPopup = panel->GetTypedControlForID<UI_Popup>("UI_Popup_Renderer");

    struct ButtonLine {
        PictureButton& button;
        char const* id;
        char const* command;
    };
    for (auto const& [button, id, command] : {
             ButtonLine{mAddButton, "UI_PictureButton_Add", "File.Add"},
             ButtonLine{mAddOutputButton, "UI_PictureButton_AddOutput", "File.AddOutput"},
             ButtonLine{mDuplicateButton, "UI_PictureButton_Duplicate", "Edit.Duplicate"},
             ButtonLine{mRemoveButton, "UI_PictureButton_Remove", "Edit.RemoveQueue"},
             ButtonLine{mStopButton, "UI_PictureButton_Stop", "File.StopQueue"},
             ButtonLine{mPlayButton, "UI_PictureButton_Play", "File.StartQueue"},
         }) {
        button = panel->GetTypedControlForID<UI_PictureButton>(id);
        button->SetImageSupplyFunction(BindMessageFunction(&BasePanel::ButtonImageSupply, panel));
        button->NotifyWhenChanged([this, command](qelui::ui::Message*) { ExecuteCommandIfEnabled(command); });
        // Until somebody answers for its command.
        button->UI_SetDisabled(true);
    }
    mAutomateCheckbox->NotifyWhenChanged(BindMessageFunction(&QueuePanelController::OnAutomateCheckboxChanged, this));
    mRendererPopup->NotifyWhenChanged(BindMessageFunction(&QueuePanelController::OnRenderPopupChanged, this));

    panel->GetTypedControlForID<RWTDropZoneController>("dropZoneController")->InitUI();
    // The order matters. The tree is made known and filled, then set up, and only then is its
    // station joined, so the first selection is not heard through it. The preferences come after
    // the rows because they refresh the rows' icons, and the last call brings the buttons up to
    // date with that selection.
    SetBatchTree(mBatchUI.get());
    InitializeBatchUI();
    mBatchUI->SetUpBatch();
    AddListener(mBatchUI->GetStationID(), this);
    OnUpdateFromPreferences();
    UpdateButtonEnabled();
}

// The queue is there before its panel.
void QueuePanelController::InitializeBatchUI() {
    RWTBatch::IBatchRef const batch = RWTBatch::GetBatchInstance();
    // Groups go in by rising index, so each is inserted behind the ones already there. With three
    // groups the calls are for 0, 1 and 2.
    for (unsigned index = 0; index < batch->GetItemGroupCount(); ++index)
        mBatchUI->OnInsertGroup(index, batch->GetItemGroupAt(index)->GetGuid());
    // The first group starts out selected; an empty queue has no row 0 to select.
    if (batch->GetItemGroupCount() > 0) mBatchUI->SelectTreeRows(0, 1, true);
}

void QueuePanelController::DoSaveStateData(PropList& state) {
    if (mBatchUI) mBatchUI->DoSaveStateData(state);
}

void QueuePanelController::DoLoadStateData(PropList& state) {
    if (mBatchUI) mBatchUI->DoLoadStateData(state);
}

void QueuePanelController::ListenToMessage(ZKL::Message const& message) {
    // The stations joined in the constructor can send before ConnectControls has fetched the tree
    // and the other controls.
    if (!mBatchUI) return;
    if (message.As<UpdateFromPreferences>())
        OnUpdateFromPreferences();
    else if (message.As<UpdateFromKeyboardShortCut>())
        OnUpdateFromKeyboardShortCut();
    else if (message.As<UpdateEnabledState>() || message.As<BatchHasNoSelectedItemsMsg>() ||
             message.As<EncodingItemSelectionChangeMsg>())
        UpdateButtonEnabledSoon();
    else if (auto const* const time = message.As<UpdateElapsedEncodingTimeQueueText>())
        UpdateElapsedQueueTime(time->seconds);
    else if (message.As<RWTBatch::BatchEncoderStatusMessage>())
        SetupPlayButtonToolTipForBatchStatus();
}

// ---- buttons

void QueuePanelController::UpdateButtonEnabled() {
    // Cleared first, so an update already posted finds nothing left to do, and a message that
    // comes while the buttons are being set can post a new one.
    mButtonsAreStale = false;
    SetupPlayButtonToolTipForBatchStatus();
    SetupButtonEnabledFromCommmadEnabled(u"File.StartQueue", mPlayButton);
    SetupButtonEnabledFromCommmadEnabled(u"File.StopQueue", mStopButton);
    SetupButtonEnabledFromCommmadEnabled(u"File.Add", mAddButton);
    SetupButtonEnabledFromCommmadEnabled(u"File.AddOutputQueue", mAddOutputButton);
    SetupButtonEnabledFromCommmadEnabled(u"Edit.DuplicateQueue", mDuplicateButton);
    SetupButtonEnabledFromCommmadEnabled(u"Edit.RemoveQueue", mRemoveButton);
}

// News of thousands of outputs can come in one go. The commands are asked once, after the last.
void QueuePanelController::UpdateButtonEnabledSoon() {
    // The flag is true while an update is waiting. Of 1000 messages in a row, the first posts the
    // update and the other 999 return here. The posted call tests the flag again, since a direct
    // UpdateButtonEnabled may have done the work meanwhile.
    if (std::exchange(mButtonsAreStale, true)) return;
    mReachable.GetLink().Tell([](QueuePanelController& panel) {
        if (panel.mButtonsAreStale) panel.UpdateButtonEnabled();
    });
}

void QueuePanelController::DoDisableButton(Button button) {
    // Has to be read before the base class disables the button, which can take the focus from it.
    // A button that had the focus, such as Stop at the end of a run, hands it to the tree.
    bool const hadFocus = button->UI_HasKeyboardFocus();
    BasePanelController::DoDisableButton(button);
    if (hadFocus) mBatchUI->UI_GainKeyboardFocus();
}

void QueuePanelController::SetupPlayButtonToolTipForBatchStatus() {
    auto const status = RWTBatch::GetEncoder()->GetStatusForUser();
    // Start stays the text for any status other than running and paused. The icon has only two
    // forms, so a paused queue shows the play icon together with Continue Queue.
    char const* text = "$$$/RWT/Frontend/StartQueueToolTip=Start Queue";
    if (status == RWTBatch::kEncoder_Running) text = "$$$/RWT/Frontend/PauseQueueToolTip=Pause Queue";
    if (status == RWTBatch::kEncoder_Paused) text = "$$$/RWT/Frontend/ContinueQueueToolTip=Continue Queue";
    mPlayButton->UI_SetAccessibleName(ZString(text));
    mPlayButton->UI_SetToolTip(ZString(text) + GetShortCutStringForCommand("File.StartQueue"));
    mPlayButton->SetImageBaseName(status == RWTBatch::kEncoder_Running ? "Pause_Sm" : "PlayCol_Sm");
}

void QueuePanelController::SetupStopButtonToolTipForAutomat(bool on) {
    UTF16String text =
        ZString(on ? "$$$/RWT/Frontend/StopAutoOn=Stop Queue" : "$$$/RWT/Frontend/StopAutoOff=Stop Queue");
    // Set before the shortcut and the hint are added, so the accessible name holds the action
    // alone and the tooltip has the rest.
    mStopButton->UI_SetAccessibleName(text);
    text += GetShortCutStringForCommand("File.StopQueue");
    if (on) text += u'\n' + ZString("$$$/RWT/Frontend/StopAutoOnHint=Watch Folder items will continue to process");
    mStopButton->UI_SetToolTip(text);
}

void QueuePanelController::OnUpdateFromKeyboardShortCut() {
    SetupPlayButtonToolTipForBatchStatus();
    SetupStopButtonToolTipForAutomat(IsAutomated());
}

// ---- preferences

void QueuePanelController::OnUpdateFromPreferences() {
    SetupAutomateCheckboxFromPref();
    SetupElapsedQueueTimeFromPref();
    OnUpdateFromKeyboardShortCut();
    RefreshRendererPopup();
    // Pictures of sources are shown on request.
    for (BatchUI::Row const& row : mBatchUI->GetTopLevelRows())
        if (auto* const source = dynamic_cast<BatchUIItemFolderGroup*>(row.get())) source->OnUpdateIcon();
}

void QueuePanelController::SetupAutomateCheckboxFromPref() {
    // One reading of the preference goes to the checkbox, the encoder and the Stop tooltip, so the
    // three agree.
    bool const on = IsAutomated();
    mAutomateCheckbox->SetChecked(on);
    RWTBatch::GetEncoder()->SetAutomation(on);
    SetupStopButtonToolTipForAutomat(on);
}

void QueuePanelController::OnAutomateCheckboxChanged(UI_ControlChangedMessage*) {
    // The preference is written first, because the next call reads it back and passes it on to the
    // encoder.
    foundation::CPreferences::GetInstance()->Set(foundation::sPrefAutomateWatchFolderJobs,
                                                 mAutomateCheckbox->IsChecked());
    SetupAutomateCheckboxFromPref();
}

void QueuePanelController::SetupElapsedQueueTimeFromPref() {
    // The parent node is shown or hidden, not just the number, so whatever stands beside the
    // number in that node goes with it.
    mElapsedQueueTimeText->UI_GetParentNode()->UI_Show(
        foundation::CPreferences::GetOr(foundation::sPrefKeyDisplayElapsedQueueTime));
}

void QueuePanelController::UpdateElapsedQueueTime(double seconds) {
    mElapsedQueueTimeText->SetValue(foundation::AppUtils::SecondsToHHMMSSString(seconds));
}

void QueuePanelController::RefreshRendererPopup() {
    // This ID is both the entry to show and the value that a later choice is compared with.
    mCurrentRendererID = ML::GetCurrentAcceleratedSequenceRendererID();
    FillRendererPopup(*mRendererPopup, mCurrentRendererID);
}

void QueuePanelController::OnRenderPopupChanged(UI_ControlChangedMessage*) {
    Guid const chosen = GetChosenRenderer(*mRendererPopup);
    // Choosing the current renderer again applies nothing. A new one is noted before it is
    // applied, so choosing it twice in a row applies it once.
    if (chosen == mCurrentRendererID) return;
    mCurrentRendererID = chosen;
    ApplyRendererChoice(chosen);
}

}  // namespace RWT::Frontend
