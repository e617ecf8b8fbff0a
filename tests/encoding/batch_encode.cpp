// The encoder at work: what it tells, and what stops and starts it.
#include <gmock/gmock.h>

#include <filesystem>

#include "platform/core/TestHelp.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/encoding/RWTBatch/HoldOutput.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/Preferences.h"
#include "tests/encoding/BatchHelp.h"
#include "tests/encoding/host_encode.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

namespace {
using namespace batch;
using qelcore::testhelp::RunMainThreadUntil;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

std::string Title(IBatchItemRef item) { return ToUTF8(File(item->GetOutputPath()).GetTitle()); }

// Progress counts only when it is complete, or when `all` is set.
struct EncoderNews : News {
    explicit EncoderNews(bool all = false)
        : News(Encoder()->GetStationID(), [all](ZKL::Message const& message) -> std::string {
              if (auto* status = message.As<BatchEncoderStatusMessage>())
                  return "encoder " + std::to_string(status->status);
              if (auto* item = message.As<NewItemEncodingMessage>()) return "encoding " + Title(item->item);
              if (auto* item = message.As<NewItemEncodeStartedMessage>()) return "started " + Title(item->item);
              if (auto* progress = message.As<EncodingItemProgressMessage>();
                  progress && (all || progress->progress == 1))
                  return progress->progress == 1 ? "all of " + Title(progress->item)
                                                 : "part of " + Title(progress->item);
              if (auto* item = message.As<EncodeCompleteMessage>())
                  return "complete " + Title(item->item) + (Encoder()->IsEncodingItem() ? ", others encode" : "");
              return "";
          }) {}
};

struct RealTime {
    RealTime() { testhelp::SetRealTime(true); }
    ~RealTime() { testhelp::SetRealTime(false); }
};

// The disk itself has room, but every other film would be encoded in vain too.
TEST(Encode, WaitsWhenTheUserMayHaveNoMoreOfTheDisk) {
    support::SmallDisk const disk;
    if (!disk.IsThere()) GTEST_SKIP() << "only root can mount a small disk";
    support::TempFolder const tools;
    Program const program(tools, "echo '[error] Error writing trailer: Disk quota exceeded' >&2; exit 1");
    auto const first = AddFile(support::PlainClip(), {{disk / "a.mp4"}})->GetItemAt(0);
    auto const next = AddFile(support::PlainClip(), {{disk / "b.mp4"}})->GetItemAt(0);
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(first), "Failed: a.mp4: Disk quota exceeded");
    EXPECT_EQ(Ending(next), "Ready");
}

// It may have room for many smaller ones, as a stick has.
TEST(Encode, GoesOnAfterAFilmThatIsTooLargeForItsDisk) {
    support::TempFolder const folder;
    Program const program(folder, "trap '' XFSZ; [ $runs = 1 ] && ulimit -f 8");
    auto const large = AddFile(support::PlainClip(), {{folder / "a.mp4"}})->GetItemAt(0);
    auto const next = AddFile(support::PlainClip(), {{folder / "b.mp4"}})->GetItemAt(0);
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(large), "Failed: a.mp4: The disk takes no file of this size.");
    EXPECT_EQ(Ending(next), "Done");
}

