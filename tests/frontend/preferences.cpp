// The preferences under the user's hands: what he changes there shows in the queue, in the films and on the screen.
#include <gmock/gmock.h>

#include <QPixmap>
#include <QTest>
#include <QWidget>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Import/MoveOrDeleteDialog.h"
#include "frontend/src/Preferences/InterfaceLanguages.h"
#include "frontend/src/Preferences/PreferenceDialog.h"
#include "frontend/src/Presets/PresetManager.h"
#include "platform/core/TestHelp.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/Projects.h"
#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/BE/Backend.h"
#include "platform/media/ML/MediaCache.h"
#include "platform/media/ML/MediaManager.h"
#include "platform/services/TestHelp.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "platform/toolkit/qelui/ui/Theme.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"

using namespace std::chrono_literals;
using namespace RWT::Frontend;
using RWT::foundation::Preference;
using namespace RWTBatch;
using namespace qelui::controls;
namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;

// Opens the preferences as the user does, changes controls by their ids, and then looks for the
// effect outside the dialog: in output paths and statuses, encoded files, panels or the
// environment. Change is the way in: it prepares an answer for the dialog, runs Edit.Preferences,
// and ends the page with Return or Escape. What a page has stored stays in force for the rest of a
// test, so the order of the steps matters. Clips are copied into mFolder, which the tests of this
// class also use for their other files. Restart shows whether a choice outlives the session.
class PreferencePages : public QueueRows {
protected:
    static constexpr int kReturn = Qt::Key_Return, kEscape = Qt::Key_Escape;

    struct Pages {
        UI_Dialog& dialog;
        Answers& answers;

        // Dereferences the result at once, so the id must exist in the dialog and belong to a
        // control of type T.
        template <class T> T& Control(char const* id) { return *dialog.GetTypedControlForID<T>(id); }
        void Click(char const* id) { User::Click(Control<UI_Node>(id)); }
        // The text must match an entry in full. FindStringExact gives -1 for a text that is not in
        // the list, and that index would go straight to User::Pick.
        void Pick(char const* id, std::u16string const& item) {
            auto& popup = Control<UI_Popup>(id);
            User::Pick(popup, popup.FindStringExact(item));
        }
    };
    // The user opens the preferences on a page, changes them, and ends them with a key.
    void Change(PreferenceDialog::Page page, std::function<void(Pages&)> changes, int key = kReturn) {
        Answers answers;
        // The handler must be in place before the command below opens the dialog, because the
        // changes run from inside that command. This is also why the locals can be captured by
        // reference.
        answers.Dialog([&](UI_Dialog& dialog) {
            // A cast to a reference throws std::bad_cast when some other dialog comes up, so a
            // wrong dialog cannot pass for the preferences.
            dynamic_cast<PreferenceDialog&>(dialog).SetActivePage(page);
            // Hands on the same answers object, so that a change can prepare replies for the
            // folder choosers, boxes and dialogs that its own clicks open.
            Pages pages{dialog, answers};
            changes(pages);
            // Return would press a button that was just used once more, so he clicks into the list of pages first.
            User::Click(*dialog.GetChild(0));
            User::Press(key);
        });
        // A fatal assertion leaves only Change, not the test that called it; the test goes on with
        // the old preferences.
        ASSERT_TRUE(RunCommand("Edit.Preferences"));
    }

    // The name may lead into a subfolder, as in "in/clip.mp4", but that folder must exist already.
    // A file of the same name is replaced.
    std::string Copy(std::string const& clip, std::string const& name) {
        fs::copy_file(clip, mFolder / name, fs::copy_options::overwrite_existing);
        return mFolder / name;
    }
    // The name only says what the copy is called: "clip.mov" holds the same bytes as "clip.mp4".
    // It matters because output names are derived from it.
    Output AddClip(std::string const& name = "clip.mp4", std::vector<std::u16string> const& presets = {u"Phone"}) {
        return Add(Copy(support::PlainClip(), name), presets)->GetItemAt(0);
    }
    // Runs the whole queue and not just this output, so whatever else is waiting is started too.
    // The path is read after the run.
    static std::string Encode(Output const& output) {
        testhelp::RunQueue();
        return UTF16to8(output->GetOutputPath());
    }
    // One source with two presets gives two outputs. The proof is a single moment: while the first
    // is encoding, the second must still be ready. Real time is switched back off only after the
    // queue has stopped.
    void ExpectTwoOutputsOneAfterTheOther() {
        Source const source = Add(Copy(support::PlainClip(), "two.mp4"), {u"Phone", u"720p HD"});
        testhelp::SetRealTime(true);
        RunCommand("File.StartQueue");
        WaitFor([&] { return source->GetItemAt(0)->GetStatus() == kStatus_Encoding; });
        EXPECT_EQ(source->GetItemAt(1)->GetStatus(), kStatus_Ready);
        WaitFor([&] { return Frontend()->GetIsBatchStopped(); });
        testhelp::SetRealTime(false);
    }
    // With csv=p=0 ffprobe prints bare values, and the cut at the first line break leaves just the
    // tag. Output without a line break is kept whole, since substr takes npos as "to the end", so
    // an absent tag comes back as an empty string.
    static std::string FormatTag(std::string const& path, std::string const& tag) {
        std::string const line = support::RunProgram(
            {"ffprobe", "-v", "error", "-show_entries", "format_tags=" + tag, "-of", "csv=p=0", path});
        return line.substr(0, line.find('\n'));
    }
};

