// Stitched clips in the queue: their files have rows, which the user moves, adds, removes and hides. Undo takes each
// step back.
#include <gmock/gmock.h>
#include <sys/inotify.h>
#include <unistd.h>

#include <QPoint>
#include <Qt>

#include <boost/algorithm/string/join.hpp>
#include <filesystem>

#include "frontend/src/Commands/BatchProgressDialog.h"
#include "frontend/src/Commands/StitchClipChangeCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/FileAssetLists.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/StitchRow.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "tests/frontend/Questions.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"

using namespace RWT::Frontend;
using qelui::datatransfer::kCopy;
using qelui::datatransfer::kNoDrop;
using qelui::datatransfer::OS_SendData;
using qelui::native::NodeWidget;

// Films are named by single letters here, so one string such as "abcde" states both which files a
// clip has and their order. Files reads that string from the clip's data and Shown reads it from
// the rows; a test that compares both notices when the two drift apart.
class StitchedClips : public QueueRows {
protected:
    // The copy is made at the first request for a name and found again later, so the same letter
    // gives the same path throughout a test. Each film is a copy of one clip of 0.2 seconds at 10
    // frames a second, which is two frames.
    UTF16String Film(std::string const& name) {
        std::string const path = mFolder / (name + ".mp4");
        if (!std::filesystem::exists(path))
            std::filesystem::copy(support::MakeClip("tiny.mp4", {"-f", "lavfi", "-i", "testsrc2=d=0.2:s=64x36:r=10"}),
                                  path);
        return UTF8to16(path);
    }
    // One film for each letter, as one clip.
    Source AddClip(std::string const& letters) {
        RWT::IngestGlue::StitchClip clip;
        // The braces make a string of the one letter. The empty marks add the file without a
        // marked stretch.
        for (char const letter : letters) clip.AddFile(Film({letter}), {}, {}, true, false);
        return Add(RWTBatch::CreateMediaSource(clip), {u"Phone"});
    }
    // Reads the clip held by the source, not the rows, and joins the titles without their
    // extension: "a.mp4" and "b.mp4" give "ab".
    static std::string Files(Source const& source) {
        std::string names;
        auto const clip = source->GetStitchClip();
        for (std::size_t i = 0; i < clip.GetNumFiles(); ++i) names += UTF16to8(File(clip.GetFilePath(i)).GetTitle());
        return names;
    }
    // The same as the rows show it, in front of the outputs.
    std::string Shown(Source const& source) {
        // Pending events run first, since the rows follow a change of the clip only with them. A
        // file row adds its letter and the first output row adds a dot; further outputs add
        // nothing, because the text then ends with a dot already. Two files and two outputs give
        // "ab.", while a file behind an output would show up as "a.b".
        RunEvents();
        std::string names;
        for (auto const& row : RowOf(source)->GetChildRows())
            names += AsStitchRow(row) ? TextOfRow(*row) : names.ends_with(".") ? "" : ".";
        return names;
    }
    // The queue panel gets the focus before the rows are selected, so that the Edit commands asked
    // for afterwards concern this tree. The false keeps the rows that were selected before, which
    // lets the loop build up a selection of several rows.
    void Select(std::vector<qelui::controls::Row> const& rows) {
        RWT::UIUtils::SetQueueTabPanelFocus(&Tree());
        Tree().DeselectAllRows();
        for (auto const& row : rows) Tree().SelectRow(row, false);
        RunEvents();
    }
    // The index counts through the child rows, where files come before outputs. It is the file's
    // place in the clip only while the files are shown; with hidden files, index 0 is an output.
    qelui::controls::Row FileRow(Source const& source, unsigned index) { return RowOf(source)->GetChildRow(index); }
    // 0: its upper edge, 1: its lower edge.
    PointF PointOf(qelui::controls::Row const& row, float part) {
        RectF const cell = row->GetCellRect(0);
        return Tree().ContentToTree({cell.x + 60, cell.y + part * cell.height});
    }
    // In which the user types; null when he does not.
    static qelui::controls::UI_TextEdit* NameField() {
        for (auto* node = qelui::ui::UI_Node::UI_GetKeyboardFocusLeafNode(); node; node = node->UI_GetParentNode())
            if (auto* const field = dynamic_cast<qelui::controls::UI_TextEdit*>(node)) return field;
        return nullptr;
    }
    std::string UndoText() { return UTF16to8(AskCommand("Edit.Undo").text); }
};

