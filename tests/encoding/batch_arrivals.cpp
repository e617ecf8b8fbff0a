// Films that are still being written when they are found.
#include <gmock/gmock.h>
#include <sys/mount.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <thread>

#include "platform/core/qelcore/AskDisk.h"
#include "platform/encoding/RWTWatchFolder/Writers.h"
#include "platform/encoding/foundation/LogFile.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"
#include "tests/encoding/WatchHelp.h"
#include "tests/support/Clips.h"

namespace {
using namespace batch;
using namespace std::chrono_literals;
namespace fs = std::filesystem;
using qelcore::testhelp::RunMainThreadUntil;
using testing::AnyOf;
using testing::ElementsAre;

// A hundred pictures, and a good film wherever it is cut off.
std::string GetRecording() {
    // A transport stream has no index at its end, and "-g 5" sets a key picture at least every
    // five pictures. Four seconds at 25 pictures a second make the hundred.
    return support::ReadFile(support::MakeClip(
        "recording.ts", {"-f", "lavfi", "-i", "testsrc2=d=4:s=320x180:r=25", "-c:v", "libx264", "-g", "5"}));
}

// Writes the next part, and closes the file after it.
class SlowWriter {
public:
    SlowWriter(std::string path, std::string bytes, std::size_t parts)
        : mPath(std::move(path)), mBytes(std::move(bytes)), mParts(parts) {}
    // May be called as many times as there are parts; after that no bytes are left to write.
    void WritePart() {
        // Multiplies before it divides, so the parts join without a gap and the last one ends at
        // the end: 10 bytes in 3 parts are 0 to 3, 3 to 6 and 6 to 10.
        std::size_t const from = mBytes.size() * mWritten / mParts, to = mBytes.size() * (mWritten + 1) / mParts;
        ++mWritten;
        // The stream is a temporary, so the file is closed at the end of this statement. Between
        // two parts nobody has it open for writing.
        std::ofstream(mPath, std::ios::binary | std::ios::app).write(&mBytes[from], std::streamsize(to - from));
    }

private:
    std::string const mPath, mBytes;
    std::size_t const mParts;
    std::size_t mWritten = 0;
};

// The source grows while it is encoded. After the first change it is read from the start again;
// after a second change the result is kept, with a warning.
TEST(ArrivingSources, AreReadOnceMore) {
    struct {
        bool isClip;
        int changes;
        std::string ending;
    } const cases[] = {{false, 1, "Done"},
                       {false, 2, "DoneWithWarnings: a.ts: The source was still being written during the encode."},
                       {true, 1, "Done"}};
    for (auto const& [isClip, changes, ending] : cases) {
        support::TempFolder const folder;
        SlowWriter writer(folder / "a.ts", GetRecording(), 3);
        writer.WritePart();
        // The clip joins a finished film and the growing one, so the change must also be noticed
        // when the source has several files.
        RWT::IngestGlue::StitchClip clip;
        for (std::string const& file : {support::PlainClip(), folder / "a.ts"})
            clip.AddFile(ToUTF16(file), {}, {}, true, false);
        auto const source = isClip ? CreateMediaSource(clip) : CreateMediaSource(ToUTF16(folder / "a.ts"), {}, {}, {});
        auto const item = Add(source, {{folder / "a.mp4"}})->GetItemAt(0);
        // Only completions are written down, so the list shows whether a second reading is
        // reported as another result.
        News const news(Encoder()->GetStationID(), [](ZKL::Message const& message) {
            return std::string(message.As<EncodeCompleteMessage>() ? "complete" : "");
        });
        testhelp::SetRealTime(true);
        Encoder()->Start();
        for (int change = 0; change < changes; ++change) {
            ASSERT_TRUE(RunUntilProgress(0.4f));
            writer.WritePart();
            // The progress must fall back before the next part is written. Otherwise the next turn
            // would take the progress of the first reading for that of the second, and both
            // changes would fall into one reading.
            if (change + 1 < changes)
                ASSERT_TRUE(RunMainThreadUntil([] { return Encoder()->GetProgress() < 0.3f; }, 20000));
        }
        testhelp::SetRealTime(false);
        ASSERT_TRUE(RunMainThreadUntil([] { return !Encoder()->IsBusy(); }, 20000));
        EXPECT_EQ(Ending(item), ending);
        // Hidden names would be listed too, so nothing half made may be left.
        EXPECT_THAT(Names(folder.Path()), ElementsAre("a.mp4", "a.ts"));
        // One part of the recording holds about 33 pictures and two hold about 66, so 60 can only
        // be reached when the second part was read as well.
        EXPECT_GE(CountFrames(folder / "a.mp4"), 60);
        EXPECT_THAT(news.heard, ElementsAre("complete"));
    }
}

// The first 50 milliseconds give an encode the chance to start. Without them an encoder that has
// yet to begin would look like one that is done.
bool WaitForEncoder() {
    RunMainThreadUntil([] { return false; }, 50);
    return RunMainThreadUntil([] { return !Encoder()->IsBusy(); }, 60000);
}

// Three parts, each at another moment: the first before the encode, the second during it, and the
// third when a result exists.
TEST_F(WatchFolders, GiveOneWholeFilmThatComesInBursts) {
    Encoder()->SetAutomation(true);
    Watch(mFolder.Path());
    SlowWriter writer(mFolder / "a.ts", GetRecording(), 3);
    std::string const results = mFolder / "Output", film = results + "/a.mp4";
    writer.WritePart();
    testhelp::SetRealTime(true);
    Wait();
    // The encode has to be under way, so that the second part changes a source that is being read.
    ASSERT_TRUE(RunUntilProgress(0.3f));
    writer.WritePart();
    testhelp::SetRealTime(false);
    ASSERT_TRUE(WaitForEncoder());
    // The source changed during the encode, so no result may appear until the folder has been
    // looked at again.
    EXPECT_FALSE(fs::exists(film));
    Wait();
    ASSERT_TRUE(WaitForEncoder());
    // Kept to show below that the later encode leaves this file as it is.
    std::string const first = support::ReadFile(film);

    // It goes on after the film was made, which may be the user's by now.
    writer.WritePart();
    Wait();
    ASSERT_TRUE(WaitForEncoder());
    EXPECT_THAT(Names(results), ElementsAre("a.mp4", "a_1.mp4"));
    EXPECT_TRUE(support::ReadFile(film) == first);
    // All hundred pictures are in the second result, so it was made from the complete recording.
    EXPECT_EQ(CountFrames(results + "/a_1.mp4"), 100);
}

// Nobody here hears of it. The system knows no device behind such a drive.
TEST_F(WatchFolders, AwaitTheRestOfWhatAnotherComputerWrites) {
    support::SmallDisk const drive("ramfs");
    if (!drive.IsThere()) GTEST_SKIP() << "only root can mount a drive";
    Watch(drive.Path(), mFolder.Path());
    SlowWriter writer(drive / "a.ts", GetRecording(), 2);
    for (int part = 0; part < 2; ++part) {
        writer.WritePart();
        // Two waits move the clock by 12 seconds. For a local film one wait of 6 seconds is
        // enough; here the film must still be held back, after the last part as well.
        for (int look = 0; look < 2; ++look) Wait();
        EXPECT_EQ(Queued(), 0u);
    }
    // A whole minute without a change lets it into the queue.
    Wait(1min);
    EXPECT_EQ(Queued(), 1u);
}

// It is larger than the plain one.
std::string GetOtherFilm() {
    // Both sources are endless, so "-t 1" is what ends the clip.
    return support::MakeClip("other.mp4", {"-f", "lavfi", "-i", "mandelbrot", "-f", "lavfi", "-i", "sine", "-t", "1"});
}

// The voice of a song, silent most of the time.
std::string GetVoice(char const* name, char const* tone, char const* length) {
    // The tone lasts one second and apad adds silence without end, so `length` alone decides how
    // long the clip is.
    return support::MakeClip(name, {"-f", "lavfi", "-i", std::string("sine=d=1:f=") + tone + ",apad", "-t", length});
}

// The next card has the same names, and its films are copied over those that are done.
TEST_F(WatchFolders, KeepTheResultOfAFilmThatAnotherOneIsWrittenOver) {
    // Each pair puts two films under one name, one after the other. The second must get a result
    // of its own, and the first result must keep its bytes.
    fs::create_directory(mFolder / "in");
    Encoder()->SetAutomation(true);
    Watch(mFolder / "in", mFolder / "out", SmallPreset("mp3"));
    std::string const pairs[][2] = {{support::PlainClip(), GetOtherFilm()},
                                    {GetVoice("one.wav", "440", "4"), GetVoice("two.wav", "880", "5")},
                                    {GetVoice("one.mp3", "440", "4"), GetVoice("two.mp3", "880", "5")}};
    for (auto const& [film, next] : pairs) {
        // The ending of the film is kept, so the pairs are tried as different kinds of source,
        // while each result is called a.mp3.
        std::string const place = mFolder / "in/a" + fs::path(film).extension().native();
        support::WriteFile(place, support::ReadFile(film));
        Wait();
        ASSERT_TRUE(WaitForEncoder());
        std::string const first = support::ReadFile(mFolder / "out/a.mp3");
        support::WriteFile(place, support::ReadFile(next));
        // Makes the old row look at its source when the next film already lies there. That film
        // must be encoded all the same.
        GetBatchInstance()->GetItemGroupAt(0)->GetMediaTypes();  // as a menu does
        Wait();
        ASSERT_TRUE(WaitForEncoder());
        EXPECT_THAT(Names(mFolder / "out"), ElementsAre("a.mp3", "a_1.mp3"));
        // Compared inside EXPECT_TRUE, so a failure does not print two whole films.
        EXPECT_TRUE(support::ReadFile(mFolder / "out/a.mp3") == first);
        while (Queued()) GetBatchInstance()->RemoveItemGroupAt(0);
        // The next pair starts without rows and results, so its names begin with a.mp3 again.
        fs::remove_all(mFolder / "out");
    }
}

// The film has been tidied away, and its row goes when the next one has got the name; or it waits and gets another name,
// and the row that does not find it any more goes.
TEST_F(WatchFolders, KeepAFilmWhenTheRowOfAnotherIsRemoved) {
    // In both turns the old row is removed while a newer row exists. The film of the newer one
    // must still be waiting after a restart.
    std::string const folders = mFolder / "folders.xml", queue = mFolder / "queue.xml";
    fs::create_directory(mFolder / "in");
    Watch(mFolder / "in");
    ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
    for (std::string const film : {mFolder / "in/tidied away.mp4", mFolder / "in/renamed.mp4"}) {
        SCOPED_TRACE(film);
        fs::copy(support::PlainClip(), film);
        Wait();
        if (film.ends_with("renamed.mp4")) {
            // This row has not been encoded, and its source is gone under the old name. The same
            // film now comes in as "new name.mp4".
            fs::rename(film, mFolder / "in/new name.mp4");
        } else {
            // Here the row is done before its film goes, and a different film then takes the name.
            ASSERT_TRUE(testhelp::RunQueue());
            fs::remove(film);
            GetBatchInstance()->GetItemGroupAt(0)->GetMediaTypes();  // as a menu does
            fs::copy(GetOtherFilm(), film);
        }
        Wait();
        // The old row comes first and the new one second, so removing index 0 takes the old one.
        ASSERT_EQ(Queued(), 2u);
        GetBatchInstance()->RemoveItemGroupAt(0);
        ASSERT_EQ(GetBatchInstance()->Save(ToUTF16(queue)), 0);
        Restart(folders, queue);
        ASSERT_EQ(Queued(), 1u);
        EXPECT_TRUE(Waits(GetBatchInstance()->GetItemGroupAt(0)->GetStatus()));
        // Leaves the queue empty for the second turn, which counts its rows from the start.
        GetBatchInstance()->RemoveItemGroupAt(0);
    }
}

// One output of the first film is done, and the other is not.
TEST_F(WatchFolders, MakeAllOfAFilmThatIsWrittenOverAnotherDuringItsEncode) {
    using RWT::foundation::CPreferences;
    // One output after the other, so that there is a time when the mp4 is finished and the mp3 is
    // not.
    CPreferences::GetInstance()->Set(RWT::foundation::sKeyEnableParallelEncoding, false);
    for (std::string const how : {"by itself", "by hand", "by another file", "after a restart"}) {
        SCOPED_TRACE(how);
        bool const isByHand = how == "by hand", isRestarted = how == "after a restart";
        std::string const in = mFolder / how, results = in + "/Output", folders = in + ".xml", queue = in + ".queue";
        // By hand means that neither the folder's jobs nor the encoder start by themselves, so
        // this case calls Start before each encode.
        CPreferences::GetInstance()->Set(RWT::foundation::sPrefAutomateWatchFolderJobs, !isByHand);
        Encoder()->SetAutomation(!isByHand);
        fs::create_directory(in);
        auto const sound = SmallPreset("mp3");
        Guid second;
        // The group has two outputs: item 0 is the film from Watch, item 1 is the sound.
        ASSERT_EQ(mManager->GetFolder(Watch(in))->AddOutput(FormatOf(sound), sound, {}, second), 0);
        ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
        support::WriteFile(in + "/a.mov", support::ReadFile(support::PlainClip()));
        // Lies in the same folder as a.mov, so a rename can exchange the two in a single step.
        support::WriteFile(in + "/next", support::ReadFile(GetOtherFilm()));
        testhelp::SetRealTime(true);
        Wait();
        if (isByHand) Encoder()->Start();
        bool const isExchanged = how == "by another file";
        if (isExchanged) {
            // The encode has opened the first film by now. A rename leaves that open file readable
            // to its end, so the first mp4 can still become whole.
            ASSERT_TRUE(RunUntilProgress());
            fs::rename(in + "/next", in + "/a.mov");
        }
        // When a.mp4 exists, the progress belongs to the sound. Waiting for more than 0.6 puts the
        // change into the middle of the second output; after an exchange the change has already
        // happened, so the film alone will do.
        ASSERT_TRUE(RunMainThreadUntil(
            [&] { return fs::exists(results + "/a.mp4") && (isExchanged || Encoder()->GetProgress() > 0.6f); }, 20000));
        std::string const first = support::ReadFile(results + "/a.mp4");
        if (isRestarted) {
            // Stopped and saved before the film is overwritten, so the change happens while the
            // program is not running.
            Encoder()->Stop(false);
            ASSERT_EQ(GetBatchInstance()->Save(ToUTF16(queue)), 0);
        }
        // In the exchange case "next" has become a.mov and is gone. In the others a.mov is
        // overwritten in place, under an encode that may still be reading it.
        if (fs::exists(in + "/next")) support::WriteFile(in + "/a.mov", support::ReadFile(in + "/next"));
        testhelp::SetRealTime(false);
        if (isRestarted) {
            Restart(folders, queue);
            // Restart does not turn automation on, so it is done here.
            Encoder()->SetAutomation(true);
        }
        ASSERT_TRUE(WaitForEncoder());
        Wait();
        if (isByHand) Encoder()->Start();
        ASSERT_TRUE(WaitForEncoder());
        // On a busy machine the sound may be done before.
        auto const ofTheFirst = GetBatchInstance()->GetItemGroupAt(Queued() - 2)->GetItemAt(1);
        // Rows of earlier turns stay in the queue, and the last two belong to this turn: with four
        // rows, index 2 is the first film and index 3 the second. Its sound cannot be finished
        // from a film that is gone, unless it was done in time.
        EXPECT_THAT(Ending(ofTheFirst), AnyOf("Failed: a.mov: Another film has this name now.", "Done"));
        // Both results of the second film carry the same number: its sound is a_1.mp3 even when
        // there is no a.mp3.
        EXPECT_THAT(Names(results), AnyOf(ElementsAre("a.mp4", "a_1.mp3", "a_1.mp4"),
                                          ElementsAre("a.mp3", "a.mp4", "a_1.mp3", "a_1.mp4")));
        EXPECT_TRUE(support::ReadFile(results + "/a.mp4") == first);
    }
}

// Of the first film one output has failed, and the other has left the queue at the end of the program.
TEST_F(WatchFolders, MakeAllOfAFilmThatHasTheNameOfAHalfFailedOne) {
    std::string const in = mFolder / "in", folders = mFolder / "folders.xml", queue = mFolder / "queue.xml";
    fs::create_directory(in);
    // A plain file where a folder is needed. Nothing can be made at "no folder/a", so the second
    // output of each film fails.
    support::WriteFile(mFolder / "no folder", "");
    auto const sound = SmallPreset("mp3");
    Guid second;
    ASSERT_EQ(
        mManager->GetFolder(Watch(in))->AddOutput(FormatOf(sound), sound, ToUTF16(mFolder / "no folder/a"), second), 0);
    ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
    // The two films take the same name, with a restart after each, so the second one is judged by
    // what was saved about the first.
    for (std::string const& film : {support::PlainClip(), GetOtherFilm()}) {
        support::WriteFile(in + "/a.mov", support::ReadFile(film));
        Wait();
        ASSERT_TRUE(testhelp::RunQueue());
        ASSERT_EQ(GetBatchInstance()->Save(ToUTF16(queue)), 0);
        Restart(folders, queue);
    }
    // The first film keeps a.mp4. The second is not mistaken for it and is made as a_1.mp4.
    EXPECT_THAT(Names(in + "/Output"), ElementsAre("a.mp4", "a_1.mp4"));
}

// Its rest may come, also after a restart.
TEST_F(WatchFolders, ShowWhatCannotBeOpenedAndTakeItUpWhenItCan) {
    std::string const folders = mFolder / "folders.xml", queue = mFolder / "queue.xml";
    fs::create_directory(mFolder / "in");
    Watch(mFolder / "in");
    ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
    // Unlike the recording, which is good wherever it is cut, half of this film is expected not to
    // open.
    SlowWriter writer(mFolder / "in/a.mp4", support::ReadFile(support::PlainClip()), 2);
    writer.WritePart();
    Wait();
    // After 6 seconds the film may still be on its way, so no row is shown yet.
    EXPECT_EQ(Queued(), 0u) << "no patience";
    // After another minute it gets a row that has failed and says why.
    Wait(60s);
    ASSERT_EQ(Queued(), 1u);
    std::string const ending = Ending(GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0));
    EXPECT_THAT(ending, testing::StartsWith("Failed: a.mp4: "));
    auto const log = RWT::foundation::LogFile::GetInstance().GetErrorLogFilePath();
    // "Failed: " has 8 characters, so substr(8) leaves the bare message, which must stand in the
    // log as well.
    EXPECT_THAT(support::ReadFile(ToUTF8(log)), testing::HasSubstr("Message: " + ending.substr(8)));

