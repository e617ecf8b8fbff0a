// What is dropped on the queue from elsewhere: presets, files, and what is neither.
#include <gmock/gmock.h>

#include <QTest>
#include <boost/algorithm/string/join.hpp>
#include <filesystem>

#include "frontend/src/Presets/PresetDragDropData.h"
#include "frontend/src/Presets/PresetTree.h"
#include "frontend/src/Queue/DropZones.h"
#include "platform/core/TestHelp.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/TestHelp.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"

using namespace RWT::Frontend;
using namespace std::chrono_literals;
using qelui::datatransfer::kCopy;
using qelui::datatransfer::kNoDrop;
using qelui::datatransfer::OS_SendData;
using RWTBatch::GetBatchInstance;
using testing::ElementsAre;

// Fixture for drags that begin outside the queue. Presets and Files build what is carried, a test
// moves it over the tree or a drop zone, and PresetsOf, ZonesLook and UndoText turn the result
// into short strings that can be compared at a glance.
class Drops : public QueueRows {
protected:
    static OS_SendData Presets(std::vector<std::u16string> const& names) {
        // The drag carries the ids of the presets under the queue's own data type. With no names
        // the type is still there, with nothing usable behind it, which one of the cases below
        // needs.
        PresetDragDropData presets;
        for (auto const& name : names) presets.AddPreset(SystemPreset(name)->GetUniqueID());
        OS_SendData data;
        data.PutAsString(PresetsUI::GetDragAndDropType(), presets.SerializeOut());
        return data;
    }
    OS_SendData Files(std::vector<std::string> const& names) {
        std::vector<File> files;
        for (std::string const& name : names) {
            // Each name gets its own copy of one clip, so several dropped files are distinct to
            // the queue. Without skip_existing a second request for the same name would throw.
            std::filesystem::copy_file(support::PlainClip(), mFolder / name,
                                       std::filesystem::copy_options::skip_existing);
            files.emplace_back(UTF8to16(mFolder / name));
        }
        OS_SendData data;
        data.PutFiles(files, {});
        return data;
    }
    static std::string PresetsOf(Source const& source) {
        std::vector<std::string> names;
        // The loop ends at the first index for which GetItemAt gives a null output.
        for (unsigned i = 0; Output const output = source->GetItemAt(i); ++i)
            names.push_back(UTF16to8(output->GetPreset()->GetName(true)));
        return boost::algorithm::join(names, ", ");
    }
    // 0: the upper edge of an opened row, 1: its lower edge.
    PointF PointOf(unsigned row, float part) {
        // `part` may go beyond 1: 3 is a point three row heights below the upper edge, which for
        // the last row is empty space. The conversion from content to tree coordinates keeps the
        // point right when the tree has scrolled.
        RectF const cell = Tree().GetOpenedRow(row)->GetCellRect(0);
        return Tree().ContentToTree({cell.x + 5, cell.y + part * cell.height});
    }
    RWTDropZoneController& Zones() { return dynamic_cast<RWTDropZoneController&>(*Tree().UI_GetParentNode()); }
    // "-" hidden, "*" highlighted
    std::string ZonesLook() {
        std::string look;
        // The first character stands for the individual zone and the second for stitching, so "*o"
        // shows both with the individual one highlighted.
        for (auto const role : {kDropZones_Individual, kDropZones_Stitching})
            look += !Zones().GetZone(role).UI_IsShown() ? "-" : Zones().GetZone(role).IsHighlighted() ? "*" : "o";
        return look;
    }
    std::string UndoText() { return UTF16to8(AskCommand("Edit.Undo").text); }
};

