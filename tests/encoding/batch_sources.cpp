// Every kind of source, through the queue and ffmpeg to a finished file.
#include <gmock/gmock.h>

#include <filesystem>

#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/Projects.h"
#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/Preferences.h"
#include "tests/encoding/BatchHelp.h"
#include "tests/encoding/host_encode.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

namespace {
using namespace batch;
using RWT::IngestGlue::StitchClip;

TickTime Seconds(double seconds) { return TickTime::FromSeconds(seconds); }

IBatchItemGroupRef WithPoints(support::TempFolder const&) {
    return Add(CreateMediaSource(ToUTF16(TwoSeconds()), Seconds(0.4), Seconds(1.2), {}), {});
}

// A picture a second: codecs hold several of them back until the end.
IBatchItemGroupRef SlideShow(support::TempFolder const&) {
    return AddFile(support::MakeClip("slides.mp4", {"-f", "lavfi", "-i", "testsrc2=d=6:s=320x180:r=1"}), {});
}

// The first file has no sound of its own.
IBatchItemGroupRef Stitched(support::TempFolder const&) {
    std::string const silent = support::MakeClip("silent.mp4", {"-f", "lavfi", "-i", "testsrc2=d=1:s=320x180:r=25"});
    std::string const wide = support::MakeClip("wide.mkv", {"-f", "lavfi", "-i", "testsrc2=d=1:s=640x200:r=50"});
    std::string const sound = support::MakeClip("tone.wav", {"-f", "lavfi", "-i", "sine=d=1"});
    StitchClip clip;
    for (std::string const& file : {silent, wide, sound})
        clip.AddFile(ToUTF16(file), {}, {}, boost::logic::indeterminate, boost::logic::indeterminate);
    return Add(CreateMediaSource(clip), {});
}

IBatchItemGroupRef Stills(support::TempFolder const& folder) {
    support::RunProgram({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=d=1:s=320x180:r=12", "-start_number",
                         "7", folder / "take's #%03d.png"});
    MF::StillSequence stills;
    ML::StillSequenceFactory::MakeNumericStillSequence(Dir(ToUTF16(folder.Path())), ToUTF16(folder / "take's #007.png"),
                                                       stills);
    return Add(CreateMediaSource(stills), {});
}

// 12.5 frames a second, whatever the files say.
IBatchItemGroupRef Slowly(IBatchItemGroupRef const& group) {
    auto* const footage = new EncoderHost::FootageOverrideSettings;
    footage->overrideFrameRate = true;
    footage->overriddenFrameRate = FrameRate::FromFraction(25, 2);
    group->SetFootageOverrideSettings(::Ref<EncoderHost::FootageOverrideSettings>(footage));
    return group;
}
IBatchItemGroupRef Interpreted(support::TempFolder const&) { return Slowly(AddFile(TwoSeconds(), {})); }
IBatchItemGroupRef InterpretedStills(support::TempFolder const& folder) { return Slowly(Stills(folder)); }
// 25 frames, 50 frames, and a second of sound.
IBatchItemGroupRef InterpretedClip(support::TempFolder const& folder) { return Slowly(Stitched(folder)); }

IBatchItemGroupRef FromProject(support::TempFolder const& folder, std::string const& name, std::string const& text) {
    support::WriteFile(folder / name, text);
    ::Ref<BE::IProject> project;
    ::Ref<BE::IProjectLoadStatus> status;
    EXPECT_EQ(LoadNativeProject(ToUTF16(folder / name), project, status), 0);
    unsigned found = 0;
    std::vector<IBatchItemGroupRef> groups;
    EXPECT_EQ(CreateBatchGroupsFromFNKProject(project, status, {}, found, groups), 0);
    EXPECT_EQ(found, 1u);
    // The queue keeps the sequence: its project may go.
    std::remove((folder / name).c_str());
    GetBatchInstance()->AddItemGroup(groups.at(0));
    return groups.at(0);
}

IBatchItemGroupRef Shotcut(support::TempFolder const& folder) {
    return FromProject(folder, "cut.mlt",
                       R"(<mlt LC_NUMERIC="C" producer="main_bin">
  <profile width="320" height="180" progressive="1" sample_aspect_num="1" sample_aspect_den="1" frame_rate_num="25" frame_rate_den="1"/>
  <playlist id="main_bin"/>
  <producer id="black" in="0" out="49"><property name="resource">0</property><property name="mlt_service">color</property></producer>
  <playlist id="background"><entry producer="black" in="0" out="49"/></playlist>
  <chain id="chain0"><property name="resource">)" +
                           TwoSeconds() +
                           R"(</property><property name="mlt_service">avformat-novalidate</property></chain>
  <playlist id="V1"><entry producer="chain0" in="00:00:01.000" out="00:00:01.960"/><blank length="00:00:00.400"/>
    <entry producer="chain0" in="0" out="14"/></playlist>
  <tractor id="tractor0" in="0" out="49"><track producer="background"/><track producer="V1"/></tractor></mlt>)");
}

