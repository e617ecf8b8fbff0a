// What the rows of sources and outputs show while the engine works.
#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>

#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Presets/PresetManager.h"
#include "platform/core/TestHelp.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/toolkit/TestHelp.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"

using namespace RWT::Frontend;
using namespace RWTBatch;
using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::MatchesRegex;
using testing::Not;
using testing::StartsWith;

namespace {
// Returning the path it was given lets a call stand right inside Add(). std::filesystem::copy
// throws when the target exists, so a test can use a path just once.
std::string CopyOfClip(std::string const& path) {
    std::filesystem::copy(support::PlainClip(), path);
    return path;
}
}  // namespace

TEST_F(QueueRows, AnOutputShowsWhatTheEngineReports) {
    Source const source = Add(CopyOfClip(mFolder / "a.mp4"), {u"Phone"});
    Output const output = source->GetItemAt(0);
    // A row reads as its cells joined by " | ". The source has already taken a.mp4, so the output
    // gets a number, a_1.mp4; the MP3 further down meets no such file and stays a.mp3.
    EXPECT_EQ(Text(RowOf(output)), "H.264 | Phone | " + (mFolder / "a_1.mp4") + " | Ready");
    EXPECT_THAT(ToolTip(RowOf(output), "Phone"), MatchesRegex("Phone\nVideo: .+\nAudio: .+"));

    // If no exporter had this name, the loop would change nothing and the next expectation would
    // fail on "H.264". Giving the output another exporter also brings a preset of that format and
    // a new file extension.
    for (auto const& format : EncoderHost::GetExporters())
        if (format->GetDisplayName() == u"MP3 Audio") output->SetExporter(format);
    EXPECT_THAT(Text(RowOf(output)), AllOf(StartsWith("MP3 Audio | MP3 "), HasSubstr("/a.mp3")));

    output->SetOutputPath(UTF8to16(mFolder / "other.mp3"), false);
    output->SetStatus(kStatus_Skipped);
    EXPECT_THAT(Text(RowOf(output)), EndsWith((mFolder / "other.mp3") + " | Skip"));
}

// Two outputs go through one run of the queue, so that a failure and a success are seen side by
// side and neither spoils the other.
TEST_F(QueueRows, AnEncodeEndsWithItsReasonAndItsTime) {
    std::string const gone = CopyOfClip(mFolder / "gone.mp4");
    Output const good = Add(CopyOfClip(mFolder / "good.mp4"))->GetItemAt(0);
    Output const bad = Add(gone)->GetItemAt(0);
    // The order matters: the clip has to exist while Add() reads it and be gone before the queue
    // runs. This is what makes the second encode fail.
    std::filesystem::remove(gone);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());

    EXPECT_THAT(Text(RowOf(good)), EndsWith("good_1.mp4 | Done"));
    EXPECT_THAT(ToolTip(RowOf(good), "Done"),
                MatchesRegex("Encoding completed successfully\nEncoding time: 00:00:0[0-9]"));
    EXPECT_THAT(Text(RowOf(bad)), EndsWith("gone_1.mp4 | Failed"));
    // With an empty reason the next check would pass on "\nEncoding time: " alone, so the reason
    // has to be there first.
    ASSERT_NE(bad->GetErrorText(), u"");
    EXPECT_THAT(ToolTip(RowOf(bad), "Failed"), StartsWith(UTF16to8(bad->GetErrorText()) + "\nEncoding time: "));

    qelcore::testhelp::StartedPrograms opened;
    Click(RowOf(good), "Done");
    Click(RowOf(bad), "Failed");
    auto const programs = opened.Take();
    // One click on each status starts one program. Their last arguments are compared, which shows
    // that Done and Failed open different things.
    ASSERT_EQ(programs.size(), 2u);
    EXPECT_NE(programs[0].back(), programs[1].back()) << "the log and the errors";
}

