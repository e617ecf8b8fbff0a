#include "platform/core/qelcore/Confinement.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <thread>

#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Program.h"
#include "tests/support/TestFolders.h"

namespace {
bool Opens(std::string const& path, int ways) {
    return qelcore::filesupport::Descriptor(open(path.c_str(), ways)).Get() >= 0;
}

bool Succeeds(std::vector<std::string> const& command) {
    pid_t const program = qelcore::utility::SpawnProgram(command);
    int status = -1;
    return program > 0 && waitpid(program, &status, 0) == program && status == 0;
}

TEST(Confinement, LeavesAProgramWhatIsNamedAndNothingElse) {
    if (!qelcore::utility::CanConfine()) GTEST_SKIP() << "this system cannot confine programs";
    support::TempFolder const folder;
    std::string const letter = folder / "letter.txt", diary = folder / "diary.txt", plugin = folder / "plugins/plugin",
                      cat = folder / "cat";
    std::filesystem::create_directory(folder / "plugins");
    for (std::string const& file : {letter, diary}) support::WriteFile(file, "dear");
    for (std::string const& file : {plugin, cat}) std::filesystem::copy_file("/bin/cat", file);

    std::thread([&] {
        ASSERT_TRUE(qelcore::utility::ConfineThread({{cat}, {folder / "plugins"}, {letter, folder.Path()}}));
        EXPECT_TRUE(Succeeds({cat, letter}));
        EXPECT_TRUE(Succeeds({cat, plugin}));
        EXPECT_FALSE(Succeeds({cat, diary}));
        EXPECT_FALSE(Succeeds({cat, "/etc/passwd"}));
        EXPECT_FALSE(Succeeds({plugin, letter}));
        EXPECT_FALSE(Succeeds({"sh", "-c", "exit"}));
        EXPECT_TRUE(Opens(folder.Path(), O_RDONLY | O_DIRECTORY)) << "its names";
        EXPECT_FALSE(Opens("/etc", O_RDONLY | O_DIRECTORY));

        EXPECT_TRUE(Opens("/dev/null", O_WRONLY));
        EXPECT_FALSE(Opens(letter, O_WRONLY));
        EXPECT_FALSE(Opens(letter, O_RDONLY | O_TRUNC));
        EXPECT_NE(truncate(letter.c_str(), 0), 0);
        EXPECT_NE(unlink(letter.c_str()), 0);
        EXPECT_NE(mkdir((folder / "never").c_str(), 0700), 0);
        EXPECT_LT(socket(AF_INET, SOCK_DGRAM, 0), 0);
    }).join();
    // This program itself goes on as before.
    support::WriteFile(letter, "sir");
    EXPECT_EQ(support::ReadFile(letter), "sir");
}
}  // namespace