    ASSERT_EQ(GetBatchInstance()->Save(ToUTF16(queue)), 0);
    Restart(folders, queue);
    Wait();
    Wait(60s);
    // The film is found again after the restart, but it must be recognised as the one in the saved
    // row and not get a second.
    ASSERT_EQ(Queued(), 1u);
    auto const item = GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0);
    EXPECT_EQ(Ending(item), ending);

    // Now the film is whole. The same row is taken up again, which is why `item` can still be
    // asked for its ending below.
    writer.WritePart();
    Wait();
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Queued(), 1u);
    EXPECT_EQ(Ending(item), "Done");
    EXPECT_THAT(Names(mFolder / "in/Output"), ElementsAre("a.mp4"));
}

TEST_F(WatchFolders, GoOnWhenAFullDiskHasRoomAgain) {
    support::SmallDisk const disk;
    if (!disk.IsThere()) GTEST_SKIP() << "only root can mount a small disk";
    Encoder()->SetAutomation(true);
    // Takes up room on the small disk, so that the first result does not fit.
    support::WriteFile(disk / "rest", std::string(50'000, ' '));
    Watch(mFolder.Path(), disk.Path());
    for (char const* name : {"a.mp4", "b.mp4"}) fs::copy(support::PlainClip(), mFolder / name);
    Wait();
    ASSERT_EQ(Queued(), 2u);
    auto const first = GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0);
    auto const next = GetBatchInstance()->GetItemGroupAt(1)->GetItemAt(0);
    // The first film fails for want of room. The encoder then has to stop by itself, with the
    // second film untouched.
    ASSERT_TRUE(
        RunMainThreadUntil([&] { return first->GetStatus() == kStatus_Failed && !Encoder()->IsBusy(); }, 20000));
    Wait();
    // Another look at the folders must not start anything while the disk is still full.
    EXPECT_FALSE(RunMainThreadUntil([] { return Encoder()->IsBusy(); }, 200));
    EXPECT_EQ(Ending(next), "Automatic");
    std::string const folders = mFolder / "folders.xml", queue = mFolder / "queue.xml", ticks = folders + ".done";
    ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
    ASSERT_EQ(GetBatchInstance()->Save(ToUTF16(queue)), 0);
    // The notes kept beside the settings as they are at this moment, or nothing if there are none.
    // They are put back below to play a program that ended with the disk full.
    std::string const whileFull = fs::exists(ticks) ? support::ReadFile(ticks) : "";

    fs::remove(disk / "rest");
    // No time has to pass here: one look is enough to find that there is room.
    LookIntoWatchFolders();
    ASSERT_TRUE(RunMainThreadUntil(
        [&] { return first->GetStatus() == kStatus_Done && next->GetStatus() != kStatus_Automatic; }, 20000));

    // The same when the program was ended while the disk was full.
    ASSERT_TRUE(RunMainThreadUntil([] { return !Encoder()->IsBusy(); }, 20000));
    // Removes the results that were just made, so the films have to be encoded again after the
    // restart.
    for (fs::path const& file : fs::directory_iterator(disk.Path())) fs::remove_all(file);
    // Ends the folders' work before their notes are replaced, so nothing of the old manager is
    // written over them.
    Terminate();
    support::WriteFile(ticks, whileFull);
    Restart(folders, queue);
    ASSERT_EQ(Queued(), 2u);
    auto const again = GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0);
    // In the queue that was saved this film had failed. It comes back as waiting and not as
    // failed, because only the disk was to blame.
    EXPECT_EQ(again->GetStatus(), kStatus_Automatic);
    Encoder()->SetAutomation(true);
    ASSERT_TRUE(RunMainThreadUntil([&] { return again->GetStatus() == kStatus_Done; }, 20000));
}

