/*
 * Checks how commands get their numbers, how a chain of dispatchers handles and enables them, and
 * how menus and shortcuts lead to them. Commands gives the tests a Register method whose handlers
 * note what ran, and Keys adds a set of commands with default shortcuts and presses keys in
 * widgets. A dispatcher takes part once it is attached to the application's command handler; the
 * first one that answers ends the search. The remaining tests cover the saved shortcuts, their
 * folder on disk and the message sent when the application becomes active again.
 */
#include <QListWidget>
#include <QMenu>
#include <QMenuBar>
#include <chrono>
#include <filesystem>

#include "platform/core/ZKL/Station.h"
#include "platform/core/qelcore/Error.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/workspace/UIF/SyntheticCommand.h"
#include "platform/workspace/ulk/KeyCommandManager.h"
#include "platform/workspace/ulk/Menus.h"
#include "tests/support/TestFolders.h"
#include "tests/workspace/Panels.h"

using namespace panels;
using namespace ulk::uisupport;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The true asks for a new number if the name has none yet, so tests can use names without setting
// them up.
int ID(char16_t const* name) { return CommandRegistry::Get().CommandIDForName(name, true); }

TEST(CommandRegistry, OneIdForEachName) {
    CommandRegistry& registry = CommandRegistry::Get();
    EXPECT_EQ(registry.CommandIDForName(u"File.Nothing", false), 0);
    int const add = ID(u"File.Add");
    EXPECT_GE(add, 100000);
    EXPECT_EQ(registry.CommandIDForName(u"File.Add", false), add);
    EXPECT_NE(ID(u"File.Remove"), add);
    EXPECT_EQ(registry.NameForCommandID(add), u"File.Add");
    EXPECT_EQ(registry.NameForCommandID(1), u"");
    // Ties the name to a number that the caller chooses, so looking it up gives this one instead
    // of a new one from 100000 up.
    registry.AddFixedID(50200, u"Window.QueuePanel");
    EXPECT_EQ(ID(u"Window.QueuePanel"), 50200);

    std::uint32_t const made = UIF::SyntheticCommand::MakeID();
    int kind = 0;
    // MakeID just hands out a number. It is known as a command from RegisterCommand until
    // UnregisterCommand.
    EXPECT_FALSE(UIF::SyntheticCommand::IsSynthetic(made));
    UIF::SyntheticCommand::RegisterCommand(made, 19);
    EXPECT_TRUE(UIF::SyntheticCommand::GetCommandInfo(made, kind));
    EXPECT_EQ(kind, 19);
    UIF::SyntheticCommand::UnregisterCommand(made);
    EXPECT_FALSE(UIF::SyntheticCommand::GetCommandInfo(made, kind));
}

TEST(CommandDispatcher, KeepsTheFirstOfEachAndAnswersOnlyWhatItKnows) {
    CommandDispatcher dispatcher;
    using Parms = CommandDispatcher::EnablementParms;
    dispatcher.RegisterCommandFunctions(
        1, [](int id) { return id == 1; }, [&](Parms& parms) { return dispatcher.OnCommandAlwaysEnabled(parms); });
    // The first registration for 1 has to win: these functions would refuse, while the table below
    // expects command 1 to be handled and enabled.
    dispatcher.RegisterCommandFunctions(
        1, [](int) { return false; }, [](Parms&) { return false; });
    dispatcher.RegisterCommandFunctions(2, nullptr, [](Parms& parms) {
        parms = {2, false, true, u"changed"};
        // An enabler that returns false has not answered, so what it wrote into parms must not
        // reach the caller's variables.
        return false;
    });
    struct {
        int id;
        bool handled, answered, enabled;
    } const cases[] = {{1, true, true, true}, {2, false, false, false}, {3, false, false, false}};
    for (auto const& [id, handled, answered, isEnabled] : cases) {
        // The start values make a result that was left alone recognisable: enabled has to become
        // true for 1, while checked and text have to come through unchanged for all three.
        bool enabled = false;
        bool checked = true;
        UTF16String text = u"own";
        EXPECT_EQ(dispatcher.DoHandleCommand(id), handled) << id;
        EXPECT_EQ(dispatcher.DoCommandEnabled(id, enabled, checked, text), answered) << id;
        EXPECT_EQ(enabled, isEnabled) << id;
        EXPECT_TRUE(checked && text == u"own") << id;
    }
}

