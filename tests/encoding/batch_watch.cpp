#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "platform/core/TestHelp.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/RWTWatchFolder/WatchFolderManager.h"
#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/Preferences.h"
#include "tests/encoding/BatchHelp.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

namespace {
using namespace batch;
using namespace RWT::RWTWatchFolder;
using namespace std::chrono_literals;
namespace fs = std::filesystem;
using RWT::testhelp::LookIntoWatchFolders;
using testing::ElementsAre, testing::IsEmpty;

Ref<ML::IExporterModule> FormatOf(EncoderHost::IPresetRef preset) {
    return EncoderHost::FindExporter(preset->GetExporterFileType(), preset->GetExporterClassID());
}

class WatchFolders : public testing::Test {
protected:
    ~WatchFolders() override { Terminate(); }

    Guid Watch(std::string const& path, std::string const& results = "") {
        Guid id;
        auto const preset = SmallPreset();
        EXPECT_EQ(mManager->AddFolder(ToUTF16(path), id, FormatOf(preset), ToUTF16(results), preset), 0);
        return id;
    }
    // As if the waiting time had passed, twice looked at.
    void Wait() {
        LookIntoWatchFolders();
        mClock.Advance(6s);
        LookIntoWatchFolders();
    }
    static unsigned Queued() { return GetBatchInstance()->GetItemGroupCount(); }
    void Restart(std::string const& folders) {
        Terminate();
        while (Queued()) GetBatchInstance()->RemoveItemGroupAt(0);
        mManager = CreateWatchFolderManager();
        EXPECT_EQ(mManager->Load(ToUTF16(folders)), 0);
        for (std::uint32_t index = 0; index < mManager->GetCount(); ++index) mManager->GetFolder(index)->StartUp();
    }

    support::TempFolder const mFolder;
    qelcore::testhelp::TestClock mClock;
    ::Ref<IWatchFolderManager> mManager = CreateWatchFolderManager();
};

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
