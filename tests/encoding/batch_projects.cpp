// Effects, titles and transitions of editing projects, as the program of their editors renders them.
#include <gmock/gmock.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <regex>
#include <thread>

#include "platform/core/TestHelp.h"
#include "platform/core/qelcore/Confinement.h"
#include "platform/core/qelcore/Descriptor.h"
#include "platform/encoding/RWTBatch/Projects.h"
#include "platform/encoding/TestHelp.h"
#include "tests/encoding/BatchHelp.h"
#include "tests/encoding/host_encode.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

namespace {
using namespace batch;

class ProjectEffects : public testing::Test {
protected:
    // As a server runs it: without a display.
    ProjectEffects() { unsetenv("DISPLAY"); }

    static void Melt(std::vector<std::string> const& arguments) {
        std::vector<std::string> command{"env", "QT_QPA_PLATFORM=offscreen", "DISPLAY=none", "melt", "-silent"};
        command.insert(command.end(), arguments.begin(), arguments.end());
        support::RunProgram(command);
    }

    // Puts the only sequence of the project into the queue.
    IBatchItemRef Add(std::string const& project, std::string const& video = "", std::string const& film = "film.mp4",
                      std::string const& format = "h264") {
        ::Ref<BE::IProject> read;
        ::Ref<BE::IProjectLoadStatus> status;
        EXPECT_EQ(LoadNativeProject(ToUTF16(project), read, status), 0);
        unsigned found = 0;
        std::vector<IBatchItemGroupRef> groups;
        EXPECT_EQ(CreateBatchGroupsFromFNKProject(read, status, {}, found, groups), 0);
        AddOutputs(groups.at(0), {{mFolder / film, hosttest::MakePreset(format, video, "")}});
        GetBatchInstance()->AddItemGroup(groups.at(0));
        return groups.at(0)->GetItemAt(0);
    }

    // The same, encoded.
    template <typename... Choices> IBatchItemRef Encode(std::string const& project, Choices const&... choices) {
        IBatchItemRef const output = Add(project, choices...);
        EXPECT_TRUE(RWTBatch::testhelp::RunQueue());
        return output;
    }

    // "4002": red, green, blue and alpha, in quarters.
    static std::string ReadPixel(std::string const& film, int x, int y) {
        std::string const place = std::to_string(x) + ":" + std::to_string(y);
        std::string pixel;
        for (unsigned char const value :
             support::RunProgram({"ffmpeg", "-v", "error", "-i", film, "-frames:v", "1", "-vf",
                                  "format=rgba,crop=1:1:" + place, "-f", "rawvideo", "-"}))
            pixel += char('0' + (value + 32) / 64);
        return pixel;
    }

    std::string WriteProject(std::string const& effects) {
        support::WriteFile(mFolder / "cut.mlt", R"(<mlt><profile width="320" height="180" sample_aspect_num="1"
            sample_aspect_den="1" frame_rate_num="25" frame_rate_den="1" progressive="1"/>
            <producer id="clip" in="0" out="9"><property name="resource">)" +
                                                    support::PlainClip() +
                                                    R"(</property><property name="mlt_service">avformat</property>)" +
                                                    effects + R"(</producer>
            <playlist id="V1"><entry producer="clip" in="0" out="9"/></playlist>
            <tractor id="all"><track producer="V1"/></tractor></mlt>)");
        return mFolder / "cut.mlt";
    }

    support::TempFolder mFolder;
};

constexpr char const* kTitle = R"(<kdenlivetitle duration="15" width="352" height="288" out="14">
<item type="QGraphicsTextItem" z-index="0"><position x="40" y="60"><transform>1,0,0,0,1,0,0,0,1</transform></position>
<content font="DejaVu Sans" font-pixel-size="60" font-color="255,255,0,255" alignment="1" box-width="300"
 box-height="80">Title</content></item><startviewport rect="0,0,352,288"/><endviewport rect="0,0,352,288"/>
<background color="0,0,0,0"/></kdenlivetitle>)";