// In its place is a folder that takes films, and hides them when the drive is back.
TEST_F(WatchFolders, AwaitADriveThatIsNotMounted) {
    support::UnmountedDrive drive;
    if (!drive.IsKnown()) GTEST_SKIP() << "only root can give the system a drive";
    Encoder()->SetAutomation(true);
    fs::create_directory(mFolder / "in");
    // The results belong into a folder on the drive, which cannot be made before the drive is
    // there.
    Watch(mFolder / "in", drive / "films");
    fs::copy(support::PlainClip(), mFolder / "in/a.mp4");
    Wait();
    ASSERT_EQ(Queued(), 1u);
    auto const waiting = GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0);

    // What the user has started says what is wrong.
    for (Wanted const& wanted :
         {Wanted{drive / "b.mp4"}, Wanted{mFolder / "c.mp4", CopyPreset(drive / "safe", true)}}) {
        // One output is written to the drive itself. The other has its result elsewhere, but its
        // preset copies the source to the drive, so it cannot be finished either.
        auto const started = AddFile(support::PlainClip(), {wanted})->GetItemAt(0);
        Encoder()->Start();
        ASSERT_TRUE(RunMainThreadUntil([] { return !Encoder()->IsBusy(); }, 20000));
        EXPECT_THAT(Ending(started), testing::EndsWith(": No such device"));
    }
    // The same missing drive lets a film from a watch folder wait, where a film started by the
    // user fails.
    EXPECT_EQ(Ending(waiting), "Automatic");
    // Nothing may be created in the folder under the mount point, not even the folder "films".
    EXPECT_THAT(Names(drive.Path()), testing::IsEmpty());

    ASSERT_TRUE(drive.Mount());
    Wait();
    // Nobody starts the encoder here: the film goes on by itself once the drive is mounted.
    ASSERT_TRUE(RunMainThreadUntil([&] { return waiting->GetStatus() == kStatus_Done; }, 20000));
    EXPECT_THAT(Names(drive / "films"), ElementsAre("a.mp4"));
}

