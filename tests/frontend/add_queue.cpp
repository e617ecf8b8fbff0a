// Files on their way into the queue, as a user adds them, with undo and redo.
#include <gmock/gmock.h>

#include <QFileDialog>
#include <QPushButton>
#include <QTreeView>
#include <filesystem>
#include <thread>

#include "frontend/src/Commands/AddWithPreset.h"
#include "frontend/src/Core/FileAssetLists.h"
#include "frontend/src/Core/Frontend.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/encoding/RWTBatch/Projects.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "tests/frontend/Questions.h"
#include "tests/support/Clips.h"
#include "tests/support/SessionFixture.h"
#include "tests/support/TestFolders.h"

using namespace RWT::Frontend;
using namespace qelui::controls;
using RWTBatch::GetBatchInstance;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {
// 0.2 seconds at 10 frames per second make two frames of 64 x 36, small enough to be copied and
// read by the hundred.
std::string TinyClip() { return support::MakeClip("tiny.mp4", {"-f", "lavfi", "-i", "testsrc2=d=0.2:s=64x36:r=10"}); }

// The list is a copy in queue order that holds its own references, so a caller can walk it while
// the queue changes. It has to be fetched again to see a change.
std::vector<RWTBatch::IBatchItemGroupRef> Groups() {
    std::vector<RWTBatch::IBatchItemGroupRef> groups;
    for (unsigned i = 0; i < GetBatchInstance()->GetItemGroupCount(); ++i)
        groups.push_back(GetBatchInstance()->GetItemGroupAt(i));
    return groups;
}

// "a.mov: First + Second", a source with the presets of its outputs.
std::vector<std::string> DescribeQueue() {
    std::vector<std::string> lines;
    for (auto const& group : Groups()) {
        std::string line = UTF16to8(File(group->GetSourcePath()).Name()) + ":";
        for (unsigned i = 0; i < group->GetItemCount(); ++i)
            line += (i ? " + " : " ") + UTF16to8(group->GetItemAt(i)->GetPreset()->GetName());
        lines.push_back(line);
    }
    return lines;
}

// The outputs of one source after the other, in queue order. Compared before an undo and after a
// redo, they show that the same outputs came back and not new ones with equal presets.
std::vector<Guid> OutputIDs() {
    std::vector<Guid> ids;
    for (auto const& group : Groups())
        for (unsigned i = 0; i < group->GetItemCount(); ++i) ids.push_back(group->GetItemAt(i)->GetGuid());
    return ids;
}

// A file whose reading takes as long as the test wants.
class SlowSource : public RWTBatch::IMediaSource {
public:
    // It wraps a real source and passes each question on to it. Just GetRange() is held up, so the
    // import gets true answers, but late.
    explicit SlowSource(File const& file) : mSource(RWTBatch::CreateMediaSource(file.FullPath(), {}, {}, {})) {}
    RWTBatch::MediaSourceKind GetKind() const override { return mSource->GetKind(); }
    UTF16String GetFullPath() const override { return mSource->GetFullPath(); }
    UTF16String GetDisplayName() const override { return mSource->GetDisplayName(); }
    UTF16String GetCustomID() const override { return mSource->GetCustomID(); }
    MF::StillSequence GetStillSequence() const override { return mSource->GetStillSequence(); }
    RWT::IngestGlue::StitchClip GetStitchClip() const override { return mSource->GetStitchClip(); }
    RWTBatch::TimeRange GetRange() const override {
        // The flag is raised before the gate, so a test that sees it knows that the worker has
        // come this far and will get no further until the gate opens.
        reached = true;
        goOn.PassThrough();
        return mSource->GetRange();
    }

    // Written by the worker and read by the test's thread, hence atomic; mutable, because
    // GetRange() is const.
    mutable std::atomic<bool> reached = false;
    // It stays shut until the test calls Open(). A test that lets a worker run into it has to open
    // it before it waits for the workers to end.
    mutable qelcore::threads::Gate goOn;

private:
    Ref<RWTBatch::IMediaSource> mSource;
};

void PressOK(qelui::ui::UI_Dialog& dialog) { User::Click(*dialog.GetNodeForID("UI_TextButtonOK")); }
}  // namespace