TEST(Encode, OutputsOfOneSourceShareARun) {
    support::TempFolder const folder, tools;
    Program const program(tools, "");
    auto const group =
        AddFile(support::PlainClip(), {{folder / "a.mp4"}, {folder / "b.mp4"}, {folder / "c.wav", SmallPreset("wav")}});
    EncoderNews const news;
    ASSERT_TRUE(testhelp::RunQueue());

    EXPECT_THAT(news.heard, ElementsAre("encoder 2", "encoding a", "started a", "encoding b", "started b", "encoding c",
                                        "started c", "all of a", "complete a, others encode", "all of b",
                                        "complete b, others encode", "all of c", "complete c", "encoder 0"));
    EXPECT_EQ(program.Runs(), 1u);
    EXPECT_THAT(Names(folder.Path()), ElementsAre("a.mp4", "b.mp4", "c.wav"));
    EXPECT_EQ(support::ReadFile(folder / "a.mp4"), support::ReadFile(folder / "b.mp4"));
    EXPECT_EQ(CountFrames(folder / "a.mp4"), 25);
    EXPECT_EQ(hosttest::ProbeFile(folder / "c.wav").audio.at("codec_name"), "pcm_s24le");
    EXPECT_EQ(group->GetStatus(), kStatus_Done);
    EXPECT_THAT(group->GetItemAt(0)->GetOutputFileList(), ElementsAre(ToUTF16(folder / "a.mp4")));
    EXPECT_GT(group->GetItemAt(0)->GetEncodingTime(), 0);
}

TEST(Encode, OutputsOfStillsShareARunToo) {
    support::TempFolder const folder, tools;
    Program const program(tools, "");
    support::RunProgram({"ffmpeg", "-v", "error", "-i", support::PlainClip(), folder / "%03d.png"});
    MF::StillSequence const stills(Dir(ToUTF16(folder.Path())), u"001.png");
    auto const group = Add(CreateMediaSource(stills), {{folder / "a.mp4"}, {folder / "b.mp4"}, {folder / "c.mp4"}});
    BatchItemInfo info;
    info.rangeKind = kRange_Custom;
    info.ranges[kRange_Custom] = {TickTime::FromSeconds(0.2), TickTime::FromSeconds(0.5)};
    group->GetItemAt(2)->SetItemInfo(info);
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(program.Runs(), 2u);
    EXPECT_EQ(CountFrames(folder / "b.mp4"), 25);
    EXPECT_EQ(CountFrames(folder / "c.mp4"), 9);
}

TEST(Encode, AKilledSharedRunCostsNoOutput) {
    support::TempFolder const folder, tools;
    Program const program(tools, "[ $runs = 1 ] && kill -9 $$");
    auto const group = AddFile(support::PlainClip(), {{folder / "a.mp4"}, {folder / "b.mp4"}, {folder / "c.mp4"}});
    ASSERT_TRUE(testhelp::RunQueue());
    for (unsigned index = 0; index < 3; ++index) EXPECT_EQ(Ending(group->GetItemAt(index)), "Done");
    for (char const* name : {"a.mp4", "b.mp4", "c.mp4"}) EXPECT_EQ(CountFrames(folder / name), 25);
}

TEST(Encode, SubtitlesThatBeginLateAreNoDamage) {
    support::TempFolder const folder, tools;
    Program const program(tools, R"(cat >&2 <<END
[matroska,webm @ 0x55] [warning] Could not find codec parameters for stream 2 (Subtitle: pgssub): unspecified size
Consider increasing the value for the 'analyzeduration' (0) and 'probesize' (5000000) options
END)");
    auto const item = AddFile(support::PlainClip(), {{folder / "a.mp4"}})->GetItemAt(0);
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(item), "Done");
}

// A disk that fills up with the last few bytes: ffmpeg complains and ends as if all were well.
TEST(Encode, AFilmWithoutItsEndIsNoResult) {
    support::TempFolder const folder, tools;
    Program const program(tools,
                          "ffmpeg \"$@\"; echo 'Error writing trailer of a.mp4: Input/output error' >&2; exit 0");
    auto const item = AddFile(support::PlainClip(), {{folder / "a.mp4"}})->GetItemAt(0);
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(item), "Failed: plain.mp4: Error writing trailer of a.mp4: Input/output error");
    EXPECT_THAT(Names(folder.Path()), IsEmpty());
}

