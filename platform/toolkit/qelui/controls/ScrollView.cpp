#include "platform/toolkit/qelui/controls/ScrollView.h"

#include <QScrollBar>

#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/Widgets.h"

namespace qelui::controls {

using native::NodeWidget;

UI_ScrollView::UI_ScrollView() : mContent(new ui::UI_SubView) { ChildPushBack(mContent); }

RectF UI_ScrollView::GetContentRectF() const { return mContent->UI_GetLocalRectF(true); }

void UI_ScrollView::SetContentRectF(RectF const& rect) {
    NodeWidget::Resize(*mContent, rect);
    Update();
}

void UI_ScrollView::Update() { StateChanged(); }

void UI_ScrollView::MakeWidget(NodeWidget& link) {
    auto* const area = link.Take(new native::ScrollArea);
    for (QScrollBar* const bar : {area->horizontalScrollBar(), area->verticalScrollBar()}) {
        // The keyboard comes here only to scroll.
        QObject::connect(bar, &QScrollBar::rangeChanged, area, [area] {
            bool const scrolls = area->horizontalScrollBar()->maximum() > 0 || area->verticalScrollBar()->maximum() > 0;
            area->setFocusPolicy(scrolls ? Qt::StrongFocus : Qt::NoFocus);
        });
    }
    area->setFocusPolicy(Qt::NoFocus);
    TakeContent(link);
}

void UI_ScrollView::TakeContent(NodeWidget& link) {
    auto& area = *link.As<QScrollArea>();
    area.setWidgetResizable(false);
    NodeWidget& content = NodeWidget::Make(*mContent);
    content.SetPlacedByQt();
    if (area.widget() != content.As()) area.setWidget(content.As());
    content.As()->setAutoFillBackground(false);  // what lies behind the view shows through
}

void UI_ScrollView::WriteState(NodeWidget& link) const {
    // A content as wide as the view would need the lower bar only because of the one at its right.
    bool const wider = GetContentRectF().width > UI_GetLocalRectF().width;
    link.As<QScrollArea>()->setHorizontalScrollBarPolicy(wider ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
}

void UI_ScrollView::ReadState(NodeWidget& link) {
    // A layout file brings a content view of its own.
    auto* const area = link.As<QScrollArea>();
    Ptr<ui::UI_SubView> const content = dynamic_cast<ui::UI_SubView*>(NodeWidget::NodeOf(area->widget()));
    if (content && content != mContent && content.get() != this) {
        ChildRemove(mContent.get());
        mContent = content;
    }
    TakeContent(link);
}

}  // namespace qelui::controls
