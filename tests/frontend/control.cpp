// The queue under the user's hands: started, paused, stopped, started later, and undone while it runs. Clips encode as
// slowly as they play, so each state lasts.
#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>

#include "frontend/src/Commands/QueueControlCommands.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/DelayedStartDialog.h"
#include "frontend/src/Core/PanelTypes.h"
#include "platform/core/TestHelp.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchEncoder.h"
#include "platform/encoding/RWTBatch/HoldOutput.h"
#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/LogFile.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"

using namespace std::chrono_literals;
using namespace RWTBatch;
using RWT::foundation::CPreferences;
using testing::ElementsAre;
using testing::HasSubstr;
namespace messagebox = qelui::dialogs::messagebox;

class QueueControl : public QueueRows {
protected:
    // Set before a film is added, so the tests find an encode still running when they look at it.
    QueueControl() { testhelp::SetRealTime(true); }
    // A test may end in the middle of an encode. This runs before the base class takes the session
    // down, so the encoder is stopped by then.
    ~QueueControl() override { Encoder()->Stop(false); }

    static Ref<IBatchEncoder> Encoder() { return GetBatchInstance()->GetBatchEncoder(); }

    // Ten seconds at 25 frames per second: in real time, a test has about ten seconds to act on a
    // film before it ends by itself. The name must be new in the folder, since copy_file() does
    // not overwrite.
    Output AddFilm(std::string const& name) {
        std::string const clip =
            support::MakeClip("tenseconds.mp4", {"-f", "lavfi", "-i", "testsrc2=d=10:s=160x90:r=25"});
        std::filesystem::copy_file(clip, mFolder / name);
        return Add(mFolder / name)->GetItemAt(0);
    }
    // It waits for progress as well as for the status, so a pause or stop that follows meets an
    // encode that has really begun. A failed ASSERT leaves this helper but not the test that
    // called it.
    void Start(Output const& output) {
        ASSERT_TRUE(RunCommand("File.StartQueue"));
        WaitFor([&] { return output->GetStatus() == kStatus_Encoding && Encoder()->GetProgress() > 0; });
    }
    // What its row showed when it was done.
    std::string EncodeAndReset(Output const& film) {
        // This one encode runs at full speed, and real time is switched on again for what comes
        // next. It runs the whole queue, so other waiting films would be encoded too.
        testhelp::SetRealTime(false);
        EXPECT_TRUE(testhelp::RunQueue());
        testhelp::SetRealTime(true);
        // Read before the reset, which takes this text away.
        std::string const done = Text(RowOf(film));
        // The reset works on what is selected in the queue panel, so the panel has to be in front
        // and the row selected first.
        PressPanel(RWT::Frontend::sPanelTabType_Queue.c_str());
        Tree().SelectRow(RowOf(film), true);
        RunCommand("Edit.ResetStatus");
        return done;
    }
    // What the menu offers: "Start Queue", stop, stop the current one.
    std::string Menu() {
        // Lets pending changes of state arrive, so the answer belongs to the present state. A
        // running film gives "Pause Queue, stop, stop this".
        RunEvents();
        auto const start = AskCommand("File.StartQueue");
        return UTF16to8(start.text) + (start.enabled ? "" : " (disabled)") +
               (AskCommand("File.StopQueue").enabled ? ", stop" : "") +
               (AskCommand("File.StopCurrentItem").enabled ? ", stop this" : "");
    }
    static std::vector<std::string> Log() {
        std::vector<std::string> states;
        // Keeps each line from "Queue " on, which drops what the log writes in front of it. Lines
        // without that word are left out.
        std::istringstream log(support::ReadFile(UTF16to8(RWT::foundation::LogFile::GetInstance().GetLogFilePath())));
        for (std::string line; std::getline(log, line);)
            if (auto const place = line.find("Queue "); place != line.npos) states.push_back(line.substr(place));
        return states;
    }
};

