#include <endian.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include <cstdlib>
#include <filesystem>
#include <thread>
#include <vector>

#include "platform/core/TestHelp.h"
#include "platform/media/BE/Backend.h"
#include "platform/media/BE/MediaInfo.h"
#include "platform/media/ML/MediaCache.h"
#include "platform/media/ML/TransmitHost.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

namespace {

using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;

// The mean difference of two pictures, for each colour of a pixel.
double Difference(MF::IVideoFrame const& picture, std::string const& bytes) {
    auto const* pixels = static_cast<std::uint8_t const*>(picture.GetPixels());
    std::size_t const size = std::size_t(picture.GetRowBytes()) * picture.GetBounds().bottom;
    if (size != bytes.size()) return 255;
    double sum = 0;
    for (std::size_t i = 0; i < size; ++i) sum += std::abs(pixels[i] - std::uint8_t(bytes[i]));
    return sum / size;
}

// ffmpeg turns pictures upright, too.
TEST(Pictures, LookAsFfmpegShowsThem) {
    struct Case {
        std::string clip;
        char const* time;
        int width, height;
    };
    std::string const plain = support::PlainClip();
    Case const cases[] = {
        {plain, "0", 320, 180},
        {plain, "0.52", 160, 90},
        {support::UprightClip("upright.mov"), "0.2", 180, 320},
        // It begins after the first second of its own clock.
        {support::MakeClip("late.ts", {"-i", plain, "-c", "copy", "-an", "-muxdelay", "2"}), "0.4", 160, 90},
        {support::MakeClip("wide.mpg", {"-f", "lavfi", "-i", "testsrc2=d=1:s=720x576:r=25", "-aspect", "16:9"}), "0.4",
         160, 90},
        // The scaler writes whole groups of pixels, and these rows end within one.
        {support::MakeClip("odd.jpg", {"-f", "lavfi", "-i", "smptebars=s=55x54", "-frames:v", "1"}), "0", 55, 54},
        {support::MakeClip("drawing.png", {"-f", "lavfi", "-i", "testsrc2=s=320x180", "-frames:v", "1"}), "0", 160, 90},
    };
    for (auto const& [clip, time, width, height] : cases) {
        SCOPED_TRACE(clip);
        auto const picture = ML::ReadPicture(UTF8to16(clip), TickTime::FromSeconds(std::atof(time)), width, height);
        ASSERT_TRUE(picture);
        EXPECT_EQ(picture->GetBounds().right, width);
        EXPECT_EQ(picture->GetBounds().bottom, height);
        std::string const filter =
            "scale=" + std::to_string(width) + ":" + std::to_string(height) + ":flags=bilinear,vflip";
        // The frames before and after differ by more than 3.
        EXPECT_LT(
            Difference(*picture, support::RunProgram({"ffmpeg", "-v", "error", "-i", clip, "-ss", time, "-vf", filter,
                                                      "-frames:v", "1", "-pix_fmt", "bgra", "-f", "rawvideo", "-"})),
            2);
    }
    EXPECT_FALSE(ML::ReadPicture(u"/no such film.mov", kTime_Zero, 100, 100));
}

// Several readers that follow each other without a pause do not put it off.
TEST(Pictures, NoneIsReadAfterTheEnd) {
    UTF16String const clip = UTF8to16(support::PlainClip());
    std::atomic<bool> stop{false};
    std::atomic<int> reads{0};
    std::vector<std::thread> readers;
    for (int i = 0; i < 4; ++i)
        readers.emplace_back([&] {
            while (!stop)
                if (ML::ReadPicture(clip, kTime_Zero, 32, 18)) ++reads;
        });
    while (reads == 0) std::this_thread::yield();
    ML::TerminateTransmitHost();
    int const last = reads;
    EXPECT_FALSE(ML::ReadPicture(clip, kTime_Zero, 32, 18));
    stop = true;
    for (std::thread& reader : readers) reader.join();
    // Some may have been read, but not counted yet.
    EXPECT_LE(reads, last + int(readers.size()));
}

class Thumbnails : public testing::Test {
protected:
    Thumbnails() { std::filesystem::copy_file(support::PlainClip(), mFilm); }

    void Clean() {
        bool done = false;
        struct Listener : ZKL::Listener {
            explicit Listener(bool& flag) : mDone(flag) {}
            void ListenToMessage(ZKL::Message const& message) override {
                mDone = mDone || message.As<ZKL::OperationCompleteMessage>();
            }
            bool& mDone;
        } listener(done);
        auto const operation = ML::CreateCleanCacheOperation();
        ZKL::StationUtils::AddListener(operation->GetStationID(), &listener);
        ASSERT_TRUE(operation->Start());
        ASSERT_TRUE(qelcore::testhelp::RunMainThreadUntil([&] { return done; }));
    }

