/*
 * Feeds the encoder with unusual sources and checks that picture, sound and timing come out right,
 * or that the expected error is given. Clips are made with ffmpeg, some by joining files byte by
 * byte, and reach a TestJob as a file, a list of cuts, still pictures or an editor's project.
 * Encode gives the path of the result. Colours turns its pictures into letters and Tones its sound
 * into one letter for each tenth of a second, so that a whole film can be compared with a short
 * text. Cuts and marks mostly count in kFrame, a 25th of a second.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>

#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "tests/encoding/host_encode.h"
#include "tests/support/Clips.h"

namespace {
using namespace EncoderHost;
using namespace hosttest;
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;
using support::MakeClip;

constexpr std::int64_t kFrame = kTicksPerSecond / 25;
using Strings = std::vector<std::string>;

Strings Lavfi(std::string const& graph) { return {"-f", "lavfi", "-i", graph}; }
// The left side is a copy, so lists that are shared between cases, such as the options for a
// codec, stay unchanged when something is added to them.
Strings operator+(Strings a, Strings const& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

// Ten frames of a colour with a tone, without losses.
std::string ColourClip(std::string const& colour, std::string const& form = "s=320x180:r=25:d=0.4") {
    // The form holds signs such as "=" and ":", so its hash goes into the file name instead. The
    // tone lasts 0.4 s whatever length the form gives to the picture.
    return MakeClip(colour + std::to_string(std::hash<std::string>()(form)) + ".mkv",
                    Lavfi("color=" + colour + ":" + form) + Lavfi("sine=d=0.4:sample_rate=48000") +
                        Strings{"-c:v", "ffv1", "-c:a", "pcm_s16le"});
}

// The last number is a length and not an end: Cut(red, 2, 5) shows frames 2 to 6. Both numbers
// count 25ths of a second even if the file has another rate. An empty path makes a gap, black and
// silent in the result.
BE::SequenceCut Cut(std::string const& path, int in, int frames) {
    return {path.empty() ? UTF16String() : UTF8to16(path), {in * kFrame}, {frames * kFrame}};
}

BE::IMediaInfoRef InfoOf(std::string const& path) {
    BE::IMediaInfoRef info;
    // ASSERT cannot be used in a function that returns a value, so a failure is noted here and the
    // test goes on.
    EXPECT_EQ(BE::ReadMediaInfo(UTF8to16(path), info), 0) << path;
    return info;
}

// One value out of what ffmpeg's "ssim" says about two films; 1: the same pictures.
double Likeness(std::string const& a, std::string const& b) {
    // ffmpeg reports on stderr, hence 2>&1, and grep leaves a text such as "All:0.987", of which
    // the first four characters are dropped. If nothing were found, substr would throw on the
    // empty text, so a failed comparison can't pass for a number.
    std::string const said = support::RunProgram(
        {"bash", "-c", "ffmpeg -i \"$0\" -i \"$1\" -lavfi ssim -f null - 2>&1 | grep -o 'All:[0-9.]*'", a, b});
    return std::stod(said.substr(4));
}

TEST(EncodedSource, MayHaveAnyShape) {
    std::string const picture = "testsrc2=d=0.4:s=320x180:r=25";
    Strings const h264{"-c:v", "libx264", "-pix_fmt", "yuv420p"};
    Strings const odd = Lavfi("testsrc=d=0.4:s=321x181:r=25") + Strings{"-c:v", "ffv1"};
    // An empty map for video or audio is a demand as well: the result must not have such a stream.
    struct Case {
        std::string clip;
        IPresetRef preset;
        Stream video, audio;
    };
    IPresetRef const film = MakePreset("h264", "", ""), webm = MakePreset("webm", "", "");
    // H.264 gets even sizes here, so 321x181 becomes 320x180, while GIF keeps it. "select=0" drops
    // all pictures of a track but leaves the track itself: the meeting has to count as sound
    // alone, and from the screen recording the second video track has to be taken. Two mono tracks
    // in a MOV become one stereo sound.
    for (auto const& [clip, preset, video, audio] : std::vector<Case>{
             {support::UprightClip("upright.mp4"), film, {{"width", "180"}, {"height", "320"}}, {{"channels", "1"}}},
             {MakeClip("odd.mkv", odd), film, {{"width", "320"}, {"height", "180"}, {"nb_read_packets", "10"}}, {}},
             {support::UprightClip("upright-vp9.mp4", MakeClip("lying.webm", Lavfi(picture))),
              film,
              {{"width", "180"}, {"height", "320"}},
              {}},
             {MakeClip("window.webm", Lavfi("testsrc=d=0.4:s=321x181:r=25") + Strings{"-pix_fmt", "yuv420p"}),
              film,
              {{"width", "320"}, {"height", "180"}, {"nb_read_packets", "10"}},
              {}},
             {MakeClip("odd.mkv", odd), MakePreset("gif", "", "-"), {{"width", "321"}, {"height", "181"}}, {}},
             {MakeClip("slow.mp4", Lavfi("testsrc2=d=0.4:s=320x180:r=15") + h264),
              MakePreset("mxf", "", ""),
              {{"avg_frame_rate", "30/1"}},
              {}},
             {MakeClip("side.mkv", Lavfi(picture) + Lavfi("aevalsrc=0.1|0|0|0|0|0:c=5.1(side):d=0.4") + h264 +
                                       Strings{"-c:a", "ac3"}),
              webm,
              {{"codec_name", "vp9"}},
              {{"channels", "6"}}},
             {MakeClip("split.mov",
                       Lavfi(picture) + Lavfi("aevalsrc=0.5:d=0.4") + Lavfi("aevalsrc=-0.5:d=0.4") +
                           Strings{"-map", "0", "-map", "1", "-map", "2", "-c:v", "prores", "-c:a", "pcm_s16le"}),
              film,
              {{"width", "320"}},
              {{"channels", "2"}}},
             {MakeClip("sound.wav", Lavfi("sine=d=0.4:sample_rate=44100")), film, {}, {{"sample_rate", "48000"}}},
             {MakeClip("uncertain.tta", Lavfi("sine=d=0.4")), film, {}, {{"channels", "1"}}},
             // A meeting, with the camera off. Then the same with a screen that was shown, in a track behind it.
             {MakeClip("meeting.webm", Lavfi(picture) + Lavfi("sine=d=0.4") + Strings{"-vf", "select=0", "-b:v", "1M"}),
              film,
              {},
              {{"channels", "1"}}},
             {MakeClip("screen.webm",
                       Lavfi(picture) + Lavfi("sine=d=0.4") +
                           Strings{"-map", "0", "-map", "0", "-map", "1", "-filter:v:0", "select=0", "-b:v", "1M"}),
              film,
              {{"nb_read_packets", "10"}},
              {{"channels", "1"}}},
             {MakeClip("picture.png", Lavfi("testsrc2=s=321x181") + Strings{"-frames:v", "1"}),
              film,
              {{"nb_read_packets", "1"}},
              {}}}) {
        TestJob job(clip);
        Probe const probe = ProbeFile(Encode(preset, job));
        // Finds a stream that is there although none is expected. The loops below wouldn't notice
        // it, as an empty map gives them nothing to compare.
        EXPECT_EQ(video.empty(), probe.video.empty()) << clip;
        EXPECT_EQ(audio.empty(), probe.audio.empty()) << clip;
        for (auto const& [key, value] : video) EXPECT_EQ(probe.video.at(key), value) << clip << " " << key;
        for (auto const& [key, value] : audio) EXPECT_EQ(probe.audio.at(key), value) << clip << " " << key;
    }
}

// Green as a player shows it that goes by what the file says, or else by its size.
int GreenOf(std::string const& path) {
    Stream const video = ProbeFile(path).video;
    std::string const told = video.contains("color_space") ? video.at("color_space") : "unknown";
    // The height counts only if the file says nothing. Any word other than "bt709", such as
    // "bt470bg", leads to the BT.601 matrix.
    bool const isHD = told == "bt709" || (told == "unknown" && std::stoi(video.at("height")) >= 720);
    std::string const pixels = support::RunProgram(
        {"ffmpeg", "-v", "error", "-i", path, "-frames:v", "1", "-vf",
         std::string("scale=in_color_matrix=") + (isHD ? "bt709" : "bt601") + ",format=rgb24", "-f", "rawvideo", "-"});
    // Three bytes make a pixel, so this is the green of the one at the top left. If ffmpeg gave no
    // pixels, at() throws.
    return static_cast<unsigned char>(pixels.at(1));
}

// Screen recordings store red, green and blue, and many films don't say how they store colours.
TEST(EncodedSource, KeepsItsColours) {
    std::string const green = "color=0x00c000:r=25:d=0.08:s=";
    // "qtrle" keeps red, green and blue, so a matrix has to be chosen for this one when it is
    // encoded. The two below are stored with the matrix that is usual for their size, BT.709 for
    // the large and BT.601 for the small one.
    std::string const screen = MakeClip("screen.mov", Lavfi(green + "1280x720") + Strings{"-c:v", "qtrle"});
    std::string const large = MakeClip(
        "large.mkv", Lavfi(green + "1280x720") + Strings{"-vf", "scale=out_color_matrix=bt709,format=yuv420p"});
    std::string const small =
        MakeClip("small.avi", Lavfi(green + "320x180") + Strings{"-pix_fmt", "yuv420p", "-q:v", "1"});
    for (std::string const& source : {screen, large, small})
        for (char16_t const* preset : {u"720p HD", u"DVD PAL Widescreen", u"JPEG Sequence", u"PNG Sequence"}) {
            TestJob job(source);
            std::string path = Encode(SystemPreset(preset), job);
            if (!std::filesystem::exists(path)) path.insert(path.rfind('.'), "_00001");
            // Values made for BT.709 but read as BT.601 would turn 192 into about 225. A tolerance
            // of 8 finds that and still forgives the losses of JPEG.
            EXPECT_NEAR(GreenOf(path), 0xc0, 8) << source << " as " << UTF16to8(preset);
        }
}

// Black, then white with a tone. Files store both in many ways, and some formats know neither gaps nor a late start.
TEST(EncodedSource, KeepsPictureAndSoundInStep) {
    // Picture and sound both change at 0.4 s. In 1.2 s there are ten black frames and twenty white
    // ones, four silent tenths and eight with the tone, so a shift of either against the other
    // changes a letter.
    Strings const step = Lavfi("color=black:s=320x180:r=25:d=1.2,drawbox=c=white:t=fill:enable='gte(t,0.4)'") +
                         Lavfi("aevalsrc='0.5*sin(2000*t)*gte(t,0.4)':s=48000:d=1.2") + Strings{"-preset", "ultrafast"};
    std::string const black(10, 'k'), white(20, 'w');
    struct Case {
        std::string name;
        Strings clip;
        std::string format;
        int in, out;  // frames
        std::string colours, tones;
    };
    // Marks of 0 and 0 take the whole film. Frames 5 to 25 leave five black and fifteen white
    // pictures, and the sound from 0.2 to 1.0 s: two silent tenths and six with the tone. A track
    // that starts 0.2 s late must be filled up and not moved forward. Where the picture ends at
    // 0.56 s, after 14 frames, its last white one stays until the sound ends.
    for (auto const& [name, clip, format, in, out, colours, tones] : std::vector<Case>{
             // The sound codec begins with silence, so the first picture has a time of 21 ms.
             {"step.mkv", {"-c:a", "aac"}, "h264", 0, 0, black + white, "----tttttttt"},
             {"step.mkv", {}, "mxf", 5, 25, "kkkkkwwwwwwwwwwwwwww", "--tttttt"},
             {"step-late.mkv", {"-af", "atrim=start=0.2"}, "mpeg2", 0, 0, black + white, "----tttttttt"},
             {"step-late.mkv", {}, "wav", 0, 0, "", "----tttttttt"},
             {"step-curtain.mkv", {"-vf", "trim=start=0.2"}, "webm", 0, 0, black + white, "----tttttttt"},
             {"step-gap.mkv", {"-af", "aselect='lt(t,0.6)+gt(t,0.8)'"}, "wav", 0, 0, "", "----tt--tttt"},
             {"step-hole.mkv", {"-af", "aselect='lt(t,0.1)+gt(t,0.19)'"}, "wav", 0, 0, "", "----tttttttt"},
             {"step-silence.mov", {"-af", "atrim=end=0.8"}, "mxf", 0, 0, black + white, "----tttt----"},
             {"step-music.mov", {"-vf", "trim=end=0.56"}, "mxf", 0, 0, black + white, "----tttttttt"},
             // There is no index, and only the first picture is a whole one.
             {"step.ts", {"-c:a", "mp2"}, "h264", 5, 25, "kkkkkwwwwwwwwwwwwwww", "--tttttt"}}) {
        TestJob job(MakeClip(name, step + clip));
        job.in = {in * kFrame};
        job.out = {out * kFrame};
        // A WAV has no picture, so "-" stands in the place of the picture's options, and the
        // expected colours are left empty.
        std::string const result = Encode(MakePreset(format, format == "wav" ? "-" : "", ""), job);
        if (!colours.empty()) EXPECT_EQ(Colours(result), colours) << name << " as " << format;
        // Codecs work in blocks and may make the sound a little longer, so only as many letters
        // are compared as the case names.
        EXPECT_EQ(Tones(result).substr(0, tones.size()), tones) << name << " as " << format;
    }
}

// Broadcasts do so between a film and its advertisements.
TEST(EncodedSource, IsHeardToItsEndWhenStereoFollowsSurround) {
    support::TempFolder const folder;
    auto const record = [&](std::string const& name, Strings const& sound) {
        Strings const second = Lavfi("color=white:s=320x180:r=25:d=1") + Lavfi("sine=d=1:sample_rate=48000") +
                               Strings{"-c:v", "mpeg2video"} + sound;
        // Transport streams can be joined by writing one behind the other. The times of the second
        // part are moved by 1.1 s so that they go on after the first, as in one long recording.
        support::WriteFile(folder / name,
                           support::ReadFile(MakeClip("surround-" + name, second + Strings{"-ac", "6"})) +
                               support::ReadFile(MakeClip("stereo-" + name,
                                                          second + Strings{"-ac", "2", "-output_ts_offset", "1.1"})));
        return folder / name;
    };
    std::string const film = record("film.ts", {"-c:a", "ac3"}),
                      latm = record("latm.ts", {"-c:a", "aac", "-mpegts_flags", "latm"});
    std::string const recording = folder / "film.mkv";
    // Copies the streams without encoding them, so the same change from six channels to two is
    // also tried in another container.
    support::RunProgram({"ffmpeg", "-v", "error", "-i", film, "-c", "copy", recording});
    using Cuts = std::vector<BE::SequenceCut>;
    for (std::string const& path : {film, recording, latm})
        for (Cuts const& cuts :
             {Cuts{Cut(path, 0, 45)}, Cuts{Cut(path, 10, 35)}, Cuts{Cut(path, 0, 45), Cut(path, 10, 35)}}) {
            TestJob job(BE::SequenceFactory::CreateSequence(u"Film", InfoOf(path), cuts));
            std::string tones = Tones(Encode(MakePreset("quicktime", "", "codec=\"pcm\""), job));
            // Where the parts meet, a coder's last frame may be missing.
            EXPECT_LE(std::erase(tones, '-'), 2) << path << cuts.size();
            // A frame lasts 0.4 tenths of a second: 45 frames give 18 letters, 35 give 14 and both
            // cuts together 32.
            EXPECT_NEAR(tones.size(), cuts.size() == 2 ? 32 : cuts[0].duration.ticks / kFrame * 0.4, 2)
                << path << cuts.size();
        }
}

// A recorder may be started before the device whose sound it takes.
TEST(EncodedSource, IsHeardWhenItsSoundBeginsLate) {
    // "-itsoffset" moves the input that follows it, so the tone starts at 8 s and sounds for the
    // last second of the nine.
    std::string const film = MakeClip(
        "late-sound.ts", Lavfi("color=white:s=64x36:r=25:d=9") + Strings{"-itsoffset", "8"} +
                             Lavfi("sine=d=1:sample_rate=48000") + Strings{"-c:v", "mpeg2video", "-c:a", "mp2"});
    using Cuts = std::vector<BE::SequenceCut>;
    // The numbers are silent tenths. Frame 190 is at 7.6 s, 0.4 s before the tone, so a cut from
    // there begins with 4. With one second of silent film in front of it there are 14.
    for (auto const& [cuts, silence] : std::vector<std::pair<Cuts, int>>{
             {{Cut(film, 0, 225)}, 80}, {{Cut(film, 190, 25)}, 4}, {{Cut(film, 0, 25), Cut(film, 190, 25)}, 14}}) {
        TestJob job(BE::SequenceFactory::CreateSequence(u"Film", InfoOf(film), cuts));
        std::string const tones = Tones(Encode(MakePreset("quicktime", "", "codec=\"pcm\""), job));
        // The place of the first "t" is the number of silent tenths before it. Without any tone,
        // find gives npos, which is far from all the expected numbers.
        EXPECT_NEAR(tones.find('t'), silence, 1) << tones;
        EXPECT_EQ(tones.find('-', tones.find('t') + 1), tones.npos) << tones;
    }
}

// Recordings of whole channels hold programs that nobody has paid for. As good as nothing is found of them.
TEST(EncodedSource, IsTheFirstProgramThatIsNotScrambled) {
    // "noise=drop=1" throws away all packets of the first picture and the first sound, so the
    // program called Film is announced but has no content, while News is complete. The inputs are
    // mapped twice to get output streams 0 to 3, which "st=" refers to.
    std::string const film =
        MakeClip("scrambled.ts", Lavfi("color=white:s=320x180:r=25:d=1") + Lavfi("sine=d=1:sample_rate=48000") +
                                     Strings{"-map",     "0",
                                             "-map",     "1",
                                             "-map",     "0",
                                             "-map",     "1",
                                             "-c:v",     "mpeg2video",
                                             "-c:a",     "mp2",
                                             "-bsf:v:0", "noise=drop=1",
                                             "-bsf:a:0", "noise=drop=1",
                                             "-program", "title=Film:st=0:st=1",
                                             "-program", "title=News:st=2:st=3"});
    using Cuts = std::vector<BE::SequenceCut>;
    // The same 25 frames once in one piece and once divided after ten, so one expectation serves
    // for both.
    for (Cuts const& cuts : {Cuts{Cut(film, 0, 25)}, Cuts{Cut(film, 0, 10), Cut(film, 10, 15)}}) {
        TestJob job(BE::SequenceFactory::CreateSequence(u"Film", InfoOf(film), cuts));
        std::string const result = Encode(MakePreset("quicktime", "", "codec=\"pcm\""), job);
        EXPECT_EQ(Colours(result), std::string(25, 'w'));
        EXPECT_EQ(Tones(result), std::string(10, 't'));
    }
}

TEST(EncodedSource, GivesAReasonWhenNothingCanBeEncoded) {
    struct Case {
        std::string source;
        IPresetRef preset;
        Result result;
        TickTime in = {}, out = {};
    };
    std::string const sound = MakeClip("sound.wav", Lavfi("sine=d=0.4"));
    std::string const lateSilence = MakeClip("late-silence.mkv", Lavfi("testsrc2=d=2:s=64x64") + Lavfi("sine=d=0.4"));
    TickTime const one = TickTime::FromSeconds(1), two = TickTime::FromSeconds(2);
    std::string const silent = MakeClip("silent.mkv", Lavfi("testsrc2=d=0.4:s=64x64") + Strings{"-c:v", "ffv1"});
    // A source without the wanted kind of stream gives kExport_NothingToEncode. If the stream
    // exists but has ended before the marks, it is kExport_NothingBetweenMarks: this sound lasts
    // 0.4 s, and the marks are at 1 and 2 s. That holds even where the picture of the film goes on
    // between them.
    for (auto const& [source, preset, result, in, out] :
         std::vector<Case>{{sound, SystemPreset(u"PNG Sequence"), kExport_NothingToEncode},
                           {sound, SystemPreset(u"DNxHR HQ"), kExport_NothingToEncode},
                           {silent, SystemPreset(u"MP3 320 kbps"), kExport_NothingToEncode},
                           {lateSilence, SystemPreset(u"MP3 320 kbps"), kExport_NothingBetweenMarks, one, two},
                           {sound, SystemPreset(u"MP3 320 kbps"), kExport_NothingBetweenMarks, one, two},
                           {silent, SystemPreset(u"DNxHR HQ"), kExport_PictureTooSmall}}) {
        TestJob job(source);
        job.in = in;
        job.out = out;
        Ref<IEncoder> encoder;
        ASSERT_EQ(CreateEncoderForPreset(preset, encoder), 0);
        EncodeCommand command;
        // Only the command is asked for and no encoding is started, so the reason has to be found
        // beforehand.
        EXPECT_EQ(encoder->GetCommand(job, command), result) << source;
    }
    support::TempFolder folder;
    std::filesystem::copy(sound, folder / "gone.wav");
    TestJob job(folder / "gone.wav");
    // The order matters: the job is made while the file is still there, and the file goes before
    // the command is asked for.
    std::filesystem::remove(folder / "gone.wav");
    Ref<IEncoder> encoder;
    CreateEncoderForPreset(SystemPreset(u"MP3 320 kbps"), encoder);
    EncodeCommand command;
    EXPECT_EQ(encoder->GetCommand(job, command), BE::kImport_FileMissing);
}

TEST(EncodedSource, MayHaveAnyName) {
    support::TempFolder folder;
    // A dash in front could be read as an option, "%d" as the number of a picture, and quotes,
    // colons, commas, semicolons and brackets as the syntax of filters. The byte 0xff occurs in no
    // valid UTF-8. The output gets the same names, so they have to survive both reading and
    // writing.
    for (std::string const name : {"-y 100%d.mp4", "it's #1: a,b;[c].mp4", "\xff\xc3\xa4.mp4"}) {
        std::filesystem::copy(support::PlainClip(), folder / name);
        TestJob job(folder / name);
        job.outputPath = UTF8to16(job.folder / ("out " + name));
        EXPECT_EQ(ProbeFile(Encode(MakePreset("h264", "", ""), job)).video.at("nb_read_packets"), "25") << name;
        TestJob stills(folder / name);
        stills.outputPath = UTF8to16(stills.folder / ("out " + name.substr(0, name.size() - 4) + ".jpg"));
        std::string const path = Encode(SystemPreset(u"JPEG Sequence"), stills);
        // The clip has 25 frames, so this is its last picture. The number must be added at the
        // end, while a "%d" in the name itself stays as it is.
        EXPECT_TRUE(std::filesystem::exists(path.substr(0, path.size() - 4) + "_00025.jpg")) << name;
    }
}

TEST(InterlacedSource, KeepsEveryLineWhenTheResultIsInterlacedToo) {
    for (std::string const order : {"tff", "bff"}) {
        // The filter weaves two of the 50 pictures a second into one, so 30 of them become 15
        // frames whose odd and even lines show different moments. Without the lowpass the fine
        // lines stay sharp, and losing some would be noticed.
        std::string const source =
            MakeClip("fields-" + order + ".mov",
                     Lavfi("testsrc2=d=0.6:s=320x240:r=50") + Strings{"-vf", "interlace=scan=" + order + ":lowpass=off",
                                                                      "-c:v", "prores_ks", "-flags", "+ildct"});
        std::string const fields = order == "tff" ? "upper" : "lower";
        TestJob job(source);
        std::string const result = Encode(MakePreset("quicktime", "fields=\"" + fields + "\"", ""), job);
        EXPECT_EQ(ProbeFile(result).video.at("nb_read_packets"), "15");
        // Fields that were blended, doubled or exchanged would differ from the source in many
        // lines and lower this value.
        EXPECT_GT(Likeness(source, result), 0.98) << order;
    }
}

// The film says that it has no fields, and each of its pictures that it has.
TEST(InterlacedSource, IsNoneWhereTheFileSaysSo) {
    TestJob job(MakeClip("no-fields.mkv", Lavfi("testsrc2=d=0.4:s=320x240:r=25") +
                                              Strings{"-c:v", "mpeg2video", "-flags", "+ildct+ilme"}));
    std::string const result = Encode(MakePreset("quicktime", "fields=\"upper\"", ""), job);
    EXPECT_EQ(ProbeFile(result).video.at("field_order").front(), 't');
}

// This codec takes fields in fours. Scaled by two lines, all of them would be blurred.
TEST(InterlacedSource, LosesLinesAtTheBottomWhereTheCodecTakesFewer) {
    std::string const source = MakeClip(
        "fields-270.mov", Lavfi("testsrc2=d=0.6:s=480x270:r=50") +
                              Strings{"-vf", "interlace=lowpass=off", "-c:v", "prores_ks", "-flags", "+ildct"});
    TestJob job(source);
    std::string const result = Encode(MakePreset("h264", "fields=\"upper\" quality=\"4\"", ""), job);
    // 270 is not divisible by four, and 268 is the next number below it that is.
    EXPECT_EQ(ProbeFile(result).video.at("height"), "268");
    // The crop begins in the top left corner, so just the two lowest lines are missing and the
    // others stay where they were. A picture scaled to 268 lines would not match it line by line.
    std::string const top =
        MakeClip("fields-268.mov", {"-i", source, "-vf", "crop=480:268:0:0", "-c:v", "prores_ks", "-flags", "+ildct"});
    EXPECT_GT(Likeness(top, result), 0.98);
}

TEST(Footage, IsReadAsTheUserSays) {
    Ref<FootageOverrideSettings> const footage(new FootageOverrideSettings);
    footage->overrideFrameRate = true;
    footage->overriddenFrameRate = FrameRate::FromFraction(10, 1);
    footage->overridePAR = true;
    footage->overriddenPAR = kPixelAspectRatio_Anamorphic;
    TestJob job(support::PlainClip());
    job.footage = footage;
    // The marks enclose ten frames, 0.4 s by the clock of the file. Read at 10 frames a second
    // they last 1 s, and the sound has to be stretched to the same length.
    job.in = {5 * kFrame};  // in the time of the file
    job.out = {15 * kFrame};
    Probe const probe = ProbeFile(Encode(MakePreset("h264", "width=\"640\" height=\"180\"", ""), job));
    EXPECT_EQ(probe.video.at("avg_frame_rate"), "10/1");
    EXPECT_EQ(probe.video.at("nb_read_packets"), "10");
    EXPECT_NEAR(std::stod(probe.video.at("duration")), 1, 0.01);
    EXPECT_NEAR(std::stod(probe.audio.at("duration")), 1, 0.06);
}

TEST(Footage, AlphaIsShownInvertedOrIgnored) {
    // Green on the left; on the right red that nobody should see.
    std::string const film = MakeClip("alpha.mov", Lavfi("color=lime:s=320x180:r=25:d=0.2,format=rgba") +
                                                       Lavfi("color=red@0:s=160x180:r=25:d=0.2,format=rgba") +
                                                       Strings{"-filter_complex", "hstack", "-c:v", "png"});
    // As most small pictures have it: what nobody should see is green, too.
    std::string const palette = MakeClip("palette.png", {"-i", film, "-frames:v", "1", "-filter_complex",
                                                         "split[a][b];[a]palettegen[colours];[b][colours]paletteuse"});
    auto const halves = [](std::string const& path) {
        // The film is 320 + 160 columns wide, so each of the three averaged pixels stands for 160
        // columns: two are lime and the last is the hidden red. Four bytes make a pixel.
        return support::RunProgram({"ffmpeg", "-v", "error", "-i", path, "-frames:v", "1", "-vf",
                                    "scale=3:1:flags=area", "-f", "rawvideo", "-pix_fmt", "rgba", "-"});
    };
    struct Case {
        std::string source;
        bool ignore, invert;
        char const* format;
        std::string left, right;  // red, green and alpha; large or small
        char const* video = "";
    };
    // "011" means no red, green, opaque. H.264 keeps no alpha, so the hidden red turns to black,
    // "001", while PNG keeps it hidden as "100". Inverting hides the left side and shows the red.
    // Ignoring alpha makes both sides opaque.
    for (auto const& [source, ignore, invert, format, left, right, video] :
         std::vector<Case>{{film, false, false, "h264", "011", "001"},
                           {film, false, true, "h264", "001", "101"},
                           {film, true, false, "h264", "011", "101"},
                           {film, false, false, "png", "011", "100"},
                           {film, false, true, "png", "010", "101"},
                           {film, true, false, "png", "011", "101"},
                           {palette, false, false, "png", "011", "010"},
                           {palette, false, false, "tiff", "011", "010"},
                           {palette, false, false, "quicktime", "011", "010",
                            "codec=\"prores\" profile=\"4444\" width=\"640\" height=\"400\""}}) {
        TestJob job(source);
        job.footage = Ref<FootageOverrideSettings>(new FootageOverrideSettings);
        job.footage->ignoreAlpha = ignore;
        job.footage->invertAlpha = invert;
        std::string path = Encode(MakePreset(format, video, "-"), job);
        if (!std::filesystem::exists(path)) path.insert(path.rfind('.'), "_00001");
        std::string const pixels = halves(path);
        auto const pixel = [&](int at) {
            std::string text;
            // Takes red, green and alpha and leaves out blue, which is the third byte. Formats
            // without alpha are decoded as opaque, so their last sign is 1.
            for (int channel : {0, 1, 3})
                text += static_cast<unsigned char>(pixels.at(at * 4 + channel)) > 127 ? '1' : '0';
            return text;
        };
        EXPECT_EQ(pixel(0), left) << source << format << ignore << invert;
        EXPECT_EQ(pixel(2), right) << source << format << ignore << invert;
    }
}

TEST(StillSequence, GivesItsFramesInOrder) {
    support::TempFolder folder;
    std::vector<UTF16String> names;
    // Not all are of one size.
    for (std::string const colour :
         {"red:s=64x64", "lime:s=128x128", "blue:s=64x64", "white:s=32x32", "black:s=64x64"}) {
        std::string const name = std::to_string(names.size()) + " it's 100%d.png";
        // In an output name ffmpeg would replace "%d" by a number, so the picture is written under
        // a plain name first and then renamed. That name has no extension, hence the explicit
        // format and codec.
        support::RunProgram({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "color=" + colour, "-frames:v", "1",
                             "-update", "1", "-f", "image2", "-c:v", "png",
                             folder / ("x" + std::to_string(names.size()))});
        std::filesystem::rename(folder / ("x" + std::to_string(names.size())), folder / name);
        // The size of the list numbers the files, so it may grow only after the rename: until then
        // "x0" and "0 it's 100%d.png" belong to the same picture.
        names.push_back(UTF8to16(name));
    }
    MF::StillSequence const stills(Dir(UTF8to16(folder.Path())), names);
    BE::IMediaInfoRef info;
    ASSERT_EQ(BE::ReadMediaInfo(stills, FrameRate::FromFraction(30000, 1001), info), 0);
    TestJob job(BE::SequenceFactory::CreateSequence(info));
    job.stills = stills;
    std::string const path = Encode(MakePreset("h264", "", ""), job);
    EXPECT_EQ(Colours(path), "rgbwk");
    EXPECT_EQ(ProbeFile(path).video.at("avg_frame_rate"), "30000/1001");
    // The ticks of frameRate are the length of one frame, so these marks take the second and the
    // third picture, green and blue.
    job.in = {info->frameRate.ticks};
    job.out = {info->frameRate.ticks * 3};
    EXPECT_EQ(Colours(Encode(MakePreset("h264", "", ""), job)), "gb");
}

// Whoever sends pictures could otherwise have any film of the user in the result.
TEST(StillSequence, ShowsNoFilmThatAPictureNames) {
    support::TempFolder folder;
    support::RunProgram({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "color=red:s=64x64:d=0.2", "-c:v", "png",
                         folder / "private.mov"});
    support::RunProgram(
        {"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "color=blue:s=64x64", "-frames:v", "2", folder / "%d.png"});
    // The first text is an HLS playlist with a full path, the second a list for ffmpeg's concat
    // with a name relative to the folder. Each replaces the second picture but keeps its name.
    for (std::string const list :
         {"#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:0.2,\nfile://" + (folder / "private.mov") + "\n#EXT-X-ENDLIST\n",
          std::string("ffconcat version 1.0\nfile private.mov\n")}) {
        support::WriteFile(folder / "2.png", list);
        MF::StillSequence const stills(Dir(UTF8to16(folder.Path())), std::vector<UTF16String>{u"1.png", u"2.png"});
        BE::IMediaInfoRef info;
        ASSERT_EQ(BE::ReadMediaInfo(stills, FrameRate::FromFraction(25, 1), info), 0);
        TestJob job(BE::SequenceFactory::CreateSequence(info));
        job.stills = stills;
        // The sequence can be read, as its first picture is a real one, so it is the encoding that
        // has to fail instead of putting the red film into the result.
        EXPECT_ANY_THROW(Encode(MakePreset("h264", "", ""), job)) << list;
    }
}

// Whoever may write into a watched folder could wait until the film has been looked into.
TEST(EncodedSource, BecomesNoListOfOtherFilms) {
    support::TempFolder folder;
    std::string const film = folder / "film.mp4";
    std::filesystem::copy_file(support::PlainClip(), film);
    std::string const other = MakeClip("other.ts", Lavfi("color=red:s=320x180:d=1") + Lavfi("sine=d=1"));
    TestJob job(film);
    // This has to come after the job is made: the job was set up with a real MP4, and only when it
    // is encoded does the same path hold a playlist that names another film.
    support::WriteFile(film, "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\nfile://" + other + "\n#EXT-X-ENDLIST\n");
    EXPECT_ANY_THROW(Encode(MakePreset("h264", "", ""), job));
}

TEST(StillSequence, KeepsItsColoursInHighDefinition) {
    support::TempFolder folder;
    support::RunProgram(
        {"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "color=red:s=64x36", "-frames:v", "2", folder / "%d.png"});
    MF::StillSequence const stills(Dir(UTF8to16(folder.Path())), std::vector<UTF16String>{u"1.png", u"2.png"});
    BE::IMediaInfoRef info;
    ASSERT_EQ(BE::ReadMediaInfo(stills, FrameRate::FromFraction(25, 1), info), 0);
    TestJob job(BE::SequenceFactory::CreateSequence(info));
    job.stills = stills;
    std::string const path = Encode(MakePreset("h264", "width=\"1280\" height=\"720\"", ""), job);
    EXPECT_EQ(ProbeFile(path).video.at("color_space"), "bt709");
    std::string const pixels = support::RunProgram({"ffmpeg", "-v", "error", "-i", path, "-frames:v", "1", "-vf",
                                                    "scale=in_color_matrix=bt709,format=rgb24", "-f", "rawvideo", "-"});
    // The green value is the stricter check. Red stored by BT.601 and read as BT.709 would still
    // reach 255 in the first byte, but its green would be about 25 instead of 0.
    EXPECT_GT(static_cast<unsigned char>(pixels.at(0)), 245);
    EXPECT_LT(static_cast<unsigned char>(pixels.at(1)), 10) << "orange instead of red";
}

TEST(SequenceOfCuts, IsExactToTheFrame) {
    std::string const red = ColourClip("red"), lime = ColourClip("lime", "s=640x480:r=50:d=0.4"),
                      blue = ColourClip("blue");
    // The red clip sets the size and rate of the sequence. The lime one has 50 frames a second, so
    // its five frames here are ten of its own. The blue one has five frames left from frame 5 on,
    // although ten are asked for.
    auto const sequence = BE::SequenceFactory::CreateSequence(
        u"Film", InfoOf(red), {Cut(red, 2, 5), Cut("", 0, 5), Cut(lime, 0, 5), Cut(blue, 5, 10)});
    for (char const* format : {"h264", "webm"}) {
        TestJob job(sequence);
        std::string const path = Encode(MakePreset(format, "", ""), job);
        // The last cut is longer than its file: the last frame stays, the sound ends.
        EXPECT_EQ(Colours(path),
                  "rrrrr"
                  "kkkkk"
                  "ggggg"
                  "bbbbbbbbbb")
            << format;
        // Five frames are two letters: red, the gap, lime, the rest of the blue clip and the
        // silence after its end.
        EXPECT_EQ(Tones(path).substr(0, 10), "tt--tttt--") << format;
        Probe const probe = ProbeFile(path);
        EXPECT_EQ(probe.video.at("width"), "320");
        EXPECT_NEAR(std::stod(probe.format.at("duration")), 1, 0.03);
    }
    TestJob job(sequence);
    // Frames 4 to 11 are the last red one, five black ones and two lime ones. In the sound this is
    // 0.16 to 0.48 s, with the gap from 0.2 to 0.4 s in between.
    job.in = {4 * kFrame};
    job.out = {12 * kFrame};
    EXPECT_EQ(Colours(Encode(MakePreset("h264", "fields=\"upper\"", ""), job)), "rkkkkkgg");
    EXPECT_EQ(Tones(Encode(MakePreset("wav", "-", ""), job)), "t-t");

    // The middle cut is a single frame, which must neither vanish nor be doubled between its
    // neighbours.
    TestJob flash(
        BE::SequenceFactory::CreateSequence(u"Film", InfoOf(red), {Cut(red, 2, 2), Cut(lime, 0, 1), Cut(blue, 5, 3)}));
    EXPECT_EQ(Colours(Encode(MakePreset("h264", "", ""), flash)), "rrgbbb");
}

// Broadcasts go from 720 to 704 columns.
TEST(SequenceOfCuts, MayHoldAFilmThatChangesItsSize) {
    // Files of this kind are pictures in a row, so "concat:" can join them and the copy keeps both
    // sizes in one track. The change comes after ten frames.
    std::string const wide = MakeClip("wide.mjpeg", Lavfi("color=red:s=720x576:r=25:d=0.4")),
                      less = MakeClip("less.mjpeg", Lavfi("color=lime:s=704x576:r=25:d=0.4")),
                      film = MakeClip("resized.mkv", {"-i", "concat:" + wide + "|" + less, "-c", "copy"});
    // The film is used twice, the second time from frame 5 to 14, so that the change of size also
    // falls into the middle of a later cut.
    TestJob job(BE::SequenceFactory::CreateSequence(
        u"Film", InfoOf(film), {Cut(film, 0, 20), Cut(ColourClip("blue"), 0, 5), Cut(film, 5, 10)}));
    std::string const result = Encode(MakePreset("h264", "", ""), job);
    EXPECT_EQ(Colours(result), "rrrrrrrrrrggggggggggbbbbbrrrrrggggg");
    EXPECT_EQ(ProbeFile(result).video.at("width"), "720");
}

// As music shops sell them: no list says which part is heard, but a tag does. ffmpeg cannot write it, so a comment of
// the same length makes room.
std::string SoldSong(std::string const& sound, std::string const& samples) {
    auto const atom = [](std::string const& name, std::string const& content) {
        // An atom begins with its length in four bytes, which counts these and the four of its
        // name: hence + 8. Only the last byte of the length is filled in, so an atom may have at
        // most 255 bytes. The whole tag made here has 116.
        return std::string{0, 0, 0, char(content.size() + 8)} + name + content;
    };
    std::string const none(4, '\0'),
        tag = atom("----", atom("mean", none + "com.apple.iTunes") + atom("name", none + "iTunSMPB") +
                               atom("data", std::string{0, 0, 0, 1} + none + " 00000000 00000400 00000000 " + samples));
    // A comment has 24 bytes around its text: 8 for its own header and 16 for the data atom inside
    // it. With a tag of 116 bytes, 92 dashes make both equally long. The edit list is left out, so
    // that the tag alone tells which part is heard.
    std::string const path = MakeClip(
        "sold.m4a",
        Lavfi(sound) + Strings{"-use_editlist", "0", "-metadata", "comment=" + std::string(tag.size() - 24, '-')});
    std::string bytes = support::ReadFile(path);
    // The atom starts four bytes before its name, with its length. As the tag takes up exactly the
    // same space, the lengths and offsets elsewhere in the file stay true. If no comment is found,
    // the file stays as it is.
    if (std::size_t const comment = bytes.find("\251cmt"); comment != bytes.npos)
        support::WriteFile(path, bytes.replace(comment - 4, tag.size(), tag));
    return path;
}

// Codecs put silence around each song, and most songs of an album go on in the next one.
TEST(SequenceOfCuts, HasNoSilenceBetweenSongs) {
    std::string const sound = "sine=d=1.01:sample_rate=48000";
    for (std::string const kind : {"mp3", "opus", "m4a"}) {
        // 1.01 s at 48000 samples a second are 48480 samples, which is BD60 in hexadecimal.
        std::string song = kind == "m4a" ? SoldSong(sound, "000000000000BD60") : MakeClip("song." + kind, Lavfi(sound));
        // The cover becomes a video track of the song and must not disturb its sound, which is
        // copied and not encoded again.
        if (kind == "mp3")
            song = MakeClip("song-with-cover.mp3",
                            Strings{"-i", song} + Lavfi("color=red:s=600x600:r=1:d=1") +
                                Strings{"-map", "0", "-map", "1", "-c:a", "copy", "-disposition:v", "attached_pic"});
        // The length comes from the media info, so silence that was counted there would be heard
        // as well. Three times 1.01 s have to give 3.03 s to the last digit.
        BE::SequenceCut const cut{UTF8to16(song), {}, InfoOf(song)->duration};
        TestJob job(BE::SequenceFactory::CreateSequence(u"Album", InfoOf(song), {cut, cut, cut}));
        EXPECT_EQ(ProbeFile(Encode(MakePreset("wav", "-", ""), job)).audio.at("duration"), "3.030000") << kind;
    }
}

// The end of a wide film, and then an old one: in its frame that has a black bar on each side.
TEST(EncodedSource, KeepsTheShapeOfItsPicturesWhenThatChanges) {
    support::TempFolder const folder;
    std::string const film = folder / "film.ts";
    auto const part = [](std::string const& name, std::string const& shape, std::string const& start) {
        // Both parts store 720 columns. With pixels of 64/45 these are 1024 wide, which is 16:9;
        // with 16/15 they are 768 wide, which is 4:3.
        return support::ReadFile(
            MakeClip(name, Lavfi("color=white:s=720x576:r=25:d=1,setsar=" + shape) +
                               Strings{"-c:v", "mpeg2video", "-b:v", "2M", "-output_ts_offset", start}));
    };
    support::WriteFile(film, part("wide.ts", "64/45", "0") + part("old.ts", "16/15", "1"));
    std::string const shapes = support::RunProgram(
        {"bash", "-c", "ffmpeg -i \"$0\" -vf showinfo -f null - 2>&1 | grep -o 'sar:[0-9/]*' | sort -u", film});
    if (shapes.find("16/15") == shapes.npos) GTEST_SKIP() << "This ffmpeg gives all pictures the shape of the first.";
    // Once as a single cut and once followed by itself, where the shape also has to change back.
    for (std::size_t const times : {1, 2}) {
        std::vector<BE::SequenceCut> const cuts(times, {UTF8to16(film), {}, {50 * kFrame}});
        TestJob job(BE::SequenceFactory::CreateSequence(u"Film", InfoOf(film), cuts));
        std::string const result = Encode(MakePreset("h264", "", ""), job), edge = job.folder / "edge.mkv";
        EXPECT_EQ(ProbeFile(result).video.at("display_aspect_ratio"), "16:9");
        // A 4:3 picture in a 16:9 frame leaves an eighth of the width on each side, 128 of 1024
        // columns or 90 of 720, so these 80 columns lie inside the bar.
        support::RunProgram({"ffmpeg", "-v", "error", "-i", result, "-vf", "crop=80:576:0:0", edge});
        std::string const edges = Colours(edge);
        // The shape changes after 25 frames. Frames 20 to 29 are left out, so the change may come
        // a little earlier or later.
        EXPECT_EQ(edges.substr(0, 20) + edges.substr(30, 15), std::string(20, 'w') + std::string(15, 'k'));
        EXPECT_EQ(Colours(result).substr(0, 45), std::string(45, 'w'));
    }
}

TEST(EncodedSource, ShowsAllOfACallInWhichAPhoneWasTurned) {
    std::string const across = MakeClip("across.webm", Lavfi("color=white:s=320x240:r=25:d=0.4")),
                      upright = MakeClip("upright.webm", Lavfi("color=white:s=240x320:r=25:d=0.4"));
    support::TempFolder const folder;
    // The paths in this list are absolute, which ffmpeg accepts only with "-safe 0".
    support::WriteFile(folder / "parts", "file '" + across + "'\nfile '" + upright + "'\n");
    std::string const call = folder / "call.webm", edge = folder / "edge.mkv";
    support::RunProgram(
        {"ffmpeg", "-v", "error", "-f", "concat", "-safe", "0", "-i", folder / "parts", "-c", "copy", call});
    TestJob job(call);
    // In 240 lines the upright picture is 180 columns wide and leaves (320 - 180) / 2 = 70 on each
    // side. The 60 columns taken here are white at first and black once the phone is turned.
    support::RunProgram(
        {"ffmpeg", "-v", "error", "-i", Encode(MakePreset("h264", "", ""), job), "-vf", "crop=60:240:0:0", edge});
    std::string const edges = Colours(edge);  // the join may lie a picture earlier
    EXPECT_EQ(edges.substr(0, 9) + edges.substr(10), std::string(9, 'w') + std::string(10, 'k'));
}

// Its channels add up. In a project in mono it may also be one film among others.
TEST(LoudSound, IsNotCutOffAtItsPeaksInFewerChannels) {
    auto const makeFilm = [](std::string const& name, std::string const& channels) {
        return MakeClip(name, Lavfi("color=red:s=64x64:r=25:d=0.4") +
                                  Lavfi("aevalsrc=0.9*sin(3000*t):d=0.4,pan=" + channels) + Strings{"-c:a", "ac3"});
    };
    // All channels carry the same wave with a peak of 0.9, so adding up just two of them without
    // any limit would reach 1.8.
    std::string const film = makeFilm("loud.mkv", "5.1|c0=c0|c1=c0|c2=c0|c3=c0|c4=c0|c5=c0"),
                      stereo = makeFilm("loudstereo.mkv", "stereo|c0=c0|c1=c0");
    BE::IMediaInfoRef const mono = InfoOf(ColourClip("red"));
    // The film is encoded alone, in a project whose media info is mono, and there also in two
    // cuts. The stereo film gets fewer channels only because the preset asks for one.
    std::vector<std::pair<BE::ISequenceRef, std::string>> const cases{
        {BE::SequenceFactory::CreateSequence(InfoOf(film)), ""},
        {BE::SequenceFactory::CreateSequence(u"Film", mono, {Cut(film, 0, 10)}), ""},
        {BE::SequenceFactory::CreateSequence(u"Film", mono, {Cut(film, 0, 5), Cut(film, 0, 5)}), ""},
        {BE::SequenceFactory::CreateSequence(InfoOf(stereo)), "channels=\"1\""}};
    for (auto const& [sequence, audio] : cases) {
        TestJob job(sequence);
        std::string const path = Encode(MakePreset("mp3", "-", audio), job);
        // Floats are asked for because they can hold values beyond 1. Integers would cut them off
        // at the limit and hide what is looked for.
        std::string const sound = support::RunProgram({"ffmpeg", "-v", "error", "-i", path, "-f", "f32le", "-"});
        std::vector<float> samples(sound.size() / sizeof(float));
        // The bytes of a string need not be aligned for floats, so they are copied instead of
        // being read in place.
        std::memcpy(samples.data(), sound.data(), samples.size() * sizeof(float));
        float const peak = std::ranges::max(samples);
        // Above 0.8 the sound was not just turned down by far too much, and below 1 its peaks are
        // not cut off.
        EXPECT_TRUE(peak > 0.8 && peak < 1) << peak;
    }
}

// More than one program reads at a time.
TEST(SequenceOfCuts, StaysInOrderHoweverLongItIs) {
    std::string const red = ColourClip("red"), blue = ColourClip("blue");
    std::vector<BE::SequenceCut> cuts;
    std::string colours, tones;
    // Builds forty cuts and the expected text side by side. Each round adds five red frames with
    // two tenths of tone, and a gap of the same length.
    for (int i = 0; i < 20; ++i) {
        cuts.insert(cuts.end(), {Cut(red, 2, 5), Cut("", 0, 5)});
        colours += "rrrrrkkkkk";
        tones += "tt--";
    }
    // It begins behind the end of its file.
    cuts.insert(cuts.end(), {Cut(blue, 20, 5), Cut(red, 0, 5)});
    TestJob job(BE::SequenceFactory::CreateSequence(u"Film", InfoOf(red), cuts));
    std::string const path = Encode(MakePreset("h264", "", ""), job);
    EXPECT_EQ(Colours(path), colours + "bbbbbrrrrr");
    EXPECT_EQ(Tones(path).substr(0, tones.size() + 4), tones + "--tt");
}

TEST(SequenceOfCuts, OfAProjectPlaysItsTracksTogether) {
    support::TempFolder folder;
    std::string const music = MakeClip("music.wav", Lavfi("sine=f=200:d=1:sample_rate=44100"));
    std::string const clip = ColourClip("lime");
    // In MLT the "out" of an entry is included, so 0 to 9 are ten frames. The blank on the video
    // track delays the clip by five, which makes 15 pictures in all.
    support::WriteFile(folder / "film.mlt", R"(<mlt><profile width="320" height="240" sample_aspect_num="1"
        sample_aspect_den="1" frame_rate_num="25" frame_rate_den="1" progressive="1"/>
        <producer id="clip"><property name="resource">)" +
                                                clip + R"(</property></producer>
        <producer id="music"><property name="resource">)" +
                                                music + R"(</property></producer>
        <playlist id="V1"><blank length="5"/><entry producer="clip" in="0" out="9"/></playlist>
        <playlist id="A1"><entry producer="music" in="0" out="9"/></playlist>
        <tractor id="all"><track producer="V1"/><track producer="A1"/></tractor></mlt>)");
    Ref<BE::IProject> project;
    Ref<BE::IProjectLoadStatus> status;
    ASSERT_EQ(BE::ReadProject(UTF8to16(folder / "film.mlt"), project, status), 0);
    ASSERT_EQ(project->GetSequences().size(), 1u);
    TestJob job(project->GetSequences().front());
    std::string const path = Encode(MakePreset("h264", "", ""), job);
    EXPECT_EQ(Colours(path), "kkkkkgggggggggg");
    // The music sounds from 0 to 0.4 s and the tone of the clip from 0.2 to 0.6 s. Six tenths in a
    // row are heard only if both tracks are in the result.
    EXPECT_EQ(Tones(path).substr(0, 6), "tttttt");
    // The height is that of the project's profile; the clip itself has 180 lines.
    EXPECT_EQ(ProbeFile(path).video.at("height"), "240");
}

// Where nothing of a file is to be seen, an editor shows something all the same.
TEST(SequenceOfCuts, LastsAndShowsWhatItsEditorShows) {
    support::TempFolder folder;
    // Each call writes over the same project file and returns the first sequence read from it. If
    // there is none, at(0) throws.
    auto const readProject = [&](std::string const& clip, std::string const& entry) {
        support::WriteFile(folder / "film.mlt", R"(<mlt><profile width="320" height="240" sample_aspect_num="1"
            sample_aspect_den="1" frame_rate_num="25" frame_rate_den="1" progressive="1"/><producer id="clip">)" +
                                                    clip + R"(</producer><playlist id="V1"><entry producer="clip" )" +
                                                    entry + R"(/></playlist></mlt>)");
        Ref<BE::IProject> project;
        Ref<BE::IProjectLoadStatus> status;
        EXPECT_EQ(BE::ReadProject(UTF8to16(folder / "film.mlt"), project, status), 0);
        return project->GetSequences().at(0);
    };
    auto const resource = [](std::string const& path) { return "<property name=\"resource\">" + path + "</property>"; };

    std::string const music = MakeClip("music.wav", Lavfi("sine=f=200:d=1:sample_rate=44100"));
    // The entry stands on a video track but its file has only sound, so ten black pictures have to
    // accompany the tone.
    TestJob sound(readProject(resource(music), R"(in="0" out="9")"));
    std::string const black = Encode(MakePreset("h264", "", ""), sound);
    EXPECT_EQ(Colours(black), "kkkkkkkkkk");
    EXPECT_EQ(Tones(black).substr(0, 4), "tttt");

    // The last picture stays until the end of a cut that is longer than its file.
    BE::IMediaInfoRef info;
    ASSERT_EQ(BE::ReadMediaInfo(UTF8to16(ColourClip("lime")), info), 0);
    std::int64_t const frames = info->duration.ticks / kFrame;
    // From three frames before the end of the file to six behind it, both included, are ten
    // frames: three are real and seven repeat the last one.
    TestJob beyond(readProject(resource(ColourClip("lime")),
                               "in=\"" + std::to_string(frames - 3) + "\" out=\"" + std::to_string(frames + 6) + "\""));
    EXPECT_EQ(Colours(Encode(MakePreset("h264", "", ""), beyond)), "gggggggggg");

    TestJob title(readProject(R"(<property name="mlt_service">qtext</property>)", R"(in="0" out="9")"));
    // A copy is needed, as the text that getenv points to may change with the next setenv.
    std::string const path = std::getenv("PATH");
    // The folder holds no programs, so the renderer that a title needs can't be found.
    setenv("PATH", folder.Path().c_str(), 1);
    Ref<IEncoder> encoder;
    CreateEncoderForPreset(MakePreset("h264", "", ""), encoder);
    EncodeCommand command;
    EXPECT_EQ(encoder->GetCommand(title, command), kExport_RendererMissing);
    // Must be reached before the test ends, because later tests in the same process start ffmpeg
    // by its name. The check above is an EXPECT, so it gets here even when that fails.
    setenv("PATH", path.c_str(), 1);
}

TEST(Footage, FilmUnderATelevisionRhythmComesBack) {
    // "telecine" spreads four pictures over five, so the 24 of a second become 30 frames, some
    // mixed from two neighbours. Taking the pulldown out has to give 24 again.
    std::string const source = MakeClip(
        "pulldown.mpg", Lavfi("testsrc2=d=1:s=320x240:r=24000/1001") +
                            Strings{"-vf", "telecine", "-c:v", "mpeg2video", "-q:v", "2", "-flags", "+ildct+ilme"});
    TestJob job(source);
    job.footage = Ref<FootageOverrideSettings>(new FootageOverrideSettings);
    job.footage->removePulldown = true;
    // Also when that film is to be read at half its speed.
    for (std::string const rate : {"24000/1001", "12000/1001"}) {
        Probe const probe = ProbeFile(Encode(MakePreset("h264", "", ""), job));
        EXPECT_EQ(probe.video.at("avg_frame_rate"), rate);
        EXPECT_EQ(probe.video.at("nb_read_packets"), "24");
        // Prepares the second round. The rate given here is that of the film without its pulldown,
        // so the same 24 frames come out at half the speed.
        job.footage->overrideFrameRate = true;
        job.footage->overriddenFrameRate = FrameRate::FromFraction(12000, 1001);
    }

    // Chosen together with such a film, others have no pulldown that could be removed.
    TestJob european(MakeClip(
        "fields.mpg", Lavfi("testsrc2=d=1:s=320x240:r=25") + Strings{"-c:v", "mpeg2video", "-flags", "+ildct+ilme",
                                                                     "-vf", "setfield=tff", "-field_order", "tt"}));
    // If the clip didn't count as interlaced, the check below would say nothing about pulldown.
    ASSERT_NE(european.sequence->GetMediaInfo()->fieldType, kFieldType_Progressive);
    european.footage = Ref<FootageOverrideSettings>(new FootageOverrideSettings);
    european.footage->removePulldown = true;
    // Taking one frame out of five, as for a real pulldown, would leave 20 of these 25.
    EXPECT_EQ(ProbeFile(Encode(MakePreset("h264", "", ""), european)).video.at("nb_read_packets"), "25");
}

TEST(Footage, ChaptersFollowTheFrameRate) {
    support::TempFolder const folder;
    support::WriteFile(folder / "chapters.txt",
                       ";FFMETADATA1\n[CHAPTER]\nTIMEBASE=1/10\nSTART=0\nEND=5\ntitle=One\n"
                       "[CHAPTER]\nTIMEBASE=1/10\nSTART=5\nEND=10\ntitle=Two\n");
    std::string const source = folder / "film.mkv";
    support::RunProgram({"ffmpeg", "-v", "error", "-i", support::PlainClip(), "-i", folder / "chapters.txt",
                         "-map_metadata", "1", "-c", "copy", source});
    TestJob job(source);
    job.footage = Ref<FootageOverrideSettings>(new FootageOverrideSettings);
    job.footage->overrideFrameRate = true;
    job.footage->overriddenFrameRate = FrameRate::FromFraction(10, 1);
    // The second chapter starts at 0.5 s. Frames that lasted 1/25 s now last 1/10 s, 2.5 times as
    // long, which moves it to 1.25 s.
    EXPECT_EQ(support::RunProgram({"ffprobe", "-v", "error", "-show_entries", "chapter=start_time:chapter_tags=title",
                                   "-of", "csv=p=0", Encode(MakePreset("h264", "", ""), job)}),
              "0.000000,One\n1.250000,Two\n");
}

TEST(SequenceOfCuts, ShowsTheEffectsOfAProjectWhereItsRendererIsInstalled) {
    support::TempFolder folder;
    std::string const clip = ColourClip("yellow");
    support::WriteFile(folder / "film.mlt", R"(<mlt><profile width="320" height="180" sample_aspect_num="1"
        sample_aspect_den="1" frame_rate_num="25" frame_rate_den="1" progressive="1"/>
        <consumer mlt_service="avformat" target=")" +
                                                (folder / "stolen.mkv") + R"("/>
        <producer id="clip"><property name="resource">)" +
                                                clip + R"(</property>
          <filter><property name="mlt_service">invert</property></filter></producer>
        <playlist id="V1"><entry producer="clip" in="0" out="9"/></playlist>
        <tractor id="all"><track producer="V1"/></tractor></mlt>)");
    Ref<BE::IProject> project;
    Ref<BE::IProjectLoadStatus> status;
    ASSERT_EQ(BE::ReadProject(UTF8to16(folder / "film.mlt"), project, status), 0);
    TestJob job(project->GetSequences().at(0));
    job.in = {2 * kFrame};
    job.out = {7 * kFrame};

    // Yellow inverted is blue, so these letters show that the filter of the project was applied.
    // The marks leave five of the ten frames.
    EXPECT_EQ(Colours(Encode(MakePreset("h264", "", ""), job)), "bbbbb");
    std::string const seen = support::ReadFile(job.folder / "work/project.mlt");
    // The out mark of the job is the first frame that is not shown, while MLT includes its "out":
    // 7 becomes 6.
    EXPECT_THAT(seen, testing::HasSubstr(" in=\"2\" out=\"6\""));
    EXPECT_THAT(seen, testing::HasSubstr("invert"));
    // The project brings a consumer with a target file of its own. It must not be in the project
    // that is kept in the work folder, as the result goes where the job says.
    EXPECT_THAT(seen, testing::Not(testing::HasSubstr("stolen")));
}
}  // namespace
