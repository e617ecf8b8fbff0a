#pragma once

#include <QPoint>
#include <QString>
#include <Qt>

class QWidget;

// The hand of a test: input that goes the way of the real one, from the window system on. Points are the widget's.
namespace qelui::native::testinput {

void Press(QWidget&, QPoint, Qt::MouseButton = Qt::LeftButton, Qt::KeyboardModifiers = {});
void Move(QWidget&, QPoint, Qt::KeyboardModifiers = {});  // with the button that is down
void Release(QWidget&, QPoint, Qt::KeyboardModifiers = {});
void Click(QWidget&, QPoint, Qt::MouseButton = Qt::LeftButton, Qt::KeyboardModifiers = {});
void DoubleClick(QWidget&, QPoint, Qt::KeyboardModifiers = {});
void Key(int key, Qt::KeyboardModifiers = {}, QString const& text = {});  // down and up, in the active window

}  // namespace qelui::native::testinput