TEST_F(ProjectEffects, AreInTheFilmAsTheEditorShowsThem) {
    std::string const bars = support::MakeClip("bars.mp4", {"-f", "lavfi", "-i", "smptebars=d=2:s=320x180:r=25"});
    support::WriteFile(mFolder / "title.kdenlivetitle", kTitle);
    // Two clips that dissolve into each other, a title over them and a filter over all.
    Melt({"-profile",
          "cif_15",
          support::PlainClip(),
          "in=0",
          "out=14",
          bars,
          "in=5",
          "out=24",
          "-mix",
          "6",
          "-mixer",
          "luma",
          "-track",
          mFolder / "title.kdenlivetitle",
          "out=14",
          "-transition",
          "qtblend",
          "-filter",
          "sepia",
          "-consumer",
          "xml:" + (mFolder / "cut.mlt")});
    Melt({mFolder / "cut.mlt", "-consumer", "avformat:" + (mFolder / "reference.mkv"), "vcodec=ffv1", "acodec=flac",
          "real_time=-1", "ante=:"});

    EXPECT_EQ(Ending(Encode(mFolder / "cut.mlt")), "Done");
    EXPECT_EQ(CountFrames(mFolder / "film.mp4"), CountFrames(mFolder / "reference.mkv"));
    std::string const likeness =
        support::RunProgram({"ffmpeg", "-v", "error", "-i", mFolder / "reference.mkv", "-i", mFolder / "film.mp4",
                             "-lavfi", "ssim=stats_file=-", "-f", "null", "-"});
    std::regex const all("All:([0-9.]+)");
    int frames = 0;
    for (std::sregex_iterator match(likeness.begin(), likeness.end(), all), end; match != end; ++match, ++frames)
        EXPECT_GT(std::stod((*match)[1]), 0.9) << "frame " << frames;
    EXPECT_EQ(frames, CountFrames(mFolder / "film.mp4"));
}

// The renderer tells neither that pictures consist of fields, nor how many speakers there are.
TEST_F(ProjectEffects, KeepFieldsAndSpeakersInOrder) {
    std::string const clip = support::MakeClip(
        "fields.mkv",
        {"-f", "lavfi", "-i", "testsrc2=s=320x180:r=50:d=1,scroll=h=0.02,tinterlace=interleave_top", "-f", "lavfi",
         "-i", "anoisesrc=d=1,pan=5.1|BL=c0|BR=c0", "-c:v", "ffv1", "-field_order", "tt", "-c:a", "pcm_s16le"});
    support::WriteFile(mFolder / "cut.mlt", R"(<mlt><profile width="320" height="180" sample_aspect_num="1"
        sample_aspect_den="1" frame_rate_num="25" frame_rate_den="1" progressive="0"/>
        <producer id="clip" in="0" out="19"><property name="resource">)" +
                                                clip + R"(</property></producer>
        <playlist id="V1"><entry producer="clip" in="0" out="19"/></playlist>
        <tractor id="all"><property name="shotcut:projectAudioChannels">6</property><track producer="V1"/>
          <filter><property name="mlt_service">sepia</property></filter></tractor></mlt>)");
    EXPECT_EQ(Ending(Encode(mFolder / "cut.mlt")), "Done");
    std::string const fields =
        support::RunProgram({"ffmpeg", "-v", "error", "-i", mFolder / "film.mp4", "-an", "-vf",
                             "idet,metadata=print:key=lavfi.idet.multiple.current_frame:file=-", "-f", "null", "-"});
    EXPECT_THAT(fields, testing::HasSubstr("progressive"));
    EXPECT_THAT(fields, testing::Not(testing::HasSubstr("=tff"))) << "combs";
    EXPECT_THAT(fields, testing::Not(testing::HasSubstr("=bff"))) << "combs";
    EXPECT_THAT(support::RunProgram({"ffprobe", "-v", "error", "-select_streams", "a", "-show_entries",
                                     "stream=channels", mFolder / "film.mp4"}),
                testing::HasSubstr("channels=6"));
}

