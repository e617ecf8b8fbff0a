// Sequences of editing projects on their way into the queue.
#include <gmock/gmock.h>

#include <Qt>
#include <filesystem>

#include "frontend/src/Commands/AddCommand.h"
#include "frontend/src/Core/FileAssetLists.h"
#include "frontend/src/Core/FileErrorDialog.h"
#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Presets/PresetTree.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/encoding/RWTBatch/Projects.h"
#include "platform/encoding/TestHelp.h"
#include "platform/services/TestHelp.h"
#include "platform/services/tethrixui/Pickers.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "tests/frontend/PresetBrowser.h"
#include "tests/frontend/Questions.h"
#include "tests/support/Clips.h"
#include "tests/support/SessionFixture.h"
#include "tests/support/TestFolders.h"

using namespace RWT::Frontend;
using namespace qelui::controls;
using RWTBatch::GetBatchInstance;
using testing::ElementsAre;
using testing::IsEmpty;
using Dialog = qelui::ui::UI_Dialog;

namespace {

// A project that is looked at when the test lets it.
class SlowProject : public RWTBatch::IMediaSource {
public:
    explicit SlowProject(UTF16String const& path) : mPath(path) {}
    // Holds whichever thread asks for the kind until goOn is opened. The flag is set before the
    // wait, so a test that sees it knows that the caller has come this far and cannot get past.
    RWTBatch::MediaSourceKind GetKind() const override {
        reached = true;
        goOn.PassThrough();
        return RWTBatch::kMedia_File;
    }
    UTF16String GetFullPath() const override { return mPath; }
    UTF16String GetDisplayName() const override { return mPath; }
    UTF16String GetCustomID() const override { return {}; }
    RWTBatch::TimeRange GetRange() const override { return {}; }
    MF::StillSequence GetStillSequence() const override { return {}; }
    RWT::IngestGlue::StitchClip GetStitchClip() const override { return {}; }

    // Written by the thread that asks for the kind and read by the test's thread, hence atomic. It
    // is mutable, like the gate, because GetKind is const.
    mutable std::atomic<bool> reached = false;
    mutable qelcore::threads::Gate goOn;

private:
    UTF16String const mPath;
};

void PressCancel(Dialog& dialog) { User::Click(*dialog.GetNodeForID("CancelButton")); }

UI_MultiColumnTree& TreeOf(Dialog& dialog) {
    return *dialog.GetTypedControlForID<UI_MultiColumnTree>("ChooseItemsTree");
}

// Puts the children of a row in brackets behind its name, at any depth: a bin with one sequence,
// followed by a sequence, reads "Rushes(Scene: 1/2), Trailer".
std::string Describe(Rows const& rows) {
    std::string text;
    for (Row const& row : rows) {
        text += (text.empty() ? "" : ", ") + UTF16to8(row->GetAccessibleName());
        if (row->CountChildRows() > 0) text += "(" + Describe(row->GetChildRows()) + ")";
    }
    return text;
}

// Acts on the rows with these names, as a user who opens each bin first, and confirms.
auto Choose(std::vector<UTF16String> names) {
    return [names = std::move(names)](Dialog& dialog) {
        UI_MultiColumnTree& tree = TreeOf(dialog);
        // The count is taken anew on each pass because opening a row adds its children below it.
        // The loop thus reaches bins inside bins as well.
        for (unsigned index = 0; index < tree.CountRows(true); ++index) tree.OpenRow(tree.GetOpenedRow(index));
        // Clicks follow the order of the names, not that of the rows. The first name is clicked
        // without a modifier and so starts a new selection; the later ones hold Ctrl to add to it.
        // The comparison is by address, so a repeated first name would still count as a later one.
        for (UTF16String const& name : names)
            for (Row const& row : Rows(tree.GetOpenedRows()))
                if (row->GetAccessibleName() == name)
                    User::ClickRow(tree, row, 0, &name == &names.front() ? 0 : qelui::ui::kCtrlKey);
        User::Click(*dialog.GetNodeForID("ImportButton"));
    };
}

// "Trailer: High Quality -> Trailer.mp4", a line for each output.
std::vector<std::string> DescribeQueue() {
    // Lines come in the order of GetOutputs, and tests compare them in that order. Only the last
    // part of the output path is shown, so a test that cares about the folder has to look at
    // GetOutputPath itself.
    std::vector<std::string> lines;
    for (auto const& output : RWTBatch::GetOutputs())
        lines.push_back(UTF16to8(output->GetItemGroup()->GetMediaCreator()->GetName()) + ": " +
                        UTF16to8(output->GetPreset()->GetName()) + " -> " +
                        UTF16to8(File(output->GetOutputPath()).Name()));
    return lines;
}

// Used both for writing the sequence into a project and for addressing it afterwards, so the two
// must agree. Sequence puts braces around the id, AddressOf does not.
constexpr char const* kTrailer = "9228B6F1-E900-4AE9-8591-3CD674DBAE98";
constexpr char const* kScene = "11111111-2222-3333-4444-555555555555";
}  // namespace

