/*
 * Converts between the toolkit's nodes and keys and those of Qt, and remembers the main window.
 * Nodes get and take over their widgets through NodeWidget.
 */
#include "platform/toolkit/native/Native.h"

#include <QKeyEvent>
#include <QMainWindow>
#include <QPointer>

#include "platform/toolkit/native/NodeWidget.h"

namespace qelui::native {

static QPointer<QWidget> sMainWindow;

QWidget* GetWidget(ui::UI_Node& node) { return NodeWidget::Make(node).As(); }

void SetWidget(ui::UI_Node& node, QWidget* widget) {
    if (!qobject_cast<QMainWindow*>(widget)) return NodeWidget::Adopt(node, widget);
    NodeWidget::Lend(node, widget);
    // The first main window stays until it is destroyed; the pointer then turns null by itself and
    // the next one can take its place.
    if (!sMainWindow) sMainWindow = widget;
}

QWidget* MainWindow() { return sMainWindow; }

Ptr<ui::OS_View> MakeView(QWidget* widget) {
    Ptr<ui::OS_View> const view = new ui::OS_View;
    NodeWidget::Adopt(*view, widget);
    return view;
}

unsigned char ModKeys(Qt::KeyboardModifiers keys) {
    return (keys & Qt::ShiftModifier ? ui::kShiftKey : 0) | (keys & Qt::ControlModifier ? ui::kCtrlKey : 0) |
           (keys & Qt::AltModifier ? ui::kAltKey : 0);
}

Qt::KeyboardModifiers ToQtKeys(unsigned char modKeys) {
    Qt::KeyboardModifiers keys;
    for (auto const key : {Qt::ShiftModifier, Qt::ControlModifier, Qt::AltModifier}) {
        // Asking ModKeys for each key keeps the two directions from drifting apart.
        if (modKeys & ModKeys(key)) keys |= key;
    }
    return keys;
}

ui::KeyboardEvent MakeKeyboardEvent(QKeyEvent const& event) {
    return {event.key(), ModKeys(event.modifiers()), FromQt(event.text())};
}

}  // namespace qelui::native