// Of the film that was there before, one output is done, and the other may wait for days.
TEST_F(WatchFolders, EncodeTheNextFilmWhileADriveIsNotMounted) {
    support::UnmountedDrive const drive;
    if (!drive.IsKnown()) GTEST_SKIP() << "only root can give the system a drive";
    Encoder()->SetAutomation(true);
    fs::create_directory(mFolder / "in");
    auto const preset = SmallPreset();
    Guid second;
    Guid const folder = Watch(mFolder / "in", mFolder / "out");
    // The first output goes to a folder that is there, the second to the missing drive, so each
    // film leaves a row that is half done.
    ASSERT_EQ(mManager->GetFolder(folder)->AddOutput(FormatOf(preset), preset, ToUTF16(drive / "films"), second), 0);
    std::string const films[][2] = {{support::PlainClip(), "a.mp4"}, {GetOtherFilm(), "a_1.mp4"}};
    for (auto const& [film, result] : films) {
        support::WriteFile(mFolder / "in/a.mov", support::ReadFile(film));
        Wait();
        // The second film has the name of the first, whose row is still open. Its result must come
        // all the same, under the next free name.
        EXPECT_TRUE(RunMainThreadUntil([&] { return fs::exists(mFolder / "out/" + result); }, 20000)) << result;
    }
}

