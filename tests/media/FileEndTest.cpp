#include "platform/media/BE/FileEnd.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "platform/core/qelcore/Text.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

namespace {
namespace fs = std::filesystem;

TEST(FileEnd, IsMissedWhereTheFileTellsItsSize) {
    struct {
        char const* name;
        std::vector<std::string> options;
        bool tells;
    } const cases[] = {{"a.mp4", {"-movflags", "+faststart"}, true},
                       {"fragments.mp4", {"-movflags", "+frag_keyframe+empty_moov"}, true},
                       {"a.mkv", {}, true},
                       {"a.avi", {}, true},
                       {"a.wav", {}, true},
                       {"a.ts", {}, false}};
    support::TempFolder const folder;
    for (auto const& [name, options, tells] : cases) {
        std::string const path = folder / name;
        std::vector<std::string> program{"ffmpeg", "-v", "error", "-i", support::PlainClip()};
        program.insert(program.end(), options.begin(), options.end());
        program.push_back(path);
        support::RunProgram(program);
        UTF16String const file = qelcore::utility::UTF8to16(path);
        EXPECT_FALSE(BE::LacksItsEnd(file)) << name;
        fs::resize_file(path, fs::file_size(path) * 2 / 3);
        EXPECT_EQ(BE::LacksItsEnd(file), tells) << name;
        EXPECT_EQ(BE::TellsItsEnd(file), tells) << name;
    }
}

// The copy broke off, but all the room was taken for it.
TEST(FileEnd, IsMissedWhereOnlyZerosFollow) {
    support::TempFolder const folder;
    for (char const* name : {"disc.mpg", "broadcast.ts", "camera.m2ts"}) {
        support::RunProgram({"ffmpeg", "-v", "error", "-i", support::PlainClip(), "-b:v", "2M", folder / name});
        UTF16String const file = qelcore::utility::UTF8to16(folder / name);
        EXPECT_FALSE(BE::LacksItsEnd(file)) << name;
        fs::resize_file(folder / name, fs::file_size(folder / name) + 2'000'000);
        EXPECT_TRUE(BE::LacksItsEnd(file)) << name;
    }
}
}  // namespace
