/*
 * Checks the dialogs for opening, saving and choosing folders by typing and clicking in Qt's file
 * dialog. Each test makes a folder of files, sets up the dialog, queues deeds and then calls
 * RunModal, which gives 1 for a choice and 0 for none. The first deed works in the chooser; when a
 * name is refused, a box opens while that deed is still typing, and the next deed answers it. The
 * last test uses prepared answers in place of deeds.
 */
#include <gtest/gtest.h>

#include <QFileDialog>
#include <QLineEdit>
#include <QPushButton>
#include <QTextEdit>
#include <QTreeView>
#include <chrono>
#include <filesystem>
#include <stdexcept>
#include <thread>

#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/TestInput.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/dialogs/FileDialogs.h"
#include "tests/support/TestFolders.h"
#include "tests/toolkit/ModalDeeds.h"
#include "tests/toolkit/ShownWindow.h"

using namespace qelui;
using namespace qelui::dialogs;
using testhelp::User;
namespace hand = native::testinput;

namespace {

UTF16String Path(std::string const& path) { return qelcore::utility::UTF8to16(path); }

// The folder that the tests look into: a film with its extension in capitals, another in small
// letters, a text file, a folder and a link to a film inside it. The names matter here, not the
// contents.
struct Files : support::TempFolder {
    Files() {
        for (char const* name : {"a.MOV", "b.mp4", "notes.txt"}) support::WriteFile(*this / name, name);
        std::filesystem::create_directory(*this / "folder");
        std::filesystem::create_symlink(*this / "folder/far.mov", *this / "link.mov");
        support::WriteFile(*this / "folder/far.mov", "far");
    }
    File operator[](std::string const& name) const { return File(qelcore::utility::UTF8to16(*this / name)); }
};

// Replaces the whole name field and confirms it. Letters are sent as Latin-1 text without a key
// code, so names must keep to that.
void TypeName(char const* name) {
    testhelp::RunEvents();  // the window is active again after a box
    hand::Key(Qt::Key_A, Qt::ControlModifier);
    for (char const* letter = name; *letter; ++letter) hand::Key(0, {}, QString(QLatin1Char(*letter)));
    hand::Key(Qt::Key_Return);
}
ModalDeeds::Deed Choose(char const* name) {
    return [name](QWidget&) { TypeName(name); };
}
void Escape(QWidget&) { User::Press(Qt::Key_Escape); }

// The row of a file. The dialog reads the folder on a thread of its own.
QModelIndex FindRow(QTreeView& list, QString const& name) {
    // Looks up to 500 times with pauses of 10 ms, about 5 seconds, and handles events in between,
    // without which the entries read by the thread would not reach the model. A name that does not
    // come gives an invalid index.
    for (int i = 0; i < 500; ++i) {
        for (int row = 0; row < list.model()->rowCount(list.rootIndex()); ++row) {
            QModelIndex const index = list.model()->index(row, 0, list.rootIndex());
            if (index.data().toString() == name) return index;
        }
        testhelp::RunEvents();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    return {};
}

void ClickFile(QWidget& window, QString const& name, Qt::KeyboardModifiers keys = {}) {
    // The name is that of the list inside Qt's dialog, so a dialog drawn by the platform would
    // have nothing to find here.
    auto& list = *window.findChild<QTreeView*>(QStringLiteral("treeView"));
    QModelIndex const row = FindRow(list, name);
    ASSERT_TRUE(row.isValid()) << name.toStdString();
    // visualRect counts from the viewport, so the click goes there and not to the list.
    hand::Click(*list.viewport(), list.visualRect(row).center(), Qt::LeftButton, keys);
}

}  // namespace

TEST(Choosers, OpenFilesByNameAndByList) {
    Files const files;
    OS_FileOpenDialog dialog(nullptr, {}, 0, true);
    dialog.SetStartFolder(Path(files.Path()));
    struct {
        char const* name;
        ModalDeeds::Deed deed;
        std::vector<File> chosen;
    } const cases[] = {
        {"typed", Choose("b.mp4"), {files["b.mp4"]}},
        {"through a link", Choose("link.mov"), {files["folder/far.mov"]}},
        {"in a folder that is opened first",
         [](QWidget&) { TypeName("folder"), TypeName("far.mov"); },
         {files["folder/far.mov"]}},
        {"two in the list",
         [](QWidget& window) {
             ClickFile(window, "a.MOV");
             ClickFile(window, "b.mp4", Qt::ControlModifier);
             User::Press(Qt::Key_Return);
         },
         {files["a.MOV"], files["b.mp4"]}},
        {"cancelled", Escape, {}},
    };
    // One dialog serves all cases. It must begin in the start folder again each time, or the
    // clicks after the case that went into the folder would not find a.MOV.
    for (auto const& [name, deed, chosen] : cases) {
        SCOPED_TRACE(name);
        ModalDeeds const user({deed});
        EXPECT_EQ(dialog.RunModal(), chosen.empty() ? 0 : 1);
        // The cancelled case comes last and shows that the files of the run before are dropped. A
        // link gives its target, as link.mov does.
        EXPECT_EQ(dialog.GetFiles(), chosen);
    }
}

// Where some files are dimmed, too. The program was started in their folder: Qt knows typed names only there.
TEST(Choosers, TakeAllNamesThatWereTyped) {
    Files const files;
    // Goes back when it is destroyed. That happens before files goes, as this object is made after
    // it, so the program has left the folder by then.
    struct InFolder {
        explicit InFolder(std::filesystem::path const& folder) { std::filesystem::current_path(folder); }
        ~InFolder() { std::filesystem::current_path(before); }
        // Set before the body of the constructor runs, so it holds the former folder.
        std::filesystem::path const before = std::filesystem::current_path();
    } const inFolder(files.Path());
    for (char const* name : {"c.png", "d.png", "e.png"}) support::WriteFile(files / name, name);
    OS_FileOpenDialog dialog(nullptr, {}, 0, true);
    dialog.SetStartFolder(Path(files.Path()));
    dialog.SetAcceptFunction([](File const& file) { return file.GetExtension() != u".txt"; });
    std::vector<File> selected;
    dialog.SetSelectionChangedFunction([&](std::vector<File> const& now) { selected = now; });
    std::vector const typed{files["c.png"], files["d.png"], files["e.png"]};
    // Two of the three lists are refused, one for notes.txt and one for the absent gone.png; each
    // opens one box.
    int told = 0;
    auto const hear = [&](QWidget&) { ++told, User::Press(Qt::Key_Return); };
    ModalDeeds const user({[&](QWidget& window) {
                               // Only waits until the list has been read; the row is not used.
                               FindRow(*window.findChild<QTreeView*>(QStringLiteral("treeView")), "e.png");
                               // Quoted names with spaces between them count as several files, and
                               // a single bad one refuses the whole list.
                               TypeName("\"c.png\" \"notes.txt\"");
                               TypeName("\"c.png\" \"gone.png\"");
                               TypeName("\"c.png\" \"d.png\" \"e.png\"");
                           },
                           hear, hear});
    EXPECT_EQ(dialog.RunModal(), 1);
    EXPECT_EQ(told, 2);
    EXPECT_EQ(selected, typed);
    EXPECT_EQ(dialog.GetFiles(), typed);
}

TEST(Choosers, RefuseWhatIsAbsentOrNotAccepted) {
    Files const files;
    OS_FileOpenDialog dialog(nullptr, {}, 0, false);
    dialog.SetStartFolder(Path(files.Path()));
    dialog.SetAcceptFunction([](File const& file) { return file.GetExtension() != u".txt"; });
    std::vector<QString> told;
    auto const hear = [&](QWidget& box) {
        told.push_back(box.findChild<QTextEdit*>()->toPlainText());
        User::Press(Qt::Key_Return);
    };
    ModalDeeds const user({[](QWidget&) { TypeName("notes.txt"), TypeName("<b>x"), TypeName("b.mp4"); }, hear, hear});
    EXPECT_EQ(dialog.RunModal(), 1);
    EXPECT_EQ(dialog.GetFiles(), std::vector{files["b.mp4"]});
    ASSERT_EQ(told.size(), 2u);
    EXPECT_TRUE(told[0].contains("\"notes.txt\"") && told[1].contains("\"<b>x\"")) << told[1].toStdString();
}

TEST(Choosers, HoldAnAccessoryView) {
    Files const files;
    ShownWindow window;
    Ptr<ui::UI_SubView> const view = new ui::UI_SubView;
    view->UI_SetLocalRectF({0, 0, 300, 30});
    Ptr<controls::UI_Checkbox> const onlyMP4 = new controls::UI_Checkbox;
    onlyMP4->UI_SetLocalRectF({0, 0, 200, 24});
    view->ChildPushBack(onlyMP4);

    // The filter names only mov, yet b.mp4 can be chosen below: here the accept function decides.
    OS_FileOpenDialog dialog(window.node.get(), {{u"Films", u"mov"}}, 0, true);
    dialog.SetStartFolder(Path(files.Path()));
    dialog.SetAccessoryView(view);
    dialog.SetAcceptFunction([&](File const& file) { return !onlyMP4->IsChecked() || file.Name() == u"b.mp4"; });
    // Makes the dialog ask the accept function again, about the files already chosen too.
    onlyMP4->NotifyWhenChanged([&](ui::Message*) { dialog.UpdateAcceptance(); });
    std::vector<std::vector<File>> selected;
    dialog.SetSelectionChangedFunction([&](std::vector<File> const& now) { selected.push_back(now); });

    // Twice, since a view must survive the dialog that it lay in.
    for (int run = 0; run < 2; ++run) {
        // Comes before the clear, so that a report caused by the reset would not be counted.
        onlyMP4->SetChecked(false);
        selected.clear();
        ModalDeeds const user({[&](QWidget& shown) {
            EXPECT_EQ(native::GetWidget(*view)->window(), &shown);
            ClickFile(shown, "link.mov");
            ClickFile(shown, "b.mp4", Qt::ControlModifier);
            User::Click(*onlyMP4);
            ClickFile(shown, "a.MOV", Qt::ControlModifier);
            User::Press(Qt::Key_Escape);
        }});
        EXPECT_EQ(dialog.RunModal(), 0);
        File const far = files["folder/far.mov"], b = files["b.mp4"];
        // The tick takes far out of {far, b} and leaves {b}; the click on a.MOV after it is
        // refused and adds no fourth report. The link is reported as its target.
        EXPECT_EQ(selected, (std::vector<std::vector<File>>{{far}, {far, b}, {b}}));
    }
}

TEST(Choosers, ShowTheFilesOfAFilter) {
    Files const files;
    // The 1 chooses the second filter, QuickTime, whose mov also matches MOV.
    OS_FileOpenDialog dialog(
        nullptr, {{u"MPEG-4 (*.mp4;)", u"mp4;"}, {u"QuickTime (*.mov;*.qt;)", u"mov;qt;"}, {u"All Files(*.*)", u"*"}},
        1, false);
    dialog.SetStartFolder(Path(files.Path()));
    ModalDeeds const user({[&](QWidget& window) {
        auto& list = *window.findChild<QTreeView*>(QStringLiteral("treeView"));
        // Finding a row first makes sure that the folder has been read before the rows are
        // counted. b.mp4 and notes.txt are not among them.
        EXPECT_TRUE(FindRow(list, "a.MOV").isValid());
        EXPECT_EQ(list.model()->rowCount(list.rootIndex()), 3);  // with the folder and the link
        ClickFile(window, "a.MOV");
        User::Press(Qt::Key_Return);
    }});
    EXPECT_EQ(dialog.RunModal(), 1);
    EXPECT_EQ(dialog.GetFiles(), std::vector{files["a.MOV"]});
}

TEST(Choosers, SaveUnderAFreeNameOrAfterAsking) {
    Files const files;
    support::WriteFile(files / "Old.epr", "");
    OS_FileSaveDialog dialog(nullptr, {{u"Presets", u"epr"}});
    auto const press = [](char const* text) {
        return [text](QWidget& box) {
            for (auto* const button : box.findChildren<QPushButton*>()) {
                if (button->text() == text) hand::Click(*button, QPoint(5, 5));
            }
        };
    };
    // A null in chosen means that the chooser is cancelled. Film 2.0 gets .epr after its .0, while
    // New.EPR stays as it is, since capitals make no difference to the extension. Cancel in the
    // question leads back to the chooser, where the first deed goes on typing. Enter there must
    // not replace the file.
    struct {
        char const* name;
        std::deque<ModalDeeds::Deed> deeds;
        char const* chosen;
    } const cases[] = {
        {"as proposed", {[](QWidget&) { User::Press(Qt::Key_Return); }}, "My Preset.epr"},
        {"a point is no extension", {Choose("Film 2.0")}, "Film 2.0.epr"},
        {"replaced", {Choose("Old"), press("Replace")}, "Old.epr"},
        {"not replaced", {[](QWidget&) { TypeName("Old.epr"), TypeName("New.EPR"); }, press("Cancel")}, "New.EPR"},
        {"Enter does not replace",
         {[](QWidget&) { TypeName("Old.epr"), User::Press(Qt::Key_Escape); },
          [](QWidget&) { User::Press(Qt::Key_Return); }},
         nullptr},
    };
    for (auto const& [name, deeds, chosen] : cases) {
        SCOPED_TRACE(name);
        dialog.SetStartFile(Path(files / "My Preset.epr"));
        ModalDeeds const user(deeds);
        EXPECT_EQ(dialog.RunModal(), chosen ? 1 : 0);
        EXPECT_EQ(dialog.GetFile(), chosen ? files[chosen] : File());
    }
}

TEST(Choosers, SaveOnlyWhereAFileCanBe) {
    Files const files;
    OS_FileSaveDialog dialog(nullptr, {{u"Films", u"mp4"}});
    dialog.SetStartFile(Path(files / "film.mp4"));
    std::vector<QString> told;
    auto const hear = [&](QWidget& box) {
        told.push_back(box.findChild<QTextEdit*>()->toPlainText());
        User::Press(Qt::Key_Return);
    };
    // Longer than the 255 that common file systems allow for a name.
    std::string const tooLong(300, 'x');
    ModalDeeds const user({[&](QWidget& window) {
                               TypeName("gone/film");
                               TypeName(tooLong.c_str());
                               // Set directly and not typed, so that the line break surely stands
                               // in the name.
                               window.findChild<QLineEdit*>(QStringLiteral("fileNameEdit"))->setText("two\nlines");
                               User::Press(Qt::Key_Return);
                               // The three names before are refused with a box each; this one is
                               // taken and gets the extension mp4.
                               TypeName("folder/film");
                           },
                           hear, hear, hear});
    EXPECT_EQ(dialog.RunModal(), 1);
    EXPECT_EQ(dialog.GetFile(), files["folder/film.mp4"]);
    ASSERT_EQ(told.size(), 3u);
    EXPECT_TRUE(told[0].contains("\"gone\"") && told[1].contains("long") && told[2].contains("line"));
}

TEST(Choosers, ChooseAFolder) {
    Files const files;
    OS_FolderChooserDialog dialog(nullptr);
    // None of these three folders exists. The dialog must start in the nearest one above them that
    // does, or typing folder would not lead to the expected place.
    dialog.SetStartFolder(Path(files / "gone/since/last time"));
    {
        ModalDeeds const user({Choose("folder")});
        EXPECT_EQ(dialog.RunModal(), 1);
        EXPECT_EQ(dialog.GetFolder(), Dir(Path(files / "folder")));
    }
    ModalDeeds const user({Escape});
    EXPECT_EQ(dialog.RunModal(), 0);
    // Cancelling also drops the folder chosen in the run before.
    EXPECT_TRUE(dialog.GetFolder().FullPath().empty());
}

// Qt also selects folders whose names stand in a path while it is typed, and may forget to let go of them.
TEST(Choosers, TakeTheFolderThatWasTyped) {
    Files const files;
    std::filesystem::create_directory(files / "folders");
    std::string const wanted = files / "folders";
    OS_FolderChooserDialog dialog(nullptr);
    dialog.SetStartFolder(Path(files.Path()));
    ModalDeeds const user({[&](QWidget& window) {
        auto& list = *window.findChild<QTreeView*>(QStringLiteral("treeView"));
        QModelIndex const other = FindRow(list, QStringLiteral("folder"));
        window.findChild<QLineEdit*>(QStringLiteral("fileNameEdit"))->setText(QString::fromStdString(wanted));
        // Makes the leftover selection on purpose rather than waiting for Qt to do it; the typed
        // path must win over it.
        list.selectionModel()->select(other, QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
        hand::Key(Qt::Key_Return);
    }});
    EXPECT_EQ(dialog.RunModal(), 1);
    EXPECT_EQ(dialog.GetFolder(), Dir(Path(wanted)));
}

TEST(Choosers, AnswerTests) {
    Files const files;
    testhelp::Answers answers;
    // Used in this order by the three runs below; an empty list stands for a cancelled dialog.
    answers.Files({files["a.MOV"]});
    answers.Files({});
    answers.Folder(Dir(Path(files / "folder")));
    OS_FileOpenDialog open(nullptr, {{u"Films", u"mov"}}, 0, true);
    EXPECT_EQ(open.RunModal(), 1);
    EXPECT_EQ(open.GetFiles(), std::vector{files["a.MOV"]});
    EXPECT_EQ(open.RunModal(), 0);
    EXPECT_TRUE(open.GetFiles().empty());
    OS_FolderChooserDialog folder(nullptr);
    folder.SetStartFolder(Path(files.Path()));
    // From another thread, as from a script.
    qelcore::threads::Gate done;
    std::thread worker([&] {
        EXPECT_EQ(folder.RunModal(), 1);
        done.Open();
    });
    EXPECT_TRUE(done.PassThrough(5000));
    // The folder is read only after the worker has ended.
    worker.join();
    EXPECT_EQ(folder.GetFolder(), Dir(Path(files / "folder")));
    EXPECT_EQ(answers.Seen()[2].folder, Dir(Path(files.Path())));
}