// The system needs a moment to take it off, in which every film would fail.
TEST_F(WatchFolders, AwaitADriveThatIsUnpluggedDuringAnEncode) {
    support::UnmountedDrive drive;
    if (!drive.IsKnown() || !drive.Mount()) GTEST_SKIP() << "only root can give the system a drive";
    Encoder()->SetAutomation(true);
    fs::create_directory(mFolder / "in");
    Watch(mFolder / "in", drive / "films");
    // Takes the place of ffmpeg and fails at once, as it would when a drive goes away while it
    // writes. The script and its log lie beside "in", not inside it.
    Program const program(mFolder, "echo '[error] Input/output error' >&2; exit 1");
    fs::copy(support::PlainClip(), mFolder / "in/a.mp4");
    Wait();
    ASSERT_TRUE(RunMainThreadUntil([&] { return program.Runs() > 0; }, 20000));
    // The program has failed by now while the drive still counts as mounted. This is the moment in
    // which the error must not be taken for the film's own.
    std::this_thread::sleep_for(500ms);
    // MNT_DETACH takes the drive out of the tree at once, even if something still has a file open
    // there.
    umount2(drive.Path().c_str(), MNT_DETACH);
    ASSERT_TRUE(RunMainThreadUntil([] { return !Encoder()->IsBusy(); }, 20000));
    ASSERT_EQ(Queued(), 1u);
    // The film waits for the drive and has not failed.
    EXPECT_EQ(Ending(GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0)), "Automatic");
}