TEST_F(StitchedClips, FilesMoveWithinTheirClip) {
    Source const clip = AddClip("abcde");
    EXPECT_EQ(Shown(clip), "abcde.");
    // A drop on the middle or the lower part of a file row puts the dragged files behind that row:
    // a and b on d turn "abcde" into "cdabe". A drop on the source's row puts them at the front.
    // Files keep their order in the clip whatever the order of selection, so d and b, dropped on
    // a, give "abdce". Each case starts from "abcde", because the one before it was undone.
    struct {
        std::vector<unsigned> dragged;
        int target;  // -1: the source
        float part;
        std::string after;
    } const cases[] = {
        {{0, 1}, 3, 0.5f, "cdabe"}, {{4}, -1, 0.5f, "eabcd"}, {{4}, -1, 0.9f, "eabcd"},   {{3, 1}, 0, 0.9f, "abdce"},
        {{2}, 4, 0.9f, "abdec"},    {{1}, 1, 0.5f, "abcde"},  {{1, 2}, 0, 0.9f, "abcde"},
    };
    for (auto const& [dragged, target, part, after] : cases) {
        std::vector<qelui::controls::Row> rows;
        for (unsigned const index : dragged) rows.push_back(FileRow(clip, index));
        Select(rows);
        // target and part are structured bindings, which not every compiler lets a lambda capture
        // by name, so they are copied into captures of their own.
        User::DragRows(Tree(), [&, target = target, part = part](User::Drag& drag) {
            auto const row = target < 0 ? qelui::controls::Row(RowOf(clip)) : FileRow(clip, unsigned(target));
            // The answer is kCopy here although the files move, and also in the cases that leave
            // the order as it was.
            EXPECT_EQ(drag.Drop(Tree(), PointOf(row, part)), kCopy);
        });
        std::string const what = testing::PrintToString(dragged) + " to " + std::to_string(target);
        EXPECT_EQ(Shown(clip), after + ".") << what;
        EXPECT_EQ(Files(clip), after) << what;
        // A drop that leaves the order alone must not make an undo step, so there is nothing to
        // take back in the last two cases.
        if (after == "abcde") continue;
        EXPECT_EQ(UndoText(), "Undo Reorder Stitch Clip") << what;
        RunCommand("Edit.Undo");
        EXPECT_EQ(Shown(clip), "abcde.") << what;
    }
    // The steps of the other cases have been undone, so a step left behind by one of the two drops
    // without effect would still be waiting here.
    EXPECT_FALSE(AskCommand("Edit.Undo").enabled);
}

TEST_F(StitchedClips, FilesAreDroppedBetweenTheOthers) {
    Source const clip = AddClip("abc"), other = AddClip("xy");
    OS_SendData data;
    // "gone.mp4" is never created. It stands between two good files to show that these still
    // arrive, side by side and in their order.
    data.PutFiles({File(Film("1")), File(UTF8to16(mFolder / "gone.mp4")), File(Film("2"))}, {});
    {
        Answers answers;
        // The answer has to be ready before the drop, because the dialog comes up while the
        // dropped files are being read.
        answers.Dialog([](qelui::ui::UI_Dialog&) { User::Press(Qt::Key_Return); });
        EXPECT_EQ(User::DragFromOutside(data).Drop(Tree(), PointOf(FileRow(clip, 1), 0.5f)), kCopy);
        // The files are read in the background, so the drop returns before the clip has changed.
        WaitFor([&] { return Files(clip) != "abc"; });
        EXPECT_EQ(answers.Seen().size(), 1u) << "one dialog about the missing file";
    }
    EXPECT_EQ(Shown(clip), "ab12c.");
    EXPECT_EQ(UndoText(), "Undo Add To Stitch Clip");
    RunCommand("Edit.Undo");
    EXPECT_EQ(Shown(clip), "abc.");
    RunCommand("Edit.Redo");
    EXPECT_EQ(Shown(clip), "ab12c.");

    // Files of one clip are copied into another one, and outside all clips they are sources.
    Select({FileRow(clip, 0), FileRow(clip, 4)});
    // Rows 0 and 4 of "ab12c" are a and c. Dropped on the y of "xy" they land behind it, and the
    // clip that they come from keeps them.
    User::DragRows(Tree(), [&](User::Drag& drag) { drag.Drop(Tree(), PointOf(FileRow(other, 1), 0.5f)); });
    WaitFor([&] { return Files(other) != "xy"; });
    EXPECT_EQ(Files(clip) + " " + Files(other), "ab12c xyac");
    Select({FileRow(clip, 1)});
    // The drop goes to the output row of the other clip, which does not count as part of its
    // files. The dragged b becomes a source of its own, the third group after the two clips.
    User::DragRows(Tree(), [&](User::Drag& drag) { drag.Drop(Tree(), PointOf(RowOf(other->GetItemAt(0)), 0.5f)); });
    WaitFor([&] { return RWTBatch::GetBatchInstance()->GetItemGroupCount() == 3; });
    EXPECT_EQ(RWTBatch::GetBatchInstance()->GetItemGroupAt(2)->GetSourcePath(), Film("b"));
}

