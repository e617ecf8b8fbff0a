// The media browser under the user's hands, from the first folder to the finished film.
#include <gmock/gmock.h>
#include <sys/mount.h>

#include <QApplication>
#include <QWidget>
#include <algorithm>
#include <filesystem>

#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Panels/MediaBrowserUIManager.h"
#include "frontend/src/WatchFolders/WatchTree.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/media/BE/MediaInfo.h"
#include "platform/services/qelmediabrowser/FileTree.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"

using namespace RWT::Frontend;
using qelmediabrowser::Entry;
using testing::ElementsAre;

class MediaBrowser : public QueueRows {
protected:
    MediaBrowser() {
        qelcore::debug::DebugDatabase::SetEntry("Player.Sound", "null");
        std::string const clip = support::MakeClip("fivesteps.mp4", {"-f", "lavfi", "-i", "testsrc2=d=2:s=320x180:r=25",
                                                                     "-f", "lavfi", "-i", "sine=d=2", "-shortest"});
        std::filesystem::create_directories(mFolder / "Rushes/Day 1");
        for (char const* const name : {"Rushes/take2.mp4", "Rushes/take10.mp4", "Rushes/Day 1/inner.mp4"})
            std::filesystem::copy_file(clip, mFolder / name);
        Reveal("Rushes");
    }

    void Reveal(std::string const& name) {
        GetMediaBrowserUIManager()->RevealInMediaBrowser(UTF8to16(mFolder / name));
        WaitFor([&] { return Selected() == std::vector<std::string>{name}; });
    }
    qelmediabrowser::FileTree& List() {
        return *OpenPanel(sPanelTabType_MediaBrowser.c_str())
                    ->GetTypedControlForID<qelmediabrowser::FileTree>("FileTree");
    }
    std::vector<std::string> Selected() {
        std::vector<std::string> paths;
        for (auto const* const row : List().GetSelectedFiles())
            paths.push_back(std::filesystem::relative(UTF16to8(row->entry.path), mFolder.Path()));
        return paths;
    }
    std::vector<std::string> Sources() {
        std::vector<std::string> names;
        for (auto const& row : Tree().GetTopLevelRows())
            if (auto* const source = dynamic_cast<BatchUIItemFolderGroup*>(row.get()))
                names.push_back(UTF16to8(File(source->GetBatchGrpRef()->GetSourcePath()).Name()));
        return names;
    }
    // Opens the folder that is selected.
    void Enter(unsigned entries) {
        List().UI_GainKeyboardFocus();
        User::Press(Qt::Key_Return);
        WaitFor([&] { return List().CountRows(true) == entries; });
    }
    void OpenLastClip() {
        Enter(3);
        User::Press(Qt::Key_End);
        WaitFor([] { return MediaBrowserUIManager::GetCurrentPlayerView() != nullptr; });
    }
    static std::string CountFrames(Output const& output) {
        return support::RunProgram({"ffprobe", "-v", "error", "-count_frames", "-select_streams", "v", "-show_entries",
                                    "stream=nb_read_frames", "-of", "csv=p=0", UTF16to8(output->GetOutputPath())});
    }
};

