#include <gmock/gmock.h>
#include <signal.h>

#include "tests/app/Program.h"

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

TEST_F(Program, EncodesWithoutAWindow) {
    std::string const film = Film("take #1 (final).mp4");
    Run const run = Ask({"--encode", QString::fromStdString(film)});
    EXPECT_EQ(run.code, 0);
    EXPECT_EQ(run.errors, "");
    std::string const result = mFolder / "take #1 (final)_1.mp4";
    EXPECT_THAT(run.out, AllOf(HasSubstr("[1/1] take #1 (final).mp4"), HasSubstr("done: " + result)));
    EXPECT_THAT(support::RunProgram({"ffprobe", "-v", "error", "-show_entries", "stream=codec_name", result}),
                AllOf(HasSubstr("h264"), HasSubstr("aac")));
    // The user's own queue and preferences hear nothing of it.
    EXPECT_TRUE(fs::is_empty(mConfig.Path()));
}

TEST_F(Program, TellsWhatItCouldNotEncode) {
    support::WriteFile(mFolder / "letter.mov", "Dear film,");
    Run const run = Ask({"--encode", QString::fromStdString(mFolder / "letter.mov"),
                         QString::fromStdString(Film("good.mp4")), QString::fromStdString(mFolder / "gone.mp4")});
    EXPECT_EQ(run.code, 1);
    EXPECT_THAT(run.errors, AllOf(HasSubstr("letter.mov"), HasSubstr("gone.mp4"), Not(HasSubstr("good.mp4"))));
    EXPECT_TRUE(fs::exists(mFolder / "good_1.mp4"));
}

TEST_F(Program, AnInterruptedEncodeLeavesNothing) {
    std::string const film = Film(
        "long.mp4", support::MakeClip("minutes.mp4", {"-f", "lavfi", "-i", "testsrc2=d=120:s=1280x720:r=25", "-c:v",
                                                      "libx264", "-preset", "ultrafast", "-pix_fmt", "yuv420p"}));
    auto const process = Start({"--encode", QString::fromStdString(film)});
    ASSERT_TRUE(process->waitForReadyRead(60000));
    kill(pid_t(process->processId()), SIGINT);
    EXPECT_EQ(End(*process).code, 1);
    EXPECT_EQ(std::distance(fs::directory_iterator(mFolder.Path()), {}), 1);
}

TEST_F(Program, KnowsItsOptions) {
    EXPECT_EQ(Ask({"--version"}).out, "Reelwright 1.0\n");
    EXPECT_THAT(Ask({"--help"}).out, HasSubstr("--encode"));
    for (QStringList const& wrong : {QStringList{"--encode"}, QStringList{"--encoed", "film.mp4"}}) {
        Run const run = Ask(wrong);
        EXPECT_EQ(run.code, 1);
        EXPECT_THAT(run.errors, HasSubstr("Usage"));
    }
}

// A crash of the machine costs a few seconds of work at most.
TEST_F(Program, ComesBackAfterItWasKilled) {
    auto window = OpenWindow({QString::fromStdString(Film("film.mp4"))});
    WaitFor([this] { return SavedQueue().find("film.mp4") != std::string::npos; });
    window->kill();
    window->waitForFinished();

    window = OpenWindow();
    window->terminate();
    EXPECT_EQ(End(*window).code, 0);
    EXPECT_THAT(SavedQueue(), HasSubstr("film.mp4"));
}

TEST_F(Program, ASecondStartHandsItsFilesToTheFirst) {
    auto const window = OpenWindow();
    EXPECT_EQ(Ask({QString::fromStdString(Film("second.mp4"))}).code, 0);
    WaitFor([this] { return SavedQueue().find("second.mp4") != std::string::npos; });
    window->terminate();
    EXPECT_EQ(End(*window).code, 0);
}
