// A stretch that was marked in the player is what its film shows. Each picture has a brightness of its own, so the
// tests see which ones are there.
#include <gmock/gmock.h>
#include <sched.h>

#include <QTest>
#include <algorithm>
#include <cmath>
#include <numeric>

#include "platform/core/qelcore/Debug.h"
#include "platform/encoding/IngestGlue/StitchClip.h"
#include "platform/media/BE/PictureTimes.h"
#include "platform/services/HS/PlayerView.h"
#include "tests/encoding/host_encode.h"
#include "tests/support/Clips.h"
#include "tests/toolkit/ShownWindow.h"

using qelcore::utility::UTF8to16;
using qelui::testhelp::User;
using UIF::Commander;

namespace {
using Strings = std::vector<std::string>;
using Pictures = std::vector<int>;

Strings operator+(Strings a, Strings const& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

// The number of a picture with this brightness, between 16 and 235.
int NumberOf(double brightness) { return int(std::lround((brightness - 20) / 8)); }

Pictures PicturesIn(std::string const& path) {
    std::string const pixels =
        support::RunProgram({"ffmpeg", "-v", "quiet", "-i", "file:" + path, "-an", "-vf", "scale=2:2:flags=area",
                             "-fps_mode", "passthrough", "-f", "rawvideo", "-pix_fmt", "yuv420p", "-"});
    constexpr std::size_t kPicture = 6;
    Pictures numbers;
    for (std::size_t at = 0; at < pixels.size(); at += kPicture)
        numbers.push_back(NumberOf(static_cast<unsigned char>(pixels[at])));
    return numbers;
}

Strings const kH264{"-c:v", "libx264", "-crf", "1", "-pix_fmt", "yuv420p"}, kVP8{"-c:v", "libvpx", "-b:v", "2M"};
Strings const kOldAVI{"-c:v", "mpeg4", "-q:v", "1", "-bf", "2"};
Strings const kSound{"-f", "lavfi", "-i", "sine=d=1"};

// 25 pictures, 40 ms apart, or when `times` says, in milliseconds.
Strings Film(Strings const& codec, std::string const& times = "N*40", Strings const& before = {}) {
    return before +
           Strings{"-f", "lavfi", "-i",
                   "color=black:d=1:s=64x36:r=25,geq=lum=20+N*8:cb=128:cr=128,settb=1/1000,setpts='" + times + "'"} +
           kSound + codec + Strings{"-fps_mode", "passthrough", "-enc_time_base", "1/1000"};
}
Strings Copy(Strings const& film, Strings const& before = {}) {
    return before + Strings{"-i", support::MakeClip("original.mp4", film), "-c", "copy"};
}
// The rate that they tell is that of their pictures, not one that ffmpeg assumes when it encodes them.
Strings BrowserFilm(std::string const& times) {
    return Copy(Film({"-c:v", "libvpx-vp9", "-b:v", "2M"}, times)) + Strings{"-c:a", "libopus"};
}

// Every eighth picture is a whole one, and three that are seen before it are stored behind it.
Strings const kOpen = Film(kH264 + Strings{"-g", "8", "-bf", "3", "-x264-params", "open-gop=1:scenecut=0:b-adapt=0"});

// As phones and browsers store them, about 30 a second.
std::string const kUneven = "N*100/3+mod(N*N*7+N*3\\,25)-12+12*not(N)";
// A screen on which nothing moved for a while, and two pictures at once at either end of the stretch.
std::string const kScreen = "N*100/3+200*gt(N\\,8)-20*eq(N\\,6)-20*eq(N\\,16)";

// The same at a steady rate, of which the file tells.
Strings Steady(Strings const& codec, std::string const& rate) {
    return Strings{"-f", "lavfi", "-i", "color=black:s=64x36:r=" + rate + ",geq=lum=20+N*8:cb=128:cr=128"} + kSound +
           codec + Strings{"-frames:v", "25"};
}

std::string CaseName(std::string film) {
    std::replace_if(
        film.begin(), film.end(), [](char c) { return !std::isalnum(c); }, '_');
    return film;
}

struct Whole {
    char const* film;
    Strings arguments;
    bool isEven = false;  // each picture is seen for one step
};
void PrintTo(Whole const& whole, std::ostream* out) { *out << whole.film; }
class WholeFilm : public ::testing::TestWithParam<Whole> {};

struct Marked {
    char const* film;
    Strings arguments;  // none: a recording of a browser
    char16_t const* preset = u"High Quality";
    // Pictures that came too soon after another one for the steps of the result.
    Pictures leftOut = {};
};
void PrintTo(Marked const& marked, std::ostream* out) { *out << marked.film; }

class PlayedFilm : public ::testing::Test {
protected:
    PlayedFilm() {
        qelcore::debug::DebugDatabase::SetEntry("Player.Sound", "null");
        mPlayer = mWindow.Add<HS::PlayerView>();
        mPlayer->UI_SetLocalRectF({0, 0, 320, 260});
    }
    int Shown() {
        auto const picture = mPlayer->GetPicture();
        if (!picture) return -1;
        auto const* const pixels = static_cast<std::uint8_t const*>(picture->GetPixels());
        int const middle =
            picture->GetBounds().bottom / 2 * picture->GetRowBytes() + picture->GetBounds().right / 2 * 4;
        return NumberOf(pixels[middle] / (255.0 / 219) + 16);
    }
    bool Shows(int number) {
        return QTest::qWaitFor([&] { return Shown() == number; }, 10000);
    }

    ShownWindow mWindow;
    Ptr<HS::PlayerView> mPlayer;
};

class MarkedStretch : public PlayedFilm, public ::testing::WithParamInterface<Marked> {};
}  // namespace

TEST_P(MarkedStretch, IsWhatItsFilmShows) {
    std::string const film = GetParam().arguments.empty()
                                 ? std::string(SOURCE_FOLDER "/tests/samples/") + GetParam().film
                                 : support::MakeClip(GetParam().film, GetParam().arguments);
    Pictures const all = PicturesIn(film);
    ASSERT_GT(all.size(), 20u);
    hosttest::TestJob job(film);
    mPlayer->SetSource(job.sequence);
    ASSERT_TRUE(Shows(all[0])) << Shown();
    User::Click(*mPlayer->GetNodeForID("Screen"));
    for (std::size_t i = 1; i <= 6; ++i) {
        User::Press(Qt::Key_Right);
        ASSERT_TRUE(Shows(all[i])) << i << ": " << Shown();
    }
    User::Press(Qt::Key_Left);
    ASSERT_TRUE(Shows(all[5])) << Shown();
    mPlayer->PostCommand(Commander::kSetInPoint);
    for (int i = 0; i < 10; ++i) User::Press(Qt::Key_Right);
    ASSERT_TRUE(Shows(all[15])) << Shown();
    mPlayer->PostCommand(Commander::kSetOutPoint);
    std::tie(job.in, job.out) = mPlayer->GetMarks();

    Pictures expected(all.begin() + 5, all.begin() + 16);
    std::erase_if(expected, [](int number) { return std::ranges::count(GetParam().leftOut, number) > 0; });
    Pictures encoded = PicturesIn(Encode(hosttest::SystemPreset(GetParam().preset), job));
    // What is seen for longer is there more than once.
    encoded.erase(std::unique(encoded.begin(), encoded.end()), encoded.end());
    EXPECT_EQ(encoded, expected);
}

// Times that were typed lie anywhere. What the player shows there comes first, for the rest of its time.
TEST(TypedStretch, BeginsWithThePictureThatIsSeen) {
    // Picture 8 stays from 267 to 500 ms.
    std::string const film = support::MakeClip("screen.mp4", Film(kH264, kScreen));
    for (std::string const& path : {film, support::MakeClip("screen.ts", Copy(Film(kH264, kScreen)))}) {
        hosttest::TestJob job(path);
        job.in = TickTime::FromSeconds(0.4);
        job.out = TickTime::FromSeconds(0.6);
        EXPECT_EQ(PicturesIn(Encode(hosttest::SystemPreset(u"High Quality"), job)), (Pictures{8, 8, 8, 9, 10, 11}));
    }
}

// A picture that is seen for a last moment takes the place of no other.
TEST(TypedStretch, HasEachPictureOnce) {
    hosttest::TestJob job(support::MakeClip("even.mp4", Film(kH264)));
    job.in = TickTime::FromSeconds(0.23);
    job.out = TickTime::FromSeconds(0.5);
    EXPECT_EQ(PicturesIn(Encode(hosttest::SystemPreset(u"High Quality"), job)), (Pictures{5, 6, 7, 8, 9, 10, 11, 12}));
}

// Many films count in milliseconds, so their pictures come a little later than their time code says.
TEST(TypedStretch, BeginsWithThePictureOfItsTimeCode) {
    hosttest::TestJob job(support::MakeClip("milliseconds.mkv", Copy(Film(kH264, "ceil(N*100/3)"))));
    job.in = TickTime{7 * kTicksPerSecond / 30};
    job.out = TickTime{17 * kTicksPerSecond / 30};
    EXPECT_EQ(PicturesIn(Encode(hosttest::SystemPreset(u"High Quality"), job)),
              (Pictures{7, 8, 9, 10, 11, 12, 13, 14, 15, 16}));
}

// Its first picture is seen from the start, and the last one is that of the mark.
TEST(TypedStretch, FromTheStartEndsWhereItWasMarked) {
    hosttest::TestJob job(support::MakeClip("late.mp4", Film(kH264, "N*40", {"-itsoffset", "0.3"})));
    job.out = TickTime::FromSeconds(0.3 + 13 * 0.04);
    Pictures pictures = PicturesIn(Encode(hosttest::SystemPreset(u"High Quality"), job));
    pictures.erase(std::unique(pictures.begin(), pictures.end()), pictures.end());
    EXPECT_EQ(pictures, (Pictures{0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}));
}

// Nothing in these films says how long a picture is seen.
TEST(TypedStretch, OfABroadcastIsExactOnAComputerWithOneCore) {
    std::string const film = support::MakeClip("slow.ts", Copy(Film(kH264, "N*200")));
    cpu_set_t core;
    CPU_ZERO(&core);
    CPU_SET(sched_getcpu(), &core);
    ASSERT_EQ(sched_setaffinity(0, sizeof core, &core), 0);
    hosttest::TestJob job(film);
    job.in = TickTime::FromSeconds(5 * 0.2);
    job.out = TickTime::FromSeconds(9 * 0.2);
    Pictures pictures = PicturesIn(Encode(hosttest::SystemPreset(u"High Quality"), job));
    pictures.erase(std::unique(pictures.begin(), pictures.end()), pictures.end());
    EXPECT_EQ(pictures, (Pictures{5, 6, 7, 8}));
}

// These films tell only when a picture is decoded, so a player can be one picture off. The result is not.
TEST(TypedStretch, IsExactInOldAVIFilms) {
    hosttest::TestJob job(support::MakeClip("old.avi", Film(kOldAVI)));
    job.in = TickTime::FromSeconds(5 * 0.04);
    job.out = TickTime::FromSeconds(16 * 0.04);
    EXPECT_EQ(PicturesIn(Encode(hosttest::SystemPreset(u"High Quality"), job)),
              (Pictures{5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15}));
}

// A search for it would begin right behind the start of the film, where these formats find nothing.
TEST(TypedStretch, IsExactHalfASecondAfterTheStart) {
    for (std::string const& film :
         {support::MakeClip("open.flv", Copy(kOpen)), support::MakeClip("old.avi", Film(kOldAVI))}) {
        hosttest::TestJob job(film);
        job.in = TickTime::FromSeconds(13 * 0.04);
        job.out = TickTime::FromSeconds(17 * 0.04);
        EXPECT_EQ(PicturesIn(Encode(hosttest::SystemPreset(u"High Quality"), job)), (Pictures{13, 14, 15, 16})) << film;
    }
}

TEST(TypedStretch, NearTheStartHasItsSoundAlsoWithoutThePicture) {
    for (std::string const& film :
         {support::MakeClip("open.flv", Copy(kOpen)), support::MakeClip("old.avi", Film(kOldAVI))}) {
        hosttest::TestJob job(film);
        job.in = TickTime::FromSeconds(0.04);
        job.out = TickTime::FromSeconds(0.64);
        EXPECT_EQ(hosttest::Tones(Encode(hosttest::SystemPreset(u"WAV 48 kHz 24-bit"), job)), "tttttt") << film;
    }
}

// Its packets borrow from those before them.
TEST(TypedStretch, OfAnMP3BeginsWithItsSound) {
    hosttest::TestJob job(support::MakeClip("song.mp3", {"-f", "lavfi", "-i", "sine=d=3", "-q:a", "2"}));
    job.in = TickTime::FromSeconds(2);
    job.out = TickTime::FromSeconds(2.5);
    EXPECT_EQ(hosttest::Tones(Encode(hosttest::SystemPreset(u"WAV 48 kHz 24-bit"), job)), "ttttt");
}

// These films count their time in whole frames, of which none has room for the new times.
TEST(AssumedRate, LosesNoPictureOfAVIFilms) {
    hosttest::TestJob job(support::MakeClip(
        "frames.avi", {"-i", support::MakeClip("original.mp4", Film(kH264)), "-an", "-c:v", "mpeg4", "-q:v", "1"}));
    job.footage = Ref<EncoderHost::FootageOverrideSettings>(new EncoderHost::FootageOverrideSettings);
    job.footage->overrideFrameRate = true;
    job.footage->overriddenFrameRate = FrameRate::FromFraction(24, 1);
    Pictures all(25);
    std::iota(all.begin(), all.end(), 0);
    EXPECT_EQ(PicturesIn(Encode(hosttest::SystemPreset(u"High Quality"), job)), all);
}

// Where the sound begins earlier, the first picture is seen from the start.
TEST(JoinedStretches, HoldWhatWasMarkedAndKeepPictureAndSoundInStep) {
    Strings const late = Film(kH264, "N*40", {"-itsoffset", "0.3"});
    for (std::string const& path : {support::MakeClip("late.mp4", late), support::MakeClip("late.ts", Copy(late))}) {
        BE::IMediaInfoRef info;
        ASSERT_EQ(BE::ReadMediaInfo(UTF8to16(path), info), 0);
        auto const starts = BE::ReadPictureTimes(*info, kTime_Zero, TickTime{kTicksPerSecond}).starts;
        ASSERT_GT(starts.size(), 16u);
        RWT::IngestGlue::StitchClip clip;
        clip.AddFile(info->path, starts[5], starts[16], true, true);
        clip.AddFile(info->path, {}, {}, true, true);
        hosttest::TestJob job(clip.MakeSequence(nullptr));
        Pictures const pictures = PicturesIn(Encode(hosttest::SystemPreset(u"High Quality"), job));
        ASSERT_GT(pictures.size(), 30u);
        EXPECT_EQ(Pictures(pictures.begin(), pictures.begin() + 11), (Pictures{5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15}));
        EXPECT_NEAR(std::count(pictures.begin() + 11, pictures.end(), 0), 0.3 * 25 + 1, 1) << path;
    }
}

TEST(JoinedStretches, HoldAllTheirPictures) {
    Strings const codecs{"-c:v", "mpeg2video", "-q:v", "1", "-c:a", "pcm_s16le", "-ar", "48000"};
    std::pair<std::string, std::int64_t> const cases[] = {
        // These films count their time in whole frames.
        {support::MakeClip("steady.mxf", Steady(codecs, "24000/1001")), kTicksPerSecond / 24000 * 1001},
        // Nothing in this one says how long a picture is seen.
        {support::MakeClip("slow.ts", Copy(Film(kH264, "N*200"))), kTicksPerSecond / 5},
    };
    for (auto const& [path, frame] : cases) {
        RWT::IngestGlue::StitchClip clip;
        clip.AddFile(UTF8to16(path), TickTime{5 * frame}, TickTime{16 * frame}, true, true);
        clip.AddFile(UTF8to16(path), TickTime{2 * frame}, TickTime{4 * frame}, true, true);
        hosttest::TestJob job(clip.MakeSequence(nullptr));
        EXPECT_EQ(PicturesIn(Encode(hosttest::SystemPreset(u"High Quality"), job)),
                  (Pictures{5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 2, 3}))
            << path;
    }
}

// None of their times is a whole number of microseconds.
TEST_F(PlayedFilm, ShowsTheFirstPictureOfEachJoinedStretch) {
    std::string const path = support::MakeClip("steady.mp4", Steady(kH264, "30"));
    RWT::IngestGlue::StitchClip clip;
    for (int i = 0; i < 6; ++i)
        clip.AddFile(UTF8to16(path), TickTime{i * kTicksPerSecond / 30}, TickTime{(i + 5) * kTicksPerSecond / 30}, true,
                     true);
    mPlayer->SetSource(clip.MakeSequence(nullptr));
    for (int i = 0; i < 6; ++i) {
        mPlayer->SetPosition(TickTime{i * 5 * kTicksPerSecond / 30});
        EXPECT_TRUE(Shows(i)) << i << ": " << Shown();
    }
}

// They still hold the pictures since the last whole one before the cut.
TEST(JoinedStretches, OfFilmsThatWereCutFollowOneAnotherAtOnce) {
    std::string const path = support::MakeClip("cut.mp4", Copy(Film(kH264 + Strings{"-g", "25"}), {"-ss", "0.4"}));
    RWT::IngestGlue::StitchClip clip;
    for (int i = 0; i < 2; ++i) clip.AddFile(UTF8to16(path), {}, {}, true, true);
    hosttest::TestJob job(clip.MakeSequence(nullptr));
    Pictures const cut{10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24};
    Pictures twice = cut;
    twice.insert(twice.end(), cut.begin(), cut.end());
    EXPECT_EQ(PicturesIn(Encode(hosttest::SystemPreset(u"High Quality"), job)), twice);
}

// Recorders of live films don't know how long they will be, and never write it down. Mostly the sound begins earlier.
TEST(JoinedStretches, HoldTheLastPicturesOfFilmsThatDoNotTellTheirLength) {
    for (Strings const& lead : {Strings(), Strings{"-itsoffset", "0.5"}}) {
        std::string const path = support::MakeClip(
            "live.flv", Copy(Film(kH264, "N*40", lead)) + Strings{"-flvflags", "no_duration_filesize"});
        RWT::IngestGlue::StitchClip clip;
        for (int i = 0; i < 2; ++i) clip.AddFile(UTF8to16(path), {}, {}, true, true);
        hosttest::TestJob job(clip.MakeSequence(nullptr));
        Pictures pictures = PicturesIn(Encode(hosttest::SystemPreset(u"High Quality"), job)), all(50);
        pictures.erase(std::unique(pictures.begin(), pictures.end()), pictures.end());
        std::ranges::generate(all, [number = 0]() mutable { return number++ % 25; });
        EXPECT_EQ(pictures, all);
    }
}

// Loud at first, so they seem to be shorter than they are.
TEST(JoinedStretches, HoldTheEndOfSoundsThatDoNotTellTheirLength) {
    Strings const sound{"-f", "lavfi", "-i", "sine=d=10,volume='if(between(t,3,9),0,1)':eval=frame"};
    for (std::string const& path : {support::MakeClip("song.aac", sound),
                                    support::MakeClip("song.mp3", sound + Strings{"-q:a", "2", "-write_xing", "0"})}) {
        RWT::IngestGlue::StitchClip clip;
        for (int i = 0; i < 2; ++i) clip.AddFile(UTF8to16(path), {}, {}, true, true);
        hosttest::TestJob job(clip.MakeSequence(nullptr));
        std::string const tones = hosttest::Tones(Encode(hosttest::SystemPreset(u"WAV 48 kHz 24-bit"), job));
        EXPECT_NEAR(std::ranges::count(tones, 't'), 80, 4) << path << tones;
        EXPECT_NEAR(tones.size(), 200, 2) << path << tones;
    }
}

// Few films say how long their last picture is seen.
TEST_P(WholeFilm, KeepsAllPictures) {
    hosttest::TestJob job(support::MakeClip(GetParam().film, GetParam().arguments));
    Pictures pictures = PicturesIn(Encode(hosttest::SystemPreset(u"High Quality"), job)), all(25);
    if (!GetParam().isEven) pictures.erase(std::unique(pictures.begin(), pictures.end()), pictures.end());
    std::iota(all.begin(), all.end(), 0);
    EXPECT_EQ(pictures, all);
}

// Half as many pictures a second as the film has.
TEST(SlowerResult, LastsAsLongAsItsFilm) {
    std::pair<Strings, Pictures> const cases[] = {
        {Steady(kH264, "25") + Strings{"-frames:v", "8"}, {0, 2, 4, 6}},
        {Steady(kH264, "60") + Strings{"-frames:v", "2"}, {1}},
        // The last picture was waited for.
        {Film(kH264, "N*40+130*eq(N\\,6)") + Strings{"-frames:v", "7"}, {0, 2, 4, 5, 6}},
    };
    for (auto const& [film, expected] : cases) {
        hosttest::TestJob job(support::MakeClip("fast.mp4", film));
        Pictures pictures = PicturesIn(Encode(hosttest::SystemPreset(u"Small Animation"), job));
        // The file does not tell how long its last picture is seen, and each version of ffmpeg has its own guess.
        pictures.erase(std::unique(pictures.begin(), pictures.end()), pictures.end());
        EXPECT_EQ(pictures, expected);
    }
}

INSTANTIATE_TEST_SUITE_P(
    Films, WholeFilm,
    testing::Values(Whole{"uneven.mp4", Film(kH264, kUneven)}, Whole{"uneven.mkv", Copy(Film(kH264, kUneven))},
                    Whole{"uneven.ts", Copy(Film(kH264, kUneven))}, Whole{"uneven.webm", BrowserFilm(kUneven)},
                    // Pictures come up to a whole frame late, as in a busy browser.
                    Whole{"busy.webm", BrowserFilm("N*100/3+mod(N*N*7\\,17)*1.8")},
                    Whole{"late-end.mp4", Film(kH264, "N*40+450*eq(N\\,24)")},
                    // Eight pictures a second in the dark, then 30.
                    Whole{"dark.mp4", Film(kH264, "min(N\\,11)*125+max(N-11\\,0)*100/3")},
                    Whole{"steady.mkv", Steady(kH264, "60000/1001"), true},
                    Whole{"steady.webm", Steady(kVP8, "30"), true}, Whole{"steady.mp4", Steady(kH264, "25"), true}),
    [](auto const& info) { return CaseName(info.param.film); });

INSTANTIATE_TEST_SUITE_P(
    Films, MarkedStretch,
    testing::Values(Marked{"even.mp4", Film(kH264)}, Marked{"even.mkv", Copy(Film(kH264))},
                    Marked{"even.ts", Copy(Film(kH264))}, Marked{"even.avi", Film({"-c:v", "mpeg4", "-q:v", "1"})},
                    Marked{"even.mov", Film({"-c:v", "prores_ks"})},
                    // The sound begins early, or late.
                    Marked{"late-picture.mp4", Film(kH264, "N*40", {"-itsoffset", "0.3"})},
                    Marked{"late-picture.mkv", Film(kH264, "N*40", {"-itsoffset", "0.03"})},
                    Marked{"late-sound.ts", Film(kH264, "N*40", {"-itsoffset", "-0.3"})},
                    // Whole pictures are rare, and the film begins between two of them.
                    Marked{"cut.mp4", Copy(Film(kH264 + Strings{"-g", "5"}), {"-ss", "0.1"})},
                    // So is its only whole picture, far from the mark.
                    Marked{"cut-slow.mp4", Copy(Film(kH264, "N*400"), {"-ss", "0.5"})},
                    // The pictures around the mark are stored behind a whole one that is seen after them.
                    Marked{"open.mp4", kOpen}, Marked{"open.flv", Copy(kOpen)},
                    // It begins with sound, and cannot be entered there.
                    Marked{"old.flv", Film({"-c:v", "flv", "-q:v", "1"}, "N*200", {"-itsoffset", "0.03"})},
                    Marked{"uneven.mp4", Film(kH264, kUneven)}, Marked{"uneven.mkv", Copy(Film(kH264, kUneven))},
                    Marked{"uneven.mov", Film(kH264, kUneven), u"ProRes 422"},
                    Marked{"uneven.ts", Copy(Film(kH264, kUneven))}, Marked{"uneven.webm", BrowserFilm(kUneven)},
                    Marked{"uneven.avi", Film({"-c:v", "mpeg4", "-q:v", "1"}, kUneven)},
                    Marked{"screen.mp4", Film(kH264, kScreen)}, Marked{"browser.webm", {}},
                    // Fewer pictures a second than the film has.
                    Marked{"small.mp4", Film(kH264, "N*50/3"), u"Small Animation", {6, 7, 8, 9, 10, 11, 13, 14}},
                    Marked{"slow-motion.mp4", Film(kH264, "N*25/6")}),
    [](auto const& info) { return CaseName(info.param.film); });