TEST_F(QueueControl, MenuAndLogFollowTheQueue) {
    EXPECT_EQ(Menu(), "Start Queue (disabled)");
    Output const film = AddFilm("film.mp4");
    EXPECT_EQ(Menu(), "Start Queue");
    Start(film);
    EXPECT_EQ(Menu(), "Pause Queue, stop, stop this");
    // One command starts, pauses and continues, depending on the state of the queue. The menu text
    // tells which comes next.
    RunCommand("File.StartQueue");
    EXPECT_EQ(film->GetStatus(), kStatus_Paused);
    EXPECT_EQ(Menu(), "Continue Queue, stop, stop this");
    RunCommand("File.StartQueue");
    EXPECT_EQ(film->GetStatus(), kStatus_Encoding);

    Answers answers;
    // "No" stops at once, without finishing the current film.
    answers.Box(messagebox::kNo);
    RunCommand("File.StopQueue");
    WaitFor([&] { return Frontend()->GetIsBatchStopped(); });
    EXPECT_EQ(film->GetStatus(), kStatus_Stopped);
    // The one film is stopped, not ready, so there is nothing left to start.
    EXPECT_EQ(Menu(), "Start Queue (disabled)");
    // The second "Queue Paused" comes from the stop command, which halts the queue while its box
    // is open.
    EXPECT_THAT(Log(), ElementsAre("Queue Started", "Queue Paused", "Queue Resumed", "Queue Paused", "Queue Stopped"));
}

TEST_F(QueueControl, CopiesReplaceAFileWhenTheUserAgrees) {
    // Otherwise the new file could get a free name, and the question about replacing would not
    // come up.
    CPreferences::GetInstance()->Set(RWT::foundation::sIncrementOutputFilePath, false);
    Output const film = AddFilm("film.mp4");
    auto const copies = film->GetPreset()->Copy(false);
    copies->SetIngestPreset(true);
    // Nothing is transcoded, so the output must equal the source byte for byte, as the last line
    // checks.
    copies->SetIngestSettings({.copyDestination = UTF8to16(mFolder / "copies"), .transcodes = false});
    film->SetPreset(copies);
    std::filesystem::create_directory(mFolder / "copies");
    support::WriteFile(mFolder / "copies/film.mp4", "yesterday's");
    Answers answers;
    // Cancelling leaves the film ready, so the same command can be given again and then agreed to.
    answers.Box(messagebox::kCancel);
    RunCommand("File.StartQueue");
    EXPECT_EQ(film->GetStatus(), kStatus_Ready);
    answers.Box(messagebox::kOK);
    RunCommand("File.StartQueue");
    WaitFor([&] { return film->GetStatus() == kStatus_Done; });
    EXPECT_EQ(support::ReadFile(mFolder / "copies/film.mp4"), support::ReadFile(mFolder / "film.mp4"));
}

TEST_F(QueueControl, StoppingAsksFirst) {
    Output const first = AddFilm("first.mp4"), second = AddFilm("second.mp4");
    Start(first);
    Answers answers;

    // Cancel lets the film go on, and the tick against further questions does not count with it:
    // the box comes again below.
    answers.Box(messagebox::kCancel, true);
    RunCommand("File.StopQueue");
    EXPECT_EQ(first->GetStatus(), kStatus_Encoding);

    // Stopping the current item ends one film and not the run, so the second begins.
    answers.Box(messagebox::kOK);
    RunCommand("File.StopCurrentItem");
    WaitFor([&] { return second->GetStatus() == kStatus_Encoding; });
    EXPECT_EQ(first->GetStatus(), kStatus_Stopped);

    // It finishes the second one first, though it was paused. The box does not come again.
    Output const third = AddFilm("third.mp4");
    RunCommand("File.StartQueue");
    ASSERT_EQ(second->GetStatus(), kStatus_Paused);
    answers.Box(messagebox::kYes, true);
    RunCommand("File.StopQueue");
    EXPECT_EQ(second->GetStatus(), kStatus_Encoding);
    WaitFor([&] { return Frontend()->GetIsBatchStopped(); });
    EXPECT_EQ(second->GetStatus(), kStatus_Done);
    EXPECT_EQ(third->GetStatus(), kStatus_Ready);
    // The remembered "Yes" applies without a box: the third film is finished and then the queue
    // stops. Three boxes in all, for cancel, OK and yes.
    Start(third);
    RunCommand("File.StopQueue");
    WaitFor([&] { return Frontend()->GetIsBatchStopped(); });
    EXPECT_EQ(answers.Seen().size(), 3u);
}