TEST_F(PreferencePages, NameAndPlaceNewOutputs) {
    std::string const folder = mFolder / "films";
    fs::create_directory(folder);
    struct Case {
        char const* checkbox;
        std::string path;
    };
    // Each counts beside the ones before it.
    for (auto const& [checkbox, path] : std::vector<Case>{{"UI_CheckboxAppendPresetName", mFolder / "clip_Phone.mp4"},
                                                          {"UI_CheckboxOutputFileLabel", folder + "/clip_Phone.mp4"}}) {
        Change(PreferenceDialog::kPage_General, [&](Pages& pages) {
            pages.Click(checkbox);
            // The browse button is disabled until the output folder box is ticked, so the first
            // case stops here and the second goes on to choose the folder. The return leaves only
            // this lambda; Change still presses its key.
            if (pages.Control<UI_Node>("UI_TextButtonBrowseOuput").UI_IsDisabled()) return;
            // The reply has to be ready before the click that asks for the folder.
            pages.answers.Folder(Dir(UTF8to16(folder)));
            pages.Click("UI_TextButtonBrowseOuput");
        });
        EXPECT_EQ(UTF16to8(AddClip("clip.mov")->GetOutputPath()), path);
    }
    // Occupies the name that "old.mov" with the preset "Phone" will get. After the click on the
    // increment box the output takes that very path, and a size above 100 bytes shows that a film
    // has replaced the three bytes written here.
    support::WriteFile(folder + "/old_Phone.mp4", "old");
    Change(PreferenceDialog::kPage_General, [](Pages& pages) { pages.Click("UI_CheckboxIncrement"); });
    Output const output = AddClip("old.mov");
    EXPECT_EQ(Encode(output), folder + "/old_Phone.mp4");
    EXPECT_GT(fs::file_size(folder + "/old_Phone.mp4"), 100u);
}

TEST_F(PreferencePages, CancelKeepsEverythingAsItWas) {
    // The same click confirmed with Return gives "clip_Phone.mp4"; ended with Escape, the name has
    // to remain "clip.mp4".
    Change(
        PreferenceDialog::kPage_General, [](Pages& pages) { pages.Click("UI_CheckboxAppendPresetName"); }, kEscape);
    EXPECT_EQ(UTF16to8(AddClip("clip.mov")->GetOutputPath()), mFolder / "clip.mp4");
}

TEST_F(PreferencePages, StartAnIdleQueue) {
    AddClip();
    qelcore::testhelp::TestClock clock;
    Change(PreferenceDialog::kPage_General, [](Pages& pages) {
        // The time field is disabled until the box is ticked, so the click must come before the
        // typing.
        EXPECT_TRUE(pages.Control<UI_Node>("UI_HotTextIdleTime").UI_IsDisabled());
        pages.Click("UI_CheckboxStartWhenIdle");
        User::Type(pages.Control<UI_Node>("UI_HotTextIdleTime"), u"2");
    });
    // The 2 typed above counts as minutes, that is 120 seconds. After 119 the queue still stands;
    // 2 more make 121 and it runs.
    clock.Advance(119s);
    EXPECT_TRUE(Frontend()->GetIsBatchStopped());
    clock.Advance(2s);
    EXPECT_FALSE(Frontend()->GetIsBatchStopped());
}

