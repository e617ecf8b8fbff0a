/*
 * Lays out an arrow and a text or link side by side in a cell and keeps them in step. The plain
 * text control holds the text throughout, even when a link is shown in its place, and GetText
 * reads it there. Layout runs again when the arrow, the link's text or the size of the cell
 * changes.
 */
#include "frontend/src/Core/PopupLink.h"

#include <algorithm>

#include "frontend/src/Core/UIUtils.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace RWT::Frontend {
using namespace qelui::controls;

namespace {
constexpr RectF kArrow{5, 3, 19, 16};
constexpr float kGap = 5;  // between arrow and text
}  // namespace

PopupLink::PopupLink(int truncation) : mPopup(new UI_Popup), mText(new UI_StaticText), mTruncation(truncation) {
    UI_SetLayoutBinding(qelui::ui::kFollowBoth);
    mPopup->UI_SetLocalRectF(kArrow);
    mPopup->SetWantsKeyboardFocus(true);
    mPopup->UI_Show(false);
    mText->SetTextTruncation(truncation);
    mText->ReplaceColor(qelui::ui::kDisabledTextColor, UIUtils::GetBatchDisabledColorID());
    ChildPushBack(mPopup);
    ChildPushBack(mText);
}

void PopupLink::NotifyWhenPicked(MessageFunction picked) {
    mPopup->NotifyWhenChanged(std::move(picked));
    ShowArrow(true);
}

void PopupLink::NotifyWhenClicked(MessageFunction clicked) {
    if (!mLink) {
        mLink = new UI_HotTextButton;
        mLink->SetTextTruncation(mTruncation);
        mLink->SetWantsKeyboardFocus(true);
        mLink->ReplaceColor(qelui::ui::kDisabledLinkColor, UIUtils::GetBatchDisabledColorID());
        mText->UI_Show(false);
        ChildPushBack(mLink);
        // The new link is still empty, so text and tool tip are copied over from mText; SetText
        // also calls Layout, which places the link.
        SetText(mText->GetValue(), mText->UI_GetToolTip(), mText->UI_GetToolTipWidth());
    }
    mLink->NotifyWhenChanged(std::move(clicked));
}

void PopupLink::ShowArrow(bool show) {
    mPopup->UI_Show(show);
    Layout();
}

void PopupLink::SetText(UTF16String const& text, UTF16String const& toolTip, int toolTipWidth) {
    mText->SetValue(text);
    mText->UI_SetToolTip(toolTip, toolTipWidth);
    if (!mLink) return;
    mLink->SetText(text);
    mLink->UI_SetToolTip(toolTip, toolTipWidth);
    Layout();
}

void PopupLink::UI_SizeChanged(RectF const&) { Layout(); }

void PopupLink::Layout() {
    constexpr float kMargin = 5;
    RectF const area = UI_GetLocalRectF();
    // With the arrow the text starts at 5 + 19 + 5 = 29, without it at 5; a cell 200 wide then
    // leaves room for 166 or 190.
    float const left = mPopup->UI_IsShown() ? kArrow.x + kArrow.width + kGap : kMargin;
    float const room = std::max(area.width - left - kMargin, 0.f);
    mText->UI_SetLocalRectF({left, 0, room, area.height});
    if (mLink) FitLink(*mLink, left, room, area.height);
}

void FitLink(UI_HotTextButton& link, float left, float room, float height) {
    // A link keeps a pixel free around its text, which so stands below other texts.
    float const width = std::min(link.UI_GetRecommendedSize().width, std::max(room + 2, 0.f));
    // Starting one pixel further left puts the link's text at `left`, in line with plain texts;
    // the room + 2 above allows for that pixel on both sides.
    link.UI_SetLocalRectF({left - 1, 0, width, height});
}

}  // namespace RWT::Frontend
