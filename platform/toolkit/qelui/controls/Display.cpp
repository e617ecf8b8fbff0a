#include "platform/toolkit/qelui/controls/Display.h"

#include <QPainter>
#include <QProgressBar>
#include <algorithm>

#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/native/Style.h"
#include "platform/toolkit/native/TextStyle.h"
#include "platform/toolkit/native/Widgets.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace qelui::controls {

using native::NodeWidget;

// ---- UI_StaticText

// Text that goes on in the next line does so between words, never between a number and its unit.
static QString KeepUnits(QString text) {
    constexpr QChar kBlankThatHolds(0x00a0);
    for (qsizetype i = 1; i + 1 < text.size(); ++i)
        if (text[i] == u' ' && text[i - 1].isDigit() && text[i + 1].isLetter()) text[i] = kBlankThatHolds;
    return text;
}

void UI_StaticText::SetValue(UTF16String const& text) {
    if (mText == text) return;
    mText = text;
    StateChanged();
}

void UI_StaticText::SetFontStyleName(char const* style) {
    mStyle = native::AddTextStyle(mStyle, style);
    StateChanged();
}

void UI_StaticText::SetTextTruncation(int truncation) {
    mTruncation = static_cast<unsigned char>(truncation);
    StateChanged();
}

void UI_StaticText::SetAlignment(int alignment) {
    mAlignment = static_cast<unsigned char>(alignment);
    StateChanged();
}

float UI_StaticText::GetTextWidth() const { return native::MeasureText(mText, mStyle).width; }

SizeF UI_StaticText::MeasureContent() const {
    SizeF const size = native::MeasureText(mText, mStyle);
    float const width = UI_GetLocalRectF().width;
    if (!mWrap || width <= 0 || size.width <= width) return size;
    QRectF const room(0, 0, width, 1e6);
    QFontMetricsF const metrics(native::TextFont(mStyle));
    return {width, float(metrics.boundingRect(room, Qt::TextWordWrap, KeepUnits(native::ToQt(mText))).height())};
}

void UI_StaticText::MakeWidget(NodeWidget& link) { link.Take(new native::TextLabel)->setTextFormat(Qt::PlainText); }

void UI_StaticText::WriteState(NodeWidget& link) const {
    // The label only measures for Qt's layouts. UI_Draw draws.
    auto* const label = link.As<native::TextLabel>();
    label->setFont(native::TextFont(mStyle));
    label->canBeCut = mTruncation != kDontCut;
    label->setText(mWrap ? KeepUnits(native::ToQt(mText)) : native::ToQt(mText));
    label->updateGeometry();
}

void UI_StaticText::ReadState(NodeWidget& link) {
    auto const* const label = link.As<native::TextLabel>();
    mText = native::FromQt(label->text());
    mStyle = (label->font().bold() ? native::kBold : 0) | (label->font().italic() ? native::kItalic : 0);
    mWrap = label->wordWrap();
    Qt::Alignment const alignment = label->alignment();
    mAlignment = alignment & Qt::AlignRight ? 2 : alignment & Qt::AlignHCenter ? 1 : 0;
    mTop = bool(alignment & Qt::AlignTop);
}

void UI_StaticText::UI_Draw(sketchling::Sketchling* sketchling) const {
    UI_ControlView::UI_Draw(sketchling);
    QPainter* const painter = native::GetPainter(sketchling);
    if (!painter || mText.empty()) return;
    QRectF const rect = native::ToQt(UI_GetLocalRectF());
    QFont const font = native::TextFont(mStyle);
    painter->setFont(font);
    bool const isGrey = !NodeWidget::IsEnabled(*this) && !UI_MultiColumnTree::IsInSelectedRow(*this);
    painter->setPen(native::ToQt(GetColor(isGrey ? ui::kDisabledTextColor : ui::kTextColor)));
    int flags = mAlignment == 2 ? Qt::AlignRight : mAlignment == 1 ? Qt::AlignHCenter : Qt::AlignLeft;
    flags |= mTop ? Qt::AlignTop : Qt::AlignVCenter;
    QString text = native::ToQt(mText);
    if (mWrap) {
        flags |= Qt::TextWordWrap;
        text = KeepUnits(text);
    } else if (mTruncation != kDontCut) {
        // Names of files may hold line breaks.
        flags |= Qt::TextSingleLine;
        text = native::CutText(text, font, rect.width(), mTruncation);
    }
    painter->drawText(rect, flags, text);
}

// ---- UI_StaticImage