// In the middle of an output one preset replaces it, while several are added behind it. Near the
// lower edge even one is added behind. On the source the middle appends at the end, and the lower
// edge puts the new output first. Every accepted case is undone, so the next starts from the same
// two outputs.
TEST_F(Drops, PresetsReplaceOrAddOutputs) {
    Source const source = Add(support::PlainClip(), {u"Phone", u"MP3 320 kbps"});
    std::string const before = "Phone, MP3 320 kbps";
    struct {
        std::vector<std::u16string> presets;
        unsigned row;  // 0: the source
        float part;
        char const* after;  // null: refused
        char const* undo;
    } const cases[] = {
        {{u"High Quality"}, 1, 0.5f, "High Quality, MP3 320 kbps", "Undo Replace Queue Output"},
        {{u"High Quality"}, 1, 0.9f, "Phone, High Quality, MP3 320 kbps", "Undo Add Queue Output"},
        {{u"High Quality", u"Phone"}, 1, 0.5f, "Phone, High Quality, Phone, MP3 320 kbps", "Undo Add Queue Outputs"},
        {{u"High Quality"}, 0, 0.5f, "Phone, MP3 320 kbps, High Quality", "Undo Add Queue Output"},
        {{u"High Quality"}, 0, 0.9f, "High Quality, Phone, MP3 320 kbps", "Undo Add Queue Output"},
        {{u"High Quality"}, 2, 3, nullptr, nullptr},
        {{}, 1, 0.5f, nullptr, nullptr},
    };
    for (auto const& [presets, row, part, after, undo] : cases) {
        std::string const what = std::to_string(presets.size()) + " to " + std::to_string(row);
        int const effect = User::DragFromOutside(Presets(presets)).Drop(Tree(), PointOf(row, part));
        RunEvents();
        EXPECT_EQ(effect, after ? kCopy : kNoDrop) << what;
        EXPECT_EQ(PresetsOf(source), after ? after : before) << what;
        // A refused drop has added no step that could be undone.
        if (!after) continue;
        EXPECT_EQ(UndoText(), undo) << what;
        RunCommand("Edit.Undo");
        EXPECT_EQ(PresetsOf(source), before) << what;
    }
}

// A new preset makes a finished output wait again. Undo brings back the old preset together with
// the status, without another encode.
TEST_F(Drops, AFinishedOutputIsEncodedAgainWithItsNewPreset) {
    Output const output = Add(support::PlainClip(), {u"MP3 320 kbps"})->GetItemAt(0);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    User::DragFromOutside(Presets({u"Phone"})).Drop(Tree(), PointOf(1, 0.5f));
    RunEvents();
    EXPECT_EQ(output->GetStatus(), RWTBatch::kStatus_Ready);
    RunCommand("Edit.Undo");
    EXPECT_EQ(PresetsOf(output->GetItemGroup()), "MP3 320 kbps");
    EXPECT_EQ(output->GetStatus(), RWTBatch::kStatus_Done);
    // One undo took back both preset and status, so the drop had been a single step.
    EXPECT_FALSE(AskCommand("Edit.Undo").enabled);

    // In real time the encode lasts long enough to be dropped upon. The finished output must be
    // reset first, or the queue would have nothing to start.
    RWTBatch::testhelp::SetRealTime(true);
    output->ResetStatus();
    RunCommand("File.StartQueue");
    WaitFor([&] { return output->GetProgress() > 0; });
    EXPECT_EQ(User::DragFromOutside(Presets({u"Phone"})).Drop(Tree(), PointOf(1, 0.5f)), kNoDrop);
    RWTBatch::GetEncoder()->Stop(true);
}

TEST_F(Drops, WhatIsNoFileAndNoPresetIsRefused) {
    Add(support::PlainClip());
    // Plain text, a web address in place of a file, broken and oversized preset data, and rows of
    // a queue that come from outside. For none of them may the zones even appear.
    std::vector<std::pair<UTF16String, UTF16String>> const cases{
        {u"text/plain", u"Dear film,"},
        {qelui::datatransfer::kFilesType, u"https://example.org/film.mp4"},
        {PresetsUI::GetDragAndDropType(), u"no id at all"},
        {PresetsUI::GetDragAndDropType(), UTF16String(2'000'000, u'x')},
        {BatchUI::GetDragAndDropType(), u"Move"},
    };
    for (auto const& [type, text] : cases) {
        OS_SendData data;
        data.PutAsString(type, text);
        EXPECT_EQ(User::DragFromOutside(data).Drop(Tree(), PointOf(1, 0.5f)), kNoDrop) << UTF16to8(type);
        EXPECT_EQ(ZonesLook(), "--") << UTF16to8(type);
    }
    // A preset that is nowhere changes nothing, and the user hears why.
    OS_SendData data;
    // This id is well formed but belongs to no preset, so the failure shows when the preset is
    // looked up.
    data.PutAsString(PresetsUI::GetDragAndDropType(), Guid::CreateUnique().AsString());
    Answers answers;
    answers.Box(qelui::dialogs::messagebox::kOK);
    User::DragFromOutside(data).Drop(Tree(), PointOf(1, 0.5f));
    RunEvents();
    EXPECT_EQ(answers.Seen().size(), 1u);
    EXPECT_FALSE(AskCommand("Edit.Undo").enabled);
}

