#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/Error.h"
#include "platform/toolkit/qelui/datatransfer/DragData.h"
#include "platform/toolkit/qelui/sketchling/Sketchling.h"

namespace qelui::native {
class NodeWidget;
}

namespace qelui::ui {

enum FocusChangeReason { kGained = 0, kLost = 1 };

// How a node follows its parent's size; rectangles set by hand are the starting point. 1 counts as 4.
enum LayoutBinding { kStay = 0, kFollowWidth = 4, kStayRight = 5, kFollowBoth = 12 };

// A view or control: holds its own state and needs a widget only while it is shown. A parent holds its children.
class UI_Node : public virtual RefCountedObject {
public:
    UI_Node();
    UI_Node(UI_Node const&) = delete;
    UI_Node& operator=(UI_Node const&) = delete;

    UI_Node* UI_GetParentNode() const { return mParent; }  // null at the top
    UI_Node* UI_GetRootNode();                             // the window, or the topmost node
    void UI_RemoveFromParent();                            // no parent: nothing

    std::string const& UI_GetNodeID() const { return mID; }
    void UI_SetNodeID(std::string id) { mID = std::move(id); }
    Ptr<UI_Node> GetNodeForID(std::string const& id);  // this node or one below it; null when absent
    // Absent or of another kind: throws "Invalid type conversion."
    template <class T> T* GetTypedControlForID(std::string const& id) {
        return qelcore::utility::NonOptionalDynamicCast<T>(GetNodeForID(id).get());
    }

    // The node's own flags. A hidden or disabled parent hides or disables it too.
    void UI_Show(bool show = true);
    bool UI_IsShown() const { return mShown; }
    // The user can see some of it now: it lies in no panel behind another one, in no part that is scrolled away, and in
    // no minimised window.
    bool UI_IsOnScreen() const;
    // Of its screen, in a length of 1.
    float UI_GetPixelRatio() const;
    void UI_SetDisabled(bool disabled);
    bool UI_IsDisabled() const { return mDisabled; }

    // Plain text with line breaks.
    void UI_SetToolTip(UTF16String const& text, int width = 400);
    UTF16String UI_GetToolTip() const;
    int UI_GetToolTipWidth() const;

    // What a screen reader calls a node that shows no text of its own: a bar, a picture, a drawn hint. Without one: its
    // tool tip.
    void UI_SetAccessibleName(UTF16String const&);
    UTF16String UI_GetAccessibleName() const;

    // In the parent's coordinates, or (0, 0, width, height).
    RectF UI_GetLocalRectF(bool inParent = false) const;
    void UI_SetLocalRectF(RectF const& rectInParent);
    void UI_SetLayoutBinding(int binding);
    int UI_GetLayoutBinding() const { return mBinding; }
    SizeF UI_GetRecommendedSize() const;  // what the content needs, also without a widget
    // Called at once, and only when the size has really changed.
    void UI_InstallSizeChangedNotifyFunction(std::function<void()>);

    void UI_Invalidate();
    void UI_UpdateNow();  // draws what is invalid without waiting for the event loop
    // Called instead of the node's own drawing; false: the node draws itself as well, over it.
    void UI_SetCustomDrawFunction(std::function<bool(UI_Node const*, sketchling::Sketchling*)>);

    // Repeats until it is removed; the same id again restarts it.
    void UI_InstallTimer(double seconds, int id);
    void UI_RemoveTimer(int id);

    bool UI_HasKeyboardFocus() const;  // this node or anything in it
    void UI_GainKeyboardFocus();
    void UI_LoseKeyboardFocus();
    void SetWantsKeyboardFocus(bool);
    static UI_Node* UI_GetKeyboardFocusLeafNode();  // null when no node has it

    virtual void UI_Draw(sketchling::Sketchling*) const;  // in its own coordinates: the node and its children
    virtual void UI_SizeChanged(RectF const& localRect) {}
    virtual void UI_FocusChanged(FocusChangeReason) {}
    virtual bool UI_DoTimerNotify(int id) { return false; }  // false: not mine

protected:
    ~UI_Node() override;

    // UI_FocusChanged tells of the keyboard. A panel hears there of its own focus instead.
    virtual bool HearsKeyboardFocus() const { return true; }

    // The side towards the screen. Only the toolkit's own classes have something to say here: native/NodeWidget.h.
    virtual void MakeWidget(native::NodeWidget&);
    virtual void WriteState(native::NodeWidget&) const {}
    virtual void ReadState(native::NodeWidget&) {}
    virtual bool IsDrawn() const { return true; }
    virtual SizeF MeasureContent() const;
    virtual UI_Node* FocusLeaf() { return this; }  // the node that has the focus when the widget has it
    virtual std::vector<Ptr<UI_Node>> const& Children() const;

    void StateChanged();  // writes the state into the widget, and has the node drawn anew

private:
    friend class native::NodeWidget;
    friend class UI_SubView;
    struct Extras;
    enum class Focus : unsigned char { kAsUsual, kWanted, kRefused };

    Extras& GetExtras();
    void GiveFocusAway();  // to the nearest node above that wants it

    std::string mID;
    RectF mRect;
    UI_Node* mParent = nullptr;
    native::NodeWidget* mWidget = nullptr;
    std::unique_ptr<Extras> mExtras;  // what few nodes have: tool tip, functions, timers
    unsigned char mBinding = kStay;
    Focus mFocus = Focus::kAsUsual;
    bool mShown = true;
    bool mDisabled = false;
    bool mIsChild = false;  // among the children of its parent
};

// A view that holds others and can take drops.
class UI_SubView : public UI_Node {
public:
    void ChildPushBack(Ptr<UI_Node>);  // the last child lies on top; one with another parent moves here
    void ChildRemove(UI_Node*);
    size_t GetChildCount() const { return mChildren.size(); }
    UI_Node* GetChild(size_t index) const;  // null when out of range
    void DeleteAllChildren();

    // A drag over the view. The answers say whether it is taken and with which effect.
    virtual bool UI_WantsDragDropEvents() { return false; }
    virtual bool UI_HandleDragEnter(PointF, datatransfer::OS_ReceiveData&, int& effect) { return false; }
    virtual bool UI_HandleDragOver(PointF, datatransfer::OS_ReceiveData&, int& effect) { return false; }
    virtual void UI_HandleDragLeave(datatransfer::OS_ReceiveData&) {}
    virtual bool UI_HandleDrop(PointF, datatransfer::OS_ReceiveData&, int& effect) { return false; }

protected:
    ~UI_SubView() override;

    std::vector<Ptr<UI_Node>> const& Children() const final { return mChildren; }

private:
    std::vector<Ptr<UI_Node>> mChildren;
};
using UI_LayoutView = UI_SubView;

// Holds a foreign widget; native::MakeView makes it.
class OS_View : public UI_SubView {};

}  // namespace qelui::ui
