#pragma once

#include <QString>
#include <QStringList>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/ui/KeyboardEvent.h"
#include "platform/toolkit/qelui/ui/Node.h"
#include "platform/toolkit/qelui/utility/Menu.h"

class QKeyEvent;
class QMenu;
class QWidget;

// The bridge to Qt, for sources of toolkit, workspace, services and app.
namespace qelui::native {

// The node's widget, made when there is none yet. It belongs to the node.
QWidget* GetWidget(ui::UI_Node&);
// The node stands for this widget from now on and takes it over: own views of the services. A QMainWindow stays its
// maker's; the first one is the main window, over which dialogs open.
void SetWidget(ui::UI_Node&, QWidget*);
QWidget* MainWindow();  // null when there is none
// A view that takes the widget over.
Ptr<ui::OS_View> MakeView(QWidget*);
// Filled at each opening.
QMenu* MakeMenu(utility::OS_Menu&, QWidget* parent);

ui::KeyboardEvent MakeKeyboardEvent(QKeyEvent const&);
unsigned char ModKeys(Qt::KeyboardModifiers);  // as utility::GetCurrentModKeys gives them
Qt::KeyboardModifiers ToQtKeys(unsigned char modKeys);

inline QString ToQt(UTF16String const& text) {
    return QString(reinterpret_cast<QChar const*>(text.data()), qsizetype(text.size()));
}
// For buttons and menus, where Qt takes a single "&" for a shortcut.
inline QString ToLabel(UTF16String const& text) { return ToQt(text).replace(u'&', QStringLiteral("&&")); }
// Likewise for the entries of one menu, each with a letter of its own that chooses it.
QStringList ToMenuLabels(std::vector<utility::OS_Menu::Item> const&);
inline UTF16String FromQt(QString const& text) { return text.toStdU16String(); }

}  // namespace qelui::native