// The run waits for the dialog, so nothing encodes that it could finish first. The next run is not concerned.
TEST_F(QueueControl, StoppingAfterTheCurrentFileEndsThisRunOnly) {
    testhelp::SetRealTime(false);
    Output const first = AddFilm("first.mp4"), second = AddFilm("second.mp4");
    // Both films are held as if their settings were open, so the run starts and finds nothing that
    // it may encode.
    HoldOutput(first);
    HoldOutput(second);
    Encoder()->Start();
    Answers answers;
    // "Yes" lets the run go on until a current film is done, and there is none, so it stays alive.
    // The second stop, answered "No", ends it.
    answers.Box(messagebox::kYes);
    RunCommand("File.StopQueue");
    answers.Box(messagebox::kNo);
    RunCommand("File.StopQueue");
    WaitFor([&] { return Frontend()->GetIsBatchStopped(); });

    // Both are released for a fresh run. If the earlier "Yes" were still in force, this run would
    // end after the first film and leave the second one ready.
    first->SetStatus(kStatus_Ready);
    second->SetStatus(kStatus_Ready);
    RunCommand("File.StartQueue");
    WaitFor([&] { return Frontend()->GetIsBatchStopped(); });
    EXPECT_EQ(first->GetStatus(), kStatus_Done);
    EXPECT_EQ(second->GetStatus(), kStatus_Done);
}

// The only film that waits has its settings open when the time has come.
TEST_F(QueueControl, StartsLater) {
    Output const film = AddFilm("film.mp4");
    CPreferences::GetInstance()->Set(RWT::foundation::sKeyDelayedStart, true);
    // The test's own clock, set up before the command, so the two minutes pass when the test says
    // so.
    qelcore::testhelp::TestClock clock;
    Answers answers;
    answers.Dialog([](qelui::ui::UI_Dialog& dialog) {
        dialog.GetTypedControlForID<qelui::controls::UI_Popup>("UI_PopupTime")->SetValueString(u"2 min");
        qelui::testhelp::User::Click(*dialog.GetNodeForID("UI_TextButtonOK"));
    });
    RunCommand("File.StartQueue");
    // Held after the start has been agreed, so the run begins with its only film not to be had.
    HoldOutput(film);
    // At exactly two minutes the queue still stands; it runs one second later.
    clock.Advance(2min);
    EXPECT_TRUE(Frontend()->GetIsBatchStopped());
    clock.Advance(1s);
    EXPECT_FALSE(Frontend()->GetIsBatchStopped());
    // Once released, the film is taken up by the run that has been waiting for it.
    film->SetStatus(kStatus_Ready);
    WaitFor([&] { return film->GetStatus() == kStatus_Encoding; });
}

TEST_F(QueueControl, StartsWhenTheUserIsIdle) {
    qelcore::testhelp::TestClock clock;
    CPreferences::GetInstance()->Set(RWT::foundation::sKeyStartWhenIdle, true);
    // The idle time is in minutes: 1.0 stands for 60 seconds.
    CPreferences::GetInstance()->Set(RWT::foundation::sIdleTime, 1.0);
    Output const film = AddFilm("film.mp4");
    clock.Advance(50s);
    // That was the user.
    film->SetOutputPath(UTF8to16(mFolder / "other.mp4"), false);
    // 100 seconds have passed, but only 50 since the path was changed. Another 11 make 61, and the
    // queue starts.
    clock.Advance(50s);
    EXPECT_TRUE(Frontend()->GetIsBatchStopped());
    clock.Advance(11s);
    EXPECT_FALSE(Frontend()->GetIsBatchStopped());
}

TEST_F(QueueControl, IsNotIdleWhileTheUserRemovesSources) {
    qelcore::testhelp::TestClock clock;
    CPreferences::GetInstance()->Set(RWT::foundation::sKeyStartWhenIdle, true);
    CPreferences::GetInstance()->Set(RWT::foundation::sIdleTime, 1.0);
    AddFilm("unwanted.mp4");
    AddFilm("film.mp4");
    clock.Advance(50s);
    // Removing a source counts as the user's work just as a changed path does, so the 50 seconds
    // before it are lost.
    ASSERT_TRUE(ZKL::ResultSucceeded(GetBatchInstance()->RemoveItemGroupAt(0)));
    clock.Advance(50s);
    EXPECT_TRUE(Frontend()->GetIsBatchStopped());
    clock.Advance(11s);
    EXPECT_FALSE(Frontend()->GetIsBatchStopped());
}

