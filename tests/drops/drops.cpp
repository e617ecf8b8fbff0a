// Files and other things dragged onto the queue from another program, over the desktop's own protocol.
#include <gmock/gmock.h>

#include <QGuiApplication>
#include <QImage>
#include <QPoint>
#include <QProcess>
#include <QWidget>
#include <algorithm>
#include <filesystem>

#include "frontend/src/Commands/BatchProgressDialog.h"
#include "frontend/src/Presets/PresetTree.h"
#include "frontend/src/Queue/DropZones.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"

using namespace RWT::Frontend;
using RWTBatch::GetBatchInstance;

// The queue with a second process beside it that plays the source of a drag. Commands go to it as
// lines of text and each gets one line back. Between the two, the drag itself runs through the
// window system, so the widgets see what a real file manager would send. The usual order is Begin,
// one or more Carry, then Over or Drop; the constructor has already done the first Begin.
class FromAnotherProgram : public QueueRows {
protected:
    FromAnotherProgram() { Begin(); }
    ~FromAnotherProgram() override { End(); }

    // A new drag.
    void Begin() {
        // The old process has to be gone first, since a QProcess cannot start while it runs. With
        // it goes what the previous drag carried.
        End();
        mProgram.start(DRAG_SOURCE, QStringList());
        ASSERT_TRUE(mProgram.waitForStarted());
    }
    void Carry(std::string const& type, std::string const& text) { Ask("carry " + type + " " + text); }
    void CarryFile(std::string const& path) { Carry("text/uri-list", "file://" + path); }
    std::string Over(UI_Node& node, PointF point) {
        // The other program knows nothing of nodes; it needs a place on the whole screen.
        QPoint const place = qelui::native::NodeWidget::ToScreen(node, point);
        return Ask("over " + std::to_string(place.x()) + " " + std::to_string(place.y()));
    }
    std::string Drop(UI_Node& node, PointF point) {
        // A drop counts only where the drag already is, so this moves there first. What was
        // offered while hovering must also be what is reported after the drop.
        std::string const offered = Over(node, point);
        std::string const taken = Ask("drop");
        EXPECT_EQ(taken, offered);
        return taken;
    }
    std::string Ask(std::string const& line) {
        mProgram.write((line + "\n").c_str());
        // Events of this program have to go on here: the other process waits in turn for a reply
        // from our window before it writes its line. A blocking read would stop both.
        WaitFor([&] { return mProgram.canReadLine(); });
        return mProgram.readLine().trimmed().toStdString();
    }

    // One second of a colour, or more.
    std::string Film(std::string const& colour, int seconds = 1) {
        std::string const name = colour + std::to_string(seconds) + ".mp4";
        std::string const clip = support::MakeClip(
            name, {"-f", "lavfi", "-i", "color=" + colour + ":s=64x36:r=25:d=" + std::to_string(seconds)});
        // The tests rename and delete their films, so they work on a copy. A second call with the
        // same colour and length finds the copy and returns the same path.
        std::filesystem::copy_file(clip, mFolder / name, std::filesystem::copy_options::skip_existing);
        return mFolder / name;
    }
    // The part runs from 0 at the top of the row to 1 at its bottom; the default is the middle.
    PointF PointOf(qelui::controls::Row const& row, float part = 0.5f) {
        RectF const cell = row->GetCellRect(0);
        return Tree().ContentToTree({cell.x + 5, cell.y + part * cell.height});
    }
    // The end of the row, without the lines above and below it. At its beginning pictures of sources come by
    // themselves.
    QImage LookOf(qelui::controls::Row const& row) {
        QImage const tree = qelui::native::GetWidget(Tree())->grab().toImage();
        return tree.copy(tree.width() / 2, int(PointOf(row).y) - 4, tree.width() / 2, 8);
    }
    // Throws std::bad_cast if the parent of the tree is something else, so a changed layout fails
    // at once.
    RWTDropZoneController& Zones() { return dynamic_cast<RWTDropZoneController&>(*Tree().UI_GetParentNode()); }
    void WaitForSources(unsigned count) {
        WaitFor([=] { return GetBatchInstance()->GetItemGroupCount() == count; });
    }
    // The colour of each second of a film: "rgb"
    static std::string ColoursOf(UTF16String const& film) {
        // At 25 frames a second this picks frames 12, 37, 62 and so on, the middle of each second,
        // where a cut between two films cannot blur the colour. Each is shrunk to one pixel, which
        // gives three bytes a second.
        std::string const pixels = support::RunProgram({"ffmpeg", "-v", "error", "-i", UTF16to8(film), "-vf",
                                                        "select=eq(mod(n\\,25)\\,12),scale=1:1", "-fps_mode",
                                                        "passthrough", "-f", "rawvideo", "-pix_fmt", "rgb24", "-"});
        std::string colours;
        // The position of the largest of the three bytes names the colour: 0, 128, 0 gives "g".
        // The comparison needs the cast, because as a signed char 128 would be less than 0.
        for (std::size_t i = 0; i + 2 < pixels.size(); i += 3)
            colours += "rgb"[std::max_element(pixels.begin() + i, pixels.begin() + i + 3,
                                              [](char a, char b) { return std::uint8_t(a) < std::uint8_t(b); }) -
                             (pixels.begin() + i)];
        return colours;
    }

private:
    void End() {
        // The end of its input ends the other program's loop, and with it the process.
        mProgram.closeWriteChannel();
        mProgram.waitForFinished();
    }
    QProcess mProgram;
};