// They share a run, and its times are those of the longer one.
TEST(Encode, AShortOutputIsFoundBesideAWholeOne) {
    support::TempFolder const folder, tools;
    Program const program(tools, "ffmpeg \"$@\"; for f in " + folder.Path() +
                                     "/.reelwright-*/out/b.mp3; do ffmpeg -v error -t 0.5 -i \"$f\" -c copy '" +
                                     (tools / "b.mp3") + "' && mv '" + (tools / "b.mp3") + "' \"$f\"; done; exit 0");
    auto const group = AddFile(TwoSeconds(), {{folder / "a.mp4"}, {folder / "b.mp3", SmallPreset("mp3")}});
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(group->GetItemAt(0)), "Done");
    EXPECT_EQ(Ending(group->GetItemAt(1)), "Failed: two.mp4: The source ends after 00:00:00 of 00:00:02.");
}

// Newer versions of ffmpeg tell the time of the output that is behind the others, or ends first.
TEST(Encode, StillsBelowASoundAreNotTakenForCutOff) {
    support::TempFolder const folder, tools;
    Program const program(tools, "ffmpeg \"$@\" | sed 's/^out_time_us=.*/out_time_us=200000/'; exit 0");
    auto const group =
        AddFile(TwoSeconds(), {{folder / "a.mp3", SmallPreset("mp3")}, {folder / "b.png", SmallPreset("png")}});
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(program.Runs(), 1u);
    for (unsigned index = 0; index < 2; ++index) EXPECT_EQ(Ending(group->GetItemAt(index)), "Done");
}

TEST(Encode, OneAfterTheOtherOnRequest) {
    support::TempFolder const folder, tools;
    Program const program(tools, "");
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sKeyEnableParallelEncoding, false);
    auto const group = AddFile(support::PlainClip(), {{folder / "a.mp4"}, {folder / "b.mp4"}});
    EncoderNews const news;
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_THAT(news.heard, ElementsAre("encoder 2", "encoding a", "started a", "all of a", "complete a", "encoding b",
                                        "started b", "all of b", "complete b", "encoder 0"));
    EXPECT_EQ(program.Runs(), 2u);
}

// What a source says about itself: its time code counts on from the in point, its chapters are a matter of taste.
TEST(Encode, ResultsCarryTimeCodeAndChapters) {
    support::TempFolder const folder;
    support::WriteFile(folder / "chapters.txt",
                       ";FFMETADATA1\n[CHAPTER]\nTIMEBASE=1/1000\nSTART=0\nEND=2000\ntitle=One\n");
    support::RunProgram({"ffmpeg", "-v", "error", "-i", TwoSeconds(), "-i", folder / "chapters.txt", "-map_metadata",
                         "1", "-c", "copy", "-timecode", "01:00:00:00", folder / "source.mov"});
    auto const group = Add(
        CreateMediaSource(ToUTF16(folder / "source.mov"), TickTime::FromSeconds(0.4), TickTime::FromSeconds(1.6), {}),
        {{folder / "a.mp4"}, {folder / "b.mp4"}});
    group->GetItemAt(1)->SetStatus(kStatus_Skipped);
    // Settings from a time when a stitched clip began with another file.
    MF::BinaryData params;
    EncoderHost::SetStartTimeCode(params, TickTime::FromSeconds(10), kTimeDisplay_25);
    group->GetItemAt(0)->SetExporterParams(params);
    ASSERT_TRUE(testhelp::RunQueue());
    hosttest::Probe probe = hosttest::ProbeFile(folder / "a.mp4");
    EXPECT_EQ(probe.video["tag:timecode"], "01:00:00:10");
    EXPECT_EQ(probe.chapters.size(), 1u);

    RWT::foundation::CPreferences::GetInstance()->Set(kIncludeSourceCuePointsDefault, false);
    group->GetItemAt(1)->ResetStatus();
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_THAT(hosttest::ProbeFile(folder / "b.mp4").chapters, IsEmpty());
}

