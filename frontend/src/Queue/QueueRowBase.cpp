/*
 * Holds what the rows of the queue share: the refs to source and output, the placing of views in
 * cells, and the status column. A status goes into mStatus, and ShowStatus looks it up in one
 * table that decides the text, the tooltip and which of the four views appear. Until
 * CreateStatusColView has run, a status is only stored; the creation then shows the latest one. A
 * new choice of views or a new column size ends in SetStatusColControlsRect, which lays them out
 * again.
 */
#include "frontend/src/Queue/QueueRowBase.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "frontend/src/Commands/QueueControlCommands.h"
#include "frontend/src/Core/PopupLink.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/QueueRow.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace RWT::Frontend {
using namespace qelui::controls;
using namespace RWTBatch;
using qelcore::ZString;

namespace {
constexpr char const* kNothing = "";

constexpr int kText = BatchUIItem::kShowText, kBar = BatchUIItem::kShowBar;
// Link and icon go together in the table, so a test against kLink asks whether the status comes
// with a link.
constexpr int kLink = BatchUIItem::kShowLink | BatchUIItem::kShowIcon;

struct StatusLook {
    int views;
    char const* text;
    char const* toolTip;
    char const* icon = nullptr;
};

constexpr StatusLook kReady{kText, "$$$/RWT/Frontend/Status_Ready=Ready",
                            "$$$/RWT/Frontend/WaitingMsg=Ready for Encoding"};
// Also the answer for a value outside the table.
constexpr StatusLook kNoStatus{kText, kNothing, kNothing};

// By BatchItemStatusType.
constexpr std::array<StatusLook, 11> kStatusLooks{{
    kReady,
    {kLink, ZFrontEnd_Status_Done, "$$$/RWT/Frontend/SuccessMsg=Encoding completed successfully", "Done_Sm"},
    {kLink, "$$$/RWT/Frontend/Status_Error=Failed", kNothing, UIUtils::kEncodeErrorIcon},
    {kText, "$$$/RWT/Frontend/Status_Skip=Skip", "$$$/RWT/Frontend/SkipMsg=Skip encoding for this item"},
    {kBar, kNothing, kNothing},
    {kBar | kText, "$$$/RWT/Frontend/Status_Paused=Paused", "$$$/RWT/Frontend/Status_Paused=Paused"},
    {kLink, "$$$/RWT/Frontend/Status_Stopped=Stopped", "$$$/RWT/Frontend/StoppedMsg=Encoding stopped by user",
     UIUtils::kEncodeStoppedIcon},
    kNoStatus,
    {kText, "$$$/RWT/Frontend/Status_Automatic=Automatic",
     "$$$/RWT/Frontend/AutomaticMsg=Waiting for Encoding. Item will be encode automatically even when the queue is "
     "stopped."},
    {kLink, "$$$/RWT/Frontend/Status_Done_Warning=Done",
     "$$$/RWT/Frontend/SuccessWithWarningMsg=Encoding completed with warnings", "DoneWithInfo_Sm"},
    kReady,
}};

// The table has entries 0 to 10, so 11 gives kNoStatus. A negative value becomes a huge one in the
// cast and ends there too.
StatusLook const& LookOf(BatchItemStatusType status) {
    return std::size_t(status) < kStatusLooks.size() ? kStatusLooks[std::size_t(status)] : kNoStatus;
}
}  // namespace

char const* GetMediaIcon(MediaTypes types) {
    if (types.video) return types.audio ? "VideoWithAudio_Sm" : "Video_Sm";
    return types.audio ? "Audio_Sm" : "MediaOffline_Sm";
}

// With a null output the group stays null as well.
BatchUIItem::BatchUIItem(BatchUI* tree, IBatchItemRef output) : mBatchItem(output), mBatchUI(tree) {
    if (mBatchItem) mBatchGroup = mBatchItem->GetItemGroup();
}

BatchUIItem::BatchUIItem(BatchUI* tree, IBatchItemGroupRef source) : mBatchGroup(source), mBatchUI(tree) {}

