/*
 * Ties toolkit nodes to Qt widgets and keeps the rectangle, state, focus and drawing of both in
 * step. Make, Adopt and Lend create the link between the two; Place then puts the widget where the
 * node's ancestors say. Sizes set by Qt come back through the event filter, ReadRect and SetRect,
 * which moves the children along. Drawn nodes below a host can do without widgets: they are
 * painted and found by position, and Around adds up their offsets. A link is a child object of its
 * widget or host and dies with it.
 */
#include "platform/toolkit/native/NodeWidget.h"

#include <QAbstractButton>
#include <QAbstractScrollArea>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QHash>
#include <QHelpEvent>
#include <QLabel>
#include <QLayout>
#include <QPainter>
#include <QSlider>
#include <algorithm>
#include <cmath>
#include <list>

#include "platform/toolkit/native/Drag.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/native/ToolTip.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"

namespace qelui::native {
namespace {

using ui::UI_Node;

// Made once and left alone at the end of the program, so that links destroyed late still find it.
QHash<QWidget const*, NodeWidget*>& Links() {
    static auto& links = *new QHash<QWidget const*, NodeWidget*>;
    return links;
}

// Neighbours that touch in the program's coordinates touch on the screen too.
QRect OnPixels(QRectF const& rect) {
    // Edges are rounded, not sizes. Two neighbours 10.4 wide, at 0 and at 10.4, become 0 to 10 and
    // 10 to 21: they touch, with widths of 10 and 11. Negative sizes end at zero.
    int const left = int(std::lround(rect.left())), top = int(std::lround(rect.top()));
    int const right = int(std::lround(rect.right())), bottom = int(std::lround(rect.bottom()));
    return QRect(left, top, std::max(right - left, 0), std::max(bottom - top, 0));
}

// QLayout::removeWidget looks only at the layout's own items, so nested layouts are searched
// first.
void RemoveFromLayout(QLayout& layout, QWidget* widget) {
    for (int i = layout.count() - 1; i >= 0; --i) {
        if (QLayout* const inner = layout.itemAt(i)->layout()) RemoveFromLayout(*inner, widget);
    }
    layout.removeWidget(widget);
}

QPointer<QWidget> sPlaced;

// From the outside in, so that rectangles are final also before the window is shown.
void ActivateLayouts(QWidget* widget) {
    if (!widget) return;
    bool const isAround = sPlaced && widget != sPlaced && !sPlaced->isAncestorOf(widget);
    // While sPlaced handles its resize, the layouts around it may be the ones that are giving it
    // this size. Activating them from inside would start them again in the middle of their work.
    if (isAround && widget->window() == sPlaced->window()) return;
    if (!widget->isWindow()) ActivateLayouts(widget->parentWidget());
    QLayout* const layout = widget->layout();
    if (!layout) return;
    // A hidden widget does not tell its layout that it has another size.
    if (!widget->isVisible() && layout->geometry() != widget->rect()) layout->invalidate();
    layout->activate();
}

// A view places its children by itself. Those that follow its size need their own room in it.
class ViewWidget : public QWidget {
public:
    QSize sizeHint() const override { return layout() ? QWidget::sizeHint() : RoomFor(&QWidget::sizeHint); }
    QSize minimumSizeHint() const override {
        QSize const needed = layout() ? QWidget::minimumSizeHint() : RoomFor(&QWidget::minimumSizeHint);
        return needed.expandedTo(property("leastSize").toSize());
    }

protected:
    bool event(QEvent* event) override {
        // A child needs more or less than before.
        if (event->type() == QEvent::LayoutRequest && !layout()) updateGeometry();
        return QWidget::event(event);
    }

private:
    // Children that follow the size claim the space from the view's corner to their own far edge:
    // one at x 10 that needs 100 makes the view at least 110 wide. Height counts only for those
    // that follow both ways. Without such children the room is zero.
    QSize RoomFor(QSize (QWidget::*hint)() const) const {
        QSize room(0, 0);
        auto* const view = dynamic_cast<ui::UI_SubView*>(NodeWidget::NodeOf(this));
        for (size_t i = 0; view && i < view->GetChildCount(); ++i) {
            UI_Node& child = *view->GetChild(i);
            NodeWidget* const link = NodeWidget::Of(child);
            QWidget const* const widget = link && child.UI_IsShown() ? link->As() : nullptr;
            if (!widget || widget->parentWidget() != this) continue;
            QSize const needed = (widget->*hint)().expandedTo(widget->minimumSize()).boundedTo(widget->maximumSize());
            int const binding = child.UI_GetLayoutBinding();
            if (binding == ui::kFollowWidth || binding == ui::kFollowBoth)
                room.setWidth(std::max(room.width(), widget->x() + needed.width()));
            if (binding == ui::kFollowBoth) room.setHeight(std::max(room.height(), widget->y() + needed.height()));
        }
        return room;
    }
};

}  // namespace

QWidget* NodeWidget::MakeView() { return new ViewWidget; }

NodeWidget::Placing::Placing(QWidget& widget) : mBefore(std::exchange(sPlaced, &widget)) {}
NodeWidget::Placing::~Placing() { sPlaced = mBefore; }

NodeWidget::NodeWidget(UI_Node& node) : mNode(&node) { node.mWidget = this; }

NodeWidget::~NodeWidget() {
    if (mNode) mNode->mWidget = nullptr;
    // mKey serves only as a key, as the widget may be half destroyed by now and mWidget already
    // null.
    if (mKey) Links().remove(mKey);
}

// Parts that Qt makes itself, such as a scroll area's viewport, belong to the nearest linked
// widget above them. A dropped link has no node, and the search ends there with null.
ui::UI_Node* NodeWidget::NodeOf(QWidget const* widget) {
    for (; widget; widget = widget->parentWidget()) {
        if (NodeWidget* const link = Links().value(widget)) return link->mNode;
    }
    return nullptr;
}

void NodeWidget::SetWidget(QWidget* widget) {
    mWidget = widget;
    setParent(widget);
    widget->installEventFilter(this);
    mKey = widget;
    Links().insert(mKey, this);
}

NodeWidget& NodeWidget::Make(UI_Node& node) {
    if (node.mWidget && node.mWidget->mWidget) return *node.mWidget;
    ui::UI_NodeManager::Get();
    auto& link = node.mWidget ? *node.mWidget : *new NodeWidget(node);
    // MakeWidget has to leave a widget in the link; the lines below use it without asking.
    node.MakeWidget(link);
    link.mDrawsNode = node.IsDrawn();
    link.mPlacedByQt = link.mWidget->isWindow() && !node.mIsChild;
    link.mWidget->setObjectName(QString::fromStdString(node.mID));
    QRect const rect = OnPixels(ToQt(node.mRect));
    // The desktop finds a place for windows.
    if (!link.mPlacedByQt)
        link.mWidget->setGeometry(rect);
    else if (!rect.isEmpty())
        link.mWidget->resize(rect.size());
    link.mWidget->setEnabled(!node.mDisabled);
    link.Write();
    // Only now, since the children look for this widget as their parent in Around.
    for (size_t i = 0; i < node.Children().size(); ++i) Place(*node.Children()[i]);
    return link;
}

SizeF NodeWidget::Measure(UI_Node const& node) {
    auto& measured = const_cast<UI_Node&>(node);
    NodeWidget* const own = node.mWidget;
    if (!own) {
        auto& link = *new NodeWidget(measured);
        measured.MakeWidget(link);
        link.Write();
    }
    QSize const size = node.mWidget->mWidget->sizeHint();
    // Deleting the widget takes the link along, whose destructor clears the node's pointer. So the
    // node is again without a widget, as it was before.
    if (!own) delete node.mWidget->mWidget.data();
    return {float(size.width()), float(size.height())};
}

void NodeWidget::Adopt(UI_Node& node, QWidget* widget) {
    Drop(node);
    auto& link = *new NodeWidget(node);
    link.SetWidget(widget);
    link.mPlacedByQt = true;
    link.ReadRect();
    for (size_t i = 0; i < node.Children().size(); ++i) Place(*node.Children()[i]);
    if (node.mIsChild) Place(node);
}

void NodeWidget::Lend(UI_Node& node, QWidget* widget) {
    Adopt(node, widget);
    node.mWidget->mOwnsWidget = false;
    node.mShown = !widget->isHidden();
}

void NodeWidget::SetParent(UI_Node& child, UI_Node* parent) {
    child.UI_RemoveFromParent();
    child.mParent = parent;
}

NodeWidget::Surroundings NodeWidget::Around(UI_Node const& node) {
    Surroundings around;
    if (!node.mIsChild) return around;
    if (NodeWidget* const above = node.mParent->mWidget; above && above->mWidget) {
        around.widget = above->mWidget;
        return around;
    }
    // The clip starts out practically endless. Each step up cuts it to the ancestor's size and
    // then moves it, like the offset, into the coordinates of the next one above. For a node in a
    // cell at 5, in a row at 10, the offset is 15.
    constexpr qreal kFar = 1e6;
    around.clip = QRectF(-kFar, -kFar, 2 * kFar, 2 * kFar);
    for (UI_Node const* above = node.mParent; above; above = above->mParent) {
        QRectF const rect = ToQt(above->mRect);
        around.offset += rect.topLeft();
        around.clip = around.clip.intersected(QRectF(QPointF(), rect.size())).translated(rect.topLeft());
        around.visible = around.visible && above->mShown;
        around.enabled = around.enabled && !above->mDisabled;
        if (above->mWidget && above->mWidget->mHost) {
            around.widget = above->mWidget->mHost;
            around.drawn = true;
            break;
        }
        // No host can be reached from here; around.widget stays null, and Place then makes no
        // widget.
        if (!above->mIsChild || above->mWidget) break;
    }
    return around;
}

QWidget* NodeWidget::NearestWidget(UI_Node const& node) {
    for (UI_Node const* near = &node; near; near = near->mParent) {
        if (!near->mWidget) continue;
        if (near->mWidget->mWidget) return near->mWidget->mWidget;
        if (near->mWidget->mHost) return near->mWidget->mHost;
    }
    return nullptr;
}

QPoint NodeWidget::ToScreen(UI_Node const& node, PointF point) {
    QPointF place(point.x, point.y);
    for (UI_Node const* near = &node; near; near = near->mParent) {
        // A widget's coordinates start at its node's corner, so that node's position is not added.
        // A host is the viewport in which the node's rectangle lies, so there it is added first.
        if (near->mWidget && near->mWidget->mWidget) return near->mWidget->mWidget->mapToGlobal(place).toPoint();
        place += ToQt(near->mRect).topLeft();
        if (near->mWidget && near->mWidget->mHost) return near->mWidget->mHost->mapToGlobal(place).toPoint();
    }
    return place.toPoint();
}

// A node without surroundings is a window or in a tree that has no widget yet: none is made for
// it. One that is drawn in a row passes the call to its children, as only they may need widgets.
// The rest get their widget here, with the place, the enabled state and the visibility combined
// from node and ancestors.
void NodeWidget::Place(UI_Node& node) {
    NodeWidget* const link = node.mWidget;
    bool const hasWidget = link && link->mWidget;
    if (link && link->mHost) {
        for (size_t i = 0; i < node.Children().size(); ++i) Place(*node.Children()[i]);
        return;
    }
    Surroundings const around = Around(node);
    if (!around.widget) {
        if (!hasWidget) return;
        link->mWidget->setEnabled(!node.mDisabled);
        // Dialogs come when they run.
        bool const isDialog = link->mOwnsWidget && link->mWidget->isWindow();
        if (!isDialog || !node.mShown) link->mWidget->setVisible(node.mShown);
        return;
    }
    if (around.drawn && node.IsDrawn() && !hasWidget) {
        for (size_t i = 0; i < node.Children().size(); ++i) Place(*node.Children()[i]);
        return;
    }
    // Rows come and go all the time, and many of their controls are hidden.
    if (around.drawn && !hasWidget && !(node.mShown && around.visible)) return;

    NodeWidget& own = Make(node);
    QWidget* const widget = own.mWidget;
    // A widget from a layout may lie deeper inside and stays there. Any other is moved over, and
    // from then on its place comes from the node, not from Qt.
    if (!around.widget->isAncestorOf(widget)) {
        own.mPlacedByQt = false;
        widget->setParent(around.widget);
    }
    QRectF rect = ToQt(node.mRect).translated(around.offset);
    // In a row 100 wide, a control from 80 to 140 shows only up to 100, and one that starts at 120
    // has nothing left and is hidden below.
    if (around.drawn) rect = rect.intersected(around.clip);
    if (!own.mPlacedByQt) widget->setGeometry(OnPixels(rect));
    widget->setEnabled(!node.mDisabled && around.enabled);
    widget->setVisible(node.mShown && around.visible && !(around.drawn && rect.isEmpty()));
}

void NodeWidget::Remove(UI_Node& node) {
    NodeWidget* const link = node.mWidget;
    if (!link || !link->mWidget) {
        for (size_t i = 0; i < node.Children().size(); ++i) Remove(*node.Children()[i]);
        return;
    }
    bool const inRow = Around(node).drawn;
    if (!link->mWidget->isWindow()) link->LeaveLayout();
    // Losing the focus calls handlers. One of them may remove the node as well.
    QPointer<QWidget> const widget = link->mWidget;
    widget->hide();
    if (!widget || node.mWidget != link) return;
    // Row controls are made anew when they are needed again; other widgets are kept for the node,
    // without a parent.
    if (inRow && link->mOwnsWidget) return Drop(node);
    widget->setParent(nullptr);
}

void NodeWidget::Drop(UI_Node& node) {
    // The node is free for a new link at once. The old one loses its node, so the event filter
    // lets events that still arrive for the widget pass without touching the node.
    NodeWidget* const link = std::exchange(node.mWidget, nullptr);
    if (!link) return;
    link->mNode = nullptr;
    QWidget* const widget = link->mWidget;
    if (!widget || !link->mOwnsWidget) {
        link->deleteLater();
        return;
    }
    // One of its own events may still be running.
    widget->hide();
    widget->deleteLater();
}

void NodeWidget::SetHost(ui::UI_SubView& top, QWidget* viewport) {
    if (viewport) {
        auto& link = top.mWidget ? *top.mWidget : *new NodeWidget(top);
        link.setParent(viewport);
        link.mHost = viewport;
        return Place(top);
    }
    if (!top.mWidget) return;
    // The children go first: while the host is known, Remove sees that they lie in a row and drops
    // their widgets.
    for (size_t i = 0; i < top.GetChildCount(); ++i) Remove(*top.GetChild(i));
    Drop(top);
}

bool NodeWidget::IsInUse(ui::UI_SubView const& top) {
    auto const isInside = [&](QWidget* widget) {
        UI_Node* node = NodeOf(widget);
        while (node && node != &top) node = node->mParent;
        return node != nullptr;
    };
    // The focus of its window, which need not be the active one.
    QWidget* const host = top.mWidget ? top.mWidget->mHost : nullptr;
    if ((host && isInside(host->window()->focusWidget())) || isInside(QWidget::mouseGrabber())) return true;
    QWidget* const popup = QApplication::activePopupWidget();
    return popup && isInside(popup->parentWidget());
}

void NodeWidget::SetRect(UI_Node& node, RectF const& rect) {
    float const wider = rect.width - node.mRect.width, higher = rect.height - node.mRect.height;
    node.mRect = rect;
    // Children's rectangles are relative to the parent, so a pure move does not touch them.
    if (wider == 0 && higher == 0) return;

    Hold const hold(node);
    for (size_t i = 0; i < node.Children().size(); ++i) {
        Ptr<UI_Node> const child = node.Children()[i];
        if (child->mBinding == ui::kStay || (child->mWidget && child->mWidget->mPlacedByQt)) continue;
        // Widths may fall below zero here. So everything is back in its place when the parent grows again.
        RectF follows = child->mRect;
        // When the parent grows from 200 to 250, a child at 150 that stays right goes to 200, and
        // one that follows with a width of 100 gets 150. Shrunk from 200 to 50 instead, that width
        // becomes -50, zero on the screen, and growing back restores 100.
        if (child->mBinding == ui::kStayRight) follows.x += wider;
        if (child->mBinding == ui::kFollowWidth || child->mBinding == ui::kFollowBoth) follows.width += wider;
        if (child->mBinding == ui::kFollowBoth) follows.height += higher;
        SetRect(*child, follows);
        Place(*child);
    }
    Dispatch("size change", node, [&] { node.UI_SizeChanged(node.UI_GetLocalRectF()); });
    if (!node.mExtras || !node.mExtras->sizeChanged) return;
    // Copied, as the handler may replace itself or take the extras away while it runs.
    auto const sizeChanged = node.mExtras->sizeChanged;
    Dispatch("size change", node, sizeChanged);
}

void NodeWidget::ReadRect() {
    if (!mPlacedByQt) return;
    ActivateLayouts(mWidget);
    Resized();
}

void NodeWidget::Resized() {
    if (!mPlacedByQt || !mWidget || !mNode) return;
    QRect const now = mWidget->geometry();
    // Compared in pixels: a width of 10.4 already matches 10 on the screen and is not overwritten
    // with the rounded value.
    if (OnPixels(ToQt(mNode->mRect)) != now) SetRect(*mNode, FromQt(QRectF(now)));
}

void NodeWidget::Resize(UI_Node& node, RectF const& rect) {
    NodeWidget* const link = node.mWidget;
    if (!link || !link->mWidget) return SetRect(node, rect);
    link->mWidget->resize(OnPixels(ToQt(rect)).size());
    // Limits of the widget may have changed the wish, so the size is read back, not assumed.
    link->ReadRect();
}

// True means that a window has taken the rectangle; false, that the node's place is now its own
// affair. ReadRect comes before the removal, so that the node starts from the last place its
// layout gave it.
bool NodeWidget::LeaveLayout(RectF const& forRect) {
    if (!mPlacedByQt || !mWidget) return false;
    if (mWidget->isWindow()) {
        Resize(*mNode, forRect);
        return true;
    }
    ReadRect();
    if (QLayout* const layout = mWidget->parentWidget()->layout()) RemoveFromLayout(*layout, mWidget);
    mPlacedByQt = false;
    return false;
}

void NodeWidget::ReadFrameFromLayout() {
    QWidget const* const around = mWidget->parentWidget();
    mPlacedByQt = !around || around->layout();
    // What lies in it by hand was drawn for this size.
    QSize const drawn = mPlacedByQt && around ? mWidget->minimumSize() : mWidget->size();
    mNode->mRect = FromQt(QRectF(mWidget->pos(), QSizeF(drawn)));
    mNode->mID = mWidget->objectName().toStdString();
    mNode->UI_SetLayoutBinding(mWidget->property("layoutBinding").toInt());
    if (!mWidget->accessibleName().isEmpty())
        mNode->GetExtras().accessibleName = native::FromQt(mWidget->accessibleName());
    // A child that has not been shown yet counts as hidden too. Only the second test tells that it
    // was hidden on purpose.
    bool const hidden = mWidget->isHidden() && mWidget->testAttribute(Qt::WA_WState_ExplicitShowHide);
    if (hidden) mNode->mShown = false;
    if (!mWidget->isEnabledTo(mWidget->parentWidget())) mNode->mDisabled = true;
    if (mWidget->toolTip().isEmpty()) return;
    mNode->GetExtras().toolTip = native::FromQt(mWidget->toolTip());
    mWidget->setToolTip({});  // shown by ourselves, as plain text
}

void NodeWidget::ReadStateFromLayout() {
    mNode->ReadState(*this);
    Write();
}

void NodeWidget::Write() {
    if (!mWidget || !mNode) return;
    bool const before = std::exchange(mWriting, true);
    if (mNode->mFocus == UI_Node::Focus::kRefused) mWidget->setFocusPolicy(Qt::NoFocus);
    // A tree leads the Tab key to the controls of its rows, and has taken it from them.
    if (mNode->mFocus == UI_Node::Focus::kWanted && mWidget->focusPolicy() != Qt::ClickFocus)
        mWidget->setFocusPolicy(Qt::StrongFocus);
    // The wheel only scrolls. Who turns it over a popup goes on typing where he was.
    if (mWidget->focusPolicy() == Qt::WheelFocus) mWidget->setFocusPolicy(Qt::StrongFocus);
    mNode->WriteState(*this);
    if (mNode->mExtras) WriteAccessibleName();
    mWriting = before;
}

// Qt names what has a text by it.
void NodeWidget::WriteAccessibleName() {
    QString const name = ToQt(mNode->UI_GetAccessibleName()), toolTip = ToQt(mNode->mExtras->toolTip);
    auto const* const button = qobject_cast<QAbstractButton*>(mWidget);
    bool const hasText = (button && !button->text().isEmpty()) || qobject_cast<QLabel*>(mWidget);
    mWidget->setAccessibleName(hasText ? QString() : name);
    // The tooltip becomes the description unless it would say the name twice: a picture button
    // named "Zoom" with the tooltip "Zoom" gets no description.
    mWidget->setAccessibleDescription(hasText || name != toolTip ? toolTip : QString());
}

void NodeWidget::Invalidate(UI_Node const& node) {
    if (node.mWidget && node.mWidget->mWidget) {
        QWidget* const widget = node.mWidget->mWidget;
        widget->update();
        // It covers the area, so Qt would not draw it.
        if (auto* const area = qobject_cast<QAbstractScrollArea*>(widget)) area->viewport()->update();
        return;
    }
    if (node.mWidget && node.mWidget->mHost) return node.mWidget->mHost->update(ToQt(node.mRect).toAlignedRect());
    Surroundings const around = Around(node);
    if (!around.drawn) return;
    QRectF const rect = ToQt(node.mRect).translated(around.offset);
    around.widget->update(rect.intersected(around.clip).toAlignedRect());
}

void NodeWidget::MoveFocus(QWidget* before, QWidget* now) {
    auto const contains = [](UI_Node const* node, UI_Node const* inner) {
        while (inner && inner != node) inner = inner->mParent;
        return inner != nullptr;
    };
    // Nodes that contain both the old and the new focus hear nothing. From one field to another in
    // the same panel, the first field is told kLost, then the second kGained, the panel neither.
    // Losses come before gains, each from the inside out. Without a new focus the whole chain up
    // to the top loses it.
    UI_Node* const lost = NodeOf(before);
    UI_Node* const gained = NodeOf(now);
    struct Change {
        Change(UI_Node& n, ui::FocusChangeReason r) : node(n), hold(n), reason(r) {}
        UI_Node& node;
        Hold hold;
        ui::FocusChangeReason reason;
    };
    // A handler may take any of them away.
    std::list<Change> changes;
    for (UI_Node* node = lost; node && !contains(node, gained); node = node->mParent)
        changes.emplace_back(*node, ui::kLost);
    for (UI_Node* node = gained; node && !contains(node, lost); node = node->mParent)
        changes.emplace_back(*node, ui::kGained);
    for (Change const& change : changes) {
        if (!change.node.HearsKeyboardFocus()) continue;
        Dispatch("focus", change.node, [&] { change.node.UI_FocusChanged(change.reason); });
    }
}

bool NodeWidget::eventFilter(QObject* object, QEvent* event) {
    if (object != mWidget || !mNode) return false;
    switch (event->type()) {
        case QEvent::Resize:
        case QEvent::Move: {
            // Marks this widget so that ReadRect activates layouts in it but not those around it,
            // which may be at work.
            Placing const placing(*mWidget);
            ReadRect();
            return false;
        }
        case QEvent::Paint: return Paint();
        case QEvent::Show:
        case QEvent::Hide:
            // Who has lent the window may show it too.
            if (!mOwnsWidget) mNode->mShown = !mWidget->isHidden();
            return false;
        case QEvent::ToolTip: {
            auto const& help = static_cast<QHelpEvent const&>(*event);
            return native::ShowToolTip(*mNode, help.globalPos());
        }
        case QEvent::DragEnter:
        case QEvent::DragMove:
        case QEvent::DragLeave:
        case QEvent::Drop: {
            auto* const view = dynamic_cast<ui::UI_SubView*>(mNode);
            return view && HandleDragEvent(*view, *event);
        }
        case QEvent::Wheel:
            // Scrolling a list must never change the values that pass under the pointer.
            event->ignore();
            // True keeps the event from these controls; being ignored, it goes on to the parent,
            // which can scroll.
            return qobject_cast<QComboBox*>(object) || qobject_cast<QAbstractSpinBox*>(object) ||
                   qobject_cast<QSlider*>(object);
        default: return false;
    }
}

bool NodeWidget::Paint() {
    bool const hasDrawFunction = mNode->mExtras && mNode->mExtras->draw;
    if (!mDrawsNode && !hasDrawFunction) return false;
    QPainter painter(mWidget);
    PainterSketchling sketchling(painter);
    // True stops Qt's own painting. A draw function that returns false lets the widget paint
    // itself, unless the node is one that we draw anyway.
    return DrawContent(*mNode, &sketchling) || mDrawsNode;
}

// Returns only what the draw function said. When that is false or missing, a drawn node's UI_Draw
// takes over, and the result stays false.
bool NodeWidget::DrawContent(UI_Node const& node, sketchling::Sketchling* sketchling) {
    bool drawn = false;
    if (node.mExtras && node.mExtras->draw) {
        auto const draw = node.mExtras->draw;
        sketchling::SaveAndRestoreStateStack const state(sketchling->GetSurface());
        Dispatch("drawing", node, [&] { drawn = draw(&node, sketchling); });
    }
    if (!drawn && node.IsDrawn()) Dispatch("drawing", node, [&] { node.UI_Draw(sketchling); });
    return drawn;
}

void NodeWidget::Draw(UI_Node const& node, sketchling::Sketchling* sketchling) {
    if (!node.mShown || !node.IsDrawn() || (node.mWidget && node.mWidget->mWidget)) return;
    RectF const& rect = node.mRect;
    if (rect.width <= 0 || rect.height <= 0) return;
    sketchling::SaveAndRestoreStateStack const state(sketchling->GetSurface());
    sketchling->GetSurface()->ConcatMatrix({{{1, 0, 0}, {0, 1, 0}, {rect.x, rect.y, 1}}});
    sketchling->GetSurface()->ClipRect({0, 0, rect.width, rect.height});
    DrawContent(node, sketchling);
}

// The point is in the parent's coordinates. Children are tried from the last to the first, so of
// two that overlap the later one is found, and the deepest hit wins.
ui::UI_Node* NodeWidget::NodeAt(UI_Node& node, PointF point) {
    if (!node.mShown || !node.mRect.Contains(point)) return nullptr;
    PointF const inside{point.x - node.mRect.x, point.y - node.mRect.y};
    for (size_t i = node.Children().size(); i-- > 0;) {
        if (UI_Node* const found = NodeAt(*node.Children()[i], inside)) return found;
    }
    return &node;
}

bool NodeWidget::ShowToolTip(UI_Node& node, PointF point, QPoint globalPoint) {
    for (UI_Node* at = NodeAt(node, point); at; at = at->mParent) {
        if (native::ShowToolTip(*at, globalPoint)) return true;
        if (at == &node) break;
    }
    return false;
}

// Goes by the nodes alone and needs no widget. One hidden ancestor is enough for false.
bool NodeWidget::IsVisible(UI_Node const& node) {
    for (UI_Node const* above = &node; above; above = above->mParent) {
        if (!above->mShown) return false;
    }
    return true;
}

bool NodeWidget::IsEnabled(UI_Node const& node) {
    for (UI_Node const* above = &node; above; above = above->mParent) {
        if (above->mDisabled) return false;
    }
    return true;
}

}  // namespace qelui::native
