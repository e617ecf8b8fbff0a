// Watch folders as the user has them: in their panel, with undo, and while films arrive.
#include <gmock/gmock.h>
#include <sys/mount.h>

#include <filesystem>

#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Presets/PresetDragDropData.h"
#include "frontend/src/Presets/PresetTree.h"
#include "frontend/src/Queue/QueueMessages.h"
#include "frontend/src/WatchFolders/WatchTree.h"
#include "platform/core/TestHelp.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

using namespace RWT::Frontend;
using namespace qelui::controls;
using namespace std::chrono_literals;
namespace fs = std::filesystem;
namespace messagebox = qelui::dialogs::messagebox;
using RWT::foundation::CPreferences;
using RWTBatch::GetBatchInstance;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

// Drives the panel through its controls, with a temporary folder beneath it. Of the three folders
// made at the start, "in" and "other" get watched, while "out" serves as a place for outputs that
// is not watched.
class WatchFolderPanel : public SessionFixture {
protected:
    WatchFolderPanel() {
        for (char const* name : {"in", "other", "out"}) fs::create_directory(mFolder / name);
        OpenPanel(sPanelTabType_WatchFolders.c_str());
        RunEvents();
    }

    // The panel is asked for anew at each call, so the reference fits the current session also
    // after Restart. A reference kept from before a restart does not. The id must belong to a
    // control of type T, since the result is dereferenced at once.
    template <class T> T& Control(std::string const& id) {
        return *OpenPanel(sPanelTabType_WatchFolders.c_str())->GetTypedControlForID<T>(id);
    }
    WatchUI& Tree() { return Control<WatchUI>("WatchTree"); }
    UI_PictureButton& Button(std::string const& name) { return Control<UI_PictureButton>("UI_PictureButton_" + name); }
    Row OutputRow(unsigned folder, unsigned output) { return Tree().GetRow(folder)->GetChildRow(output); }

    // The answer is laid ready before the click, because the folder chooser opens and closes
    // within it.
    void AddFolder(std::string const& name) {
        Answers answers;
        answers.Folder(Dir(UTF8to16(mFolder / name)));
        User::Click(Button("AddFolder"));
        RunEvents();
    }
    // A line for each opened row, without the test's own folder.
    std::vector<std::string> Rows() {
        RunEvents();
        std::vector<std::string> lines;
        for (Row const& row : Tree().GetOpenedRows()) {
            std::string line = TextOfRow(*row);
            // The path can occur more than once in a line, so the loop goes on until none is left.
            // One more character is erased for the slash: the temporary folder followed by
            // "/in/Output" becomes "in/Output".
            for (std::size_t place; (place = line.find(mFolder.Path() + "/")) != line.npos;)
                line.erase(place, mFolder.Path().size() + 1);
            // Two spaces in front mark an output, which has a parent row; a watch folder has none.
            lines.push_back((row->GetParentRow() ? "  " : "") + line);
        }
        return lines;
    }
    // The text that is shown lies inside a popup link, so the popup is reached through the parent
    // of its node. When the parent is something else, the cast to a reference throws and the test
    // fails there.
    void Pick(Row const& row, std::string const& shown, std::string const& entry) {
        auto& popup = dynamic_cast<PopupLink&>(*NodeInRow(*row, shown).UI_GetParentNode()).GetPopup();
        User::Pick(popup, popup.FindStringExact(UTF8to16(entry)));
    }
    // Each step back and forth again shows the same rows.
    void ExpectUndoable(std::vector<std::string> const& before, std::vector<std::string> const& after,
                        std::string const& name) {
        // The change must have been made before the call. Afterwards it is in force again, because
        // the last step is Redo, so the next change can build on these rows.
        EXPECT_THAT(Rows(), testing::ElementsAreArray(after)) << name;
        EXPECT_EQ(UTF16to8(AskCommand("Edit.Undo").text), "Undo " + name);
        RunCommand("Edit.Undo");
        EXPECT_THAT(Rows(), testing::ElementsAreArray(before)) << "undone: " << name;
        RunCommand("Edit.Redo");
        EXPECT_THAT(Rows(), testing::ElementsAreArray(after)) << "redone: " << name;
    }
    void FilmArrives(std::string const& place) {
        fs::copy_file(support::PlainClip(), mFolder / place);
        // The folder is looked into twice with six seconds between the looks, so the film is found
        // unchanged after that time. The test clock supplies the seconds, and nobody has to wait
        // for them.
        qelcore::testhelp::TestClock clock;
        RWT::testhelp::LookIntoWatchFolders();
        clock.Advance(6s);
        RWT::testhelp::LookIntoWatchFolders();
    }

    support::TempFolder mFolder;
};

