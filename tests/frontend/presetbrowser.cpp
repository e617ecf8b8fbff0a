// The preset browser: what the user finds in it, and what stays of it.
#include <gmock/gmock.h>
#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <regex>

#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Panels/TextEditSearch.h"
#include "frontend/src/Presets/PresetDragDropData.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "tests/frontend/PresetBrowser.h"
#include "tests/support/Clips.h"

using namespace RWT::Frontend;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsSupersetOf;
using testing::Not;
using Lines = std::vector<std::string>;
namespace fs = std::filesystem;

namespace {
// The ampersand is escaped because this text is put into the XML of preset files; the tree shows
// the same group as "User Presets & Groups". The closing slash lets a test append group names
// directly.
std::string const kUser = "User Presets &amp; Groups/";

// Joins the texts of a row from the format column to the last one, as in "H.264 | up to 1280x720 |
// ...". The name is not among them, so an alias and its original can be compared as equal.
std::string Columns(PresetsUIItem const& row) {
    std::string text;
    // No separator is written while the text is still empty, so an empty format leaves no leading
    // " | ".
    for (unsigned column = kPresetColumn_Format; column < kPresetColumnCount; ++column)
        text += (text.empty() ? "" : " | ") + UTF16to8(row.GetText(PresetColumn(column)));
    return text;
}
}  // namespace

TEST_F(PresetBrowser, PresetsStandInTheirGroupsWithWhatTheyAre) {
    // Each level of depth is two spaces. ElementsAre demands these rows and no others, in this
    // order, so it also checks that the groups under System Presets start closed.
    EXPECT_THAT(Shown(),
                ElementsAre("User Presets & Groups", "System Presets", "  Audio Only", "  Broadcast", "  Camera",
                            "  Cinema", "  Devices", "  DVD & Blu-ray", "  Image Sequence", "  Other", "  Web Video"));
    // Shown lists what is visible, so the groups have to be open before deeper rows can be
    // expected.
    ExpandAll();
    EXPECT_THAT(Shown(),
                IsSupersetOf({"    HD TV", "      1080p 25 ProRes 422 HQ", "      Phone", "    High Quality"}));

    // The column texts are beginnings, not whole rows: they stop before the comment, and for "High
    // Quality" already before the rate. The tool tips are fragments that may stand anywhere.
    struct {
        char const* name;
        char const* columns;
        char const* toolTip;
    } const cases[] = {
        {"Phone", "H.264 | up to 1280x720 | Based on source  | 3 Mbps | ", "Phone\nVideo: "},
        {"1080p 25 ProRes 422 HQ", "QuickTime | 1920x1080 | 25 fps | - | ", "\nAudio: "},
        {"WAV 44.1 kHz 16-bit", "WAV Audio | - | 44.1 kHz | - | ", "\nAudio: "},
        {"High Quality", "H.264 | Based on source  | Based on source  | ", "\nComment: "},
    };
    for (auto const& [name, columns, toolTip] : cases) {
        EXPECT_THAT(Columns(*Find(name)), testing::StartsWith(columns)) << name;
        EXPECT_THAT(UTF16to8(Find(name)->GetToolTipString()), HasSubstr(toolTip)) << name;
    }
}

// The group path stored in a preset file decides where its row goes, and missing groups are made
// on the way.
TEST_F(PresetBrowser, GroupsComeFromThePathsOfPresets) {
    Write("a", kUser + "Web/Films");
    Write("b", kUser + "Web");
    // This path does not begin with the user's root group. Like the preset without a path below,
    // it lands directly in that root instead of creating "Somewhere".
    Write("c", "Somewhere/Else");
    Write("d");
    ListsChanged();
    EXPECT_EQ(PlaceOf("a"), "User Presets & Groups/Web/Films");
    EXPECT_EQ(PlaceOf("b"), "User Presets & Groups/Web");
    EXPECT_EQ(PlaceOf("c"), "User Presets & Groups");
    EXPECT_EQ(PlaceOf("d"), "User Presets & Groups");

    // A name that looks like two groups stays one.
    PresetRow const group = Manager().CreateAndAddFolderItem(Find("Web"), u"16/9", {}, true, false);
    EXPECT_EQ(group->GetPresetName(), u"16/9");
    // The part up to the first slash is the root group as displayed. It is cut off because kUser
    // supplies the same root in its escaped form: "root/Web/x" leaves "Web/x".
    UTF16String const path = group->GetProxyPreset().GetFolderDisplayPath();
    support::WriteFile(File("e"), PresetText("e", kUser + UTF16to8(path.substr(path.find(u'/') + 1))));
    ListsChanged();
    EXPECT_EQ(PlaceOf("e"), "User Presets & Groups/Web/16/9");

    // A group that is gone takes no presets.
    Manager().DoRemovePresetsUIItems({Find("Films")}, false);
    // Names the group that was just removed, so a live group must stand at that path again for the
    // preset to be found there.
    Write("f", kUser + "Web/Films");
    ListsChanged();
    EXPECT_EQ(PlaceOf("f"), "User Presets & Groups/Web/Films");
}

