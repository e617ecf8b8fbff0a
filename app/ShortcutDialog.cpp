#include "app/ShortcutDialog.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QKeySequenceEdit>
#include <QLabel>
#include <QPushButton>
#include <QTreeWidget>
#include <QVBoxLayout>
#include <algorithm>
#include <functional>
#include <vector>

#include "frontend/src/Core/Frontend.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/workspace/ulk/App.h"
#include "platform/workspace/ulk/KeyCommandManager.h"

namespace app {
using qelcore::ZString;
using qelui::native::FromQt;
using qelui::native::ToQt;
using qelui::utility::OS_Menu;
using ulk::uisupport::KeyCommandManager;

namespace {
QString Text(char const* key) { return ToQt(ZString(key)); }

class KeyField : public QKeySequenceEdit {
public:
    std::function<void()> typed;

protected:
    void keyPressEvent(QKeyEvent* event) override {
        // Escape closes the dialog, here as everywhere.
        if (event->key() == Qt::Key_Escape && event->modifiers() == Qt::NoModifier) return event->ignore();
        QKeySequenceEdit::keyPressEvent(event);
        if (keySequence().isEmpty()) return;
        // Qt would wait for more keys and make one shortcut of them.
        setKeySequence(QKeySequence(keySequence()[uint(keySequence().count()) - 1]));
        typed();
    }
};

// The commands as the menus show them, with their keys, and a field for the keys of the chosen one.
class ShortcutEditor : public QWidget {
public:
    ShortcutEditor() : mCommands(new QTreeWidget), mKeys(new KeyField), mNotice(new QLabel) {
        mCommands->setHeaderLabels(
            {Text("$$$/RWT/App/Shortcuts/Command=Command"), Text("$$$/RWT/App/Shortcuts/Keys=Keys")});
        mCommands->setColumnCount(2);
        mCommands->setAllColumnsShowFocus(true);
        mCommands->header()->setSectionResizeMode(0, QHeaderView::Stretch);
        mCommands->header()->setStretchLastSection(false);
        mCommands->header()->resizeSection(1, 160);
        for (auto const& menu : ulk::app::App::GetApp()->GetMainMenu()->GetItems())
            if (menu.submenu) AddMenu(nullptr, ToQt(menu.text), *menu.submenu);
        mCommands->expandAll();

        auto* const clear = new QPushButton(Text("$$$/RWT/App/Shortcuts/Clear=No Keys"));
        auto* const field = new QHBoxLayout;
        field->addWidget(mKeys, 1);
        field->addWidget(clear);
        auto* const all = new QVBoxLayout(this);
        all->setContentsMargins(0, 0, 0, 0);
        all->addWidget(mCommands);
        all->addLayout(field);
        all->addWidget(mNotice);
        mNotice->setTextFormat(Qt::PlainText);
        mNotice->setWordWrap(true);

        mKeys->setEnabled(false);
        connect(mCommands, &QTreeWidget::currentItemChanged, this, [this](QTreeWidgetItem* item) {
            mKeys->setEnabled(item && CommandOf(item) != 0);
            ShowChosen();
        });
        mKeys->typed = [this] { SetKeys(mKeys->keySequence()); };
        connect(clear, &QPushButton::clicked, this, [this] {
            mKeys->clear();
            SetKeys({});
        });
    }

    void ChooseFirst() {
        mCommands->setFocus();
        mCommands->setCurrentItem(mCommands->topLevelItem(0));
    }

    void Apply() {
        for (auto* const item : Items()) {
            std::string const keys = QKeySequence(item->text(1), QKeySequence::NativeText)
                                         .toString(QKeySequence::PortableText)
                                         .toStdString();
            if (keys != KeyCommandManager::Get().GetShortcut(CommandOf(item)))
                KeyCommandManager::Get().SetShortcut(CommandOf(item), keys);
        }
    }

private:
    static int CommandOf(QTreeWidgetItem const* item) { return item->data(0, Qt::UserRole).toInt(); }

