// The player under the user's hands. Each picture of the film has a brightness of its own, so the tests see which one
// is on the screen.
#include <gmock/gmock.h>

#include <QEventLoop>
#include <QTest>
#include <QTimer>
#include <cmath>
#include <filesystem>

#include "platform/core/qelcore/Debug.h"
#include "platform/media/BE/MediaInfo.h"
#include "platform/services/HS/FilmSource.h"
#include "platform/services/HS/PlayerView.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"
#include "tests/toolkit/ShownWindow.h"

using HS::PlayerView;
using qelcore::utility::UTF8to16;
using qelui::testhelp::User;
using UIF::Commander;

namespace {
// The made clips run at 25 pictures a second, so picture n starts at n * kFrame.
constexpr std::int64_t kFrame = kTicksPerSecond / 25;
// Must match the factor of N in the filter of StepsClip. With 25 pictures the brightness runs from
// 20 to 20 + 24 * 8 = 212, which stays within the video range of 16 to 235, so no two pictures
// look alike.
constexpr int kStep = 8;  // in brightness
// Shown() gives kBlack for a black pixel without a case of its own: (0 + 16 - 20) / 8 is -0.5, and
// lround rounds halves away from zero. kNone means that there is no picture yet.
constexpr int kBlack = -1, kNone = -2;

std::string StepsClip(std::string const& name = "steps.mp4", std::vector<std::string> const& more = {}) {
    // Input 0 is the picture and input 1 the sound; the "-map" arguments of a caller count on that
    // order. The low crf keeps the brightness close enough to be read back as a number.
    std::vector<std::string> arguments{
        "-f",       "lavfi",   "-i",   "color=black:d=1:s=64x36:r=25,geq=lum=20+N*8:cb=128:cr=128",
        "-f",       "lavfi",   "-i",   "sine=d=1",
        "-c:v",     "libx264", "-crf", "1",
        "-pix_fmt", "yuv420p"};
    // They come after both inputs, so ffmpeg takes them as options of the output.
    arguments.insert(arguments.end(), more.begin(), more.end());
    return support::MakeClip(name, arguments);
}

BE::IMediaInfoRef Read(std::string const& path) {
    BE::IMediaInfoRef info;
    // ASSERT_EQ cannot stand in a function that returns a value. After a failure the test
    // therefore goes on with whatever is in info.
    EXPECT_EQ(BE::ReadMediaInfo(UTF8to16(path), info), ZKL::kResult_OK) << path;
    return info;
}

// Holds one player in a window. A test gives it a source with Open or SetSource, moves it, and
// then waits with WaitFor or ExpectShown, because the picture arrives some time after the call
// that asks for it.
class Player : public ::testing::Test {
protected:
    Player() {
        // Set before the view is made, so that the entry is already there for whatever the view
        // reads while it is built.
        qelcore::debug::DebugDatabase::SetEntry("Player.Sound", "null");
        mPlayer = mWindow.Add<PlayerView>();
        mPlayer->UI_SetLocalRectF({0, 0, 320, 260});
    }

    void Open(std::string const& path) { mPlayer->SetSource(BE::SequenceFactory::CreateSequence(Read(path))); }
    // Handles events while it waits, for at most 20 seconds. ASSERT_TRUE leaves just this
    // function, so after a timeout the test is marked as failed but still runs its next lines.
    static void WaitFor(std::function<bool()> condition) { ASSERT_TRUE(QTest::qWaitFor(condition, 20000)); }
    // The number of the picture on the screen.
    int Shown() {
        auto const picture = mPlayer->GetPicture();
        if (!picture) return kNone;
        auto const* const pixels = static_cast<std::uint8_t const*>(picture->GetPixels());
        // The offset in bytes of the pixel in the middle, at four bytes a pixel. In a picture of
        // 64x36 that is row 18 and column 32, so 18 rows and 128 bytes.
        int const middle =
            picture->GetBounds().bottom / 2 * picture->GetRowBytes() + picture->GetBounds().right / 2 * 4;
        // Undoes the way from video brightness to screen brightness, then the filter's 20 + N * 8.
        // Picture 7 has 76, which is shown as (76 - 16) * 255 / 219, about 70; back again that
        // gives 60.1 + 16 - 20 = 56.1, and divided by 8 it rounds to 7. One byte is enough, since
        // the pictures are grey.
        return int(std::lround((pixels[middle] / (255.0 / 219) + 16 - 20) / kStep));
    }
    void ExpectShown(int number) {
        // The position is compared after the picture has come, and exactly: it has to be the start
        // of that picture, not some place within it.
        WaitFor([&] { return Shown() == number; });
        EXPECT_EQ(mPlayer->GetPosition(), TickTime{number * kFrame});
    }

