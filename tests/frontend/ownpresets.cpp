// The user's own presets: whatever he does, and whatever fails, rows and files tell the same.
#include <algorithm>
#include <chrono>
#include <filesystem>
#include <optional>
#include <random>
#include <thread>

#include "frontend/src/Commands/AddWatchFolderCmd.h"
#include "frontend/src/Commands/AddWatchFolderOutputCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Presets/PresetCommands.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/dialogs/ModalHook.h"
#include "tests/frontend/PresetBrowser.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"
#include "tests/support/FullDisk.h"
#include "tests/support/TestFolders.h"

using namespace RWT::Frontend;
using namespace EncoderHost;
using namespace qelui::controls;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
namespace fs = std::filesystem;
namespace box = qelui::dialogs::messagebox;

namespace {
constexpr int kReturnKey = 0x01000004, kEscapeKey = 0x01000000;
}  // namespace

// Tests act through the manager, the commands or simulated input, and then compare three things:
// the rows in memory, the preset files, and the tree file that says which row lies in which group.
class OwnPresets : public PresetBrowser {
protected:
    // A copy of the system's "Phone" that is renamed afterwards. These are two steps in the undo
    // list, so a test needs two undos to get rid of the preset. Null comes back when the manager
    // creates none.
    PresetRow Create(UTF16String const& name, PresetRow folder = nullptr) {
        PresetRow const row = Manager().DoCreateNewPreset(Find("Phone"), folder, false, false, false);
        if (row) Rename(row, name);
        return row;
    }
    // False means that the command did not succeed, as on a full disk.
    bool Rename(PresetRow row, UTF16String const& name) {
        return RWT::UIUtils::ExecuteAndPostCmd(new PresetUIItemRenamePresetCmd(row, name), RWT::ZDeed_RenamePreset);
    }
    // Without a parent the group goes to the top, directly into the folder of the user's presets.
    PresetRow Group(UTF16String const& name, PresetRow parent = nullptr) {
        return Manager().DoCreateGroupFolder(parent ? parent : Manager().GetUserPresetsFolder(), false, name);
    }
    void Select(PresetRows const& rows) { Tree().SelectRows({rows.begin(), rows.end()}); }
    // A failed ASSERT leaves just this helper, and the test that called it goes on. Where an undo
    // is expected to fail, call RunCommand instead.
    void Undo() { ASSERT_TRUE(RunCommand("Edit.Undo")); }
    void Redo() { ASSERT_TRUE(RunCommand("Edit.Redo")); }

    // The middle of the row in height: with index 3 and a row height of 20 it is (3 + 0.5) * 20 =
    // 70. The row's groups must be open, because a hidden row has a negative index, which becomes
    // a huge number here.
    PointF PointOf(PresetRow row) {
        unsigned const index = unsigned(Tree().GetOpenedRowIndex(row));
        return Tree().ContentToTree({20, (float(index) + 0.5f) * Tree().GetRowHeight()});
    }
    // The path may also be that of a folder. The target must be visible, as PointOf needs it, and
    // events run before the caller looks at the result.
    void DropFile(std::string const& path, PresetRow target) {
        qelui::datatransfer::OS_SendData data;
        data.PutFiles({::File(UTF8to16(path))}, {});
        User::DragFromOutside(data).Drop(Tree(), PointOf(target));
        RunEvents();
    }

    // With an output for each of these presets.
    static RWTBatch::IBatchItemGroupRef AddFilm(std::vector<IPresetRef> const& presets) {
        namespace BatchFactory = RWTBatch::BatchFactory;
        RWTBatch::IBatchItemGroupRef film;
        BatchFactory::CreateBatchItemGr(RWTBatch::CreateMediaSource(UTF8to16(support::PlainClip()), {}, {}, {}), film);
        // Outputs are in the order of the presets, so GetItemAt(0) belongs to the first one. They
        // are complete before the queue gets the film.
        for (IPresetRef const& preset : presets)
            film->AddItem(BatchFactory::CreateBatchItem(film, FindExporter(*preset), {}, preset));
        RWTBatch::GetBatchInstance()->AddItemGroup(film);
        RunEvents();
        return film;
    }

    // File names without their extension.
    static Lines Files() {
        // Whatever lies in the folder counts, so a file that a failed step left behind shows up as
        // well. The directory gives no certain order, hence the sorting.
        Lines names;
        for (auto const& entry : fs::directory_iterator(UTF16to8(RWTBatch::GetUserPresetsPath())))
            names.push_back(entry.path().stem().string());
        std::ranges::sort(names);
        return names;
    }