class AddQueue : public SessionFixture {
protected:
    // Copies of a tiny clip: clip1.mov, clip2.mov …
    std::vector<File> MakeClips(int count) {
        std::vector<File> files;
        for (int i = 1; i <= count; ++i) files.push_back(Copy("clip" + std::to_string(i) + ".mov"));
        return files;
    }
    File Copy(std::string const& name) {
        // copy_file() throws when the target exists, so a name can be used once in a test.
        std::filesystem::copy_file(TinyClip(), mFolder / name);
        return GetFile(name);
    }
    // This builds a path and does not ask whether the file is there, which is how the tests get
    // one that is missing.
    File GetFile(std::string const& name) const { return File(UTF8to16(mFolder / name)); }
    // Counts through the system presets of the default exporter, from 0. at() throws if there are
    // fewer, so a test does not go on with a preset that does not exist.
    static Guid PresetNumber(std::size_t number) {
        auto const exporter = EncoderHost::FindExporter(EncoderHost::GetDefaultEncoderFileType(),
                                                        EncoderHost::GetDefaultEncoderClassID());
        return RWTBatch::GetSystemProxyPresets(exporter).at(number).GetUniqueID();
    }
    static std::string NameOf(Guid const& preset) { return UTF16to8(Command::GetPreset(preset)->GetName()); }

    support::TempFolder mFolder;
};

TEST_F(AddQueue, AddsWhatIsGoodAndTellsOnceWhatIsNot) {
    // 296 good clips, then one text file, one missing file, one folder and the first clip again:
    // 300 files chosen, 296 sources expected.
    std::vector<File> files = MakeClips(296);
    support::WriteFile(mFolder / "notes.mov", "Buy milk.");
    std::filesystem::create_directory(mFolder / "folder.mov");
    // The text file stands in the middle, so the clips behind it show that a failure does not end
    // the import.
    files.insert(files.begin() + 100, GetFile("notes.mov"));
    files.push_back(GetFile("gone.mov"));
    files.push_back(GetFile("folder.mov"));
    files.push_back(files.front());

    Questions answers;
    // The choice of files and the deed for the dialog are laid ready before the command runs,
    // since it does not return until both are dealt with.
    answers.Files(files);
    std::vector<std::string> told;
    answers.Dialog([&](qelui::ui::UI_Dialog& dialog) {
        EXPECT_EQ(dialog.GetTitle(), u"File Import Failure");
        auto* const list = dialog.GetTypedControlForID<UI_ListBox>("UI_ListBox_Errors");
        // Selecting a row brings up its message. The rows come by name, folder, gone, notes,
        // though the files were chosen as notes, gone, folder.
        for (int row = 0; row < 3; ++row) {
            list->SelectItem(row);
            told.push_back(
                UTF16to8(dialog.GetTypedControlForID<UI_StaticText>("UI_StaticText_ErrorMessage")->GetValue()));
            // The message names the file without its folder; the tooltip has the path.
            EXPECT_THAT(UTF16to8(list->UI_GetToolTip()), HasSubstr(mFolder.Path()));
        }
        RunEvents();  // until the window is active
        User::Press(Qt::Key_Return);
    });
    ASSERT_TRUE(RunCommand("File.Add"));

    EXPECT_THAT(told, ElementsAre("The file folder.mov could not be imported. The file has no picture or sound that "
                                  "can be read.",
                                  "The file gone.mov could not be imported. The file could not be found.",
                                  "The file notes.mov could not be imported. The file has no picture or sound that can "
                                  "be read."));
    auto const groups = Groups();
    // An assertion that ends the test, because the lines below reach into the list by index.
    ASSERT_EQ(groups.size(), 296u);
    // A file that was chosen twice is one source with two outputs.
    EXPECT_EQ(groups[0]->GetItemCount(), 2u);
    EXPECT_EQ(groups[1]->GetItemCount(), 1u);
    // Index 9 holds the tenth clip. Sorted as plain strings, clip10.mov would follow clip1.mov at
    // index 1.
    EXPECT_EQ(File(groups[9]->GetSourcePath()).Name(), u"clip10.mov");

    UTF16String folder;
    // The import remembers the folder of the chosen files under the preference from which the open
    // dialog takes its folder.
    RWT::foundation::CPreferences::GetInstance()->Get(RWT::foundation::Preference<UTF16String>{"Add File Directory"},
                                                      folder);
    EXPECT_EQ(UTF16to8(folder), mFolder.Path());
}