TEST_F(QueueControl, KnowsWhatWaitsWithoutTheQueuePanel) {
    CPreferences::GetInstance()->Set(RWT::foundation::sKeyStartWhenIdle, true);
    CPreferences::GetInstance()->Set(RWT::foundation::sIdleTime, 1.0);
    AddFilm("film.mp4");
    // Opened so that it can be closed for certain. The restart then brings back a workspace
    // without the queue panel.
    auto* const panel = OpenPanel(RWT::Frontend::sPanelTabType_Queue.c_str());
    panel->GetWorkspace()->ClosePanel(panel);
    qelcore::testhelp::TestClock clock;
    Restart();
    // The menu knows of the waiting film from the queue itself, with no panel to tell it. The idle
    // start below relies on the same knowledge.
    EXPECT_EQ(Menu(), "Start Queue");
    clock.Advance(61s);
    EXPECT_FALSE(Frontend()->GetIsBatchStopped());
}

TEST(DelayedStart, UnderstandsTimes) {
    // A number without a unit means minutes: 90 x 60000 is 5400000. Blanks around number and unit
    // are skipped, and case does not matter. Empty text, words and negative numbers give 0, and
    // "1.5 h" counts as one minute. Large values stop at 0xFFFFFFFE, which is 4294967294: 1194
    // hours would be 4298400000, just beyond it.
    struct {
        char16_t const* text;
        std::uint32_t milliseconds;
    } const cases[] = {{u"90", 5400000},
                       {u"2h", 7200000},
                       {u"2 H", 7200000},
                       {u"  5 min", 300000},
                       {u"", 0},
                       {u"soon", 0},
                       {u"-3", 0},
                       {u"1.5 h", 60000},
                       {u"\t3\thours", 10800000},
                       {u"1194 h", 4298400000 > 0xFFFFFFFE ? 0xFFFFFFFE : 4298400000},
                       {u"99999999999999999999 h", 0xFFFFFFFE}};
    for (auto const& each : cases)
        EXPECT_EQ(RWT::Frontend::DelayedStartDialog::ParseTimeString(each.text), each.milliseconds)
            << UTF16to8(each.text);
}

// Adding is undone while the added source encodes: the queue stands still for it, and then goes on.
TEST_F(QueueControl, UndoWhileItRuns) {
    Output const kept = AddFilm("kept.mp4");
    std::string const file = mFolder / "added.mp4";
    std::filesystem::copy_file(mFolder / "kept.mp4", file);
    Session().AddFiles({UTF8to16(file)});
    Output const added = GetBatchInstance()->GetItemGroupAt(1)->GetItemAt(0);
    // Skipping the first film makes the added one the film that encodes. Reset after the start, it
    // then waits as the next in line.
    kept->SetStatus(kStatus_Skipped);
    Start(added);
    kept->ResetStatus();

    Answers answers;
    // "No" calls off the undo, and both sources stay. The same command, answered "Yes", removes
    // the one that encodes.
    answers.Box(messagebox::kNo);
    RunCommand("Edit.Undo");
    EXPECT_EQ(GetBatchInstance()->GetItemGroupCount(), 2u);
    answers.Box(messagebox::kYes);
    RunCommand("Edit.Undo");
    EXPECT_EQ(GetBatchInstance()->GetItemGroupCount(), 1u);
    WaitFor([&] { return kept->GetStatus() == kStatus_Encoding; });
    // The source comes back with the same output ID, so it is the old output restored and not a
    // new one.
    RunCommand("Edit.Redo");
    EXPECT_EQ(GetBatchInstance()->GetItemGroupCount(), 2u);
    EXPECT_EQ(GetBatchInstance()->GetItemGroupAt(1)->GetItemAt(0)->GetGuid(), added->GetGuid());
}

