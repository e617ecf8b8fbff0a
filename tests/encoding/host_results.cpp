/*
 * Checks that an encoded result keeps the colours, sound, shape and labels that its source leads
 * one to expect. A test makes a clip with ffmpeg's generators or takes a ready one, puts it into a
 * TestJob and runs Encode with a preset. It then reads the result back, through ffprobe for what
 * the file says and by decoding pixels or tones for what it holds. Colours are compared by a chart
 * of six patches, which becomes an ordinary picture, a lossless film or a film in BT.2020, and
 * finally a list of numbers.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Forecast.h"
#include "tests/encoding/host_encode.h"
#include "tests/support/Clips.h"

// What people expect of a result without asking for it.
namespace {
using namespace EncoderHost;
using namespace hosttest;
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;
using support::MakeClip;
using Strings = std::vector<std::string>;

// Gives the arguments for one generated input. The place of a call in a sum is the input's number
// for "-map": in Lavfi(a) + Lavfi(b) the first is 0 and the second 1.
Strings Lavfi(std::string const& graph) { return {"-f", "lavfi", "-i", graph}; }
Strings operator+(Strings a, Strings const& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

// The file, or the first picture of a sequence.
std::string EncodeFirst(IPresetRef const& preset, TestJob& job) {
    // For a sequence, Encode gives a name without a number, and no file is called that: "out.png"
    // has to become "out_00001.png". The dot is searched from the end, so dots in folder names
    // don't matter.
    std::string path = Encode(preset, job);
    if (!std::filesystem::exists(path)) path.insert(path.rfind('.'), "_00001");
    return path;
}

// Has to agree with the colours in the chart, its "hstack=6" and the "scale=6:1" of PatchesOf,
// which are not derived from it.
constexpr int kPatches = 6;
// Six patches of 64 columns make 384x192, and 0.08 s at 25 a second are two frames. The shape is
// 2:1, wider than 16:9, so bars in such a frame would lie above and below, and the middle row
// still crosses all patches.
std::string const kChart =
    "color=white:s=64x192:r=25:d=0.08[a];color=0xdcb48c:s=64x192:r=25:d=0.08[b];"
    "color=0xc83c32:s=64x192:r=25:d=0.08[c];color=0x3ca050:s=64x192:r=25:d=0.08[d];"
    "color=0x3250b4:s=64x192:r=25:d=0.08[e];color=gray:s=64x192:r=25:d=0.08[f];"
    "[a][b][c][d][e][f]hstack=6";

// Red, green and blue in the middle of each patch.
std::vector<int> PatchesOf(std::string const& path) {
    // Scaling to 6x1 without blending leaves one pixel for each patch whatever the size of the
    // result, so it can be compared with the chart. Three bytes a pixel make 18 numbers, found at
    // 3 * patch + channel: 3 * 3 + 1 is the green of the fourth patch.
    std::string const pixels = support::RunProgram({"ffmpeg", "-v", "error", "-i", path, "-frames:v", "1", "-vf",
                                                    "format=rgb24,scale=6:1:flags=neighbor", "-f", "rawvideo", "-"});
    // Plain char may be signed, and 0xdc would then be -36 instead of 220.
    return {reinterpret_cast<unsigned char const*>(pixels.data()),
            reinterpret_cast<unsigned char const*>(pixels.data()) + pixels.size()};
}

std::string HDRChart(std::string const& curve) {
    // The chart is labelled as BT.709 first, so that zscale knows what it converts from. It then
    // goes to linear light in floats, and from there to BT.2020 with the wanted curve. The same
    // npl in both steps keeps white at 203 cd/m². x265 adds no loss of its own. The curve is in
    // the name, so the films don't share a file.
    return MakeClip(
        "chart-" + curve + ".mp4",
        Lavfi(kChart) + Strings{"-vf",
                                "scale=out_color_matrix=bt709:out_range=limited,format=yuv444p16,"
                                "setparams=colorspace=bt709:color_primaries=bt709:color_trc=bt709,"
                                "zscale=t=linear:npl=203,format=gbrpf32le,"
                                "zscale=p=bt2020:m=bt2020nc:r=limited:npl=203:t=" +
                                    curve,
                                "-pix_fmt", "yuv420p10le", "-c:v", "libx265", "-tag:v", "hvc1", "-x265-params",
                                "log-level=error:lossless=1:max-cll=1000,400:master-display="
                                "G(13250,34500)B(7500,3000)R(34000,16000)WP(15635,16450)L(10000000,50)"});
}

// What the file says about its first picture.
std::string FirstFrameOf(std::string const& path) {
    // The interval ends after one packet, so the rest of the film isn't read. Mastering and light
    // level data are printed with the frame, where callers search for their words.
    return support::RunProgram(
        {"ffprobe", "-v", "error", "-show_frames", "-read_intervals", "%+#1", "-of", "compact", path});
}

TEST(HDRFilm, KeepsItsColoursWhereTheResultCannotSayThatItIsOne) {
    std::vector<int> const original = PatchesOf(MakeClip("chart.png", Lavfi(kChart) + Strings{"-frames:v", "1"}));
    // Pointwise also agrees on two empty lists, so without this a chart that gave no pixels could
    // let the checks below pass.
    ASSERT_EQ(original.size(), 3u * kPatches);
    auto const check = [&](std::string const& film, char16_t const* preset) {
        TestJob job(film);
        std::string const path = EncodeFirst(SystemPreset(preset), job);
        EXPECT_THAT(PatchesOf(path), testing::Pointwise(testing::DoubleNear(5), original))
            << film << " as " << UTF16to8(preset);
        // A screen for HDR would show it as one.
        EXPECT_THAT(FirstFrameOf(path), testing::Not(testing::HasSubstr("max_"))) << film << " as " << UTF16to8(preset);
    };
    std::string const film = HDRChart("smpte2084");
    std::string const clear = MakeClip(
        "chart-alpha.mov", {"-i", film, "-vf", "format=yuva444p10le", "-c:v", "prores_ks", "-profile:v", "4444"});
    check(HDRChart("arib-std-b67"), u"PNG Sequence");
    check(clear, u"PNG Sequence");
    check(clear, u"High Quality");
    // A preset for ten bits is among them: depth alone does not make a result one that can say it
    // is HDR.
    for (char16_t const* preset : {u"PNG Sequence", u"JPEG Sequence", u"DPX Sequence 10-bit", u"Small Animation",
                                   u"DVD PAL Widescreen", u"1080i 25 MPEG-2 422", u"DNxHR HQ", u"High Quality"})
        check(film, preset);
}

// Films for UHD television have its colours also without HDR.
TEST(WideColours, BecomeThoseOfOrdinaryResults) {
    std::vector<int> const original = PatchesOf(MakeClip("chart.png", Lavfi(kChart) + Strings{"-frames:v", "1"}));
    // This curve is an ordinary one, so it is the wide primaries and the matrix that have to be
    // converted here.
    std::string const film = HDRChart("bt2020-10");
    for (char16_t const* preset : {u"PNG Sequence", u"High Quality"}) {
        TestJob job(film);
        EXPECT_THAT(PatchesOf(EncodeFirst(SystemPreset(preset), job)),
                    testing::Pointwise(testing::DoubleNear(5), original))
            << UTF16to8(preset);
    }
}

TEST(HDRFilm, StaysOneInTenBits) {
    for (char16_t const* preset : {u"2160p Ultra HD HEVC 10-bit", u"ProRes 422", u"DNxHR HQX 10-bit"}) {
        TestJob job(HDRChart("smpte2084"));
        std::string const path = Encode(SystemPreset(preset), job);
        Stream const video = ProbeFile(path).video;
        EXPECT_EQ(video.at("color_transfer"), "smpte2084") << UTF16to8(preset);
        EXPECT_EQ(video.at("color_primaries"), "bt2020") << UTF16to8(preset);
        if (video.at("codec_name") != "hevc") continue;
        std::string const frame = FirstFrameOf(path);
        // These are the numbers that HDRChart gave to x265. The red point counts in steps of
        // 1/50000, so 34000 is 0.68, and luminance in steps of 1/10000 cd/m², so 10000000 is 1000
        // cd/m².
        EXPECT_THAT(frame, testing::HasSubstr("red_x=34000/50000"));
        EXPECT_THAT(frame, testing::HasSubstr("max_luminance=10000000/10000"));
        EXPECT_THAT(frame, testing::HasSubstr("max_content=1000"));
        EXPECT_THAT(frame, testing::HasSubstr("max_average=400"));
    }
}

TEST(HDRFilm, StandsBesideOthersInASequence) {
    auto const info = [](std::string const& path) {
        BE::IMediaInfoRef read;
        EXPECT_EQ(BE::ReadMediaInfo(UTF8to16(path), read), 0) << path;
        return read;
    };
    std::string const chart = MakeClip("chart.mkv", Lavfi(kChart) + Strings{"-c:v", "ffv1"});
    BE::SequenceCut const hdr{UTF8to16(HDRChart("smpte2084")), {}, {kTicksPerSecond / 25}};
    BE::SequenceCut const other{UTF8to16(chart), {}, {kTicksPerSecond / 25}};
    std::vector<int> const original = PatchesOf(chart);
    // The sequence gets its media info from its first cut, so both orders are needed: one starts
    // with the HDR film, the other with the ordinary one. Each cut is a single frame.
    for (auto const& cuts : {std::vector{hdr, other}, std::vector{other, hdr}}) {
        TestJob job(BE::SequenceFactory::CreateSequence(u"Film", info(UTF16to8(cuts.front().path)), cuts));
        std::string const film = Encode(MakePreset("hevc", "profile=\"main10\" quality=\"4\"", ""), job);
        TestJob pictures(film);
        std::string path = EncodeFirst(SystemPreset(u"PNG Sequence"), pictures);
        EXPECT_THAT(PatchesOf(path), testing::Pointwise(testing::DoubleNear(7), original));
        // Changes the last 1 of the name in place, so "_00001.png" becomes "_00002.png", the
        // picture from the second cut.
        EXPECT_THAT(PatchesOf(path.replace(path.rfind('1'), 1, "2")),
                    testing::Pointwise(testing::DoubleNear(7), original));
    }
}

TEST(DVDPreset, GivesWhatDiscsAreMadeFrom) {
    for (std::string const system : {"PAL", "NTSC"}) {
        TestJob job(support::PlainClip());
        std::string const path = Encode(SystemPreset(UTF8to16("DVD " + system + " Widescreen")), job);
        // bash takes the first word after the script as $0, so $0 is the television system, $1 the
        // folder for the disc and $2 the film. The messages come on stderr, so 2>&1 is needed to
        // find a warning among them.
        std::string const said = support::RunProgram(
            {"bash", "-c", "VIDEO_FORMAT=$0 dvdauthor -o $1 -t $2 2>&1", system, job.folder / "disc", path});
        EXPECT_THAT(said, testing::Not(testing::HasSubstr("WARN"))) << system;
        EXPECT_GT(std::filesystem::file_size(job.folder / "disc/VIDEO_TS/VTS_01_1.VOB"), 0u) << system;
    }
}

TEST(Sound, IsTheOneThatPlayersWouldPlay) {
    std::string const picture = "testsrc2=d=0.5:s=320x180:r=25", silence = "anullsrc=cl=mono:d=0.5",
                      tone = "sine=d=0.5:sample_rate=48000";
    Strings const all{"-map", "0", "-map", "1", "-map", "2", "-c:v", "libx264", "-preset", "ultrafast"};
    struct Case {
        std::string name;
        Strings clip;
        std::string channels, tones;
    };
    // One sound track is silent and the other has a tone, so the letters tell which was taken. A
    // single channel tells that the two were not joined into stereo.
    for (auto const& [name, clip, channels, tones] : std::vector<Case>{
             {"dubbed.mkv",
              Lavfi(silence) + Lavfi(tone) + all + Strings{"-disposition:a:0", "0", "-disposition:a:1", "default"}, "1",
              "tttt"},
             // The comment on an old film is not its right channel, however it is stored.
             {"commented.mkv", Lavfi(tone) + Lavfi(silence) + all + Strings{"-c:a", "ac3"}, "1", "tttt"},
             {"commented-master.mkv",
              Lavfi(tone) + Lavfi(silence) + all + Strings{"-c:a", "pcm_s16le", "-disposition:a:1", "comment"}, "1",
              "tttt"}}) {
        TestJob job(MakeClip(name, Lavfi(picture) + clip));
        std::string const path = Encode(MakePreset("h264", "", ""), job);
        EXPECT_EQ(ProbeFile(path).audio.at("channels"), channels) << name;
        EXPECT_EQ(Tones(path).substr(0, 4), tones) << name;
    }
}

TEST(Sound, StaysSurroundInHighQuality) {
    std::string const film = MakeClip("surround.mkv", Lavfi("testsrc2=d=0.2:s=320x180:r=25") +
                                                          Lavfi("aevalsrc=0.1|0.1|0.1|0.1|0.1|0.1:c=5.1:d=0.2") +
                                                          Strings{"-c:v", "libx264", "-c:a", "ac3"});
    for (char16_t const* preset : {u"High Quality", u"High Quality HEVC", u"VP9 High Quality", u"AV1 High Quality"}) {
        TestJob job(film);
        EXPECT_EQ(ProbeFile(Encode(SystemPreset(preset), job)).audio.at("channels"), "6") << UTF16to8(preset);
    }
}

TEST(Sound, OfMoreSpeakersStaysAndIsForetold) {
    std::string const film = MakeClip(
        "eight.wav", Lavfi("aevalsrc=0.1|0.1|0.1|0.1|0.1|0.1|0.1|0.1:c=7.1:d=0.2") + Strings{"-c:a", "pcm_s16le"});
    for (char const* format : {"h264", "quicktime", "webm"}) {
        TestJob job(film);
        IPresetRef const preset = MakePreset(format, "", "");
        EXPECT_EQ(GetForecast(preset, *job.sequence->GetMediaInfo(), nullptr).channels, 8) << format;
        EXPECT_EQ(ProbeFile(Encode(preset, job)).audio.at("channels"), "8") << format;
    }
}

TEST(Sound, GoesOnAfterTheLastPicture) {
    // The sound lasts 0.7 s and the picture 0.4 s. As Tones gives a letter for each tenth of a
    // second, a result cut off with its picture would show four instead of seven.
    std::string const film = MakeClip("long-end.mov", Lavfi("testsrc2=d=0.4:s=320x180:r=25") + Lavfi("sine=d=0.7") +
                                                          Strings{"-c:v", "libx264", "-c:a", "pcm_s16le"});
    for (char const* format : {"mxf", "h264"}) {
        TestJob job(film);
        EXPECT_EQ(Tones(Encode(MakePreset(format, "", ""), job)).substr(0, 7), "ttttttt") << format;
    }
}

TEST(Album, KeepsItsCover) {
    for (std::string const extension : {"mp3", "flac", "m4a"}) {
        std::string const song = MakeClip(
            "album." + extension,
            Lavfi("sine=d=0.4") + Lavfi("testsrc2=s=64x64:r=1:d=1") +
                Strings{"-map", "0", "-map", "1", "-frames:v", "1", "-c:v", "png", "-disposition:v", "attached_pic"});
        for (char16_t const* preset : {u"MP3 320 kbps", u"AAC 256 kbps"}) {
            TestJob job(song);
            // The marks leave 0.2 s of sound. The cover is a single picture at the very start,
            // before the first mark, and has to come through all the same.
            job.in = {kTicksPerSecond / 10};
            job.out = {kTicksPerSecond * 3 / 10};
            Probe const probe = ProbeFile(Encode(SystemPreset(preset), job));
            EXPECT_EQ(probe.video.at("disposition:attached_pic"), "1") << extension << " as " << UTF16to8(preset);
            EXPECT_EQ(probe.video.at("width"), "64");
            EXPECT_NEAR(std::stod(probe.audio.at("duration")), 0.2, 0.06);
        }
        // A cover counts as metadata of the source, so excluding those must leave no video stream
        // at all.
        TestJob job(song);
        job.metadataOptions = kMetadata_Embed | kMetadata_ExcludeSource;
        EXPECT_TRUE(ProbeFile(Encode(SystemPreset(u"MP3 320 kbps"), job)).video.empty());
    }
}

TEST(Picture, KeepsItsShape) {
    IPresetRef const box = MakePreset("h264", "width=\"320\" height=\"180\" fit=\"inside\"", ""),
                     frame = MakePreset("h264", "width=\"320\" height=\"180\"", ""),
                     png = SystemPreset(u"PNG Sequence"), disc = MakePreset("mpeg2", "", "");
    struct Case {
        std::string source;  // size, shape of the pixels
        IPresetRef preset;
        std::string size;
    };
    // An upright picture turns the box to 180x320. 640x480 is limited by its height and becomes
    // 240x180, while 64x36 is enlarged only where the frame is fixed. With pixels of 64/45, 720
    // columns are 1024 wide. 1000x60 would give 320x19.2, which becomes the even 20.
    for (auto const& [source, preset, size] : std::vector<Case>{{"360x640,setsar=1", box, "180x320"},
                                                                {"640x480,setsar=1", box, "240x180"},
                                                                {"64x36,setsar=1", box, "64x36"},
                                                                {"720x576,setsar=64/45", box, "320x180"},
                                                                {"64x36,setsar=1", frame, "320x180"},
                                                                {"720x576,setsar=64/45", png, "1024x576"},
                                                                {"320x240,setsar=2", disc, "640x240"},
                                                                {"1000x60,setsar=1", box, "320x20"}}) {
        TestJob job(MakeClip("shape-" + std::to_string(std::hash<std::string>()(source)) + ".mkv",
                             Lavfi("color=white:r=25:d=0.08:s=" + source) + Strings{"-c:v", "ffv1"}));
        std::string const path = EncodeFirst(preset, job);
        Stream const video = ProbeFile(path).video;
        EXPECT_EQ(video.at("width") + "x" + video.at("height"), size) << source;
        EXPECT_EQ(video.at("sample_aspect_ratio"), "1:1") << source;
        // No black bars.
        EXPECT_EQ(Colours(path).front(), 'w') << source;
    }
}

// Whoever checks films for broadcast sends them back otherwise. The last codec has no word for other colours.
TEST(Picture, OfHighDefinitionHasItsColours) {
    std::string const old = MakeClip(
        "old.mkv",
        Lavfi("color=0x00c000:s=720x576:r=25:d=0.08") +
            Strings{"-vf", "scale=out_color_matrix=bt601,setparams=colorspace=bt470bg", "-pix_fmt", "yuv420p"});
    for (char16_t const* preset :
         {u"1080i 25 MPEG-2 422", u"1080p 25 MPEG-2", u"1080i 25 H.264", u"1080p 25 ProRes 422 HQ", u"DNxHR HQ"}) {
        TestJob job(old);
        std::string const path = Encode(SystemPreset(preset), job);
        Stream const video = ProbeFile(path).video;
        EXPECT_EQ(video.at("color_space"), "bt709") << UTF16to8(preset);
        // The fourth patch lies just right of the middle, where bars at the sides don't reach. If
        // only the label were changed and the old values kept, green would come out near 162
        // instead of 192.
        EXPECT_NEAR(PatchesOf(path).at(3 * 3 + 1), 0xc0, 5) << UTF16to8(preset);
    }
}

// Other programs, and this one, go by what the file says before its first picture.
TEST(Picture, SaysWhichOfItsFieldsComesFirst) {
    for (char const* format : {"h264", "mpeg2", "quicktime"})
        for (std::string const fields : {"upper", "lower"}) {
            TestJob job(support::PlainClip());
            std::string const path = Encode(MakePreset(format, "fields=\"" + fields + "\"", ""), job);
            // Only the first letter is compared, the field that is coded first, so "tt" and "tb"
            // both count as upper.
            EXPECT_EQ(ProbeFile(path).video.at("field_order").front(), fields == "upper" ? 't' : 'b') << format;
        }
}

// Whoever finds one of the three words looks for the other two.
TEST(Picture, SaysAllOfItsColours) {
    struct Case {
        std::string size;
        IPresetRef preset;
        std::string primaries, transfer;
    };
    // The clips carry no colour words of their own, and the size of the result decides. From the
    // same 1280x720 film the DVD presets give the colours of PAL or NTSC and plain H.264 those of
    // high definition.
    for (auto const& [size, preset, primaries, transfer] :
         std::vector<Case>{{"1280x720", SystemPreset(u"DVD PAL Widescreen"), "bt470bg", "smpte170m"},
                           {"1280x720", SystemPreset(u"DVD NTSC Widescreen"), "smpte170m", "smpte170m"},
                           {"1280x720", MakePreset("h264", "", ""), "bt709", "bt709"},
                           {"720x576", MakePreset("h264", "", ""), "bt470bg", "smpte170m"}}) {
        TestJob job(MakeClip("untold-" + size + ".mkv",
                             Lavfi("testsrc2=r=25:d=0.08:s=" + size) + Strings{"-pix_fmt", "yuv420p"}));
        Stream const video = ProbeFile(Encode(preset, job)).video;
        EXPECT_EQ(video.at("color_primaries"), primaries) << size;
        EXPECT_EQ(video.at("color_transfer"), transfer) << size;
    }
}
}  // namespace
