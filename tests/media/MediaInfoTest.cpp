#include "platform/media/BE/MediaInfo.h"

#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <sstream>

#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

namespace {

using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;

// All that is known about a file, in one line.
std::string Describe(BE::IMediaInfo const& info) {
    std::ostringstream text;
    text.precision(4);
    if (info.hasVideo) {
        text << info.width << "x" << info.height << " " << info.pixelAspectRatio.numerator << ":"
             << info.pixelAspectRatio.denominator;
        constexpr char const* kFields[] = {"", " upper", " lower"};
        text << kFields[info.fieldType] << (info.hasAlpha ? " alpha" : "") << (info.decoder.empty() ? "" : " ")
             << info.decoder;
        if (info.quarterTurns) text << " turns " << info.quarterTurns;
        if (info.frameRate != kFrameRate_None) text << " " << info.frameRate.FramesPerSecond() << " fps";
        text << "; ";
    }
    if (info.hasAudio) text << info.channels << " x " << info.sampleRate << "; ";
    if (info.monoStreams) text << info.monoStreams << " mono; ";
    text << info.duration.Seconds() << " s" << (info.durationIsGuess ? " guessed" : "");
    if (info.startTime != kTime_Invalid)
        text << "; " << UTF16to8(ZKL::Timecode(info.startTime, info.frameRate, info.timeDisplay).GetString());
    return text.str();
}

struct ClipCase {
    char const* name;
    // how ffmpeg makes it, with blanks between the arguments
    char const* arguments;
    char const* holds;
};

void PrintTo(ClipCase const& clip, std::ostream* out) { *out << clip.name; }

std::vector<std::string> Split(std::string const& text) {
    std::istringstream stream(text);
    return {std::istream_iterator<std::string>(stream), {}};
}

class Clips : public testing::TestWithParam<ClipCase> {};

TEST_P(Clips, AreDescribed) {
    std::string const clip = support::MakeClip(GetParam().name, Split(GetParam().arguments));
    BE::IMediaInfoRef info;
    ASSERT_EQ(BE::ReadMediaInfo(UTF8to16(clip), info), ZKL::kResult_OK);
    EXPECT_THAT(Describe(*info), testing::MatchesRegex(GetParam().holds));
    EXPECT_EQ(UTF16to8(info->path), clip);
}

#define PICTURE(size, rate) "-f lavfi -i testsrc2=d=1:s=" size ":r=" rate " "
#define SOUND "-f lavfi -i sine=d=1 "
#define H264 "-c:v libx264 -preset ultrafast -pix_fmt yuv420p "

INSTANTIATE_TEST_SUITE_P(
    Formats, Clips,
    testing::Values(
        ClipCase{"ntsc.mp4", PICTURE("320x180", "30000/1001") SOUND H264 "-c:a aac",
                 "320x180 1:1 29.97 fps; 1 x 44100; 1.001 s"},
        // The sound of the radio program that comes first does not belong to the picture.
        ClipCase{"programs.ts",
                 PICTURE("320x180", "25") SOUND "-map 1 -map 0 -map 1 -c:v mpeg2video -c:a mp2 -ac:a:1 2 "
                                                "-program title=Radio:st=0 -program title=Film:st=1:st=2",
                 "320x180 1:1 25 fps; 2 x 44100; 1.008 s"},
        // The sound is longer than the picture by more than some padding.
        ClipCase{"long-sound.mov", PICTURE("320x180", "24") "-f lavfi -i sine=d=3 " H264 "-c:a pcm_s16le",
                 "320x180 1:1 24 fps; 1 x 44100; 3 s"},
        ClipCase{"timecode.mov", PICTURE("320x180", "30000/1001") H264 "-timecode 01:00:10;12",
                 "320x180 1:1 29.97 fps; 1.001 s; 01:00:10;12"},
        ClipCase{"prores-alpha.mov", PICTURE("320x180", "25") "-c:v prores_ks -pix_fmt yuva444p10le",
                 "320x180 1:1 alpha 25 fps; 1 s"},
        ClipCase{"camera.mxf",
                 PICTURE("720x576", "25") SOUND
                 "-map 0 -map 1 -map 1 -c:v mpeg2video -vf setfield=tff -flags +ildct+ilme -aspect 16:9 -c:a pcm_s16le "
                 "-ar 48000 -timecode 10:00:00:00",
                 "720x576 512:351 upper 25 fps; 2 x 48000; 2 mono; 1 s; 10:00:00:00"},
        ClipCase{"lower.mxf",
                 PICTURE("720x576", "25") "-c:v mpeg2video -vf setfield=bff -flags +ildct+ilme -aspect 4:3",
                 "720x576 128:117 lower 25 fps; 1 s; 00:00:00:00"},
        ClipCase{"tape.dv", PICTURE("720x480", "30000/1001") "-c:v dvvideo -pix_fmt yuv411p -aspect 4:3",
                 "720x480 10:11 lower 29.97 fps; 1.001 s; 00:00:00:00"},
        ClipCase{"fields.ts",
                 PICTURE("1920x1080", "25") "-c:v libx264 -preset ultrafast -pix_fmt yuv420p -x264opts tff=1",
                 "1920x1080 1:1 upper 25 fps; 1 s"},
        ClipCase{"fields.mp4",
                 PICTURE("1920x1080", "30000/1001") "-c:v libx264 -preset ultrafast -pix_fmt yuv420p -x264opts bff=1",
                 "1920x1080 1:1 lower 29.97 fps; 1.001 s"},
        // Studio formats say it in another way than codecs do.
        ClipCase{"upper.mov", PICTURE("720x576", "50") "-vf interlace=scan=tff -c:v v210",
                 "720x576 1:1 upper 25 fps; 1 s"},
        ClipCase{"lower.mov", PICTURE("720x576", "50") "-vf interlace=scan=bff -c:v v210",
                 "720x576 1:1 lower 25 fps; 1 s"},
        ClipCase{"broadcast.ts", PICTURE("320x180", "50") SOUND H264 "-c:a mp2",
                 "320x180 1:1 50 fps; 1 x 44100; 1.008 s"},
        // Begins behind a whole picture, and has seven megabytes in front of the next one.
        ClipCase{"recording.ts",
                 "-f lavfi -i testsrc2=d=2:s=640x360:r=25 -vf noise=alls=99:allf=t " H264
                 "-qp 1 -g 25 -bsf:v noise=drop=not(n)",
                 "640x360 1:1 25 fps; 1.96 s"},
        ClipCase{"vp9-alpha.webm", PICTURE("320x180", "25") "-vf format=yuva420p -c:v libvpx-vp9 -cpu-used 8",
                 "320x180 1:1 alpha libvpx-vp9 25 fps; 1 s"},
        // Written in one go, as browsers do, it does not say how long it is.
        ClipCase{"live.webm", PICTURE("320x180", "25") "-c:v libvpx -live 1", "320x180 1:1 25 fps; 1 s"},
        ClipCase{"late.mkv", PICTURE("320x180", "25") SOUND H264 "-c:a pcm_s16le -output_ts_offset 100",
                 "320x180 1:1 25 fps; 1 x 44100; 1 s"},
        // About 30 pictures a second, as screens are recorded: some are missing, and some come in between.
        ClipCase{
            "screen.mp4",
            PICTURE("320x180", "60") "-vf select='mod(n,2)*gt(mod(n,31),8)+eq(mod(n,17),2)+not(n)' -fps_mode vfr " H264,
            "320x180 1:1 30 fps; 1 s"},
        // Ten pictures a second in the dark, and 30 when the light is on. How long the last one is seen, nobody knows.
        ClipCase{"dark.mp4",
                 "-f lavfi -i color=d=10:s=320x180:r=30 -vf setpts=(min(N\\,250)/10+max(N-250\\,0)/30)/TB "
                 "-fps_mode passthrough -enc_time_base 1/90000 " H264,
                 "320x180 1:1 30 fps; 26.6[37] s"},
        // 15 for longer than the header is read, then 30.
        ClipCase{"dusk.mkv",
                 "-f lavfi -i color=d=20:s=320x180:r=30 -vf setpts=(min(N\\,200)/15+max(N-200\\,0)/30)/TB "
                 "-fps_mode passthrough -enc_time_base 1/90000 " H264,
                 "320x180 1:1 30 fps; 26.6[37] s"},
        ClipCase{"steady.webm", PICTURE("320x180", "15") "-c:v libvpx -live 1", "320x180 1:1 15 fps; 0.999 s"},
        ClipCase{"odd-rate.avi", PICTURE("320x180", "12") "-c:v mjpeg", "320x180 1:1 12 fps; 1 s"},
        ClipCase{"song.mp3",
                 PICTURE("320x180", "1") SOUND
                 "-map 1 -map 0 -frames:v 1 -c:v png -disposition:v attached_pic -write_xing 0",
                 "1 x 44100; 1.045 s guessed"},
        ClipCase{"voice.wav", "-f lavfi -i anoisesrc=d=0.5:r=16000 -ac 2", "2 x 16000; 0.5 s"},
        ClipCase{"photo.jpg", PICTURE("320x180", "25") "-frames:v 1", "320x180 1:1; 0 s"},
        ClipCase{"clear.png", PICTURE("320x180", "25") "-frames:v 1 -pix_fmt rgba", "320x180 1:1 alpha; 0 s"}),
    [](auto const& info) {
        std::string name = info.param.name;
        std::replace_if(
            name.begin(), name.end(), [](char c) { return !std::isalnum(c); }, '_');
        return name;
    });

TEST(MediaInfo, FilmsOfPhonesStandUpright) {
    BE::IMediaInfoRef info;
    ASSERT_EQ(BE::ReadMediaInfo(UTF8to16(support::UprightClip("upright.mov")), info), ZKL::kResult_OK);
    EXPECT_EQ(Describe(*info), "320x180 1:1 turns 3 25 fps; 1 x 44100; 1 s");
}

// It has no rate, and its pictures came when the browser had time for them.
TEST(MediaInfo, RecordingsOfBrowsersHaveAUsualRate) {
    BE::IMediaInfoRef info;
    ASSERT_EQ(BE::ReadMediaInfo(UTF8to16(SOURCE_FOLDER "/tests/samples/browser.webm"), info), ZKL::kResult_OK);
    EXPECT_EQ(info->frameRate, FrameRate::FromFraction(30, 1));
}

// Its header was written before anybody knew the length, and claims most of an hour.
TEST(MediaInfo, AVIFilmsFromAPipeAreMeasured) {
    support::TempFolder const folder;
    support::WriteFile(folder / "piped.avi",
                       support::RunProgram({"ffmpeg", "-v", "error", "-i", support::PlainClip(), "-c:v", "mjpeg",
                                            "-c:a", "pcm_s16le", "-f", "avi", "-"}));
    BE::IMediaInfoRef piped, plain;
    ASSERT_EQ(BE::ReadMediaInfo(qelcore::utility::UTF8to16(folder / "piped.avi"), piped), 0);
    ASSERT_EQ(BE::ReadMediaInfo(qelcore::utility::UTF8to16(support::PlainClip()), plain), 0);
    EXPECT_NEAR(piped->duration.Seconds(), plain->duration.Seconds(), 0.1);
    EXPECT_NEAR(piped->pictureDuration.Seconds(), plain->pictureDuration.Seconds(), 0.1);
}

// Phones store a photo as the sensor saw it, and how it was held beside it.
TEST(MediaInfo, PhotosStandUpright) {
    support::TempFolder const folder;
    std::string photo = support::ReadFile(
        support::MakeClip("photo.jpg", {"-f", "lavfi", "-i", "testsrc2=d=1:s=320x180:r=25", "-frames:v", "1"}));
    constexpr char kTurnedRight[] = "\xFF\xE1\0\"Exif\0\0II*\0\x08\0\0\0\x01\0\x12\x01\x03\0\x01\0\0\0\x06\0\0\0\0\0\0";
    photo.insert(2, kTurnedRight, sizeof kTurnedRight);
    support::WriteFile(folder / "phone.jpg", photo);
    BE::IMediaInfoRef info;
    ASSERT_EQ(BE::ReadMediaInfo(UTF8to16(folder / "phone.jpg"), info), ZKL::kResult_OK);
    EXPECT_EQ(Describe(*info), "320x180 1:1 turns 1; 0 s");
}

// Whatever name the file system allows means this one file.
TEST(MediaInfo, NamesAreTakenLiterally) {
    support::TempFolder const folder;
    std::string const film = support::PlainClip();
    std::string const picture =
        support::MakeClip("drawing.png", {"-f", "lavfi", "-i", "testsrc2=s=320x180", "-frames:v", "1"});
    std::pair<char const*, std::string> const cases[] = {
        {"two words.mp4", film},        {"x#1@1?.mp4", film}, {"line\nbreak 'n\" $HOME.mp4", film},
        {"\xFFnot utf8\xC3.mp4", film}, {"http:x.mp4", film}, {"a%03d.png", picture},
    };
    for (auto const& [name, source] : cases) {
        SCOPED_TRACE(name);
        std::string const clip = folder / name;
        std::filesystem::copy_file(source, clip);
        BE::IMediaInfoRef info;
        ASSERT_EQ(BE::ReadMediaInfo(UTF8to16(clip), info), ZKL::kResult_OK);
        EXPECT_EQ(info->width, 320);
        EXPECT_EQ(UTF16to8(info->path), clip);
    }
}

TEST(MediaInfo, BadSourcesAreRefusedWithTheirReason) {
    support::TempFolder const folder;
    std::string const clip = support::ReadFile(support::PlainClip());
    std::filesystem::copy_file(support::PlainClip(), folder / "inner.mp4");
    support::WriteFile(folder / "empty.mov", "");
    support::WriteFile(folder / "text.mov", "Nothing to see here, only words.\n");
    support::WriteFile(folder / "words.txt", "Some players draw texts as pictures.\n");
    support::WriteFile(folder / "list.mov", "ffconcat version 1.0\nfile inner.mp4\n");
    support::WriteFile(folder / "stream.mov",
                       "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\ninner.mp4\n#EXT-X-ENDLIST\n");
    // Its index stands at the end.
    support::WriteFile(folder / "cut.mp4", clip.substr(0, clip.size() / 2));
    support::WriteFile(folder / "locked.mp4", clip);
    std::filesystem::create_directory(folder / "folder.mov");
    ASSERT_EQ(mkfifo((folder / "pipe.mov").c_str(), 0600), 0);

    std::pair<char const*, Result> const cases[] = {
        {"missing.mov", BE::kImport_FileMissing}, {"empty.mov", BE::kImport_SourceEmpty},
        {"text.mov", BE::kImport_NotMedia},       {"words.txt", BE::kImport_NotMedia},
        {"list.mov", BE::kImport_NotMedia},       {"stream.mov", BE::kImport_NotMedia},
        {"cut.mp4", BE::kImport_NotMedia},        {"folder.mov", BE::kImport_NotMedia},
        {"pipe.mov", BE::kImport_NotMedia},
    };
    BE::IMediaInfoRef info;
    for (auto const& [name, reason] : cases)
        EXPECT_EQ(BE::ReadMediaInfo(UTF8to16(folder / name), info), reason) << name;
    // Each of its tiles calls itself a picture, and the first one would be taken for the whole.
    EXPECT_EQ(BE::ReadMediaInfo(UTF8to16(SOURCE_FOLDER "/tests/samples/tiles.avif"), info), BE::kImport_NotMedia);
    EXPECT_EQ(BE::ReadMediaInfo(u"", info), BE::kImport_FileMissing);
    EXPECT_EQ(BE::ReadMediaInfo(UTF8to16(folder / "inner.mp4") + UTF16String(u"\0.mp4", 5), info),
              BE::kImport_FileMissing);

    // The superuser may read everything.
    std::filesystem::permissions(folder / "locked.mp4", std::filesystem::perms::none);
    std::filesystem::permissions(folder.Path(), std::filesystem::perms::all);
    if (geteuid() == 0) ASSERT_EQ(seteuid(65534), 0);
    EXPECT_EQ(BE::ReadMediaInfo(UTF8to16(folder / "locked.mp4"), info), BE::kImport_NoAccess);
    if (getuid() == 0) ASSERT_EQ(seteuid(0), 0);
    EXPECT_FALSE(info);
}

}  // namespace
