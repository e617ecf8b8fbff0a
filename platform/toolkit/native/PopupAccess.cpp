#include "platform/toolkit/native/PopupAccess.h"

#include <QAbstractItemView>
#include <QAccessibleWidget>
#include <QComboBox>

#include "platform/toolkit/native/TreeWidget.h"

namespace qelui::native {
namespace {

// In a list it is called like its column.
QString NameOf(QComboBox const& box) {
    QWidget const* above = &box;
    while (above && !dynamic_cast<TreeWidget const*>(above)) above = above->parentWidget();
    auto const* const tree = static_cast<TreeWidget const*>(above);
    if (!tree || !tree->GetTree() || !box.accessibleName().isEmpty()) return box.accessibleName();
    int const middle = box.mapToGlobal(box.rect().center()).x();
    for (int column = 0; column < int(tree->GetTree()->GetNumberOfColumns()); ++column) {
        QRect const header = tree->CellOnScreen(-1, column);
        if (header.left() <= middle && middle <= header.right()) return tree->ColumnName(column).trimmed();
    }
    return {};
}

// Its name says what is chosen, its text the choice.
class Popup : public QAccessibleWidget, public QAccessibleTextInterface {
public:
    explicit Popup(QComboBox& box) : QAccessibleWidget(&box, QAccessible::ComboBox), mBox(box) {}

    QString text(QAccessible::Text kind) const override {
        if (QString const name = NameOf(mBox); kind == QAccessible::Name && !name.isEmpty()) return name;
        return kind == QAccessible::Value ? mBox.currentText() : QAccessibleWidget::text(kind);
    }
    QAccessible::State state() const override {
        QAccessible::State state = QAccessibleWidget::state();
        state.expandable = state.hasPopup = true;
        state.expanded = mBox.view()->isVisible();
        return state;
    }
    void* interface_cast(QAccessible::InterfaceType type) override {
        if (type == QAccessible::TextInterface) return static_cast<QAccessibleTextInterface*>(this);
        return QAccessibleWidget::interface_cast(type);
    }

    QStringList actionNames() const override {
        return QStringList(showMenuAction()) + QAccessibleWidget::actionNames();
    }
    void doAction(QString const& name) override {
        name == showMenuAction() ? mBox.showPopup() : QAccessibleWidget::doAction(name);
    }
    QStringList keyBindingsForAction(QString const&) const override { return {}; }

    QString text(int start, int end) const override { return mBox.currentText().mid(start, end - start); }
    int characterCount() const override { return int(mBox.currentText().size()); }
    int selectionCount() const override { return 0; }
    void selection(int, int* start, int* end) const override { *start = *end = 0; }
    void addSelection(int, int) override {}
    void removeSelection(int) override {}
    void setSelection(int, int, int) override {}
    int cursorPosition() const override { return 0; }
    void setCursorPosition(int) override {}
    QRect characterRect(int) const override { return rect(); }
    int offsetAtPoint(QPoint const&) const override { return -1; }
    void scrollToSubstring(int, int) override {}
    QString attributes(int, int* start, int* end) const override {
        *start = 0;
        *end = characterCount();
        return {};
    }

private:
    QComboBox& mBox;
};
}  // namespace

QAccessibleInterface* MakePopupInterface(QObject* object) {
    auto* const box = qobject_cast<QComboBox*>(object);
    return box ? new Popup(*box) : nullptr;
}

}  // namespace qelui::native