    // "Films/Web preset <id> <delivery folder>", in alphabetical order.
    Lines GetState() {
        // Two states are equal when the same rows lie in the same groups with the same IDs and
        // delivery folders. Tests compare these lists before and after a step, an undo or a
        // restart.
        Lines lines;
        Manager().GetUserPresetsFolder()->ForEachRow([&](PresetsUIItem& row) {
            // An alias whose preset is gone is an error in whatever state this is called, so it is
            // checked on the way.
            if (row.GetIsAlias()) EXPECT_TRUE(Manager().GetOriginItemForAlias(&row)) << UTF16to8(row.GetPresetName());
            std::string line = UTF16to8(row.GetPresetName());
            // The walk goes from the row outwards, so each name is put in front: "Web" becomes
            // "Films/Web", and then the name of the folder above comes before that.
            for (auto above = row.GetParentRow(); above; above = above->GetParentRow())
                line.insert(0, UTF16to8(static_cast<PresetsUIItem&>(*above).GetPresetName()) + "/");
            line += " " + std::to_string(row.GetItemType());
            // Groups have no preset, and one whose file cannot be read gives none either. Their
            // lines end with the type.
            if (auto const preset = row.GetIsFolder() ? IPresetRef() : row.GetProxyPreset().GetPreset())
                line += " " + UTF16to8(preset->GetUniqueID().AsString() + u" " + preset->GetDeliveryFolder());
            lines.push_back(line);
        });
        // After sorting, the order of rows within a group no longer counts. ExpectTreeFileAgrees
        // does look at the order.
        std::ranges::sort(lines);
        return lines;
    }
    // Checks both directions: each preset row must have a readable file with its ID and name, and
    // the folder may hold no file beyond those. Two rows that shared one file would name it twice
    // and fail too.
    void ExpectRowsAndFilesAgree() {
        Lines files;
        Manager().GetUserPresetsFolder()->ForEachRow([&](PresetsUIItem& row) {
            // Groups and aliases have no file of their own. The return leaves the lambda, so the
            // walk goes on with the next row.
            if (row.GetItemType() != PresetsUIItem::kItem_Preset) return;
            UTF16String const path = row.GetProxyPreset().GetPresetFilePath();
            // Read past the cache, since a cached preset would agree with its row even if the disk
            // held something else.
            auto const stored = FileBasedPresetHandler::ReadPresetFromFileNotCache(path);
            ASSERT_TRUE(stored) << UTF16to8(row.GetPresetName() + u" in " + path);
            EXPECT_EQ(stored->GetUniqueID(), row.GetProxyPreset().GetUniqueID());
            EXPECT_EQ(stored->GetName(), row.GetPresetName());
            files.push_back(fs::path(UTF16to8(path)).stem().string());
        });
        std::ranges::sort(files);
        EXPECT_EQ(files, Files());
    }
    // What the tree file holds, as "name type" of every row.
    void ExpectTreeFileAgrees() {
        // Saved first, so that the file is compared with the rows of this moment and not with
        // those of an earlier save.
        Manager().SaveTreeStructure();
        BE::XMLFile file;
        ASSERT_TRUE(ZKL::ResultSucceeded(
            file.Load(::File(PresetsUIManager::GetPresetTreeXMLDir().FullPath() + u"/PresetTree.xml"))));
        Lines stored, shown;
        // A std::function, because the lambda calls itself for the rows inside a group.
        std::function<void(BE::DataReader const&, std::string const&)> const read = [&](BE::DataReader const& list,
                                                                                        std::string const& place) {
            // The list ends at the first number that gives no record. A name is stored before the
            // rows below it, so stored.back() is still this record's own path when the next level
            // is read.
            for (unsigned number = 0; BE::DataReader const record = list.GetElement(number); ++number) {
                UTF16String name;
                record.ReadValue(ImmutableString("Name"), name);
                stored.push_back(place + UTF16to8(name));
                read(PresetsUIItem::GetSubList(record), stored.back() + "/");
            }
        };
        read(file.GetReader().OpenObject(ImmutableString("UserPresets")), {});
        Manager().GetUserPresetsFolder()->ForEachRow([&](PresetsUIItem& row) {
            std::string line = UTF16to8(row.GetPresetName());
            for (auto above = row.GetParentRow(); above; above = above->GetParentRow())
                line.insert(0, UTF16to8(static_cast<PresetsUIItem&>(*above).GetPresetName()) + "/");
            shown.push_back(line);
        });
        // Neither list is sorted: the file must have the rows in the order in which the tree walks
        // them.
        EXPECT_EQ(stored, shown);
    }
};

// One of the things that a user does to a row or into a group.
class RandomSteps : public OwnPresets {
protected:
    // DoSteps draws from a list of these, so an action that is listed twice comes twice as often.
    enum Action { kCreate, kRename, kChange, kGroup, kMove, kAlias, kDuplicate, kImport, kExport, kRemove };

    RandomSteps() {
        support::WriteFile(mElsewhere / "From elsewhere.epr", PresetText("a/b"));
        // Stands in for the user in front of a message box. Boxes with buttons of their own get
        // one of three answers by chance, so refusals are tried too. Others are agreed to, with
        // Yes where there is one and OK otherwise.
        mFormerHook = qelui::dialogs::SetModalHook([this](qelui::dialogs::ModalRun& run) -> std::optional<int> {
            // No step is expected to open a dialog of another kind. If one does, the program ends
            // here, as there is nobody to answer it.
            if (!run.box) std::abort();
            unsigned const choices[] = {box::kOK, box::kCancel, box::kThird};
            if (!run.box->ownButtons[0].empty()) return int(choices[Below(3)]);
            return int(run.box->buttons & box::kYes ? box::kYes : box::kOK);
        });
    }
    // The hook holds a pointer to this fixture, so it has to be replaced before the fixture is
    // gone.
    ~RandomSteps() override { qelui::dialogs::SetModalHook(mFormerHook); }

    // Gives 0 to count - 1. The count must not be 0: it is unsigned, so 0 - 1 would be the largest
    // number there is.
    std::size_t Below(std::size_t count) { return std::uniform_int_distribution<std::size_t>(0, count - 1)(mRandom); }