IBatchItemGroupRef Kdenlive(support::TempFolder const& folder) {
    return FromProject(folder, "cut.kdenlive",
                       R"(<mlt LC_NUMERIC="C" producer="main_bin" root="">
 <profile frame_rate_num="25" frame_rate_den="1" width="320" height="180" progressive="1" sample_aspect_num="1" sample_aspect_den="1"/>
 <chain id="chain0"><property name="resource">)" +
                           TwoSeconds() +
                           R"(</property><property name="mlt_service">avformat-novalidate</property></chain>
 <playlist id="playlist0"><entry producer="chain0" in="5" out="34"/></playlist><playlist id="playlist1"/>
 <tractor id="tractor0" in="0" out="29"><track hide="video" producer="playlist0"/><track hide="video" producer="playlist1"/></tractor>
 <tractor id="tractor1" in="0" out="29"><track hide="audio" producer="playlist0"/><track hide="audio" producer="playlist1"/></tractor>
 <tractor id="{11111111-2222-3333-4444-555555555555}" in="0" out="29">
  <property name="kdenlive:uuid">{11111111-2222-3333-4444-555555555555}</property><property name="kdenlive:clipname">Scene: one</property>
  <track producer="tractor0"/><track producer="tractor1"/></tractor>
 <playlist id="main_bin"><entry producer="chain0"/><entry producer="{11111111-2222-3333-4444-555555555555}"/></playlist></mlt>)");
}

struct Kind {
    char const* name;
    IBatchItemGroupRef (*add)(support::TempFolder const&);
    int frames;
    double seconds;
    bool sound;
    std::string output;
};
void PrintTo(Kind const& kind, std::ostream* stream) { *stream << kind.name; }

class SourceKinds : public testing::TestWithParam<Kind> {};

TEST_P(SourceKinds, Encode) {
    Kind const& kind = GetParam();
    support::TempFolder const folder, results;
    IBatchItemGroupRef const group = kind.add(folder);
    ASSERT_TRUE(group);
    // Named after its source, in the folder that the user prefers.
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sUseOutputFilePath, true);
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sOutputFilePath, ToUTF16(results.Path()));
    AddOutputs(group, {{}});
    ASSERT_TRUE(testhelp::RunQueue());

    EXPECT_EQ(Ending(group->GetItemAt(0)), "Done");
    ASSERT_THAT(Names(results.Path()), testing::ElementsAre(kind.output));
    hosttest::Probe const probe = hosttest::ProbeFile(results / kind.output);
    EXPECT_EQ(probe.video.at("nb_read_packets"), std::to_string(kind.frames));
    EXPECT_EQ(probe.video.at("width"), "320");
    EXPECT_EQ(!probe.audio.empty(), kind.sound);
    EXPECT_NEAR(std::stod(probe.format.at("duration")), kind.seconds, 0.06);
}

INSTANTIATE_TEST_SUITE_P(Batch, SourceKinds,
                         testing::Values(Kind{"InAndOutPoints", WithPoints, 20, 0.8, true, "two.mp4"},
                                         Kind{"SlideShow", SlideShow, 6, 6, false, "slides.mp4"},
                                         Kind{"StitchedClip", Stitched, 75, 3, true, "silent.mp4"},
                                         Kind{"Stills", Stills, 12, 0.4, false, "take's #007.mp4"},
                                         Kind{"InterpretedFootage", Interpreted, 50, 4, true, "two.mp4"},
                                         Kind{"InterpretedStills", InterpretedStills, 12, 0.96, false,
                                              "take's #007.mp4"},
                                         Kind{"InterpretedClip", InterpretedClip, 88, 7, true, "silent.mp4"},
                                         Kind{"Shotcut", Shotcut, 50, 2, true, "cut.mp4"},
                                         Kind{"Kdenlive", Kdenlive, 30, 1.2, true, "Scene- one.mp4"}),
                         [](auto const& info) { return info.param.name; });

// Each change of a clip asks for all its files, so those that are as they were are not opened again.
TEST(StitchedFiles, AreReadWhenTheyHaveChanged) {
    support::TempFolder const folder;
    std::string const film = folder / "film.mp4";
    std::filesystem::copy(support::PlainClip(), film);
    StitchClip clip;
    for (int i = 0; i < 2; ++i) clip.AddFile(ToUTF16(film), {}, {}, true, true);
    TickTime const before = clip.MakeSequence(nullptr)->GetDuration();
    std::string const bytes = support::ReadFile(film);
    auto const time = std::filesystem::last_write_time(film);
    support::WriteFile(film, std::string(bytes.size(), '-'));
    std::filesystem::last_write_time(film, time);
    ASSERT_TRUE(clip.MakeSequence(nullptr));

    std::filesystem::copy(TwoSeconds(), film, std::filesystem::copy_options::overwrite_existing);
    EXPECT_NE(before, Seconds(4));
    EXPECT_EQ(clip.MakeSequence(nullptr)->GetDuration(), Seconds(4));
    std::filesystem::remove(film);
    EXPECT_FALSE(clip.MakeSequence(nullptr));
}