TEST_F(PreferencePages, SayHowTheQueueRuns) {
    // The damaged clip still gives a film, unless the user wants none.
    std::string bytes = support::ReadFile(support::PlainClip());
    // Overwrites 1000 bytes, from 8000 to 8999, inside the file. The plain clip must be at least
    // 9000 bytes long, or the index would run past the end of the string.
    for (std::size_t at = 8000; at < 9000; ++at) bytes[at] = 'x';
    support::WriteFile(mFolder / "damaged.mp4", bytes);
    // Adds the damaged file anew on each call, so that the output is made and run under the
    // preferences of that moment.
    auto const ending = [&] {
        Output const output = Add(mFolder / "damaged.mp4")->GetItemAt(0);
        testhelp::RunQueue();
        return output->GetStatus();
    };
    EXPECT_EQ(ending(), kStatus_DoneWithWarnings);
    // Three choices in one visit, each checked in turn below: the damaged clip now fails, two
    // outputs encode one after the other, and finished sources are still there after a restart.
    Change(PreferenceDialog::kPage_General, [](Pages& pages) {
        pages.Click("UI_CheckboxStopOnDecodeErrors");
        pages.Click("UI_CheckboxParallelEncoding");
        pages.Click("UI_CheckboxRemoveFiles");
    });
    EXPECT_EQ(ending(), kStatus_Failed);

    ExpectTwoOutputsOneAfterTheOther();

    Restart();
    // Two sources come from the two calls of ending and one from the clip with two outputs, which
    // makes three.
    EXPECT_EQ(GetBatchInstance()->GetItemGroupCount(), 3u) << "finished sources stay";
}

TEST_F(PreferencePages, ProjectsWithoutTheirMediaFailOrAreSkipped) {
    std::string const film = Copy(support::PlainClip(), "film.mp4");
    // A project of one clip at 25 frames a second. Both in and out count in MLT, so 0 to 9 is ten
    // frames, or 0.4 seconds.
    support::WriteFile(mFolder / "cut.mlt", R"(<mlt LC_NUMERIC="C" producer="cut">
  <profile width="320" height="180" progressive="1" sample_aspect_num="1" sample_aspect_den="1" frame_rate_num="25" frame_rate_den="1"/>
  <producer id="film"><property name="resource">)" +
                                                film + R"(</property></producer>
  <playlist id="cut"><entry producer="film" in="0" out="9"/></playlist>
</mlt>)");
    // Loaded once, while the film still exists, and used again by each call of ending. Removing
    // the film later therefore changes only what the project refers to, not whether it loads.
    Ref<BE::IProject> project;
    Ref<BE::IProjectLoadStatus> status;
    ASSERT_EQ(LoadNativeProject(UTF8to16(mFolder / "cut.mlt"), project, status), ZKL::kResult_OK);
    auto const ending = [&] {
        unsigned found = 0;
        std::vector<Source> sources;
        EXPECT_EQ(CreateBatchGroupsFromFNKProject(project, status, {}, found, sources), ZKL::kResult_OK);
        // This clip serves only to lend its exporter and preset to the project's own output. Its
        // source was added last, so it is the one at the end of the list, and it is taken out
        // again before the queue runs.
        Output const phone = AddClip();
        std::ignore = GetBatchInstance()->RemoveItemGroupAt(GetBatchInstance()->GetItemGroupCount() - 1);
        // The output is attached before the group enters the batch. With no source created, at(0)
        // throws instead of reading past the end.
        sources.at(0)->AddItem(
            BatchFactory::CreateBatchItem(sources.at(0), phone->GetExporter(), {}, phone->GetPreset()));
        std::ignore = GetBatchInstance()->AddItemGroup(sources.at(0));
        testhelp::RunQueue();
        return sources.at(0)->GetItemAt(0)->GetStatus();
    };
    // The same project ends in three ways: done with its film, failed once the film is gone, and
    // skipped after the user has asked for that.
    EXPECT_EQ(ending(), kStatus_Done);
    fs::remove(film);
    EXPECT_EQ(ending(), kStatus_Failed);
    Change(PreferenceDialog::kPage_General, [](Pages& pages) { pages.Click("UI_CheckboxSkipProcessOfflineMedia"); });
    EXPECT_EQ(ending(), kStatus_Skipped);
}

TEST_F(PreferencePages, ShowWhatTheUserWantsToSee) {
    UI_Node& time = *OpenPanel(sPanelTabType_Queue.c_str())->GetNodeForID("UI_StaticText_ElapsedQTimeValue");
    Source const source = Add(Copy(support::PlainClip(), "clip.mp4"));
    // As the page says before the user has chosen anything.
    WaitFor([&] { return !source->GetThumbnailPath().empty(); });
    Change(PreferenceDialog::kPage_General, [](Pages& pages) { pages.Click("UI_CheckboxDisplayElapsedTime"); });
    // Looks at the parent of the value, so it is the surrounding node that must be shown.
    EXPECT_TRUE(time.UI_GetParentNode()->UI_IsShown());
    Change(PreferenceDialog::kPage_General, [](Pages& pages) { pages.Click("UI_CheckboxDisplayPreview"); });
    // Concerns a source that was added before the change: its thumbnail path is emptied by the
    // time the dialog has closed, without another wait.
    EXPECT_TRUE(source->GetThumbnailPath().empty());
}