class AddProjects : public SessionFixture {
protected:
    // The projects name their film by a relative path, so the clip has to lie in the same folder
    // as they do.
    AddProjects() { std::filesystem::copy_file(support::PlainClip(), mFolder / "film.mp4"); }

    // The track is the id of a playlist from Write, "shots" or "nothing", or of one that the test
    // adds itself. The bin defaults to "-1", the top level; "2" is the bin Rushes that Write
    // declares.
    static std::string Sequence(std::string const& id, std::string const& name, std::string const& track,
                                std::string const& bin = "-1") {
        return "<tractor id=\"{" + id + "}\"><property name=\"kdenlive:uuid\">{" + id +
               "}</property><property name=\"kdenlive:clipname\">" + name +
               "</property><property name=\"kdenlive:folderid\">" + bin + "</property><track producer=\"" + track +
               "\"/></tractor>";
    }
    // Puts the given elements between the shared playlists and the bin, so a test can pass
    // producers and playlists of its own along with the sequences. "shots" runs from frame 0 to
    // frame 9, which is ten frames or 0.4 seconds at 25 frames per second, while "nothing" has no
    // entries and makes a sequence empty. Returns the full path of the project.
    UTF16String Write(std::string const& name, std::string const& sequences) {
        support::WriteFile(mFolder / name, R"(<mlt><profile width="320" height="180" sample_aspect_num="1"
            sample_aspect_den="1" frame_rate_num="25" frame_rate_den="1" progressive="1"/>
            <producer id="film" in="0" out="9"><property name="resource">film.mp4</property></producer>
            <playlist id="shots"><entry producer="film" in="0" out="9"/></playlist><playlist id="nothing"/>)" +
                                               sequences + R"(<playlist id="main_bin">
            <property name="kdenlive:folder.-1.2">Rushes</property><entry producer="film"/></playlist></mlt>)");
        return UTF8to16(mFolder / name);
    }
    // Covers three cases at once: a sequence at the top level, one that is empty, and one in a bin
    // whose name has characters that cannot stay in a file name.
    UTF16String WriteShow(std::string const& name = "show.kdenlive") {
        return Write(name, Sequence(kTrailer, "Trailer", "shots") +
                               Sequence("22222222-2222-3333-4444-555555555555", "Later", "nothing") +
                               Sequence(kScene, "Scene: 1/2", "shots", "2"));
    }
    static UTF16String AddressOf(UTF16String const& project, char const* sequence) {
        return u"TXSource://local@" + project + u"/" + UTF8to16(sequence);
    }
    // Takes paths of projects as well as addresses of sequences. Both times are zero here, so a
    // test that needs a marked stretch has to build its assets itself.
    void Add(std::vector<UTF16String> const& paths) {
        FileAssets assets;
        for (UTF16String const& path : paths) assets.emplace_back(path, kTime_Zero, kTime_Zero);
        Frontend()->AddFilesToBatch(assets);
    }
    bool CanUndo() { return AskCommand("Edit.Undo").enabled; }

    support::TempFolder mFolder;
};

