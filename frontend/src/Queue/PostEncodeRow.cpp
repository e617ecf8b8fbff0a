/*
 * Shows one step that follows an encode as a queue row with its name, the link to its result and
 * its status. The row reads texts, progress and state from the step whenever it needs them.
 * Messages on the output's station tell it that a step has changed, and it then updates status,
 * progress and link in that order. The cell views are made when InsertViews first runs, so changes
 * can arrive before there is a link to update.
 */
#include "frontend/src/Queue/PostEncodeRow.h"

#include <algorithm>
#include <memory>

#include "frontend/src/Core/PopupLink.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/toolkit/qelui/ui/Theme.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"
#include "platform/toolkit/qelui/utility/Desktop.h"

namespace RWT::Frontend {
using namespace qelui::controls;
using namespace RWTBatch;

// A state that the switch does not list counts as ready.
BatchItemStatusType MapPostProcessorToUIStatus(IPostProcessItem const& step) {
    using namespace RWT::PostProcess;
    switch (step.GetProcessState()) {
        case kWaiting: return kStatus_Ready;
        case kStopped: return kStatus_Stopped;
        case kRunning: return kStatus_Encoding;
        case kPaused: return kStatus_Paused;
        case kDone: return kStatus_Done;
        case kFailed: return kStatus_Failed;
    }
    return kStatus_Ready;
}

BatchUIItemPostProcessor::BatchUIItemPostProcessor(BatchUI* tree, IBatchItemRef output, Ref<IPostProcessItem> step)
    : BatchUIItem(tree, output), mStep(step) {
    // The station is the output's, not the step's, so news of its other steps can arrive here too;
    // ListenToMessage compares the step to sort them out.
    ZKL::StationUtils::AddListener(output->GetStationID(), this);
    // The step may have left the waiting state before this row was made, and no message would tell
    // of that again.
    mStatus = MapPostProcessorToUIStatus(*mStep);
}

void BatchUIItemPostProcessor::ListenToMessage(ZKL::Message const& message) {
    auto const* const change = message.As<PostProcessorStatusChanged>();
    if (change && change->step == mStep) OnPostProcessorStatusChanged();
}

void BatchUIItemPostProcessor::OnPostProcessorStatusChanged() {
    // The status goes first, because ShowDestination decides by mStatus whether the link can be
    // used.
    OnStatusChange(MapPostProcessorToUIStatus(*mStep));
    ShowProgress();
    ShowDestination();
}

// The step's own words win. An empty text is shown as waiting for the encode, whatever the state.
UTF16String BatchUIItemPostProcessor::GetStatusText() const {
    UTF16String const text = mStep->GetStatusText();
    if (!text.empty()) return text;
    return qelcore::ZString(ZStatus_WaitingForEncoding);
}

void BatchUIItemPostProcessor::SetErrorStringInToolTip() {
    UTF16String const detail = mStep->GetStatusDetail();
    // A step that gives no detail shows its status text in the tooltip instead.
    SetStatusToolTip(detail.empty() ? GetStatusText() : detail);
}

// ---- cells

void BatchUIItemPostProcessor::CreateViews() {
    Ptr<UI_StaticImage> const icon = new UI_StaticImage;
    // The picture is supplied on request, so the icon's name is read from the step each time and
    // not kept in the row.
    icon->SetImageSupplyFunction(
        qelui::ui::BindMessageFunction(&BatchUIItemPostProcessor::GetPostProcessorImage, this));
    Ptr<UI_StaticText> const name = new UI_StaticText;
    name->SetTextTruncation(kCutEnd);
    name->SetValue(mStep->GetDisplayName());
    name->UI_SetToolTip(mStep->GetDisplayName());
    mStepColView = new UI_SubView;
    mStepColView->UI_SetLayoutBinding(qelui::ui::kFollowBoth);
    mStepColView->ChildPushBack(icon);
    mStepColView->ChildPushBack(name);
    // The view is captured as a plain pointer, because a Ptr to it inside its own notify function
    // would keep it alive for good. The icon and the name can be held, as they do not own the
    // view.
    mStepColView->UI_InstallSizeChangedNotifyFunction([view = mStepColView.get(), icon, name] {
        RectF const cell = view->UI_GetLocalRectF();
        icon->UI_SetLocalRectF({25, 3, 17, 16});
        // The name starts 5 behind the icon, which ends at 42, and leaves 5 free on the right: a
        // cell 200 wide gives it 148. The lower bound of 0 covers cells narrower than 52.
        name->UI_SetLocalRectF({47, 0, std::max(cell.width - 52, 0.f), cell.height});
    });

    mDestinationLink = new UI_HotTextButton;
    mDestinationLink->SetTextTruncation(kCutPath);
    mDestinationLink->ReplaceColor(qelui::ui::kDisabledLinkColor, UIUtils::GetBatchDisabledColorID());
    mDestinationLink->NotifyWhenChanged(
        qelui::ui::BindMessageFunction(&BatchUIItemPostProcessor::OnDestinationLinkStatusChange, this));
    mOutputColView = new UI_SubView;
    mOutputColView->UI_SetLayoutBinding(qelui::ui::kFollowBoth);
    mOutputColView->ChildPushBack(mDestinationLink);
    // The link is fitted to the cell's width, so it must be laid out anew when that changes.
    mOutputColView->UI_InstallSizeChangedNotifyFunction([this] { ShowDestination(); });
    CreateStatusColView();
}

void BatchUIItemPostProcessor::GetPostProcessorImage(UI_PictureSupplyMessage* message) {
    message->SetImage(UIUtils::GetThemeImageFromName(mStep->GetIconName()));
}

void BatchUIItemPostProcessor::InsertViews() {
    // The views are built once and put into their cells on every call. mStepColView stands for all
    // of them, since CreateViews makes them together.
    if (!mStepColView) CreateViews();
    PutIntoCell(mBatchUI->GetFormatColIndex(), mStepColView);
    PutIntoCell(mBatchUI->GetOutputColIndex(), mOutputColView);
    PutIntoCell(mBatchUI->GetStatusColIndex(), mStatusColView);
    ShowProgress();
    // Catches up with changes that came while there was no link.
    ShowDestination();
}

// Only a result that is there can be opened.
void BatchUIItemPostProcessor::ShowDestination() {
    // Status messages also reach a row that has not been on the screen yet.
    if (!mDestinationLink) return;
    RectF const cell = mOutputColView->UI_GetLocalRectF();
    mDestinationLink->SetText(mStep->GetDestination());
    // The link cuts a long path, so the tooltip carries the whole text.
    mDestinationLink->UI_SetToolTip(mStep->GetDestination());
    mDestinationLink->UI_SetDisabled(mStatus != kStatus_Done);
    // Leaves 5 free on each side; a cell 8 wide would give -2 and gets 0.
    FitLink(*mDestinationLink, 5, std::max(cell.width - 10, 0.f), cell.height);
}

// A folder is opened as such, another path beginning with a slash is shown in its folder, and
// anything else goes to the browser as an address.
void BatchUIItemPostProcessor::OnDestinationLinkStatusChange(UI_ControlChangedMessage*) {
    UTF16String const destination = mStep->GetDestination();
    // Shared with the work, which may still write its answer after the wait has ended early and
    // this method has returned. For the same reason the work has its own copy of the destination.
    auto const isFolder = std::make_shared<bool>();
    // The look at the disk is left to the work because a drive can be slow to answer. If the wait
    // is broken off, nothing is opened.
    if (!qelui::utility::WaitForWork([destination, isFolder] { *isFolder = Dir(destination).Exists(); })) return;
    // It may lie on a stick that was taken away. A browser would ask the network for its path.
    if (*isFolder)
        qelui::utility::FileUtils::RevealFolder(destination);
    else if (destination.starts_with(u'/'))
        qelui::utility::FileUtils::RevealAndSelectFile(destination);
    else
        qelcore::utility::OpenURLInDefaultBrowser(destination);
}

}  // namespace RWT::Frontend