    void DoSteps(int count, std::vector<Action> const& actions);
    // Carries out one action with a row and a group that were drawn beforehand. Nothing is checked
    // here, as an action may well be refused: DoSteps finds out from the undo list whether it
    // became a step.
    void Do(Action action, PresetRow row, PresetRow group) {
        // Names that are awkward for files: two that differ in case alone, a slash, "..", a line
        // break, 300 characters, a leading dot, and one that a new group may have anyway.
        UTF16String const names[] = {u"Web",   u"web",     u"a/b", u"..",       u"two\nlines", UTF16String(300, u'x'),
                                     u"Größe", u".hidden", u"$$$", u"New Group"};
        UTF16String const name = names[Below(std::size(names))];
        switch (action) {
            case kCreate: Manager().DoCreateNewPreset(row, group, false, false, false); break;
            case kRename: Rename(row, name); break;
            // About half of the changes keep the name, so settings change without a rename as well
            // as together with one.
            case kChange: Change(row, Below(2) ? name : row->GetPresetName()); break;
            case kGroup: Group(name, group); break;
            case kMove:
                // The row is the system's "Phone" when the user has none of his own, and that one
                // is not to be moved.
                if (row->GetPresetType() != RWT::kPresetType_System)
                    RWT::UIUtils::ExecuteAndPostCmd(new PresetUIItemMoveCmd({row}, group), RWT::ZDeed_RenameGroup);
                break;
            // One alias of the drawn row and one of a system preset, both in a single step.
            case kAlias: Manager().DoCreateAlias({row, Find("Phone")}, group); break;
            case kDuplicate: Manager().DoCreateDuplicate({row}); break;
            case kImport: Manager().DoImportPreset(UTF8to16(mElsewhere / "From elsewhere.epr")); break;
            // The same row twice, so two files of one name meet within one export.
            case kExport: (void)Manager().DoExportPreset({row, row}, UTF8to16(mElsewhere.Path())); break;
            default: Select({row}); RunCommand("Edit.RemovePresets");
        }
    }
    void Change(PresetRow row, UTF16String const& name) {
        auto const preset = row->GetIsFolder() ? IPresetRef() : row->GetPreset();
        // A group has no preset to edit, and neither has a row whose file cannot be read.
        if (!preset) return;
        // The changes are made to a copy, which is then handed to the command. Changing the row's
        // own preset would alter the state before there is a step to undo.
        auto const changed = preset->Copy(false);
        changed->SetDeliveryFolder(UTF8to16("/tmp/" + std::to_string(Below(1000))));
        changed->SetName(name);
        RWT::UIUtils::ExecuteAndPostCmd(new PresetUIItemEditPresetCmd(row, changed), RWT::ZDeed_EditPreset);
    }

private:
    // With --gtest_shuffle and --gtest_repeat other things are done each time.
    std::mt19937 mRandom{20261223u + unsigned(testing::UnitTest::GetInstance()->random_seed())};
    support::TempFolder mElsewhere;
    qelui::dialogs::ModalHook mFormerHook;
};

// Does random steps and keeps a record of its own of what each one changed. The undo manager is
// then measured against this record: an undo must give the state before a step, a redo the state
// after it.
void RandomSteps::DoSteps(int count, std::vector<Action> const& actions) {
    auto& undoer = *Manager().GetUndoManager();
    std::vector<std::pair<Lines, Lines>> history;  // before and after each step
    // The first "done" entries of history can be undone, those behind them redone. A direction of
    // 0 means undo, 1 means redo, anything else a new action.
    std::size_t done = 0, undone = 0, direction = 2;
    // Stops at the first failure, because the steps after it would start from a state that is
    // already wrong.
    for (int step = 0; step < count && !HasFailure(); ++step) {
        PresetRows rows, groups{Manager().GetUserPresetsFolder()};
        groups.front()->ForEachRow([&](PresetsUIItem& row) {
            // The top folder has no parent and is nothing to rename or remove. As a target it is
            // in groups already.
            if (row.GetParentRow()) rows.push_back(&row);
            if (row.GetParentRow() && row.GetIsFolder()) groups.push_back(&row);
        });
        // At the beginning, or after everything was removed, a system preset takes the place of
        // the missing rows. Below needs at least one.
        if (rows.empty()) rows.push_back(Find("Phone"));
        Action const action = actions[Below(actions.size())];
        // People go several steps back before they go on.
        if (Below(4) == 0) direction = Below(6);
        // It is the own count that decides about an undo, not the manager: the list may hold steps
        // from before DoSteps, for which history has no entry. When there is nothing to undo or
        // redo, a new action is done instead.
        bool const isFull = Below(4) == 0, isUndo = direction == 0 && done > 0,
                   isRedo = direction == 1 && undoer.CouldRedoDeed();
        SCOPED_TRACE("step " + std::to_string(step) + ", action " + std::to_string(action) +
                     (isUndo   ? ", undo"
                      : isRedo ? ", redo"
                               : "") +
                     (isFull ? ", full disk" : ""));

        Lines const before = GetState();
        // The step that would be undone next. If it is the same one afterwards, nothing was
        // entered or taken back.
        auto const* const newest = undoer.CouldUndoDeed();
        auto const act = [&] {
            if (isUndo) return undoer.Undo();
            if (isRedo) return undoer.Redo();
            Do(action, rows[Below(rows.size())], groups[Below(groups.size())]);
        };
        {
            // The disk is full for the step alone. It has room again at the end of the block,
            // before the tree file is saved for the comparison.
            std::optional<support::FullDisk> disk;
            if (isFull) disk.emplace();
            act();
        }
        // The user makes room and tries it again.
        if (isFull && (isUndo || isRedo) && undoer.CouldUndoDeed() == newest) act();
        RunEvents();
        // Nine steps of ten go on without this, so that a step also meets what earlier ones have
        // left to be done.
        if (step % 10 == 0) Settle();

        Lines const after = GetState();
        if (isUndo) {
            // With done at 3, an undo must give history[2].first and leaves done at 2. A redo
            // after it must give history[2].second and puts done back to 3.
            EXPECT_EQ(after, history[--done].first);
            ++undone;
        } else if (isRedo) {
            EXPECT_EQ(after, history[done++].second);
        } else if (undoer.CouldUndoDeed() == newest) {
            // No step was entered: the action was refused, failed or changes no row, as an export.
            // Then the rows must be exactly what they were.
            EXPECT_EQ(after, before);
        } else {
            // A new step ends what could be redone. With five entries and done at 3, the last two
            // are dropped and the new one becomes the fourth, with done at 4.
            history.resize(done++);
            history.emplace_back(before, after);
        }
        ExpectRowsAndFilesAgree();
        ExpectTreeFileAgrees();
    }
    // Without a single undo the run would have shown little, so that counts as a failure.
    EXPECT_GT(undone, 0u);
}