// While a source is closed its own row speaks for the outputs: how many, in which formats, and one
// status with one bar. Opened, it shows just its name.
TEST_F(QueueRows, AClosedSourceSumsUpItsOutputs) {
    std::filesystem::copy(support::LongClip(), mFolder / "a.mp4");
    Source const source = Add(mFolder / "a.mp4", {u"Phone", u"MP3 320 kbps"}, false);
    Row const row = RowOf(source);
    EXPECT_THAT(Text(row), MatchesRegex("a.mp4 +2 outputs: H.264, MP3 Audio  \\| Ready"));

    auto const encoder = GetBatchInstance()->GetBatchEncoder();
    // This comes before Start(), because the test has to meet the encode while it is still
    // running.
    RWTBatch::testhelp::SetRealTime(true);
    encoder->Start();
    WaitFor([&] {
        // The smaller of the two has to pass a tenth, so both outputs have at least two digits in
        // their bars. The pattern [1-9][0-9]% below relies on that.
        return std::min(source->GetItemAt(0)->GetProgress(), source->GetItemAt(1)->GetProgress()) > 0.1f;
    });
    // Both steps cut off instead of rounding: a progress of 0.4567 gives 456 and then 45, hence
    // "[45%]". It is a function because the encoder moves on, and each expectation needs the value
    // of its own moment.
    auto const percent = [&] { return "[" + std::to_string(int(encoder->GetProgress() * 1000) / 10) + "%]"; };
    EXPECT_THAT(Text(row), EndsWith("| " + percent()));
    encoder->Pause();
    // Pausing puts a word before the bar and does not take the bar away.
    EXPECT_THAT(Text(row), EndsWith("| Paused | " + percent()));

    row->Open();
    EXPECT_EQ(Text(row), "a.mp4") << "the outputs show their own status";
    for (unsigned i = 0; i < 2; ++i)
        EXPECT_THAT(Text(RowOf(source->GetItemAt(i))), MatchesRegex(".* \\| Paused \\| \\[[1-9][0-9]%\\]"));
    // The outputs were paused, not finished, when the encoder stops; their rows then say Stopped
    // in place of Paused and the bar.
    encoder->Stop(true);
    EXPECT_THAT(Text(RowOf(source->GetItemAt(1))), EndsWith("| Stopped"));
    row->Close();
    // Closing the row has to reach the source in the queue as well, not just the tree.
    EXPECT_FALSE(source->GetOpenState());
}

// Both outputs read the same missing file and fail. The tooltip of the closed source is exactly
// the error of the first output, without the encoding time that an output's own tooltip adds.
TEST_F(QueueRows, AClosedSourceTellsWhatFailed) {
    std::string const gone = CopyOfClip(mFolder / "gone.mp4");
    Source const source = Add(gone, {u"Phone", u"MP3 320 kbps"}, false);
    std::filesystem::remove(gone);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    EXPECT_THAT(Text(RowOf(source)), EndsWith("| Errors"));
    EXPECT_EQ(ToolTip(RowOf(source), "Errors"), UTF16to8(source->GetItemAt(0)->GetErrorText()));
}

// Markup, ampersands, placeholders, a space in front, bytes that are not valid UTF-8 and a line
// break must all come through to the row unchanged.
TEST_F(QueueRows, NamesAreShownAsTheyAre) {
    for (std::string const name : {"<b>bold</b>.mp4", "a & b %1 @0.mp4", "$$$.mp4", " spaces .mp4", "\xff\xfe.mp4",
                                   "\xd7\xa9\xd7\x9c\xd7\x95\xd7\x9d.mp4", "two\nlines.mp4"}) {
        // The number of sources grows with each Add(), so each name gets a folder of its own.
        std::string const folder = mFolder / std::to_string(GetBatchInstance()->GetItemGroupCount());
        // The slash in "</b>" splits the first name: "<b>bold<" becomes a folder and "b>.mp4" the
        // file. So the parent has to be made here, and the expectation below takes filename()
        // instead of the whole name.
        std::filesystem::create_directories(std::filesystem::path(folder + "/" + name).parent_path());
        Source const source = Add(CopyOfClip(folder + "/" + name));
        EXPECT_EQ(Text(RowOf(source)), std::filesystem::path(name).filename());
    }
}