TEST_F(MediaBrowser, AMarkedStretchIsDraggedIntoTheQueueAndEncoded) {
    OpenLastClip();
    EXPECT_THAT(Selected(), ElementsAre("Rushes/take10.mp4"));
    HS::PlayerView& player = *MediaBrowserUIManager::GetCurrentPlayerView();
    User::Click(*player.GetNodeForID("Screen"));
    auto const step = [&](int pictures) {
        for (int i = 0; i < pictures; ++i) User::Press(Qt::Key_Right);
    };
    step(7);
    User::Press(Qt::Key_I);
    step(12);
    User::Press(Qt::Key_O);
    constexpr std::int64_t kFrame = kTicksPerSecond / 25;
    auto const isMarked = [&] { return player.GetMarks() == std::pair(TickTime{7 * kFrame}, TickTime{20 * kFrame}); };
    WaitFor(isMarked);

    // The marks belong to the file.
    List().UI_GainKeyboardFocus();
    User::Press(Qt::Key_Up);
    WaitFor([&] { return player.GetMarks() == std::pair(kTime_Zero, kTime_Zero); });
    User::Press(Qt::Key_End);
    WaitFor(isMarked);

    User::DragRows(List(), [&](User::Drag& drag) { drag.Drop(Tree(), {40, 60}); });
    WaitFor([&] { return Sources().size() == 1; });
    Output const output = static_cast<BatchUIItemFolderGroup&>(*Tree().GetRow(0)).GetBatchGrpRef()->GetItemAt(0);
    ASSERT_TRUE(RunCommand("File.StartQueue"));
    WaitFor([&] { return output->GetStatus() == RWTBatch::kStatus_Done; });
    EXPECT_EQ(CountFrames(output), "13\n");
    // The new film lies beside the others.
    WaitFor([&] { return List().FindRow(output->GetOutputPath()) != nullptr; });
}

TEST_F(MediaBrowser, AFolderIsDraggedToTheWatchFolders) {
    std::filesystem::create_directory(mFolder / "Incoming");
    Reveal("Incoming");
    auto& watched = *OpenPanel(sPanelTabType_WatchFolders.c_str())->GetTypedControlForID<WatchUI>("WatchTree");
    User::DragRows(List(), [&](User::Drag& drag) { drag.Drop(watched, {40, 60}); });
    ASSERT_EQ(watched.CountWatchFolders(), 1u);
    EXPECT_EQ(GetWatchFolderManagerRef()->GetFolder(0)->GetPath(), UTF8to16(mFolder / "Incoming"));
}

TEST_F(MediaBrowser, MarksEndWithTheFilmThatTheyWereSetIn) {
    OpenLastClip();
    HS::PlayerView& player = *MediaBrowserUIManager::GetCurrentPlayerView();
    auto const isUnmarked = [&] { return player.GetMarks() == std::pair(kTime_Zero, kTime_Zero); };
    auto const markAndReplace = [&](std::string const& name, std::string const& seconds) {
        User::Click(*player.GetNodeForID("Screen"));
        User::Press(Qt::Key_End);
        User::Press(Qt::Key_I);
        WaitFor([&] { return !isUnmarked(); });
        List().UI_GainKeyboardFocus();
        User::Press(Qt::Key_Up);
        WaitFor(isUnmarked);
        std::filesystem::copy_file(
            support::MakeClip(name, {"-f", "lavfi", "-i", "testsrc2=s=320x180:r=25:d=" + seconds}),
            mFolder / "Rushes/take10.mp4", std::filesystem::copy_options::overwrite_existing);
    };
    markAndReplace("threeseconds.mp4", "3");
    User::Press(Qt::Key_F5);
    User::Press(Qt::Key_End);
    WaitFor([&] { return player.GetDuration() == TickTime{3 * kTicksPerSecond} && isUnmarked(); });

    // The folder may not have been read again.
    markAndReplace("onesecond.mp4", "1");
    User::Press(Qt::Key_End);
    WaitFor([&] { return player.GetDuration() == TickTime{kTicksPerSecond}; });
    EXPECT_TRUE(isUnmarked());
    User::DragRows(List(), [&](User::Drag& drag) { drag.Drop(Tree(), {40, 60}); });
    WaitFor([&] { return Sources().size() == 1; });
    Output const output = static_cast<BatchUIItemFolderGroup&>(*Tree().GetRow(0)).GetBatchGrpRef()->GetItemAt(0);
    ASSERT_TRUE(RunCommand("File.StartQueue"));
    WaitFor([&] { return output->GetStatus() == RWTBatch::kStatus_Done; });
}

