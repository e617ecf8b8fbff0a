#include "platform/core/qelcore/Confinement.h"

#include <gtest/gtest.h>
#include <linux/landlock.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "platform/core/qelcore/Program.h"
#include "tests/support/TestFolders.h"

namespace {
// Whether a line of a shell succeeds in a program that a confined thread starts.
bool Succeeds(std::string const& line, std::vector<std::string> const& readable) {
    int status = -1;
    std::thread([&] {
        qelcore::utility::ConfineThread(readable);
        pid_t const shell = qelcore::utility::SpawnProgram({"bash", "-c", line});
        ASSERT_GT(shell, 0);
        waitpid(shell, &status, 0);
    }).join();
    return status == 0;
}

TEST(Confinement, LetsAProgramReadButNeitherWriteNorConnect) {
    support::TempFolder const folder;
    std::string const file = folder / "letter.txt";
    support::WriteFile(file, "dear");
    std::string const read = "test $(< " + file + ") = dear && echo > /dev/null";
    EXPECT_TRUE(Succeeds(read, {file}));
    EXPECT_FALSE(Succeeds("echo > /dev/udp/127.0.0.1/9", {file}));
    if (syscall(SYS_landlock_create_ruleset, nullptr, 0, LANDLOCK_CREATE_RULESET_VERSION) < 1)
        GTEST_SKIP() << "this system cannot forbid writing";
    for (std::string const harm : {"echo gone > ", "echo more >> ", "rm ", "truncate -s 0 ", "mkdir -p /tmp/never"})
        EXPECT_FALSE(Succeeds(harm + file, {file})) << harm;
    EXPECT_FALSE(Succeeds(read, {}));
    EXPECT_EQ(support::ReadFile(file), "dear");
    // This program itself goes on as before.
    support::WriteFile(file, "sir");
    EXPECT_EQ(support::ReadFile(file), "sir");
}
}  // namespace