TEST_F(WatchFolderPanel, AFilmArrivesAndIsEncodedByItself) {
    EXPECT_FALSE(Button("AddFolder").UI_IsDisabled());
    EXPECT_TRUE(Button("AddOutputFolder").UI_IsDisabled());
    EXPECT_TRUE(Button("RemoveFolder").UI_IsDisabled());
    AddFolder("in");
    // A new watch folder brings its first output along, which accounts for the second row.
    EXPECT_THAT(Rows(), ElementsAre("in", StartsWith("  H.264 | ")));
    FilmArrives("in/a.mp4");
    WaitFor([&] { return fs::exists(mFolder / "in/Output/a.mp4"); });
    // The file exists as soon as the encoder starts to write it. The restart has to wait until the
    // encoder has finished.
    WaitFor([] { return !GetBatchInstance()->GetBatchEncoder()->IsBusy(); });

    // Also after a restart, with the panel closed.
    Restart([&] { fs::copy_file(support::PlainClip(), mFolder / "in/b.mp4"); });
    FilmArrives("in/c.mp4");
    WaitFor([&] { return fs::exists(mFolder / "in/Output/b.mp4") && fs::exists(mFolder / "in/Output/c.mp4"); });
    WaitFor([] { return !GetBatchInstance()->GetBatchEncoder()->IsBusy(); });
    // Exactly three films: a.mp4, still lying in the folder after the restart, was not encoded a
    // second time.
    EXPECT_EQ(std::distance(fs::directory_iterator(mFolder / "in/Output"), {}), 3);
}

TEST_F(WatchFolderPanel, EveryChangeCanBeUndone) {
    AddFolder("in");
    auto before = Rows();
    // Before the first folder the list is empty, and Undo has to lead back there.
    ExpectUndoable({}, before, "Add Watch Folder");

    User::ClickRow(Tree(), Tree().GetRow(0));
    User::Click(Button("AddOutputFolder"));
    auto after = before;
    // The added output starts with the same settings as the first one, so its line is a
    // repetition.
    after.push_back(before[1]);
    ExpectUndoable(before, after, "Add Watch Folder Output");

    before = after;
    User::ClickRow(Tree(), OutputRow(0, 0), 1);
    Pick(OutputRow(0, 0), "H.264", "WebM");
    // The rest of the line is taken from the panel as it is, because only the start of it, the new
    // format, is known beforehand.
    after[1] = Rows()[1];
    EXPECT_THAT(after[1], StartsWith("  WebM | "));
    ExpectUndoable(before, after, "Change Format");

    before = after;
    User::ClickRow(Tree(), OutputRow(0, 0), 1);
    Pick(OutputRow(0, 1), "High Quality", "720p HD");
    after[2] = "  H.264 | 720p HD | in/Output";
    ExpectUndoable(before, after, "Change Preset");

    before = after;
    {
        Answers answers;
        // The watch folder itself is refused as a place for its output, since films written there
        // would arrive as new ones. After the message the chooser opens once more and gets "out".
        // The answers are used up in this order, so the message is the second thing seen, at index
        // 1.
        answers.Folder(Dir(UTF8to16(mFolder / "in")));
        answers.Box(messagebox::kOK);
        answers.Folder(Dir(UTF8to16(mFolder / "out")));
        User::Click(NodeInRow(*OutputRow(0, 1), mFolder / "in/Output"));
        EXPECT_THAT(UTF16to8(answers.Seen()[1].texts.at(0)), HasSubstr("cannot be the same as the watch folder"));
    }
    after[2] = "  H.264 | 720p HD | out";
    ExpectUndoable(before, after, "Change Watch Folder Output");

    // The last output takes its folder along.
    Answers answers;
    // First the WebM output goes, which leaves the folder and the other output. Then the last one
    // goes, and nothing is left.
    for (unsigned left : {1, 0}) {
        before = after;
        User::ClickRow(Tree(), OutputRow(0, 0), 1);
        answers.Box(messagebox::kYes);
        User::Click(Button("RemoveFolder"));
        after = left ? std::vector{before[0], before[2]} : std::vector<std::string>();
        EXPECT_THAT(Rows(), testing::ElementsAreArray(after));
        RunCommand("Edit.Undo");
        // After Undo only the number of rows is compared, not what they say.
        EXPECT_EQ(Rows().size(), before.size());
        RunCommand("Edit.Redo");
        EXPECT_THAT(Rows(), testing::ElementsAreArray(after));
    }
}

TEST_F(WatchFolderPanel, AnotherViewAsksToRemoveTheSelection) {
    AddFolder("in");
    User::ClickRow(Tree(), Tree().GetRow(0));
    Answers answers;
    answers.Box(messagebox::kYes);
    // The message goes out on the batch encoder's station, as from a view that does not know the
    // panel. The panel has to remove the selected folder itself and asks the same question as for
    // its button.
    ZKL::StationUtils::BroadcastMessage(GetBatchInstance()->GetBatchEncoder()->GetStationID(),
                                        RWT::Frontend::RemoveWatchFolder{});
    EXPECT_THAT(Rows(), ElementsAre());
}