TEST_F(MediaBrowser, AFilmInThePlaceOfAnotherIsShown) {
    OpenLastClip();
    HS::PlayerView& player = *MediaBrowserUIManager::GetCurrentPlayerView();
    WaitFor([&] { return player.GetDuration() == TickTime{2 * kTicksPerSecond}; });
    std::string const shown = mFolder / "Rushes/take10.mp4";
    std::filesystem::copy_file(support::MakeClip("onesecond.mp4", {"-f", "lavfi", "-i", "testsrc2=d=1:s=320x180:r=25"}),
                               shown, std::filesystem::copy_options::overwrite_existing);
    User::Press(Qt::Key_F5);
    WaitFor([&] { return player.GetDuration() == TickTime{kTicksPerSecond}; });
    EXPECT_THAT(Selected(), ElementsAre("Rushes/take10.mp4"));

    // Nothing that plays: the player's keys still mean the player, not another name in the list.
    std::filesystem::create_directory(mFolder / "Rushes/loop");
    support::WriteFile(shown, "no film");
    User::Press(Qt::Key_F5);
    WaitFor([&] { return List().CountRows(true) == 4 && player.GetDuration() == kTime_Zero; });
    User::Press(Qt::Key_L);
    EXPECT_THAT(Selected(), ElementsAre("Rushes/take10.mp4"));
}

// The window stays in front, so nobody asks for the folder anew.
TEST_F(MediaBrowser, ACardThatIsPluggedInIsRead) {
    Enter(3);
    support::TempFolder const card;
    std::filesystem::copy_file(mFolder / "Rushes/take2.mp4", card / "GX010001.MP4");
    std::string const place = mFolder / "Rushes";
    if (mount(card.Path().c_str(), place.c_str(), nullptr, MS_BIND, nullptr) != 0)
        GTEST_SKIP() << "only root can mount a drive";
    WaitFor([&] { return List().FindRow(UTF8to16(place + "/GX010001.MP4")) != nullptr; });
    EXPECT_EQ(List().CountRows(true), 1u);
    umount2(place.c_str(), MNT_DETACH);
}

// The top of such a folder comes first, the whole a little later.
TEST_F(MediaBrowser, ALargeFolderStaysAsItWasWhenTheUserComesBack) {
    for (int i = 0; i < 1500; ++i) support::WriteFile(mFolder / ("Rushes/x" + std::to_string(i) + ".mp4"), "");
    Enter(1503);
    WaitFor([this] {
        return std::ranges::all_of(List().GetDisplayedRows(), [](auto const& row) {
            auto const& file = static_cast<qelmediabrowser::FileRow&>(*row);
            return file.details == file.kKnown || file.entry.kind != Entry::kClip;
        });
    });
    User::Press(Qt::Key_End);
    auto const top = List().GetDisplayedRows().front();
    support::WriteFile(mFolder / "Rushes/y.mp4", "");
    Resume();
    WaitFor([&] {
        EXPECT_THAT(Selected(), ElementsAre("Rushes/x1499.mp4"));
        return List().CountRows(true) == 1504;
    });
    EXPECT_EQ(List().GetDisplayedRows().front(), top);
}

TEST_F(MediaBrowser, AClipThatCannotBeReadSaysWhy) {
    support::WriteFile(mFolder / "Rushes/take11.mp4", "no film");
    Enter(4);
    User::Press(Qt::Key_End);
    auto* const panel = OpenPanel(sPanelTabType_MediaBrowser.c_str());
    auto const message = [&] {
        return qelui::native::GetWidget(*panel->GetNodeForID("Screen"))->accessibleDescription().toStdString();
    };
    WaitFor([&] { return !message().empty(); });
    User::Press(Qt::Key_Home);  // a folder
    EXPECT_EQ(message(), "");
}