void UI_StaticImage::SetImageSupplyFunction(ui::MessageFunction supply) {
    mSupply = std::move(supply);
    UI_Invalidate();
}

void UI_StaticImage::UI_Draw(sketchling::Sketchling* sketchling) const {
    UI_ControlView::UI_Draw(sketchling);
    QPainter* const painter = native::GetPainter(sketchling);
    if (!painter || !mSupply) return;
    UI_PictureSupplyMessage message(const_cast<UI_StaticImage*>(this));
    auto const supply = mSupply;
    supply(&message);
    QImage const picture = native::GetImage(message.GetImage().get(), NodeWidget::IsEnabled(*this));
    native::DrawFitted(*painter, native::ToQt(UI_GetLocalRectF()), picture);
}

// ---- UI_ProgressBar

static constexpr int kBusyTimer = 1;

void UI_ProgressBar::SetProgress(unsigned value, unsigned maximum) {
    value = std::min(value, maximum);
    if (!mUnknown && value == mValue && maximum == mMaximum) return;
    if (mUnknown) UI_RemoveTimer(kBusyTimer);
    mUnknown = false;
    mValue = value;
    mMaximum = maximum;
    StateChanged();
}

void UI_ProgressBar::SetValueUnknown() {
    if (mUnknown) return;
    mUnknown = true;
    UI_InstallTimer(0.04, kBusyTimer);
    StateChanged();
}

bool UI_ProgressBar::UI_DoTimerNotify(int id) {
    if (id != kBusyTimer) return UI_ControlView::UI_DoTimerNotify(id);
    UI_Invalidate();
    return true;
}

SizeF UI_ProgressBar::MeasureContent() const { return {120, 8}; }

void UI_ProgressBar::MakeWidget(NodeWidget& link) { link.Take(new native::ProgressLine); }

void UI_ProgressBar::WriteState(NodeWidget& link) const {
    // For screen readers. UI_Draw draws.
    constexpr unsigned kMost = 1u << 30;
    link.As<QProgressBar>()->setRange(0, mUnknown ? 0 : int(std::min(mMaximum, kMost)));
    link.As<QProgressBar>()->setValue(int(std::min(mValue, kMost)));
}

void UI_ProgressBar::ReadState(NodeWidget& link) {
    auto const* const bar = link.As<QProgressBar>();
    mMaximum = unsigned(std::max(bar->maximum(), 0));
    mValue = unsigned(std::clamp(bar->value(), 0, int(mMaximum)));
}

void UI_ProgressBar::UI_Draw(sketchling::Sketchling* sketchling) const {
    UI_ControlView::UI_Draw(sketchling);
    QPainter* const painter = native::GetPainter(sketchling);
    if (!painter) return;
    QRectF const rect = native::ToQt(UI_GetLocalRectF());
    QColor const track = native::ToQt(GetColor(ui::kProgressTrackColor));
    if (mUnknown) return native::DrawBusyProgress(*painter, rect, track);
    double const fraction = mMaximum ? double(mValue) / mMaximum : 0;
    native::DrawProgress(*painter, rect, track, fraction, NodeWidget::IsEnabled(*this));
}

// ---- UI_OutlineBox

void UI_OutlineBox::SetClipRectForHeaderView(UI_StaticText* header) {
    mHeader = header;
    UI_Invalidate();
}

void UI_OutlineBox::SetLocalClipRect(RectF const& rect) {
    mGap = rect;
    UI_Invalidate();
}

void UI_OutlineBox::SetClipRect(RectF const& rect) {
    RectF const own = UI_GetLocalRectF(true);
    SetLocalClipRect({rect.x - own.x, rect.y - own.y, rect.width, rect.height});
}

void UI_OutlineBox::UI_Draw(sketchling::Sketchling* sketchling) const {
    if (QPainter* const painter = native::GetPainter(sketchling)) {
        painter->save();
        QRectF const rect = native::ToQt(UI_GetLocalRectF());
        painter->setClipRegion(QRegion(rect.toAlignedRect()).subtracted(native::ToQt(Gap()).toAlignedRect()),
                               Qt::IntersectClip);
        native::DrawGroupFrame(*painter, rect);
        painter->restore();
    }
    UI_ControlView::UI_Draw(sketchling);
}

RectF UI_OutlineBox::Gap() const {
    if (!mHeader) return mGap;
    RectF const own = UI_GetLocalRectF(true), label = mHeader->UI_GetLocalRectF(true);
    float const width = std::min(mHeader->GetTextWidth(), label.width);
    return {label.x - own.x - 4, label.y - own.y, width + 8, label.height};
}

}  // namespace qelui::controls