TEST_F(PresetBrowser, SearchLooksInAllColumnsAndLeavesNothingBehind) {
    // A group of the user stays visible during a search even when nothing in it matches; the cases
    // below rely on this one.
    Write("Mine", kUser + "Empty when searched");
    ListsChanged();
    // Opens one group so that there is a state other than the initial one to restore after the
    // searches.
    Find("Cinema")->Open();
    Lines const before = Shown();

    // "PHONE" shows that case does not matter. "quicktime" and "29.97 fps" stand in no name of the
    // rows they find, so those matches come from other columns.
    struct {
        char16_t const* text;
        Lines found, hidden;
    } const cases[] = {
        {u"PHONE", {"      Phone"}, {"  Cinema", "    High Quality"}},
        {u"quicktime", {"    ProRes 422", "      1080p 25 ProRes 422 HQ"}, {"      Phone"}},
        {u"29.97 fps", {"      1080p 29.97 ProRes 422 HQ"}, {"      1080p 25 ProRes 422 HQ"}},
        {u"29", {"      1080p 29.97 ProRes 422 HQ"}, {"      1080p 25 ProRes 422 HQ"}},
        {u"no such preset", {"User Presets & Groups", "  Empty when searched"}, {"System Presets", "    Mine"}},
    };
    for (auto const& [text, found, hidden] : cases) {
        Search(text);
        EXPECT_THAT(Shown(), IsSupersetOf(found)) << UTF16to8(text);
        // Whole lines are compared, indentation included. An entry with the wrong number of spaces
        // would never be in the list, and its check would pass without testing anything.
        for (std::string const& name : hidden) EXPECT_THAT(Shown(), Not(Contains(name))) << UTF16to8(text);
    }

    // Relies on the last case above, whose search is still active. The message appears although
    // the user's groups are still listed, so it depends on matching presets and not on visible
    // rows.
    EXPECT_EQ(Tree().UI_GetAccessibleName(), u"There are no presets with this text.");
    // What people look for when they deliver films.
    for (char16_t const* purpose : {u"web", u"phone", u"editing", u"archive", u"upload", u"broadcast", u"dvd"}) {
        Search(purpose);
        EXPECT_EQ(Tree().UI_GetAccessibleName(), u"") << UTF16to8(purpose);
    }

    // A preset that comes meanwhile is found. Of one that does not fit the group is there, as all groups of the user
    // are.
    Search(u"late");
    // Both presets arrive while the search is active. "Late" matches and appears in its opened
    // group; "Other one" does not match, so just its group appears.
    Write("Late", kUser + "Later");
    Write("Other one", kUser + "Other group");
    ListsChanged();
    EXPECT_THAT(Shown(),
                ElementsAre("User Presets & Groups", "  Empty when searched", "  Later", "    Late", "  Other group"));

    // Saved on purpose while the search hides most rows. "Other one" and "Phone" do not match
    // "late", and both must still exist after the restart below.
    Manager().SaveTreeStructure();
    Search(u"");
    Lines after = Shown();
    // These rows came after the first list was taken, so they are removed before comparing.
    // std::erase does nothing if a line is absent, so it does not matter whether the new groups
    // are open.
    std::erase(after, "  Later");
    std::erase(after, "    Late");
    std::erase(after, "  Other group");
    std::erase(after, "    Other one");
    EXPECT_EQ(after, before);
    StartAgain();
    EXPECT_TRUE(Find("Other one") && Find("Phone"));
}

