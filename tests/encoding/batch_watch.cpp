#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "platform/core/TestHelp.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTWatchFolder/Ticks.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/Preferences.h"
#include "tests/encoding/WatchHelp.h"
#include "tests/support/Clips.h"

namespace {
using namespace batch;
using namespace std::chrono_literals;
namespace fs = std::filesystem;
using RWT::testhelp::LookIntoWatchFolders;
using testing::ElementsAre, testing::IsEmpty;

TEST_F(WatchFolders, EncodeWhatArrivesOnceAndWhole) {
    Encoder()->SetAutomation(true);
    Watch(mFolder.Path());
    support::WriteFile(mFolder / "notes.txt", "no film");
    fs::copy(support::PlainClip(), mFolder / ".hidden.mp4");

    // Copied in pieces: each look sees it grow.
    std::string const clip = support::ReadFile(TwoSeconds());
    std::ofstream file(mFolder / "slow.mp4", std::ios::binary);
    constexpr std::size_t kPieces = 5;
    for (std::size_t piece = 0; piece < kPieces; ++piece) {
        std::size_t const from = clip.size() * piece / kPieces;
        file.write(clip.data() + from, std::streamsize(clip.size() * (piece + 1) / kPieces - from)).flush();
        LookIntoWatchFolders();
        mClock.Advance(4s);
        LookIntoWatchFolders();
        EXPECT_EQ(Queued(), 0u) << "after piece " << piece;
    }
    file.close();
    mClock.Advance(4s);
    LookIntoWatchFolders();
    ASSERT_EQ(Queued(), 1u);
    auto const group = GetBatchInstance()->GetItemGroupAt(0);
    EXPECT_EQ(group->GetClientAppType(), kClient_WatchFolder);
    ASSERT_TRUE(qelcore::testhelp::RunMainThreadUntil(
        [&] { return group->GetStatus() == kStatus_Done && !Encoder()->IsBusy(); }, 20000));
    EXPECT_EQ(Ending(group->GetItemAt(0)), "Done");
    EXPECT_EQ(CountFrames(mFolder / "Output/slow.mp4"), 50);
    Wait();
    EXPECT_EQ(Queued(), 1u);

    // A changed file is a new one.
    fs::copy(support::PlainClip(), mFolder / "slow.mp4", fs::copy_options::overwrite_existing);
    Wait();
    EXPECT_EQ(Queued(), 2u);
}

TEST_F(WatchFolders, RememberWhatWasEncodedOverARestart) {
    fs::create_directory(mFolder / "in");
    std::string const folders = mFolder / "folders.xml";
    Guid const id = Watch(mFolder / "in");
    ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
    fs::copy(support::PlainClip(), mFolder / "in/done.mp4");
    support::WriteFile(mFolder / "in/broken\n.mp4", "no film");
    Wait();
    ASSERT_TRUE(testhelp::RunQueue());
    fs::copy(support::PlainClip(), mFolder / "in/waiting.mp4");
    Wait();
    EXPECT_EQ(Queued(), 2u);

    // The program ends without another save.
    Restart(folders);
    ASSERT_TRUE(mManager->GetFolder(id));
    Wait();
    ASSERT_EQ(Queued(), 1u);
    EXPECT_EQ(ToUTF8(GetBatchInstance()->GetItemGroupAt(0)->GetSourcePath()), mFolder / "in/waiting.mp4");
}

// Finished is a file, not its name.
TEST_F(WatchFolders, DoNotEncodeAFileAgainUnderANewName) {
    fs::create_directory(mFolder / "in");
    std::string const folders = mFolder / "folders.xml";
    Watch(mFolder / "in");
    ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
    fs::copy(support::PlainClip(), mFolder / "in/a.mp4");
    Wait();
    ASSERT_TRUE(testhelp::RunQueue());
    fs::rename(mFolder / "in/a.mp4", mFolder / "in/b.mp4");
    Wait();
    EXPECT_EQ(Queued(), 1u);

    Restart(folders);
    fs::rename(mFolder / "in/b.mp4", mFolder / "in/c.mp4");
    Wait();
    EXPECT_EQ(Queued(), 0u);

    // Another file is another one, whatever it has in common with the finished one.
    fs::copy(mFolder / "in/c.mp4", mFolder / "in/a copy.mp4");
    fs::last_write_time(mFolder / "in/a copy.mp4", fs::last_write_time(mFolder / "in/c.mp4"));
    Wait();
    EXPECT_EQ(Queued(), 1u);
}

// He has cleared the folder, and wants the film with another preset now. File managers keep the date of what they copy.
TEST_F(WatchFolders, EncodeAFilmThatIsPutThereAnew) {
    fs::create_directory(mFolder / "in");
    std::string const film = mFolder / "in/a.mp4", folders = mFolder / "folders.xml", queue = mFolder / "queue.xml";
    Watch(mFolder / "in");
    ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
    auto const copy = [&] {
        fs::copy(support::PlainClip(), film);
        fs::last_write_time(film, fs::last_write_time(support::PlainClip()));
    };
    auto const getStatuses = [] {
        std::vector<BatchItemStatusType> statuses;
        for (unsigned index = 0; index < Queued(); ++index)
            statuses.push_back(GetBatchInstance()->GetItemGroupAt(index)->GetStatus());
        return statuses;
    };
    copy();
    Wait();
    ASSERT_TRUE(testhelp::RunQueue());
    for (bool const isSeenToGo : {true, false}) {
        fs::remove(film);
        if (isSeenToGo) Wait();
        copy();
        Wait();
        EXPECT_THAT(getStatuses(), ElementsAre(kStatus_Done, kStatus_Ready));
        // Neither the end of the old row nor a restart takes the new one for finished.
        if (isSeenToGo) GetBatchInstance()->RemoveItemGroupAt(0);
        ASSERT_EQ(GetBatchInstance()->Save(ToUTF16(queue)), 0);
        Restart(folders, queue);
        Wait();
        EXPECT_THAT(getStatuses(), ElementsAre(kStatus_Ready));
        ASSERT_TRUE(testhelp::RunQueue());
        Wait();
        EXPECT_THAT(getStatuses(), ElementsAre(kStatus_Done));
    }
    EXPECT_THAT(Names(mFolder / "in/Output"), ElementsAre("a.mp4", "a_1.mp4", "a_2.mp4"));

    // The whole folder comes out of a backup: nothing there is new to him.
    fs::rename(mFolder / "in", mFolder / "backup");
    fs::create_directory(mFolder / "in");
    copy();
    Wait();
    EXPECT_THAT(getStatuses(), ElementsAre(kStatus_Done));
}

// The film that has got its former name in the meantime is finished later.
TEST(Ticks, StayWithAFileThatIsRenamedTwice) {
    support::TempFolder const folder;
    Guid const id = Guid::CreateUnique();
    FileFacts const film{{.size = 1, .node = 7, .made = 1}}, other{{.size = 2, .node = 8, .made = 2}};
    Ticks ticks;
    ticks.Add(id, u"a.mp4", film);
    ticks.Add(id, u"b.mp4", film);
    ticks.Add(id, u"a.mp4", other);
    EXPECT_TRUE(ticks.FindOrRename(id, File(ToUTF16(folder / "c.mp4")), film));
}

// Once somebody has read the film, such a server calls it as old as its date.
TEST(Ticks, BearServersThatGuessWhenAFileWasMade) {
    support::TempFolder const folder;
    std::int64_t const begun = FileStamp::Of(ToUTF16(folder.Path())).made, ended = begun + 5'000'000'000;
    if (!begun) GTEST_SKIP() << "this disk does not know when files were made";
    File const film(ToUTF16(folder / "a.mp4"));
    Guid const id = Guid::CreateUnique();
    Ticks ticks;
    ticks.Add(id, film.Name(), {{.size = 1, .time = ended, .node = 7, .made = begun}});
    EXPECT_TRUE(ticks.FindOrRename(id, film, {{.size = 1, .time = ended, .node = 7, .made = ended}}));
    EXPECT_FALSE(ticks.FindOrRename(id, film, {{.size = 1, .time = ended, .node = 7, .made = ended + 1}}));
}

TEST_F(WatchFolders, TakeFilesInTheOrderInWhichTheyCame) {
    for (char const* name : {"one", "two"}) fs::create_directory(mFolder / name);
    Watch(mFolder / "one");
    Watch(mFolder / "two");
    for (char const* name : {"two/c.mp4", "one/z.mp4", "two/a.mp4", "one/b.mp4"}) {
        fs::copy(support::PlainClip(), mFolder / name);
        fs::last_write_time(mFolder / name, fs::file_time_type(std::chrono::hours(name[4])));
        std::this_thread::sleep_for(20ms);
    }
    Wait();
    std::vector<std::string> names;
    for (unsigned index = 0; index < Queued(); ++index)
        names.push_back(fs::path(ToUTF8(GetBatchInstance()->GetItemGroupAt(index)->GetSourcePath())).filename());
    EXPECT_THAT(names, ElementsAre("c.mp4", "z.mp4", "a.mp4", "b.mp4"));
}

TEST_F(WatchFolders, WaitForWhoeverHasTheFileOpen) {
    Watch(mFolder.Path());
    fs::copy(support::PlainClip(), mFolder / "recording.mp4");
    std::ofstream recorder(mFolder / "recording.mp4", std::ios::binary | std::ios::app);
    Wait();
    Wait();
    EXPECT_EQ(Queued(), 0u);
    recorder.close();
    Wait();
    EXPECT_EQ(Queued(), 1u);
}

// The last save of the queue may be older than the end of an encode.
TEST_F(WatchFolders, EncodeNothingTwiceAfterACrash) {
    fs::create_directory(mFolder / "in");
    std::string const folders = mFolder / "folders.xml", queue = mFolder / "queue.xml";
    Watch(mFolder / "in");
    ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
    fs::copy(support::PlainClip(), mFolder / "in/a.mp4");
    Wait();
    ASSERT_EQ(GetBatchInstance()->Save(ToUTF16(queue)), 0);
    ASSERT_TRUE(testhelp::RunQueue());
    Restart(folders, queue);
    Wait();
    ASSERT_EQ(Queued(), 1u);
    EXPECT_EQ(GetBatchInstance()->GetItemGroupAt(0)->GetStatus(), kStatus_Done);

    // What the user wants to have encoded once more is.
    GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0)->ResetStatus();
    ASSERT_EQ(GetBatchInstance()->Save(ToUTF16(queue)), 0);
    Restart(folders, queue);
    EXPECT_EQ(GetBatchInstance()->GetItemGroupAt(0)->GetStatus(), kStatus_Ready);
}