// Meanwhile nothing is taken from the folder; afterwards nothing is missing, whatever the answer was.
TEST_F(WatchFolderPanel, ExportSettingsCanBeEdited) {
    AddFolder("in");
    auto const before = Rows();
    // Opens the export settings by a click on the given text, lets a film arrive while the dialog
    // is open, changes the frame rate and leaves by the given button. The queue must be empty when
    // this is called, because the dialog checks that no source has come in.
    auto const edit = [&](char const* text, char const* button, std::string const& film) {
        Answers answers;
        answers.Dialog([&](qelui::ui::UI_Dialog& dialog) {
            FilmArrives("in/" + film);
            EXPECT_EQ(GetBatchInstance()->GetItemGroupCount(), 0u);
            auto* const rate = dialog.GetTypedControlForID<UI_Popup>("video.rate");
            User::Pick(*rate, rate->FindStringExact(u"12.5 fps"));
            User::Click(*dialog.GetNodeForID(button));
        });
        User::Click(NodeInRow(*OutputRow(0, 0), text));
        EXPECT_EQ(answers.Seen().size(), 1u);
    };
    // Without automatic jobs the films that arrive stay in the queue, where they can be counted.
    CPreferences::GetInstance()->Set(RWT::foundation::sPrefAutomateWatchFolderJobs, false);
    edit("High Quality", "UI_TextButton_Cancel", "a.mp4");
    EXPECT_EQ(Rows(), before);
    FilmArrives("in/b.mp4");
    // Two sources: a.mp4, held back while the dialog was open, and b.mp4. They are then removed,
    // because the next edit expects an empty queue again.
    WaitFor([] { return GetBatchInstance()->GetItemGroupCount() == 2; });
    while (GetBatchInstance()->GetItemGroupCount()) ASSERT_EQ(GetBatchInstance()->RemoveItemGroupAt(0), 0);

    edit("H.264", "UI_TextButton_OK", "c.mp4");
    // The changed rate matches no preset, so the output is called "Custom". Cancel, by contrast,
    // left the rows as they were.
    ExpectUndoable(before, {before[0], "  H.264 | Custom | in/Output"}, "Change Preset");
}

// The user changes all selected outputs at once; none of them may write into a folder that is watched for it.
TEST_F(WatchFolderPanel, AllSelectedOutputsGetTheNewFolder) {
    AddFolder("in");
    AddFolder("other");
    // The target is relative to the link's own place, so "link" leads to the folder "other". A
    // comparison of the paths as text would not recognise it as watched.
    fs::create_directory_symlink("other", mFolder / "link");
    Tree().SelectAllRows();
    Answers answers;
    answers.Folder(Dir(UTF8to16(mFolder / "link")));
    answers.Box(messagebox::kOK);
    answers.Folder(Dir(UTF8to16(mFolder / "out")));
    // The click is on one output, yet both are selected and both change. One Undo takes both back.
    User::Click(NodeInRow(*OutputRow(0, 0), mFolder / "in/Output"));
    EXPECT_THAT(Rows(), ElementsAre("in", testing::EndsWith("| out"), "other", testing::EndsWith("| out")));
    RunCommand("Edit.Undo");
    EXPECT_THAT(Rows(),
                ElementsAre("in", testing::EndsWith("| in/Output"), "other", testing::EndsWith("| other/Output")));

    // The usual folder is made again when it is missing, so nobody has to be asked.
    Restart([&] { fs::remove(mFolder / "in/Output"); });
    // The three are the two choices of a folder and the message from above; the restart has added
    // none.
    EXPECT_EQ(answers.Seen().size(), 3u);
    EXPECT_EQ(Rows().size(), 4u);
}

TEST_F(WatchFolderPanel, AMissingFolderIsAskedAboutAtTheStart) {
    AddFolder("in");
    AddFolder("other");
    auto const rows = Rows();
    Answers answers;
    // No keeps the folder in the list although it is missing.
    answers.Box(messagebox::kNo);
    Restart([&] { fs::rename(mFolder / "in", mFolder / "away"); });
    ASSERT_EQ(answers.Seen().size(), 1u);
    EXPECT_THAT(UTF16to8(answers.Seen()[0].texts.at(0)), StartsWith("Watch Folder 'in' does not exist"));

    // Back on its disk, it is watched again.
    fs::rename(mFolder / "away", mFolder / "in");
    FilmArrives("in/a.mp4");
    WaitFor([&] { return fs::exists(mFolder / "in/Output/a.mp4"); });
    // The same rows as at the start, so the absence has cost the folder neither its output nor its
    // settings.
    EXPECT_EQ(Rows(), rows);

    WaitFor([] { return !GetBatchInstance()->GetBatchEncoder()->IsBusy(); });
    // Yes takes the missing folder out of the list. What remains are rows 2 and 3, the folder
    // "other" and its output.
    answers.Box(messagebox::kYes);
    Restart([&] { fs::remove_all(mFolder / "in"); });
    EXPECT_THAT(Rows(), ElementsAre("other", rows[3]));
}