TEST_F(PresetBrowser, TheSearchFieldFollowsTheTree) {
    auto& field = Control<qelui::controls::UI_TextEditSearch>("SearchField");
    Search(u"Phone");
    // Clears the search from the manager's side, not through the field, and the field has to
    // follow.
    Manager().ShowCompleteTree();
    EXPECT_EQ(field.GetValue(), u"");
    EXPECT_THAT(Shown(), Contains("  Cinema"));

    // Four entries go in and three come back: the empty one is dropped, the tab becomes a space,
    // and the repeated "one" is kept.
    field.SetRecentSearches({u"one", u"", u"two\tparts", u"one"});
    // The field is looked up again after the restart instead of using the reference from before
    // it.
    StartAgain();
    EXPECT_THAT(Control<qelui::controls::UI_TextEditSearch>("SearchField").GetRecentSearches(),
                ElementsAre(u"one", u"two parts", u"one"));
}

TEST_F(PresetBrowser, SortsByEachColumn) {
    // Chosen to tell natural order from plain text order: character by character "clip 10" comes
    // before "clip 2", because '1' is less than '2'. The capital letter must make no difference.
    for (char const* name : {"clip 10", "clip 2", "Clip 1"}) Write(name, kUser + "Films");
    ListsChanged();
    Find("Films")->Open();
    // Reads the child rows anew at each call, so it gives the order as it is after the latest
    // click.
    auto const films = [this] {
        Lines names;
        for (auto const& row : Find("Films")->GetChildRows())
            names.push_back(UTF16to8(static_cast<PresetsUIItem&>(*row).GetPresetName()));
        return names;
    };
    EXPECT_THAT(films(), ElementsAre("Clip 1", "clip 2", "clip 10"));
    // Names are already ascending at the start, so the first click on this header turns them
    // around.
    User::ClickHeader(Tree(), Tree().GetNameColIndex());
    EXPECT_THAT(films(), ElementsAre("clip 10", "clip 2", "Clip 1"));
    EXPECT_EQ(Shown().front(), "User Presets & Groups");

    // Whatever the column says, in any place; equal ones by name.
    User::MoveColumn(Tree(), Tree().GetRateColIndex(), 0);
    // The indexes are read after the move, so they are present positions. The same number serves
    // to click the header and to fetch the text that was sorted by.
    for (unsigned const position :
         {Tree().GetRateColIndex(), Tree().GetFormatColIndex(), Tree().GetCommentColIndex()}) {
        User::ClickHeader(Tree(), position);
        auto const& rows = Find("Audio Only")->GetChildRows();
        // With a strict "less than", is_sorted fails just when a row is less than the one before
        // it; rows with equal text pass in any order. Their order is checked separately below.
        EXPECT_TRUE(std::is_sorted(rows.begin(), rows.end(), [&](auto const& a, auto const& b) {
            return qelcore::utility::CaseInsensitive::NaturalStringLessThan(
                static_cast<PresetsUIItem&>(*a).GetTextStringOfColumn(position),
                static_cast<PresetsUIItem&>(*b).GetTextStringOfColumn(position));
        })) << position;
        // The three clips are equal in these columns, so the names decide, ascending again
        // although the name column was last sorted descending.
        EXPECT_THAT(films(), ElementsAre("Clip 1", "clip 2", "clip 10")) << position;
    }
}

TEST_F(PresetBrowser, ARestartFindsTheTreeAsItWas) {
    for (char const* name : {"a", "b"}) Write(name);
    Write("c", kUser + "Films");
    ListsChanged();
    PresetRow const alias =
        new PresetsUIItem(&Tree(), Find("Phone")->GetProxyPreset(), u"H.264", true, PresetsUIItem::kItem_Alias);
    // The alias is a row of its own that refers to the preset of "Phone"; the tree shows it as
    // "Phone (Alias)".
    EXPECT_GE(Manager().InsertPresetsUIItem(alias, Find("Films")), 0);
    Manager().DoMovePresetsUIItems({Find("a")}, {Find("Films")});
    EXPECT_EQ(PlaceOf("a"), "User Presets & Groups/Films");
    // Moving a group into itself must change nothing. The rows expected in "Films" below would be
    // missing if the group were lost here.
    Manager().DoMovePresetsUIItems({Find("Films")}, {Find("Films")});
    Find("Films")->Open();
    Find("Devices")->Open();
    User::ResizeColumn(Tree(), Tree().GetFormatColIndex(), 130);
    User::MoveColumn(Tree(), Tree().GetFPSColIndex(), 1);
    EXPECT_EQ(Tree().GetFPSColIndex(), 1u);
    Lines const before = Shown();
    // Makes sure the list to be compared really has the moved preset, the alias and the content of
    // the opened groups; otherwise two equally incomplete trees would pass.
    EXPECT_THAT(before, IsSupersetOf({"    a", "    c", "    Phone (Alias)", "    Mobile"}));

    StartAgain();
    EXPECT_EQ(Shown(), before);
    EXPECT_EQ(Tree().GetFPSColIndex(), 1u);
    // The width is asked for through the column's present index, because moving the fps column to
    // position 1 can shift the others.
    EXPECT_EQ(Tree().GetColumnWidth(Tree().GetFormatColIndex()), 130);
    EXPECT_EQ(Columns(*Find("Phone (Alias)")), Columns(*Find("Phone")));

    Tree().SelectRow(Find("Phone (Alias)"), true);
    // The command has to take the selection from the alias to the original row, so the test stops
    // here if it does not run.
    ASSERT_TRUE(RunCommand("Preset.RevealAlias"));
    EXPECT_THAT(Tree().GetSelectedRows(), ElementsAre(PresetsUI::Row(Find("Phone"))));
}