// The user wants finished films in another format too, and for one of them thinks better of it.
TEST_F(WatchFolders, KnowWhetherAnAddedOutputIsStillToBeEncoded) {
    std::string const folders = mFolder / "folders.xml", queue = mFolder / "queue.xml";
    fs::create_directory(mFolder / "in");
    Watch(mFolder / "in");
    ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
    for (char const* name : {"in/a.mp4", "in/b.mp4"}) fs::copy(support::PlainClip(), mFolder / name);
    Wait();
    ASSERT_TRUE(testhelp::RunQueue());
    auto const preset = SmallPreset();
    for (unsigned index : {0, 1}) {
        auto const source = GetBatchInstance()->GetItemGroupAt(index);
        auto const added =
            BatchFactory::CreateBatchItem(source, FormatOf(preset), ToUTF16(mFolder / "other.mp4"), preset);
        ASSERT_EQ(source->AddItem(added), 0);
        if (index == 1) ASSERT_EQ(source->RemoveItem(added->GetGuid()), 0);
    }
    LookIntoWatchFolders();
    ASSERT_EQ(GetBatchInstance()->Save(ToUTF16(queue)), 0);
    Restart(folders, queue);
    Wait();
    ASSERT_EQ(Queued(), 1u);
    EXPECT_EQ(GetBatchInstance()->GetItemGroupAt(0)->GetStatus(), kStatus_Ready);
}