// Small cameras write the pictures alone.
TEST(StitchedFiles, MayHaveNoTimes) {
    support::TempFolder const folder;
    std::string const film = support::MakeClip("bare.h264", {"-i", TwoSeconds(), "-c", "copy"});
    StitchClip clip;
    for (int i = 0; i < 2; ++i) clip.AddFile(ToUTF16(film), {}, {}, true, false);
    auto const output = Add(CreateMediaSource(clip), {{folder / "film.mp4"}})->GetItemAt(0);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    EXPECT_EQ(Ending(output), "Done");
    EXPECT_EQ(CountFrames(folder / "film.mp4"), 100);
}

// A card or a disc takes no longer files. The sound of the last pictures of a piece comes with the next one.
TEST(StitchedFiles, ThatWereOneRecordingPlayOnAtTheJoints) {
    struct {
        std::string name;
        std::vector<std::string> format;
        std::size_t unit;  // pieces consist of whole ones
    } const recordings[] = {
        {"00001.MTS", {"-c:v", "libx264", "-g", "12", "-c:a", "ac3", "-mpegts_m2ts_mode", "1"}, 6144},
        {"VTS_01_1.VOB", {"-target", "pal-dvd"}, 2048}};
    for (auto const& [name, format, unit] : recordings) {
        support::TempFolder const folder;
        std::vector<std::string> arguments{"-f", "lavfi", "-i", "testsrc2=d=9:s=720x576:r=25",
                                           "-f", "lavfi", "-i", "sine=d=9:sample_rate=48000"};
        arguments.insert(arguments.end(), format.begin(), format.end());
        std::string const all = support::ReadFile(support::MakeClip("whole-" + name, arguments));
        std::size_t const size = all.size() / 3 / unit * unit;
        StitchClip clip;
        for (std::size_t piece = 0; piece < 3; ++piece) {
            std::string const path = folder / std::to_string(piece) + name;
            support::WriteFile(path, all.substr(piece * size, piece < 2 ? size : all.npos));
            clip.AddFile(ToUTF16(path), {}, {}, true, true);
        }
        auto const group = Add(CreateMediaSource(clip), {{folder / "film.mp4"}, {folder / "part.mp4"}});
        BatchItemInfo info;
        info.rangeKind = kRange_Custom;
        info.ranges[kRange_Custom] = {Seconds(1), Seconds(7)};
        group->GetItemAt(1)->SetItemInfo(info);
        ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
        for (unsigned i : {0, 1}) EXPECT_EQ(Ending(group->GetItemAt(i)), "Done") << name;
        EXPECT_EQ(CountFrames(folder / "film.mp4"), 225) << name;
        EXPECT_EQ(CountFrames(folder / "part.mp4"), 150) << name;
        EXPECT_EQ(hosttest::Tones(folder / "film.mp4").substr(0, 89), std::string(89, 't')) << name;
    }
}

// The user removes a file behind his marks, or the clip gets shorter in another way.
TEST(StitchedFiles, EndWithTheClipWhenTheMarksLieBehindIt) {
    support::TempFolder const folder;
    StitchClip clip;
    for (int i = 0; i < 3; ++i) clip.AddFile(ToUTF16(TwoSeconds()), {}, {}, true, true);
    auto const source = Add(CreateMediaSource(clip), {{folder / "film.mp4"}});
    BatchItemInfo info;
    info.rangeKind = kRange_Custom;
    info.ranges[kRange_Custom] = {Seconds(1), Seconds(6)};
    source->GetItemAt(0)->SetItemInfo(info);
    clip.RemoveFile(1);
    source->SetStitchClip(clip);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    EXPECT_EQ(Ending(source->GetItemAt(0)), "Done");
    EXPECT_EQ(CountFrames(folder / "film.mp4"), 75);
}

// Copied from television, a film begins with sound that has no picture yet.
TEST(StitchedFiles, StayWholeWhenTheirPictureBeginsLater) {
    support::TempFolder const folder;
    std::string const film =
        support::MakeClip("late picture.mp4", {"-itsoffset", "0.4", "-i", TwoSeconds(), "-f", "lavfi", "-i",
                                               "sine=d=2.4", "-map", "0:v", "-map", "1:a", "-c:v", "copy"});
    StitchClip clip;
    for (int i = 0; i < 2; ++i) clip.AddFile(ToUTF16(film), {}, {}, true, true);
    EXPECT_NEAR(clip.MakeSequence(nullptr)->GetDuration().Seconds(), 4.8, 0.05);
}

// The last picture of a recorded screen stands while somebody talks.
TEST(Marks, MayLieWhereTheLastPictureStands) {
    support::TempFolder const folder;
    std::string const film = support::MakeClip(
        "last slide.mp4", {"-f", "lavfi", "-i", "testsrc2=d=1:s=320x180:r=25", "-f", "lavfi", "-i", "sine=d=5"});
    auto const output =
        Add(CreateMediaSource(ToUTF16(film), Seconds(2), Seconds(4), {}), {{folder / "film.mp4"}})->GetItemAt(0);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    EXPECT_EQ(Ending(output), "Done");
    EXPECT_EQ(CountFrames(folder / "film.mp4"), 50);
}
}  // namespace