TEST_F(PreferencePages, WatchFoldersWaitAsLongAsTheUserSays) {
    Change(PreferenceDialog::kPage_General,
           [](Pages& pages) { User::Type(pages.Control<UI_Node>("UI_HotTextWatchFolderWaitTime"), u"20"); });
    fs::create_directory(mFolder / "in");
    Answers answers;
    answers.Folder(Dir(UTF8to16(mFolder / "in")));
    RunCommand("File.AddWatchFolder");
    qelcore::testhelp::TestClock clock;
    Copy(support::PlainClip(), "in/clip.mp4");
    // Looks into the folders on both sides of the step in time, so that the file is noticed before
    // the clock moves and judged again afterwards.
    auto const arrivedAfter = [&](std::chrono::seconds time) {
        RWT::testhelp::LookIntoWatchFolders();
        clock.Advance(time);
        RWT::testhelp::LookIntoWatchFolders();
        return GetBatchInstance()->GetItemGroupCount();
    };
    // The calls add up: 15 seconds are less than the 20 typed above, and 6 more make 21, after
    // which the clip is in the queue.
    EXPECT_EQ(arrivedAfter(15s), 0u);
    EXPECT_EQ(arrivedAfter(6s), 1u);
}

TEST_F(PreferencePages, WarningsComeAgain) {
    // Set directly, as if the user had silenced the warning earlier.
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sKeyWarnOnRemove, false);
    // Ended with Escape on purpose: the reset counts from the click and does not need the page to
    // be confirmed.
    Change(
        PreferenceDialog::kPage_General, [](Pages& pages) { pages.Click("UI_TextButton_ResetAllWarnings"); }, kEscape);
    AddClip();
    testhelp::SetRealTime(true);
    RunCommand("File.StartQueue");
    Answers answers;
    // Exactly one box must be seen when the queue is stopped, which shows that the warning has
    // come back.
    answers.Box(qelui::dialogs::messagebox::kNo);
    RunCommand("File.StopQueue");
    EXPECT_EQ(answers.Seen().size(), 1u);
    WaitFor([&] { return Frontend()->GetIsBatchStopped(); });
    testhelp::SetRealTime(false);
}

TEST_F(PreferencePages, CancelGivesBackEveryPixel) {
    // Other panels still look at folders and devices meanwhile.
    auto const look = [&] {
        qelui::testhelp::RunEvents();
        return qelui::native::GetWidget(Tree())->grab().toImage();
    };
    QImage const before = look();
    // Escape has to come first. The picture to compare with is taken only once, and Return changes
    // the looks for good.
    for (int const key : {kEscape, kReturn}) {
        Change(
            PreferenceDialog::kPage_Appearance,
            [&](Pages& pages) {
                User::Slide(pages.Control<UI_Slider>("UI_SliderUIBrightness"), 0.5);
                EXPECT_FALSE(qelui::ui::Theme::Get()->IsDark()) << "at once";
                auto& colours = pages.Control<UI_SubView>("UI_AppearanceCustomizer");
                User::Click(*colours.GetChild(colours.GetChildCount() - 1));
            },
            key);
        // One check for both passes: after Escape the pictures must be equal, after Return they
        // must differ.
        EXPECT_EQ(look() == before, key == kEscape);
    }
    Restart();
    EXPECT_FALSE(qelui::ui::Theme::Get()->IsDark());
}

