/*
 * Turns the plain items of an OS_Menu into a Qt menu, in two ways that share Fill. MakeMenu gives
 * a lasting QMenu that is filled anew each time it opens and runs a command as soon as it is
 * triggered. UI_DoContextMenu shows a menu modally, notes the picked command and runs it after the
 * menu has closed. In both, the will-open function runs before the items are read, so it may still
 * change them.
 */
#include "platform/toolkit/qelui/utility/Menu.h"

#include <QApplication>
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

using Command = std::function<void()>;

// `chosen` takes the commands of menus that have no function of their own. `run` gets what the user has picked.
void Fill(QMenu& shown, OS_Menu& menu, std::function<void(int)> const& chosen,
          std::function<void(Command)> const& run) {
    shown.clear();
    // clear() does not delete the submenus, which are children of the menu, so each refill would
    // leave the old ones behind.
    qDeleteAll(shown.findChildren<QMenu*>(Qt::FindDirectChildrenOnly));
    WillOpen(menu);
    // A submenu without a function of its own gets that of the nearest menu above it, passed down
    // as `chosen`.
    auto const function = menu.GetChosenFunction() ? menu.GetChosenFunction() : chosen;
    // A copy, since the will-open functions of submenus run inside the loop and may change these
    // items.
    std::vector<OS_Menu::Item> const items = menu.GetItems();
    QStringList const labels = native::ToMenuLabels(items);
    for (size_t i = 0; i < items.size(); ++i) {
        OS_Menu::Item const& item = items[i];
        QString const& label = labels[qsizetype(i)];
        if (item.submenu) {
            auto* const submenu = new QMenu(label, &shown);
            submenu->setEnabled(item.enabled);
            shown.addMenu(submenu);
            // Already now, since Qt does not open an empty one.
            Fill(*submenu, *item.submenu, function, run);
            // Filled again when it opens, so its will-open function runs at both times and must
            // bear that.
            QObject::connect(submenu, &QMenu::aboutToShow,
                             [submenu, data = item.submenu, function, run] { Fill(*submenu, *data, function, run); });
            continue;
        }
        if (item.text.empty()) {
            shown.addSeparator();
            continue;
        }
        // Qt shows what follows the tab in the shortcut column. It is only text and binds no key.
        QString const shortcut = item.shortcut.empty() ? QString() : u'\t' + native::ToQt(item.shortcut);
        QAction* const action = shown.addAction(label + shortcut);
        action->setEnabled(item.enabled);
        action->setCheckable(item.checked);
        action->setChecked(item.checked);
        action->setData(item.commandId);
        if (!function) continue;
        Command const command = [function, id = item.commandId] { function(id); };
        QObject::connect(action, &QAction::triggered, [run, command] { run(command); });
    }
}

// Goes depth first; of equal ids the first wins. Separators are skipped because their missing data
// reads as 0, which would match a command 0.
QAction* FindCommand(QMenu const& menu, int commandId) {
    for (QAction* const action : menu.actions()) {
        QAction* const inside = action->menu() ? FindCommand(*action->menu(), commandId) : nullptr;
        if (inside) return inside;
        if (!action->menu() && !action->isSeparator() && action->data().toInt() == commandId) return action;
    }
    return nullptr;
}

void CollectItemTexts(OS_Menu& menu, std::vector<UTF16String>& texts) {
    for (OS_Menu::Item const& item : menu.GetItems()) {
        if (!item.text.empty()) texts.push_back(item.text);
        if (item.submenu) CollectItemTexts(*item.submenu, texts);
    }
}

}  // namespace

namespace utility {
Ptr<OS_Menu> CreateOSMenu() { return new OS_Menu; }
}  // namespace utility

namespace native {
// Puts & before a letter that no other label has taken. With Cut, Copy and Open, the first round
// gives C to Cut and O to Open, while Copy waits. In the second round its C and o are taken, so it
// gets p: &Cut, Co&py, &Open. A label without a free letter stays unmarked.
QStringList ToMenuLabels(std::vector<OS_Menu::Item> const& items) {
    // Texts come from outside: a tab does not begin a second column.
    QStringList labels;
    for (OS_Menu::Item const& item : items) labels << ToLabel(item.text).replace(u'\t', u' ');
    QString taken;
    std::vector<bool> hasLetter(items.size());
    // The first letters of words are found fastest. What finds none free takes another one.
    for (bool const onlyFirst : {true, false}) {
        for (size_t i = 0; i < items.size(); ++i) {
            QString& label = labels[qsizetype(i)];
            for (qsizetype at = 0; at < label.size() && !hasLetter[i]; ++at) {
                bool const canBe = !onlyFirst || at == 0 || label[at - 1].isSpace();
                if (!canBe || !label[at].isLetterOrNumber() || taken.contains(label[at], Qt::CaseInsensitive)) continue;
                taken += label[at];
                label.insert(at, u'&');
                hasLetter[i] = true;
            }
        }
    }
    return labels;
}

QMenu* MakeMenu(OS_Menu& menu, QWidget* parent) {
    auto* const made = new QMenu(parent);
    auto const run = [](Command const& command) { qelcore::debug::RunGuarded("menu command", command); };
    // The connection holds a reference to the data, which therefore lives at least as long as the
    // menu.
    QObject::connect(made, &QMenu::aboutToShow,
                     [made, data = Ptr<OS_Menu>(&menu), run] { Fill(*made, *data, {}, run); });
    return made;
}
}  // namespace native

namespace ui {
int UI_DoContextMenu(OS_Menu& menu, UI_Node& node, PointF point) {
    Ptr<OS_Menu> const held = &menu;
    native::Hold const holdNode(node);
    QMenu shown(native::NodeWidget::NearestWidget(node));
    Command picked;
    Fill(shown, menu, {}, [&](Command command) { picked = std::move(command); });

    dialogs::ModalRun run{nullptr, {}, {}, nullptr, &menu, {}, {}};
    CollectItemTexts(menu, run.texts);
    QPoint place = native::NodeWidget::ToScreen(node, point);
    // At the right edge of the node there is room to the left.
    if (point.x > 0 && point.x >= node.UI_GetLocalRectF().width) place.rx() -= shown.sizeHint().width();
    // This widget may be deleted while the menu is open.
    QPointer<QWidget> const below = QApplication::widgetAt(QCursor::pos());
    int const commandId = native::RunModal(
        shown, run,
        [&] {
            QAction const* const action = shown.exec(place);
            return action ? action->data().toInt() : 0;
        },
        [&](int answer) {
            // An answer given this way triggers the action, so `picked` is set as by a click;
            // closing the menu then ends exec.
            if (QAction* const action = FindCommand(shown, answer)) action->trigger();
            shown.close();
        });
    // The control below does not hear from Qt that the pointer has left it meanwhile.
    if (below && !below->rect().contains(below->mapFromGlobal(QCursor::pos()))) {
        below->setAttribute(Qt::WA_UnderMouse, false);
        below->update();
    }
    // The menu has gone, so the command may open windows.
    if (picked) qelcore::debug::RunGuarded("menu command", picked);
    return commandId;
}
}  // namespace ui

}  // namespace qelui
