/*
 * Turns messages from the frontend's and the encoder's stations into the views of the outputs that
 * encode now. ListenToMessage hands each known message to a handler, and those that bring an item
 * or a group end in InstallNewGroup, which rebuilds the views when the group differs from
 * mCurrentGroup. RecalcEncodeUIItemPosition then places the views and sizes the scroll area.
 * Whether the views are open is kept in the preferences, and SetPreviewOutputState carries that
 * state to the button, the content view and the band behind it. The control pointers that all of
 * this works on are filled in ConnectControls.
 */
#include "frontend/src/Panels/EncodingPanelController.h"

#include <algorithm>

#include "frontend/src/Core/FrontendMessages.h"
#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Panels/EncodeUIItem.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace RWT::Frontend {
using namespace qelui::controls;
using namespace RWTBatch;

namespace {
PanelCreator<EncodingPanelController> const sEncodingPanelRegister(sPanelTabType_Encoding,
                                                                   "$$$/RWT/Frontend/EncodingPanelTitle=Encoding",
                                                                   50201, "PanelContent_Encoding");

// Rows stand kRowHeight apart, which leaves 8 between one tile's bottom and the next one's top.
// Columns stand kMiniWidth apart, without a gap.
constexpr float kMiniWidth = 205, kItemHeight = 137, kRowHeight = 145;
constexpr float kLeastItemWidth = 400;  // its texts stand beside the picture
constexpr float kHeaderHeight = 15;     // what is left of the outputs when they are hidden

bool IsPreviewOpen() { return foundation::CPreferences::GetOr(foundation::sPrefOpenEncodingPreview); }
}  // namespace

EncodingPanelController::EncodingPanelController(ulk::workspace::GenericPanel* panel) : BasePanelController(panel) {
    ZKL::StationUtils::AddListener(GetFrontendMain()->GetStationID(), this);
    ZKL::StationUtils::AddListener(GetEncoder()->GetStationID(), this);
}

Ptr<UI_Node> EncodingPanelController::CreateCustomNode(UTF16String const& kind) {
    if (kind == u"EncodeUI") return new EncodeUI;
    if (kind == u"PreviewScrollView") return new UI_ScrollView;
    return BasePanelController::CreateCustomNode(kind);
}

void EncodingPanelController::ConnectControls() {
    BasePanelController::ConnectControls();
    BasePanel* const panel = GetBasePanel();
    mEncodeUI = panel->GetTypedControlForID<EncodeUI>("UI_EncodeView");
    mBatchProgressBar = panel->GetTypedControlForID<UI_ProgressBar>("UI_ProgressBar_Batch");
    mGroupNameText = panel->GetTypedControlForID<UI_StaticText>("UI_StaticText_GroupName");
    mGroupCountText = panel->GetTypedControlForID<UI_StaticText>("UI_StaticText_GroupCount");
    mElapsedTimeText = panel->GetTypedControlForID<UI_StaticText>("UI_StaticText_ElapsedTime");
    mRemainingTimeText = panel->GetTypedControlForID<UI_StaticText>("UI_StaticText_EstRemaining");
    mPreviewButton = panel->GetTypedControlForID<UI_DisclosureTriangleButton>("UI_PreviewButton");
    mOutputPreviewText = panel->GetTypedControlForID<UI_StaticText>("UI_StaticText_OutputPreview");
    mScrollView = panel->GetTypedControlForID<UI_ScrollView>("UI_ScrollView_Container");
    mOutputBackground = panel->GetTypedControlForID<qelui::ui::UI_ColorView>("UI_OutputBackground");
    // The output views become children of this node, so hiding it hides them all at once while the
    // scroll view itself stays.
    mContentView = mScrollView->GetContentView();

    mOutputBackground->UI_SetColorID(qelui::ui::kPreviewBandColor);
    // The value 1 means open, the same mapping that SetPreviewOutputState writes back to the
    // button.
    mPreviewButton->NotifyWhenChanged([this](auto*) { SetPreviewOutputState(mPreviewButton->GetValue() == 1); });
    mBatchProgressBar->SetProgress(0, 1);
    mGroupNameText->SetTextTruncation(kCutMiddle);
    mEncodeUI->Init(GetEncoder());
    // Comes last because it works on the controls fetched above: the button, the caption, the
    // content view, the band and the scroll view.
    CheckCurrentEncode();
}