// Notes the commands that it handles.
struct Commands : PanelsTest {
    // The enabler keeps a reference to enabled and reads it at each query. The caller must
    // therefore pass a variable that lives as long as the dispatcher is asked, such as the members
    // always and never; a literal true would be gone after this call. The note is copied.
    void Register(CommandDispatcher& dispatcher, char16_t const* name, bool const& enabled, std::string const& note) {
        dispatcher.RegisterCommandFunctions(
            ID(name),
            [this, note](int) {
                ran.push_back(note);
                return true;
            },
            [&enabled](CommandDispatcher::EnablementParms& parms) {
                parms.enabled = enabled;
                return true;
            });
    }
    // Empties the list while returning it, so each check sees just what ran since the one before.
    std::vector<std::string> TakeRan() { return std::exchange(ran, {}); }

    bool const always = true;
    bool const never = false;
    std::vector<std::string> ran;
};

TEST_F(Commands, TheFirstThatAnswersDecidesAndAttachmentsComeAndGoMeanwhile) {
    CommandHandler& chain = *app->GetCommandHandler();
    CommandDispatcher first;
    CommandDispatcher second;
    CommandDispatcher third;
    first.RegisterCommandHandler(ID(u"Test.Run"), [&](int) {
        ran.push_back("first");
        // The attachments change while the chain is being walked. As first returns false, the
        // search goes on: second is gone by then and must be skipped, and third is new and must be
        // reached.
        chain.RemoveAttachment(&first);
        chain.RemoveAttachment(&second);
        chain.AddAttachment(&third);
        return false;
    });
    Register(second, u"Test.Run", always, "second");
    Register(third, u"Test.Run", always, "third");
    chain.AddAttachment(&first);
    chain.AddAttachment(&second);
    chain.AddAttachment(&first);
    EXPECT_TRUE(CommandHandler::CallCommandChain(ID(u"Test.Run")));
    EXPECT_THAT(TakeRan(), ElementsAre("first", "third"));
    EXPECT_TRUE(CommandHandler::CallCommandChain(ID(u"Test.Run")));
    EXPECT_THAT(TakeRan(), ElementsAre("third"));

    app.reset();
    EXPECT_FALSE(CommandHandler::CallCommandChain(ID(u"Test.Run")));
}

TEST_F(Commands, MenusFollowTheChainWhenTheyOpen) {
    CommandDispatcher dispatcher;
    app->GetCommandHandler()->AddAttachment(&dispatcher);
    std::u16string undoText = u"Undo Add Files";
    dispatcher.RegisterCommandFunctions(
        ID(u"Edit.Undo"), [](int) { return true; },
        [&](CommandDispatcher::EnablementParms& parms) {
            // With an empty undoText the enabler still answers, but leaves menuText as it was
            // handed in, so the item keeps its own title.
            if (!undoText.empty()) parms.menuText = undoText;
            parms.enabled = parms.checked = !undoText.empty();
            return true;
        });
    Register(dispatcher, u"Edit.Copy", always, "copy");
    // The part of a title after the equals sign is what gets shown, and the empty entry makes a
    // separator. Nothing handles Edit.Paste, so that item has to appear disabled.
    app->SetMainMenu(BuildMenu({{"Edit & More",
                                 nullptr,
                                 nullptr,
                                 {{"$$$/Test/Undo=Undo", "Edit.Undo", "Ctrl+Z"},
                                  {},
                                  {"$$$/Test/Copy=Copy", "Edit.Copy"},
                                  {"$$$/Test/Paste=Paste", "Edit.Paste"}}}}));
    QMenu& menu = *Window().menuBar()->actions().at(0)->menu();
    auto const open = [&] {
        // Opening the menu is what brings its items up to date, so each change needs a new popup.
        // Unlike exec, popup returns at once and the test can go on.
        menu.popup({0, 0});
        std::string shown;
        for (QAction const* action : menu.actions())
            shown += (action->isChecked() ? "*" : "") + action->text().toStdString() +
                     (action->isEnabled() ? "|" : " (off)|");
        return shown;
    };
    EXPECT_EQ(open(), "*&Undo Add Files\tCtrl+Z||&Copy|&Paste (off)|");
    // The separator takes index 1, so Copy is at 2.
    menu.actions().at(2)->trigger();
    EXPECT_THAT(TakeRan(), ElementsAre("copy"));
    menu.close();

    // An enabler that leaves the text alone gets the item's own, also when somebody has given it a new title.
    undoText.clear();
    EXPECT_EQ(open(), "&Undo\tCtrl+Z (off)||&Copy|&Paste (off)|");
    menu.close();
    app->GetMainMenu()->GetItems().at(0).submenu->GetItems().at(0).text = u"Take Back";
    EXPECT_EQ(open(), "&Take Back\tCtrl+Z (off)||&Copy|&Paste (off)|");
    menu.close();
}

