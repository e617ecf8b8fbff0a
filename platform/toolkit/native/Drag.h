#pragma once

#include <QImage>
#include <Qt>
#include <functional>

#include "platform/toolkit/qelui/datatransfer/DragData.h"
#include "platform/toolkit/qelui/ui/Node.h"

class QDropEvent;
class QEvent;
class QMimeData;
class QWidget;

namespace qelui::native {

// What Qt brings with a drag or holds on the clipboard.
class ReceivedData : public datatransfer::OS_ReceiveData {
public:
    explicit ReceivedData(QMimeData const* data) : mData(data) {}
    bool HasType(UTF16String const& type) const override;
    std::string GetBytes(UTF16String const& type) const override;

private:
    QMimeData const* mData;
};

// A new object; the caller owns it.
QMimeData* MakeMimeData(datatransfer::OS_SendData const&);

Qt::DropActions ToDropActions(int effects);
int FromDropAction(Qt::DropAction);
// Accepts with the effect, or refuses.
void AnswerDrop(QDropEvent&, bool accept, int effect);

// A drag or drop on a window behind an open dialog is refused here, like a click on it. So is a panel, which Qt drags
// in this way on Wayland: it is for the main window, not for what is in it. True: that was one.
bool RefuseDrag(QWidget const&, QEvent&);

// Whoever handles a drag's events tells of each. A program that ends in the middle of its drag cannot say so: `leave`
// is called then.
void NoticeLostDrag(QEvent const&, std::function<void()> leave);

// Drag events over a view's widget, for its UI_HandleDrag… functions. False: the view wants none.
bool HandleDragEvent(ui::UI_SubView&, QEvent&);

// The picture under the pointer while one of our own drags runs; an empty one is the system's. Without a drag: nothing.
void SetDragCursor(QImage const&);

// Stands in for the user's hand: what DoDragAndDrop runs instead of a drag on the screen. Gives the former one back.
using DragRunner = std::function<int(datatransfer::OS_SendData const&, int allowed)>;
DragRunner SetDragRunner(DragRunner);

}  // namespace qelui::native