// As when he has a new computer, and another name there.
TEST_F(PresetBrowser, AProfileFromAnotherComputerBringsPresetsAndQueue) {
    // Two home folders play the two computers. The first profile is filled, left, renamed and
    // entered again under its new path.
    support::TempFolder homes;
    for (char const* name : {"anna/reelwright", "nobody"}) fs::create_directories(homes / name);
    GoToComputer(homes / "anna/reelwright");
    Write("Web", "User Presets &amp; Groups/Films");
    ListsChanged();
    // The alias goes into the root group while its original is in "Films", so the link between
    // them has to survive across groups.
    Manager().DoCreateAlias({Find("Web")}, Manager().GetUserPresetsFolder());
    auto const preset = Find("Web")->GetPreset();
    RWTBatch::IBatchItemGroupRef film;
    RWTBatch::BatchFactory::CreateBatchItemGr(RWTBatch::CreateMediaSource(UTF8to16(support::PlainClip()), {}, {}, {}),
                                              film);
    // The queued item uses the user's own preset, so the queue too depends on something that lies
    // in the profile.
    film->AddItem(RWTBatch::BatchFactory::CreateBatchItem(film, EncoderHost::FindExporter(*preset), {}, preset));
    RWTBatch::GetBatchInstance()->AddItemGroup(film);

    // Leaves the first profile before its folder is renamed, so that it is not moved while in use.
    GoToComputer(homes / "nobody");
    // From here on a full path stored under the old home leads nowhere.
    fs::rename(homes / "anna", homes / "anna.b");
    GoToComputer(homes / "anna.b/reelwright");
    Settle();
    EXPECT_EQ(PlaceOf("Web"), "User Presets & Groups/Films");
    for (char const* const name : {"Web", "Web (Alias)"}) {
        ASSERT_TRUE(Find(name));
        EXPECT_TRUE(Find(name)->GetPreset()) << name;
    }
    EXPECT_EQ(RWTBatch::GetBatchInstance()->GetItemGroupCount(), 1u);
    StartAgain();
    // Counted again after a restart: the item group must be neither lost nor added a second time.
    EXPECT_EQ(RWTBatch::GetBatchInstance()->GetItemGroupCount(), 1u);
}

TEST_F(PresetBrowser, AChangeIsOnDiskWithinSeconds) {
    User::ClickRow(Tree(), Find("Cinema"));
    // The key goes to the row that was clicked just before.
    User::Press(0x01000014);  // to the right: it opens
    EXPECT_TRUE(Find("Cinema")->IsOpen());
    std::string const file = UTF16to8(PresetsUIManager::GetPresetTreeXMLDir().FullPath()) + "/PresetTree.xml";
    WaitFor(
        [&] {
            // The file may not exist yet, so that is asked before reading. The open state and the
            // name must stand side by side in this order, which ties the state to "Cinema";
            // writing the attributes in another order would break the test.
            return fs::exists(file) &&
                   support::ReadFile(file).find(
                       "FolderState=\"true\" FolderZName=\"$$$/RWT/Frontend/TreeHeader_RowNameCinema") !=
                       std::string::npos;
        },
        10000);
}