TEST_F(AddProjects, TheUserChoosesTheirSequences) {
    Questions answers;
    answers.Dialog([](Dialog& dialog) {
        EXPECT_EQ(dialog.GetTypedControlForID<UI_StaticText>("Label")->GetValue(),
                  u"Choose the sequences of show.kdenlive to add:");
        // The bin comes before the sequences beside it, although Scene is written last in the
        // project.
        EXPECT_EQ(Describe(TreeOf(dialog).GetTopLevelRows()), "Rushes(Scene: 1/2), Trailer, Later");
        // Nothing is selected yet, so there is nothing to import.
        EXPECT_TRUE(dialog.GetNodeForID("ImportButton")->UI_IsDisabled());
        // What is empty cannot be chosen, and neither can a bin.
        Choose({u"Rushes", u"Later", u"Trailer", u"Scene: 1/2"})(dialog);
    });
    Add({WriteShow()});
    // The order is that of the tree and not of the clicks: Scene was clicked last but stands
    // first, inside its bin. In file names the colon and the slash each become a dash, so "Scene:
    // 1/2" gives "Scene- 1-2.mp4".
    std::vector<std::string> const added{"Scene: 1/2: High Quality -> Scene- 1-2.mp4",
                                         "Trailer: High Quality -> Trailer.mp4"};
    EXPECT_EQ(DescribeQueue(), added);
    // Kept to tell later whether redo brings back the same group or makes a new one.
    Guid const id = GetBatchInstance()->GetItemGroupAt(0)->GetGuid();

    ASSERT_TRUE(RunCommand("Edit.Undo"));
    EXPECT_THAT(DescribeQueue(), IsEmpty());
    // The project is not needed any more.
    std::filesystem::remove(mFolder / "show.kdenlive");
    ASSERT_TRUE(RunCommand("Edit.Redo"));
    EXPECT_EQ(DescribeQueue(), added);
    EXPECT_EQ(GetBatchInstance()->GetItemGroupAt(0)->GetGuid(), id);
    // The project file is gone by now, so the encode has to work from what the queue itself holds.
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    EXPECT_TRUE(std::filesystem::exists(mFolder / "Scene- 1-2.mp4"));
}

TEST_F(AddProjects, CancelledAtAnyStageLeavesNothing) {
    Questions answers;
    // At the question.
    answers.Dialog(PressCancel);
    Add({WriteShow()});
    // An exchange file is converted first.
    answers.Dialog(PressCancel);
    Add({WriteShow("show.xml")});
    // The conversion of show.xml would leave show.mlt beside it, so cancelling must not leave that
    // file behind.
    EXPECT_FALSE(std::filesystem::exists(mFolder / "show.mlt"));
    // While it loads: both sequences are in the same project, so this ends the second one, too.
    std::string films;
    // Three hundred producers give the loading enough work to be interrupted. Each needs a name of
    // its own to count as a separate file, and hard links provide that without copying the clip.
    for (int i = 0; i < 300; ++i) {
        std::string const name = "film" + std::to_string(i) + ".mp4";
        std::filesystem::create_hard_link(mFolder / "film.mp4", mFolder / name);
        films += "<producer id=\"" + name + "\"><property name=\"resource\">" + name + "</property></producer>";
    }
    UTF16String const large =
        Write("large.mlt", films + Sequence(kTrailer, "Trailer", "shots") + Sequence(kScene, "Scene", "shots"));
    // Without this, a stage that is over quickly might not bring up the progress dialog in which
    // the test cancels.
    answers.ShowAllProgress();
    answers.duringWork = [](BatchProgressDialog& progress) {
        // The hook can run for other progress dialogs too, so the title picks out the stage in
        // which queue items are made.
        if (progress.GetTitle() == u"Creating Queue Items From Project") progress.DefaultCloseCancel();
    };
    Add({AddressOf(large, kTrailer), AddressOf(large, kScene)});
    EXPECT_THAT(DescribeQueue(), IsEmpty());
    // An empty queue is not enough: a cancelled addition must not leave a step in the undo history
    // either.
    EXPECT_FALSE(CanUndo());
}

