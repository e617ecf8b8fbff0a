/*
 * Encodes short clips through the encoder host and checks, by probing the finished films, which
 * tags, chapters and time codes arrive in them. Most tests build a TestJob on a generated clip,
 * change its options or metadata, give it with a preset to Encode and read the result with
 * ProbeFile. Text and Chapters turn a probe into strings that are easy to compare. The last test
 * encodes nothing and works on a metadata packet in memory.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/ExporterParams.h"
#include "platform/encoding/EncoderHost/SourceTags.h"
#include "tests/encoding/host_encode.h"
#include "tests/support/Clips.h"

namespace {
using namespace EncoderHost;
using namespace hosttest;
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;

// One frame at 25 pictures per second, in ticks. Twelve of them are 0.48 seconds, which is where
// the chapter tests expect their cue point.
constexpr std::int64_t kFrame = kTicksPerSecond / 25;

// One second with a title, a genre, a time code and two chapters of its own.
std::string TaggedClip() {
    support::TempFolder folder;
    support::WriteFile(folder / "tags",
                       ";FFMETADATA1\ntitle=Own title\ngenre=Drama\n"
                       "[CHAPTER]\nTIMEBASE=1/10\nSTART=0\nEND=5\ntitle=One\n"
                       "[CHAPTER]\nTIMEBASE=1/10\nSTART=5\nEND=10\ntitle=Two\n");
    // The tags come from the second input, the text file, because of "-map_metadata 1". The
    // streams are only copied, so nothing but the container's own data differs from the plain
    // clip.
    return support::MakeClip("tagged.mov", {"-i", support::PlainClip(), "-i", folder / "tags", "-map_metadata", "1",
                                            "-timecode", "10:00:00:00", "-c", "copy"});
}

std::string Text(Stream const& stream, std::string const& key) {
    // A missing tag gives the same "" as an empty one, so a test that expects "" accepts both.
    auto const found = stream.find("tag:" + key);
    return found == stream.end() ? "" : found->second;
}

std::vector<std::string> Chapters(Probe const& probe) {
    std::vector<std::string> chapters;
    // Four characters keep two decimals of a start below ten seconds: "0.480000" becomes "0.48". A
    // later start would lose one of them.
    for (Stream const& chapter : probe.chapters)
        chapters.push_back(Text(chapter, "title") + "@" + chapter.at("start_time").substr(0, 4));
    return chapters;
}

IPresetRef Film(char const* format = "quicktime") { return MakePreset(format, "", ""); }

TEST(TimeCode, IsTheOneOfTheOutput) {
    // The time and display are what the job asks for, and the last field is what the probe must
    // find. "" stands for no time code at all.
    struct Case {
        char const* video;
        TickTime time;
        TimeDisplay display;
        std::string written;
    };
    // 3610 seconds are 1 hour and 10 seconds. 1800 frames at 30 numbers a second are 00:01:00:00,
    // but drop frame skips the numbers 00 and 01 at that minute and so gets 00:01:00;02. Without a
    // valid time nothing is written, not even the 10:00:00:00 that the source carries.
    for (auto const& [video, time, display, written] : std::vector<Case>{
             {"rate=\"25\"", {3610 * kTicksPerSecond}, kTimeDisplay_25, "01:00:10:00"},
             {"rate=\"30000/1001\"", {kFrameRate_VideoNTSC.ticks * 1800}, kTimeDisplay_2997Drop, "00:01:00;02"},
             {"rate=\"30000/1001\"", {kFrameRate_VideoNTSC.ticks * 1800}, kTimeDisplay_2997NonDrop, "00:01:00:00"},
             {"rate=\"25\"", kTime_Invalid, kTimeDisplay_25, ""}}) {
        TestJob job(TaggedClip());
        // The film begins at frame 10 of the source, yet the expected time codes are not moved by
        // these ten frames: the time set is that of the first picture written.
        job.in = {10 * kFrame};
        job.out = {20 * kFrame};
        SetStartTimeCode(job.exporterParams, time, display);
        Probe const probe = ProbeFile(Encode(MakePreset("quicktime", video, ""), job));
        EXPECT_EQ(Text(probe.video, "timecode"), written);
    }
}

TEST(Tags, ComeFromTheSourceAndFromTheUser) {
    // Nothing is set by the user here, so title, genre and chapters can only come from the clip.
    TestJob plain(TaggedClip());
    Probe const copied = ProbeFile(Encode(Film("h264"), plain));
    EXPECT_EQ(Text(copied.format, "title"), "Own title");
    EXPECT_EQ(Text(copied.format, "genre"), "Drama");
    EXPECT_THAT(Chapters(copied), testing::ElementsAre("One@0.00", "Two@0.50"));

    TestJob edited(TaggedClip());
    SetMetadataTexts(edited.metadata, {u"Ö = 1; #2\\", u"two\nlines", u"", u"© us"});
    Probe const probe = ProbeFile(Encode(Film(), edited));
    // The expected title has one blank more than the text that was set, behind the closing
    // backslash.
    EXPECT_EQ(Text(probe.format, "title"), "Ö = 1; #2\\ ");
    EXPECT_EQ(Text(probe.format, "comment"), "two\nlines");
    EXPECT_EQ(Text(probe.format, "copyright"), "© us");
    EXPECT_EQ(Text(probe.format, "genre"), "Drama");
    // The QuickTime film carries the packet itself as a tag, next to the single tags.
    EXPECT_THAT(Text(probe.format, "xmp"), testing::HasSubstr("© us"));

    for (std::uint32_t const options : {std::uint32_t(kMetadata_Embed | kMetadata_ExcludeSource), std::uint32_t(0)}) {
        edited.metadataOptions = options;
        Probe const without = ProbeFile(Encode(Film("h264"), edited));
        EXPECT_EQ(Text(without.format, "genre"), "");
        EXPECT_EQ(Text(without.format, "copyright"), options ? "© us" : "");
    }
}

TEST(Tags, OfMP4AreAlsoAWholePacket) {
    TestJob job(TaggedClip());
    job.identifier = "urn:uuid:1234";
    std::string const film = Encode(Film("h264"), job);
    // FFprobe shows the packet of such a film only with "-export_xmp 1", so this test runs it
    // directly instead of using ProbeFile. The identifier proves that the packet is the one made
    // for this job.
    EXPECT_THAT(
        support::RunProgram({"ffprobe", "-v", "error", "-export_xmp", "1", "-show_entries", "format_tags", film}),
        testing::HasSubstr("urn:uuid:1234"));
    EXPECT_EQ(Text(ProbeFile(film).format, "title"), "Own title");
}

TEST(Tags, OfTheSourcesOwnFormatStayThere) {
    TestJob job(TaggedClip());
    Probe const probe = ProbeFile(Encode(Film("webm"), job));
    EXPECT_EQ(Text(probe.format, "title"), "Own title");
    // The brand describes the MOV container of the source and would be false in a WebM film. The
    // key is in capitals because FFmpeg writes Matroska tag names that way.
    EXPECT_EQ(Text(probe.format, "MAJOR_BRAND"), "");
}

// Ogg keeps them at its streams, where they speak of the stream alone in other films.
TEST(Tags, AreFoundWhereTheSourceKeepsThem) {
    using Strings = std::vector<std::string>;
    // Each source has a name and more options for FFmpeg. The last one gives its streams a title
    // of their own, which must not displace the title of the film.
    std::pair<std::string, Strings> const sources[] = {{"song.ogg", {"-vn"}},
                                                       {"song.opus", {"-vn"}},
                                                       {"film.ogv", {}},
                                                       {"silent.ogv", {"-an"}},
                                                       {"commentary.mkv", {"-metadata:s", "title=Commentary"}}};
    for (auto const& [name, options] : sources) {
        Strings arguments{"-i", support::PlainClip(), "-metadata", "title=Own title", "-metadata", "album=Own album"};
        arguments.insert(arguments.end(), options.begin(), options.end());
        TestJob job(support::MakeClip(name, arguments));
        // The songs have no picture, so they go to a sound format.
        Probe const probe =
            ProbeFile(Encode(name.starts_with("song") ? MakePreset("mp3", "-", "") : Film("h264"), job));
        EXPECT_EQ(Text(probe.format, "title"), "Own title") << name;
        EXPECT_EQ(Text(probe.format, "album"), "Own album") << name;
        // The texts are also read straight from the source file, without an encode, and must agree
        // with what the film got.
        EXPECT_EQ(ReadSourceTexts(job.sequence->GetMediaInfo()->path).title, u"Own title") << name;
    }
}

TEST(Tags, TemplatesDecideWhatStays) {
    TestJob job(TaggedClip());
    MF::BinaryData onlyTitle;
    // Only the presence of a field counts in a template, not its text: the film below gets "Own
    // title" and not "any".
    SetMetadataTexts(onlyTitle, {u"any", u"", u"", u""});
    support::WriteFile(job.folder / "title.xmp", std::string(onlyTitle.AsText()));
    // The job takes the path of the template, not its content, so the file must be written before
    // Encode.
    job.preservationRule = UTF8to16(job.folder / "title.xmp");
    Probe const preserved = ProbeFile(Encode(Film("h264"), job));
    EXPECT_EQ(Text(preserved.format, "title"), "Own title");
    EXPECT_EQ(Text(preserved.format, "genre"), "");

    // A template for what films carry counts also for texts of the source.
    job.exportTemplate.swap(job.preservationRule);
    Probe const written = ProbeFile(Encode(Film("h264"), job));
    EXPECT_EQ(Text(written.format, "title"), "Own title");
    EXPECT_EQ(Text(written.format, "genre"), "");

    // Now both templates apply and the user has texts as well. His title replaces that of the
    // source, while his comment is dropped because the template has none.
    SetMetadataTexts(job.metadata, {u"New", u"secret", u"", u""});
    job.preservationRule = job.exportTemplate;
    Probe const exported = ProbeFile(Encode(Film("h264"), job));
    EXPECT_EQ(Text(exported.format, "title"), "New");
    EXPECT_EQ(Text(exported.format, "comment"), "");
}

TEST(Tags, StandBesideTheFilmOnRequest) {
    TestJob job(TaggedClip());
    job.metadataOptions = kMetadata_Sidecar;
    Ref<IEncoder> encoder;
    ASSERT_EQ(CreateEncoderForPreset(Film("h264"), encoder), 0);
    job.outputPath = u"/tmp/out.mp4";
    EncodeCommand command;
    // No film is encoded here. The packet must be on the disk as soon as GetCommand returns, since
    // the next line reads it.
    ASSERT_EQ(encoder->GetCommand(job, command), 0);
    std::string const packet = support::ReadFile(UTF16to8(command.sidecar.FullPath()));
    EXPECT_EQ(GetMetadataTexts({packet.data(), packet.size()}).title, u"Own title");
    job.metadataOptions = kMetadata_Embed;
    // The same command is filled a second time, so the sidecar path of the first call must be
    // cleared and not just left alone.
    ASSERT_EQ(encoder->GetCommand(job, command), 0);
    EXPECT_EQ(command.sidecar.FullPath(), u"");
}

// Else the film would come out without them, and count as done.
TEST(Tags, ThatTheDiskDoesNotTakeEndTheJob) {
    TestJob job(support::PlainClip());
    SetMetadataTexts(job.metadata, {u"Title", u"", u"", u""});
    // Each write to /dev/full fails as on a full disk. The link has to be in place before Encode,
    // so that the tags written to tags.txt end up there.
    std::filesystem::create_symlink("/dev/full", UTF16to8(job.workFolder.FullPath()) + "/tags.txt");
    EXPECT_THROW(Encode(Film("h264"), job), qelcore::filesupport::file_exception);
}

TEST(Chapters, AreTheUsersOrElseThoseOfTheSource) {
    TestJob job(TaggedClip());
    // The points are not in order of time, and the film lasts one second. Expected are "a" first,
    // then "b = [x]" at 12 / 25 = 0.48, where the five extra ticks do not show, and nothing of
    // "late" at five seconds. The chapters of the source give way to them.
    SetCuePoints({{{kFrame * 12 + 5}, u"b = [x]"}, {{}, u"a"}, {{kTicksPerSecond * 5}, u"late"}}, job.exporterParams,
                 FrameRate::FromFraction(25, 1));
    for (char const* format : {"h264", "webm"})
        EXPECT_THAT(Chapters(ProbeFile(Encode(Film(format), job))), testing::ElementsAre("a@0.00", "b = [x]@0.48"));
    // Also when the first one begins later, in a film that says nothing else about itself.
    TestJob bare(support::PlainClip());
    bare.metadataOptions = 0;
    // With the first point at 0.48, a chapter without a title is expected to fill the time from
    // 0.00 up to it.
    SetCuePoints({{kFrame * 12, u"b"}}, bare.exporterParams, FrameRate::FromFraction(25, 1));
    for (char const* format : {"h264", "webm"})
        EXPECT_THAT(Chapters(ProbeFile(Encode(Film(format), bare))), testing::ElementsAre("@0.00", "b@0.48"));
    // What the user has set outlives the next look at the sequence.
    SetMarkersFromXMP(job.exporterParams, {}, {kTicksPerSecond}, job.sequence, true);
    // All three are still there, also the one past the end: it is left out of the film but not
    // removed from the parameters.
    EXPECT_EQ(GetCuePoints(job.exporterParams).size(), 3u);
    // With empty parameters nothing of the user stands in the way, so the same call now leads to
    // the chapters of the source.
    job.exporterParams = {};
    SetMarkersFromXMP(job.exporterParams, {}, {kTicksPerSecond}, job.sequence, true);
    EXPECT_THAT(Chapters(ProbeFile(Encode(Film(), job))), testing::ElementsAre("One@0.00", "Two@0.50"));
}

// Where pictures are stored out of their order, and in sounds, the reading begins a little before the mark.
TEST(Chapters, OfAMarkedStretchBeginWhereTheyAreSeen) {
    support::TempFolder const folder;
    support::WriteFile(folder / "chapters.txt",
                       ";FFMETADATA1\n[CHAPTER]\nTIMEBASE=1/10\nSTART=0\nEND=10\ntitle=One\n"
                       "[CHAPTER]\nTIMEBASE=1/10\nSTART=10\nEND=15\ntitle=Two\n"
                       "[CHAPTER]\nTIMEBASE=1/10\nSTART=15\nEND=20\ntitle=Three\n");
    std::pair<std::string, IPresetRef> const cases[] = {{"film.mp4", Film()}, {"sound.m4a", MakePreset("aac", "-", "")}};
    for (auto const& [name, preset] : cases) {
        support::RunProgram({"ffmpeg", "-v", "error", "-f", "lavfi", "-i",
                             name == "film.mp4" ? "testsrc2=d=2:s=64x36:r=25,format=yuv420p" : "sine=d=2", "-i",
                             folder / "chapters.txt", "-map_metadata", "1", folder / name});
        TestJob job(folder / name);
        // The stretch runs from 1 to 2 seconds. "Two" starts at 1.0 and becomes 0.00, "Three" at
        // 1.5 becomes 0.50. "One" ends exactly at the mark and must not appear, even if reading
        // starts a little earlier.
        job.in = TickTime::FromSeconds(1);
        job.out = TickTime::FromSeconds(2);
        EXPECT_THAT(Chapters(ProbeFile(Encode(preset, job))), testing::ElementsAre("Two@0.00", "Three@0.50")) << name;
    }
}

TEST(MetadataPacket, IsUnderstoodWhoeverWroteIt) {
    // Prefixes and namespaces are not the usual ones, so the title is found only if the names of
    // the elements themselves count.
    std::string const foreign =
        "<?xpacket begin='' id='x'?><x:meta xmlns:x='m'><r:RDF xmlns:r='r'><r:Description xmlns:d='d'>"
        "<d:title><r:Alt><r:li>Theirs</r:li></r:Alt></d:title><d:other>kept</d:other></r:Description></r:RDF></x:meta>";
    MF::BinaryData packet(foreign.data(), foreign.size());
    EXPECT_EQ(GetMetadataTexts(packet).title, u"Theirs");
    // An empty text removes the title that was there. The element "other", which the four texts do
    // not cover, must survive, so the packet is changed in place and not written anew.
    SetMetadataTexts(packet, {u"", u"Ours", u"", u""});
    EXPECT_EQ(GetMetadataTexts(packet).title, u"");
    EXPECT_EQ(GetMetadataTexts(packet).comment, u"Ours");
    EXPECT_THAT(std::string(packet.AsText()), testing::HasSubstr("kept"));

    PropagateInternalPropertiesToXMP(packet, {{42 * kTicksPerSecond}});
    TickTime time;
    bool dropFrame = true;
    EXPECT_TRUE(GetStartTimeCode(packet, time, dropFrame));
    EXPECT_EQ(time.ticks, 42 * kTicksPerSecond);
    for (std::string const broken : {"", "<", "<!DOCTYPE a><a/>", "text"}) {
        // The empty case is passed as a null pointer of size zero, as for a packet that was never
        // filled. For all four, the readers report nothing found instead of throwing.
        MF::BinaryData data(broken.empty() ? nullptr : broken.data(), broken.size());
        EXPECT_FALSE(GetStartTimeCode(data, time, dropFrame));
        EXPECT_EQ(GetMetadataTexts(data).title, u"");
        EXPECT_TRUE(GetCuePoints(data).empty());
    }
}
}  // namespace
