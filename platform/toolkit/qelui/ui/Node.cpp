/*
 * Keeps the tree of nodes and carries its changes over to Qt's widgets by way of NodeWidget. A
 * setter typically returns early if nothing changes, otherwise alters the field, has the node
 * placed again and invalidates what is seen. UI_SubView holds its children with counted pointers,
 * while mParent is a plain pointer back that ChildRemove clears. Qt layouts can move widgets on
 * their own, so rectangles are first read back from them. Handlers may run when the focus moves,
 * and the code after that must not rely on an unchanged tree.
 */
#include "platform/toolkit/qelui/ui/Node.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QWindow>
#include <algorithm>

#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/Timers.h"
#include "platform/toolkit/qelui/ui/Dialog.h"

namespace qelui::ui {

using native::NodeWidget;

UI_Node::UI_Node() = default;

UI_Node::~UI_Node() {
    // Comes first, so that no timer can call a node that is being taken apart.
    native::StopTimers(*this);
    NodeWidget::Drop(*this);
}

UI_Node* UI_Node::UI_GetRootNode() {
    UI_Node* top = this;
    while (top->mParent) top = top->mParent;
    // A panel's topmost node may lie in a window that has a node of its own.
    NodeWidget* const link = NodeWidget::Of(*top);
    // Without a widget, or when its window has no node, the topmost parent is the answer.
    UI_Node* const window = link && link->As() ? NodeWidget::NodeOf(link->As()->window()) : nullptr;
    return window ? window : top;
}

void UI_Node::UI_RemoveFromParent() {
    if (auto* const parent = dynamic_cast<UI_SubView*>(mParent)) parent->ChildRemove(this);
}

Ptr<UI_Node> UI_Node::GetNodeForID(std::string const& id) {
    // The node itself comes before its children, and each child's whole subtree before the next
    // child. Of several nodes with the same id the first in this order is found.
    if (mID == id) return this;
    for (Ptr<UI_Node> const& child : Children()) {
        if (Ptr<UI_Node> found = child->GetNodeForID(id)) return found;
    }
    return nullptr;
}

void UI_Node::UI_Show(bool show) {
    if (mShown == show) return;
    // Must come before mShown changes, while the node still counts as visible.
    if (!show) GiveFocusAway();
    // Invalidated on both sides of the change: here for what has been seen until now, at the end
    // for what is seen from now on.
    NodeWidget::Invalidate(*this);
    mShown = show;
    NodeWidget::Place(*this);
    // A window has nothing above it that would bring it up.
    if (QWidget* const window = mWidget && dynamic_cast<OS_Window*>(this) ? mWidget->As() : nullptr)
        window->setVisible(show);
    NodeWidget::Invalidate(*this);
}

bool UI_Node::UI_IsOnScreen() const {
    QWidget const* const widget = NodeWidget::IsVisible(*this) ? NodeWidget::NearestWidget(*this) : nullptr;
    QWindow const* const window = widget ? widget->window()->windowHandle() : nullptr;
    // Exposed alone is not enough: a widget scrolled out of its parent's area has an empty visible
    // region.
    return window && window->isExposed() && !widget->visibleRegion().isEmpty();
}

float UI_Node::UI_GetPixelRatio() const {
    QWidget const* const widget = NodeWidget::NearestWidget(*this);
    return widget ? float(widget->devicePixelRatio()) : 1;
}

void UI_Node::UI_SetDisabled(bool disabled) {
    if (mDisabled == disabled) return;
    if (disabled) GiveFocusAway();
    mDisabled = disabled;
    NodeWidget::Place(*this);
    NodeWidget::Invalidate(*this);
}

void UI_Node::UI_SetToolTip(UTF16String const& text, int width) {
    // A node without extras has no tooltip anyway, so nothing is allocated for an empty one. The
    // width is then not kept either.
    if (text.empty() && !mExtras) return;
    GetExtras().toolTip = text;
    GetExtras().toolTipWidth = width;
    if (mWidget) StateChanged();
}

UTF16String UI_Node::UI_GetToolTip() const { return mExtras ? mExtras->toolTip : UTF16String(); }

int UI_Node::UI_GetToolTipWidth() const { return mExtras ? mExtras->toolTipWidth : 400; }

void UI_Node::UI_SetAccessibleName(UTF16String const& name) {
    if (name == (mExtras ? mExtras->accessibleName : UTF16String())) return;
    GetExtras().accessibleName = name;
    if (mWidget) mWidget->Write();
}

UTF16String UI_Node::UI_GetAccessibleName() const {
    // Without a name of its own the node is known by its tooltip.
    return mExtras && !mExtras->accessibleName.empty() ? mExtras->accessibleName : UI_GetToolTip();
}

RectF UI_Node::UI_GetLocalRectF(bool inParent) const {
    if (mWidget) {
        // A layout around a hidden window has moved the parent, and nobody has said so yet.
        if (mBinding != kStay && mParent) mParent->UI_GetLocalRectF();
        // Brings mRect up to date with what a layout has done, after the parents have done the
        // same. Code that needs the current rectangle has to come through here.
        mWidget->ReadRect();
    }
    // A negative size is given out as 0, but mRect itself keeps it.
    float const width = std::max(mRect.width, 0.f), height = std::max(mRect.height, 0.f);
    return inParent ? RectF{mRect.x, mRect.y, width, height} : RectF{0, 0, width, height};
}

void UI_Node::UI_SetLocalRectF(RectF const& rect) {
    // The parent may have grown in a layout without telling yet. Its children follow from where they were until now.
    if (mParent) mParent->UI_GetLocalRectF();
    if (mWidget && mWidget->LeaveLayout(rect)) return;
    // Compared only now, since the calls above may have changed mRect.
    if (rect == mRect) return;
    NodeWidget::Invalidate(*this);
    NodeWidget::SetRect(*this, rect);
    NodeWidget::Place(*this);
    NodeWidget::Invalidate(*this);
}

void UI_Node::UI_SetLayoutBinding(int binding) {
    // Only 1 is translated; other numbers are stored as they are and have to fit into an unsigned
    // char.
    mBinding = static_cast<unsigned char>(binding == 1 ? kFollowWidth : binding);
}

SizeF UI_Node::UI_GetRecommendedSize() const { return MeasureContent(); }

void UI_Node::UI_InstallSizeChangedNotifyFunction(std::function<void()> function) {
    GetExtras().sizeChanged = std::move(function);
}

void UI_Node::UI_Invalidate() { NodeWidget::Invalidate(*this); }

void UI_Node::UI_UpdateNow() {
    // Callers ask for it after every row that they insert. More often than the eye sees is lost time.
    static QElapsedTimer sinceLast;
    // The clock is shared by all nodes, so an update of one also holds back the others. It starts
    // after the drawing: if that took 30 ms, the next update can come 46 ms after the start of
    // this one. A skipped request stays in the event queue.
    if (sinceLast.isValid() && sinceLast.elapsed() < 16) return;
    QWidget* const widget = NodeWidget::NearestWidget(*this);
    if (!widget) return;
    // Sends only the waiting paint request of this window. Mouse and key events stay in the queue,
    // so no input handler runs in the middle of the caller's work.
    QCoreApplication::sendPostedEvents(widget->window(), QEvent::UpdateRequest);
    sinceLast.start();
}

void UI_Node::UI_SetCustomDrawFunction(std::function<bool(UI_Node const*, sketchling::Sketchling*)> draw) {
    GetExtras().draw = std::move(draw);
    UI_Invalidate();
}

void UI_Node::UI_InstallTimer(double seconds, int id) { native::StartTimer(*this, seconds, id); }

void UI_Node::UI_RemoveTimer(int id) { native::StopTimer(*this, id); }

bool UI_Node::UI_HasKeyboardFocus() const {
    // Goes up from the node with the focus, so a node also has the focus when it lies on something
    // inside it.
    for (UI_Node const* node = UI_GetKeyboardFocusLeafNode(); node; node = node->mParent) {
        if (node == this) return true;
    }
    return false;
}

void UI_Node::UI_GainKeyboardFocus() {
    if (mWidget && mWidget->As()) mWidget->As()->setFocus(Qt::OtherFocusReason);
}

void UI_Node::UI_LoseKeyboardFocus() {
    if (UI_HasKeyboardFocus()) QApplication::focusWidget()->clearFocus();
}

void UI_Node::SetWantsKeyboardFocus(bool wants) {
    mFocus = wants ? Focus::kWanted : Focus::kRefused;
    if (mWidget) StateChanged();
}

// The focus goes to the nearest node above that wants it, is visible and is enabled. If there is
// none, it stays where it is. Callers use this before they hide, disable or remove the node, as
// the way up needs mParent.
void UI_Node::GiveFocusAway() {
    if (!UI_HasKeyboardFocus()) return;
    for (UI_Node* above = mParent; above; above = above->mParent) {
        if (above->mFocus == Focus::kWanted && NodeWidget::IsVisible(*above) && NodeWidget::IsEnabled(*above)) {
            return above->UI_GainKeyboardFocus();
        }
    }
}

UI_Node* UI_Node::UI_GetKeyboardFocusLeafNode() {
    UI_Node* const node = NodeWidget::NodeOf(QApplication::focusWidget());
    return node ? node->FocusLeaf() : nullptr;
}

void UI_Node::UI_Draw(sketchling::Sketchling* sketchling) const {
    // Later children are drawn over earlier ones.
    for (Ptr<UI_Node> const& child : Children()) NodeWidget::Draw(*child, sketchling);
}

void UI_Node::MakeWidget(native::NodeWidget& link) { link.Take(NodeWidget::MakeView())->setAcceptDrops(true); }

SizeF UI_Node::MeasureContent() const {
    RectF const rect = UI_GetLocalRectF();
    return {rect.width, rect.height};
}

std::vector<Ptr<UI_Node>> const& UI_Node::Children() const {
    // Returned by reference, so it has to outlive the call. Walks through the tree need no special
    // case for nodes without children.
    static std::vector<Ptr<UI_Node>> const none;
    return none;
}

void UI_Node::StateChanged() {
    if (mWidget) mWidget->Write();
    NodeWidget::Invalidate(*this);
}

UI_Node::Extras& UI_Node::GetExtras() {
    // Made at the first write. Readers use defaults while it is null, such as the tooltip width of
    // 400.
    if (!mExtras) mExtras = std::make_unique<Extras>();
    return *mExtras;
}

// Done here because mChildren is already gone when the destructor of UI_Node runs. Children that
// others still hold lose their pointer to this parent.
UI_SubView::~UI_SubView() { DeleteAllChildren(); }

void UI_SubView::ChildPushBack(Ptr<UI_Node> child) {
    if (!child) return;
    // A node is not put into itself or into one of its own descendants. That would close a ring in
    // which the nodes keep each other alive and the walks upwards never end.
    for (UI_Node const* above = this; above; above = above->UI_GetParentNode()) {
        if (above == child.get()) return;
    }
    // The parameter keeps the child alive while its old parent lets go of it. A child that is
    // already here moves to the end.
    child->UI_RemoveFromParent();
    child->mParent = this;
    child->mIsChild = true;
    mChildren.push_back(child);
    NodeWidget::Place(*child);
    NodeWidget::Invalidate(*child);
}

void UI_SubView::ChildRemove(UI_Node* child) {
    auto const place = std::find(mChildren.begin(), mChildren.end(), child);
    if (place == mChildren.end()) return;
    // The vector may have the last reference, and the node is still needed after it is erased.
    Ptr<UI_Node> const held = *place;
    held->GiveFocusAway();
    NodeWidget::Invalidate(*held);
    // Losing the focus calls handlers, and they may have removed it already.
    if (held->UI_GetParentNode() != this) return;
    // Searched again, because handlers may have added or removed other children and made the first
    // iterator invalid.
    mChildren.erase(std::find(mChildren.begin(), mChildren.end(), child));
    NodeWidget::Remove(*held);
    held->mParent = nullptr;
    held->mIsChild = false;
}

UI_Node* UI_SubView::GetChild(size_t index) const {
    return index < mChildren.size() ? mChildren[index].get() : nullptr;
}

// Asks for the last child anew each time, since handlers called by ChildRemove may change the
// list.
void UI_SubView::DeleteAllChildren() {
    while (!mChildren.empty()) ChildRemove(mChildren.back().get());
}

}  // namespace qelui::ui