TEST(Encode, PauseHoldsItStill) {
    support::TempFolder const folder;
    RealTime const slow;
    auto const item = AddFile(TwoSeconds(), {{folder / "a.mp4"}})->GetItemAt(0);
    std::int64_t const begins = qelcore::utility::UpTime();
    Encoder()->Start();
    ASSERT_TRUE(RunUntilProgress());

    EncoderNews news(true);
    Encoder()->Pause();
    std::int64_t const pauses = qelcore::utility::UpTime();
    EXPECT_THAT(news.heard, ElementsAre("encoder 1", "part of a"));
    EXPECT_EQ(item->GetStatus(), kStatus_Paused);
    EXPECT_TRUE(Encoder()->IsEncodingItem());
    // Longer than the rest of the clip takes.
    RunMainThreadUntil([] { return false; }, 2400);
    EXPECT_LT(item->GetProgress(), 1);
    EXPECT_EQ(item->GetStatus(), kStatus_Paused);

    news.heard.clear();
    std::int64_t const goesOn = qelcore::utility::UpTime();
    Encoder()->Start();
    EXPECT_THAT(news.heard, ElementsAre("encoder 2", "part of a"));
    EXPECT_EQ(item->GetStatus(), kStatus_Encoding);
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(item), "Done");
    EXPECT_EQ(CountFrames(folder / "a.mp4"), 50);
    EXPECT_LE(item->GetEncodingTime(), double(qelcore::utility::UpTime() - goesOn + pauses - begins) / 1e9)
        << "the pause counted";
}

// The run neither takes such outputs nor ends without them.
TEST(Encode, WaitsForWhatADialogIsAbout) {
    support::TempFolder const folder;
    auto const group = AddFile(support::PlainClip(), {{folder / "a.mp4"}, {folder / "b.mp4"}, {folder / "c.mp4"}});
    auto const first = group->GetItemAt(0), held = group->GetItemAt(1), removed = group->GetItemAt(2);
    HoldOutput(held);
    HoldOutput(removed);
    auto const hasEnded = [] { return !Encoder()->IsBusy(); };
    auto const isDone = [](IBatchItemRef const& output) { return output->GetStatus() == kStatus_Done; };
    Encoder()->Start();
    ASSERT_TRUE(RunMainThreadUntil([&] { return isDone(first); }));
    EXPECT_FALSE(RunMainThreadUntil(hasEnded, 200));
    held->SetStatus(kStatus_Ready);
    ASSERT_TRUE(RunMainThreadUntil([&] { return isDone(held); }));
    EXPECT_FALSE(RunMainThreadUntil(hasEnded, 200));
    EXPECT_EQ(group->RemoveItem(removed->GetGuid()), ZKL::kResult_OK);
    EXPECT_TRUE(RunMainThreadUntil(hasEnded));
    EXPECT_EQ(removed->GetStatus(), kStatus_Ready) << "undo brings it back as it was";
}

TEST(Encode, StopEndsItAndLeavesNothing) {
    support::TempFolder const folder;
    RealTime const slow;
    support::WriteFile(folder / "a.mp4", "older");
    auto const first = AddFile(TwoSeconds(), {{folder / "a.mp4"}})->GetItemAt(0);
    auto const second = AddFile(TwoSeconds(), {{folder / "b.mp4"}})->GetItemAt(0);
    first->SetReplaceExisting(true);

    Encoder()->Start();
    ASSERT_TRUE(RunUntilProgress());
    EncoderNews news;
    Encoder()->Stop(true);
    EXPECT_THAT(news.heard, ElementsAre("complete a", "encoder 0"));
    EXPECT_EQ(first->GetStatus(), kStatus_Stopped);
    EXPECT_EQ(second->GetStatus(), kStatus_Ready);
    EXPECT_THAT(Names(folder.Path()), ElementsAre("a.mp4"));
    EXPECT_EQ(support::ReadFile(folder / "a.mp4"), "older");

    // The end of the program: the interrupted output waits again.
    Encoder()->Start();
    ASSERT_TRUE(RunUntilProgress());
    Encoder()->Pause();
    Encoder()->Stop(false);
    EXPECT_EQ(second->GetStatus(), kStatus_Ready);
    EXPECT_THAT(Names(folder.Path()), ElementsAre("a.mp4"));
}