TEST_F(FromAnotherProgram, EachPlaceAnswersForEachKind) {
    // A picture of the film that comes in the middle would look like a highlight.
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sDisplayPreview, false);
    Source const film = Add(Film("red"));
    // A stitched source of a single file. It has a row for that file below its own, which is the
    // fourth row tried below.
    RWT::IngestGlue::StitchClip files;
    files.AddFile(UTF8to16(Film("red")), {}, {}, true, false);
    Source const clip = Add(RWTBatch::CreateMediaSource(files), {u"Phone"});
    Output const output = film->GetItemAt(0);

    std::string const preset = "application/x-reelwright." + UTF16to8(PresetsUI::GetDragAndDropType());
    struct {
        std::string type, text;
        // Seven answers in this order. A preset, for example, is taken by the plain source and its
        // output and refused everywhere else, hence "none copy copy none none none none".
        std::string effects;      // over: empty space, source, output, stitched source, its file, places of both zones
        std::string highlighted;  // of the four rows
    } const kinds[] = {
        {"text/uri-list", "file://" + Film("green"), "copy copy copy copy copy copy copy", "----"},
        {"text/uri-list", "file://" + mFolder.Path(), "copy copy copy copy copy copy copy", "----"},
        {"text/uri-list", "https://example.org/film.mp4", "none none none none none none none", "----"},
        {"text/plain", "Dear film,", "none none none none none none none", "----"},
        {preset, UTF16to8(SystemPreset(u"Phone")->GetUniqueID().AsString()), "none copy copy none none none none",
         "**--"},
        {"application/x-reelwright.RWT_TethrixOneClip", "TXSource://show", "copy copy copy none none copy copy",
         "----"},
        {preset, "only looks like ours", "none none none none none none none", "----"},
    };
    std::vector<qelui::controls::Row> const rows{RowOf(film), RowOf(output), RowOf(clip), RowOf(clip)->GetChildRow(0)};
    // The rows as they look before any drag. A highlight shows as a difference from these.
    std::vector<QImage> looks;
    for (auto const& row : rows) looks.push_back(LookOf(row));
    for (auto const& [type, text, effects, highlighted] : kinds) {
        // A new process for each kind, or the types of the previous one would be offered too.
        Begin();
        Carry(type, text);
        std::string answers = Over(Tree(), {40, 300}), highlights;
        for (std::size_t i = 0; i < rows.size(); ++i) {
            answers += " " + Over(Tree(), PointOf(rows[i]));
            highlights += LookOf(rows[i]) == looks[i] ? '-' : '*';
        }
        EXPECT_EQ(highlights, highlighted) << text;
        for (auto const zone : {kDropZones_Individual, kDropZones_Stitching}) {
            answers += " " + Over(Zones().GetZone(zone), {20, 20});
            // A zone under the pointer is highlighted exactly when it is shown. For kinds that
            // bring up no zones both sides are false.
            EXPECT_EQ(Zones().GetZone(zone).IsHighlighted(), Zones().GetZone(zone).UI_IsShown()) << text;
        }
        EXPECT_EQ(answers, effects) << text;
        EXPECT_FALSE(QGuiApplication::overrideCursor()) << "the pointer belongs to the other program";
        Ask("leave");
        // Puts the zones away again, so that the next kind has to bring them up itself.
        Zones().SetMode(kDropZones_Hidden, true);
    }
}