TEST_F(StitchedClips, AMarkedStretchIsCopiedAsItIs) {
    // The film lasts 0.2 seconds, so these marks take its second half.
    TickTime const in = TickTime::FromSeconds(0.1), out = TickTime::FromSeconds(0.2);
    RWT::IngestGlue::StitchClip files;
    files.AddFile(Film("a"), in, out, true, false);
    Source const marked = Add(RWTBatch::CreateMediaSource(files), {u"Phone"}), other = AddClip("x");
    Select({FileRow(marked, 0)});
    User::DragRows(Tree(), [&](User::Drag& drag) { drag.Drop(Tree(), PointOf(FileRow(other, 0), 0.5f)); });
    WaitFor([&] { return Files(other) == "xa"; });
    // The copy went behind x and is therefore file 1. Without its marks it would stand for the
    // whole film.
    EXPECT_EQ(other->GetStitchClip().GetMarks(1), std::pair(in, out));
}

TEST_F(StitchedClips, ADropWithoutAnyFilmChangesNothing) {
    Source const clip = AddClip("abc");
    // The name ends like that of a film, so only reading the content can show that it is none.
    support::WriteFile(mFolder / "letter.mp4", "Dear film,");
    OS_SendData data;
    data.PutFiles({File(UTF8to16(mFolder / "letter.mp4"))}, {});
    Answers answers;
    answers.Dialog([](qelui::ui::UI_Dialog&) { User::Press(Qt::Key_Return); });
    User::DragFromOutside(data).Drop(Tree(), PointOf(RowOf(clip), 0.5f));
    // The clip is not supposed to change, so the test waits for the dialog instead. The events
    // that run next give a belated change the chance to show itself before the rows are compared.
    WaitFor([&] { return answers.Seen().size() == 1; });
    RunEvents();
    EXPECT_EQ(Shown(clip), "abc.");
    EXPECT_FALSE(AskCommand("Edit.Undo").enabled);
}

TEST_F(StitchedClips, FilesAreRemoved) {
    Source const clip = AddClip("abcd"), other = AddClip("xy");
    Select({FileRow(clip, 2), FileRow(other, 0)});
    EXPECT_FALSE(AskCommand("Edit.Remove").enabled) << "files of two clips";
    // The rows are selected from back to front, and the indexes mean the clip as it was before the
    // removal. Taking out a first and then index 2 of what is left, "bcd", would hit d instead of
    // c.
    Select({FileRow(clip, 2), FileRow(clip, 0)});
    EXPECT_TRUE(RunCommand("Edit.Remove"));
    EXPECT_EQ(Shown(clip), "bd.");
    EXPECT_EQ(UndoText(), "Undo Remove From Stitch Clip");
    RunCommand("Edit.Undo");
    EXPECT_EQ(Shown(clip), "abcd.");

    // With its last file the clip goes, and for that the user is asked.
    Select({FileRow(other, 0), FileRow(other, 1)});
    Answers answers;
    answers.Box(qelui::dialogs::messagebox::kYes);
    EXPECT_TRUE(RunCommand("Edit.Remove"));
    EXPECT_EQ(RWTBatch::GetBatchInstance()->GetItemGroupCount(), 1u);
    RunCommand("Edit.Undo");
    // The source is fetched from the batch again, at index 1, which also shows that the clip
    // returns to its old place behind the first one.
    EXPECT_EQ(Shown(RWTBatch::GetBatchInstance()->GetItemGroupAt(1)), "xy.");
}