TEST_F(RandomSteps, LeaveRowsFilesAndTreeFileInAgreement) {
    DoSteps(300, {kCreate, kRename, kChange, kGroup, kMove, kAlias, kDuplicate, kImport, kExport, kRemove});
    Lines const before = GetState();
    EXPECT_FALSE(before.empty());
    // After the restart the rows come from the files alone, so whatever was kept just in memory is
    // missing from the second state.
    StartAgain();
    EXPECT_EQ(GetState(), before);
    ExpectRowsAndFilesAgree();
}

// Their files are called "Web", "Web_1" and so on, and change these names among each other when they come back.
TEST_F(RandomSteps, BringBackEachOfManyWithTheSameName) {
    PresetRow const favourites = Group(u"Favourites");
    // Four presets of one name, each in its own new group and with an alias in Favourites. Change
    // gives each a random delivery folder, which GetState shows, so settings that come back in the
    // wrong row are likely to be noticed.
    for (int number = 0; number < 4; ++number) {
        PresetRow const preset = Create(u"Web", Group(u"Films"));
        Change(preset, preset->GetPresetName());
        Manager().DoCreateAlias({preset}, favourites);
    }
    // Half of the new actions are removals. What was set up above is not in the history of
    // DoSteps, so its undos stop before it.
    DoSteps(150, {kAlias, kMove, kRemove, kRemove});
}

TEST_F(OwnPresets, ANameIsEditedInItsRow) {
    PresetRow const row = Create(u"Web");
    Guid const id = row->GetPreset()->GetUniqueID();
    EXPECT_EQ(row->GetPreset()->GetComment(), u"") << "it is no longer the system's";
    Manager().DoCreateAlias({row}, Group(u"Films"));
    // A key of 0 means that the edit ends with a click on the row "Films" and not with the
    // keyboard. Either way the field must be gone before anything is checked.
    auto const edit = [&](UTF16String const& text, int key) {
        StartRename(row);
        User::Type(*FieldWithFocus(), text);
        key ? User::Press(key) : User::ClickRow(Tree(), Find("Films"));
        WaitFor([] { return !FieldWithFocus(); });
    };
    struct {
        UTF16String typed;
        int key;
        std::string name, file;
    } const cases[] = {
        {u"TV", kReturnKey, "TV", "TV"},
        {u"never", kEscapeKey, "TV", "TV"},
        {u"", kReturnKey, "TV", "TV"},
        {u"16/9 ..", kReturnKey, "16/9 ..", "16-9 .."},
        {u"tv", kReturnKey, "tv", "tv"},
        {UTF16String(300, u'x'), kReturnKey, std::string(300, 'x'), std::string(80, 'x')},
    };
    // The cases build on each other: each starts with the name that the one before left. So Escape
    // and an empty text are expected to leave "TV". The row keeps the full name, while in the
    // file's name a slash becomes a dash and 300 characters become 80.
    for (auto const& [typed, key, name, file] : cases) {
        edit(typed, key);
        EXPECT_EQ(UTF16to8(row->GetPresetName()), name);
        // Exactly one file: a rename may not leave the old one behind, also when just the case
        // changes.
        EXPECT_THAT(Files(), ElementsAre(file));
        EXPECT_EQ(row->GetPreset()->GetUniqueID(), id);
        EXPECT_TRUE(Find(name + " (Alias)"));
    }
    // Takes back the name of 300 characters, the last case, so the row is "tv" again, and its
    // alias with it.
    Undo();
    EXPECT_THAT(Files(), ElementsAre("tv"));
    EXPECT_TRUE(Find("tv (Alias)"));

    // A click on another row ends the edit, and that row is meant next.
    edit(u"Clicked away", 0);
    WaitFor([] { return Files() == Lines{"Clicked away"}; });
    EXPECT_EQ(Tree().GetSingleSelectedFolder(), Find("Films"));
    Undo();

    // A button takes no focus, and what is typed counts all the same.
    StartRename(row);
    User::Type(*FieldWithFocus(), u"Typed");
    // The command has to finish the open edit first, or the copy would be named after "tv". That
    // makes two steps, a rename and a duplicate, and therefore two undos below.
    ASSERT_TRUE(RunCommand("Edit.DuplicatePresets"));
    EXPECT_THAT(Files(), ElementsAre("Typed", "Typed Copy"));
    Undo();
    Undo();

    // On a full disk the old one is still there, and the user is told.
    Answers answers;
    answers.Box(box::kOK);
    {
        support::FullDisk const disk;
        // The row must go on under its old name, with its file unharmed, and exactly one box may
        // appear.
        EXPECT_FALSE(Rename(row, u"Lost"));
    }
    EXPECT_EQ(answers.Seen().size(), 1u);
    EXPECT_EQ(row->GetPresetName(), u"tv");
    ExpectRowsAndFilesAgree();

    // Who ends the program has not taken it back.
    StartRename(row);
    User::Type(*FieldWithFocus(), u"At the end");
    // The field is still open when the program ends, and the typed name has to reach the disk all
    // the same.
    StartAgain();
    EXPECT_TRUE(Find("At the end"));
    ExpectRowsAndFilesAgree();
}