TEST_F(PresetBrowser, RowsFollowTheFiles) {
    for (char const* name : {"gone", "stays", "other"}) Write(name, kUser + "Films");
    ListsChanged();
    // The files change without ListsChanged being called; Resume and Settle are what let the tree
    // catch up.
    fs::remove(File("gone"));
    // The same file now holds a preset of another name, so the row "other" must go and "replaced"
    // must come.
    support::WriteFile(File("other"), PresetText("replaced", kUser + "Films"));
    Resume();
    Settle();
    EXPECT_FALSE(Find("gone"));
    EXPECT_FALSE(Find("other"));
    EXPECT_EQ(PlaceOf("stays"), "User Presets & Groups/Films");
    EXPECT_EQ(PlaceOf("replaced"), "User Presets & Groups/Films");
    EXPECT_TRUE(Find("replaced")->GetPreset());

    // A folder that is away for a moment costs nothing.
    std::string const folder = UTF16to8(RWTBatch::GetUserPresetsPath());
    // StartAgain takes work to be done between the end of one run and the start of the next, so
    // the tree meets the changed folder on starting.
    StartAgain([&] {
        fs::rename(folder, folder + " away");
        // A link to nowhere: the name exists, but no folder can be opened through it.
        fs::create_symlink("/nowhere", folder);
    });
    EXPECT_TRUE(Find("stays"));
    // Nor does the empty mount point of its drive.
    StartAgain([&] {
        // Removes the link itself, not what it points to. The empty folder made next can be read
        // without error and looks as if all presets had been deleted.
        fs::remove(folder);
        fs::create_directory(folder);
    });
    EXPECT_TRUE(Find("stays"));
    StartAgain([&] {
        fs::remove(folder);
        fs::rename(folder + " away", folder);
    });
    EXPECT_EQ(PlaceOf("stays"), "User Presets & Groups/Films");
    EXPECT_TRUE(Find("stays")->GetPreset());
}

TEST_F(PresetBrowser, ARowSaysWhatItsFileHoldsNow) {
    // The id stays the same through all rewrites, so a file with a new name and size is still the
    // same preset, and the alias made below stays tied to it.
    Guid const id = Guid::CreateUnique();
    support::WriteFile(File("mine"), PresetText("small", kUser + "Films", id));
    ListsChanged();
    Manager().DoCreateAlias({Find("small")}, Find("Films"));
    auto const write = [&](std::string const& name, std::string const& size) {
        std::string text = PresetText(name, kUser + "Films", id);
        // Exchanges the first "1280" in the file, so a size of "1500" gives "1500x720". The text
        // from PresetText must contain that number, or replace throws.
        text.replace(text.find("1280"), 4, size);
        support::WriteFile(File("mine"), text);
    };
    auto const expect = [&](std::string const& name, std::string const& size) {
        for (std::string const& row : {name, name + " (Alias)"}) {
            // A failed ASSERT leaves just this lambda; the test goes on with its next step.
            ASSERT_TRUE(Find(row)) << row;
            // The bars on both sides demand that the size is the whole column, so "up to 1500x720"
            // would not match.
            EXPECT_THAT(Columns(*Find(row)), HasSubstr("| " + size + "x720 |"));
            EXPECT_THAT(UTF16to8(Find(row)->GetToolTipString()),
                        testing::AllOf(testing::StartsWith(row + "\n"), HasSubstr(size + "x720")));
        }
    };
    write("medium", "1500");
    Resume();
    Settle();
    expect("medium", "1500");
    // This change happens between two runs, so the start itself must notice that the stored row is
    // out of date.
    StartAgain([&] { write("large", "1900"); });
    expect("large", "1900");

    // What an earlier version stored does not tell when it was read.
    StartAgain([] {
        std::string const file = UTF16to8(PresetsUIManager::GetPresetTreeXMLDir().FullPath()) + "/PresetTree.xml";
        std::string const text = support::ReadFile(file);
        // Takes out the FileSize and FileTime attributes. The check that follows makes sure
        // something was really removed.
        std::string const former = std::regex_replace(text, std::regex(" File(Size|Time)=\"[^\"]*\""), "");
        EXPECT_LT(former.size(), text.size());
        // Puts a wrong width into the stored tree. If the row shows 1900 afterwards, it was read
        // from the preset file and not from here.
        support::WriteFile(file, std::regex_replace(former, std::regex("1900"), "1111"));
    });
    expect("large", "1900");
}