TEST_F(PreferencePages, TheLanguageCountsFromTheNextStart) {
    namespace Localizer = qelcore::config::Localizer;
    fs::create_directory(mFolder / "texts");
    // The language code is the file name, and each line joins a key to its text with an equals
    // sign.
    support::WriteFile(mFolder / "texts/de_de.txt", "$$$/RWT/Frontend/Start=Warteschlange starten\n");
    auto const setLanguage = [&](std::string const& code) {
        // Workers read texts, and they may not change meanwhile.
        EXPECT_TRUE(qelcore::threads::WaitForExecutors(60000));
        Localizer::SetLanguage(code, Dir(UTF8to16(mFolder.Path())));
    };
    setLanguage("en_us");
    Change(PreferenceDialog::kPage_Appearance, [](Pages& pages) { pages.Pick("UI_PopupLanguage", u"Deutsch"); });
    // The choice is already confirmed here, yet the running session keeps its language until the
    // restart.
    EXPECT_EQ(Localizer::Language(), "en_us");
    Restart();
    EXPECT_EQ(Localizer::Language(), "de_de");
    // Keeps the language that the restart has picked and only points the texts to the test's
    // folder again, so that the German line written above can be found.
    setLanguage(Localizer::Language());
    EXPECT_EQ(AskCommand("File.StartQueue").text, u"Warteschlange starten");

    // Where its texts are missing nobody is offered it, and the choice stays for the day on which they are there.
    Restart();
    Change(PreferenceDialog::kPage_Appearance, [](Pages& pages) {
        auto const& popup = pages.Control<UI_Popup>("UI_PopupLanguage");
        EXPECT_THAT(popup.GetItems(), ElementsAre(u"Default", u"", u"English"));
        // The popup falls back to "Default" although German is stored. Change then ends the page
        // with Return, so confirming it must not write the fallback over the stored choice.
        EXPECT_EQ(popup.GetValueString(), u"Default");
    });
    Restart();
    EXPECT_EQ(Localizer::Language(), "de_de");
}

TEST_F(PreferencePages, CacheFilesLieWhereTheUserSays) {
    std::string const clip = Copy(support::PlainClip(), "clip.mp4"), old = mFolder / "old", folder = mFolder / "new";
    for (std::string const& name : {old, folder}) fs::create_directory(name);
    // A picture among the cache files that the application did not make; cleaning has to leave it
    // alone.
    support::WriteFile(folder + "/holiday.png", "the user's own");
    auto const choose = [&](std::string const& path) {
        Change(PreferenceDialog::kPage_Media, [&](Pages& pages) {
            // Two buttons, two folder choosers: each click uses up one reply, so each gets its own
            // just before it.
            for (char const* button : {"UI_TextButtonBrowseScratchDisk", "UI_TextButtonBrowseScratchDB"}) {
                pages.answers.Folder(Dir(UTF8to16(path)));
                pages.Click(button);
            }
        });
    };
    choose(old);
    std::string const first = UTF16to8(ML::MakeThumbnail(UTF8to16(clip)));
    EXPECT_EQ(fs::path(first).parent_path(), old);
    choose(folder);
    EXPECT_TRUE(fs::exists(first)) << "nothing is lost before the user cleans";
    // Takes a fresh copy, since the first clip already has a thumbnail in the old folder.
    std::string const second = UTF16to8(ML::MakeThumbnail(UTF8to16(Copy(support::PlainClip(), "b.mp4"))));
    EXPECT_EQ(fs::path(second).parent_path(), folder);

    Change(PreferenceDialog::kPage_Media, [](Pages& pages) { pages.Click("UI_CheckboxCacheSideBySide"); });
    std::string const third = UTF16to8(ML::MakeThumbnail(UTF8to16(Copy(support::PlainClip(), "c.mp4"))));
    // Side by side means next to the clip itself, no longer in the chosen folder.
    EXPECT_EQ(fs::path(third).parent_path(), mFolder.Path());

    Change(PreferenceDialog::kPage_Media, [&](Pages& pages) {
        pages.answers.Dialog([&](UI_Dialog& progress) {
            // The files may only be checked after the progress dialog has given its response;
            // before that the cleaning may still be going on. All three places must be cleaned:
            // the old folder, the new one and the one beside the clip.
            WaitFor([&] { return progress.GetResponse() == 1; });
            EXPECT_FALSE(fs::exists(first) || fs::exists(second) || fs::exists(third));
        });
        pages.Click("UI_TextButtonCleanScratchDB");
    });
    EXPECT_TRUE(fs::exists(clip) && fs::exists(folder + "/holiday.png"));
}

TEST_F(PreferencePages, AFullCacheFolderCostsOnlyPictures) {
    support::SmallDisk const disk;
    // Without the mounted disk there is nothing to fill, so the test is skipped and does not fail.
    if (!disk.IsThere()) GTEST_SKIP() << "only root can mount a disk";
    Change(PreferenceDialog::kPage_Media, [&](Pages& pages) {
        for (char const* button : {"UI_TextButtonBrowseScratchDisk", "UI_TextButtonBrowseScratchDB"}) {
            pages.answers.Folder(Dir(UTF8to16(disk.Path())));
            pages.Click(button);
        }
    });
    // Tries to write 1 MiB, or 1048576 bytes. The stream is a temporary that closes at the end of
    // this statement, so the disk is full before the clip is added.
    std::ofstream(disk / "mine") << std::string(1 << 20, 'x');  // as much of it as there is room
    Output const output = AddClip();
    EXPECT_TRUE(ML::MakeThumbnail(UTF8to16(mFolder / "clip.mp4")).empty());
    Encode(output);
    // The film is written beside its source, not on the full disk, so only the thumbnail fails.
    EXPECT_EQ(output->GetStatus(), kStatus_Done);
    std::vector<std::string> left;
    // Empty files are tolerated. What must not be left is a picture with part of its data.
    for (auto const& entry : fs::directory_iterator(disk.Path()))
        if (entry.is_regular_file() && entry.file_size() > 0) left.push_back(entry.path().filename());
    EXPECT_THAT(left, ElementsAre("mine")) << "no picture that is cut";

    fs::remove(disk / "mine");
    // Asks for the same clip that failed above: a failed attempt must not stand in the way once
    // there is room.
    EXPECT_FALSE(ML::MakeThumbnail(UTF8to16(mFolder / "clip.mp4")).empty());
}

