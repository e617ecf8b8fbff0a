/*
 * Opens OS_Menu menus as real Qt popups, in windows and in a menu bar, and steers them with
 * simulated keys and clicks. UI_DoContextMenu returns when the menu has closed, so what the user
 * does is laid down beforehand, as ModalDeeds or as Answers. It returns the id of the chosen
 * entry, or 0 for none, and the menu's chosen function gets the same id.
 */
#include <gtest/gtest.h>

#include <QMainWindow>
#include <QMenu>
#include <QMenuBar>

#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/TestInput.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"
#include "platform/toolkit/qelui/utility/Desktop.h"
#include "platform/toolkit/qelui/utility/Menu.h"
#include "tests/toolkit/ModalDeeds.h"
#include "tests/toolkit/ShownWindow.h"

using namespace qelui;
using testhelp::User;
using utility::OS_Menu;

namespace {

// An entry that counts the openings, and a submenu that is made anew each time.
Ptr<OS_Menu> MakeLateMenu(int& openings, std::vector<int>& commands) {
    Ptr<OS_Menu> const menu = utility::CreateOSMenu(), presets = utility::CreateOSMenu();
    // The counter is held by reference and must outlive the menu; the submenu is held by its Ptr.
    menu->SetWillOpenFunction([&openings, presets](OS_Menu& opening) {
        ++openings;
        // Without this the entries of earlier openings would stay and pile up.
        opening.GetItems().clear();
        // The number of the opening is also the id, so a choice tells which filling of the menu it
        // came from.
        opening.AppendItem(qelcore::utility::NumberToString(openings) + u". <b>Fish</b> & \tChips", openings);
        opening.AppendSeparator();
        opening.AppendSubmenu(u"Presets", presets);
    });
    presets->SetWillOpenFunction([](OS_Menu& opening) {
        opening.GetItems().clear();
        opening.AppendItem(u"Off", 98, false);
        opening.AppendItem(u"On", 99);
    });
    // Choices from the submenu arrive here too: presets has no chosen function, yet its 99 ends up
    // in commands.
    menu->SetChosenFunction([&commands](int id) { commands.push_back(id); });
    return menu;
}

}  // namespace

TEST(Menus, AreEvaluatedWhenTheyOpen) {
    ShownWindow window;
    int openings = 0;
    std::vector<int> commands;
    Ptr<OS_Menu> const menu = MakeLateMenu(openings, commands);
    ModalDeeds const user({
        [](QWidget& shown) {
            // The digit becomes the shortcut letter, the ampersand is doubled so that Qt shows it,
            // and the tab turns into a space, since Qt would set what follows a tab apart as a key
            // shortcut.
            EXPECT_EQ(shown.actions()[0]->text(), "&1. <b>Fish</b> &&  Chips");
            User::Press(Qt::Key_Down), User::Press(Qt::Key_Return);
        },
        [](QWidget&) {
            // With nothing selected, Up goes to the last entry, which is the submenu, and Right
            // opens it.
            User::Press(Qt::Key_Up), User::Press(Qt::Key_Right);
            User::Press(Qt::Key_Down), User::Press(Qt::Key_Return);
        },
        [](QWidget&) { User::Press(Qt::Key_Escape); },
    });
    EXPECT_EQ(ui::UI_DoContextMenu(*menu, *window.node, {5, 5}), 1);
    EXPECT_EQ(ui::UI_DoContextMenu(*menu, *window.node, {5, 5}), 99);
    EXPECT_EQ(ui::UI_DoContextMenu(*menu, *window.node, {5, 5}), 0);
    EXPECT_EQ(commands, (std::vector{1, 99}));
}

TEST(Menus, EntriesHaveLettersOfTheirOwn) {
    ShownWindow window;
    Ptr<OS_Menu> const menu = utility::CreateOSMenu();
    for (char16_t const* text : {u"Add Source", u"Add Output", u"Save & Quit", u"Stop", u"As", u"SOS"})
        menu->AppendItem(text, int(menu->GetItems().size()) + 1);
    ModalDeeds const user({[](QWidget& shown) {
        QStringList texts;
        for (QAction const* const action : shown.actions()) texts << action->text();
        // Add Output prefers the start of its second word to the d. Stop takes its t because S
        // went to Save & Quit. For As and SOS every letter is taken, so they get none.
        EXPECT_EQ(texts.join(u'|').toStdString(), "&Add Source|Add &Output|&Save && Quit|S&top|As|SOS");
        User::Press(Qt::Key_T);
    }});
    EXPECT_EQ(ui::UI_DoContextMenu(*menu, *window.node, {5, 5}), 4);
}

TEST(Menus, OpenAnewInTheMenuBar) {
    int openings = 0;
    std::vector<int> commands;
    Ptr<OS_Menu> const menu = MakeLateMenu(openings, commands);
    QMainWindow window;
    QMenu* const shown = native::MakeMenu(*menu, window.menuBar());
    shown->setTitle("File");
    window.menuBar()->addMenu(shown);
    window.resize(300, 200);
    window.show();
    window.activateWindow();
    // The window must be laid out before the click, or the point might miss the title.
    testhelp::RunEvents();
    for (int i = 0; i < 2; ++i) {
        native::testinput::Click(*window.menuBar(), QPoint(10, 10));
        ASSERT_TRUE(shown->isVisible());
        User::Press(Qt::Key_Down), User::Press(Qt::Key_Return);
    }
    EXPECT_EQ(commands, (std::vector{1, 2}));
}

TEST(Menus, CommandsRunWhenTheMenuHasClosed) {
    ShownWindow window;
    Ptr<OS_Menu> const menu = utility::CreateOSMenu(), inner = utility::CreateOSMenu();
    menu->AppendSubmenu(u"More", inner);
    inner->AppendItem(u"Delete", 7);
    std::vector<int> chosen;
    menu->SetChosenFunction([&](int id) {
        // The handler opens a box of its own, so the popup with its grab of mouse and keyboard has
        // to be gone by now.
        EXPECT_FALSE(QApplication::activePopupWidget());
        chosen.push_back(id);
        dialogs::messagebox::Messagebox(window.node.get(), {.text = u"Sure?"});
    });
    testhelp::Answers answers;
    answers.Menu(7);
    answers.Box(dialogs::messagebox::kOK);
    EXPECT_EQ(ui::UI_DoContextMenu(*menu, *window.node, {5, 5}), 7);
    EXPECT_EQ(chosen, std::vector{7});
    // The texts of a submenu are listed after its title.
    EXPECT_EQ(answers.Seen()[0].texts, (std::vector<UTF16String>{u"More", u"Delete"}));
}