// The worker comes to the project only then, and calls the main thread for it.
TEST_F(AddProjects, NoQuestionComesAfterCancel) {
    Ref<SlowProject> const project(new SlowProject(WriteShow()));
    // The command is built by hand and not through the frontend, because the test asks it
    // afterwards whether it has added anything.
    Ptr<AddCommand> const command = new AddCommand;
    command->SetMediaSources({project});
    Answers answers;
    answers.Dialog([&](Dialog& dialog) {
        // Cancelling waits until the worker is inside GetKind. Earlier, the work might be dropped
        // before it began, and the late call would not be tested.
        WaitFor([&] { return project->reached.load(); });
        dialog.DefaultCloseCancel();
    });
    command->Execute();
    // Opened only after Execute has returned, so the worker goes on when the user has already
    // left.
    project->goOn.Open();
    // The check of HasAdded means something only once the worker has finished, so running out of
    // time counts as a failure.
    EXPECT_TRUE(qelcore::threads::WaitForExecutors(60000));
    EXPECT_FALSE(command->HasAdded());
}

// Who has opened a file with Enter may press it once more.
TEST_F(AddProjects, EnterDoesNotCancelTheWork) {
    Ref<SlowProject> const project(new SlowProject(WriteShow()));
    Ptr<AddCommand> const command = new AddCommand;
    command->SetMediaSources({project});
    Questions answers;
    answers.duringWork = [&](BatchProgressDialog&) {
        // The key is pressed while the worker is still held, so the progress dialog cannot have
        // finished already. Were Enter to press Cancel, the question for the sequences would not
        // lead to an addition and HasAdded would be false.
        User::Press(Qt::Key_Return);
        project->goOn.Open();
    };
    answers.Dialog(Choose({u"Trailer"}));
    command->Execute();
    EXPECT_TRUE(command->HasAdded());
}