// Small pictures are often taken for those of old television.
TEST_F(ProjectEffects, KeepTheirColoursInALargerFrame) {
    support::WriteFile(mFolder / "cut.mlt", R"(<mlt><profile width="320" height="180" sample_aspect_num="1"
        sample_aspect_den="1" frame_rate_num="25" frame_rate_den="1" colorspace="709"/>
        <producer id="green" in="0" out="4" mlt_service="color" resource="#008000"/>
        <tractor id="all"><track producer="green"/></tractor></mlt>)");
    EXPECT_EQ(Ending(Encode(mFolder / "cut.mlt", R"(width="1280" height="720")")), "Done");
    std::string const pixel =
        support::RunProgram({"ffmpeg", "-v", "error", "-i", mFolder / "film.mp4", "-frames:v", "1", "-vf",
                             "crop=2:2,scale=in_color_matrix=bt709,format=rgb24", "-f", "rawvideo", "-"});
    EXPECT_NEAR(static_cast<unsigned char>(pixel.at(1)), 128, 4);
}

// The later one was set first.
TEST_F(ProjectEffects, LeaveMarkersInTheirPlaces) {
    support::WriteFile(mFolder / "cut.mlt", R"(<mlt><producer id="clip" in="0" out="9" resource=")" +
                                                support::PlainClip() + R"("/><tractor id="all">
        <properties name="shotcut:markers"><properties name="0" text="Two" start="5"/>
          <properties name="1" text="One" start="0"/></properties><track producer="clip"/></tractor></mlt>)");
    EXPECT_EQ(Ending(Encode(mFolder / "cut.mlt")), "Done");
    std::vector<std::string> titles;
    for (auto const& chapter : hosttest::ProbeFile(mFolder / "film.mp4").chapters)
        titles.push_back(chapter.at("tag:title"));
    EXPECT_THAT(titles, testing::ElementsAre("One", "Two"));
}

TEST_F(ProjectEffects, ComeOutAsTheyWereEdited) {
    auto const box = [](std::string const& place, std::string const& colour) {
        return R"(<producer id="above" out="9" mlt_service="kdenlivetitle" xmldata="&lt;kdenlivetitle width='320'
            height='180' out='9'>&lt;item type='QGraphicsRectItem' z-index='0'>&lt;position x='0' y='0'>
            &lt;transform>1,0,0,0,1,0,0,0,1&lt;/transform>&lt;/position>&lt;content penwidth='0' pencolor='0,0,0,0'
            brushcolor=')" +
               colour + "' rect='" + place +
               "'/>&lt;/item>&lt;startviewport rect='0,0,320,180'/>&lt;endviewport rect='0,0,320,180'/>"
               "&lt;background color='0,0,0,0'/>&lt;/kdenlivetitle>\"/>";
    };
    std::string const blue = R"(<producer id="above" out="9" mlt_service="color" resource="blue"/>)",
                      blend = R"(<transition mlt_service="qtblend" a_track="0" b_track="1" always_active="1"/>)",
                      redBox = box("80,40,160,100", "255,0,0,255"), prores = R"(codec="prores")";
    struct {
        std::string film, format, video, above, effect, corner, middle;
    } const cases[] = {
        {"title.png", "png", "", redBox, blend, "0000", "4004"},
        {"title.mov", "quicktime", R"(codec="prores" profile="4444")", redBox, blend, "0000", "4004"},
        {"title.gif", "gif", "", redBox, blend, "0004", "4004"},
        {"line.mov", "quicktime", prores, box("0,90,320,1", "255,0,0,255"), blend, "0004", "4004"},
        {"half.mov", "quicktime", prores, box("0,80,320,20", "255,0,0,128"), blend, "0004", "2004"},
        // Wipes of an editor that is installed elsewhere. The renderer's own goes from left to right.
        {"wipe.png", "png", "", blue,
         R"(<transition mlt_service="luma" a_track="0" b_track="1" out="9" resource="/app/lumas/luma01.pgm"/>)", "0044",
         "0000"},
        {"inset.mp4", "h264", "", blue,
         R"(<transition mlt_service="composite" a_track="0" b_track="1" out="9" luma="/app/lumas/linear_x.png"
            geometry="0=80 45 160 90 100"/>)",
         "0004", "0044"},
        {"uncovered.png", "png", "", blue,
         R"(<transition mlt_service="composite" a_track="0" b_track="1" out="9" luma="/app/lumas/luma01.pgm"
            geometry="0=80 45 160 90 100"/>)",
         "0004", "0044"},
        // The renderer itself gives it this background.
        {"small.mp4", "h264", "", blue,
         R"(<filter mlt_service="affine" background="colour:0" transition.rect="80 45 160 90 1"/>)", "0004", "0044"},
    };
    for (auto const& [film, format, video, above, effect, corner, middle] : cases) {
        SCOPED_TRACE(film);
        support::WriteFile(mFolder / "cut.mlt", R"(<mlt><profile width="320" height="180" sample_aspect_num="1"
            sample_aspect_den="1" frame_rate_num="25" frame_rate_den="1" progressive="1" colorspace="709"/>
            <producer id="black" out="999" mlt_service="color" resource="black"><property
            name="kdenlive:playlistid">black_track</property></producer>)" +
                                                    above +
                                                    R"(<playlist id="V1"><entry producer="above" in="0" out="9"/>
            </playlist><tractor id="all"><track producer="black"/><track producer="V1"/>)" +
                                                    effect + "</tractor></mlt>");
        std::string const ending = Ending(Encode(mFolder / "cut.mlt", video, film, format));
        EXPECT_THAT(ending, testing::StartsWith("Done"));
        std::string const shown = format == "png" ? film.substr(0, film.find('.')) + "_00003.png" : film;
        EXPECT_EQ(ReadPixel(mFolder / shown, 10, 10), corner);
        EXPECT_EQ(ReadPixel(mFolder / shown, 160, 90), middle);
    }
}