TEST_F(Commands, AltAndALetterOpenEachMenu) {
    Ptr<OS_Menu> const bar = qelui::utility::CreateOSMenu();
    for (char16_t const* title : {u"File", u"Preset", u"Player & More"}) {
        Ptr<OS_Menu> const menu = qelui::utility::CreateOSMenu();
        menu->AppendItem(u"Entry", 1);
        bar->AppendSubmenu(title, menu);
    }
    app->SetMainMenu(bar);
    std::vector<std::string> titles;
    for (QAction const* const menu : Window().menuBar()->actions()) titles.push_back(menu->text().toStdString());
    // The third title cannot have P, which Preset already uses, so it gets the M of its next word.
    // The ampersand that belongs to the title is doubled, or Qt would take it for a mark too.
    EXPECT_THAT(titles, ElementsAre("&File", "&Preset", "Player && &More"));
}

struct Keys : Commands {
    Keys() {
        app->GetCommandHandler()->AddAttachment(&dispatcher);
        for (auto const& [name, keys] :
             std::initializer_list<std::pair<char16_t const*, char const*>>{{u"Add", "Ctrl+I"},
                                                                            {u"SelectAll", "Ctrl+A"},
                                                                            {u"Rename", "F2"},
                                                                            {u"Play", "Space"},
                                                                            {u"Slow", "Shift+J"},
                                                                            {u"Remove", "Del"},
                                                                            {u"Start", "Return"}}) {
            Register(dispatcher, name, always, qelcore::utility::UTF16to8(name));
            KeyCommandManager::Get().SetDefault(ID(name), keys);
        }
        // This command has a shortcut but is disabled, so Ctrl+O has to run nothing.
        Register(dispatcher, u"Off", never, "Off");
        KeyCommandManager::Get().SetDefault(ID(u"Off"), "Ctrl+O");
        Window().activateWindow();
        // Activation arrives through the event loop, and Qt's shortcuts depend on which window is
        // active.
        QTest::qWait(1);
    }
    // Sends one key and joins the notes of what it ran: an empty result means that no command ran,
    // and a command that ran twice would show up twice.
    std::string Press(QWidget& widget, Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(&widget, key, modifiers);
        std::string all;
        for (std::string const& note : TakeRan()) all += note;
        return all;
    }
    CommandDispatcher dispatcher;
};

TEST_F(Keys, ReachTheirCommandsUnlessATextFieldNeedsThem) {
    QLineEdit& field = Edit("Queue");
    QWidget& plain = *qelui::native::GetWidget(*Find("Queue"));
    struct {
        Qt::Key key;
        Qt::KeyboardModifiers modifiers;
        char const* inField;
        char const* elsewhere;
    } const cases[] = {
        {Qt::Key_I, Qt::ControlModifier, "Add", "Add"},
        {Qt::Key_A, Qt::ControlModifier, "", "SelectAll"},
        {Qt::Key_F2, {}, "Rename", "Rename"},
        {Qt::Key_Space, {}, "", "Play"},
        {Qt::Key_J, Qt::ShiftModifier, "", "Slow"},
        {Qt::Key_Delete, {}, "", "Remove"},
        {Qt::Key_Return, {}, "", "Start"},
        {Qt::Key_O, Qt::ControlModifier, "", ""},
        {Qt::Key_J, {}, "", ""},
    };
    for (auto const& [key, modifiers, inField, elsewhere] : cases) {
        field.setFocus();
        EXPECT_EQ(Press(field, key, modifiers), inField) << key;
        field.clearFocus();
        EXPECT_EQ(Press(plain, key, modifiers), elsewhere) << key;
    }
    QListWidget list(&plain);
    list.show();
    list.setFocus();
    EXPECT_EQ(Press(list, Qt::Key_Delete), "Remove");
}

TEST_F(Keys, WorkInAFloatingPanelAndNotBehindAModalDialog) {
    // A floating dock is a window of its own, and keys pressed there still have to find the
    // commands.
    Dock("Log").setFloating(true);
    EXPECT_EQ(Press(*qelui::native::GetWidget(*Find("Log")), Qt::Key_Space), "Play");
    QWidget dialog(&Window(), Qt::Dialog);
    // Such a dialog blocks the application's other windows, so neither a key with Ctrl nor a plain
    // one may run a command behind it.
    dialog.setWindowModality(Qt::ApplicationModal);
    dialog.show();
    dialog.activateWindow();
    QTest::qWait(1);
    EXPECT_EQ(Press(dialog, Qt::Key_I, Qt::ControlModifier), "");
    EXPECT_EQ(Press(dialog, Qt::Key_Space), "");
}

