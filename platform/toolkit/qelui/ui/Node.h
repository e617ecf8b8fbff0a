#pragma once

#include <functional>
#include <string>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/datatransfer/DragData.h"
#include "platform/toolkit/qelui/sketchling/Sketchling.h"

namespace qelui::ui {

enum FocusChangeReason { kGained = 0, kLost = 1 };
// How a node follows its parent's size; rectangles set by hand are the starting point.
// 1 counts as 4
enum LayoutBinding { kStay = 0, kFollowWidth = 4, kStayRight = 5, kFollowBoth = 12 };

// A view or control: holds its own state and needs a widget only while it is shown. A parent holds its children.
class UI_Node : public virtual RefCountedObject {
public:
    // null at the top; also the Parts' UI_GetParentContainer
    UI_Node* UI_GetParentNode() const;
    // the window, or the topmost node
    UI_Node* UI_GetRootNode();
    // no parent: nothing
    void UI_RemoveFromParent();
    std::string const& UI_GetNodeID() const;
    void UI_SetNodeID(std::string);
    // this node or one below it; null when absent
    Ptr<UI_Node> GetNodeForID(std::string const& id);
    // absent or another kind: "Invalid type conversion."
    template <class T> T* GetTypedControlForID(std::string const& id);

    // its own flag; a hidden parent hides it too
    void UI_Show(bool = true);
    bool UI_IsShown() const;
    // likewise; also the Parts' SetDisabled
    void UI_SetDisabled(bool);
    bool UI_IsDisabled() const;
    // plain text with line breaks
    void UI_SetToolTip(UTF16String const&, int width = 400);
    UTF16String UI_GetToolTip() const;

    // true: in the parent's coordinates; false: (0, 0, width, height)
    RectF UI_GetLocalRectF(bool inParent = false) const;
    // in the parent's coordinates
    void UI_SetLocalRectF(RectF const&);
    void UI_SetLayoutBinding(int);
    // what the content needs, also without a widget
    SizeF UI_GetRecommendedSize() const;
    // at once, on real changes only
    void UI_InstallSizeChangedNotifyFunction(std::function<void()>);

    // all of it
    void UI_Invalidate();
    // draws what is invalid without waiting for the event loop
    void UI_UpdateNow();
    // true = drawn
    void UI_SetCustomDrawFunction(std::function<bool(UI_Node const*, sketchling::Sketchling*)>);

    // repeats until removed; the same id again restarts it
    void UI_InstallTimer(double seconds, int id);
    void UI_RemoveTimer(int id);

    // this node or anything in it
    bool UI_HasKeyboardFocus() const;
    void UI_GainKeyboardFocus();
    void UI_LoseKeyboardFocus();
    void SetWantsKeyboardFocus(bool);
    // null when no node has it
    static UI_Node* UI_GetKeyboardFocusLeafNode();

    // in its own coordinates; the base draws the node and its children
    virtual void UI_Draw(sketchling::Sketchling*) const;
    virtual void UI_SizeChanged(RectF const&);
    virtual void UI_FocusChanged(FocusChangeReason);
    // false: not mine
    virtual bool UI_DoTimerNotify(int id);
};

// A view that holds others (the Parts' UI_Container too) and can take drops.
class UI_SubView : public UI_Node {
public:
    // the last child lies on top; one with another parent moves here
    void ChildPushBack(Ptr<UI_Node>);
    void ChildRemove(UI_Node*);
    size_t GetChildCount() const;
    UI_Node* GetChild(size_t) const;
    void DeleteAllChildren();

    // false
    virtual bool UI_WantsDragDropEvents();
    virtual bool UI_HandleDragEnter(PointF, datatransfer::OS_ReceiveData&, int& effect);
    virtual bool UI_HandleDragOver(PointF, datatransfer::OS_ReceiveData&, int& effect);
    virtual void UI_HandleDragLeave(datatransfer::OS_ReceiveData&);
    virtual bool UI_HandleDrop(PointF, datatransfer::OS_ReceiveData&, int& effect);
};
using UI_LayoutView = UI_SubView;
// holds a foreign widget; made by native::MakeView
class OS_View : public UI_SubView {};

}  // namespace qelui::ui