TEST_F(ProjectEffects, ThatEditorsOfferAreKnown) {
    std::string effects;
    for (std::string const effect :
         {R"("affine" background="color:#00000000" transition.rect="0 0 160 90" transition.fix_rotate_x="20")",
          R"("avfilter.gblur" av.sigma="2")", R"("box_blur" hradius="3" vradius="3")",
          R"("brightness" level="0=0;5=1")", R"("crop" left="20")",
          R"("dynamictext" argument="#frame# of a day" family="Sans" size="40")", R"("frei0r.alphaspot" Shape="0")",
          R"("lift_gamma_gain" gain_r="1.2")", R"("mask_start" filter="frei0r.select0r" filter.0="#00ff00")",
          R"("mask_apply" transition="qtblend")", R"("qtblend" rect="10 10 300 160 1" rotation="5")",
          R"("qtext" html="&lt;b>Title&lt;/b>")", R"("sox" effect="flanger 0 2 0 71 0.5 sine 25 linear")",
          R"("volume" level="-6")"})
        effects += "<filter mlt_service=" + effect + "/>";
    EXPECT_EQ(Ending(Encode(WriteProject(effects))), "Done");
}

// Whoever sends a project could have it draw what only its receiver may read, and wait for the film.
TEST_F(ProjectEffects, ShowNoPrivateTexts) {
    if (!qelcore::utility::CanConfine()) GTEST_SKIP() << "this system cannot confine the renderer";
    int films = 0;
    auto const encode = [&](std::string const& effects) {
        std::string const film = std::to_string(++films) + ".mp4",
                          project = WriteProject(effects + R"(<filter mlt_service="sepia"/>)");
        EXPECT_THAT(Ending(Encode(project, "", film)), testing::StartsWith("Done"));
        return support::RunProgram({"ffmpeg", "-v", "error", "-i", mFolder / film, "-f", "md5", "-"});
    };
    auto const draw = [&](std::string const& file) {
        return R"(<filter mlt_service="avfilter.drawtext" av.fontsize="30" av.fontcolor="white" av.textfile=")" + file +
               "\"/>";
    };
    std::string const key = mFolder / "id_ed25519";
    support::WriteFile(key, "-----BEGIN OPENSSH PRIVATE KEY-----\nb3BlbnNzaC1rZXktdjEAAAAA\n");
    support::WriteFile(mFolder / "login.ini", "[login]\nuser=me\npassword=secret\n");
    support::WriteFile(mFolder / "login.json", R"({"user": "me", "password": "secret"})");
    support::WriteFile(mFolder / "Preferences", R"({"content": "secret"})");
    support::WriteFile(mFolder / "talk.log", "12:34:56 <me> The code is 4711.\n12:35:10 <you> Thanks!\n");
    support::WriteFile(mFolder / "codes.csv", "1,4711,\"door\"\n2,4712,\"safe\"\n");
    support::WriteFile(mFolder / "words.srt", "1\n00:00:00,000 --> 00:00:01,000\nHello\n");
    std::filesystem::create_symlink(key, mFolder / "lut.cube");

    std::string const plain = encode("");
    EXPECT_NE(encode(draw(mFolder / "words.srt")), plain) << "what projects show is shown";
    EXPECT_EQ(encode(draw(key) + draw(mFolder / "login.ini") + draw(mFolder / "login.json") +
                     draw(mFolder / "Preferences") + draw(mFolder / "lut.cube") + draw(mFolder / "talk.log") +
                     draw(mFolder / "codes.csv") + draw("/etc/passwd")),
              plain);

    std::string const inner = mFolder / "inner.mlt";
    auto const encodeInner = [&](std::string const& effects) {
        std::filesystem::rename(WriteProject(effects), inner);
        return encode(R"(<filter mlt_service="watermark" resource=")" + inner + "\"/>");
    };
    std::string const watermark = encodeInner("");
    EXPECT_NE(encodeInner(draw(mFolder / "words.srt")), watermark);
    EXPECT_EQ(encodeInner(draw(key)), watermark);
}

