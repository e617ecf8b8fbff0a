#include <gmock/gmock.h>
#include <pwd.h>
#include <signal.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QEvent>

#include "app/Modes.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/toolkit/qelui/dialogs/ModalHook.h"
#include "tests/app/Program.h"

using testing::AllOf;
using testing::HasSubstr;
using testing::MatchesRegex;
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

// The program ends when the copies are there, not when the encodes are.
TEST_F(Program, DeliversWithoutAWindow) {
    std::string const id = "7B1C6F64-6C5E-4C9B-9E51-1C5B3E0D8A11", films[] = {Film("one.mp4"), Film("two.mp4")};
    fs::create_directories(mConfig / "reelwright/Presets");
    support::WriteFile(mConfig / "reelwright/Preferences.xml",
                       "<PropList><Value name=\"Preset Preference\" text=\"" + id + "\"/></PropList>");
    auto const encode = [&](std::string const& film, std::string const& folder) {
        support::WriteFile(mConfig / "reelwright/Presets/Own.epr", "<preset version=\"1\" id=\"" + id +
                                                                       "\" name=\"Own\" format=\"h264\" deliverTo=\"" +
                                                                       folder + "\"><video/></preset>");
        return Ask({"--encode", QString::fromStdString(film)});
    };
    Run const run = encode(films[0], mFolder / "delivered");
    EXPECT_EQ(run.code, 0) << run.errors;
    EXPECT_EQ(support::ReadFile(mFolder / "delivered/one_1.mp4"), support::ReadFile(mFolder / "one_1.mp4"));

    // A film is no folder.
    Run const failed = encode(films[1], films[0]);
    EXPECT_EQ(failed.code, 1);
    EXPECT_THAT(failed.errors, AllOf(HasSubstr("two.mp4"), HasSubstr("Failed")));
}

// Nobody is asked which of them he wants.
TEST_F(Program, EncodesAllSequencesOfAProject) {
    std::string project = R"(<mlt><producer id="film" in="0" out="9"><property name="resource">)" + Film("film.mp4") +
                          R"(</property></producer><playlist id="V1"><entry producer="film" in="0" out="9"/></playlist>
        <playlist id="nothing"/><playlist id="main_bin"><property name="kdenlive:folder.-1.2">Cuts</property></playlist>)";
    for (std::string const name : {"One", "Two", "Empty"})
        project += "<tractor id=\"" + name + "\"><property name=\"kdenlive:uuid\">" + name +
                   "</property><property name=\"kdenlive:clipname\">" + name +
                   "</property><property name=\"kdenlive:folderid\">2</property><track producer=\"" +
                   (name == "Empty" ? "nothing" : "V1") + "\"/></tractor>";
    support::WriteFile(mFolder / "show.kdenlive", project + "</mlt>");
    Run const run = Ask({"--encode", QString::fromStdString(mFolder / "show.kdenlive")});
    EXPECT_EQ(run.code, 0);
    EXPECT_EQ(run.errors, "");
    EXPECT_THAT(run.out, AllOf(HasSubstr("[2/2]"), HasSubstr("One.mp4"), HasSubstr("Two.mp4")));
}

TEST_F(Program, TellsWhatItCouldNotEncode) {
    support::WriteFile(mFolder / "letter.mov", "Dear film,");
    Run const run = Ask({"--encode", QString::fromStdString(mFolder / "letter.mov"),
                         QString::fromStdString(Film("good.mp4")), QString::fromStdString(mFolder / "gone.mp4")});
    EXPECT_EQ(run.code, 1);
    EXPECT_THAT(run.errors, AllOf(HasSubstr("letter.mov"), HasSubstr("gone.mp4"), Not(HasSubstr("good.mp4"))));
    EXPECT_TRUE(fs::exists(mFolder / "good_1.mp4"));
}

static std::string LongClip() {
    return support::MakeClip("minutes.mp4", {"-f", "lavfi", "-i", "testsrc2=d=120:s=1280x720:r=25", "-c:v", "libx264",
                                             "-preset", "ultrafast", "-pix_fmt", "yuv420p"});
}

TEST_F(Program, AnInterruptedEncodeLeavesNothing) {
    auto const process = Start({"--encode", QString::fromStdString(Film("long.mp4", LongClip()))});
    ASSERT_TRUE(process->waitForReadyRead(60000));
    kill(pid_t(process->processId()), SIGINT);
    EXPECT_EQ(End(*process).code, 1);
    EXPECT_EQ(std::distance(fs::directory_iterator(mFolder.Path()), {}), 1);
}