TEST_F(StitchedClips, FilesAreHiddenAndShown) {
    Source const clip = AddClip("abc");
    Click(RowOf(clip), "Hide 3 sources");
    EXPECT_EQ(Shown(clip), ".");
    Output const first = RWTBatch::BatchFactory::CreateBatchItem(clip, {}, {}, {});
    // This output is added while the file rows are hidden. When they are shown again they still
    // have to come before it.
    clip->InsertItem(0, first);
    Click(RowOf(clip), "Show 3 sources");
    EXPECT_EQ(Shown(clip), "abc.");
    Output const second = RWTBatch::BatchFactory::CreateBatchItem(clip, {}, {}, {});
    // Now the files are visible, and an output inserted as the first of the outputs must appear
    // behind them: after a, b and c it is child row 3.
    clip->InsertItem(0, second);
    EXPECT_EQ(Shown(clip), "abc.");
    EXPECT_EQ(RowOf(clip)->GetChildRow(3), RowOf(second));

    // Too many would bury the queue.
    auto many = clip->GetStitchClip();
    while (many.GetNumFiles() < 251) many.AddFile(Film("a"), {}, {}, true, false);
    // The clip now has 251 entries, its own three and 248 times the film a, as a clip may hold the
    // same file repeatedly. At this number the rows vanish and a text takes the place of the link
    // that shows and hides them.
    clip->SetStitchClip(many);
    EXPECT_EQ(Shown(clip), ".");
    EXPECT_EQ(Text(RowOf(clip)), "a | Too many source files to display");
}

TEST_F(StitchedClips, AreNamedInTheirPlace) {
    Source const clip = AddClip("ab"), film = Add(UTF16to8(Film("c")));
    // Clicks on the name that is shown at present, replaces it with the given one and ends the
    // typing with the key. Because the current name is looked up each time, the calls can follow
    // one another after a rename.
    auto const edit = [&](std::u16string const& name, int key) {
        Click(RowOf(clip), UTF16to8(clip->GetStitchClip().GetDisplayName()));
        auto* const field = NameField();
        // Inside a lambda a failed ASSERT leaves only the lambda, not the test.
        ASSERT_TRUE(field);
        User::Type(*field, name);
        User::Press(key);
        RunEvents();
    };
    // All of the name, and nothing beside it, can be clicked.
    auto& name = NodeInRow(*RowOf(clip), "a");
    auto const isOnName = [&](float x) {
        // Both points are on the screen, the second being the origin of the tree's content. Their
        // difference is the place in content coordinates.
        QPoint const place =
            NodeWidget::ToScreen(name, {x, 5}) - NodeWidget::ToScreen(Tree(), Tree().ContentToTree({}));
        return RowOf(clip)->GetMouseClickInInputName({float(place.x()), float(place.y())});
    };
    float const end = name.UI_GetLocalRectF().width;
    EXPECT_TRUE(isOnName(1) && isOnName(end - 1) && !isOnName(-2) && !isOnName(end + 2));

    // None of these three may leave an undo step: Escape gives up the typing, an empty name is not
    // taken, and "a" is what the clip is called already, after its first file.
    edit(u"Holidays", Qt::Key_Escape);
    edit(u"", Qt::Key_Return);
    edit(u"a", Qt::Key_Return);
    EXPECT_FALSE(AskCommand("Edit.Undo").enabled);
    edit(u"Holidays", Qt::Key_Return);
    EXPECT_EQ(Text(RowOf(clip)), "Holidays | Hide 2 sources");
    EXPECT_EQ(UndoText(), "Undo Rename Stitch Clip");
    RunCommand("Edit.Undo");
    EXPECT_EQ(Text(RowOf(clip)), "a | Hide 2 sources");

    // Other films are called after their files.
    User::ClickRow(Tree(), RowOf(film));
    EXPECT_EQ(Text(RowOf(film)), "c.mp4");

    // A new clip waits for its name, also when nobody gives it one.
    Frontend()->AddStitchedFilesToBatch(FilesToFileAssetContainers({Film("x"), Film("y")}));
    // The field for the new clip's name opens only with these events. It proposes the title of the
    // first file.
    RunEvents();
    auto const* const field = NameField();
    ASSERT_TRUE(field);
    EXPECT_EQ(field->GetValue(), u"x");
    // The field is still open when Undo runs. The new clip has to go all the same, which leaves
    // the two sources from the start of the test.
    RunCommand("Edit.Undo");
    EXPECT_EQ(RWTBatch::GetBatchInstance()->GetItemGroupCount(), 2u);
}