// Needs a group. A row without an output gives an empty Guid as the second part.
ItemIDInfo BatchUIItem::GetItemIDInfo() const {
    return {mBatchGroup->GetGuid(), mBatchItem ? mBatchItem->GetGuid() : Guid()};
}
bool BatchUIItem::IsItemEditable() const { return mBatchItem && mBatchItem->IsEditable(); }
int BatchUIItem::GetPreEncodingState() const { return mBatchItem ? mBatchItem->GetPreEncodingState() : 0; }

void BatchUIItem::SetStatus(BatchItemStatusType status) {
    mStatus = status;
    ShowStatus();
}

// Goes through the virtual SetStatus, so what a subclass adds there happens for reported changes
// too.
void BatchUIItem::OnStatusChange(BatchItemStatusType status) {
    if (status != mStatus) SetStatus(status);
}

// A known 0.4 fills the bar to two fifths. A value of -1, or one not known, sets the bar moving,
// but only below an open parent; otherwise the bar stays as it was.
void BatchUIItem::SetStatusProgressInternal(float progress, bool known) {
    if (!mProgressBar) return;
    if (known && progress >= 0)
        mProgressBar->SetFraction(progress);
    else if (GetParentRow() && GetParentRow()->IsOpen())  // a bar that moves costs time, also unseen
        mProgressBar->SetValueUnknown();
}

void BatchUIItem::AppendChildBatchRow(Ptr<BatchUIItem> child, qelui::controls::Row after) {
    InsertChildRow(child, after);
    UpdateSummaryText();
}

void BatchUIItem::DoUpdateFillColor() { SetBackgroundColor(UIUtils::GetGroupRowColor()); }

// Can be called again for a view already in place: it then only gets the cell's present size and
// is not inserted twice. A missing cell leaves the view alone.
void BatchUIItem::PutIntoCell(unsigned position, Ptr<UI_Node> view) {
    Ptr<UI_SubView> const cell = GetCellView(position);
    if (!cell) return;
    view->UI_SetLocalRectF(cell->UI_GetLocalRectF());
    if (view->UI_GetParentNode() != cell.get()) cell->ChildPushBack(view);
}

// The parent of the first cell holds the whole row; the cast relies on that parent being a
// UI_SubView.
void BatchUIItem::PutAcrossCells(Ptr<UI_Node> view) {
    if (Ptr<UI_SubView> const cell = GetCellView(0))
        static_cast<UI_SubView*>(cell->UI_GetParentNode())->ChildPushBack(view);
}

// ---- the status column

void BatchUIItem::CreateStatusColView() {
    mProgressBar = new UI_ProgressBar;
    mProgressBar->ReplaceColor(qelui::ui::kProgressTrackColor, UIUtils::GetBatchProgressTrackColorID());

    mStatusText = new UI_StaticText;
    mStatusText->ReplaceColor(qelui::ui::kDisabledTextColor, UIUtils::GetBatchDisabledColorID());
    mStatusText->SetTextTruncation(kCutEnd);

    // Link and icon share one handler, so a click on either does the same.
    auto const clicked = qelui::ui::BindMessageFunction(&BatchUIItem::OnStatusButtonClicked, this);
    mStatusHotText = new UI_HotTextButton;
    mStatusHotText->ReplaceColor(qelui::ui::kDisabledLinkColor, UIUtils::GetBatchDisabledColorID());
    mStatusHotText->SetTextTruncation(kCutEnd);
    mStatusHotText->NotifyWhenChanged(clicked);

    mStatusIcon = new UI_PictureButton;
    mStatusIcon->SetDisplayBorderNever();
    mStatusIcon->SetWantsKeyboardFocus(false);  // the link does the same
    // The picture is asked for by callback, so GetStatusImage chooses it by the status of that
    // moment.
    mStatusIcon->SetImageSupplyFunction(qelui::ui::BindMessageFunction(&BatchUIItem::GetStatusImage, this));
    mStatusIcon->NotifyWhenChanged(clicked);

    mStatusColView = new UI_SubView;
    mStatusColView->UI_SetLayoutBinding(qelui::ui::kFollowBoth);
    for (Ptr<UI_Node> const& view :
         std::initializer_list<Ptr<UI_Node>>{mProgressBar, mStatusText, mStatusHotText, mStatusIcon})
        mStatusColView->ChildPushBack(view);
    mStatusColView->UI_InstallSizeChangedNotifyFunction([this] { SetStatusColControlsRect(); });
    // Must come last: ShowStatus does nothing without mStatusColView and then touches all four
    // views.
    ShowStatus();
}