// The user has put another version into the place of a film, and then clears the queue, where undo starts at its end.
TEST_F(WatchFolders, DoNotBringBackTheNewVersionOfAFile) {
    std::string const folders = mFolder / "folders.xml";
    fs::create_directory(mFolder / "in");
    Watch(mFolder / "in");
    ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
    for (std::string const& version : {TwoSeconds(), support::PlainClip()}) {
        fs::copy(version, mFolder / "in/a.mp4", fs::copy_options::overwrite_existing);
        Wait();
        ASSERT_TRUE(testhelp::RunQueue());
    }
    ASSERT_EQ(Queued(), 2u);
    for (unsigned index : {1, 0}) ASSERT_EQ(GetBatchInstance()->RemoveItemGroupAt(index), 0);
    Restart(folders);
    Wait();
    EXPECT_EQ(Queued(), 0u);
}

// Between the last byte of a result and the tick lies a moment.
TEST_F(WatchFolders, KnowWhatWasJustFinishedWhenACrashCame) {
    fs::create_directory(mFolder / "in");
    std::string const folders = mFolder / "folders.xml", ticks = folders + ".done";
    Watch(mFolder / "in");
    ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
    fs::copy(support::PlainClip(), mFolder / "in/a\tb.mp4");
    Wait();
    testhelp::SetRealTime(true);
    Encoder()->Start();
    ASSERT_TRUE(RunUntilProgress());
    std::string const whileEncoding = support::ReadFile(ticks);
    Encoder()->Stop(false);
    for (bool const finished : {false, true}) {
        if (finished) fs::copy(support::PlainClip(), mFolder / "in/Output/a\tb.mp4");
        Terminate();
        support::WriteFile(ticks, whileEncoding);
        Restart(folders);
        Wait();
        EXPECT_EQ(Queued(), finished ? 0u : 1u);
    }
}