TEST_F(FromAnotherProgram, FilmsAreEncodedAsTheyWereDropped) {
    // One drag with three files: each further path becomes a new line of the same list.
    for (char const* const colour : {"red", "green", "blue"}) CarryFile(Film(colour));
    // Hovering over the tree comes first, because that brings up the zones; the drop then goes to
    // one of them.
    Over(Tree(), {40, 60});
    EXPECT_EQ(Drop(Zones().GetZone(kDropZones_Stitching), {20, 20}), "copy");
    WaitForSources(1);
    Source const clip = GetBatchInstance()->GetItemGroupAt(0);
    qelui::testhelp::RunEvents();

    // Two seconds of a longer film, from the second one on, behind the first file.
    Begin();
    std::string const longer = Film("red", 5);
    CarryFile(longer);
    auto const ticks = [](double seconds) { return std::to_string(TickTime::FromSeconds(seconds).ticks); };
    // The path, the start and the end, parted by "#", with both times in ticks. From second 1 to
    // second 3 makes two seconds of the five.
    Carry("application/x-reelwright.RWT_MediaBrowserDrag_InOutPoints", longer + "#" + ticks(1) + "#" + ticks(3));
    EXPECT_EQ(Drop(Tree(), PointOf(RowOf(clip)->GetChildRow(0))), "copy");
    WaitFor([&] { return clip->GetStitchClip().GetNumFiles() == 4; });

    Begin();
    CarryFile(Film("green", 2));
    // On the row of an output the film does not join the stitched source but becomes a source of
    // its own, the second one.
    EXPECT_EQ(Drop(Tree(), PointOf(RowOf(clip->GetItemAt(0)))), "copy");
    WaitForSources(2);

    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    // Carried as red, green, blue, the films were joined as blue, green, red. The two seconds of
    // red came in behind the first file: b, rr, g, r.
    EXPECT_EQ(ColoursOf(clip->GetItemAt(0)->GetOutputPath()), "brrgr");
    EXPECT_EQ(ColoursOf(GetBatchInstance()->GetItemGroupAt(1)->GetItemAt(0)->GetOutputPath()), "gg");
}

TEST_F(FromAnotherProgram, FoldersGiveTheirFilmsOnce) {
    std::filesystem::create_directories(mFolder / "Card/Day 1");
    // Space, "&" and "#" mean something in addresses and markup; the name has to come through
    // unchanged.
    std::filesystem::rename(Film("red"), mFolder / "Card/Day 1/one & only #1.mp4");
    // Leads back to the folder above it. A search that follows it blindly would never end, or
    // would find the film again and again.
    std::filesystem::create_directory_symlink(mFolder / "Card", mFolder / "Card/Day 1/ring");
    CarryFile(mFolder / "Card");
    CarryFile(Film("green"));
    EXPECT_EQ(Over(Tree(), {40, 60}), "copy");
    // The file goes after it was offered and before it is dropped, so the drop is still taken and
    // the loss shows only when the file is read.
    std::filesystem::remove(mFolder / "green1.mp4");
    // The progress, if there is time for it, goes by itself. The other dialog tells of the missing file.
    int told = 0;
    auto const before = qelui::dialogs::SetModalHook([&](qelui::dialogs::ModalRun& run) -> std::optional<int> {
        if (dynamic_cast<BatchProgressDialog*>(run.window)) return {};
        ++told;
        return 0;
    });
    EXPECT_EQ(Drop(Tree(), {40, 60}), "copy");
    WaitForSources(1);
    WaitFor([&] { return told == 1; });
    // The hook refers to a local variable, so the former one has to be back before the test ends.
    qelui::dialogs::SetModalHook(before);
    EXPECT_EQ(File(GetBatchInstance()->GetItemGroupAt(0)->GetSourcePath()).Name(), u"one & only #1.mp4");
}