TEST_F(PreferencePages, MediaComeInAsTheUserSays) {
    support::WriteFile(mFolder / "a.srt", "1\n00:00:00,200 --> 00:00:00,800\nHello\n\n");
    // Copies the streams without encoding them, so the MKV carries the film and one subtitle
    // track.
    support::RunProgram({"ffmpeg", "-v", "error", "-i", support::PlainClip(), "-i", mFolder / "a.srt", "-c", "copy",
                         mFolder / "subtitled.mkv"});
    // Imports the file anew on each call, because the choice counts when a source comes in, and
    // then lists the subtitle codecs of the encoded film.
    auto const captions = [&] {
        return support::RunProgram({"ffprobe", "-v", "error", "-select_streams", "s", "-show_entries",
                                    "stream=codec_name", "-of", "csv=p=0",
                                    Encode(Add(mFolder / "subtitled.mkv")->GetItemAt(0))});
    };
    // Still pictures have no frame rate of their own, so the rate in the description is the one
    // the preference gives them.
    auto const rateOfStills = [&] {
        auto const stills = CreateMediaSource(
            MF::StillSequence(Dir(UTF8to16(mFolder.Path())), std::vector<UTF16String>{u"1.png", u"2.png"}));
        return Add(stills, {u"Phone"})->GetMediaDescriptions().video;
    };
    for (char const* name : {"1.png", "2.png"})
        support::RunProgram({"ffmpeg", "-v", "error", "-i", support::PlainClip(), "-frames:v", "1", mFolder / name});
    EXPECT_EQ(captions(), "mov_text\n");
    EXPECT_THAT(UTF16to8(rateOfStills()), HasSubstr("29.97"));
    Change(PreferenceDialog::kPage_Media, [](Pages& pages) {
        pages.Click("UI_CheckboxIncludeCaptionsOnImport");
        pages.Pick("UI_PopupDisplayFormat", u"25 fps");
    });
    EXPECT_EQ(captions(), "");
    // The space after 25 keeps a rate such as 25.5 from matching.
    EXPECT_THAT(UTF16to8(rateOfStills()), HasSubstr("25 "));
}

TEST_F(PreferencePages, RefuseFoldersThatCannotTakeTheCache) {
    UTF16String const before = BE::GetBackend()->GetCacheFilesFolder();
    Change(PreferenceDialog::kPage_Media, [&](Pages& pages) {
        // This folder is never created. The chooser is answered first and the box that refuses the
        // folder second, in the order in which they appear.
        pages.answers.Folder(Dir(UTF8to16(mFolder / "gone")));
        pages.answers.Box(qelui::dialogs::messagebox::kOK);
        pages.Click("UI_TextButtonBrowseScratchDisk");
    });
    // The page was confirmed with Return, so it is the refusal and not a cancel that keeps the old
    // folder.
    EXPECT_EQ(BE::GetBackend()->GetCacheFilesFolder(), before);
}

TEST_F(PreferencePages, FewOutputsEncodeAtOnceWithLittleMemory) {
    // Reserves so much that nothing is left to share out, which the next check confirms. The queue
    // must still finish, with one output at a time, though parallel encoding was not switched off
    // here.
    Change(PreferenceDialog::kPage_Memory,
           [](Pages& pages) { User::Type(pages.Control<UI_Node>("UI_HotText_Reserved"), u"100000"); });
    EXPECT_EQ(MF::GetMemoryBalancer()->GetFree(), 0u);
    ExpectTwoOutputsOneAfterTheOther();
}