TEST_F(MediaBrowser, NumberedPicturesAreMarkedAndEncodedAsOneFilm) {
    support::RunProgram({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=d=1:s=64x36:r=20", "-start_number",
                         "1", mFolder / "Rushes/x%02d.png"});
    auto* const panel = OpenPanel(sPanelTabType_MediaBrowser.c_str());
    Enter(23);
    List().SelectRow(List().FindRow(UTF8to16(mFolder / "Rushes/x01.png")), true);
    WaitFor([] { return MediaBrowserUIManager::GetCurrentPlayerView() != nullptr; });
    HS::PlayerView& player = *MediaBrowserUIManager::GetCurrentPlayerView();
    EXPECT_EQ(player.GetDuration(), kTime_Zero);

    constexpr unsigned kStillsAsSequence = 0x4D424573;
    ASSERT_TRUE(panel->DoFlyoutMenuCommand(kStillsAsSequence));
    WaitFor([&] { return player.GetDuration() == TickTime{20 * kFrameRate_VideoNTSC.ticks}; });
    player.SetPosition({5 * kFrameRate_VideoNTSC.ticks});
    List().UI_GainKeyboardFocus();
    User::Press(Qt::Key_I);
    WaitFor([&] { return player.GetMarks().first > kTime_Zero; });
    User::DoubleClickRow(List(), List().FindRow(UTF8to16(mFolder / "Rushes/x01.png")));
    WaitFor([&] { return Sources().size() == 1; });
    Output const output = static_cast<BatchUIItemFolderGroup&>(*Tree().GetRow(0)).GetBatchGrpRef()->GetItemAt(0);
    ASSERT_TRUE(RunCommand("File.StartQueue"));
    WaitFor([&] { return output->GetStatus() == RWTBatch::kStatus_Done; });
    EXPECT_EQ(CountFrames(output), "15\n");
}

