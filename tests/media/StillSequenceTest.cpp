#include "platform/media/MF/StillSequence.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "platform/media/BE/MediaInfo.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

namespace {

using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;

class Stills : public testing::Test {
protected:
    void Put(std::vector<std::string> const& names) {
        for (std::string const& name : names) support::WriteFile(mFolder / name, "a picture");
    }
    static std::string Names(MF::StillSequence const& stills) {
        std::string text;
        for (UTF16String const& name : stills.GetNames()) text += (text.empty() ? "" : " ") + UTF16to8(name);
        return text;
    }

    support::TempFolder mFolder;
    Dir mDir{UTF8to16(mFolder.Path())};
};

TEST_F(Stills, NamesAreSplitBeforeTheirNumber) {
    struct Case {
        char16_t const* path;
        bool numbered;
        char16_t const *prefix, *suffix;
        int number, digitCount;
        bool zeroPadded;
    };
    Case const cases[] = {
        {u"/x/take2_0009.png", true, u"take2_", u".png", 9, 4, true},
        {u"/x1/7.tif", true, u"", u".tif", 7, 1, false},
        {u"a10.v2.exr", true, u"a10.v", u".exr", 2, 1, false},
        {u"shot0", true, u"shot", u"", 0, 1, false},
        {u"/x/20240131123059.jpg", false, u"20240131123059", u".jpg", 0, 0, false},
        {u"/x/photo.jpg", false, u"photo", u".jpg", 0, 0, false},
        {u"/x/.png", false, u"", u".png", 0, 0, false},
        {u"", false, u"", u"", 0, 0, false},
    };
    for (Case const& each : cases) {
        bool numbered = !each.numbered, zeroPadded = !each.zeroPadded;
        UTF16String prefix, suffix;
        int number = -1, digitCount = -1;
        ML::NumericFileNameParser::ParseFileName(each.path, numbered, prefix, suffix, number, digitCount, zeroPadded);
        SCOPED_TRACE(UTF16to8(each.path));
        EXPECT_EQ(numbered, each.numbered);
        EXPECT_EQ(prefix, each.prefix);
        EXPECT_EQ(suffix, each.suffix);
        EXPECT_EQ(number, each.number);
        EXPECT_EQ(digitCount, each.digitCount);
        EXPECT_EQ(zeroPadded, each.zeroPadded);
    }
}

// In the lists that other programs get, what follows a break would name another file.
TEST_F(Stills, NamesWithLineBreaksAreRefused) {
    std::string const picture =
        support::MakeClip("still.png", {"-f", "lavfi", "-i", "color=red:s=64x64", "-frames:v", "1"});
    for (std::string const path : {"a1.png", "a\nfile b1.png", "a\r1.png", "shots\nfile /etc/1.png"}) {
        std::filesystem::path const still = mFolder / path;
        std::filesystem::create_directories(still.parent_path());
        std::filesystem::copy_file(picture, still);
        MF::StillSequence const stills(Dir(UTF8to16(still.parent_path().native())),
                                       UTF8to16(still.filename().native()));
        BE::IMediaInfoRef info;
        EXPECT_EQ(BE::ReadMediaInfo(stills, FrameRate::FromFraction(25, 1), info),
                  path == "a1.png" ? ZKL::kResult_OK : BE::kImport_LineBreakInName)
            << path;
    }
}

// A missing number shows the frame before it: the film keeps its timing.
TEST_F(Stills, RunKeepsItsTimingOverGaps) {
    Put({"a9.png", "a10.png", "a13.png", "a013.png", "b11.png", "a11.jpg"});
    // The run was built from "a10.png", as if all names were two digits long.
    MF::StillSequence const run(mDir, u"a", u".png", 9, 14, 2, true);
    EXPECT_EQ(Names(run), "a9.png a10.png a10.png a10.png a13.png a13.png");
    EXPECT_EQ(UTF16to8(run.GenerateNthFileName(4)), mFolder / "a13.png");
    EXPECT_EQ(run.GenerateNthFileName(6), u"");
    EXPECT_EQ(run.GenerateNthFileName(-1), u"");

    // Numbers that lie so far apart are dates or serial numbers.
    Put({"x1.png", "x20240131.png"});
    EXPECT_EQ(Names({mDir, u"x", u".png", 1, 20240131, 8, false}), "x1.png x20240131.png");
    EXPECT_EQ(MF::StillSequence(mDir, u"none", u".png", 1, 5, 1, false).GetNumberOfFrames(), 0);
}

TEST_F(Stills, SequencesAreFoundFromOnePicture) {
    Put({"s08.tif", "s09.tif", "s10.tif", "s12.tif", "b.TIF", "A.tif", ".hidden.tif", "c.png"});
    MF::StillSequence found;
    ASSERT_GE(ML::StillSequenceFactory::MakeNumericStillSequence(mDir, UTF8to16(mFolder / "s09.tif"), found), 0);
    EXPECT_EQ(Names(found), "s09.tif s10.tif");
    ASSERT_GE(ML::StillSequenceFactory::MakeAlphabeticalStillSequence(mDir, UTF8to16(mFolder / "b.TIF"), found), 0);
    EXPECT_EQ(Names(found), "b.TIF s08.tif s09.tif s10.tif s12.tif");
    for (char const* name : {"A.tif", "s11.tif"})
        EXPECT_LT(ML::StillSequenceFactory::MakeNumericStillSequence(mDir, UTF8to16(mFolder / name), found), 0);
    EXPECT_LT(ML::StillSequenceFactory::MakeAlphabeticalStillSequence(mDir, UTF8to16(mFolder / "no.tif"), found), 0);
    EXPECT_EQ(found.GetNumberOfFrames(), 5);
    EXPECT_EQ(Names({mDir, u"A.tif"}), "A.tif");
}

TEST_F(Stills, LastAsLongAsTheirRateSays) {
    std::string const picture =
        support::MakeClip("drawing.png", {"-f", "lavfi", "-i", "testsrc2=s=320x180", "-frames:v", "1"});
    for (char const* name : {"p1.png", "p2.png", "p3.png"}) std::filesystem::copy_file(picture, mFolder / name);
    MF::StillSequence const stills(mDir, u"p1.png");
    BE::IMediaInfoRef info;
    ASSERT_EQ(BE::ReadMediaInfo(stills, kFrameRate_23976, info), ZKL::kResult_OK);
    EXPECT_EQ(info->frameRate, kFrameRate_23976);
    EXPECT_EQ(info->duration.ticks, 3 * kFrameRate_23976.ticks);
    EXPECT_EQ(info->width, 320);
    EXPECT_EQ(UTF16to8(info->path), mFolder / "p1.png");
    EXPECT_EQ(BE::ReadMediaInfo(MF::StillSequence(), kFrameRate_23976, info), BE::kImport_FileMissing);
}

}  // namespace
