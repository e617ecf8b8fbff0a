#include "platform/core/qelcore/Confinement.h"

#include <gtest/gtest.h>
#include <sys/wait.h>

#include <filesystem>
#include <thread>

#include "platform/core/qelcore/Program.h"
#include "tests/support/TestFolders.h"

namespace {
// Whether a line of a shell succeeds in a program that a confined thread starts.
bool Succeeds(std::string const& line, qelcore::utility::OpenPlaces const& open) {
    int status = -1;
    std::thread([&] {
        if (!qelcore::utility::ConfineThread(open)) return;
        pid_t const shell = qelcore::utility::SpawnProgram({"bash", "-c", line});
        ASSERT_GT(shell, 0);
        waitpid(shell, &status, 0);
    }).join();
    return status == 0;
}

TEST(Confinement, LetsAProgramReadWhatIsNamedAndNothingElse) {
    if (!qelcore::utility::CanConfine()) GTEST_SKIP() << "this system cannot confine programs";
    support::TempFolder const folder;
    std::string const letter = folder / "letter.txt", diary = folder / "diary.txt", tool = folder / "tools/tool";
    support::WriteFile(letter, "dear");
    support::WriteFile(diary, "dear");
    std::filesystem::create_directory(folder / "tools");
    support::WriteFile(tool, "#!/bin/bash\n");
    for (std::string const& file : {letter, tool})
        std::filesystem::permissions(file, std::filesystem::perms::owner_all);

    std::pair<std::string, bool> const cases[] = {
        {"test $(< " + letter + ") = dear", true},
        {"test $(< " + diary + ") = dear", false},
        {"read line < /etc/passwd", false},
        {letter, false},
        {tool, true},
        {"ls " + folder.Path() + " | grep diary", true},  // only its name
        {"echo > /dev/null", true},
        {"echo gone > " + letter, false},
        {"echo more >> " + letter, false},
        {"rm " + letter, false},
        {"truncate -s 0 " + letter, false},
        {"mkdir " + folder / "never", false},
        {"echo > /dev/udp/127.0.0.1/9", false},
    };
    for (auto const& [line, succeeds] : cases)
        EXPECT_EQ(Succeeds(line, {{folder / "tools"}, {letter, folder.Path()}}), succeeds) << line;
    // This program itself goes on as before.
    support::WriteFile(letter, "sir");
    EXPECT_EQ(support::ReadFile(letter), "sir");
}
}  // namespace