TEST_F(QueueControl, UndoWhileItIsPaused) {
    Output const kept = AddFilm("kept.mp4");
    kept->SetStatus(kStatus_Skipped);
    std::string const file = mFolder / "added.mp4";
    std::filesystem::copy_file(mFolder / "kept.mp4", file);
    Session().AddFiles({UTF8to16(file)});
    Start(GetBatchInstance()->GetItemGroupAt(1)->GetItemAt(0));
    kept->ResetStatus();
    // Given during a run, this command pauses it.
    RunCommand("File.StartQueue");

    Answers answers;
    answers.Box(messagebox::kNo);
    RunCommand("Edit.Undo");
    EXPECT_EQ(GetBatchInstance()->GetItemGroupCount(), 2u);
    // A refused undo leaves the queue paused with its current film.
    EXPECT_EQ(Menu(), "Continue Queue, stop, stop this");
    answers.Box(messagebox::kYes);
    RunCommand("Edit.Undo");
    EXPECT_EQ(GetBatchInstance()->GetItemGroupCount(), 1u);
    // The queue is still paused, but its current film is gone, so "stop this" is no longer
    // offered. Continuing takes up the film that is left.
    EXPECT_EQ(Menu(), "Continue Queue, stop");
    RunCommand("File.StartQueue");
    WaitFor([&] { return kept->GetStatus() == kStatus_Encoding; });
}

// What encodes beside it begins anew, and how that one ended before is not forgotten.
TEST_F(QueueControl, AnUndoStopsNothingElse) {
    Output const film = AddFilm("film.mp4");
    std::string const done = EncodeAndReset(film);
    // The history now holds the reset and, on top of it, the duplicate. The two undos below take
    // them back in the opposite order.
    RunCommand("Edit.Duplicate");
    Output const copy = film->GetItemGroup()->GetItemAt(1);
    Start(film);
    // Both outputs encode at the same time, so taking one away means interrupting the other.
    WaitFor([&] { return copy->GetStatus() == kStatus_Encoding; });

    Answers answers;
    // Each of the two undos meets a running encode and asks once.
    for (int i = 0; i < 2; ++i) answers.Box(messagebox::kYes);
    RunCommand("Edit.Undo");
    EXPECT_EQ(film->GetItemGroup()->GetItemCount(), 1u);
    // Interrupted, the film is ready and not stopped, so the same run takes it up again.
    EXPECT_EQ(film->GetStatus(), kStatus_Ready);
    WaitFor([&] { return film->GetStatus() == kStatus_Encoding; });
    // This takes back the reset, and the row shows again how the first encode ended.
    RunCommand("Edit.Undo");
    EXPECT_EQ(Text(RowOf(film)), done);
}

// The user has reset a film by mistake, and pauses its new encode at once.
TEST_F(QueueControl, AResetIsTakenBackWhileTheNewEncodeIsPaused) {
    Output const film = AddFilm("film.mp4");
    std::string const done = EncodeAndReset(film);
    Start(film);
    RunCommand("File.StartQueue");
    ASSERT_EQ(film->GetStatus(), kStatus_Paused);

    Answers answers;
    answers.Box(messagebox::kYes);
    // The undo replaces the paused encode with the finished result from before the reset. That
    // leaves nothing to encode, so the run ends although it was paused.
    RunCommand("Edit.Undo");
    EXPECT_EQ(Text(RowOf(film)), done);
    WaitFor([&] { return Frontend()->GetIsBatchStopped(); });
}

// A run that only watch folders have begun leaves alone what the user is still preparing.
TEST_F(QueueControl, UndoInARunOfWatchFolders) {
    Output const mine = AddFilm("mine.mp4");
    // The same file again becomes a source of its own at index 1, added as a step that can be
    // undone.
    Session().AddFiles({UTF8to16(mFolder / "mine.mp4")});
    Output const added = GetBatchInstance()->GetItemGroupAt(1)->GetItemAt(0), next = AddFilm("next.mp4");
    Encoder()->SetAutomation(true);
    // This status marks outputs as work for the watch folders. The film "mine" stays ready, which
    // is how the run tells it apart.
    for (Output const& output : {added, next}) output->SetStatus(kStatus_Automatic);
    WaitFor([&] { return added->GetStatus() == kStatus_Encoding; });
    Answers answers;
    answers.Box(messagebox::kYes);
    RunCommand("Edit.Undo");
    // The run goes on to the next automatic output after the undo. It must not take the ready
    // film, though that one stands first in the queue.
    WaitFor([&] { return next->GetStatus() == kStatus_Encoding; });
    EXPECT_EQ(mine->GetStatus(), kStatus_Ready);
}