TEST_F(AddQueue, UndoAndRedo) {
    Copy("before.mov");
    Questions answers;
    // This is an undo step of its own, so the tests below can tell one step back from two.
    Session().AddFiles({GetFile("before.mov").FullPath()});

    MakeClips(3);
    // Files and presets are matched by position: clip2 with first and second, then clip1 with
    // first and second. The fifth file has no partner and ends up with preset number 0. The two
    // entries of one file become two outputs of one source, and the sources come out by name
    // although clip2 was passed first.
    FileAssets const assets = FilesToFileAssetContainers(std::vector{
        GetFile("clip2.mov"), GetFile("clip2.mov"), GetFile("clip1.mov"), GetFile("clip1.mov"), GetFile("clip3.mov")});
    Guid const first = PresetNumber(0), second = PresetNumber(1);
    // The last one has none of its own.
    Frontend()->AddFilesToBatchWithPresets(assets, {first, second, first, second});
    std::string const a = NameOf(first), b = NameOf(second);
    auto const added = DescribeQueue();
    // Kept for the comparison after redo, when names and presets alone could not tell old outputs
    // from new ones.
    auto const ids = OutputIDs();
    EXPECT_THAT(added, ElementsAre("before.mov: " + a, "clip1.mov: " + a + " + " + b, "clip2.mov: " + a + " + " + b,
                                   "clip3.mov: " + a));

    // The five files went in as one step, so one undo takes three sources away and leaves
    // before.mov.
    ASSERT_EQ(AskCommand("Edit.Undo").text, u"Undo Add Files");
    RunCommand("Edit.Undo");
    EXPECT_THAT(DescribeQueue(), ElementsAre("before.mov: " + a));
    RunCommand("Edit.Undo");
    EXPECT_TRUE(Groups().empty());
    // From the snapshots: the files are not needed any more.
    std::filesystem::remove(mFolder / "clip1.mov");
    // Two redos for the two undos: the first brings back before.mov, the second the three clips,
    // among them clip1.mov, whose file no longer exists.
    RunCommand("Edit.Redo");
    RunCommand("Edit.Redo");
    EXPECT_EQ(DescribeQueue(), added);
    EXPECT_EQ(OutputIDs(), ids);
    // What redo has put back can be undone again.
    RunCommand("Edit.Undo");
    EXPECT_THAT(DescribeQueue(), ElementsAre("before.mov: " + a));
}

// Its drive does not answer. What the worker reads in the end reaches neither the queue nor undo.
TEST_F(AddQueue, CancelLeavesASlowFileToItself) {
    Ref<SlowSource> const slow(new SlowSource(Copy("slow.mov")));
    std::vector<File> const clips = MakeClips(4);
    AddCommand::MediaSources sources{slow};
    for (File const& clip : clips) sources.push_back(RWTBatch::CreateMediaSource(clip.FullPath(), {}, {}, {}));
    // The slow source changes places with the second clip: clip2, clip1, slow, clip3, clip4. Two
    // clips are therefore in the queue before the import gets stuck, and two more are waiting
    // behind it.
    std::swap(sources[0], sources[2]);
    // One preset for each of the five sources.
    Ptr<AddWithPreset> const command = new AddWithPreset(std::vector(sources.size(), PresetNumber(0)));
    command->SetMediaSources(sources);

    Questions answers;
    answers.duringWork = [&](BatchProgressDialog& dialog) {
        // The progress must not be read until the worker is held at the gate; before that, the
        // third file might not have been reached.
        WaitFor([&] { return slow->reached.load(); });
        // Lets the progress reach the controls before they are read.
        RunEvents();
        // The third of five files: 3 / 5 is 60 percent.
        EXPECT_EQ(dialog.GetTypedControlForID<UI_ProgressBar>("UI_ProgressBar")->GetValue(), 60u);
        EXPECT_EQ(UTF16to8(dialog.GetTypedControlForID<UI_StaticText>("UI_ProgressText")->GetValue()),
                  "Importing File (3/5): " + (mFolder / "slow.mov"));
        User::Click(*dialog.GetNodeForID("UI_CancelButton"));
    };
    // Execute() comes back after the cancel while the worker is still held at the gate. The two
    // clips that were already in stay in the queue.
    command->Execute();
    EXPECT_EQ(Groups().size(), 2u);
    // Now the worker may read to the end. The count is taken again after it has finished, for a
    // late source would show up then and not sooner.
    slow->goOn.Open();
    EXPECT_TRUE(qelcore::threads::WaitForExecutors(60000));
    EXPECT_EQ(Groups().size(), 2u);
    // Undo knows of the two clips alone, and removing them empties the queue.
    command->RevertAction();
    EXPECT_TRUE(Groups().empty());
}