TEST_F(AddProjects, ThatCannotBeAddedAreNamed) {
    support::WriteFile(mFolder / "damaged.mlt", "<mlt><producer");
    support::WriteFile(mFolder / "notes.xml", "<notes/>");
    std::string deep;
    // Opens 300,000 elements inside each other and closes none. A reader that calls itself for
    // each level could run out of stack here; the file has to end up as an ordinary entry in the
    // list of errors.
    for (int i = 0; i < 300'000; ++i) deep += "<mlt>";
    support::WriteFile(mFolder / "deep.mlt", deep);
    Questions answers;
    std::vector<std::string> told;
    answers.Dialog([&](Dialog& dialog) {
        auto* const list = dialog.GetTypedControlForID<UI_ListBox>("UI_ListBox_Errors");
        for (int row = 0; row < 5; ++row) {
            // The message shows the error of the selected row, so each row has to be selected
            // before its text is read.
            list->SelectItem(row);
            told.push_back(
                UTF16to8(dialog.GetTypedControlForID<UI_StaticText>("UI_StaticText_ErrorMessage")->GetValue()));
        }
        User::Click(*dialog.GetNodeForID("UI_TextButtonOK"));
    });
    // This project is well formed, but its sequence plays the playlist without entries. It
    // therefore gets the message for an empty source and not the one for an unreadable file.
    Write("empty.mlt", Sequence(kTrailer, "Trailer", "nothing"));
    std::vector<UTF16String> paths;
    // The messages are expected in this order. No file is written for gone.mlt, which is how it
    // comes to be missing.
    for (char const* name : {"damaged.mlt", "deep.mlt", "empty.mlt", "gone.mlt", "notes.xml"})
        paths.push_back(UTF8to16(mFolder / name));
    Add(paths);
    EXPECT_THAT(told, ElementsAre("The file damaged.mlt could not be imported. The file has no picture or sound that "
                                  "can be read.",
                                  "The file deep.mlt could not be imported. The file has no picture or sound that can "
                                  "be read.",
                                  "The file empty.mlt could not be imported. The source is empty.",
                                  "The file gone.mlt could not be imported. The file could not be found.",
                                  "The file notes.xml could not be imported. The file has no picture or sound that "
                                  "can be read."));
    EXPECT_THAT(DescribeQueue(), IsEmpty());
}

// Now, and not only when the encode fails at the first of them.
TEST_F(AddProjects, MissingMediaAreNamed) {
    // A project inside the project, which itself exists but needs a file that does not. Missing
    // media must therefore be looked for at every level, and it is deep.wav that gets named, not
    // inner.mlt.
    support::WriteFile(mFolder / "inner.mlt", R"(<mlt><producer id="deep"><property name="resource">deep.wav</property>
        </producer></mlt>)");
    Questions answers;
    std::vector<std::string> told;
    answers.Dialog([&](Dialog& dialog) {
        auto* const list = dialog.GetTypedControlForID<UI_ListBox>("UI_ListBox_Errors");
        for (int row = 0; row < 3; ++row) {
            list->SelectItem(row);
            told.push_back(
                UTF16to8(dialog.GetTypedControlForID<UI_StaticText>("UI_StaticText_ErrorMessage")->GetValue()));
        }
        User::Click(*dialog.GetNodeForID("UI_TextButtonOK"));
    });
    // The playlist mixes the film, which exists and must not be named, with three entries that
    // lack something. The image pattern keeps its number format and its query in the message but
    // loses its folder: "b/img%04d.png?begin=1" is named as "img%04d.png?begin=1".
    Add({Write("show.mlt", R"(<producer id="a"><property name="resource">a.mov</property></producer>
        <producer id="b"><property name="resource">b/img%04d.png?begin=1</property><property name="mlt_service">qimage</property></producer>
        <producer id="c"><property name="resource">inner.mlt</property><property name="mlt_service">xml</property></producer>
        <playlist id="needy"><entry producer="film" in="0" out="9"/><entry producer="a" in="0" out="9"/>
          <entry producer="b" in="0" out="9"/><entry producer="c" in="0" out="9"/></playlist>)" +
                               Sequence(kTrailer, "Trailer", "needy"))});
    auto const needs = [](std::string const& file) {
        return "The project show.mlt needs the file " + file + ", which is missing or cannot be read.";
    };
    // The order in which missing files are found is left open.
    EXPECT_THAT(told, testing::UnorderedElementsAre(needs("a.mov"), needs("img%04d.png?begin=1"), needs("deep.wav")));
    // Missing media are a warning here: the sequence is queued all the same.
    EXPECT_THAT(DescribeQueue(), ElementsAre("Trailer: High Quality -> Trailer.mp4"));
}