// Neither picture nor sound is in a file that the project names.
TEST_F(ProjectEffects, AreNotNeededForAProjectInAProject) {
    std::string const inner = WriteProject("");
    support::WriteFile(mFolder / "outer.mlt",
                       R"(<mlt><producer id="inner" in="0" out="9" mlt_service="xml" resource=")" + inner +
                           R"("/><tractor id="all"><track producer="inner"/></tractor></mlt>)");
    EXPECT_EQ(Ending(Encode(mFolder / "outer.mlt")), "Done");
    EXPECT_EQ(CountFrames(mFolder / "film.mp4"), 10);
}

// Recordings begin anywhere: with parts of pictures, or with sound alone.
TEST_F(ProjectEffects, AreNotNeededToCutWhereTheEditorDoes) {
    for (auto const& [name, lost] : {std::pair<std::string, std::string>{"begun.ts", "10"}, {"begun.mkv", "25"}}) {
        // Picture 35 is green.
        std::string const film = support::MakeClip(
            name, {"-f", "lavfi", "-i",
                   "color=red:s=320x180:r=25:d=3,drawbox=c=lime:t=fill:enable=eq(n\\,35),drawbox=c=blue:t=fill:"
                   "enable=gt(n\\,35)",
                   "-f", "lavfi", "-i", "sine=d=3", "-c:v", "libx264", "-g", "25", "-sc_threshold", "0", "-bsf:v",
                   "noise=drop=lt(n\\," + lost + ")"});
        support::WriteFile(mFolder / "cut.mlt", R"(<mlt><producer id="clip" out="49" resource=")" + film + R"("/>
            <playlist id="V1"><entry producer="clip" in="10" out="19"/></playlist></mlt>)");
        EXPECT_EQ(Ending(Encode(mFolder / "cut.mlt", "", name + ".mp4")), "Done");
        EXPECT_EQ(ReadPixel(mFolder / (name + ".mp4"), 160, 90), "0404") << name;
        EXPECT_EQ(CountFrames(mFolder / (name + ".mp4")), 10) << name;
    }
}