TEST_F(AddQueue, StitchedClipsLeaveOutWhatCannotBeRead) {
    // The preset chosen last only copies: that suits a file, but not a clip of several.
    auto const copies = Command::GetPreset(PresetNumber(0))->Copy(false);
    copies->SetName(u"Copy Only");
    // An ingest preset whose settings do not transcode is one that merely copies.
    copies->SetIngestPreset(true);
    copies->SetIngestSettings({.copyDestination = UTF8to16(mFolder / "copies"), .transcodes = false});
    namespace files = EncoderHost::FileBasedPresetHandler;
    UTF16String const presets = RWTBatch::GetUserPresetsPath();
    // The folder for user presets has to exist before the file is written into it.
    Dir(presets).Create();
    files::WritePresetToFile(copies, files::CreateFreeUserPresetFile(presets, copies->GetName()));
    // The preference names the preset by its ID, so the preset must already lie in its folder when
    // the files are added.
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sRWTApp_PresetPref,
                                                      copies->GetUniqueID().AsString());

    std::vector<File> clips = MakeClips(2);
    support::WriteFile(mFolder / "broken.mov", "x");
    clips.push_back(GetFile("broken.mov"));
    Questions answers;
    // A single file takes the chosen preset. This is the counterpart to the stitched clip below.
    Frontend()->AddFilesToBatch(FilesToFileAssetContainers(std::vector{clips[0]}));
    answers.Dialog([](qelui::ui::UI_Dialog& dialog) {
        EXPECT_EQ(dialog.GetTitle(), u"Unable to add file to Stitched Clip");
        PressOK(dialog);
    });
    // Three files go in and two are stitched, since broken.mov holds no film. The clip still bears
    // the name "broken", and it gets preset number 0 in place of the one that copies.
    Frontend()->AddStitchedFilesToBatch(FilesToFileAssetContainers(clips));

    EXPECT_THAT(DescribeQueue(), ElementsAre("clip1.mov: Copy Only", "broken: " + NameOf(PresetNumber(0))));
    EXPECT_EQ(Groups()[1]->GetStitchClip().GetNumFiles(), 2u);
    // "File", not "Files": a stitched clip counts as one source in the undo text.
    EXPECT_EQ(AskCommand("Edit.Undo").text, u"Undo Add File");
}

TEST_F(AddQueue, StillsDroppedOnTwoPresetsAreOneFilm) {
    // 0.3 seconds at 10 frames per second give three stills, a1.png to a3.png, as ffmpeg counts
    // from 1.
    support::RunProgram(
        {"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=d=0.3:s=64x36:r=10", mFolder / "a%d.png"});
    // The stills become one film because of this setting, which has to be in place before they are
    // added.
    ulk::app::App::GetApp()
        ->GetAppSettings()
        ->CreatePropertyList("MediaBrowser")
        ->SetIntValue("ImportStillsAsSequence", 1);
    // Two stills, each dropped on both presets, make four pairs. The expected result is one source
    // with two outputs: the stills merge into one film, and each preset counts once for it.
    std::vector<File> const stills{GetFile("a1.png"), GetFile("a1.png"), GetFile("a2.png"), GetFile("a2.png")};
    Guid const first = PresetNumber(0), second = PresetNumber(1);
    Questions answers;
    Frontend()->AddFilesToBatchWithPresets(FilesToFileAssetContainers(stills), {first, second, first, second});
    EXPECT_THAT(DescribeQueue(), ElementsAre("a1.png: " + NameOf(first) + " + " + NameOf(second)));
    EXPECT_EQ(Groups()[0]->GetSourceKind(), RWTBatch::kSource_Stills);
}

// As scripts do.
TEST_F(AddQueue, AnotherThreadWaitsUntilTheErrorsAreRead) {
    // One preset and one source for each command. The second source is a path without a file, so
    // that command has an error to tell.
    Ptr<AddWithPreset> const good = new AddWithPreset({PresetNumber(1)}), bad = new AddWithPreset({PresetNumber(1)});
    good->SetMediaSources({RWTBatch::CreateMediaSource(Copy("good.mov").FullPath(), {}, {}, {})});
    bad->SetMediaSources({RWTBatch::CreateMediaSource(GetFile("gone.mov").FullPath(), {}, {}, {})});
    Questions answers;
    answers.Dialog([](qelui::ui::UI_Dialog& dialog) {
        EXPECT_EQ(dialog.GetTitle(), u"File Import Failure");
        PressOK(dialog);
    });
    std::atomic<bool> done = false;
    std::thread script([&] {
        good->Execute();
        bad->Execute();
        done = true;
    });
    // The dialog needs this thread, so it has to go on waiting here. Calling join() at once would
    // block it while the script waits for the dialog to be closed.
    WaitFor([&] { return done.load(); });
    script.join();
    // Both commands have run to their end; HasAdded() tells which of them brought something into
    // the queue.
    EXPECT_TRUE(good->HasAdded());
    EXPECT_FALSE(bad->HasAdded());
    EXPECT_THAT(DescribeQueue(), ElementsAre("good.mov: " + NameOf(PresetNumber(1))));
}