// The drive comes first, since only threads that start later know of it.
class WatchedDrive : public support::UnmountedDrive, public WatchFolderPanel {};

TEST_F(WatchedDrive, StaysInTheListWhileItIsNotMounted) {
    // Mounting needs rights that an ordinary user lacks, so the test is skipped instead of failing
    // there.
    if (!IsKnown() || !Mount()) GTEST_SKIP() << "only root can give the system a drive";
    fs::create_directory(*this / "films");
    Answers answers;
    answers.Folder(Dir(UTF8to16(*this / "films")));
    User::Click(Button("AddFolder"));
    auto const rows = Rows();
    // MNT_DETACH takes the drive away from the tree of folders even while something on it is still
    // open, where a plain unmount would fail as busy.
    Restart([this] { umount2(Path().c_str(), MNT_DETACH); });
    EXPECT_EQ(answers.Seen().size(), 1u);  // no question came after the choice of the folder
    EXPECT_EQ(Rows(), rows);
}

TEST_F(WatchFolderPanel, TakesFoldersAndPresets) {
    qelui::datatransfer::OS_SendData files;
    // A film lies among the dropped things. Only the two folders are taken, and with an output
    // each they make four rows.
    files.PutFiles({File(UTF8to16(support::PlainClip()))},
                   {Dir(UTF8to16(mFolder / "in")), Dir(UTF8to16(mFolder / "other"))});
    auto drag = User::DragFromOutside(files);
    EXPECT_EQ(drag.Drop(Tree(), {50, 60}), qelui::datatransfer::kCopy);
    EXPECT_EQ(Rows().size(), 4u);
    // Both folders came with one drop and are one step for Undo.
    EXPECT_EQ(UTF16to8(AskCommand("Edit.Undo").text), "Undo Add Watch Folders");

    PresetDragDropData presets;
    auto const format =
        EncoderHost::FindExporter(EncoderHost::GetDefaultEncoderFileType(), EncoderHost::GetDefaultEncoderClassID());
    for (auto const& preset : RWTBatch::GetSystemProxyPresets(format))
        if (preset.GetPresetName(true) == u"Phone") presets.AddPreset(preset.GetUniqueID());
    // Drops the preset as text under the type that the preset tree uses for its own drags, at half
    // the height of the row's cell 1.
    auto const drop = [&](Row const& row) {
        qelui::datatransfer::OS_SendData data;
        data.PutAsString(PresetsUI::GetDragAndDropType(), presets.SerializeOut());
        RectF const cell = row->GetCellRect(1);
        return User::DragFromOutside(data).Drop(Tree(), Tree().ContentToTree({cell.x + 5, cell.y + cell.height / 2}));
    };
    // On an output the preset replaces the one that it had.
    EXPECT_EQ(drop(OutputRow(0, 0)), qelui::datatransfer::kCopy);
    EXPECT_EQ(Rows()[1], "  H.264 | Phone | in/Output");
    // What is selected then is seen.
    Tree().CloseRow(Tree().GetRow(1));
    // On a folder the preset makes a further output, hence five rows. The folder was closed
    // before, and as Rows lists opened rows only, the new output shows that the drop has opened
    // it.
    EXPECT_EQ(drop(Tree().GetRow(1)), qelui::datatransfer::kCopy);
    EXPECT_EQ(Rows().back(), "  H.264 | Phone | other/Output");
    EXPECT_EQ(Rows().size(), 5u);
    Tree().DeselectAllRows();
    // With the folder closed and nothing selected, Undo removes the output and must not select
    // anything on its own.
    Tree().CloseRow(Tree().GetRow(1));
    RunCommand("Edit.Undo");
    EXPECT_THAT(Tree().GetSelectedRows(), IsEmpty());
}

// The first look at the preset for watch folders leaves that of the queue alone.
TEST_F(WatchFolderPanel, TheQueueKeepsItsPreset) {
    // The value is set before the panel looks for a preset for its new folder. If that search
    // wrote to the queue's preference, "mine" would be gone afterwards.
    CPreferences::GetInstance()->Set(RWT::foundation::sRWTApp_PresetPref, UTF16String(u"mine"));
    AddFolder("in");
    UTF16String preset;
    CPreferences::GetInstance()->Get(RWT::foundation::sRWTApp_PresetPref, preset);
    EXPECT_EQ(preset, u"mine");
}