// It goes on as the same run, which then takes all.
TEST_F(QueueControl, TheUserStartsItDuringARunOfWatchFolders) {
    auto* const panel = OpenPanel(RWT::Frontend::sPanelTabType_Queue.c_str());
    auto* const button = panel->GetTypedControlForID<qelui::controls::UI_PictureButton>("UI_PictureButton_Play");
    // Compares the play button with the menu: from "Pause Queue, stop, stop this" the part before
    // the first comma must begin the tooltip. It returns the whole menu text for the caller to
    // check.
    auto const offer = [&] {
        std::string const menu = Menu();
        EXPECT_THAT(UTF16to8(button->UI_GetToolTip()), testing::StartsWith(menu.substr(0, menu.find(','))));
        return menu;
    };
    Output const watched = AddFilm("watched.mp4");
    watched->SetStatus(kStatus_Automatic);
    Encoder()->SetAutomation(true);
    WaitFor([&] { return watched->GetStatus() == kStatus_Encoding; });
    EXPECT_EQ(offer(), "Pause Queue, stop, stop this");
    // A film that this run will not take changes the offer from pausing to starting.
    Output const mine = AddFilm("mine.mp4");
    EXPECT_EQ(offer(), "Start Queue, stop, stop this");
    Answers answers;
    answers.Box(messagebox::kYes);  // it shall stop after the current file, until the user has another wish
    RunCommand("File.StopQueue");
    // The click takes back the wish to stop after the current film. Without that, the run would
    // end when the watched film is stopped below, and the user's film would not begin.
    User::Click(*button);
    EXPECT_EQ(watched->GetStatus(), kStatus_Encoding);
    EXPECT_EQ(offer(), "Pause Queue, stop, stop this");
    Encoder()->StopCurrentItem();
    WaitFor([&] { return mine->GetStatus() == kStatus_Encoding; });
    // "Queue Started" stands there once, so the click has widened the run and not begun another.
    // The pause and the resume belong to the box of the stop command.
    EXPECT_THAT(Log(), ElementsAre("Queue Started", "Queue Paused", "Queue Resumed"));
}

TEST_F(QueueControl, GoesOnAfterAnUndoThatFails) {
    // A command that can be done but not undone: its way back throws.
    struct Stuck : RWT::Frontend::Command {
        ZKL::Result Execute() override { return ZKL::kResult_OK; }
        ZKL::Result RevertAction() override { throw std::runtime_error("stuck"); }
    };
    Output const film = AddFilm("film.mp4");
    RWT::UIUtils::PostUndoRedoCmd(Ptr<Stuck>(new Stuck).get(), true, nullptr);
    Start(film);
    Answers answers;
    answers.Box(messagebox::kYes);
    // The exception reaches the caller, but the queue, which was halted for the undo, still has to
    // go on. The interrupted film is ready again and then encodes anew.
    EXPECT_THROW(RunCommand("Edit.Undo"), std::runtime_error);
    EXPECT_EQ(film->GetStatus(), kStatus_Ready);
    WaitFor([&] { return film->GetStatus() == kStatus_Encoding; });
}