TEST_F(StitchedClips, AreEncodedUnderTheNameThatIsBeingTyped) {
    Frontend()->AddStitchedFilesToBatch(FilesToFileAssetContainers({Film("x"), Film("y")}));
    RunEvents();
    ASSERT_TRUE(NameField());
    // No Return follows, so starting the queue has to take over the text from the open field
    // before the output gets its file name.
    User::Type(*NameField(), u"Holidays");
    ASSERT_TRUE(RunCommand("File.StartQueue"));
    Output const output = RWTBatch::GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0);
    WaitFor([&] { return output->GetStatus() == RWTBatch::kStatus_Done; });
    EXPECT_EQ(UTF16to8(File(output->GetOutputPath()).GetTitle()), "Holidays");
}

TEST_F(StitchedClips, GiveTheirNamesToFilmsThatWait) {
    Source const clip = AddClip("ab");  // whose film has a number: beside it lies the file "a.mp4"
    // An empty path leaves it to the output to derive its name from the clip, whereas a given path
    // is the user's own choice and must outlast a rename.
    auto const add = [&](UTF16String const& path) {
        clip->AddItem(RWTBatch::BatchFactory::CreateBatchItem(clip, {}, path, SystemPreset(u"Phone")));
    };
    add(UTF8to16(mFolder / "mine.mp4"));
    // Set between the two calls, so that only the output added last carries the preset's name.
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sAppendPresetNameToFilename, true);
    add({});
    auto const films = [&] {
        std::string names;
        // The loop ends at the first index without an output, where GetItemAt gives null.
        for (unsigned index = 0; Output const output = clip->GetItemAt(index); ++index)
            names += UTF16to8(File(output->GetOutputPath()).GetTitle()) + " ";
        return names;
    };
    ASSERT_EQ(films(), "a_1 mine a_Phone ");
    auto renamed = clip->GetStitchClip();
    renamed.SetDisplayName(u"Day 1/2");
    RWT::UIUtils::ExecuteAndPostCmd(new StitchClipChangeCmd(clip->GetGuid(), renamed), nullptr);
    // The slash cannot be part of a file name and becomes a hyphen. The number is gone because no
    // file "Day 1-2.mp4" lies in the folder, the preset's name stays at the end, and "mine" is not
    // touched.
    EXPECT_EQ(films(), "Day 1-2 mine Day 1-2_Phone ");
    RunCommand("Edit.Undo");
    EXPECT_EQ(films(), "a_1 mine a_Phone ");
    RunCommand("Edit.Redo");
    EXPECT_EQ(films(), "Day 1-2 mine Day 1-2_Phone ");

    // What has been made since is not made again.
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    // Undo changes the clip's name back, but the finished outputs keep the paths under which their
    // films lie on the disk.
    RunCommand("Edit.Undo");
    EXPECT_EQ(films(), "Day 1-2 mine Day 1-2_Phone ");
    EXPECT_EQ(clip->GetItemAt(0)->GetStatus(), RWTBatch::kStatus_Done);
}

// The film of other files is another one.
TEST_F(StitchedClips, AFilmIsDoneOnlyWithTheFilesThatItWasMadeOf) {
    Source const clip = AddClip("ab");
    Output const output = clip->GetItemAt(0);
    // Builds a whole new clip instead of altering the old one. Since a letter leads to the same
    // path each time, "ab" counts as the same files again.
    auto const change = [&](std::string const& letters, std::u16string const& name) {
        RWT::IngestGlue::StitchClip changed;
        for (char const letter : letters) changed.AddFile(Film({letter}), {}, {}, true, false);
        changed.SetDisplayName(name);
        RWT::UIUtils::ExecuteAndPostCmd(new StitchClipChangeCmd(clip->GetGuid(), changed), nullptr);
    };
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    // Only the name differs, so the finished film is still the right one.
    change("ab", u"Holidays");
    EXPECT_EQ(output->GetStatus(), RWTBatch::kStatus_Done);
    change("abc", u"Holidays");
    EXPECT_EQ(output->GetStatus(), RWTBatch::kStatus_Ready);
    // The clip has the files a and b again, from which the film was made, so the output is done
    // without another encoding.
    RunCommand("Edit.Undo");
    EXPECT_EQ(output->GetStatus(), RWTBatch::kStatus_Done);
    RunCommand("Edit.Redo");
    EXPECT_EQ(output->GetStatus(), RWTBatch::kStatus_Ready);
}