// A film gets the settings that its preset has when it arrives, and keeps them.
TEST_F(WatchFolders, EncodeWithTheirPresetsAsTheseAreNow) {
    using namespace EncoderHost;
    UTF16String const file = RWT::foundation::AppUtils::GetUserPresetDir().FullPath() + u"/mine.epr";
    auto const preset = SmallPreset();
    auto const withBitrate = [&](char const* bitrate) {
        auto const version = preset->Copy(true);
        version->GetParams()->Set("video.bitrate", bitrate);
        version->SetFilePath(file);
        return version;
    };
    ASSERT_EQ(FileBasedPresetHandler::WritePresetToFile(withBitrate("1"), file), 0);
    auto const presets = InstantiatePresetManager(FormatOf(preset));
    auto const folder = mManager->GetFolder(Watch(mFolder.Path(), "", withBitrate("1")));
    WatchFolderOutput output;
    ASSERT_TRUE(folder->GetOutput(0, output));

    std::function<void()> const deeds[] = {
        [&] { EXPECT_EQ(presets->ReplaceUserPreset(withBitrate("1"), withBitrate("2"), {}), 0); },
        // Undo of another change of this output brings its old copy back.
        [&] { EXPECT_EQ(folder->SetPreset(output.id, withBitrate("1")), 0); },
        // It comes from the account.
        [&] {
            EXPECT_EQ(FileBasedPresetHandler::WritePresetToFile(withBitrate("3"), file), 0);
            TellThatAllPresetListsChanged();
        },
        [&] { EXPECT_EQ(presets->DeletePreset(withBitrate("3")), 0); }};
    std::vector<std::string> listed, used;
    for (auto const& deed : deeds) {
        deed();
        listed.push_back(folder->GetPreset(output.id)->GetParams()->Get("video.bitrate"));
        fs::copy(support::PlainClip(), mFolder / (std::to_string(listed.size()) + ".mp4"));
        Wait();
    }
    for (unsigned film = 0; film < Queued(); ++film)
        used.push_back(
            GetBatchInstance()->GetItemGroupAt(film)->GetItemAt(0)->GetPreset()->GetParams()->Get("video.bitrate"));
    EXPECT_THAT(listed, ElementsAre("2", "1", "3", "3"));
    EXPECT_THAT(used, ElementsAre("2", "2", "3", "3"));
}

// What the user takes out of the queue stays out, until undo brings it back.
TEST_F(WatchFolders, DoNotBringBackWhatTheUserRemoved) {
    fs::create_directory(mFolder / "in");
    std::string const folders = mFolder / "folders.xml";
    Watch(mFolder / "in");
    ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
    for (char const* name : {"removed.mp4", "restored.mp4"})
        fs::copy(support::PlainClip(), mFolder / (std::string("in/") + name));
    Wait();
    ASSERT_EQ(Queued(), 2u);
    fs::copy(TwoSeconds(), mFolder / "in/removed.mp4", fs::copy_options::overwrite_existing);
    auto const restored = GetBatchInstance()->GetItemGroupAt(1);
    while (Queued()) GetBatchInstance()->RemoveItemGroupAt(0);
    GetBatchInstance()->AddItemGroup(restored);

    Restart(folders);
    Wait();
    ASSERT_EQ(Queued(), 1u);
    EXPECT_EQ(GetBatchInstance()->GetItemGroupAt(0)->GetSourcePath(), restored->GetSourcePath());
}