    // Declared before mPlayer and so destroyed after it: the reference to the view goes while its
    // window still exists.
    ShownWindow mWindow;
    Ptr<PlayerView> mPlayer;
};
}  // namespace

TEST_F(Player, GoesToTheVeryPictureAndMarksAStretch) {
    Open(StepsClip());
    ExpectShown(0);
    mPlayer->SetPosition({7 * kFrame});
    ExpectShown(7);
    mPlayer->PostCommand(Commander::kSetInPoint);
    // Nothing waits between these, so searches overtake each other. The last one has to win,
    // whichever way the earlier ones went.
    for (int number : {20, 3, 24, 11}) mPlayer->SetPosition({number * kFrame});
    ExpectShown(11);
    mPlayer->PostCommand(Commander::kSetOutPoint);
    // The picture that is shown belongs to the stretch.
    EXPECT_EQ(mPlayer->GetMarks(), std::pair(TickTime{7 * kFrame}, TickTime{12 * kFrame}));

    mPlayer->SetPosition({2 * kFrame});
    ExpectShown(2);
    mPlayer->PostCommand(Commander::kSetOutPoint);
    // The new end, 3, lies before the old start, 7. The start goes back to zero instead of leaving
    // a stretch that ends before it begins.
    EXPECT_EQ(mPlayer->GetMarks(), std::pair(kTime_Zero, TickTime{3 * kFrame}));
    mPlayer->PostCommand(Commander::kClearInAndOutPoints);
    EXPECT_EQ(mPlayer->GetMarks(), std::pair(kTime_Zero, kTime_Zero));
}

// Cameras write streams without an index, and hold phones upright.
TEST_F(Player, FindsPicturesInAStreamAndTurnsThem) {
    // A key picture comes at least once in five pictures. Most places asked for below lie between
    // two of them, so the player has to decode from an earlier one to reach the exact picture.
    Open(StepsClip("steps.ts", {"-g", "5"}));
    // Goes forwards and backwards, and to both the first and the last picture.
    for (int number : {0, 13, 24, 7}) {
        mPlayer->SetPosition({number * kFrame});
        ExpectShown(number);
    }
    Open(support::UprightClip("turned.mp4", StepsClip()));
    ExpectShown(0);
    auto const bounds = mPlayer->GetPicture()->GetBounds();
    // The clip is 64 wide and 36 high before it is turned, so a picture higher than wide shows
    // that the turn was applied.
    EXPECT_GT(bounds.bottom, bounds.right);
}

TEST_F(Player, ShowsTheCoverOfASongInItsShape) {
    Open(support::MakeClip("square-cover.mp3",
                           {"-f", "lavfi", "-i", "sine=d=1", "-f", "lavfi", "-i", "color=white:s=64x64:d=1:r=1", "-map",
                            "0", "-map", "1", "-c:v", "png", "-disposition:v", "attached_pic"}));
    // Any picture will do here, as a white cover has no number that Shown() could read.
    WaitFor([&] { return bool(mPlayer->GetPicture()); });
    auto const bounds = mPlayer->GetPicture()->GetBounds();
    // The view is 320 by 260, so equal sides cannot come from filling it.
    EXPECT_EQ(bounds.right, bounds.bottom);
}