TEST_F(OwnPresets, ANewOneIsThereWhenItsSettingsAreAccepted) {
    auto const create = [&](char const* button) {
        Answers answers;
        answers.Dialog([&](UI_Dialog& dialog) {
            // The file is there while the dialog is still open, under a name for the time being.
            // Cancel must therefore take it away again, and may leave no step in the undo list.
            EXPECT_THAT(Files(), ElementsAre("New Preset"));
            User::Type(*dialog.GetNodeForID("UI_TextEdit_Name"), u"Mine");
            User::Click(*dialog.GetTypedControlForID<UI_TextButton>(button));
        });
        RunCommand("Preset.CreatePreset");
        Settle();
    };
    create("UI_TextButton_Cancel");
    EXPECT_THAT(Files(), IsEmpty());
    EXPECT_FALSE(Find("New Preset") || Find("Mine"));
    EXPECT_FALSE(AskCommand("Edit.Undo").enabled);
    // The search does not match "Mine", yet the new row has to be shown once it is accepted.
    Search(u"phone");
    create("UI_TextButton_OK");
    EXPECT_THAT(Files(), ElementsAre("Mine"));
    EXPECT_THAT(Shown(), Contains("  Mine"));
    ExpectRowsAndFilesAgree();
    // Creating it and naming it in the dialog count as one step here, unlike in the helper Create.
    Undo();
    EXPECT_THAT(Files(), IsEmpty());
    Redo();
    EXPECT_THAT(Files(), ElementsAre("Mine"));

    // Somebody deletes the file while the user looks at it.
    Answers answers;
    answers.Dialog([&](UI_Dialog& dialog) {
        // The row vanishes under the open dialog. OK must then write the preset anew under the
        // typed name and not lose what the user has entered.
        fs::remove(File("Mine"));
        ListsChanged();
        EXPECT_FALSE(Find("Mine"));
        User::Type(*dialog.GetNodeForID("UI_TextEdit_Name"), u"Still mine");
        User::Click(*dialog.GetTypedControlForID<UI_TextButton>("UI_TextButton_OK"));
    });
    ASSERT_TRUE(RunCommand("Preset.EditPreset"));
    EXPECT_THAT(Files(), ElementsAre("Still mine"));
    ExpectRowsAndFilesAgree();
}

TEST_F(OwnPresets, ANewOneTakesTheFormatThatIsChosen) {
    UTF16String chosen;
    Answers answers;
    answers.Dialog([&](UI_Dialog& dialog) {
        User::Type(*dialog.GetNodeForID("UI_TextEdit_Name"), u"Mine");
        auto& formats = *dialog.GetTypedControlForID<UI_Popup>("UI_Popup_Format");
        // Picks a format other than the preselected one, else the test would pass without any
        // change.
        User::Pick(formats, formats.GetValue() == 0 ? 1 : 0);
        chosen = formats.GetItemString(formats.GetValue());
        User::Click(*dialog.GetNodeForID("UI_TextButton_OK"));
    });
    RunCommand("Preset.CreatePreset");
    Settle();
    EXPECT_THAT(Files(), ElementsAre("Mine"));
    EXPECT_EQ(Find("Mine")->GetText(kPresetColumn_Format), chosen);
    EXPECT_EQ(Find("Mine")->GetPreset()->GetComment(), u"") << "it says what a preset of the system is good for";
    ExpectRowsAndFilesAgree();
    Undo();
    EXPECT_THAT(Files(), IsEmpty());
}

TEST_F(OwnPresets, ThoseOfTheSystemCanOnlyBeLookedAt) {
    Select({Find("Phone")});
    EXPECT_FALSE(AskCommand("Preset.Rename").enabled || AskCommand("Edit.RemovePresets").enabled);
    Answers answers;
    answers.Dialog([](UI_Dialog& dialog) {
        // The test relies on User::Click throwing when a control cannot be used. That is how it
        // sees that the fields are locked.
        for (char const* id : {"UI_TextEdit_Name", "UI_Popup_Format", "UI_Checkbox_Video", "UI_Checkbox_Deliver"})
            EXPECT_THROW(User::Click(*dialog.GetNodeForID(id)), std::runtime_error) << id;
        EXPECT_THROW(User::Click(*dialog.GetNodeForID("video.size")), std::runtime_error);
        EXPECT_FALSE(dialog.GetNodeForID("UI_TextButton_OK")->UI_IsShown());
        User::Click(*dialog.GetNodeForID("UI_TextButton_Cancel"));
    });
    ASSERT_TRUE(RunCommand("Preset.EditPreset"));
    EXPECT_EQ(answers.Seen().size(), 1u);
    // Looking at a preset is no step.
    EXPECT_FALSE(AskCommand("Edit.Undo").enabled);
}

TEST_F(OwnPresets, FilesAreImportedUnderTheirNames) {
    support::TempFolder folder;
    // The text says "a/b" in all files made from it, so the cases show when the file's name wins:
    // "a-b" is how "a/b" is written as a file and keeps the slash, "a-b_7" becomes "a/b_7", and
    // "Mine" replaces the name altogether.
    std::string const whole = PresetText("a/b");
    struct {
        char const* file;
        std::string text;
        char const* name;    // null: it is no preset
        char const* reason;  // the user reads it, with the name of the file
    } const cases[] = {
        {"a-b.epr", whole, "a/b", nullptr},
        {"a-b_7.epr", whole, "a/b_7", nullptr},
        {"Mine.epr", whole, "Mine", nullptr},
        {"half.epr", whole.substr(0, whole.size() / 2), nullptr, "valid Preset file"},
        {"huge.epr", std::string(5'000'000, ' ') + whole, nullptr, "valid Preset file"},
        {"empty.epr", "", nullptr, "valid Preset file"},
        {"away.epr", PresetText("away", {}, Guid::CreateUnique(), " deliverTo=\"../away\""), "away", "\"../away\""},
    };
    PresetRow const group = Group(u"Films");
    Answers answers;
    std::vector<::File> files;
    for (auto const& [file, text, name, reason] : cases) {
        support::WriteFile(folder / file, text);
        files.emplace_back(UTF8to16(folder / file));
    }
    answers.Files(files);
    // One OK for each box, which makes four: three files that are no presets, and "away", which is
    // imported but loses its delivery folder.
    for (auto const& [file, text, name, reason] : cases)
        if (reason) answers.Box(box::kOK);
    Select({group});
    ASSERT_TRUE(RunCommand("Preset.Import"));
    // Seen().at(0) is the file dialog, so the first box is number 1. The boxes must come in the
    // order of the files.
    std::size_t boxes = 0;
    for (auto const& [file, text, name, reason] : cases) {
        if (name) EXPECT_EQ(PlaceOf(name), "User Presets & Groups/Films") << name;
        if (reason)
            EXPECT_THAT(UTF16to8(answers.Seen().at(++boxes).texts.at(0)),
                        testing::AllOf(testing::StartsWith(file), HasSubstr(reason)));
    }
    EXPECT_EQ(answers.Seen().size(), boxes + 1);
    // The four that have a name in the table. The three refused files leave nothing in the folder.
    EXPECT_EQ(Files().size(), 4u);
    EXPECT_EQ(Find("away")->GetPreset()->GetDeliveryFolder(), u"") << "it is another place wherever one starts";
    ExpectRowsAndFilesAgree();
    // The whole import is one step, however many files it had.
    Undo();
    EXPECT_THAT(Files(), IsEmpty());
}