// Its menu looks at the source, which has changed or is on a drive that is away.
TEST_F(WatchFolders, DoNotBringBackWhatWasRemovedByItsMenu) {
    std::string const folders = mFolder / "folders.xml", in = mFolder / "in", away = mFolder / "away";
    fs::create_directory(in);
    Watch(in);
    ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
    for (std::string const what : {"waits and is away", "waits and has changed", "is done and away"}) {
        SCOPED_TRACE(what);
        std::string const film = in + "/" + what + ".mp4";
        fs::copy(support::PlainClip(), film);
        Wait();
        ASSERT_EQ(Queued(), 1u);
        if (what.starts_with("is done")) ASSERT_TRUE(testhelp::RunQueue());
        if (what.ends_with("away"))
            fs::rename(in, away);
        else
            fs::copy(TwoSeconds(), film, fs::copy_options::overwrite_existing);
        GetBatchInstance()->GetItemGroupAt(0)->GetMediaTypes();
        GetBatchInstance()->RemoveItemGroupAt(0);
        if (fs::exists(away)) fs::rename(away, in);
        Restart(folders);
        Wait();
        EXPECT_EQ(Queued(), 0u);
    }
}

// A folder is removed by mistake, and its film is finished before undo brings the folder back.
TEST_F(WatchFolders, KnowWhatWasEncodedWhileTheyWereRemoved) {
    std::string const folders = mFolder / "folders.xml", queue = mFolder / "queue.xml";
    fs::create_directory(mFolder / "in");
    auto const removed = mManager->GetFolder(Watch(mFolder / "in"));
    fs::copy(support::PlainClip(), mFolder / "in/a.mp4");
    Wait();
    ASSERT_EQ(mManager->RemoveFolder(removed->GetGuid()), 0);
    ASSERT_TRUE(testhelp::RunQueue());
    ASSERT_EQ(mManager->InsertFolder(removed), 0);
    Wait();
    EXPECT_EQ(Queued(), 1u);
    ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
    ASSERT_EQ(GetBatchInstance()->Save(ToUTF16(queue)), 0);
    Restart(folders, queue);  // without what is finished
    Wait();
    EXPECT_EQ(Queued(), 0u);
}

TEST_F(WatchFolders, DoNotFeedEachOther) {
    for (char const* name : {"a", "b"}) fs::create_directory(mFolder / name);
    Watch(mFolder / "a", mFolder / "b");
    Watch(mFolder / "b", mFolder / "a");
    fs::copy(support::PlainClip(), mFolder / "a/clip.mp4");
    for (int round = 0; round < 3; ++round) {
        Wait();
        ASSERT_TRUE(testhelp::RunQueue());
    }
    EXPECT_EQ(Queued(), 1u);
    EXPECT_THAT(Names(mFolder / "b"), ElementsAre("clip.mp4"));
}

// The preset delivers its films to where another folder is watched.
TEST_F(WatchFolders, GetNoDeliveredResults) {
    for (char const* name : {"a", "b"}) fs::create_directory(mFolder / name);
    auto const preset = SmallPreset();
    preset->SetDeliveryFolder(ToUTF16(mFolder / "b"));
    Watch(mFolder / "a", "", preset);
    Watch(mFolder / "b");
    fs::copy(support::PlainClip(), mFolder / "a/clip.mp4");
    Wait();
    ASSERT_TRUE(testhelp::RunQueue());
    ASSERT_TRUE(qelcore::testhelp::RunMainThreadUntil([&] { return fs::exists(mFolder / "b/clip.mp4"); }, 10000));
    Wait();
    Wait();
    EXPECT_EQ(Queued(), 1u);
}