TEST_F(Player, ShowsTheProgramThatIsNotScrambled) {
    // Mapping input 0 twice gives two picture streams, 0 and 1, and the sound becomes stream 2.
    // The filter "noise=drop=1" throws away the packets of stream 0, which is all that the first
    // program has. The second program, with streams 1 and 2, is the one that can be shown.
    std::string const film = StepsClip("programs.ts", {"-map", "0", "-map", "0", "-map", "1", "-g", "5", "-bsf:v:0",
                                                       "noise=drop=1", "-program", "st=0", "-program", "st=1:st=2"});
    Open(film);
    mPlayer->SetPosition({13 * kFrame});
    ExpectShown(13);
    BE::SequenceCut const whole{UTF8to16(film), {}, {25 * kFrame}};
    // The same choice has to be made when the film is a part of a sequence. Place 20 lies in the
    // first of the two cuts, which covers 0 to 24.
    mPlayer->SetSource(BE::SequenceFactory::CreateSequence(u"Joined", Read(film), {whole, whole}));
    mPlayer->SetPosition({20 * kFrame});
    ExpectShown(20);
}

// The user has said that its pixels are twice as wide. It fills that shape, without bars.
TEST_F(Player, ShowsTheShapeThatTheUserGaveToAFilm) {
    Ref<EncoderHost::FootageOverrideSettings> const footage(new EncoderHost::FootageOverrideSettings);
    footage->overridePAR = true;
    footage->overriddenPAR = {2, 1};
    mPlayer->SetSource(BE::SequenceFactory::CreateSequence(Read(StepsClip())), footage);
    mPlayer->SetPosition({20 * kFrame});
    ExpectShown(20);
    auto const picture = mPlayer->GetPicture();
    auto const bounds = picture->GetBounds();
    // 64 pixels of double width against 36 rows make about 3.56 instead of 1.78. The tolerance
    // leaves room for rounding to whole pixels.
    EXPECT_NEAR(double(bounds.right) / bounds.bottom, 2 * 64 / 36.0, 0.05);
    auto const* const pixels = static_cast<std::uint8_t const*>(picture->GetPixels());
    // Compares the middle of the top edge with the middle of the left edge. Bars above and below
    // would blacken the first, bars at the sides the second; without bars both have the grey of
    // picture 20.
    EXPECT_NEAR(pixels[bounds.right / 2 * 4], pixels[bounds.bottom / 2 * picture->GetRowBytes()], 3);
}

// The fourth byte of a pixel says on Wayland how much is seen of what lies behind the window.
TEST_F(Player, HidesWhatLiesBehindIt) {
    Open(StepsClip());
    ExpectShown(0);
    QWidget* const screen = qelui::native::GetWidget(*mPlayer->GetNodeForID("Screen"));
    QImage window(screen->size(), QImage::Format_ARGB32_Premultiplied);
    // Starts out fully transparent, so an alpha of 255 can only come from what the widget draws.
    window.fill(Qt::transparent);
    screen->render(&window);
    EXPECT_EQ(qAlpha(window.pixel(window.rect().center())), 255);
}

TEST_F(Player, PlaysToTheEndAndBack) {
    Open(StepsClip());
    ExpectShown(0);
    mPlayer->PostCommand(Commander::kPlay);
    EXPECT_EQ(mPlayer->GetSpeed(), 1);
    WaitFor([&] { return mPlayer->GetSpeed() == 0; });
    // At the end it rests on the start of the last picture, 24, and not at 25 * kFrame, where
    // there is nothing to show.
    ExpectShown(24);
    // The command adds up: given twice, it plays backwards at double speed.
    mPlayer->PostCommand(Commander::kShuttleLeft);
    mPlayer->PostCommand(Commander::kShuttleLeft);
    EXPECT_EQ(mPlayer->GetSpeed(), -2);
    WaitFor([&] { return mPlayer->GetSpeed() == 0; });
    ExpectShown(0);
}

