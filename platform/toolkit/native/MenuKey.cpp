/*
 * Watches the key presses of the whole application and turns Shift+F10 into a context menu event
 * for the widget that got the key.
 */
#include "platform/toolkit/native/MenuKey.h"

#include <QApplication>
#include <QContextMenuEvent>
#include <QKeyEvent>
#include <QWidget>

namespace qelui::native {
namespace {
class MenuKey : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject* object, QEvent* event) override {
        if (event->type() != QEvent::KeyPress || !object->isWidgetType()) return false;
        auto const& key = static_cast<QKeyEvent const&>(*event);
        if (key.key() != Qt::Key_F10 || key.modifiers() != Qt::ShiftModifier) return false;
        auto* const widget = static_cast<QWidget*>(object);
        // The menu opens at the text cursor when the widget reports one, otherwise in its middle.
        QRect const cursor = widget->inputMethodQuery(Qt::ImCursorRectangle).toRect();
        QPoint const place = cursor.isValid() ? cursor.center() : widget->rect().center();
        QContextMenuEvent menu(QContextMenuEvent::Keyboard, place, widget->mapToGlobal(place), Qt::NoModifier);
        QCoreApplication::sendEvent(widget, &menu);
        // The key ends here, so the widget does not also act on F10.
        return true;
    }
};
}  // namespace

void InstallMenuKey() { qApp->installEventFilter(new MenuKey(qApp)); }

}  // namespace qelui::native