// A card is copied to where a folder is watched.
TEST_F(WatchFolders, EncodeCopiesOfSources) {
    fs::create_directory(mFolder / "in");
    Watch(mFolder / "in");
    AddFile(support::PlainClip(), {{{}, CopyPreset(mFolder / "in", false)}});
    ASSERT_TRUE(testhelp::RunQueue());
    Wait();
    EXPECT_EQ(Queued(), 2u);
}

TEST_F(WatchFolders, GetNoResultsOfOutputsThatTheUserAdds) {
    fs::create_directory(mFolder / "in");
    Watch(mFolder / "in");
    fs::copy(support::PlainClip(), mFolder / "in/clip.mp4");
    Wait();
    ASSERT_EQ(Queued(), 1u);
    auto const preset = SmallPreset();
    auto const added =
        RWTBatch::BatchFactory::CreateBatchItem(GetBatchInstance()->GetItemGroupAt(0), FormatOf(preset), {}, preset);
    EXPECT_EQ(File(added->GetOutputPath()).Parent().FullPath(), ToUTF16(mFolder / "in/Output"));
}

// Files and folders come and go while they are watched, and one watched folder lies in the other.
TEST_F(WatchFolders, BearWhatHappensToThem) {
    std::string const in = mFolder / "in", away = mFolder / "away";
    fs::create_directories(in + "/Output");
    Watch(in);
    Watch(in + "/Output");
    fs::create_symlink("ring.mp4", in + "/ring.mp4");
    fs::create_directory_symlink(".", in + "/folder.mp4");
    fs::copy(support::PlainClip(), in + "/vanishes.mp4");
    LookIntoWatchFolders();
    fs::remove(in + "/vanishes.mp4");
    fs::copy(support::PlainClip(), in + "/a.mp4");
    for (int round = 0; round < 2; ++round) {
        Wait();
        ASSERT_TRUE(testhelp::RunQueue());
    }
    EXPECT_EQ(Queued(), 1u);
    EXPECT_THAT(Names(in + "/Output"), ElementsAre("Output", "a.mp4"));

    fs::rename(in, away);
    Wait();
    fs::copy(support::PlainClip(), away + "/b.mp4");
    fs::rename(away, in);
    Wait();
    EXPECT_EQ(Queued(), 2u);
}

// Many drives come only into a folder that is empty.
TEST_F(WatchFolders, PutNothingInThePlaceOfADriveThatIsAway) {
    std::string const in = mFolder / "in", away = mFolder / "away";
    fs::create_directory(in);
    Watch(in);
    EXPECT_THAT(Names(in), ElementsAre("Output"));
    fs::rename(in, away);
    fs::create_directory(in);
    Wait();
    EXPECT_THAT(Names(in), IsEmpty());
    support::WriteFile(in + "/notes.txt", "no film");
    LookIntoWatchFolders();
    EXPECT_THAT(Names(in), ElementsAre("Output", "notes.txt"));
}

// A network drive that was away for a moment.
TEST_F(WatchFolders, TryAgainWhatFailedWhileTheyWereAway) {
    std::string const in = mFolder / "in", away = mFolder / "away";
    fs::create_directory(in);
    Watch(in);
    fs::copy(support::PlainClip(), in + "/clip.mp4");
    Wait();
    ASSERT_EQ(Queued(), 1u);
    fs::rename(in, away);
    testhelp::RunQueue();
    auto const output = GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0);
    ASSERT_EQ(output->GetStatus(), RWTBatch::kStatus_Failed);
    Wait();
    fs::rename(away, in);
    Wait();
    EXPECT_EQ(Queued(), 1u);
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(output->GetStatus(), RWTBatch::kStatus_Done);
    EXPECT_THAT(Names(in + "/Output"), ElementsAre("clip.mp4"));

    // One that cannot be encoded is not tried for ever.
    output->SetStatus(RWTBatch::kStatus_Failed);
    Wait();
    EXPECT_EQ(output->GetStatus(), RWTBatch::kStatus_Failed);
}

TEST_F(WatchFolders, TakeNothingWhileTheyAreOffAndMissNothing) {
    Guid const id = Watch(mFolder.Path());
    auto const folder = mManager->GetFolder(id);
    fs::copy(support::PlainClip(), mFolder / "a.mp4");
    folder->SetActive(false);
    Wait();
    EXPECT_EQ(Queued(), 0u);
    folder->SetActive(true);
    Wait();
    EXPECT_EQ(Queued(), 1u);
}