    support::TempFolder mFolder;
    std::string mFilm = mFolder / "film.mp4";
    UTF16String mPath = UTF8to16(mFilm);
};

TEST_F(Thumbnails, BelongToOneStateOfTheirFile) {
    EXPECT_EQ(ML::FindThumbnail(mPath), u"");
    UTF16String const first = ML::MakeThumbnail(mPath);
    ASSERT_NE(first, u"");
    EXPECT_EQ(ML::FindThumbnail(mPath), first);
    EXPECT_EQ(ML::MakeThumbnail(mPath), first);
    BE::IMediaInfoRef info;
    ASSERT_EQ(BE::ReadMediaInfo(first, info), ZKL::kResult_OK);
    EXPECT_EQ(info->width, 320);

    std::filesystem::last_write_time(mFilm, std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));
    EXPECT_EQ(ML::FindThumbnail(mPath), u"");
    EXPECT_EQ(ML::MakeThumbnail(UTF8to16(mFolder / "no film.mp4")), u"");
}

// Some of these would fill the memory as soon as their folder is looked at.
TEST_F(Thumbnails, UnpackNoTextsOfAPicture) {
    std::string png =
        support::ReadFile(support::MakeClip("plain.png", {"-f", "lavfi", "-i", "testsrc=s=64x36", "-frames:v", "1"}));
    std::string const packed =
        support::RunProgram({"bash", "-c", "head -c 400M /dev/zero | tr '\\0' a | gzip | tail -c +11"});
    std::string text = std::string("zTXtComment\0\0\x78\x9C", 15) + packed;
    std::uint32_t const size = htobe32(std::uint32_t(text.size() - 4));
    text.insert(0, reinterpret_cast<char const*>(&size), sizeof size);
    constexpr std::size_t kBehindHeader = 33;
    png.insert(kBehindHeader, text + std::string(4, '\0'));
    support::WriteFile(mFolder / "picture.png", png);

    EXPECT_NE(ML::MakeThumbnail(UTF8to16(mFolder / "picture.png")), u"");
    rusage used{};
    getrusage(RUSAGE_SELF, &used);
    EXPECT_LT(used.ru_maxrss, 300'000) << "kilobytes";
}

// Whoever sends a film can put other things of that name beside it.
TEST_F(Thumbnails, NothingElsePassesForOne) {
    UTF16String const place = ML::MakeThumbnail(mPath);
    ASSERT_TRUE(File(place).Delete());
    ASSERT_EQ(mkfifo(UTF16to8(place).c_str(), 0600), 0);
    EXPECT_EQ(ML::FindThumbnail(mPath), u"");
    ASSERT_TRUE(File(place).Delete());
    support::WriteFile(mFolder / "other.svg", "<svg/>");
    std::filesystem::create_symlink(mFolder / "other.svg", UTF16to8(place));
    EXPECT_EQ(ML::FindThumbnail(mPath), u"");
    EXPECT_EQ(ML::MakeThumbnail(mPath), place);
    EXPECT_EQ(ML::FindThumbnail(mPath), place);
    EXPECT_EQ(support::ReadFile(mFolder / "other.svg"), "<svg/>");
}

// Cleaning finds what lies beside the media, and nothing but our own files is deleted, whatever the list says.
TEST_F(Thumbnails, CleaningDeletesThemAllAndNothingElse) {
    BE::GetBackend()->SetValue(BE::kPrefsMediaCacheFilesSideBySide, false, 1);
    UTF16String const central = ML::MakeThumbnail(mPath);
    std::filesystem::copy_file(mFilm, mFolder / "line\nbreak.mp4");
    std::filesystem::create_directory(mFolder / "in\nfolder");
    std::filesystem::copy_file(mFilm, mFolder / "in\nfolder/other.mp4");
    BE::GetBackend()->SetValue(BE::kPrefsMediaCacheFilesSideBySide, true, 1);
    UTF16String const beside = ML::MakeThumbnail(UTF8to16(mFolder / "line\nbreak.mp4"));
    UTF16String const inFolder = ML::MakeThumbnail(UTF8to16(mFolder / "in\nfolder/other.mp4"));
    EXPECT_EQ(File(beside).Parent().FullPath(), UTF8to16(mFolder.Path()));
    EXPECT_TRUE(File(beside).Name().starts_with(u'.'));
    EXPECT_TRUE(File(central).Exists() && File(beside).Exists() && File(inFolder).Exists());

    // The list goes along to another folder.
    std::string const oldList = UTF16to8(BE::GetBackend()->GetCacheDatabaseFolder()) + "/MediaCache.txt";
    ASSERT_TRUE(std::filesystem::exists(oldList));
    BE::GetBackend()->SetCacheDatabaseFolder(UTF8to16(mFolder / "lists"));
    EXPECT_FALSE(std::filesystem::exists(oldList));
    std::string const newList = support::ReadFile(mFolder / "lists/MediaCache.txt");
    support::WriteFile(mFolder / "lists/MediaCache.txt", mFilm + "\n" + newList);

    Clean();
    EXPECT_FALSE(File(central).Exists() || File(beside).Exists() || File(inFolder).Exists());
    EXPECT_TRUE(std::filesystem::exists(mFilm));
}

}  // namespace