TEST_F(Keys, TheUsersShortcutsLast) {
    KeyCommandManager& keys = KeyCommandManager::Get();
    int changes = 0;
    keys.SetChangedFunction([&] { ++changes; });
    keys.SetShortcut(ID(u"Rename"), "ctrl+i");
    QWidget& plain = *qelui::native::GetWidget(*Find("Queue"));
    EXPECT_EQ(Press(plain, Qt::Key_I, Qt::ControlModifier), "Rename");
    EXPECT_EQ(Press(plain, Qt::Key_F2), "");
    UTF16String text;
    EXPECT_FALSE(keys.GetShortcutString(ID(u"Add"), text));
    EXPECT_TRUE(keys.GetShortcutString(ID(u"Rename"), text));
    EXPECT_EQ(text, u"Ctrl+I");
    EXPECT_EQ(changes, 1);

    // What differs from the defaults is saved, and comes back in the place of what is there then.
    EXPECT_EQ(app->SaveSettings(), ZKL::kResult_OK);
    keys.SetShortcut(ID(u"Add"), "Ctrl+I");
    keys.SetShortcut(ID(u"Play"), "Ctrl+P");
    app->LoadSettings();
    EXPECT_EQ(Press(plain, Qt::Key_I, Qt::ControlModifier), "Rename");
    EXPECT_EQ(Press(plain, Qt::Key_Space), "Play");

    // A damaged entry leaves its command alone.
    std::string const file = qelcore::utility::UTF16to8(Dir::PrefDir().FullPath()) + "/Shortcuts/Custom.xml";
    std::string saved = support::ReadFile(file);
    // If the file did not contain Ctrl+I, replace would throw at the position npos, so the test
    // cannot pass without a damaged entry. Rename then has its default F2 again.
    saved.replace(saved.find("Ctrl+I"), 6, "Ctr#+I");
    support::WriteFile(file, saved);
    app->LoadSettings();
    EXPECT_EQ(Press(plain, Qt::Key_F2), "Rename");
    support::WriteFile(file, "damaged");
    qelcore::debug::SetErrorReport([](auto const&) {});
    app->LoadSettings();
    EXPECT_EQ(Press(plain, Qt::Key_F2), "Rename");
    // A file that cannot be read at all is set aside under another name with its content
    // unchanged, and the shortcuts still work.
    EXPECT_EQ(support::ReadFile(file + ".unreadable"), "damaged");
}

TEST(KeyboardShortcutFileHelper, PutsTheFilesOfABrokenRunTogether) {
    support::TempFolder folder;
    Dir const base(qelcore::utility::UTF8to16(folder.Path()));
    EXPECT_EQ(KeyboardShortcutFileHelper::MakeKeyboardSubDir(base).Name(), u"Shortcutsmac");
    EXPECT_TRUE(Dir(base, u"Shortcuts").Create());
    auto written = std::filesystem::file_time_type::clock::now();
    // Each file holds its own path, so its content tells later where it came from. The times are
    // set by hand, one second apart in this order, as files written in quick succession could have
    // the same one.
    for (char const* file : {"/Shortcutsmac/old", "/Shortcuts/old", "/Shortcutsmac/kept", "/Shortcuts/new"}) {
        support::WriteFile(folder.Path() + file, file);
        std::filesystem::last_write_time(folder.Path() + file, written += std::chrono::seconds(1));
    }
    Dir const together = KeyboardShortcutFileHelper::MakeKeyboardSubDir(base);
    // Both folders have a file named old, and the later one, from Shortcuts, wins. Together with
    // kept and new that makes three.
    EXPECT_EQ(together.Files().size(), 3u);
    EXPECT_EQ(support::ReadFile(folder.Path() + "/Shortcutsmac/old"), "/Shortcuts/old");
    EXPECT_FALSE(Dir(base, u"Shortcuts").Exists());
}

TEST_F(Commands, ListenersHearThatTheApplicationIsBack) {
    struct Ear : ZKL::Listener {
        void ListenToMessage(ZKL::Message const& message) override {
            // As gives null for a message of another type, so just the resumed message adds 1.
            heard += message.As<ZKL::ApplicationResumedMessage>() != nullptr;
        }
        int heard = 0;
    } ear;
    ZKL::StationUtils::AddListener(ZKL::kStation_AppResume, &ear);
    // The signals are emitted directly, without a real change of application. Becoming inactive
    // must not be announced, so two signals make one message.
    emit qApp->applicationStateChanged(Qt::ApplicationInactive);
    emit qApp->applicationStateChanged(Qt::ApplicationActive);
    EXPECT_EQ(ear.heard, 1);
}
}  // namespace