TEST_F(QueueRows, AStitchedClipFollowsItsFiles) {
    RWT::IngestGlue::StitchClip clip;
    for (char const* const name : {"one.mp4", "two.mp4", "three.mp4"})
        clip.AddFile(UTF8to16(CopyOfClip(mFolder / name)), {}, {}, true, true);
    Source const source = Add(CreateMediaSource(clip), {u"Phone"});
    // Without a display name the row takes the name of the first file, less its extension.
    EXPECT_EQ(Text(RowOf(source)), "one | Hide 3 sources");

    clip.RemoveFile(2);
    // The slash is there on purpose: a display name is not a path, and nothing may be cut off at
    // it.
    clip.SetDisplayName(u"Both / together");
    // Name and number of files both changed in the clip; the row has to show both once the source
    // is given the clip again.
    source->SetStitchClip(clip);
    EXPECT_EQ(Text(RowOf(source)), "Both / together | Hide 2 sources");
    EXPECT_THAT(ToolTip(RowOf(source), "Both / together"),
                MatchesRegex("Both / together\nVideo: 320x180, 25 fps, 00:00:02\nAudio: .+"));
}

TEST_F(QueueRows, ASourceThatComesBackIsKnownAgain) {
    std::string const file = CopyOfClip(mFolder / "a.mp4"), away = mFolder / "away.mp4";
    Source const source = Add(file);
    EXPECT_FALSE(RowOf(source)->GetIsUnknownSource());
    // A picture out of the film is larger than an icon.
    auto const showsPicture = [&] {
        // The text and the picture share one line, with the picture as child 0. The cast to a
        // reference throws if the parent of the text is ever something else.
        auto const& line = dynamic_cast<UI_SubView&>(*NodeInRow(*RowOf(source), "a.mp4").UI_GetParentNode());
        return line.GetChild(0)->UI_GetLocalRectF().width > 16;
    };
    // The picture arrives some time after the source was added, so it is waited for before the
    // file goes away.
    WaitFor(showsPicture);
    for (bool const gone : {true, false}) {
        // The first pass moves the file away and the second brings it back.
        std::filesystem::rename(gone ? file : away, gone ? away : file);
        // Until Resume() the row still shows the state of the pass before: known in the first
        // pass, unknown in the second.
        EXPECT_EQ(RowOf(source)->GetIsUnknownSource(), !gone) << "nobody has looked yet";
        Resume();
        EXPECT_EQ(RowOf(source)->GetIsUnknownSource(), gone);
        EXPECT_EQ(RowOf(source->GetItemAt(0))->GetIsUnknownSource(), gone);
        // No waiting here: the picture has to go, and come back, together with the state.
        EXPECT_EQ(showsPicture(), !gone);
    }
}