TEST_F(OwnPresets, AnExportAsksAboutFilesThatAreThere) {
    PresetRow const group = Group(u"Films");
    for (char16_t const* name : {u"a", u"b", u"c"}) Create(name, group);
    support::TempFolder folder;
    for (char const* name : {"a", "b"}) support::WriteFile(folder / name + ".epr", "old");
    // Besides the boxes there is the folder dialog, hence one more than there are buttons.
    auto const exportGroup = [&](std::initializer_list<unsigned> buttons, bool forAll) {
        Answers answers;
        answers.Folder(Dir(UTF8to16(folder.Path())));
        for (unsigned const button : buttons) answers.Box(button, forAll);
        Select({group});
        RunCommand("Preset.Export");
        EXPECT_EQ(answers.Seen().size(), buttons.size() + 1);
    };
    auto const isOld = [&](char const* name) { return support::ReadFile(folder / name) == "old"; };
    // Cancel leaves a.epr alone, the third button writes b beside the old file as b_1.epr, and c
    // is written without a question because nothing is in its way.
    exportGroup({box::kCancel, box::kThird}, false);
    EXPECT_TRUE(isOld("a.epr") && isOld("b.epr"));
    EXPECT_TRUE(fs::exists(folder / "b_1.epr") && fs::exists(folder / "c.epr"));
    {
        // A disk that takes nothing costs no file.
        support::FullDisk const disk;
        // One answer for all settles every file that is there, as the call after this block shows.
        // The second box is the one that comes with the full disk. The old files must outlive the
        // attempt.
        exportGroup({box::kOK, box::kOK}, true);
    }
    EXPECT_TRUE(isOld("a.epr") && isOld("b.epr"));
    exportGroup({box::kOK}, true);
    EXPECT_FALSE(isOld("a.epr") || isOld("b.epr"));

    // What another installation reads.
    auto const preset = FileBasedPresetHandler::ReadPresetFromFileNotCache(UTF8to16(folder / "a.epr"));
    ASSERT_TRUE(preset);
    EXPECT_EQ(preset->GetName(), u"a");
    // The preset lay in "Films" here, but a group of this installation means nothing in another,
    // so the exported file does not name it.
    EXPECT_EQ(preset->GetFolderDisplayPath(), u"");
}

TEST_F(OwnPresets, CopiesAndRenamesByHandAreUnderstood) {
    PresetRow const row = Create(u"Web", Group(u"Films"));
    Guid const id = row->GetPreset()->GetUniqueID();
    // Now two files have the same ID inside. One preset must get a new one, and it has to be the
    // copy, as rows and groups refer to the preset by its ID.
    StartAgain([] { fs::copy_file(File("Web"), File("A copy")); });
    // The older one stays what it is.
    ExpectRowsAndFilesAgree();
    EXPECT_THAT(Files(), ElementsAre("A copy", "Web"));
    EXPECT_EQ(Find("Web")->GetProxyPreset().GetUniqueID(), id);

    // As after a crash between the two steps of a rename.
    StartAgain([] { fs::rename(File("Web"), File("Other")); });
    Lines places;
    Manager().GetUserPresetsFolder()->ForEachRow([&](PresetsUIItem& item) {
        if (item.GetProxyPreset().GetUniqueID() == id)
            places.push_back(UTF16to8(item.GetPresetsUIItemParentRow()->GetPresetName()));
    });
    EXPECT_THAT(places, ElementsAre("Films"));
    ExpectRowsAndFilesAgree();
}

// A sync service or another program has put another one into its file.
TEST_F(OwnPresets, OneThatWasReplacedComesBackBesideTheOther) {
    PresetRow const row = Create(u"Web");
    // Another preset now lies in the file that the row calls its own. Both must end up with a row
    // and a file.
    support::WriteFile(File("Web"), PresetText("other"));
    Resume();
    Settle();
    ExpectRowsAndFilesAgree();
    // The two undos take back the two steps of Create, and the redo brings the first of them back.
    // None of this may touch the preset that came from outside.
    for (char const* const step : {"Edit.Undo", "Edit.Undo", "Edit.Redo"}) {
        RunCommand(step);
        Settle();
        ExpectRowsAndFilesAgree();
        EXPECT_TRUE(Find("other"));
    }
    EXPECT_TRUE(row->IsInItsParent());
}

TEST_F(OwnPresets, RowsAndFilesAreDroppedIntoGroups) {
    PresetRow const films = Group(u"Films"), inner = Group(u"Inner", films), web = Create(u"Web");
    // PointOf finds open rows only, and Inner lies within Films.
    ExpandAll();
    auto const drag = [&](PresetRow row, PresetRow target) {
        Select({row});
        int effect = 0;
        // Drop returns what came of it: 4 where a preset of the user was moved, 8 where an alias
        // was made of one of the system, and 0 where nothing happened.
        User::DragRows(Tree(), [&](User::Drag& drag) { effect = drag.Drop(Tree(), PointOf(target)); });
        RunEvents();
        return effect;
    };
    EXPECT_EQ(drag(web, films), 4);
    EXPECT_EQ(PlaceOf("Web"), "User Presets & Groups/Films");
    drag(web, films);  // it is there already, which is no step
    // Were the second drag a step of its own, this undo would leave Web in Films. Instead it is
    // back where it was before the first one.
    Undo();
    EXPECT_EQ(PlaceOf("Web"), "User Presets & Groups/Films/Inner");
    Redo();
    // Inner is a part of Films, so the move would cut both off from the tree.
    EXPECT_EQ(drag(films, inner), 0);  // not into itself
    EXPECT_EQ(PlaceOf("Films"), "User Presets & Groups");
    EXPECT_EQ(drag(Find("WAV 44.1 kHz 16-bit"), inner), 8);
    EXPECT_EQ(PlaceOf("WAV 44.1 kHz 16-bit (Alias)"), "User Presets & Groups/Films/Inner");
    // The first undo takes away the alias, the second the move of Web. The refused drag in between
    // must have left no step.
    Undo();
    Undo();
    EXPECT_EQ(PlaceOf("Web"), "User Presets & Groups/Films/Inner");

    support::TempFolder folder;
    support::WriteFile(folder / "New.epr", PresetText("New"));
    // The folder itself is dropped, and the preset file in it has to be found.
    DropFile(folder.Path(), inner);
    EXPECT_EQ(PlaceOf("New"), "User Presets & Groups/Films/Inner");
}

