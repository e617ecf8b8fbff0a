#pragma once

#include <QString>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/ui/KeyboardEvent.h"
#include "platform/toolkit/qelui/ui/Node.h"
#include "platform/toolkit/qelui/utility/Menu.h"

class QKeyEvent;
class QMenu;
class QWidget;

namespace qelui::native {
// made when there is none yet
QWidget* GetWidget(ui::UI_Node&);
// the node stands for this widget from now on: own views of the services, and the first QMainWindow = the main
// window
void SetWidget(ui::UI_Node&, QWidget*);
// takes it over
Ptr<ui::OS_View> MakeView(QWidget*);
// filled at each opening
QMenu* MakeMenu(utility::OS_Menu&, QWidget* parent);
ui::KeyboardEvent MakeKeyboardEvent(QKeyEvent const&);
inline QString ToQt(UTF16String const& text) {
    return QString(reinterpret_cast<QChar const*>(text.data()), qsizetype(text.size()));
}
inline UTF16String FromQt(QString const& text) { return text.toStdU16String(); }
}  // namespace qelui::native