TEST(Encode, LeavesNothingInAFolderThatWasMovedMeanwhile) {
    support::TempFolder const folder;
    RealTime const slow;
    auto const item = AddFile(TwoSeconds(), {{folder / "films/a.mp4"}})->GetItemAt(0);
    Encoder()->Start();
    ASSERT_TRUE(RunUntilProgress());
    std::filesystem::rename(folder / "films", folder / "holiday");
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_THAT(Ending(item), HasSubstr("no longer there"));
    EXPECT_TRUE(std::filesystem::is_empty(folder / "holiday"));
}

TEST(Encode, TheQueueGoesOnAfterAStoppedSource) {
    support::TempFolder const folder;
    RealTime const slow;
    auto const first = AddFile(TwoSeconds(), {{folder / "a.mp4"}})->GetItemAt(0);
    auto const second = AddFile(support::PlainClip(), {{folder / "b.mp4"}})->GetItemAt(0);
    Encoder()->Start();
    ASSERT_TRUE(RunUntilProgress());
    Encoder()->StopCurrentItem();
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(first), "Stopped");
    EXPECT_EQ(Ending(second), "Done");
}

// "Stop after the current file" asks for it while the end of an output is being announced.
TEST(Encode, AListenerStopsBeforeTheNextSource) {
    support::TempFolder const folder;
    auto const first = AddFile(support::PlainClip(), {{folder / "a.mp4"}})->GetItemAt(0);
    auto const second = AddFile(support::PlainClip(), {{folder / "b.mp4"}})->GetItemAt(0);
    News const stopper(Encoder()->GetStationID(), [](ZKL::Message const& message) {
        if (message.As<EncodeCompleteMessage>()) Encoder()->Stop(true);
        return "";
    });
    ASSERT_TRUE(testhelp::RunQueue());
    RunMainThreadUntil([] { return false; }, 100);
    EXPECT_EQ(Ending(first), "Done");
    EXPECT_EQ(Ending(second), "Ready");
}

TEST(Encode, AListenerStopsBeforeItHasBegun) {
    support::TempFolder const folder;
    auto const item = AddFile(support::PlainClip(), {{folder / "a.mp4"}})->GetItemAt(0);
    News const stopper(item->GetStationID(), [](ZKL::Message const& message) {
        if (message.As<BatchItemStatusMessage>()) Encoder()->Stop(true);
        return "";
    });
    ASSERT_TRUE(testhelp::RunQueue(5000));
    EXPECT_EQ(Ending(item), "Stopped");
    EXPECT_THAT(Names(folder.Path()), IsEmpty());
}

TEST(Encode, WhatLeavesTheQueueStopsAlone) {
    support::TempFolder const folder;
    RealTime const slow;
    auto const group = AddFile(TwoSeconds(), {{folder / "a.mp4"}, {folder / "b.mp4"}});
    auto const gone = group->GetItemAt(0), kept = group->GetItemAt(1);
    auto const other = AddFile(TwoSeconds(), {{folder / "c.mp4"}});
    Encoder()->Start();
    ASSERT_TRUE(RunUntilProgress());
    EXPECT_EQ(GetBatchInstance()->RemoveItem(group->GetGuid(), gone->GetGuid()), 0);
    EXPECT_EQ(gone->GetStatus(), kStatus_Stopped);
    ASSERT_TRUE(RunMainThreadUntil([&] { return other->GetItemAt(0)->GetProgress() > 0.1f; }, 20000));
    EXPECT_EQ(Ending(kept), "Done");
    EXPECT_EQ(GetBatchInstance()->RemoveItemGroup(other->GetGuid()), 0);
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_THAT(Names(folder.Path()), ElementsAre("b.mp4"));
}