// Else the next command means something that nobody sees, and a preset's file is gone with it.
TEST_F(OwnPresets, WhatIsSelectedIsInSight) {
    PresetRow const films = Group(u"Films"), web = Create(u"Web");
    // Something must be selected, and none of it may lie in a closed group or be hidden otherwise:
    // such rows have a negative index.
    auto const isInSight = [this] {
        auto const& rows = Tree().GetSelectedRows();
        return !rows.empty() &&
               std::ranges::all_of(rows, [this](auto const& row) { return Tree().GetOpenedRowIndex(row) >= 0; });
    };
    auto const drop = [&](char const* dragged) {
        Manager().DoSelectItems({Find(dragged)});
        User::DragRows(Tree(), [&](User::Drag& drag) { drag.Drop(Tree(), PointOf(films)); });
    };
    struct {
        char const* what;
        std::function<void()> act;
    } const steps[] = {
        {"a move", [&] { drop("Web"); }},
        {"an alias", [&] { drop("Phone"); }},
        {"a duplicate", [&] { Select({films}), RunCommand("Edit.DuplicatePresets"); }},
        {"a removal", [&] { Select({web}), RunCommand("Edit.RemovePresets"), Undo(), Redo(), Undo(); }},
    };
    for (auto const& [what, act] : steps) {
        // Closed first, so that the step itself has to bring its result into sight. Closing the
        // groups again afterwards must move the selection to a row that can still be seen.
        RunCommand("Preset.CollapseAll");
        act();
        EXPECT_TRUE(isInSight()) << what;
        RunCommand("Preset.CollapseAll");
        EXPECT_TRUE(isInSight()) << what << ", closed";
    }
    // Clearing the search shows the tree as before, and the row chosen meanwhile has to stay
    // selected and visible in it.
    Search(u"web");
    Select({web});
    Search(u"");
    EXPECT_TRUE(isInSight());
    EXPECT_TRUE(Tree().IsRowSelected(web));
}

TEST_F(OwnPresets, OneThatCannotBeReadDoesNothingInSilence) {
    Create(u"Web");
    // The row is still in the tree after the restart, but its file is empty and gives no preset.
    StartAgain([] { support::WriteFile(File("Web"), ""); });
    auto const film = AddFilm({Find("Phone")->GetPreset()});
    // A film is selected in the queue so that Preset.Apply has something to work on. It must still
    // have its one output at the end.
    auto& queue = *FindQueueTree(*OpenPanel(sPanelTabType_Queue.c_str()));
    queue.SelectRow(queue.GetTopLevelRows().front(), true);
    support::TempFolder folder;
    for (char const* const command : {"Preset.Apply", "Edit.DuplicatePresets", "Preset.Export"}) {
        Answers answers;
        bool const isExport = command == std::string("Preset.Export");
        if (isExport) answers.Files({::File(UTF8to16(folder / "Web.epr"))});
        answers.Box(box::kOK);
        Select({Find("Web")});
        RunCommand(command);
        Settle();
        // The user is told once per command. An export has asked for a file before that, which
        // makes two.
        EXPECT_EQ(answers.Seen().size(), isExport ? 2u : 1u) << command;
        EXPECT_THAT(Files(), ElementsAre("Web")) << command;
    }
    EXPECT_EQ(film->GetItemCount(), 1u);
}

TEST_F(OwnPresets, WhoRemovesOneThatTheQueueUsesIsAsked) {
    PresetRow const row = Create(u"Web");
    // Dropping a film on a preset's row puts the film into the queue with an output for that
    // preset.
    DropFile(support::MakeClip("tone.wav", {"-f", "lavfi", "-i", "sine=d=1"}), row);
    auto const queue = RWTBatch::GetBatchInstance();
    ASSERT_EQ(queue->GetItemGroupCount(), 1u);
    Guid const id = row->GetProxyPreset().GetUniqueID();
    EXPECT_EQ(queue->GetItemGroupAt(0)->GetItemAt(0)->GetPreset()->GetUniqueID(), id);
    // Outputs know a preset by its ID, and a rename keeps that, so the questions below must still
    // come.
    Rename(row, u"TV");  // it is still the same
    support::TempFolder watched;
    OpenPanel(sPanelTabType_WatchFolders.c_str());
    AddWatchFolders({Dir(UTF8to16(watched.Path()))});
    auto const folder = GetWatchFolderManagerRef()->GetFolder(0);
    AddWatchFolderOutputs({folder->GetGuid()}, {id});
    // Whether the queue's output and the watch folder's last output still have this preset. Both
    // must give the same answer, as a removal or its undo concerns the two together.
    auto const isUsed = [&] {
        RWT::RWTWatchFolder::WatchFolderOutput output;
        EXPECT_TRUE(folder->GetOutput(folder->GetOutputCount() - 1, output));
        bool const byQueue = queue->GetItemGroupAt(0)->GetItemAt(0)->GetPreset()->GetUniqueID() == id;
        EXPECT_EQ(output.preset->GetUniqueID() == id, byQueue);
        return byQueue;
    };

    Answers answers;
    // Three answers for three removals: the first is refused, the second goes through, and the
    // third is for the group that holds the preset.
    answers.Box(box::kNo);
    answers.Box(box::kYes);
    answers.Box(box::kYes);
    auto const remove = [&](PresetRow selected, bool isThere) {
        Select({selected});
        ASSERT_TRUE(RunCommand("Edit.RemovePresets"));
        RunEvents();
        EXPECT_EQ(Find("TV") != nullptr, isThere);
        EXPECT_EQ(isUsed(), isThere);
    };
    remove(row, true);
    remove(row, false);
    // The outputs must get the preset back along with the row. Otherwise nobody would use it at
    // the next removal, and the third box would not come.
    Undo();
    // Also when it lies in a group.
    PresetRow const films = Group(u"Films");
    Manager().DoMovePresetsUIItems({row}, {films});
    remove(films, false);
    Undo();
    EXPECT_TRUE(isUsed());
    EXPECT_EQ(answers.Seen().size(), 3u);
}

