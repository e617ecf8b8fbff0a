/*
 * Carries drags between Qt and the toolkit's views, in both directions. An incoming event passes
 * through HandleDragEvent, which wraps its data, asks the view for an answer and an effect, and
 * lets AnswerDrop write both back into the event. An outgoing drag starts in DoDragAndDrop, which
 * packs its content under the same MIME names that ReceivedData looks for. The counter of own
 * drags tells them from a foreign drag that has ended without a word.
 */
#include "platform/toolkit/native/Drag.h"

#include <QApplication>
#include <QBasicTimer>
#include <QDrag>
#include <QDropEvent>
#include <QMimeData>
#include <QPixmap>
#include <QPointer>
#include <array>
#include <utility>

#include "platform/core/qelcore/Finally.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/qelui/datatransfer/OwnDrag.h"

namespace qelui::native {

using namespace datatransfer;

namespace {

// The order decides when several effects are possible at once: AnswerDrop takes the first that
// fits, so a copy goes before a move and a move before a link.
constexpr std::array<std::pair<int, Qt::DropAction>, 3> kEffects{
    {{kCopy, Qt::CopyAction}, {kMove, Qt::MoveAction}, {kAlias, Qt::LinkAction}}};

DragRunner sRunner;
QPointer<QDrag> sRunningDrag;
QImage sDragCursor;
int sOwnDrags = 0;

// Types other than files get a prefix, and each unit that is not an ASCII letter, digit,
// underscore or hyphen becomes a dot: "my type" gives "application/x-reelwright.my.type". Types
// that differ only in such characters share one name.
QString MimeName(UTF16String const& type) {
    if (type == kFilesType) return ToQt(type);
    QString name = "application/x-reelwright.";
    for (char16_t const unit : type) {
        bool const plain = unit < 0x80 && (std::isalnum(unit) || unit == u'_' || unit == u'-');
        name += plain ? QChar(unit) : QChar(u'.');
    }
    return name;
}

// While another program drags, no window hears of the mouse.
class LostDrag : public QObject {
public:
    LostDrag() { qApp->installEventFilter(this); }
    void GoesOn(std::function<void()> leave) {
        mLeave = std::move(leave);
        mLost.stop();
    }

protected:
    bool eventFilter(QObject*, QEvent* event) override {
        // A mouse move says that no foreign drag holds the pointer any more. The zero timer lets
        // events that are already waiting go first; a drag event among them stops it through
        // GoesOn.
        if (event->type() == QEvent::MouseMove && mLeave && sOwnDrags == 0) mLost.start(0, this);
        return false;
    }
    void timerEvent(QTimerEvent*) override {
        mLost.stop();
        // Emptied before the call, so that it runs once, even when the handler brings new drag
        // events.
        if (auto const leave = std::exchange(mLeave, {})) leave();
    }

private:
    std::function<void()> mLeave;
    QBasicTimer mLost;
};

void ShowDragCursor() {
    QPixmap const picture = QPixmap::fromImage(sDragCursor);
    for (auto const& [effect, action] : kEffects) sRunningDrag->setDragCursor(picture, action);
    sRunningDrag->setDragCursor(picture, Qt::IgnoreAction);
}

}  // namespace

bool ReceivedData::HasType(UTF16String const& type) const {
    if (!mData || !mData->hasFormat(MimeName(type))) return false;
    if (type != kFilesType) return true;
    // Browsers drag their links as the same type.
    std::string const list = GetBytes(type);
    // The list has one entry per line, so "file:" counts only at the start of a line.
    return list.starts_with("file:") || list.find("\nfile:") != list.npos;
}

std::string ReceivedData::GetBytes(UTF16String const& type) const {
    return mData ? mData->data(MimeName(type)).toStdString() : std::string();
}

QMimeData* MakeMimeData(OS_SendData const& data) {
    auto* const mime = new QMimeData;
    for (auto const& [type, bytes] : data.GetContent()) mime->setData(MimeName(type), QByteArray::fromStdString(bytes));
    return mime;
}

Qt::DropActions ToDropActions(int effects) {
    Qt::DropActions actions = Qt::IgnoreAction;
    for (auto const& [effect, action] : kEffects)
        if (effects & effect) actions |= action;
    return actions;
}

int FromDropAction(Qt::DropAction asked) {
    for (auto const& [effect, action] : kEffects)
        if (action == asked) return effect;
    return kNoDrop;
}

void AnswerDrop(QDropEvent& event, bool accept, int effect) {
    Qt::DropActions const possible = event.possibleActions();
    Qt::DropActions wanted = ToDropActions(effect);
    // Only an empty side is a refusal; having no effect in common is not. Wanting a move where Qt
    // offers just a copy ends as a copy.
    if (!accept || !wanted || !possible) {
        event.setDropAction(Qt::IgnoreAction);
        event.ignore();
        return;
    }
    // Rows that carry files for others may only be copied there, and yet be moved within their own tree.
    if (wanted & possible)
        wanted &= possible;
    else
        wanted = possible;
    for (auto const& [_, action] : kEffects) {
        if (!(wanted & action)) continue;
        event.setDropAction(action);
        break;
    }
    event.accept();
}

bool RefuseDrag(QWidget const& widget, QEvent& event) {
    // A leave event is no QDropEvent, so the cast below must not see it, and the view still has to
    // hear of it.
    if (event.type() == QEvent::DragLeave) return false;
    QWidget const* const dialog = QApplication::activeModalWidget();
    bool const isBehindDialog = dialog && dialog != widget.window();
    bool const isPanel =
        static_cast<QDropEvent&>(event).mimeData()->hasFormat("application/x-qt-mainwindowdrag-window");
    if (!isBehindDialog && !isPanel) return false;
    event.ignore();
    return true;
}

void NoticeLostDrag(QEvent const& event, std::function<void()> leave) {
    static auto* const lost = new LostDrag;
    bool const isOver = event.type() == QEvent::DragEnter || event.type() == QEvent::DragMove;
    lost->GoesOn(isOver ? std::move(leave) : std::function<void()>());
}

bool HandleDragEvent(ui::UI_SubView& view, QEvent& event) {
    if (!view.UI_WantsDragDropEvents()) return false;
    if (QWidget const* const widget = NodeWidget::NearestWidget(view); widget && RefuseDrag(*widget, event))
        return true;
    // It holds the view by itself, because it may run from the timer after this event is over,
    // when nothing else may keep the view.
    auto const leave = [held = Ptr<ui::UI_SubView>(&view)] {
        ReceivedData none(nullptr);
        Dispatch("drag", *held, [&] { held->UI_HandleDragLeave(none); });
    };
    NoticeLostDrag(event, leave);
    // NoticeLostDrag has just dropped its copy, so the view hears one leave, not a second from the
    // timer.
    if (event.type() == QEvent::DragLeave) return leave(), true;
    auto& drop = static_cast<QDropEvent&>(event);
    ReceivedData data(drop.mimeData());
    PointF const point{float(drop.position().x()), float(drop.position().y())};
    int effect = kNoDrop;
    bool accepted = false;
    Dispatch("drag", view, [&] {
        if (event.type() == QEvent::DragEnter) accepted = view.UI_HandleDragEnter(point, data, effect);
        if (event.type() == QEvent::DragMove) accepted = view.UI_HandleDragOver(point, data, effect);
        if (event.type() == QEvent::Drop) accepted = view.UI_HandleDrop(point, data, effect);
    });
    AnswerDrop(drop, accepted, effect);
    // Without this Qt sends no moves, which may be over a place that takes the drag.
    if (event.type() == QEvent::DragEnter) drop.accept();
    return true;
}

void SetDragCursor(QImage const& picture) {
    sDragCursor = picture;
    if (sRunningDrag) ShowDragCursor();
}

DragRunner SetDragRunner(DragRunner runner) { return std::exchange(sRunner, std::move(runner)); }

}  // namespace qelui::native

bool qelui::datatransfer::IsOwnDragRunning() { return qelui::native::sOwnDrags > 0; }

int qelui::datatransfer::OS_SendData::DoDragAndDrop(int allowed) {
    using namespace qelui::native;
    ++sOwnDrags;
    qelcore::Finally const end([] { --sOwnDrags; });
    if (sRunner) return sRunner(*this, allowed);
    // The application is the source: a drop may destroy the view in which the drag began.
    auto* const drag = new QDrag(qApp);
    drag->setMimeData(MakeMimeData(*this));
    // Qt deletes the drag object by itself when it is done. The QPointer then turns null, and
    // SetDragCursor only keeps the picture for the next drag.
    sRunningDrag = drag;
    ShowDragCursor();
    return FromDropAction(drag->exec(ToDropActions(allowed)));
}