TEST_F(PresetBrowser, BadFilesCostNothing) {
    std::string deep;
    // Opens 100000 elements and closes none, which would exhaust the stack of a reader that calls
    // itself for each level.
    for (int level = 0; level < 100000; ++level) deep += "<a>";
    Guid const twice = Guid::CreateUnique();
    std::string const whole = PresetText("x");
    StartAgain([&] {
        support::WriteFile(File("half"), whole.substr(0, whole.size() / 2));
        support::WriteFile(File("huge"), std::string(20'000'000, 'x'));
        support::WriteFile(File("deep"), deep);
        support::WriteFile(File("newer"), PresetText("newer") + "");
        std::string newer = PresetText("newer");
        // Turns the first quoted "1" into "99"; such a file must give no row.
        newer.replace(newer.find("\"1\""), 3, "\"99\"");
        support::WriteFile(File("newer"), newer);
        // Two files share one id, and both must still get a row.
        support::WriteFile(File("one"), PresetText("one", {}, twice));
        support::WriteFile(File("two"), PresetText("two", {}, twice));
        // The extra slashes leave group names that are empty.
        support::WriteFile(File("slashes"), PresetText("slashes", "User Presets &amp; Groups///"));
        std::string groups;
        // Makes a path of 100000 groups, all named "a".
        for (int level = 0; level < 100000; ++level) groups += "a/";
        support::WriteFile(File("levels"), PresetText("levels", kUser + groups));
        support::WriteFile(File("unnamed"), PresetText(""));
        // A folder stands where a preset file could be.
        fs::create_directory(File("folder"));
        Write("good");
    });
    EXPECT_TRUE(Find("good") && Find("unnamed") && Find("slashes") && Find("levels") && Find("Phone"));
    EXPECT_TRUE(Find("one") && Find("two"));  // the second has an id of its own now
    for (char const* name : {"half", "huge", "deep", "newer", "folder"}) EXPECT_FALSE(Find(name)) << name;
    // The test does not say where so deep a path ends, just that the place is the same after
    // another start.
    std::string const place = PlaceOf("levels");
    StartAgain([&] { fs::remove(File("good")); });
    EXPECT_EQ(PlaceOf("levels"), place);
    EXPECT_FALSE(Find("good"));
}

TEST_F(PresetBrowser, ADamagedTreeFileIsPutAside) {
    Write("mine", kUser + "Films");
    ListsChanged();
    std::string const file = UTF16to8(PresetsUIManager::GetPresetTreeXMLDir().FullPath()) + "/PresetTree.xml";
    std::string text;
    StartAgain([&] {
        // The whole text is kept outside the lambda, because the second part of the test needs the
        // undamaged tree.
        text = support::ReadFile(file);
        support::WriteFile(file, text.substr(0, text.size() / 2));
    });
    // The file put aside must hold exactly the damaged half, so nothing of it is lost when a new
    // tree is written.
    EXPECT_EQ(support::ReadFile(file + ".unreadable"), text.substr(0, text.size() / 2));
    EXPECT_TRUE(Find("mine") && Find("Phone"));

    // Readable, but no tree: records without presets, of unknown kinds, with rows in presets.
    StartAgain([&] {
        auto const replaceAll = [&](std::string const& from, std::string const& to) {
            // The search goes on behind the inserted text, so a replacement that contained its own
            // pattern could not loop forever.
            for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
                text.replace(at, from.size(), to);
        };
        replaceAll("<ProxyPreset ", "<Nothing ");
        replaceAll("ItemType=\"0\"", "ItemType=\"77\"");
        // 4000000000 is above 2147483647, the largest signed 32-bit number, but still fits an
        // unsigned one.
        replaceAll("PresetType=\"0\"", "PresetType=\"4000000000\"");
        support::WriteFile(file, text);
    });
    EXPECT_TRUE(Find("mine") && Find("Phone"));
}