// Without a copy of the user's preferences it would take another preset than his.
TEST_F(Program, EncodesNothingWithoutATemporaryFolder) {
    fs::create_directory(mConfig / "reelwright");
    support::WriteFile(mConfig / "reelwright/presets", std::string(10000, ' '));
    QStringList const arguments{"--encode", QString::fromStdString(Film("film.mp4"))};
    auto const expectReason = [&](std::string const& reason) {
        Run const run = Ask(arguments);
        EXPECT_EQ(run.code, 1);
        EXPECT_THAT(run.errors, AllOf(HasSubstr("Nothing was encoded"), HasSubstr(mTemporary), HasSubstr(reason)));
        EXPECT_EQ(std::distance(fs::directory_iterator(mFolder.Path()), {}), 1);
    };
    mTemporary = mFolder / "gone";
    expectReason("no longer there");

    support::SmallDisk const disk;
    if (!disk.IsThere()) GTEST_SKIP() << "only root can mount a small disk";
    support::WriteFile(disk / "full", std::string(60000, ' '));
    mTemporary = disk.Path();
    expectReason("No space left on device");
}

TEST_F(Program, SaysWhenItsOwnFilesAreMissing) {
    fs::create_directory(mFolder / "bin");
    fs::copy_file(PROGRAM, mFolder / "bin/reelwright");
    mProgram = mFolder / "bin/reelwright";
    for (QStringList const& arguments : {QStringList(), QStringList{"--encode", "film.mp4"}}) {
        Run const run = Ask(arguments);
        EXPECT_EQ(run.code, 1);
        EXPECT_THAT(run.errors, HasSubstr(mFolder / "Resources"));
    }
}

TEST_F(Program, NamesWhatAFullDiskLeftOver) {
    support::SmallDisk const disk;
    if (!disk.IsThere()) GTEST_SKIP() << "only root can mount a small disk";
    fs::copy_file(support::MakeClip("small.mp4", {"-f", "lavfi", "-i", "testsrc2=d=1:s=128x128:r=25"}),
                  disk / "film.mp4");
    support::WriteFile(disk / "full", std::string(fs::space(disk.Path()).free - 4096, ' '));
    QStringList arguments{"--encode"};
    for (char const* name : {"1.mp4", "2.mp4", "3.mp4"}) {
        fs::create_hard_link(disk / "film.mp4", disk / name);
        arguments << QString::fromStdString(disk / name);
    }
    Run const run = Ask(arguments);
    EXPECT_EQ(run.code, 1);
    EXPECT_THAT(run.errors, AllOf(HasSubstr("The disk is full"), HasSubstr("[2/3] 2.mp4 -> 2_1.mp4  not encoded"),
                                  HasSubstr("[3/3] 3.mp4 -> 3_1.mp4  not encoded")));
}

TEST_F(Program, TidiesUpAfterItWasKilled) {
    support::TempFolder const temporary;
    mTemporary = temporary.Path();
    auto const encode = Start({"--encode", QString::fromStdString(Film("long.mp4", LongClip()))});
    ASSERT_TRUE(encode->waitForReadyRead(60000));
    encode->kill();
    encode->waitForFinished();
    EXPECT_FALSE(fs::is_empty(temporary.Path()));
    auto const window = OpenWindow();
    window->terminate();
    EXPECT_EQ(End(*window).code, 0);
    EXPECT_TRUE(fs::is_empty(temporary.Path()));
}

TEST_F(Program, SaysThatPreferencesWereDamaged) {
    std::string const file = mConfig / "reelwright/Preferences.xml";
    fs::create_directory(mConfig / "reelwright");
    support::WriteFile(file, "<PropList><Value na");
    Run const run = Ask({"--encode", QString::fromStdString(Film("film.mp4"))});
    EXPECT_THAT(run.errors, AllOf(HasSubstr("Preferences could not be read"), HasSubstr(file)));
    EXPECT_EQ(run.code, 0) << "the film is encoded all the same";
    EXPECT_EQ(support::ReadFile(file + ".unreadable"), "<PropList><Value na");
}