TEST_F(MediaBrowser, TypedNamesAreNoCommandsToThePlayer) {
    for (char const* const name : {"Rushes/Oma.mp4", "Rushes/Zebra.mp4", "Rushes/Zither.mp4"})
        std::filesystem::copy_file(mFolder / "Rushes/take2.mp4", mFolder / name);
    Enter(6);
    int const interval = QApplication::keyboardInputInterval();
    auto const selectedAfter = [&](int letter, bool goesOn) {
        QApplication::setKeyboardInputInterval(goesOn ? 60'000 : 0);
        User::Press(letter);
        QApplication::setKeyboardInputInterval(interval);
        WaitFor([] { return MediaBrowserUIManager::GetCurrentPlayerView() != nullptr; });
        WaitFor([] { return bool(MediaBrowserUIManager::GetCurrentPlayerView()->GetPicture()); });
        return Selected();
    };
    EXPECT_THAT(selectedAfter(Qt::Key_Z, false), ElementsAre("Rushes/Zebra.mp4"));
    EXPECT_THAT(selectedAfter(Qt::Key_I, true), ElementsAre("Rushes/Zither.mp4"));
    EXPECT_THAT(selectedAfter(Qt::Key_O, false), ElementsAre("Rushes/Oma.mp4"));
    // No row has this name.
    selectedAfter(Qt::Key_X, true);
    EXPECT_THAT(selectedAfter(Qt::Key_I, true), ElementsAre("Rushes/Oma.mp4"));
    auto& player = *MediaBrowserUIManager::GetCurrentPlayerView();
    // Played to its end, whole or with a mark in the middle.
    for (TickTime const out : {kTime_Zero, TickTime{player.GetDuration().ticks / 2}}) {
        player.SetMarks(kTime_Zero, out);
        player.SetPosition(player.GetDuration());
        selectedAfter(Qt::Key_I, false);
        EXPECT_EQ(player.GetMarks(), std::pair(kTime_Zero, out));
    }

    List().SelectAllRows();
    User::Press(Qt::Key_Return);
    WaitFor([&] { return Sources().size() == 6; });
}

TEST_F(MediaBrowser, TheListOfPlacesNamesEachFolder) {
    OpenLastClip();
    auto* const places = OpenPanel(sPanelTabType_MediaBrowser.c_str())
                             ->GetTypedControlForID<qelui::controls::UI_Popup>("UI_Popup_Places");
    EXPECT_EQ(places->GetValueString(), u"Rushes");
    User::Press(Qt::Key_Backspace);
    WaitFor([&] { return places->GetValueString() == File(UTF8to16(mFolder.Path())).Name(); });
    EXPECT_EQ(places->FindStringExact(u"Rushes"), -1);
}

TEST_F(MediaBrowser, TheMenuTakesFoldersWithAllThatTheyHold) {
    // The dialog with the progress closes by itself.
    auto const before = qelui::dialogs::SetModalHook([](qelui::dialogs::ModalRun& run) -> std::optional<int> {
        constexpr int kImport = 0x4D424349;
        return run.menu ? std::optional(kImport) : std::nullopt;
    });
    User::ContextMenu(List(), List().FindRow(UTF8to16(mFolder / "Rushes")));
    qelui::dialogs::SetModalHook(before);
    WaitFor([&] { return Sources().size() == 3; });
    EXPECT_THAT(Sources(), testing::UnorderedElementsAre("take2.mp4", "take10.mp4", "inner.mp4"));
}

TEST_F(MediaBrowser, CommandsFollowTheFocus) {
    EXPECT_FALSE(AskCommand("MediaBrowser.SetInPoint").enabled);
    OpenLastClip();
    EXPECT_TRUE(AskCommand("MediaBrowser.SetInPoint").enabled);
    User::Press(Qt::Key_Tab);
    EXPECT_TRUE(MediaBrowserUIManager::GetCurrentPlayerView()->UI_HasKeyboardFocus()) << "it stands below the list";
    List().UI_GainKeyboardFocus();
    EXPECT_TRUE(RunCommand("Edit.SelectAll"));
    EXPECT_EQ(Selected().size(), 3u);
    EXPECT_FALSE(AskCommand("MediaBrowser.SetInPoint").enabled);

    PressPanel(sPanelTabType_Queue.c_str());
    RunCommand("Edit.DeselectAll");
    EXPECT_EQ(Selected().size(), 3u);
    List().UI_GainKeyboardFocus();
    EXPECT_TRUE(RunCommand("Edit.DeselectAll"));
    EXPECT_EQ(Selected().size(), 0u);
}

TEST_F(MediaBrowser, AClipOfAProjectIsItsFile) {
    BE::IMediaInfoRef info;
    ASSERT_EQ(BE::ReadMediaInfo(UTF8to16(mFolder / "Rushes/take2.mp4"), info), ZKL::kResult_OK);
    auto const project = BE::CreateProject(u"Show");
    project->AddMedia(info);
    ASSERT_EQ(BE::WriteProject(project, File(UTF8to16(mFolder / "show.mlt"))), ZKL::kResult_OK);
    Reveal("show.mlt");
    User::DoubleClickRow(List(), List().GetRow(1));
    qelui::controls::Row clip;
    WaitFor([&] {
        for (auto const& row : List().GetTopLevelRows()) {
            auto const& entry = static_cast<qelmediabrowser::FileRow&>(*row).entry;
            if (entry.kind == Entry::kClip && entry.path.starts_with(u"TXSource")) clip = row;
        }
        return clip != nullptr;
    });
    User::DoubleClickRow(List(), clip);
    WaitFor([&] { return Sources().size() == 1; });
    EXPECT_THAT(Sources(), ElementsAre("take2.mp4"));
}

TEST_F(MediaBrowser, FilesFromTheDesktopAreDroppedOnTheQueue) {
    OS_SendData data;
    data.PutFiles({File(UTF8to16(mFolder / "Rushes/take2.mp4"))}, {Dir(UTF8to16(mFolder / "Rushes/Day 1"))});
    EXPECT_EQ(User::DragFromOutside(data).Drop(Tree(), {40, 60}), qelui::datatransfer::kCopy);
    WaitFor([&] { return Sources().size() == 2; });
    EXPECT_THAT(Sources(), testing::UnorderedElementsAre("take2.mp4", "inner.mp4"));
}