TEST_F(PreferencePages, SoundsComeOutOfTheChosenOutput) {
    qelaudiodeviceui::testhelp::SetOutputs({{"usb", u"Headset"}, {"hdmi", u"Television"}});
    auto const output = [] {
        // getenv gives null for a variable that is not set, and a string must not be built from
        // that.
        char const* const name = std::getenv("PULSE_SINK");
        return std::string(name ? name : "");
    };
    Change(PreferenceDialog::kPage_AudioHardware, [](Pages& pages) { pages.Pick("UI_Popup_Output", u"Headset"); });
    Change(
        PreferenceDialog::kPage_AudioHardware,
        [&](Pages& pages) {
            pages.Pick("UI_Popup_Output", u"Television");
            // A pick takes effect while the dialog is still open, so Escape has to undo it: the
            // sink is "hdmi" here and "usb" again afterwards.
            EXPECT_EQ(output(), "hdmi");
        },
        kEscape);
    EXPECT_EQ(output(), "usb");
    Change(PreferenceDialog::kPage_General, [](Pages& pages) { pages.Click("UI_CheckboxPlayChime"); });
    Restart();
    EXPECT_EQ(output(), "usb");

    // The headset is pulled out while the queue runs.
    qelaudiodeviceui::testhelp::SetOutputs({{"hdmi", u"Television"}});
    qelcore::testhelp::StartedPrograms programs;
    Add(Copy(support::PlainClip(), "clip.mp4"));
    testhelp::RunQueue();
    // Lets what the end of the queue has set off run before the results are read.
    qelui::testhelp::RunEvents();
    EXPECT_EQ(output(), "");
    // The one program expected here is started although the chosen output is gone.
    ASSERT_EQ(programs.Take().size(), 1u);
}

TEST_F(PreferencePages, NewOutputsFollowTheMetadataChoices) {
    // Two tags that can be told apart later: the template made below lets the title through and
    // holds back the comment.
    std::string const clip = support::MakeClip("titled.mov", {"-i", support::PlainClip(), "-c", "copy", "-metadata",
                                                              "title=Own", "-metadata", "comment=Secret"});
    auto const output = [&](std::string const& name) {
        return Add(Copy(clip, name), {u"ProRes 422 Proxy"})->GetItemAt(0);
    };
    std::string const before = Encode(output("a.mov"));
    EXPECT_EQ(FormatTag(before, "comment"), "Secret");
    Change(PreferenceDialog::kPage_Metadata, [&](Pages& pages) {
        // Without a template of the user's own there is nothing to edit, so the button is
        // disabled.
        EXPECT_TRUE(pages.Control<UI_Node>("UI_TextButtonEditThinningTemplate").UI_IsDisabled());
        // The dialog for a new template opens from the click further down, so its answer is
        // prepared first.
        pages.answers.Dialog([](UI_Dialog& dialog) {
            User::Type(*dialog.GetNodeForID("UI_TextEdit_Name"), u"Titles");
            for (char const* field : {"Artist", "Copyright", "Comment"})
                User::Click(*dialog.GetNodeForID(std::string("UI_Checkbox_") + field));
            User::Click(*dialog.GetNodeForID("UI_TextButton_OK"));
        });
        pages.Click("UI_TextButtonNewThinningTemplate");
        pages.Click("UI_CheckboxWriteXMPID");
    });
    Output const thinned = output("b.mov");
    std::string const path = Encode(thinned);
    EXPECT_EQ(FormatTag(path, "title"), "Own");
    EXPECT_EQ(FormatTag(path, "comment"), "");
    // The id written into the film is the output's own, so it can be looked up in the bytes of the
    // file.
    std::string const id = UTF16to8(thinned->GetGuid().AsString());
    EXPECT_THAT(support::ReadFile(path), HasSubstr(id));
    EXPECT_EQ(support::ReadFile(mFolder / "b.mov"), support::ReadFile(clip)) << "sources stay as they are";

    // With another name it is the same rule, also for a film that waits.
    Output const waiting = output("e.mov");
    Change(
        PreferenceDialog::kPage_Metadata,
        [&](Pages& pages) {
            pages.answers.Dialog([](UI_Dialog& dialog) {
                User::Type(*dialog.GetNodeForID("UI_TextEdit_Name"), u"Only titles");
                User::Click(*dialog.GetNodeForID("UI_TextButton_OK"));
            });
            pages.Click("UI_TextButtonEditThinningTemplate");
            // The new name shows in the list at once. The page is then left with Escape, but the
            // renaming is already done and is not taken back.
            EXPECT_EQ(pages.Control<UI_Popup>("UI_PopupThinningTemplateList").FindStringExact(u"Titles"), -1);
        },
        kEscape);
    // One output was waiting before the renaming and one is added after it. Both must still find
    // the template: one that cannot be found would keep the title out too.
    for (Output const& film : {waiting, output("f.mov")}) EXPECT_EQ(FormatTag(Encode(film), "title"), "Own");

    // The rule goes, also when the profile has moved since it was chosen and the dialog is cancelled then.
    auto* const preferences = RWT::foundation::CPreferences::GetInstance();
    auto const& key = RWT::foundation::sKeyPantryThinningTemplateFilePath;
    File const rule(preferences->GetOr(key));
    // Puts a folder in front that does not exist, so the stored path no longer matches the path of
    // the template on disk.
    preferences->Set(key, u"/moved" + rule.FullPath());
    Change(
        PreferenceDialog::kPage_Metadata,
        [&](Pages& pages) {
            pages.answers.Box(qelui::dialogs::messagebox::kYes);
            pages.Click("UI_TextButtonDeleteThinningTemplate");
        },
        kEscape);
    // The file is deleted in spite of the differing path and the Escape, and the next film carries
    // the comment again.
    EXPECT_TRUE(RWT::foundation::AppUtils::GetXMPTemplateFolderDir(false).Files().empty());
    EXPECT_EQ(FormatTag(Encode(output("d.mov")), "comment"), "Secret");

    // With "Exclude All" nothing of the source remains.
    Change(PreferenceDialog::kPage_Metadata,
           [&](Pages& pages) { pages.Pick("UI_PopupThinningTemplateList", u"Exclude All"); });
    EXPECT_EQ(FormatTag(Encode(output("c.mov")), "title"), "");
}

