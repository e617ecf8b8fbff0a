/*
 * Turns a test's calls into mouse and key events that enter Qt at the window. Mouse calls meet in
 * Send, which maps the widget's point to its window and stamps the event with the shared held
 * button and clock. That state spans calls, so one button is held at a time and a Press wants its
 * Release.
 */
#include "platform/toolkit/native/TestInput.h"

#include <QApplication>
#include <QPointer>
#include <QWidget>
#include <QWindow>
#include <stdexcept>

QT_BEGIN_NAMESPACE
// What Qt's own test library calls.
Q_GUI_EXPORT void qt_handleMouseEvent(QWindow*, QPointF const& local, QPointF const& global, Qt::MouseButtons down,
                                      Qt::MouseButton, QEvent::Type, Qt::KeyboardModifiers, int time);
Q_GUI_EXPORT void qt_handleKeyEvent(QWindow*, QEvent::Type, int key, Qt::KeyboardModifiers, QString const& text,
                                    bool repeats, ushort count);
QT_END_NAMESPACE

namespace qelui::native::testinput {
namespace {

Qt::MouseButton sDown = Qt::NoButton;
// Qt counts two presses as a double click by their times. Every click here comes long after the one before.
int sTime = 0;

void Send(QWidget& widget, QPoint point, QEvent::Type type, Qt::MouseButton button, Qt::KeyboardModifiers keys) {
    QWindow* const window = widget.window()->windowHandle();
    if (!window || !widget.isVisible()) throw std::runtime_error("the test's hand reaches for what is not shown");
    QPoint const local = widget.mapTo(widget.window(), point);
    qt_handleMouseEvent(window, local, window->mapToGlobal(local), sDown, button, type, keys, ++sTime);
}

}  // namespace

void Press(QWidget& widget, QPoint point, Qt::MouseButton button, Qt::KeyboardModifiers keys) {
    // Milliseconds, far beyond any usual double click interval.
    sTime += 10000;
    sDown = button;
    Send(widget, point, QEvent::MouseButtonPress, button, keys);
}

void Move(QWidget& widget, QPoint point, Qt::KeyboardModifiers keys) {
    Send(widget, point, QEvent::MouseMove, Qt::NoButton, keys);
}

void Release(QWidget& widget, QPoint point, Qt::KeyboardModifiers keys) {
    // Cleared before sending, because Qt's button state on a release no longer holds the released
    // button.
    Qt::MouseButton const button = std::exchange(sDown, Qt::NoButton);
    Send(widget, point, QEvent::MouseButtonRelease, button, keys);
}

void Click(QWidget& widget, QPoint point, Qt::MouseButton button, Qt::KeyboardModifiers keys) {
    // The press may hide or delete the widget. Then no release is sent, and the button is let go
    // by hand.
    QPointer<QWidget> const still = &widget;
    Press(widget, point, button, keys);
    if (still && still->isVisible()) Release(widget, point, keys);
    sDown = Qt::NoButton;
}

void DoubleClick(QWidget& widget, QPoint point, Qt::KeyboardModifiers keys) {
    QPointer<QWidget> const still = &widget;
    Click(widget, point, Qt::LeftButton, keys);
    if (!still || !still->isVisible()) return;
    // Takes back what the next Press adds: from 0, the presses come at 10001 and 10003.
    sTime -= 10000;
    Click(widget, point, Qt::LeftButton, keys);
    sTime += 10000;
}

void Key(int key, Qt::KeyboardModifiers keys, QString const& text) {
    for (auto const type : {QEvent::KeyPress, QEvent::KeyRelease}) {
        // Looked up for each event, as the press may move the focus or close the window. A release
        // that finds no window is dropped.
        QWidget* const focus = QApplication::focusWidget() ? QApplication::focusWidget() : QApplication::activeWindow();
        if (focus)
            qt_handleKeyEvent(focus->window()->windowHandle(), type, key, keys, text, false, 1);
        else if (type == QEvent::KeyPress)
            throw std::runtime_error("nothing hears the test's keys");
    }
}

}  // namespace qelui::native::testinput
