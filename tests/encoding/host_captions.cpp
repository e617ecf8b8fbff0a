/*
 * Makes a film with two subtitle tracks, encodes it with presets of several formats and reads the
 * tracks back out of the result as text. Film gives the source, a TestJob holds the range or the
 * caption switch, Encode turns preset and job into a file, and Captions flattens one track of it
 * to a single line. Comparing that line exactly covers times, texts and order at once.
 */
#include <gmock/gmock.h>

#include <regex>

#include "platform/core/qelcore/Text.h"
#include "tests/encoding/host_encode.h"
#include "tests/support/Clips.h"

namespace {
using namespace EncoderHost;
using namespace hosttest;
using qelcore::utility::UTF8to16;

constexpr TickTime Seconds(double seconds) { return {std::int64_t(seconds * kTicksPerSecond)}; }

// Four seconds with subtitles in two languages.
std::string Film() {
    support::TempFolder folder;
    support::WriteFile(folder / "eng.srt",
                       "1\n00:00:00,500 --> 00:00:01,500\nOne\n\n2\n00:00:02,000 --> 00:00:03,500\nTwo\n\n");
    support::WriteFile(folder / "deu.srt", "1\n00:00:00,500 --> 00:00:01,500\nEins\n\n");
    std::vector<std::string> arguments{"-f", "lavfi", "-i", "testsrc2=d=4:s=320x180:r=25[out0];sine=d=4[out1]"};
    for (char const* texts : {"eng.srt", "deu.srt"}) arguments.insert(arguments.end(), {"-i", folder / texts});
    // Left to itself ffmpeg would take at most one subtitle track, so each input is mapped. Input
    // 0 brings picture and sound, hence the subtitles become streams 2 and 3.
    for (char const* input : {"0", "1", "2"}) arguments.insert(arguments.end(), {"-map", input});
    return support::MakeClip("subtitled.mkv", arguments);
}

// "00:00:00,5 --> 00:00:01,5 One; ": in tenths, since some sound codecs begin a little before the film.
std::string Captions(std::string const& path, char const* track) {
    // With bash -c the path arrives as $0 and the track as $1. A track that does not exist gives
    // an empty text: the question mark lets the map match nothing, and true hides that ffmpeg then
    // fails.
    std::string const lines = support::RunProgram(
        {"bash", "-c", "ffmpeg -v error -i \"$0\" -map 0:s:$1? -f srt - 2>/dev/null || true", path, track});
    return std::regex_replace(lines, std::regex("[0-9]+\n([0-9:]+,[0-9])[0-9]+ --> ([0-9:]+,[0-9])[0-9]+\n(.*)\n\n"),
                              "$1 --> $2 $3; ");
}

TEST(Captions, StayInStepWithTheFilm) {
    std::string const film = Film();
    std::string const whole = "00:00:00,5 --> 00:00:01,5 One; 00:00:02,0 --> 00:00:03,5 Two; ";
    for (char const* format : {"h264", "quicktime", "webm"}) {
        TestJob job(film);
        std::string const result = Encode(MakePreset(format, "", ""), job);
        EXPECT_EQ(Captions(result, "0"), whole) << format;
        EXPECT_EQ(Captions(result, "1"), "00:00:00,5 --> 00:00:01,5 Eins; ") << format;
        EXPECT_NEAR(std::stod(ProbeFile(result).format.at("duration")), 4, 0.1) << format;
    }
    // From 1 s to 3 s: One (0.5 to 1.5) loses its first half and starts at 0, Two (2 to 3.5) moves
    // to 1 and is cut at 2, where the range ends.
    TestJob stretch(film);
    stretch.in = Seconds(1);
    stretch.out = Seconds(3);
    EXPECT_EQ(Captions(Encode(MakePreset("h264", "", ""), stretch), "0"),
              "00:00:00,0 --> 00:00:00,5 One; 00:00:01,0 --> 00:00:02,0 Two; ");

    BE::IMediaInfoRef form;
    ASSERT_EQ(BE::ReadMediaInfo(UTF8to16(film), form), 0);
    // The film is the second clip and starts at 1 s, so One moves from 0.5 to 1.5 and ends with
    // its clip at 2 instead of 2.5.
    TestJob stitched(BE::SequenceFactory::CreateSequence(
        u"Stitched", form,
        {{UTF8to16(support::PlainClip()), kTime_Zero, Seconds(1)}, {UTF8to16(film), kTime_Zero, Seconds(1)}}));
    EXPECT_EQ(Captions(Encode(MakePreset("h264", "", ""), stitched), "0"), "00:00:01,5 --> 00:00:02,0 One; ");
}

// Else players would begin with another language than they do with the source.
TEST(Captions, KeepTheirNamesAndMarks) {
    std::string const film = support::MakeClip(
        "marked.mkv", {"-i", Film(), "-map", "0", "-c", "copy", "-metadata:s:a", "language=fra", "-metadata:s:s:0",
                       "title=Signs", "-metadata:s:s:0", "language=eng", "-metadata:s:s:1", "language=deu",
                       "-disposition:s:0", "forced", "-disposition:s:1", "default"});
    struct {
        char const *format, *title;
    } const cases[] = {{"h264", "handler_name=Signs"}, {"webm", "title=Signs"}};
    for (auto const& [format, title] : cases) {
        TestJob job(film);
        std::string const result = Encode(MakePreset(format, "", ""), job);
        std::string const tracks = support::RunProgram(
            {"ffprobe", "-v", "error", "-select_streams", "s", "-show_entries",
             "stream=index:stream_disposition=default,forced:stream_tags=language,title,handler_name", "-of",
             "compact=nk=0:p=0", result});
        // The dots between the fields stand for the | that ffprobe prints there, which would mean
        // "or" in the pattern.
        EXPECT_THAT(tracks, testing::MatchesRegex("index=2.disposition:default=0.disposition:forced=1.*language=eng.*" +
                                                  std::string(title) +
                                                  "\nindex=3.disposition:default=1.disposition:"
                                                  "forced=0.*language=deu.*\n"))
            << format;
        EXPECT_EQ(ProbeFile(result).audio["tag:language"], "fra") << format;
    }
}

TEST(Captions, AreLeftOutWhereTheyCannotGo) {
    struct Case {
        char const* format;
        bool captions;
    };
    // H.264 can carry captions, so there the switch in the job has to drop them. The others have
    // it on and must still encode without an error.
    for (auto const& [format, captions] :
         {Case{"mxf", true}, Case{"mpeg2", true}, Case{"wav", true}, Case{"h264", false}}) {
        TestJob job(Film());
        job.captions = captions;
        EXPECT_EQ(Captions(Encode(MakePreset(format, "", ""), job), "0"), "") << format;
    }
}
}  // namespace