TEST_F(StitchedClips, TwoStretchesOfOneRecordingGiveAnotherFilmWhenTheyChangePlaces) {
    RWT::IngestGlue::StitchClip clip, changed;
    // Two entries of the same file: the first from 0 to 0.1 seconds, the second from 0.1 to 0.2.
    for (double const start : {0., 0.1})
        clip.AddFile(Film("a"), TickTime::FromSeconds(start), TickTime::FromSeconds(start + 0.1), true, false);
    Source const source = Add(RWTBatch::CreateMediaSource(clip), {u"Phone"});
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    ASSERT_EQ(source->GetItemAt(0)->GetStatus(), RWTBatch::kStatus_Done);
    // Puts entry 1 in front and writes the result to changed. The paths read the same in both
    // orders, so only a comparison of the marks can tell that the film is another one.
    ASSERT_TRUE(clip.ReorderSources(0, {1}, changed));
    RWT::UIUtils::ExecuteAndPostCmd(new StitchClipChangeCmd(source->GetGuid(), changed), nullptr);
    EXPECT_EQ(source->GetItemAt(0)->GetStatus(), RWTBatch::kStatus_Ready);
    RunCommand("Edit.Undo");
    EXPECT_EQ(source->GetItemAt(0)->GetStatus(), RWTBatch::kStatus_Done);
}

// A folder with thousands of files takes its time, and the user changes his mind.
TEST_F(StitchedClips, ThatAreCancelledAddNothing) {
    std::vector<UTF16String> many;
    std::string const film = UTF16to8(Film("a"));
    for (int i = 0; i < 2000; ++i) {
        // Hard links give 2000 names without copying the data 2000 times.
        std::filesystem::create_hard_link(film, mFolder / (std::to_string(i) + ".mp4"));
        many.push_back(UTF8to16(mFolder / (std::to_string(i) + ".mp4")));
    }
    // This one is a copy and not a link. inotify watches the file behind a name, so with a link an
    // opening under one of the other names would be reported too.
    many.push_back(Film("last"));
    // Without IN_NONBLOCK the read below would wait forever when nothing has opened the file,
    // which is the result hoped for.
    qelcore::filesupport::Descriptor const opened(inotify_init1(IN_NONBLOCK));
    ASSERT_GE(inotify_add_watch(opened.Get(), UTF16to8(many.back()).c_str(), IN_OPEN), 0);
    Questions answers;
    answers.ShowAllProgress();
    answers.duringWork = [](BatchProgressDialog& progress) { progress.DefaultCloseCancel(); };
    Frontend()->AddStitchedFilesToBatch(FilesToFileAssetContainers(many));
    // The readers must have ended before the events are looked at, or the last file could still be
    // opened afterwards.
    EXPECT_TRUE(qelcore::threads::WaitForExecutors(60000));
    // Room for the bare event is enough, as a watch on a file, unlike one on a folder, reports no
    // name.
    char event[sizeof(inotify_event)];
    EXPECT_EQ(read(opened.Get(), event, sizeof event), -1) << "all files are read all the same";
    EXPECT_EQ(RWTBatch::GetBatchInstance()->GetItemGroupCount(), 0u);
    EXPECT_FALSE(AskCommand("Edit.Undo").enabled);
}

TEST_F(StitchedClips, StayAsTheyAreWhileTheyEncode) {
    RWTBatch::testhelp::SetRealTime(true);
    Source const clip = Add(RWTBatch::CreateMediaSource([&] {
                                RWT::IngestGlue::StitchClip files;
                                // Nine entries keep the encoder busy long enough for the checks
                                // that follow.
                                for (int i = 0; i < 9; ++i)
                                    files.AddFile(UTF8to16(support::PlainClip()), {}, {}, true, true);
                                return files;
                            }()),
                            {u"Phone"});
    RunCommand("File.StartQueue");
    WaitFor([&] { return clip->IsEncoding(); });
    Select({FileRow(clip, 0)});
    EXPECT_FALSE(AskCommand("Edit.Remove").enabled);
    OS_SendData data;
    data.PutFiles({File(Film("a"))}, {});
    // Over only hovers and drops nothing, so the same data can be held over the same place again
    // once the encoder has stopped.
    EXPECT_EQ(User::DragFromOutside(data).Over(Tree(), PointOf(FileRow(clip, 1), 0.5f)), kNoDrop);
    RWTBatch::GetEncoder()->Stop(true);
    RunEvents();
    EXPECT_EQ(User::DragFromOutside(data).Over(Tree(), PointOf(FileRow(clip, 1), 0.5f)), kCopy);
}