// As the media browser gives them: by their addresses, and each with all presets on which it fell.
TEST_F(AddProjects, SequencesAreAddedByTheirAddresses) {
    UTF16String const show = WriteShow();
    auto const exporter =
        EncoderHost::FindExporter(EncoderHost::GetDefaultEncoderFileType(), EncoderHost::GetDefaultEncoderClassID());
    auto const presets = RWTBatch::GetSystemProxyPresets(exporter);
    // At least two presets are needed, and at() throws if the exporter has fewer.
    Guid const first = presets.at(0).GetUniqueID(), second = presets.at(1).GetUniqueID();
    auto const nameOf = [](Guid const& preset) { return UTF16to8(Command::GetPreset(preset)->GetName()); };
    // At 25 frames per second, 0.08 and 0.2 seconds are frames 2 and 5. Both lie on a frame, so
    // they can come back unchanged.
    FileAssetContainer const trailer(AddressOf(show, kTrailer), kTime_Zero, kTime_Zero),
        scene(AddressOf(show, kScene), TickTime::FromSeconds(0.08), TickTime::FromSeconds(0.2));
    Questions answers;
    // Assets and presets are matched by position, so the trailer is passed twice to get two
    // presets. Its second output becomes Trailer_1.mp4 because the first one already has the plain
    // name. No choice of sequences is queued as an answer, since each address names its own.
    Frontend()->AddFilesToBatchWithPresets({trailer, trailer, scene}, {first, second, second});
    EXPECT_THAT(DescribeQueue(), ElementsAre("Trailer: " + nameOf(first) + " -> Trailer.mp4",
                                             "Trailer: " + nameOf(second) + " -> Trailer_1.mp4",
                                             "Scene: 1/2: " + nameOf(second) + " -> Scene- 1-2.mp4"));
    // The stretch that was marked there.
    EXPECT_EQ(RWTBatch::GetOutputs().at(2)->GetItemInfo().GetRange().in.Seconds(), 0.08);
    EXPECT_EQ(RWTBatch::GetOutputs().at(2)->GetItemInfo().GetRange().out.Seconds(), 0.2);
}

TEST_F(AddProjects, TwoDropsInARowAreBothAdded) {
    UTF16String const show = WriteShow();
    auto& queue = *OpenPanel(sPanelTabType_Queue.c_str())->GetTypedControlForID<BatchUI>("BatchTree");
    auto& presets = *OpenPanel(sPanelTabType_Presets.c_str())->GetTypedControlForID<PresetsUI>("PresetTree");
    // Rows that come later would move the preset away from under the drop.
    PresetBrowser::Settle();
    Row const folder = presets.GetOpenedRow(2);  // behind those of the user and of the system
    presets.OpenRow(folder);
    // Lets the tree lay out the rows that were just opened, before the position of one of them is
    // measured.
    qelui::testhelp::RunEvents();
    auto* const preset = static_cast<PresetsUIItem*>(folder->GetChildRow(0).get());
    // In the coordinates of the content, which is why the drop below converts its point with
    // ContentToTree.
    RectF const cell = preset->GetCellRect(0);

    auto const drop = [](std::string const& addresses, UI_Node& target, PointF place) {
        qelui::datatransfer::OS_SendData data;
        data.PutBytes(tethrixui::GetDragAndDropType(), addresses);
        EXPECT_EQ(User::DragFromOutside(data).Drop(target, place), qelui::datatransfer::kCopy);
    };
    Questions answers;
    // Queued for the sequence that is missing from the second drop.
    answers.Box(qelui::dialogs::messagebox::kOK);
    // There is no wait between the two drops, so the second arrives while the first may still be
    // loading.
    drop(UTF16to8(AddressOf(show, kTrailer)), queue, {40, 60});
    // The text mixes what a drag may carry: a line that is no address and is passed over, both
    // kinds of line ending, a sequence that exists and an id that the project does not have. The
    // last one must not keep the good one from being added.
    drop("no address\n" + UTF16to8(AddressOf(show, kScene)) + "\r\n" +
             UTF16to8(AddressOf(show, "33333333-2222-3333-4444-555555555555")),
         presets, presets.ContentToTree({cell.x + 20, cell.y + cell.height / 2}));
    // The box comes once the project has been looked at, some time after the drop has returned.
    WaitFor([&] { return answers.Seen().size() == 1; });
    EXPECT_EQ(answers.Seen().back().title, u"Source Missing");
    EXPECT_EQ(UTF16to8(answers.Seen().back().texts.front()).substr(0, 61),
              "1 sequence identifier is missing in the project show. If you ");
    WaitFor([&] { return RWTBatch::GetOutputs().size() == 2; });
    // The output must have the preset on whose row it was dropped, not the default one.
    EXPECT_EQ(RWTBatch::GetOutputs().at(1)->GetPreset()->GetName(), preset->GetPreset()->GetName());
    EXPECT_EQ(AskCommand("Edit.Undo").text, u"Undo Add Tethrix");
    ASSERT_TRUE(RunCommand("Edit.Undo"));
    // Each drop is an undo step of its own, so the first one stays.
    EXPECT_EQ(RWTBatch::GetOutputs().size(), 1u);
}