void EncodingPanelController::CheckCurrentEncode() {
    SetPreviewOutputState(IsPreviewOpen());
    // A panel opened in the middle of an encode has missed its start, so a busy encoder is asked
    // to announce it to the listeners.
    if (GetEncoder()->IsBusy()) GetEncoder()->AnnounceCurrentEncode();
}

void EncodingPanelController::ListenToMessage(ZKL::Message const& message) {
    // The first matching type wins, and a message of no listed type is ignored.
    if (auto const* started = message.As<NewItemEncodeStartedMessage>())
        OnNewItemEncodeStartedMessage(started->item);
    else if (message.As<EncodeCompleteMessage>())
        mEncodeUI->UI_Invalidate();
    else if (auto const* status = message.As<BatchEncoderStatusMessage>())
        OnBatchEncoderStatusChange(status->status);
    else if (auto const* after = message.As<OperationProgressMessage>())
        OnPostEncodeOperationProgress(after->item, after->text, after->progress, after->known);
    else if (auto const* before = message.As<PreEncodeOperationProgressMessage>())
        OnPreEncodeOperationProgress(before->item, before->text, before->progress, before->known);
    else if (auto const* times = message.As<UpdateEncodingTimesForGroup>())
        OnUpdateEncodingTimesForGroup(times->group, times->progress, times->elapsed, times->remaining, times->text);
    else if (auto const* countdown = message.As<UpdateDelayStartQueueText>())
        mEncodeUI->SetDelayStartQueueTime(countdown->seconds, countdown->show);
    else if (message.As<UpdateEnabledState>())
        mEncodeUI->UI_Invalidate();
    else if (auto const* copying = message.As<BatchItemIngestStarted>())
        OnNewItemEncodeStartedMessage(copying->item);
    else if (auto const* copied = message.As<BatchItemIngestCompleted>())
        OnIngestEnded(copied->item);
    else if (auto const* failed = message.As<BatchItemIngestFailed>())
        OnIngestEnded(failed->item);
}

// The views are always made anew: their outputs may not have been encoding before.
void EncodingPanelController::OnNewItemEncodeStartedMessage(IBatchItemRef item) {
    // This also empties mCurrentGroup. Without it, InstallNewGroup would return early when the
    // next item belongs to the group already shown, and the old views would stay.
    RemoveOldGroup();
    InstallNewGroup(item->GetItemGroup());
}

// After a pause or its end, the next news of an output brings the views back.
void EncodingPanelController::OnBatchEncoderStatusChange(EncoderStatus status) {
    if (status == kEncoder_Stopped || GetEncoder()->IsBusy()) RemoveOldGroup();
    // After a stop no new group follows to redo the layout, so it is done here. With no children
    // left, rows is 0 and the content height becomes 0.
    if (status == kEncoder_Stopped) RecalcEncodeUIItemPosition();
}

void EncodingPanelController::OnIngestEnded(IBatchItemRef item) {
    // A missing item or one that is no copy job leaves the views alone.
    if (item && item->IsIngestJob()) RemoveOldGroup();
}

// ---- the views of the outputs

void EncodingPanelController::SetPreviewOutputState(bool show) {
    mOutputPreviewText->UI_Show();
    mContentView->UI_Show(show);
    mPreviewButton->SetValue(show ? 1 : 0);
    // Must be stored before the next call, because CheckAndSetBackgroundViewHeight reads the state
    // from the preference and not from the parameter.
    foundation::CPreferences::GetInstance()->Set(foundation::sPrefOpenEncodingPreview, show);
    CheckAndSetBackgroundViewHeight();
    // Must follow UI_Show above, since the content height depends on whether the content view is
    // shown.
    RecalcEncodeUIItemPosition();
}

