#pragma once

#include <QObject>
#include <QPointer>
#include <QWidget>
#include <utility>

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/Error.h"
#include "platform/toolkit/qelui/ui/Node.h"

// How nodes come on the screen. For sources of the toolkit only.
//
// A node keeps its state by itself and costs little. It gets a widget when its parent has one, and writes itself into
// it. Each class of nodes says with five protected functions what that means:
//
//   MakeWidget      makes the Qt widget, hands it over with `Take`, and hears the user's changes with `Hear`
//   WriteState      node to widget, after every setter (which calls StateChanged). No handler runs meanwhile
//   ReadState       widget to node, after a layout file has filled the widget
//   IsDrawn         true: the node only shows something. UI_Draw draws it, with a widget and without one.
//                   false: the user works with it, so it needs a widget of Qt's
//   MeasureContent  the size that the content needs, without a widget
//
// In a row of a tree drawn nodes have no widgets: the tree draws them. Controls have one while their row is on screen,
// as a child of the viewport; it follows the node and all nodes above it (place, clip, hidden, disabled) by itself.
namespace qelui::native {

// Keeps a node or row alive. One that nobody counts, like a dialog on the stack, belongs to its scope and stays.
class Hold {
public:
    explicit Hold(RefCountedObject const& object) : mObject(object.AddRefCountIfAlive() ? &object : nullptr) {}
    ~Hold() {
        if (mObject) mObject->ReleaseRefCount();
    }
    Hold(Hold const&) = delete;
    Hold& operator=(Hold const&) = delete;

private:
    RefCountedObject const* mObject;
};

// Calls out of Qt into the program: handlers, drawing, timers, drags. What the call throws is reported. `held`, a node
// or a row, lives until the call has returned. True when it returned normally.
template <class F> bool Dispatch(char const* where, RefCountedObject const& held, F&& call) noexcept {
    Hold const hold(held);
    return qelcore::debug::RunGuarded(where, std::forward<F>(call));
}

// The link between a node and its widget. It belongs to the widget and dies with it; then the node is without one
// again. The fields tell what a node is on the screen:
//
//   off the screen, or drawn by the tree in whose row it lies   no link
//   a control or a view                                         mWidget, which mOwnsWidget
//   a widget that stays its maker's                             mWidget, and not mOwnsWidget
//   the top node of a row that is in sight                      mHost, without mWidget
//   gone, while an event of its widget still runs               mWidget, without mNode
//
// mPlacedByQt: a layout, a scroll view or the desktop gives the widget its place, and the node reads it. Otherwise the
// node's own rectangle holds. mDrawsNode: the widget shows what UI_Draw paints.
class NodeWidget : public QObject {
public:
    // The link of a node; null while it has no widget.
    static NodeWidget* Of(ui::UI_Node const& node) { return node.mWidget; }
    // The node that this widget, or the nearest widget around it, stands for; null when none does.
    static ui::UI_Node* NodeOf(QWidget const* widget);

    // The widget in which the node is seen, its own or one around it; null when it is not on the screen.
    static QWidget* NearestWidget(ui::UI_Node const&);

    static QPoint ToScreen(ui::UI_Node const&, PointF pointInNode);

    ui::UI_Node* Node() const { return mNode; }  // null when it has gone first

    // ---- for MakeWidget, WriteState, ReadState

    template <class W> W* Take(W* widget) {
        SetWidget(widget);
        return widget;
    }
    template <class W = QWidget> W* As() const { return static_cast<W*>(mWidget.data()); }

    // Connects a signal. The handler hears what the user does, never what WriteState does, and runs guarded.
    template <class Sender, class Owner, class... A, class F>
    void Hear(Sender* sender, void (Owner::*signal)(A...), F handler) {
        connect(sender, signal, this, [this, handler](A... values) {
            if (mNode && !mWriting) Dispatch("control", *mNode, [&] { handler(values...); });
        });
    }

    // What a control needs, also while it has no widget.
    static SizeF Measure(ui::UI_Node const&);
    // The widget of a view, which tells the layouts around it how much room the views in it need.
    static QWidget* MakeView();

    // ---- for the tree

    // The top node of a row lies in `viewport`, at its UI_SetLocalRectF, from now on; null takes it off the screen. The
    // controls in it get their widgets here and lose them again. Moving the node moves them along.
    static void SetHost(ui::UI_SubView& top, QWidget* viewport);
    // A control in it has the keyboard focus, a pressed mouse button or an open menu: keep it, if need be off the
    // screen.
    static bool IsInUse(ui::UI_SubView const& top);
    // Names the parent of a node that is not among that parent's children: the tree of a row's top node. Null ends it.
    static void SetParent(ui::UI_Node& child, ui::UI_Node* parent);