TEST_F(AddProjects, ScriptsAddThem) {
    WriteShow();
    Write("cut.xml", Sequence(kTrailer, "Cut", "shots"));
    support::WriteFile(mFolder / "own.epr",
                       "<preset version=\"1\" id=\"44444444-2222-3333-4444-555555555555\" name=\"Own\" "
                       "format=\"h264\"><video width=\"64\" height=\"36\"/><audio/></preset>");
    // Has to exist before the script runs: "out" is then taken as a folder that receives a file
    // named after the sequence, while "first.mp4" is taken as the file itself.
    std::filesystem::create_directory(mFolder / "out");
    // The array turns into text with commas: three times true, twice a status of 0, and two empty
    // places. Those are the calls that give back nothing, one for a format in the wrong case and
    // one for an id that is cut short. Without an id the script gets Scene, the first in the tree,
    // although Trailer comes first in the file.
    support::WriteFile(mFolder / "test.js", R"(var queue = getFrontend();
        function scene(format, id, output) {
            return queue.addTXToBatch('show.kdenlive', format, 'own.epr', id, output);
        }
        [queue.addCompToBatch('show.kdenlive', 'own.epr', 'first.mp4'), queue.addCompToBatch('show.kdenlive', 'own.epr', 'out'),
         queue.addXMLToBatch('cut.xml', 'own.epr', ''),
         scene('H.264', '11111111-2222-3333-4444-555555555555', 'by script.mp4').getStatus(),
         scene('H.264', '', 'out').getStatus(), scene('h.264', '', ''), scene('H.264', '11111111-2222', '')])");
    Questions answers;
    // The program was started in the folder of the project, and the next time it may be another one.
    std::filesystem::path const before = std::filesystem::current_path();
    std::filesystem::current_path(mFolder.Path());
    UTF16String const result =
        qelcore::console::CommandRegistry::Run(u"RWT.RunScript " + UTF8to16(mFolder / "test.js"));
    // Restored before the outputs are checked, so their paths must already be complete and no
    // longer depend on the current folder.
    std::filesystem::current_path(before);
    EXPECT_EQ(result, u"true,true,true,0,0,,");
    EXPECT_THAT(DescribeQueue(),
                ElementsAre("Scene: 1/2: Own -> first.mp4", "Scene: 1/2: Own -> Scene- 1-2.mp4", "Cut: Own -> Cut.mp4",
                            "Scene: 1/2: Own -> by script.mp4", "Scene: 1/2: Own -> Scene- 1-2_1.mp4"));
    for (auto const& output : RWTBatch::GetOutputs())
        EXPECT_THAT(UTF16to8(output->GetOutputPath()), testing::StartsWith(mFolder.Path()));
    EXPECT_EQ(UTF16to8(RWTBatch::GetOutputs().at(1)->GetOutputPath()), mFolder / "out/Scene- 1-2.mp4");
    // Nothing has been encoded yet, so the number is added because another output in the queue
    // already has that path.
    EXPECT_EQ(UTF16to8(RWTBatch::GetOutputs().at(4)->GetOutputPath()), mFolder / "out/Scene- 1-2_1.mp4");
}