void EncodingPanelController::OnPanelSizeChanged() {
    CheckAndSetBackgroundViewHeight();
    RecalcEncodeUIItemPosition();
}

void EncodingPanelController::CheckAndSetBackgroundViewHeight() {
    RectF area = mOutputBackground->UI_GetParentNode()->UI_GetLocalRectF();
    // The band fills its parent when open and shrinks to the header when closed. With a parent 90
    // high it is 90 or 15; a parent only 10 high still gets 15.
    if (!IsPreviewOpen() || area.height < kHeaderHeight) area.height = kHeaderHeight;
    mOutputBackground->UI_SetLocalRectF(area);
}

void EncodingPanelController::RemoveOldGroup() {
    // The group and its views are dropped together, so that mCurrentGroup never names a group
    // whose views are gone.
    mCurrentGroup = {};
    mContentView->DeleteAllChildren();
}

void EncodingPanelController::InstallNewGroup(IBatchItemGroupRef group) {
    // Lets progress handlers call this on every update without rebuilding the views each time.
    if (group == mCurrentGroup) return;
    RemoveOldGroup();
    mCurrentGroup = group;
    mGroupNameText->SetValue(GetSourceText(group));

    RectF const whole = mContentView->UI_GetLocalRectF();
    auto const items = GetEncoder()->GetItemsEncoding();
    // When the encoder lists no items, a single view without an item fills the area. The return
    // skips the layout, so that view keeps the whole height until the next recalculation.
    if (items.empty()) return InstallEncodeUIItem(whole, false, {});
    if (items.size() == 1) {
        InstallEncodeUIItem(whole, false, items.front());
    } else {
        // The last one is laid out first.
        for (auto item = items.rbegin(); item != items.rend(); ++item)
            InstallEncodeUIItem({0, 0, kMiniWidth, kItemHeight}, true, *item);
    }
    RecalcEncodeUIItemPosition();
}

void EncodingPanelController::InstallEncodeUIItem(RectF const& rect, bool mini, IBatchItemRef item) {
    Ptr<EncodeUIItem> const view = new EncodeUIItem;
    view->UI_SetLocalRectF(rect);
    view->Init(GetEncoder(), mini, item);
    mContentView->ChildPushBack(view);
}

// One output takes the whole width; several stand in rows of tiles.
void EncodingPanelController::RecalcEncodeUIItemPosition() {
    auto const count = int(mContentView->GetChildCount());
    float const least = count > 1 ? kMiniWidth : count == 1 ? kLeastItemWidth : 0;
    float const width = std::max(mScrollView->UI_GetLocalRectF().width, least);
    // With several views width is at least kMiniWidth, so there is at least one column and the
    // division below is never by zero. A width of 650 gives 650 / 205, cut to 3 columns.
    int const columns = count > 1 ? int(width / kMiniWidth) : 1;
    // Rounds up, so a part-filled row counts: 7 views in 3 columns give (7 + 2) / 3 = 3 rows.
    int const rows = (count + columns - 1) / columns;
    for (int place = 0; place < count; ++place) {
        // The views were pushed in reverse, so the last child is the first output. Of 3 views,
        // child 2 takes place 0.
        UI_Node* const view = mContentView->GetChild(std::size_t(count - 1 - place));
        float const viewWidth = count > 1 ? kMiniWidth : view->UI_GetLocalRectF().width;
        // In 3 columns, place 4 falls in column 1 of row 1, at x 205 and y 145.
        view->UI_SetLocalRectF(
            {float(place % columns) * kMiniWidth, float(place / columns) * kRowHeight, viewWidth, kItemHeight});
    }
    bool const isShown = mContentView->UI_IsShown();
    // The last row needs no gap below it: 3 rows take 2 * 145 + 137 = 427. Hidden views take no
    // height, so there is nothing to scroll.
    float const height = isShown && rows > 0 ? float(rows - 1) * kRowHeight + kItemHeight : 0;
    mScrollView->SetContentRectF({0, 0, width, height});
}

}  // namespace RWT::Frontend