TEST_F(PresetBrowser, ARemovedPresetComesBackFromItsRow) {
    Write("mine", kUser + "Films");
    ListsChanged();
    // Both rows are held from here on, because Find cannot return them once they are removed, and
    // the restore needs them.
    PresetRow const row = Find("mine"), group = Find("Films");
    Guid const id = row->GetPreset()->GetUniqueID();
    // First the preset is removed by itself, then again together with its group.
    for (PresetRow const& removed : {row, group}) {
        Manager().DoRemovePresetsUIItems({removed}, true);
        Settle();
        // Expects that neither is left, the file on disk or the row in the tree.
        EXPECT_FALSE(fs::exists(File("mine")) || Find("mine"));
        Manager().DoRestorePresetsUIItems({removed}, true);
        Settle();
        EXPECT_TRUE(fs::exists(File("mine")));
        EXPECT_EQ(PlaceOf("mine"), "User Presets & Groups/Films");
        EXPECT_EQ(row->GetPreset()->GetUniqueID(), id);
    }
}

TEST_F(PresetBrowser, ADragCarriesThePresetsOfItsRows) {
    for (char const* name : {"a", "b"}) Write(name, kUser + "Films");
    ListsChanged();
    // An empty group, for the case of a drag that carries no presets.
    Manager().CreateAndAddFolderItem(Manager().GetUserPresetsFolder(), u"Nothing", {}, true, false);
    ExpandAll();
    auto const idOf = [this](char const* name) { return Find(name)->GetPreset()->GetUniqueID(); };
    // A group stands for the presets in it, and one that is selected along with its group counts
    // once: "Films" and "a" give a and b. Groups of the system cannot be dragged.
    struct {
        Lines selected;
        int allowed;  // 0: there is no drag
        std::vector<Guid> presets;
    } const cases[] = {
        {{"Phone"}, 13, {idOf("Phone")}},
        {{"Films", "a"}, 13, {idOf("a"), idOf("b")}},
        {{"b", "Phone"}, 13, {idOf("b"), idOf("Phone")}},
        {{"Nothing"}, 4, {}},
        {{"Cinema"}, 0, {}},
        {{"System Presets"}, 0, {}},
    };
    for (auto const& [selected, allowed, presets] : cases) {
        PresetsUI::Rows rows;
        for (std::string const& name : selected) rows.push_back(Find(name));
        Tree().SelectRows(rows);
        // Stays 0 if the look function is never called, which is what the cases without a drag
        // expect.
        int offered = 0;
        PresetDragDropData carried;
        auto const look = [&](User::Drag& drag) {
            offered = drag.allowed;
            auto const& content = drag.data.GetContent();
            // Without content of this type nothing is read and the list stays empty, as the case
            // "Nothing" expects.
            if (auto const text = content.find(PresetsUI::GetDragAndDropType()); text != content.end())
                carried.SerializeIn(UTF8to16(text->second));
        };
        if (allowed)
            User::DragRows(Tree(), look);
        else
            EXPECT_THROW(User::DragRows(Tree(), look), std::runtime_error) << selected.front();
        EXPECT_EQ(offered, allowed) << selected.front();
        EXPECT_EQ(carried.GetPresetList(), presets) << selected.front();
    }
}

TEST_F(PresetBrowser, ButtonsAndCommandsFollowTheSelection) {
    for (char const* name : {"a", "b"}) Write(name, kUser + "Films");
    ListsChanged();
    ExpandAll();
    // Removing needs a selection that can go as a whole, so "a" with "Phone" is refused. For
    // duplicating some of it is enough, and for applying one preset among the rows suffices, as
    // "Cinema" with "Phone" shows.
    struct {
        Lines selected;
        bool removes, duplicatesSome, applies;
    } const cases[] = {
        {{}, false, false, false},
        {{"a"}, true, true, true},
        {{"Phone"}, false, false, true},
        {{"a", "Phone"}, false, true, true},
        {{"Films"}, true, true, true},
        {{"Cinema"}, false, false, false},
        {{"Cinema", "Phone"}, false, false, true},
    };
    for (auto const& [selected, removes, duplicatesSome, applies] : cases) {
        PresetsUI::Rows rows;
        for (std::string const& name : selected) rows.push_back(Find(name));
        Tree().SelectRows(rows);
        // An empty selection has no front element to name the case by.
        std::string const what = selected.empty() ? "nothing" : selected.front();
        EXPECT_EQ(Tree().GetAbleToRemoveSelection(false), removes) << what;
        EXPECT_EQ(Tree().GetAbleToDuplicateSelection(true), duplicatesSome) << what;
        EXPECT_EQ(Tree().GetAbleToApplySelection(), applies) << what;
        // The queue is empty.
        EXPECT_TRUE(Control<qelui::controls::UI_TextButton>("UI_TextButton_Apply").UI_IsDisabled()) << what;
    }
}