// Two outputs share one user preset that is then removed. The one that still waits needs another
// to be encoded with; the one that is done keeps what it was made with.
TEST_F(QueueRows, AnOutputDoesNotKeepAPresetThatHasGone) {
    Source const source = Add(CopyOfClip(mFolder / "a.mp4"), {u"Phone", u"Phone"});
    Output const waiting = source->GetItemAt(0), done = source->GetItemAt(1);
    UTF16String const file = RWT::foundation::AppUtils::GetUserPresetDir().FullPath() + UTF8to16("/Mine.epr");
    auto const mine = waiting->GetPreset()->Copy(false);
    mine->SetName(u"Mine");
    mine->SetFilePath(file);
    // Both get the same preset object, so the removal below concerns both and their status alone
    // makes the difference.
    for (Output const& output : {waiting, done}) output->SetPreset(mine);
    EXPECT_THAT(Text(RowOf(waiting)), StartsWith("H.264 | Custom | ")) << "no list has it yet";

    ASSERT_TRUE(ZKL::ResultSucceeded(EncoderHost::FileBasedPresetHandler::WritePresetToFile(mine, file)));
    auto const manager = EncoderHost::InstantiatePresetManager(waiting->GetExporter());
    // The preset stands in for itself. Afterwards the list knows it, and the row shows its name
    // instead of "Custom" although the output was not touched.
    ASSERT_TRUE(ZKL::ResultSucceeded(manager->ReplaceUserPreset(mine, mine, {})));
    EXPECT_THAT(Text(RowOf(waiting)), StartsWith("H.264 | Mine | "));

    // This has to come before the removal, since the status decides whether the output keeps its
    // preset.
    done->SetStatus(kStatus_Done);
    auto* const browser = GetPresetsUIManager();
    browser->OnUserPresetListChanged();
    // The browser fills its list later, and DoRemovePresetsUIItems() is given the row found here,
    // so the row must exist first.
    WaitFor([&] { return browser->FindRowOfID(mine->GetUniqueID()) != nullptr; });
    {
        RWT::UIUtils::UndoGroup const removal(RWT::ZDeed_RemovePreset);  // of which the user was warned
        browser->DoRemovePresetsUIItems({browser->FindRowOfID(mine->GetUniqueID())}, true);
    }
    // The waiting output falls back to the first system preset of its format. The name is taken
    // from the list, so another order of presets does not break the test.
    std::string const first = UTF16to8(manager->GetSystemPresets().front().GetPresetName(true));
    EXPECT_THAT(Text(RowOf(waiting)), StartsWith("H.264 | " + first + " | "));
    EXPECT_EQ(done->GetPreset()->GetUniqueID(), mine->GetUniqueID());
}

// An output with an ingest preset makes two files, a copy and a film. The row has one cell for the
// destination and one bar for both jobs.
TEST_F(QueueRows, ACopyAndItsEncodeFillOneBar) {
    std::filesystem::copy(support::LongClip(), mFolder / "a.mp4");
    Output const output = Add(mFolder / "a.mp4")->GetItemAt(0);
    auto const preset = output->GetPreset()->Copy(false);
    preset->SetIngestPreset(true);
    preset->SetIngestSettings({UTF8to16(mFolder / "copies"), true, u"Phone", u"H.264"});
    output->SetPreset(preset);
    std::string const copy = mFolder / "copies/a.mp4", film = mFolder / "a_1.mp4";
    Row const row = RowOf(output);
    EXPECT_EQ(Text(row), "Ingest | Custom | " + copy + " | Ready");
    // Where the user wants to see the film, news of other presets changes nothing.
    auto* const destination = dynamic_cast<PopupLink*>(row->GetCellView(Tree().GetOutputColIndex())->GetChild(0));
    // The second entry of the list switches the cell from the path of the copy to that of the
    // film.
    qelui::testhelp::User::Pick(destination->GetPopup(), 1);
    EXPECT_EQ(Text(row), "Ingest | Custom | " + film + " | Ready");
    ZKL::StationUtils::BroadcastMessage(output->GetStationID(), PresetListUpdateMessage{});
    EXPECT_EQ(Text(row), "Ingest | Custom | " + film + " | Ready");

    auto const encoder = GetBatchInstance()->GetBatchEncoder();
    std::vector<int> percents;
    RWTBatch::testhelp::SetRealTime(true);
    encoder->Start();
    WaitFor([&] {
        std::string const text = Text(row);
        // From "[57%]" stoi reads 57 and stops at the percent sign. Rounds without a bar, before
        // the start or after the end, add nothing.
        if (auto const bar = text.find('['); bar != text.npos) percents.push_back(std::stoi(text.substr(bar + 1)));
        return encoder->GetEncoderStatus() == kEncoder_Stopped;
    });
    EXPECT_THAT(Text(row), EndsWith("| Done"));
    // The bar must not fall back to zero when the copy is finished and the encode begins. An empty
    // list would count as sorted too, but the next expectation fails on it.
    EXPECT_TRUE(std::ranges::is_sorted(percents)) << testing::PrintToString(percents);
    EXPECT_THAT(percents, testing::Contains(testing::AllOf(testing::Gt(50), testing::Lt(75))))
        << "the encode begins there";
    EXPECT_TRUE(std::filesystem::exists(copy) && std::filesystem::exists(film));
}
