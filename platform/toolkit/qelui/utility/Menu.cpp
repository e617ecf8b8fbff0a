#include "platform/toolkit/qelui/utility/Menu.h"

#include <QMenu>
#include <QPointer>

#include "platform/toolkit/native/Modal.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/qelui/utility/Desktop.h"

namespace qelui {
namespace {

using utility::OS_Menu;

void WillOpen(OS_Menu& menu) {
    auto const function = menu.GetWillOpenFunction();
    if (function) native::Dispatch("menu", menu, [&] { function(menu); });
}

// `chosen` takes the commands of menus that have no function of their own.
void Fill(QMenu& shown, OS_Menu& menu, std::function<void(int)> const& chosen) {
    shown.clear();
    qDeleteAll(shown.findChildren<QMenu*>(Qt::FindDirectChildrenOnly));
    auto const function = menu.GetChosenFunction() ? menu.GetChosenFunction() : chosen;
    for (OS_Menu::Item const& item : menu.GetItems()) {
        QString const text = native::ToQt(item.text).replace(u'&', QStringLiteral("&&"));
        if (item.submenu) {
            auto* const submenu = new QMenu(text, &shown);
            submenu->setEnabled(item.enabled);
            shown.addMenu(submenu);
            Ptr<OS_Menu> const data = item.submenu;
            QObject::connect(submenu, &QMenu::aboutToShow, [submenu, data, function] {
                WillOpen(*data);
                Fill(*submenu, *data, function);
            });
            // Qt does not open an empty one.
            Fill(*submenu, *data, function);
            continue;
        }
        if (item.text.empty()) {
            shown.addSeparator();
            continue;
        }
        QString const shortcut = item.shortcut.empty() ? QString() : u'\t' + native::ToQt(item.shortcut);
        QAction* const action = shown.addAction(text + shortcut);
        action->setEnabled(item.enabled);
        action->setCheckable(item.checked);
        action->setChecked(item.checked);
        action->setData(item.commandId);
        int const id = item.commandId;
        if (function) {
            QObject::connect(action, &QAction::triggered,
                             [function, id] { qelcore::debug::RunGuarded("menu command", [&] { function(id); }); });
        }
    }
}

void CollectTexts(OS_Menu& menu, std::vector<UTF16String>& texts) {
    for (OS_Menu::Item const& item : menu.GetItems()) {
        if (!item.text.empty()) texts.push_back(item.text);
        if (item.submenu) CollectTexts(*item.submenu, texts);
    }
}

}  // namespace

namespace utility {
Ptr<OS_Menu> CreateOSMenu() { return new OS_Menu; }
}  // namespace utility

namespace native {
QMenu* MakeMenu(OS_Menu& menu, QWidget* parent) {
    auto* const made = new QMenu(parent);
    Ptr<OS_Menu> const data = &menu;
    QObject::connect(made, &QMenu::aboutToShow, [made, data] {
        WillOpen(*data);
        Fill(*made, *data, {});
    });
    return made;
}
}  // namespace native

namespace ui {
int UI_DoContextMenu(OS_Menu& menu, UI_Node& node, PointF point) {
    Ptr<OS_Menu> const held = &menu;
    native::Hold const holdNode(node);
    WillOpen(menu);
    QWidget* const widget = native::NodeWidget::NearestWidget(node);
    QMenu shown(widget);
    Fill(shown, menu, {});

    dialogs::ModalRun run{nullptr, {}, {}, nullptr, &menu, {}, {}};
    CollectTexts(menu, run.texts);
    QPoint const place = native::NodeWidget::ToScreen(node, point);
    return native::RunModal(
        shown, run,
        [&] {
            QAction const* const action = shown.exec(place);
            return action ? action->data().toInt() : 0;
        },
        [&](int) { shown.close(); });
}
}  // namespace ui

}  // namespace qelui
