// The open dialog for sources, under the user's hands.
#include <gmock/gmock.h>

#include <QAbstractButton>
#include <QComboBox>
#include <QLabel>
#include <QTreeView>
#include <thread>

#include "frontend/src/Core/FileOpenDialog.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/TestInput.h"
#include "tests/support/SessionFixture.h"
#include "tests/support/TestFolders.h"
#include "tests/toolkit/ModalDeeds.h"

namespace hand = qelui::native::testinput;

namespace {
// The open window with its list and the controls below it.
class OpenWindow {
public:
    explicit OpenWindow(QWidget& window) : mWindow(window) {}

    // The first name gets a plain click, which replaces the former selection, and the rest get
    // Ctrl-clicks, which add to it. Ctrl toggles a row, so the plain click has to come first: with
    // a2.png picked before, a Ctrl-click on it alone would take it away.
    void Pick(std::vector<char const*> const& names) {
        for (std::size_t i = 0; i < names.size(); ++i)
            hand::Click(*List().viewport(), List().visualRect(Row(names[i])).center(), Qt::LeftButton,
                        i ? Qt::ControlModifier : Qt::NoModifier);
    }
    bool CanPick(char const* name) { return Row(name).flags() & Qt::ItemIsEnabled; }
    // The click lands 8 pixels from the left edge at half height, near the tick mark, and not in
    // the middle of a box that may be wider than its text.
    void Click(char const* checkbox) {
        QWidget& box = Control<QWidget>(checkbox);
        hand::Click(box, {8, box.height() / 2});
    }
    void Filter(int index) {
        auto& popup = Control<QComboBox>("UI_Popup_Filter");
        popup.setCurrentIndex(index);
        // Qt does not emit activated() when code sets the index, as it does for a user's choice,
        // so it is emitted by hand.
        emit popup.activated(index);
    }
    // "[x] PNG Sequence | [-] Force alphabetical order | [-] Stitch clips together | (1 sequence range 1 - 3)"; "-"
    // stands for a disabled one.
    std::string Options() {
        std::string text;
        for (char const* name : {"UI_Checkbox_Sequence", "UI_Checkbox_ForceAlphabetical", "UI_Checkbox_StitchClips"}) {
            auto& box = Control<QAbstractButton>(name);
            // Four marks tell two things: [x] and [ ] are enabled boxes, [X] and [-] disabled
            // ones. A capital X is thus a box that keeps its tick though it cannot be clicked.
            text += box.isEnabled() ? (box.isChecked() ? "[x] " : "[ ] ") : (box.isChecked() ? "[X] " : "[-] ");
            text += box.text().toStdString() + " | ";
        }
        return text + Control<QLabel>("UI_StaticText_Range").text().toStdString();
    }

private:
    // A child of type T with this object name must exist, since the pointer is dereferenced at
    // once.
    template <class T> T& Control(char const* name) { return *mWindow.findChild<T*>(QLatin1String(name)); }
    QTreeView& List() { return Control<QTreeView>("treeView"); }
    // The dialog reads the folder on a thread of its own.
    QModelIndex Row(char const* name) {
        // Up to 500 rounds with 10 ms of sleep, so at least five seconds before it gives up. The
        // rows are looked through anew in each round, because the model may still be filling.
        for (int i = 0; i < 500; ++i) {
            for (int row = 0; row < List().model()->rowCount(List().rootIndex()); ++row) {
                QModelIndex const index = List().model()->index(row, 0, List().rootIndex());
                if (index.data().toString() == QLatin1String(name)) return index;
            }
            // What the reading thread has found reaches the model through this thread's events;
            // sleeping alone would not bring the row.
            RunEvents();
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        throw std::runtime_error(std::string("not in the list: ") + name);
    }

    QWidget& mWindow;
};
}  // namespace

class AddDialog : public SessionFixture {
protected:
    AddDialog() {
        // One "x" is enough as content, since the dialog is tested by names: a1 to a3 make a run
        // of stills, and the others are a film, a project and a file that the default filter
        // refuses.
        for (char const* name : {"a1.png", "a2.png", "a3.png", "b.mov", "cut.mlt", "notes.txt"})
            support::WriteFile(mFolder / name, "x");
        RWT::foundation::CPreferences::GetInstance()->Set(
            RWT::foundation::Preference<UTF16String>{"Add File Directory"}, UTF8to16(mFolder.Path()));
    }
    support::TempFolder mFolder;
};

TEST_F(AddDialog, OptionsFollowWhatIsPicked) {
    // The deeds are handed over before the dialog is asked for, because that call returns when the
    // dialog has closed.
    ModalDeeds const user({[](QWidget& shown) {
        OpenWindow window(shown);
        std::string const none = "[-] Sequence not available | [-] Force alphabetical order | ";
        EXPECT_EQ(window.Options(), none + "[ ] Stitch clips together | ");
        window.Pick({"a2.png"});
        // One still is enough to offer a sequence, but a range is told when several are picked: 1
        // - 3 for a1 to a3 below.
        EXPECT_EQ(window.Options(), "[x] PNG Sequence | [ ] Force alphabetical order | [-] Stitch clips together | ");
        window.Pick({"a1.png", "a2.png", "a3.png"});
        EXPECT_EQ(window.Options(),
                  "[x] PNG Sequence | [ ] Force alphabetical order | [-] Stitch clips together | "
                  "(1 sequence range 1 - 3)");
        // In alphabetical order the three picked stills count as several sequences, so the single
        // range disappears.
        window.Click("UI_Checkbox_ForceAlphabetical");
        EXPECT_EQ(window.Options(),
                  "[x] Multiple Sequences | [x] Force alphabetical order | [-] Stitch clips together "
                  "| ");
        // Sequence and stitching exclude each other: the tick for the sequence has to go before
        // the box for stitching can be clicked.
        window.Click("UI_Checkbox_Sequence");
        window.Click("UI_Checkbox_StitchClips");
        EXPECT_EQ(window.Options(),
                  "[-] Sequence not available | [X] Force alphabetical order | [x] Stitch clips "
                  "together | ");
        // A new selection leaves the tick for stitching as it was.
        window.Pick({"a1.png", "b.mov"});
        EXPECT_EQ(window.Options(),
                  "[-] Sequence not available | [X] Force alphabetical order | [x] Stitch clips "
                  "together | ");
        User::Press(Qt::Key_Escape);
    }});
    EXPECT_TRUE(RWT::Frontend::Dialogs::DisplayFileOpenDialog().empty());
}

TEST_F(AddDialog, GivesWhatWasPicked) {
    std::vector<std::string> records;
    // The logger holds a reference to the local vector, so it is replaced by an empty one before
    // the test ends.
    qelcore::config::UsageLogger::Install([&](std::string const& record) { records.push_back(record); });
    // One deed for each of the two dialogs, in the order in which they open.
    ModalDeeds const user({[](QWidget& shown) {
                               OpenWindow window(shown);
                               EXPECT_FALSE(window.CanPick("notes.txt"));
                               EXPECT_TRUE(window.CanPick("cut.mlt"));
                               window.Filter(12);  // QuickTime
                               EXPECT_TRUE(window.CanPick("b.mov"));
                               EXPECT_FALSE(window.CanPick("a1.png"));
                               window.Filter(30);  // All Files
                               EXPECT_TRUE(window.CanPick("notes.txt"));
                               window.Pick({"b.mov", "a1.png"});
                               window.Click("UI_Checkbox_StitchClips");
                               User::Press(Qt::Key_Return);
                           },
                           [](QWidget& shown) {
                               OpenWindow window(shown);
                               // This dialog was opened for "mov", so the still is refused without
                               // a touch on the filter popup.
                               EXPECT_FALSE(window.CanPick("a1.png"));
                               window.Pick({"b.mov"});
                               User::Press(Qt::Key_Return);
                           }});
    auto const stitched = RWT::Frontend::Dialogs::DisplayFileOpenDialog();
    ASSERT_EQ(stitched.size(), 1u);
    EXPECT_EQ(stitched[0]->GetStitchClip().GetNumFiles(), 2u);
    EXPECT_THAT(records, testing::ElementsAre("StitchClip\tCreateStitchClip\tFromOpenDialog\t\tNumFiles=2"));
    qelcore::config::UsageLogger::Install({});

    auto const one = RWT::Frontend::Dialogs::DisplayFileOpenDialog(u"mov", u"Films");
    ASSERT_EQ(one.size(), 1u);
    EXPECT_EQ(UTF16to8(one[0]->GetFullPath()), mFolder / "b.mov");
}