TEST_F(Player, StepsThroughSoundToo) {
    Open(support::MakeClip("tone.wav", {"-f", "lavfi", "-i", "sine=d=1"}));
    // The key presses below go to whatever has the focus, so the view is clicked first.
    User::Click(*mPlayer->GetNodeForID("Screen"));
    auto const expectTenths = [&](int tenths) {
        // Compares whole milliseconds, so a position that is a fraction of a sample off still
        // counts. For 3 tenths it waits for 300.
        WaitFor([&] { return std::lround(mPlayer->GetPosition().Seconds() * 1000) == tenths * 100; });
    };
    // Without pictures a step is a tenth of a second.
    for (int i = 0; i < 3; ++i) User::Press(Qt::Key_Right);
    expectTenths(3);
    User::Press(Qt::Key_Left);
    expectTenths(2);
    mPlayer->PostCommand(Commander::kSetInPoint);
    User::Press(Qt::Key_End);
    // From the end at 1.0 s back to 0.9 s.
    User::Press(Qt::Key_Left);
    expectTenths(9);
    mPlayer->PostCommand(Commander::kSetOutPoint);
    EXPECT_NEAR(mPlayer->GetMarks().first.Seconds(), 0.2, 0.001);
    // The end is the position itself. No picture is shown here whose length would be added, as
    // happens with a film.
    EXPECT_NEAR(mPlayer->GetMarks().second.Seconds(), 0.9, 0.001);
}

TEST_F(Player, ShowsNumberedPicturesAsAFilm) {
    support::TempFolder const folder;
    // Numbering starts at 3, so picture n lies in file n + 3, and the 25 files go from 003 to 027.
    support::RunProgram({"ffmpeg", "-v", "error", "-i", StepsClip(), "-start_number", "3", folder / "take, %03d.png"});
    // File 007 holds picture 4.
    std::filesystem::remove(folder / "take, 007.png");
    // Takes files 3 to 22, so the film has pictures 0 to 19 although the folder holds more.
    MF::StillSequence const stills(Dir(UTF8to16(folder.Path())), u"take, ", u".png", 3, 22, 3, true);
    BE::IMediaInfoRef info;
    ASSERT_EQ(BE::ReadMediaInfo(stills, FrameRate::FromFraction(25, 1), info), ZKL::kResult_OK);
    mPlayer->SetSource(BE::SequenceFactory::CreateSequence(info));
    ExpectShown(0);
    mPlayer->SetPosition({11 * kFrame});
    ExpectShown(11);
    mPlayer->SetPosition({4 * kFrame});
    // ExpectShown does not fit, since the picture, 3, differs from the place, 4.
    WaitFor([&] { return Shown() == 3; });  // it fills the gap
    mPlayer->Play(1);
    // Playing ends with file 022, which is picture 19, and not with the last file of the folder.
    WaitFor([&] { return mPlayer->GetSpeed() == 0 && Shown() == 19; });
}

// A project's sequence: stretches of files, a gap, a file that is gone, and a sound track beside the first one.
TEST_F(Player, ShowsTheCutsOfASequence) {
    UTF16String const film = UTF8to16(StepsClip()), other = UTF8to16(StepsClip("steps.mkv"));
    // A cut names a file, where to start in it and how long to stay; without a file it is a gap.
    // On the sequence the cuts cover places 0 to 4, 5 to 7, 8 to 11, 12 to 13 and 14 to 19. Place
    // 9 is the second of the third cut, so it shows picture 15 + 1 = 16.
    std::vector<BE::SequenceCut> const cuts{{film, {5 * kFrame}, {5 * kFrame}},
                                            {{}, {}, {3 * kFrame}},
                                            {other, {15 * kFrame}, {4 * kFrame}},
                                            {u"/gone.mp4", {}, {2 * kFrame}},
                                            {film, {}, {6 * kFrame}}};
    mPlayer->SetSource(BE::SequenceFactory::CreateSequence(u"Sequence", Read(StepsClip()), cuts));
    WaitFor([&] { return Shown() == 5; });
    // Pairs of a place and its picture. They touch the edges of the cuts, where being off by one
    // would show, and end with two jumps back into earlier files.
    for (auto const& [place, picture] : {std::pair{0, 5},
                                         {4, 9},
                                         {5, kBlack},
                                         {7, kBlack},
                                         {8, 15},
                                         {11, 18},
                                         {12, kBlack},
                                         {14, 0},
                                         {19, 5},
                                         {9, 16},
                                         {1, 6}}) {
        mPlayer->SetPosition({place * kFrame});
        // A timeout in WaitFor would not tell which round of the loop it belongs to.
        SCOPED_TRACE(place);
        WaitFor([&] { return Shown() == picture; });
    }
}