    // ---- drawing and tool tips without widgets

    // Draws the node at its place in its parent, with all that lies in it and has no widget. Nothing when it is hidden.
    static void Draw(ui::UI_Node const& node, sketchling::Sketchling*);
    // The deepest visible node there, itself included. The point is in the parent's coordinates.
    static ui::UI_Node* NodeAt(ui::UI_Node& node, PointF point);
    // For QEvent::ToolTip: shows the tip of the deepest node there that has one. False: there is none.
    static bool ShowToolTip(ui::UI_Node& node, PointF point, QPoint globalPoint);
    // With all nodes above it: not hidden, not disabled.
    static bool IsVisible(ui::UI_Node const& node);
    static bool IsEnabled(ui::UI_Node const& node);

    // ---- for layouts and native::SetWidget

    static NodeWidget& Make(ui::UI_Node&);      // with its widget and those of its children
    static void Adopt(ui::UI_Node&, QWidget*);  // a widget that somebody else has made; the node owns it now
    static void Lend(ui::UI_Node&, QWidget*);   // likewise, but it stays its maker's
    // What a layout file has given the widget: first place, id and flags, then, when all nodes hang together, the rest.
    void ReadFrameFromLayout();
    void ReadStateFromLayout();

    // ---- for scroll views: Qt gives the content its place, the program its size

    void SetPlacedByQt() { mPlacedByQt = true; }
    static void Resize(ui::UI_Node&, RectF const&);

    // While Qt gives this widget its place, in a resize or move event: rectangles in it are final, and nobody who asks
    // for one wakes the layouts around it, which are still at work.
    class Placing {
    public:
        explicit Placing(QWidget&);
        ~Placing();
        Placing(Placing const&) = delete;
        Placing& operator=(Placing const&) = delete;

    private:
        QPointer<QWidget> mBefore;
    };

    // QApplication::focusChanged
    static void MoveFocus(QWidget* before, QWidget* now);

    ~NodeWidget() override;

private:
    friend class ui::UI_Node;
    friend class ui::UI_SubView;

    // Where a node's own widget has to be.
    struct Surroundings {
        QWidget* widget = nullptr;  // lies in this one; null when nothing of the node is on the screen
        bool drawn = false;         // nodes that only show something get no widget there
        QPointF offset;             // of the node's parent in that widget
        QRectF clip;                // likewise in that widget
        bool visible = true;
        bool enabled = true;
    };
    static Surroundings Around(ui::UI_Node const&);

    static void Place(ui::UI_Node&);                  // gives the node its widget, and that its place and flags
    static void Remove(ui::UI_Node&);                 // takes it off the screen, before it leaves its parent
    static void Drop(ui::UI_Node&);                   // the node stays without a widget
    static void SetRect(ui::UI_Node&, RectF const&);  // its children follow, its size functions run
    static void Invalidate(ui::UI_Node const&);
    static bool DrawContent(ui::UI_Node const&, sketchling::Sketchling*);

    explicit NodeWidget(ui::UI_Node&);
    void SetWidget(QWidget*);
    bool LeaveLayout(RectF const& forRect = {});  // true for a window, which has this size then
    void ReadRect();                              // what the layouts around it say now
    void Resized();                               // a layout or the user has changed the place of the widget
    void Write();
    void WriteAccessibleName();
    bool eventFilter(QObject*, QEvent*) override;
    bool Paint();

    ui::UI_Node* mNode;             // null when the node has gone first
    QPointer<QWidget> mWidget;      // null for the top node of a row
    QWidget const* mKey = nullptr;  // the same, also while it is being destroyed
    QPointer<QWidget> mHost;        // the viewport, for the top node of a row
    bool mOwnsWidget = true;
    bool mPlacedByQt = false;
    bool mDrawsNode = false;  // UI_Draw paints the widget
    bool mWriting = false;
};

}  // namespace qelui::native

// What few nodes have.
struct qelui::ui::UI_Node::Extras {
    UTF16String toolTip, accessibleName;
    int toolTipWidth = 400;
    std::function<void()> sizeChanged;
    std::function<bool(UI_Node const*, sketchling::Sketchling*)> draw;
};