TEST(Encode, APausedRunEndsWithItsLastOutput) {
    support::TempFolder const folder;
    RealTime const slow;
    auto const first = AddFile(TwoSeconds(), {{folder / "a.mp4"}});
    auto const second = AddFile(TwoSeconds(), {{folder / "b.mp4"}});
    Encoder()->Start();
    ASSERT_TRUE(RunUntilProgress());
    Encoder()->Pause();
    EXPECT_EQ(GetBatchInstance()->RemoveItemGroup(first->GetGuid()), 0);
    RunMainThreadUntil([] { return false; }, 100);
    EXPECT_EQ(Encoder()->GetEncoderStatus(), kEncoder_Paused);
    EXPECT_EQ(second->GetItemAt(0)->GetStatus(), kStatus_Ready);
    EXPECT_EQ(GetBatchInstance()->RemoveItemGroup(second->GetGuid()), 0);
    EXPECT_TRUE(RunMainThreadUntil([] { return Encoder()->GetEncoderStatus() == kEncoder_Stopped; }, 5000));
}

TEST(Encode, AutomaticOutputsBeginByThemselves) {
    support::TempFolder const folder;
    auto const waiting = AddFile(support::PlainClip(), {{folder / "a.mp4"}})->GetItemAt(0);
    auto const automatic = AddFile(support::PlainClip(), {{folder / "b.mp4"}})->GetItemAt(0);
    automatic->SetStatus(kStatus_Automatic);
    waiting->GetItemGroup()->SetClientAppType(kClient_WatchFolder);
    auto const isDone = [&] { return automatic->GetStatus() == kStatus_Done && !Encoder()->IsBusy(); };
    EXPECT_FALSE(RunMainThreadUntil([] { return Encoder()->IsBusy(); }, 100));
    Encoder()->SetAutomation(true);
    EXPECT_TRUE(RunMainThreadUntil(isDone, 20000));
    automatic->SetStatus(kStatus_Automatic);
    EXPECT_TRUE(RunMainThreadUntil([] { return Encoder()->IsBusy(); }, 1000));
    EXPECT_TRUE(RunMainThreadUntil(isDone, 20000));
    EXPECT_EQ(Ending(waiting), "Ready");

    automatic->SetStatus(kStatus_Automatic);
    Encoder()->SetAutomation(false);
    EXPECT_EQ(Ending(automatic), "Ready");

    // Films of watch folders are automatic again when that is switched on, and not when it is only said once more.
    Encoder()->SetAutomation(true);
    EXPECT_EQ(Ending(waiting), "Automatic");
    EXPECT_EQ(Ending(automatic), "Ready");
    waiting->ResetStatus();
    Encoder()->SetAutomation(true);
    EXPECT_EQ(Ending(waiting), "Ready");
}

TEST(Encode, ShowsThePictureOfTheSource) {
    support::TempFolder const folder;
    RealTime const slow;
    std::string const clip = support::MakeClip(
        "red.mp4", {"-f", "lavfi", "-i", "color=red:d=2:s=320x180:r=25", "-vf", "drawbox=0:90:320:90:blue:fill"});
    auto const item = AddFile(clip, {{folder / "a.mp4"}})->GetItemAt(0);
    Encoder()->Start();
    ASSERT_TRUE(RunUntilProgress());
    EXPECT_FALSE(Encoder()->GetPreviewFrame(item));
    Encoder()->RequestPreview({0, 0, 200, 200}, item);
    ::Ref<MF::IVideoFrame> frame;
    ASSERT_TRUE(RunMainThreadUntil([&] { return static_cast<bool>(frame = Encoder()->GetPreviewFrame(item)); }, 3000));
    EXPECT_EQ(frame->GetBounds().right, 200);
    EXPECT_EQ(frame->GetBounds().bottom, 112);
    // The lowest row comes first, and a pixel is blue, green, red.
    auto const* const pixels = static_cast<std::uint8_t const*>(frame->GetPixels());
    EXPECT_GT(pixels[0], 200);
    EXPECT_GT(pixels[std::size_t(frame->GetRowBytes()) * 111 + 2], 200);
    Encoder()->Stop(true);
    EXPECT_FALSE(Encoder()->GetPreviewFrame(item));
}
}  // namespace