TEST_F(Drops, ZonesShowWhatBecomesOfTheFiles) {
    qelcore::testhelp::TestClock clock;
    auto drag = User::DragFromOutside(Files({"one.mp4", "two.mp4"}));
    EXPECT_EQ(ZonesLook(), "--");
    EXPECT_EQ(drag.Over(Tree(), {40, 60}), kCopy);
    EXPECT_EQ(ZonesLook(), "*o");
    EXPECT_EQ(drag.Over(Zones().GetZone(kDropZones_Stitching), {20, 20}), kCopy);
    EXPECT_EQ(ZonesLook(), "o*");
    drag.Leave();
    // The zones go about two seconds after the drag has left: at 1900 ms they are still there, at
    // 2100 ms they are hidden.
    clock.Advance(1900ms);
    EXPECT_EQ(ZonesLook(), "o*");
    // Coming back calls off the pending hiding, so even five more seconds leave the zones open.
    drag.Over(Tree(), {40, 60});
    clock.Advance(5s);
    EXPECT_EQ(ZonesLook(), "*o");
    drag.Leave();
    clock.Advance(2100ms);
    EXPECT_EQ(ZonesLook(), "--");
    // The other program has ended, so the mouse is ours again.
    for (int x = 0; bool const isOverZone : {false, true}) {
        drag.Over(Tree(), {40, 60});
        if (isOverZone) drag.Over(Zones().GetZone(kDropZones_Stitching), {20, 20});
        QTest::mouseMove(qelui::native::MainWindow(), {++x, 0});
        RunEvents();
        clock.Advance(2100ms);
        EXPECT_EQ(ZonesLook(), "--");
    }

    drag.Over(Tree(), {40, 60});
    EXPECT_EQ(drag.Drop(Zones().GetZone(kDropZones_Stitching), {20, 20}), kCopy);
    EXPECT_EQ(ZonesLook(), "--");
    // Two files stitched make one source. The two that are dropped individually afterwards make
    // one each, which gives three.
    WaitFor([] { return GetBatchInstance()->GetItemGroupCount() == 1; });
    EXPECT_EQ(GetBatchInstance()->GetItemGroupAt(0)->GetStitchClip().GetNumFiles(), 2u);

    drag.Over(Tree(), {40, 300});
    drag.Drop(Zones().GetZone(kDropZones_Individual), {20, 20});
    WaitFor([] { return GetBatchInstance()->GetItemGroupCount() == 3; });
    // Over a stitched clip they are for that clip.
    drag.Over(Tree(), PointOf(0, 0.5f));
    EXPECT_EQ(ZonesLook(), "oo");
}

// Twelve sources push the stitched clip below the visible part, so the tree has to scroll during
// the drag before the file can reach it.
TEST_F(Drops, FilesReachAClipAtTheEndOfALongQueue) {
    for (int source = 0; source < 12; ++source) Add(support::PlainClip());
    RWT::IngestGlue::StitchClip files;
    files.AddFile(UTF8to16(support::PlainClip()), {}, {}, true, false);
    Source const clip = Add(RWTBatch::CreateMediaSource(files), {u"Phone"});
    auto drag = User::DragFromOutside(Files({"one.mp4"}));
    drag.Over(Tree(), {40, 60});
    float const zones = Zones().GetZone(kDropZones_Individual).UI_GetLocalRectF(true).y;
    // The last row is the output of the clip and the one before it is the file. The place is
    // computed anew at each call because it moves while the tree scrolls.
    auto const place = [&] { return PointOf(Tree().CountRows(true) - 2, 0.5f); };  // the clip's only file
    EXPECT_GT(place().y, zones);
    // Just above the zones the drag rests near the lower end of the free area, which makes the
    // tree scroll until the clip has come out from behind them.
    drag.Over(Tree(), {40, zones - 5});
    WaitFor([&] { return place().y < zones; });
    EXPECT_EQ(drag.Drop(Tree(), place()), kCopy);
    WaitFor([&] { return clip->GetStitchClip().GetNumFiles() == 2; });
}

// A question is open, and the files would join the queue behind its back.
TEST_F(Drops, NothingIsDroppedWhileADialogIsOpen) {
    Answers answers;
    int effect = -1;
    // This runs inside RunCommand, while the dialog is open. Escape at its end closes the dialog,
    // so that RunCommand can return.
    answers.Dialog([&](qelui::ui::UI_Dialog&) {
        effect = User::DragFromOutside(Files({"one.mp4"})).Drop(Tree(), {40, 60});
        RunEvents();
        User::Press(Qt::Key_Escape);
    });
    RunCommand("Edit.Preferences");
    EXPECT_EQ(effect, kNoDrop);
    EXPECT_EQ(GetBatchInstance()->GetItemGroupCount(), 0u);
}