// One that does not answer the main thread in time, until it is woken up. Whoever has time can use it.
class SilentDrive {
public:
    // Asks the disk a question whose answer waits at a closed gate. AskDisk returning false shows
    // that it gave up waiting, so from now on the drive counts as silent. The question holds its
    // own reference to the gate, which therefore outlives this object if need be.
    explicit SilentDrive(char16_t const* place = u"/proc/none") {
        EXPECT_FALSE(qelcore::threads::AskDisk(
            place, [answers = mAnswers] { answers->PassThrough(); }, [] {}));
    }
    // Opens the gate, so no thread is left waiting there after the test.
    ~SilentDrive() { WakeUp(); }
    void WakeUp() { mAnswers->Open(); }

private:
    std::shared_ptr<qelcore::threads::Gate> const mAnswers = std::make_shared<qelcore::threads::Gate>();
};

// Nothing can be written there, so the film that has waited for it fails.
TEST_F(WatchFolders, EncodeForOtherDrivesWhileOneIsSilent) {
    fs::create_directory(mFolder / "in");
    // The first output goes to the silent place, the second to the test's own folder.
    Guid const folder = Watch(mFolder / "in", "/proc/none");
    auto const preset = SmallPreset();
    Guid id;
    ASSERT_EQ(mManager->GetFolder(folder)->AddOutput(FormatOf(preset), preset, ToUTF16(mFolder / "out"), id), 0);
    Encoder()->SetAutomation(true);
    SilentDrive drive;
    for (std::string const name : {"a.mp4", "b.mp4"}) {
        fs::copy(support::PlainClip(), mFolder / "in/" + name);
        Wait();
        // Real time for the main thread to take up the film; the test clock does not move by
        // itself.
        RunMainThreadUntil([] { return false; }, 300);
        mClock.Advance(11s);  // until then it could be a slow one
        EXPECT_TRUE(RunMainThreadUntil([&] { return fs::exists(mFolder / "out/" + name); }, 20000));
        EXPECT_TRUE(RunMainThreadUntil([] { return !Encoder()->IsBusy(); }, 20000));
    }
    ASSERT_EQ(Queued(), 2u);
    auto const waiting = GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0);
    // Both films have their second result, and the first output of film a still waits without
    // having failed.
    EXPECT_EQ(Ending(waiting), "Automatic");
    // Now the drive answers, the output is tried, and it fails because no file can be made under
    // /proc.
    drive.WakeUp();
    EXPECT_TRUE(RunMainThreadUntil([&] { return waiting->GetStatus() == kStatus_Failed; }, 20000));
}