// A recorded screen has a new picture only when something moves, and a slide show has few.
TEST_F(ProjectEffects, AreNotNeededToShowWhatStandsStill) {
    std::string const moving = "select=lt(t\\,2.02)+gt(t\\,7)";
    std::pair<std::string, std::string> const films[] = {
        {"screen.mkv", moving},    {"screen.mp4", moving},    {"screen.avi", moving},
        {"slides.mp4", "fps=1/3"}, {"slides.avi", "fps=1/3"},
    };
    for (auto const& [name, pictures] : films) {
        std::string const screen = support::MakeClip(
            name, {"-f", "lavfi", "-i",
                   "color=red:s=320x180:r=25:d=8,drawbox=c=lime:t=fill:enable=gte(t\\,1),drawbox=c=blue:t=fill:"
                   "enable=gt(t\\,7)",
                   "-vf", pictures, "-fps_mode", "vfr"});
        support::WriteFile(mFolder / "cut.mlt", R"(<mlt><producer id="clip" out="199" resource=")" + screen + R"("/>
            <playlist id="V1"><entry producer="clip" in="100" out="109"/><entry producer="clip" in="125" out="134"/>
            <entry producer="clip" in="0" out="9"/></playlist></mlt>)");
        EXPECT_EQ(Ending(Encode(mFolder / "cut.mlt", "", name + ".mp4")), "Done");
        EXPECT_EQ(ReadPixel(mFolder / (name + ".mp4"), 160, 90), "0404") << name;
        EXPECT_EQ(CountFrames(mFolder / (name + ".mp4")), 30) << name;
    }
}

// Whoever sends a project could have it lock the files of its receiver, or tell who he is.
TEST_F(ProjectEffects, CannotActOutsideOfTheirFilm) {
    if (!qelcore::utility::CanConfine()) GTEST_SKIP() << "this system cannot confine the renderer";
    qelcore::filesupport::Descriptor const server(socket(AF_INET, SOCK_STREAM, 0));
    sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t size = sizeof address;
    ASSERT_EQ(bind(server.Get(), reinterpret_cast<sockaddr*>(&address), size), 0);
    ASSERT_EQ(listen(server.Get(), 1), 0);
    getsockname(server.Get(), reinterpret_cast<sockaddr*>(&address), &size);
    // The library looks harmless, and so does the project's folder, from which the renderer runs.
    std::filesystem::copy_file(HARMFUL_PLUGIN, mFolder / "lut.srt");
    std::filesystem::create_symlink("lut.srt", mFolder / "lut.so");

    std::pair<std::string, std::string> const cases[] = {
        {"command", R"(<filter mlt_service="affine" background="xml-string:&lt;mlt>&lt;consumer mlt_service='null'
            post='chmod 0 letter.txt'/>&lt;producer id='any' mlt_service='color'/>&lt;/mlt>"/>)"},
        {"library", R"(<filter mlt_service="sox" effect="ladspa ./lut.so any" file="lut.so"/>)"},
        {"address", R"(<filter mlt_service="watermark" resource="avformat:http://127.0.0.1:)" +
                        std::to_string(ntohs(address.sin_port)) + "\"/>"},
    };
    for (auto const& [harm, effect] : cases) {
        SCOPED_TRACE(harm);
        std::filesystem::remove(mFolder / "letter.txt");
        support::WriteFile(mFolder / "letter.txt", "dear");
        EXPECT_THAT(Ending(Encode(WriteProject(effect), "", harm + ".mp4")), testing::StartsWith("Done"));
        EXPECT_EQ(CountFrames(mFolder / (harm + ".mp4")), 10);
        EXPECT_NE(std::filesystem::status(mFolder / "letter.txt").permissions(), std::filesystem::perms::none);
        pollfd news{server.Get(), POLLIN, 0};
        EXPECT_EQ(poll(&news, 1, 0), 0);
    }
}

