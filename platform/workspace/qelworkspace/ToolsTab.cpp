/*
 * Shows the manager's workspace names in a popup and opens the one that is picked. The constructor
 * builds the controls, subscribes to the manager's station and fills the popup once. From then on
 * a WorkspacesChangedMessage refills it, so that a choice made here and a change made elsewhere
 * arrive by the same way.
 */
#include "platform/workspace/qelworkspace/ToolsTab.h"

#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"

namespace qelworkspace::sharedui {
namespace {
constexpr float kMargin = 8;
constexpr float kControlHeight = 24;
constexpr float kPopupWidth = 220;
constexpr int kClose = 1;
}  // namespace

ToolsTab::ToolsTab(workspace::ManagerBase& manager, workspace::Workspace* workspace,
                   workspace::WorkspaceFrameBase* frame, std::string tabType, UTF16String const& title)
    : TabPanel(workspace, frame, title, std::move(tabType)), mManager(manager), mPopup(new qelui::controls::UI_Popup) {
    Ptr<qelui::controls::UI_StaticText> const label = new qelui::controls::UI_StaticText;
    label->SetValue(qelcore::ZString("$$$/qelworkspace/Tools/Workspace=Workspace:"));
    // Includes a gap after the text: a text 70 wide gives 78, and the popup starts at 86.
    float const labelWidth = label->GetTextWidth() + kMargin;
    label->UI_SetLocalRectF({kMargin, kMargin, labelWidth, kControlHeight});
    mPopup->UI_SetLocalRectF({kMargin + labelWidth, kMargin, kPopupWidth, kControlHeight});
    mPopup->UI_SetNodeID("Workspaces");
    mPopup->NotifyWhenChanged([this](auto*) { mManager.Open(mPopup->GetValueString()); });
    ChildPushBack(label);
    ChildPushBack(mPopup);
    ZKL::StationUtils::AddListener(mManager.GetStationID(), this);
    FillPopup();
}

// The control with a margin above and below: 24 + 2 * 8 = 40.
float ToolsTab::GetStripHeight() const { return kControlHeight + 2 * kMargin; }

void ToolsTab::PopulateFlyoutMenu(OS_Menu& menu) {
    menu.AppendItem(qelcore::ZString("$$$/ulk/Panel/Close=Close Panel"), kClose);
}

bool ToolsTab::DoFlyoutMenuCommand(unsigned id) {
    // An id that is not its own is answered with false, as not handled.
    if (int(id) != kClose) return false;
    GetWorkspace()->ClosePanel(this);
    return true;
}

void ToolsTab::ListenToMessage(ZKL::Message const& message) {
    if (message.As<workspace::WorkspacesChangedMessage>()) FillPopup();
}

void ToolsTab::FillPopup() {
    // Built anew as a whole, since the message does not tell which name came, went or became
    // current.
    mPopup->DeleteAllItems();
    for (UTF16String const& name : mManager.GetNames()) mPopup->AddItem(name);
    mPopup->SetValue(mPopup->FindStringExact(mManager.GetCurrentName()));
}

}  // namespace qelworkspace::sharedui
