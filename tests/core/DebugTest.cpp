#include "platform/core/qelcore/Debug.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <stdexcept>
#include <vector>

#include "platform/core/TestHelp.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/File.h"
#include "tests/support/TestFolders.h"

using namespace qelcore;
using testing::ElementsAre;

namespace {
TEST(DebugDatabase, ReadsTheDevelopersFile) {
    std::string const folder = std::string(getenv("XDG_CONFIG_HOME")) + "/reelwright";
    std::filesystem::create_directories(folder);
    support::WriteFile(folder + "/debug.txt",
                       "RWT.Timeout=250\nno switch\nRWT.Native=true\nTrace.RWTFrontend=1\nA=b=c");
    // Somebody is signed in, and his account has brought a file of that name.
    std::filesystem::create_directories(folder + "/Anna");
    // The account's file disagrees on purpose: had it been read, the timeout would be 1 and
    // Player.Sound would be "pcm".
    support::WriteFile(folder + "/Anna/debug.txt", "RWT.Timeout=1\nPlayer.Sound=pcm");
    config::SetClientPrefsDir(utility::UTF8to16(folder + "/Anna"));
    using debug::DebugDatabase;
    EXPECT_EQ(DebugDatabase::GetEntryAs("RWT.Timeout", 10), 250);
    EXPECT_EQ(DebugDatabase::GetEntryAs("Player.Sound", UTF8String()), "");
    EXPECT_TRUE(DebugDatabase::GetEntryAs("RWT.Native", false));
    // A value that is present but does not read as true counts as false, so "250" does not fall
    // back to the default.
    EXPECT_FALSE(DebugDatabase::GetEntryAs("RWT.Timeout", true));
    // The first "=" ends the name and later ones belong to the value.
    EXPECT_EQ(DebugDatabase::GetEntryAs("A", UTF8String()), "b=c");
    EXPECT_EQ(DebugDatabase::GetEntryAs("no switch", 7), 7);

    testing::internal::CaptureStderr();
    debug::Trace("RWTFrontend", 1, "Loaded sequence");
    // Trace.RWTFrontend=1 lets level 1 through and holds back level 2; a channel without an entry
    // stays silent.
    debug::Trace("RWTFrontend", 2, "too fine");
    debug::Trace("Other", 1, "switched off");
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                testing::MatchesRegex("<[0-9]+> <RWTFrontend> <1> Loaded sequence\n"));
}

struct Search : console::Command {
    Search() : Command(u"RWT.Search", u"finds presets") {}
    void Execute(UTF16String const& arguments, UTF16OutputStream& output) override {
        output << u"[" << arguments << u"]";
        // Run appends the exception's text to what was already written, hence "[] nothing to
        // search".
        if (arguments.empty()) throw std::runtime_error(" nothing to search");
    }
};

TEST(Console, RunsCommandsByName) {
    console::CommandRegistry::RegisterCommand(std::make_unique<Search>());
    struct {
        char16_t const* line;
        char16_t const* answer;
    } const cases[] = {
        {u"RWT.Search  h264 'x'", u"[ h264 'x']"},
        {u"RWT.Search", u"[] nothing to search"},
        {u"help", u"RWT.Search: finds presets\n"},
        {u"RWT.Searching", u"Unknown command: RWT.Searching"},
    };
    // One space after the name is dropped and the rest is passed on untouched, so two spaces leave
    // "[ h264 'x']".
    for (auto const& [line, answer] : cases) EXPECT_EQ(console::CommandRegistry::Run(line), answer);
}

TEST(UsageLogger, ARecordIsOneLineWhateverItHolds) {
    using config::UsageLogger;
    EXPECT_EQ(UsageLogger::Get(), nullptr);
    std::vector<UTF8String> records;
    UsageLogger::Install([&](UTF8String const& record) { records.push_back(record); });
    // Tabs part the fields and a newline would end the record, so both become spaces inside a
    // value; empty fields keep their place.
    UsageLogger::Get()->LogEvent("Queue", "", "Add").Add("path", "a\tb\nc.mov").Add("count", 3);
    UsageLogger::Install({});
    EXPECT_EQ(UsageLogger::Get(), nullptr);
    EXPECT_THAT(records, ElementsAre("Queue\t\tAdd\t\tpath=a b c.mov\tcount=3"));
}

TEST(TestHelp, StandsInForClockAndPrograms) {
    testhelp::TestClock clock;
    std::int64_t const start = utility::UpTime();
    std::int64_t seen = 0;
    testhelp::FollowTestClock([&] { seen = utility::UpTime(); });
    // UpTime counts nanoseconds, so 3 ms must show as 3000000, and the follower has to run before
    // Advance returns.
    clock.Advance(std::chrono::milliseconds(3));
    EXPECT_EQ(seen - start, 3000000);

    testhelp::StartedPrograms programs;
    EXPECT_TRUE(utility::StartProgram({"no-such-program", "a b"}));
    EXPECT_THAT(programs.Take(), ElementsAre(ElementsAre("no-such-program", "a b")));
}
}  // namespace