TEST_F(AddProjects, ScriptsThatCannotAddThemSayWhy) {
    support::WriteFile(mFolder / "damaged.mlt", "<mlt><producer");
    support::WriteFile(mFolder / "own.epr",
                       "<preset version=\"1\" id=\"44444444-2222-3333-4444-555555555555\" "
                       "name=\"Own\" format=\"h264\"><video/><audio/></preset>");
    // The first two calls fail over the project and the third over a preset that was not written.
    // That last failure ends the script, and its text becomes the result of Run.
    support::WriteFile(mFolder / "test.js", "var folder = '" + mFolder.Path() + R"(/', queue = getFrontend();
        function add(project) { return queue.addCompToBatch(folder + project, folder + 'own.epr', ''); }
        [add('damaged.mlt'), add('gone.mlt')] + '\n' +
        queue.addCompToBatch(folder + 'damaged.mlt', folder + 'other.epr', ''))");
    Questions answers;
    std::vector<std::string> told;
    answers.Dialog([&](Dialog& dialog) {
        // The cast to a reference throws if another dialog comes up, so a wrong one cannot pass
        // unnoticed.
        for (auto const& [name, error] : dynamic_cast<FileErrorDialog&>(dialog).GetErrors().entries)
            told.push_back(UTF16to8(error.message));
        dialog.Close(1);
    });
    EXPECT_THAT(UTF16to8(qelcore::console::CommandRegistry::Run(u"RWT.RunScript " + UTF8to16(mFolder / "test.js"))),
                testing::HasSubstr("no preset that can be read in \"" + mFolder / "other.epr\""));
    // The list of errors may come only after the script has ended. It names two files, so the
    // third call, stopped by its preset, adds no entry for the damaged project.
    WaitFor([&] { return !told.empty(); });
    EXPECT_THAT(told, ElementsAre("The file damaged.mlt could not be imported. The file has no picture or sound that "
                                  "can be read.",
                                  "The file gone.mlt could not be imported. The file could not be found."));
}

// When the user prefers that the program does not read projects itself.
TEST_F(AddProjects, ComeOverTheLiveLink) {
    // Has to be set before the project is added, as it decides which way the project is read.
    RWTBatch::SetAllowNativeProjectLoadPreference(false);
    Questions answers;
    // Later is empty, so clicking it must not add it over this way either.
    answers.Dialog(Choose({u"Later", u"Trailer"}));
    Add({WriteShow()});
    EXPECT_THAT(DescribeQueue(), ElementsAre("Trailer: High Quality -> Trailer.mp4"));
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    EXPECT_EQ(RWTBatch::GetOutputs().at(0)->GetStatus(), RWTBatch::kStatus_Done);

    // Fetched once, it outlives its project and the program.
    std::filesystem::remove(mFolder / "show.kdenlive");
    // Once the first result is gone, the file checked at the end can come only from the encode
    // after the restart.
    std::filesystem::remove(mFolder / "Trailer.mp4");
    // The item is done, so without a reset the queue would have nothing to encode.
    RWTBatch::GetOutputs().at(0)->ResetStatus();
    Restart();
    ASSERT_EQ(RWTBatch::GetOutputs().size(), 1u);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    EXPECT_TRUE(std::filesystem::exists(mFolder / "Trailer.mp4"));

    // With the server gone, both commands must end in a message. Each answer is queued before its
    // command, since the box comes up while the command runs.
    tethrix::testhelp::SetServer(false);
    answers.Box(qelui::dialogs::messagebox::kOK);
    ASSERT_TRUE(RunCommand("File.AddFNKSequence"));
    answers.Box(qelui::dialogs::messagebox::kOK);
    ASSERT_TRUE(RunCommand("File.AddMGComposition"));
    EXPECT_EQ(
        answers.Seen().back().texts.front(),
        u"Could not connect to Marrowgate FX. Please verify that Marrowgate FX and Zorvane Tethrix components are "
        u"installed.");
}