    void AddMenu(QTreeWidgetItem* parent, QString const& title, OS_Menu& menu) {
        auto* const group = parent ? new QTreeWidgetItem(parent, {title}) : new QTreeWidgetItem(mCommands, {title});
        for (auto const& item : menu.GetItems()) {
            if (item.submenu) {
                AddMenu(group, ToQt(item.text), *item.submenu);
            } else if (item.commandId != 0) {
                UTF16String keys;
                KeyCommandManager::Get().GetShortcutString(item.commandId, keys);
                auto* const command = new QTreeWidgetItem(group, {ToQt(item.text), ToQt(keys)});
                command->setData(0, Qt::UserRole, item.commandId);
                command->setData(1, kKeys, ToQt(keys));
            }
        }
        if (group->childCount() == 0) delete group;
    }

    std::vector<QTreeWidgetItem*> Items() const {
        std::vector<QTreeWidgetItem*> items;
        for (QTreeWidgetItemIterator item(mCommands); *item; ++item)
            if (CommandOf(*item) != 0) items.push_back(*item);
        return items;
    }

    static QString KeysOf(QTreeWidgetItem const* item) { return item->data(1, kKeys).toString(); }

    // The newest choice of some keys has them. Whoever had them before gets them back when that choice changes.
    bool HasItsKeys(QTreeWidgetItem const* item) const {
        return std::ranges::none_of(Items(), [item](QTreeWidgetItem const* other) {
            return KeysOf(other) == KeysOf(item) &&
                   other->data(1, kChosenAt).toInt() > item->data(1, kChosenAt).toInt();
        });
    }

    void SetKeys(QKeySequence const& keys) {
        auto* const chosen = mCommands->currentItem();
        if (!chosen || CommandOf(chosen) == 0) return;
        chosen->setData(1, kKeys, QKeySequence(keys[0]).toString(QKeySequence::NativeText));
        chosen->setData(1, kChosenAt, ++mChoices);
        for (auto* const item : Items()) item->setText(1, HasItsKeys(item) ? KeysOf(item) : QString());
        ShowNotice();
    }

    void ShowChosen() {
        auto const* const chosen = mCommands->currentItem();
        QSignalBlocker const quiet(mKeys);
        mKeys->setKeySequence(chosen ? QKeySequence(chosen->text(1), QKeySequence::NativeText) : QKeySequence());
        ShowNotice();
    }

    // Says which command is left without its keys.
    void ShowNotice() {
        QString notice;
        auto const* const chosen = mCommands->currentItem();
        for (auto const* const item : Items())
            if (chosen && item != chosen && !chosen->text(1).isEmpty() && KeysOf(item) == chosen->text(1))
                notice = ToQt(ZString("$$$/RWT/App/Shortcuts/Taken=@0 belongs to \"@1\", which will be without keys.",
                                      {FromQt(KeysOf(item)), FromQt(item->text(0))}));
        mNotice->setText(notice);
    }

    enum { kKeys = Qt::UserRole, kChosenAt };  // of the second column
    QTreeWidget* mCommands;
    KeyField* mKeys;
    QLabel* mNotice;
    int mChoices = 0;
};
}  // namespace

void EditShortcuts() {
    using namespace qelui;
    Ptr<ui::UI_Dialog> const dialog =
        new ui::UI_ArchivedDialog(RWT::Frontend::GetFrontendResMgr(), "ShortcutDialog",
                                  ZString("$$$/RWT/App/Shortcuts/Title=Keyboard Shortcuts"), nullptr);
    dialog->SetOkButton(dialog->GetTypedControlForID<controls::UI_TextButton>("UI_TextButtonOK"));
    dialog->SetCancelButton(dialog->GetTypedControlForID<controls::UI_TextButton>("UI_TextButtonCancel"));
    auto* const place = dialog->GetTypedControlForID<UI_SubView>("UI_SubView_Editor");
    auto* const editor = new ShortcutEditor;
    auto const view = native::MakeView(editor);
    view->UI_SetLocalRectF(place->UI_GetLocalRectF());
    view->UI_SetLayoutBinding(ui::kFollowBoth);
    place->ChildPushBack(view);
    editor->ChooseFirst();
    if (dialog->RunModal() == 1) editor->Apply();
}

}  // namespace app