// The search in the clip before ends while the files of this film are looked into.
TEST_F(Player, GoesToAPlaceInAFilmThatWasJustChosen) {
    support::TempFolder const folder;
    std::vector<BE::SequenceCut> cuts;
    // Copy n gives just its picture n, so place n of the sequence shows picture n. Separate files
    // make the player look into twenty of them.
    for (int number = 0; number < 20; ++number) {
        std::string const copy = folder / std::to_string(number) + ".mp4";
        std::filesystem::copy_file(StepsClip(), copy);
        cuts.push_back({UTF8to16(copy), {number * kFrame}, {kFrame}});
    }
    auto const film = BE::SequenceFactory::CreateSequence(u"Sequence", Read(StepsClip()), cuts);
    std::string const sound = support::MakeClip("tone.wav", {"-f", "lavfi", "-i", "sine=d=1"});
    // QTest's own ways to wait sleep between the messages.
    auto const wait = [](int milliseconds) {
        QEventLoop loop;
        QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
        loop.exec();
    };
    // Whether the old search ends at the wrong moment depends on timing, so it gets several
    // chances.
    for (int i = 0; i < 5; ++i) {
        Open(sound);
        wait(50);
        mPlayer->SetPosition({20 * kFrame});
        // Follows at once on a search in the sound, to 0.8 s. If the end of that search were taken
        // for one in the new film, the place 7 asked for next could get lost.
        mPlayer->SetSource(film);
        mPlayer->SetPosition({7 * kFrame});
        wait(50);
        ExpectShown(7);
    }
}

// The player's library would open what it names, or fill the memory with the rest.
TEST_F(Player, DoesNotTakeASoundForAList) {
    support::TempFolder const folder;
    // Without an ID3 tag the file begins with the sound itself, so the text put before it below is
    // the very first thing in the file.
    std::string const sound = support::MakeClip("plain.mp3", {"-f", "lavfi", "-i", "sine=d=1", "-id3v2_version", "0"});
    for (std::string const list : {"# mpv EDL v0\n/films/other.mp4\n", "\n rem a mix\nFILE \"other.mp4\" WAVE\n"}) {
        support::WriteFile(folder / "list.mp3", list + support::ReadFile(sound));
        BE::IMediaInfoRef const info = Read(folder / "list.mp3");
        // It must still pass as sound, or the check of the address would prove nothing.
        ASSERT_TRUE(info && info->hasAudio);
        std::vector<BE::SequenceCut> const cuts{{info->path, {}, {5 * kFrame}},
                                                {UTF8to16(StepsClip()), {}, {5 * kFrame}}};
        auto const source =
            HS::ReadFilmSource(*BE::SequenceFactory::CreateSequence(u"Sequence", Read(StepsClip()), cuts));
        ASSERT_TRUE(source);
        // The address is what the player's library is given to open. The file must not be named
        // there, or the library could judge it by its first lines.
        EXPECT_EQ(source->address.find("list.mp3"), std::string::npos) << source->address;
    }
}

// Its ending says what the sound is, and behind many empty lines stands where a broadcast could be received.
TEST_F(Player, DoesNotTakeASoundForABroadcast) {
    support::TempFolder const folder;
    // The text describes a session to listen for on a local port, where nothing is sent. Taken as
    // that, it would leave the position at zero; taken as G.722, its bytes simply play.
    support::WriteFile(folder / "sound.g722", std::string(20000, '\n') +
                                                  "v=0\no=- 0 0 IN IP4 127.0.0.1\ns=x\nc=IN IP4 127.0.0.1\nt=0 0\n"
                                                  "m=audio 49170 RTP/AVP 0\n");
    Open(folder / "sound.g722");
    mPlayer->PostCommand(Commander::kPlay);
    WaitFor([&] { return mPlayer->GetPosition() > kTime_Zero; });
}