// The user has started the queue, so one of them says what is wrong. A drive that is only slow keeps its turn, also
// while another one has long been silent.
TEST_F(WatchFolders, LetFilmsOfSilentDrivesComeLast) {
    // Stays silent to the end of the test, so the second half runs with one dead drive already
    // known.
    SilentDrive const dead(u"/sys/none");
    auto const lost = AddFile(support::PlainClip(), {{"/sys/none/a.mp4"}});
    Encoder()->Start();
    RunMainThreadUntil([] { return false; }, 300);
    mClock.Advance(11s);
    // With nothing else to do, the film of the silent drive is tried after all, so the user gets
    // to see an error.
    ASSERT_TRUE(RunMainThreadUntil([&] { return lost->GetItemAt(0)->GetStatus() == kStatus_Failed; }, 20000));
    for (bool const isOnlySlow : {true, false}) {
        auto const first = AddFile(support::PlainClip(), {{"/proc/none/a.mp4"}});
        AddFile(support::PlainClip(), {{mFolder / "b.mp4"}});
        auto const last = AddFile(support::PlainClip(), {{"/proc/none/c.mp4"}});
        // Notes the first letter of each finished output, so the order reads as "a", "b", "c".
        News const news(Encoder()->GetStationID(), [&](ZKL::Message const& message) -> std::string {
            auto* complete = message.As<EncodeCompleteMessage>();
            return complete ? ToUTF8(File(complete->item->GetOutputPath()).GetTitle()).substr(0, 1) : "";
        });
        // The dead drive has now been silent for longer than the new one, so the two must be timed
        // apart.
        mClock.Advance(11s);
        SilentDrive drive;
        Encoder()->Start();
        // Film a comes first and its drive may still be only slow, so for now nothing is finished,
        // not even b.
        EXPECT_FALSE(RunMainThreadUntil([&] { return !news.heard.empty(); }, 300));
        isOnlySlow ? drive.WakeUp() : mClock.Advance(11s);
        ASSERT_TRUE(RunMainThreadUntil([] { return !Encoder()->IsBusy(); }, 20000));
        using Order = std::vector<std::string>;
        // A slow drive keeps the order of the queue. With a silent one b goes first, then a is
        // tried and fails, and c is not tried any more, so it stays ready.
        EXPECT_EQ(news.heard, isOnlySlow ? Order({"a", "b", "c"}) : Order({"b", "a"}));
        EXPECT_EQ(first->GetItemAt(0)->GetStatus(), kStatus_Failed);
        EXPECT_EQ(last->GetItemAt(0)->GetStatus(), isOnlySlow ? kStatus_Failed : kStatus_Ready);
    }
}

// Each of its answers comes too late for the window. What fails for a reason of its own is not tried again.
TEST_F(WatchFolders, TakeEachFilmOfASlowDriveOnce) {
    std::string const usual = fs::temp_directory_path();
    // Puts the temporary folder into shared memory, a file system of its own, so that it can be
    // made silent apart from the rest. The usual place is set again right after.
    setenv("TMPDIR", "/dev/shm", 1);
    support::TempFolder const folder;
    setenv("TMPDIR", usual.c_str(), 1);
    Encoder()->SetAutomation(true);
    Watch(folder.Path(), "/proc/none");
    auto drive = std::make_unique<SilentDrive>(u"/dev/shm/none");
    fs::copy(support::PlainClip(), folder / "a.mp4");
    Wait();
    ASSERT_EQ(Queued(), 1u);

    News const news(Encoder()->GetStationID(), [&](ZKL::Message const& message) -> std::string {
        auto* complete = message.As<EncodeCompleteMessage>();
        // Makes the drive silent again as soon as the encode starts, so the answers about the
        // source are late here too.
        if (message.As<NewItemEncodingMessage>()) drive = std::make_unique<SilentDrive>(u"/dev/shm/none");
        // The first 6 characters are enough to tell "Failed" from the other endings, without the
        // reason.
        return complete ? Ending(complete->item).substr(0, 6) : "";
    });
    drive.reset();
    ASSERT_TRUE(RunMainThreadUntil([&] { return !news.heard.empty(); }, 20000));
    drive.reset();
    Wait();
    // One failure only. The results go to /proc, which cannot be written, so the late answers must
    // not be taken as the cause and lead to another try.
    EXPECT_FALSE(RunMainThreadUntil([&] { return news.heard.size() > 1; }, 500));
    EXPECT_THAT(news.heard, ElementsAre("Failed"));
}

TEST_F(WatchFolders, SayWhenAFilmWasTakenAwayBeforeItWasWhole) {
    Encoder()->SetAutomation(true);
    Watch(mFolder.Path());
    SlowWriter writer(mFolder / "a.ts", GetRecording(), 3);
    writer.WritePart();
    testhelp::SetRealTime(true);
    Wait();
    ASSERT_TRUE(RunUntilProgress(0.3f));
    // The source has grown during the encode, so the row goes back to waiting for the whole film.
    writer.WritePart();
    testhelp::SetRealTime(false);
    ASSERT_TRUE(RunMainThreadUntil([] { return !Encoder()->IsBusy(); }, 20000));
    auto const item = GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0);
    // "Automatic" has 9 characters; a text that may follow it is left out of the comparison.
    ASSERT_EQ(Ending(item).substr(0, 9), "Automatic");
    fs::remove(mFolder / "a.ts");
    Wait();
    // The film it waits for is gone, so the row ends with an error that names it, and stays in the
    // queue to be seen.
    ASSERT_TRUE(RunMainThreadUntil([&] { return item->GetStatus() == kStatus_Failed; }, 20000));
    EXPECT_THAT(Ending(item), testing::StartsWith("Failed: a.ts: "));
    EXPECT_EQ(Queued(), 1u);
}