TEST_F(QueueControl, Chimes) {
    testhelp::SetRealTime(false);
    CPreferences::GetInstance()->Set(RWT::foundation::sPrefKeyPlayChimeOnDoneEncode, true);
    // The session starts again with the preference already set.
    Restart();
    qelcore::testhelp::StartedPrograms programs;
    // Looks through the programs started since the last call for an argument with "rnd_" in it and
    // keeps the file name from there, so the folder of the sounds does not matter.
    auto const chimes = [&] {
        std::vector<std::string> names;
        for (auto const& program : programs.Take())
            for (auto const& argument : program)
                if (auto const place = argument.find("rnd_"); place != argument.npos)
                    names.push_back(argument.substr(place));
        return names;
    };
    auto const encode = [&](std::string const& name, bool vanishes) {
        std::string const file = mFolder / name;
        std::filesystem::copy_file(support::PlainClip(), file);
        Session().AddFiles({UTF8to16(file)});
        // Removed after it has been added, so the source is in the queue and its encode fails.
        if (vanishes) std::filesystem::remove(file);
        RunCommand("File.StartQueue");
        WaitFor([&] { return Frontend()->GetIsBatchStopped(); });
        // Gives the chime its chance to start before the caller looks for it.
        RunEvents();
    };
    encode("good.mp4", false);
    EXPECT_THAT(chimes(), ElementsAre("rnd_okay.wav"));
    encode("gone.mp4", true);
    EXPECT_THAT(chimes(), ElementsAre("rnd_fail.wav"));
}

// The user hears of a failure when he has asked for the save; the error log hears of each.
TEST_F(QueueControl, AQueueThatCannotBeSaved) {
    Output const film = AddFilm("film.mp4");
    std::vector<std::string> errors;
    // The report holds a reference to the local list, so it is taken back at the end of the test.
    qelcore::debug::SetErrorReport([&](std::string const& line) { errors.push_back(line); });
    // The folder "none" does not exist, so each attempt to save fails.
    CPreferences::GetInstance()->Set(RWT::foundation::sKeyBatchSaveLocation, UTF8to16(mFolder / "none/queue.xml"));
    Answers answers;
    answers.Box(messagebox::kOK);
    RunCommand("File.SaveQueue");
    ASSERT_EQ(answers.Seen().size(), 1u);
    EXPECT_THAT(UTF16to8(answers.Seen()[0].texts.front()), HasSubstr("none/queue.xml"));
    // The queue is saved before a start too. That failure opens no box and does not keep the film
    // from encoding.
    Start(film);
    EXPECT_EQ(answers.Seen().size(), 1u);
    // Each() also accepts an empty list, so the count below is what proves that errors were
    // reported.
    EXPECT_THAT(errors, testing::Each(HasSubstr("none/queue.xml")));
    EXPECT_GE(errors.size(), 2u) << "on request, and before the start";
    qelcore::debug::SetErrorReport({});
}

// What was being encoded waits again.
TEST_F(QueueControl, TheQueueComesBack) {
    Output const film = AddFilm("film.mp4");
    AddFilm("other.mp4");
    Start(film);
    Guid const id = film->GetGuid();
    // The session ends in the middle of an encode; the status of that film must not come back as
    // encoding when nothing encodes.
    Restart();
    ASSERT_EQ(GetBatchInstance()->GetItemGroupCount(), 2u);
    Output const again = GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0);
    // The ID is saved with the queue, so the output is the same one after the restart.
    EXPECT_EQ(again->GetGuid(), id);
    EXPECT_EQ(again->GetStatus(), kStatus_Ready);
    EXPECT_EQ(Menu(), "Start Queue");
    // The history of undo does not outlive the session.
    EXPECT_FALSE(AskCommand("Edit.Undo").enabled);
}

// What cannot be read is kept, and the user hears of it once.
TEST_F(QueueControl, AQueueThatCannotBeRead) {
    AddFilm("film.mp4");
    UTF16String path;
    CPreferences::GetInstance()->Get(RWT::foundation::sKeyBatchSaveLocation, path);
    Answers answers;
    answers.Box(messagebox::kOK);
    // The broken text is written during the restart, in place of the saved queue, so that the new
    // session finds it.
    Restart([&] { support::WriteFile(UTF16to8(path), "<Queue><broken"); });
    ASSERT_EQ(answers.Seen().size(), 1u);
    EXPECT_EQ(GetBatchInstance()->GetItemGroupCount(), 0u);
    // The queue starts empty, and the text that could not be read lies unchanged beside it under
    // another name.
    EXPECT_EQ(support::ReadFile(UTF16to8(path) + ".unreadable"), "<Queue><broken");
    // A second restart brings no further box: the count stays at one.
    Restart();
    EXPECT_EQ(answers.Seen().size(), 1u);
}