TEST_F(WatchFolders, AreWrittenAfterEachChange) {
    std::string const folders = mFolder / "folders.xml";
    ASSERT_EQ(mManager->Load(ToUTF16(folders)), 0);
    auto const isWritten = [&](std::string const& text) {
        return qelcore::testhelp::RunMainThreadUntil(
            [&] { return fs::exists(folders) && support::ReadFile(folders).find(text) != std::string::npos; }, 5000);
    };
    auto const folder = mManager->GetFolder(Watch(mFolder.Path()));
    EXPECT_TRUE(isWritten(mFolder.Path()));
    WatchFolderOutput output;
    ASSERT_TRUE(folder->GetOutput(0, output));
    EXPECT_EQ(folder->SetOutputFolder(output.id, ToUTF16(mFolder / "elsewhere")), 0);
    EXPECT_TRUE(isWritten("elsewhere"));

    // What goes at the program's end is there at the next start.
    mManager->Stop();
    mManager->RemoveFolder(0u);
    qelcore::testhelp::RunMainThreadUntil([] { return false; }, 100);
    EXPECT_TRUE(isWritten("elsewhere"));
}

// On another machine, or after another ffmpeg, a format can be missing.
TEST_F(WatchFolders, KeepOutputsWhoseFormatIsMissing) {
    std::string const folders = mFolder / "folders.xml";
    Watch(mFolder.Path());
    ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
    std::string const type = "FormatType=\"";
    std::string file = support::ReadFile(folders);
    std::size_t const place = file.find(type) + type.size();
    support::WriteFile(folders, file.replace(place, file.find('"', place) - place, "1"));
    Restart(folders);
    EXPECT_EQ(mManager->GetFolder(0u)->GetOutputCount(), 0u);
    EXPECT_FALSE(mManager->GetFolder(0u)->IsEmpty());
    ASSERT_EQ(mManager->Save(ToUTF16(folders)), 0);
    EXPECT_EQ(support::ReadFile(folders), file);
}

TEST_F(WatchFolders, KeepTheirOutputsThroughUndo) {
    fs::create_directory(mFolder / "in");
    fs::create_symlink("in", mFolder / "link");
    Guid const id = Watch(mFolder / "in");
    auto const folder = mManager->GetFolder(id);
    auto const webm = SmallPreset("webm");
    Guid second;
    EXPECT_NE(folder->AddOutput(FormatOf(webm), SmallPreset(), {}, second), 0);
    EXPECT_NE(folder->AddOutput(FormatOf(webm), webm, ToUTF16(mFolder / "link"), second), 0);
    EXPECT_EQ(folder->AddOutput(FormatOf(webm), webm, ToUTF16(mFolder / "out"), second), 0);
    EXPECT_EQ(folder->GetFormatSummary(), u"H.264, WebM");

    UTF8String const text = folder->OutputToText(second);
    EXPECT_EQ(folder->RemoveOutput(second), 0);
    EXPECT_EQ(folder->OutputFromText(text), second);
    EXPECT_EQ(folder->OutputFromText(text), Guid()) << "twice";
    EXPECT_EQ(ToUTF8(folder->GetOutputFolder(second)), mFolder / "out");

    UTF8String const snapshot = BE::WriteToXML(folder, ImmutableString("Folder"));
    EXPECT_EQ(mManager->RemoveFolder(id), 0);
    auto const restored = BE::ReadFromXML(snapshot, ImmutableString("Folder")).Query<IWatchFolder>();
    EXPECT_EQ(mManager->InsertFolder(restored), 0);
    EXPECT_NE(mManager->InsertFolder(restored), 0);
    EXPECT_EQ(mManager->GetFolder(id)->GetOutputIndex(second), 1u);
    EXPECT_EQ(mManager->GetFolder(id)->GetPreset(second)->GetUniqueID(), webm->GetUniqueID());

    Guid other;
    for (char const* path : {"link", "missing"})
        EXPECT_THROW(mManager->AddFolder(ToUTF16(mFolder / path), other, FormatOf(webm), {}, webm),
                     qelcore::filesupport::dir_exception);
}
}  // namespace