TEST_F(AddQueue, AnImportThatBreaksOffIsNoSuccess) {
    // It replaces the step that does the adding, so the exception comes from the middle of an
    // import whose source is a good file.
    struct BrokenAdd : AddCommand {
        void ExecuteAddWith(IAddBatchProgressOperation&, RWT::foundation::FileErrorItemData&) override {
            throw std::runtime_error("no format at all");
        }
    };
    Ptr<BrokenAdd> const add = new BrokenAdd;
    add->SetMediaSources({RWTBatch::CreateMediaSource(Copy("good.mov").FullPath(), {}, {}, {})});
    Questions answers;
    answers.Dialog([](qelui::ui::UI_Dialog& dialog) {
        EXPECT_THAT(UTF16to8(dialog.GetTypedControlForID<UI_StaticText>("UI_StaticText_ErrorMessage")->GetValue()),
                    HasSubstr("good.mov could not be imported"));
        PressOK(dialog);
    });
    // The exception does not leave Execute(), and the result is OK all the same. That something
    // failed is told by the dialog, which has to come exactly once.
    EXPECT_EQ(add->Execute(), ZKL::kResult_OK);
    EXPECT_EQ(answers.Seen().size(), 1u);
}

TEST_F(AddQueue, PresetsThatCopyNeedFiles) {
    Copy("clip.mov");
    // The smallest project for this test: the profile has the size and frame rate of the tiny
    // clip, and the one entry runs from frame 0 to 1, which is the whole clip.
    support::WriteFile(mFolder / "cut.mlt", R"(<mlt LC_NUMERIC="C" producer="main_bin">
  <profile width="64" height="36" frame_rate_num="10" frame_rate_den="1"/>
  <playlist id="main_bin"/>
  <chain id="chain0"><property name="resource">)" +
                                                (mFolder / "clip.mov") + R"(</property></chain>
  <playlist id="V1"><entry producer="chain0" in="0" out="1"/></playlist>
  <tractor id="tractor0" in="0" out="1"><track producer="V1"/></tractor></mlt>)");
    Ref<BE::IProject> project;
    Ref<BE::IProjectLoadStatus> status;
    unsigned found = 0;
    // The list begins with one empty place for the group of the plain file. Loading the project
    // adds its own behind it, so sources[0] is the file and sources[1] the project.
    std::vector<RWTBatch::IBatchItemGroupRef> sources(1);
    RWTBatch::BatchFactory::CreateBatchItemGr(RWTBatch::CreateMediaSource(GetFile("clip.mov").FullPath(), {}, {}, {}),
                                              sources[0]);
    ASSERT_GE(RWTBatch::LoadNativeProject(GetFile("cut.mlt").FullPath(), project, status), 0);
    RWTBatch::CreateBatchGroupsFromFNKProject(project, status, {}, found, sources);
    ASSERT_EQ(sources.size(), 2u);

    auto const preset = Command::GetPreset(PresetNumber(0))->Copy(false);
    // An ordinary preset suits a project. No answers are prepared yet, so no box is expected here.
    EXPECT_TRUE(Command::CanTakePreset(*sources[1], *preset, true));
    preset->SetIngestPreset(true);
    preset->SetIngestSettings({.copyDestination = u"/copies", .transcodes = true});
    Questions answers;
    // With transcoding on, both sources pass. The one box answered here is the "Preset Warning"
    // checked at the end.
    answers.Box(qelui::dialogs::messagebox::kOK);
    EXPECT_TRUE(Command::CanTakePreset(*sources[0], *preset, true));
    EXPECT_TRUE(Command::CanTakePreset(*sources[1], *preset, true));
    // Without transcoding the file still passes, but the project is refused, as there is no single
    // film file to copy.
    preset->SetIngestSettings({.copyDestination = u"/copies", .transcodes = false});
    answers.Box(qelui::dialogs::messagebox::kOK);
    EXPECT_TRUE(Command::CanTakePreset(*sources[0], *preset, true));
    EXPECT_FALSE(Command::CanTakePreset(*sources[1], *preset, true));
    // With false as the last argument the refusal is the same but silent: the count of boxes stays
    // at two.
    EXPECT_FALSE(Command::CanTakePreset(*sources[1], *preset, false));
    ASSERT_EQ(answers.Seen().size(), 2u);
    EXPECT_EQ(answers.Seen()[0].title, u"Preset Warning");
    EXPECT_EQ(answers.Seen()[1].title, u"Preset Error");
}