TEST_F(Program, KnowsItsOptions) {
    EXPECT_THAT(Ask({"--version"}).out, MatchesRegex("Reelwright [0-9.]+\n"));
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

// As at a logout, whatever the program is doing: nobody answers a question then.
TEST_F(Program, EndsWhenTheSystemAsks) {
    constexpr int kFilms = 400;
    QStringList films;
    for (int i = 0; i < kFilms; ++i) films << QString::fromStdString(Film("film" + std::to_string(i) + ".mp4"));
    auto window = Start(films);
    WaitFor([this] { return SavedQueue().find("film1.mp4") != std::string::npos; });
    window->terminate();
    EXPECT_EQ(End(*window).code, 0);
    std::string const added = SavedQueue();
    EXPECT_THAT(added, HasSubstr("film1.mp4"));

    LetQueueStart();
    window = OpenWindow();
    WaitFor([this] { return fs::exists(mFolder / "film0_1.mp4"); });
    window->terminate();
    EXPECT_EQ(End(*window).code, 0);
}

// On X11 a logout comes as an event and not as a signal. It is sent from within, since there is no desktop here.
TEST_F(Program, EndsWhenTheDesktopLogsOut) {
    struct Desktop : ZKL::Listener {
        void ListenToMessage(ZKL::Message const& message) override {
            if (!message.As<RWTBatch::NewItemEncodeStartedMessage>()) return;
            QEvent quit(QEvent::Quit);
            QCoreApplication::sendEvent(QCoreApplication::instance(), &quit);
        }
    } desktop;
    ZKL::StationUtils::AddListener(RWTBatch::GetEncoder()->GetStationID(), &desktop);
    qelui::dialogs::SetModalHook([](qelui::dialogs::ModalRun& run) {
        ADD_FAILURE() << "nobody is there to answer: " << qelcore::utility::UTF16to8(run.texts.front());
        return int(qelui::dialogs::messagebox::kYes);
    });
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("XDG_CONFIG_HOME", mConfig.Path().c_str());
    LetQueueStart();
    char* arguments[] = {mProgram.data(), nullptr};
    EXPECT_EQ(app::RunWindow(1, arguments, {qelcore::utility::UTF8to16(Film("long.mp4", LongClip()))}, false), 0);
    EXPECT_THAT(SavedQueue(), HasSubstr("long.mp4"));
}

TEST_F(Program, TwoStartsAtOnceOpenOneWindow) {
    auto const first = Start({QString::fromStdString(Film("first.mp4"))});
    auto const second = Start({QString::fromStdString(Film("second.mp4"))});
    WaitFor([this] {
        std::string const queue = SavedQueue();
        return queue.find("first.mp4") != std::string::npos && queue.find("second.mp4") != std::string::npos;
    });
    WaitFor([&] { return first->waitForFinished(0) || second->waitForFinished(0); });
    auto const& window = first->state() == QProcess::Running ? first : second;
    ASSERT_EQ(window->state(), QProcess::Running);
    window->terminate();
    EXPECT_EQ(End(*window).code, 0);
}

TEST_F(Program, ASecondStartHandsItsFilesToTheFirst) {
    // The desktop has opened it again after a login, and no dialog about missing files is in the way.
    auto const window = OpenWindow({"-session", "101f8c"});
    EXPECT_EQ(Ask({QString::fromStdString(Film("second.mp4"))}).code, 0);
    WaitFor([this] { return SavedQueue().find("second.mp4") != std::string::npos; });
    window->terminate();
    EXPECT_EQ(End(*window).code, 0);
}

// Without a folder for such things Qt makes one in the temporary folder, where somebody else may have been first.
TEST_F(Program, ASecondStartFindsTheFirstWhereNoOtherUserCanListen) {
    mTemporary = mFolder / "temporary";
    fs::create_directory(mTemporary);
    support::WriteFile(mTemporary + "/runtime-" + getpwuid(geteuid())->pw_name, "");
    qunsetenv("XDG_RUNTIME_DIR");
    auto const window = OpenWindow();
    for (auto const& entry : fs::directory_iterator(mTemporary)) EXPECT_FALSE(fs::is_socket(entry)) << entry;
    EXPECT_EQ(Ask({QString::fromStdString(Film("second.mp4"))}).code, 0);
    WaitFor([this] { return SavedQueue().find("second.mp4") != std::string::npos; });
    window->terminate();
    EXPECT_EQ(End(*window).code, 0);
}