void BatchUIItem::ShowStatusViews(int views) {
    mProgressBar->UI_Show(views & kShowBar);
    mStatusText->UI_Show(views & kShowText);
    mStatusHotText->UI_Show(views & kShowLink);
    mStatusIcon->UI_Show(views & kShowIcon);
    // The layout depends on which views are shown, so it follows the switching.
    SetStatusColControlsRect();
}

void BatchUIItem::ShowStatus() {
    if (!mStatusColView) return;
    int const views = LookOf(mStatus).views;
    if (views & kLink)
        mStatusHotText->SetText(GetStatusText());
    else
        mStatusText->SetValue(GetStatusText());
    SetErrorStringInToolTip();
    ShowStatusViews(views);
}

UTF16String BatchUIItem::GetStatusText() const { return ZString(LookOf(mStatus).text); }

// What went wrong, else what the status means; then how long it took.
void BatchUIItem::SetErrorStringInToolTip() {
    // Messages from the engine may come before the column exists; ShowStatus sets the tooltip when
    // it does.
    if (!mStatusColView) return;
    StatusLook const& look = LookOf(mStatus);
    // Statuses without a link have a fixed tooltip and never touch mBatchItem; those with a link
    // need an output.
    if (!(look.views & kLink)) return SetStatusToolTip(ZString(look.toolTip));
    UTF16String text = mBatchItem->GetErrorText();
    if (text.empty()) text = ZString(look.toolTip);
    // Zero seconds counts as no time to report, and the line is left out.
    if (double const seconds = mBatchItem->GetEncodingTime(); seconds != 0)
        text += ZString("$$$/RWT/Frontend/ZEncodingTimeMsg=^nEncoding time: ") +
                foundation::AppUtils::SecondsToHHMMSSString(seconds);
    SetStatusToolTip(text);
}

void BatchUIItem::SetStatusToolTip(UTF16String const& text) {
    for (UI_Node* const view :
         std::initializer_list<UI_Node*>{mStatusText.get(), mStatusHotText.get(), mStatusIcon.get()})
        view->UI_SetToolTip(text);
}

// For a column 200 wide and 20 high, top is floor(2.5 + 0.5) = 3 and the icon starts at 184. With
// text 50 wide and no icon, as when paused, the bar starts at 60 and is 140 wide. With the icon
// shown, 24 are kept free for it. The limits at 0 keep widths from going negative in a narrow
// column.
void BatchUIItem::SetStatusColControlsRect() {
    constexpr float kIconSize = 16;
    float const width = mStatusColView->UI_GetLocalRectF().width, height = mStatusColView->UI_GetLocalRectF().height;
    float const top = std::floor((height + 1 - kIconSize) / 2 + 0.5f);
    float const besideIcon = std::max(mStatusIcon->UI_IsShown() ? width - 24 : width, 0.f);
    float const textWidth = mStatusText->UI_IsShown() ? mStatusText->GetTextWidth() + 10 : 0;
    mStatusText->UI_SetLocalRectF({4, 0, std::max(width - 8, 0.f), height});
    mProgressBar->UI_SetLocalRectF({textWidth, top, std::max(besideIcon - textWidth, 0.f), kIconSize});
    mStatusIcon->UI_SetLocalRectF({width - kIconSize, top, kIconSize, kIconSize});
    FitLink(*mStatusHotText, 4, width - 28, height);
}

void BatchUIItem::GetStatusImage(UI_PictureSupplyMessage* message) {
    // Without an icon in the table the message goes back unanswered.
    if (char const* const icon = LookOf(mStatus).icon) message->SetImage(UIUtils::GetThemeImageFromName(icon));
}

// Does nothing for a status that is neither done, failed nor stopped.
void BatchUIItem::OnStatusButtonClicked(UI_ControlChangedMessage*) {
    if (IsDone(mStatus))
        RunCommand<ShowLog>();
    else if (mStatus == kStatus_Failed || mStatus == kStatus_Stopped)
        RunCommand<ShowErrors>();
}

}  // namespace RWT::Frontend