TEST_F(WatchFolders, NameResultsAfterTheirPresetsWhenTheUserWantsThat) {
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sAppendPresetNameToFilename, true);
    auto const preset = SmallPreset();
    preset->SetName(u"Phone");
    Guid id;
    ASSERT_EQ(mManager->AddFolder(ToUTF16(mFolder.Path()), id, FormatOf(preset), {}, preset), 0);
    fs::copy(support::PlainClip(), mFolder / "a.mp4");
    Wait();
    ASSERT_EQ(Queued(), 1u);
    auto const item = GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0);
    // The name of the preset follows that of the film: a.mp4 with "Phone" gives a_Phone.mp4.
    EXPECT_EQ(ToUTF8(item->GetOutputPath()), mFolder / "Output/a_Phone.mp4");
    auto const other = SmallPreset();
    other->SetName(u"Web");
    // The path is not fixed when the row is made: another preset changes it while the film waits.
    EXPECT_EQ(item->SetPreset(other), 0);
    EXPECT_EQ(ToUTF8(item->GetOutputPath()), mFolder / "Output/a_Web.mp4");
}

// With and without a queue that was saved before.
TEST_F(WatchFolders, MakeOnlyTheMissingResultsAfterACrash) {
    std::string const folders = mFolder / "folders.xml", queue = mFolder / "queue.xml", ticks = folders + ".done";
    TakeFilmForTwoResults(folders);
    ASSERT_EQ(GetBatchInstance()->Save(ToUTF16(queue)), 0);
    testhelp::SetRealTime(true);
    Encoder()->Start();
    ASSERT_TRUE(RunUntilProgress());
    // The notes from the middle of the encode, which a crash would leave behind.
    std::string const whileEncoding = support::ReadFile(ticks);
    Encoder()->Stop(false);
    // A whole film under the name of the first result, as if it had been finished just before the
    // crash.
    fs::copy(support::PlainClip(), mFolder / "in/Output/a.mp4");
    for (std::string const& saved : {std::string(), queue}) {
        Terminate();
        // Written after Terminate, so that the old manager cannot replace it, and before Restart,
        // which reads the settings again.
        support::WriteFile(ticks, whileEncoding);
        Restart(folders, saved);
        Wait();
        ASSERT_EQ(Queued(), 1u);
        auto const group = GetBatchInstance()->GetItemGroupAt(0);
        // The result that lies there counts as made, but its delivery had not taken place and is
        // shown as stopped.
        EXPECT_EQ(Ending(group->GetItemAt(0)), "Done");
        EXPECT_EQ(group->GetItemAt(0)->GetPostProcessItemAt(0)->GetProcessState(), RWT::PostProcess::kStopped);
        EXPECT_TRUE(Waits(group->GetItemAt(1)->GetStatus()));
        // The second result keeps the plain name and is not numbered as if it belonged to another
        // film.
        EXPECT_EQ(ToUTF8(group->GetItemAt(1)->GetOutputPath()), mFolder / "in/Output/a.webm");
    }
}

// The film that the user wants once more lies there already.
TEST_F(WatchFolders, KnowThatAResultWasResetWhileTheOthersWereMade) {
    std::string const folders = mFolder / "folders.xml", queue = mFolder / "queue.xml";
    // One after the other, so the first output is finished when the second begins.
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sKeyEnableParallelEncoding, false);
    TakeFilmForTwoResults(folders);
    testhelp::SetRealTime(true);
    Encoder()->Start();
    auto const outputs = GetOutputs();
    ASSERT_TRUE(RunMainThreadUntil([&] { return Encodes(outputs[1]->GetStatus()); }));
    // The user wants the first result again while its file is still there and the second is being
    // made.
    outputs[0]->ResetStatus();
    Encoder()->Stop(false);
    ASSERT_EQ(GetBatchInstance()->Save(ToUTF16(queue)), 0);
    Restart(folders, queue);
    // The file of the first result must not make its row count as done after the restart.
    for (auto const& output : GetOutputs()) EXPECT_TRUE(Waits(output->GetStatus()));
}

// Another user's program tells nothing else.
TEST(Writers, AreHeardUntilTheyCloseTheFile) {
    support::TempFolder const folder;
    Writers writers;
    // Each question first follows the folder and takes in what has happened since the last one, so
    // the answer is up to date.
    auto const isWriting = [&](char const* name) {
        writers.Follow(folder.Path());
        writers.Listen();
        return writers.IsWriting(folder.Path(), name);
    };
    // Also starts to follow the folder. This has to come before the file is opened, as only what
    // happens from then on is heard.
    EXPECT_FALSE(isWriting("a"));
    std::ofstream file(folder / "a");
    // Without the flush the text would stay in the stream's buffer, and the system would see no
    // writing.
    file << "film" << std::flush;
    EXPECT_TRUE(isWriting("a"));
    support::ReadFile(folder / "a");
    EXPECT_TRUE(isWriting("a")) << "a reader has closed it";
    // The writer still has the file open, so the new name counts as being written and the old one
    // does not.
    fs::rename(folder / "a", folder / "b");
    EXPECT_TRUE(isWriting("b"));
    EXPECT_FALSE(isWriting("a"));
    file.close();
    EXPECT_FALSE(isWriting("b"));
    // Changes the file without opening it for writing, so no closing would follow that could end
    // the wait.
    fs::last_write_time(folder / "b", fs::file_time_type());
    EXPECT_FALSE(isWriting("b")) << "a new date is no writer";
}
}  // namespace