TEST_F(PreferencePages, OpenWithDamagedAndStrangeValues) {
    auto* const preferences = RWT::foundation::CPreferences::GetInstance();
    preferences->Set(RWT::Frontend::sLanguagePrefKey, 99);
    preferences->Set(RWT::foundation::sBrightnessLevel, 7.0);
    preferences->Set(RWT::foundation::sIndeterminateTimeBasePrefKey, std::int32_t(109));
    // Builds a key with the same name but a text type, so that the stored value has a type the
    // real key does not expect.
    preferences->Set(Preference<UTF8String>{RWT::foundation::sKeyXMPExportOptions.name}, "all");
    preferences->Set(Preference<UTF8String>{RWT::foundation::sIdleTime.name}, "soon");
    // Opening and cancelling must change nothing, not even values the page cannot show.
    Change(
        PreferenceDialog::kPage_General, [](Pages&) {}, kEscape);
    EXPECT_EQ(preferences->GetOr(RWT::Frontend::sLanguagePrefKey), 99) << "a newer version may know it";
    EXPECT_EQ(preferences->GetOr(RWT::foundation::sIndeterminateTimeBasePrefKey), 109);
    // Nothing is touched here, but Return confirms the page. That is enough to replace the
    // unreadable export option with a valid one.
    Change(PreferenceDialog::kPage_General, [](Pages&) {});
    EXPECT_EQ(preferences->GetOr(RWT::foundation::sKeyXMPExportOptions), 10);

    // One that somebody has deleted keeps everything out of new films until the page is confirmed.
    preferences->Set(RWT::foundation::sKeyTopLevelThinningTemplateFilePath, UTF16String(u"/gone/For Anna.xmp"));
    Change(PreferenceDialog::kPage_Metadata, [](Pages& pages) {
        auto const& templates = pages.Control<UI_Popup>("UI_PopupTemplateList");
        // With the file gone, the popup falls back to "All Metadata". Confirming the page stores
        // that, which clears the path.
        EXPECT_EQ(templates.GetValue(), templates.FindStringExact(u"All Metadata"));
    });
    EXPECT_EQ(preferences->GetOr(RWT::foundation::sKeyTopLevelThinningTemplateFilePath), u"");
}

TEST_F(PreferencePages, TheOldCacheListIsMovedOrDeletedOnRequest) {
    struct Case {
        char const* button;
        unsigned choice;
    };
    // Each button has its own number: 0 for cancel, 1 for move, 2 for delete. Only this returned
    // choice is checked here.
    for (auto const& [button, choice] : {Case{"cancelButton", 0}, Case{"moveButton", 1}, Case{"deleteButton", 2}}) {
        Answers answers;
        answers.Dialog([&](UI_Dialog& dialog) { User::Click(*dialog.GetNodeForID(button)); });
        EXPECT_EQ(DoMoveOrDeleteDialog(nullptr), choice);
    }
    Answers answers;
    // Escape has to count as cancel, so it gives 0 just as the cancel button does.
    answers.Dialog([](UI_Dialog&) { User::Press(Qt::Key_Escape); });
    EXPECT_EQ(DoMoveOrDeleteDialog(nullptr), 0u);
}
