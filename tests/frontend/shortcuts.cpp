// The dialog in which the user gives commands other keys.
#include <gmock/gmock.h>

#include <QKeySequenceEdit>
#include <QLabel>
#include <QTreeWidget>
#include <algorithm>

#include "frontend/src/Core/UIUtils.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "platform/workspace/ulk/KeyCommandManager.h"
#include "tests/support/SessionFixture.h"

class Shortcuts : public SessionFixture {
protected:
    static std::string KeysOf(char const* command) {
        return ulk::uisupport::KeyCommandManager::Get().GetShortcut(RWT::UIUtils::GetCommandID(command));
    }
};

TEST_F(Shortcuts, AreTakenFromOthersOnlyWhileTheChoiceStands) {
    Answers answers;
    answers.Dialog([](qelui::ui::UI_Dialog& dialog) {
        QWidget& window = *qelui::native::GetWidget(dialog);
        auto& commands = *window.findChild<QTreeWidget*>();
        auto const item = [&](char const* name) {
            return commands.findItems(name, Qt::MatchExactly | Qt::MatchRecursive).at(0);
        };
        auto const isTold = [&](char const* text) {
            auto const labels = window.findChildren<QLabel*>();
            return std::ranges::any_of(labels, [&](QLabel* label) { return label->text().contains(text); });
        };
        commands.setCurrentItem(item("Add Output"));
        window.findChild<QKeySequenceEdit*>()->setFocus();
        User::Press(Qt::Key_I, qelui::ui::kCtrlKey);
        EXPECT_EQ(item("Add Output")->text(1), "Ctrl+I");
        EXPECT_EQ(item("Add Source...")->text(1), "");
        EXPECT_TRUE(isTold("Add Source..."));
        User::Press(Qt::Key_J, qelui::ui::kCtrlKey);
        EXPECT_EQ(item("Add Source...")->text(1), "Ctrl+I");
        EXPECT_FALSE(isTold("Add Source..."));
        dialog.Close(1);
    });
    EXPECT_TRUE(RunCommand("Edit.KeyboardShortcuts"));
    EXPECT_EQ(KeysOf("File.Add"), "Ctrl+I");
    EXPECT_EQ(KeysOf("File.AddOutput"), "Ctrl+J");
}