// It came by itself after the steps that are undone.
TEST_F(OwnPresets, AFilmOfAWatchFolderKeepsItsSettingsWhenUndoTakesThePresetAway) {
    IPresetRef const preset = Create(u"Web")->GetPreset();
    auto const film = AddFilm({preset});
    // Two undos, as Create makes two steps. The film was put into the queue without one, so it
    // stays, and its output needs the settings although no preset file is left.
    for (int step = 0; step < 2; ++step) Undo();
    EXPECT_THAT(Files(), IsEmpty());
    EXPECT_TRUE(HaveSameContent(*film->GetItemAt(0)->GetPreset(), *preset));
}

// A sync service has, for example. What the user does next has nothing to do with it.
TEST_F(OwnPresets, OutputsKeepTheirSettingsWhenSomebodyDeletesTheFileOfTheirPreset) {
    for (char const* const command : {"Edit.DuplicatePresets", "Edit.RemovePresets"}) {
        PresetRow const other = Create(u"Other");
        IPresetRef const preset = Create(u"Web")->GetPreset();
        auto const film = AddFilm({preset, other->GetPreset()});
        // No ListsChanged follows, so nothing in the test tells the program about it before the
        // command runs. The command concerns "Other" alone, and the output of "Web" may not be
        // given a default.
        fs::remove(File("Web"));
        Answers answers;
        answers.Box(box::kYes);  // the other one may go, and its output gets the default
        Select({other});
        ASSERT_TRUE(RunCommand(command));
        Settle();
        EXPECT_TRUE(HaveSameContent(*film->GetItemAt(0)->GetPreset(), *preset)) << command;
    }
}

// A worker reads them in portions, and knows of each what it was at the beginning.
TEST_F(OwnPresets, OneThatIsMovedWhileAllAreReadStaysWhereItIsPut) {
    // Numbers of two digits, so 59 comes last by name as well, behind 49 others, and is not among
    // the first that are read.
    constexpr int kFirst = 10, kLast = 59;
    for (int number = kFirst; number <= kLast; ++number) Write(std::to_string(number));
    ListsChanged();
    PresetRow const films = Group(u"Films"), last = Find(std::to_string(kLast));
    Settle();
    Manager().ReadPresetsAnew();
    std::this_thread::sleep_for(std::chrono::milliseconds(300));  // the second portion waits for this thread
    // The worker has noted the old place of this preset. When its portion arrives, it must not put
    // the row back there.
    Manager().DoMovePresetsUIItems({last}, {films});
    Settle();
    EXPECT_EQ(last->GetPresetsUIItemParentRow(), films);
}

TEST_F(OwnPresets, GroupsAreDuplicatedAndRemovedWhole) {
    PresetRow const films = Group(u"Films");
    Manager().DoCreateAlias({Create(u"Web", Group(u"Inner", films))}, Group(u"Favourites"));
    Lines const before = GetState();
    Select({films});
    ASSERT_TRUE(RunCommand("Edit.DuplicatePresets"));
    // The copies of groups and presets alike are named "Copy", on each level. The alias in
    // Favourites still belongs to the first Web, and the whole is undone in one step.
    EXPECT_EQ(PlaceOf("Web Copy"), "User Presets & Groups/Films Copy/Inner Copy");
    EXPECT_EQ(Tree().GetSingleSelectedFolder(), Find("Films Copy"));
    EXPECT_THAT(Files(), ElementsAre("Web", "Web Copy"));
    Undo();
    EXPECT_EQ(GetState(), before);
    // It looks empty while a search hides what is in it.
    Search(u"no such preset");
    Select({films});
    {
        Answers answers;
        answers.Box(box::kNo);
        ASSERT_TRUE(RunCommand("Edit.RemovePresets"));
        EXPECT_EQ(answers.Seen().size(), 1u);
        EXPECT_THAT(Files(), ElementsAre("Web"));
    }
    Search(u"");
    Select({films});
    ASSERT_TRUE(RunCommand("Edit.RemovePresets"));
    EXPECT_THAT(Files(), IsEmpty());
    // The alias lies in another group that was not removed, but it cannot stay without its preset.
    EXPECT_FALSE(Find("Web (Alias)"));
    // It cannot come back while the disk is full, and then it can.
    {
        Answers answers;
        answers.Box(box::kOK);
        support::FullDisk const disk;
        // Called directly, because the helper Undo would count the expected failure against the
        // test.
        RunCommand("Edit.Undo");
        EXPECT_EQ(answers.Seen().size(), 1u);
        EXPECT_FALSE(Find("Web"));
    }
    // The failed undo must have kept its step and left nothing half done, so that the second try
    // brings back groups, preset and alias.
    Undo();
    EXPECT_EQ(GetState(), before);
    ExpectRowsAndFilesAgree();
}