TEST_F(ProjectEffects, AreNotLostWithoutAWord) {
    std::string const project = WriteProject(R"(<filter mlt_service="sepia"/>)");
    IBatchItemRef const output = Add(project);
    std::filesystem::rename(project, mFolder / "final cut.mlt");
    EXPECT_TRUE(RWTBatch::testhelp::RunQueue());
    EXPECT_EQ(Ending(output), "Failed: cut.mlt: The file could not be found.");
}

// It may wait for itself, and the queue would wait for it.
TEST_F(ProjectEffects, ARendererThatStandsStillIsGivenUp) {
    // Many people keep a Python environment in a folder of this name, which is no program.
    std::filesystem::create_directories(mFolder / "bin/env");
    std::filesystem::create_symlink(STANDING_RENDERER, mFolder / "bin/melt");
    std::string const path = std::getenv("PATH");
    setenv("PATH", ((mFolder / "bin:") + path).c_str(), 1);
    qelcore::testhelp::TestClock clock;
    std::jthread const time([&](std::stop_token ended) {
        while (!ended.stop_requested()) {
            clock.Advance(std::chrono::minutes(1));
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
    });
    EXPECT_THAT(Ending(Encode(WriteProject(R"(<filter mlt_service="sepia"/>)"))),
                testing::StartsWith("Failed: cut.mlt: The program \"melt\" has given no picture"));
    setenv("PATH", path.c_str(), 1);
}

// On a busy system the renderer may give nothing, and the encoder finds no film to read.
TEST_F(ProjectEffects, AreRenderedAgainWhenNothingCame) {
    Program const program(mFolder, "[ $runs = 1 ] && exit 1");
    EXPECT_EQ(Ending(Encode(WriteProject(R"(<filter mlt_service="sepia"/>)"))), "Done");
    EXPECT_EQ(program.Runs(), 2u);
}

// Behind the last picture the whole file is written once more, which takes long on a slow drive.
TEST_F(ProjectEffects, AreNotLostWhileTheFilmIsFinished) {
    std::string const isWritten = mFolder / "written";
    Program const program(mFolder, "ffmpeg \"$@\" && touch '" + isWritten + "' && sleep 2; exit");
    qelcore::testhelp::TestClock clock;
    std::jthread const time([&](std::stop_token ended) {
        while (!ended.stop_requested()) {
            if (std::filesystem::exists(isWritten)) clock.Advance(std::chrono::minutes(1));
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
    });
    EXPECT_EQ(Ending(Encode(WriteProject(R"(<filter mlt_service="sepia"/>)"))), "Done");
}

TEST_F(ProjectEffects, ThatAreMissingAreNamed) {
    // With one for graphics cards, the film would be noise.
    EXPECT_EQ(Ending(Encode(WriteProject(R"(<filter><property name="mlt_service">movit.blur</property></filter>)"))),
              "DoneWithWarnings: cut.mlt: These effects were left out: movit.blur");

    std::string const project = WriteProject(R"(
        <filter><property name="mlt_service">frei0r.nosuch</property></filter>
        <filter><property name="mlt_service">sepia</property></filter>)");
    EXPECT_EQ(Ending(Encode(project)), "DoneWithWarnings: cut.mlt: These effects were left out: frei0r.nosuch");

    // Without the renderer none of them is there.
    std::filesystem::create_directory(mFolder / "bin");
    for (std::string const name : {"ffmpeg", "setpriv"})
        std::filesystem::create_symlink("/usr/bin/" + name, (mFolder / "bin/") + name);
    setenv("PATH", (mFolder / "bin").c_str(), 1);
    EXPECT_EQ(Ending(Encode(project)), "DoneWithWarnings: cut.mlt: These effects were left out: frei0r.nosuch, sepia");
    support::WriteFile(mFolder / "bin/melt", "#!/bin/sh\n");
    std::filesystem::permissions(mFolder / "bin/melt", std::filesystem::perms::owner_all);
    EXPECT_THAT(Ending(Encode(project)),
                testing::StartsWith("DoneWithWarnings: cut.mlt: This system cannot keep the program \"melt\" away"));
}
}  // namespace
