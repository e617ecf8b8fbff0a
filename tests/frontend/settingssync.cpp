// Settings that travel from computer to computer in an account. The user sees them arrive, and never loses any.
#include <Qt>
#include <filesystem>

#include "frontend/src/Commands/AddWatchFolderCmd.h"
#include "frontend/src/Commands/AddWatchFolderOutputCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Preferences/PreferenceDialog.h"
#include "frontend/src/Preferences/SyncPreferencesPage.h"
#include "frontend/src/Presets/PresetCommands.h"
#include "platform/core/TestHelp.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/LogFile.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/services/CloudServices/CloudServices.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "platform/workspace/ulk/App.h"
#include "platform/workspace/ulk/KeyCommandManager.h"
#include "tests/frontend/PresetBrowser.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"
#include "tests/support/FullDisk.h"
#include "tests/support/TestFolders.h"

namespace fs = std::filesystem;
namespace box = qelui::dialogs::messagebox;
using namespace RWT::Frontend;
using namespace qelui::controls;
using RWT::foundation::CPreferences;
using testing::HasSubstr;
using testing::StartsWith;

class SettingsSync : public PresetBrowser {
protected:
    static constexpr RWT::foundation::Preference<UTF8String> kChoice{"DefaultPresetFolder"};
    static constexpr unsigned kUpload = box::kFourth, kDownload = box::kThird, kDontUpload = box::kThird;

    SettingsSync() {
        for (char const* name : {"account", "first", "second", "third"}) fs::create_directory(mFolder / name);
        Go("first");
    }
    ~SettingsSync() override { End(); }

    void Go(std::string const& computer) {
        GoToComputer(mFolder / computer);
        Settle();
    }

    // One setting of each kind.
    static void Change(std::string const& name, std::string const& keys) {
        CPreferences::GetInstance()->Set(kChoice, name);
        ulk::uisupport::KeyCommandManager::Get().SetShortcut(RWT::UIUtils::GetCommandID("File.Add"), keys);
        std::ignore = ulk::app::App::GetApp()->GetWorkspaceManager()->SaveAs(UTF8to16(name));
    }
    void Choose(std::string const& name, std::string const& keys) {
        Change(name, keys);
        Write(name, "User Presets &amp; Groups/Web");
        ListsChanged();
    }
    // "first, F5, first second, one, two": preference, shortcut, workspaces, presets.
    std::string Settings() {
        Settle();
        std::string text = "none";
        CPreferences::GetInstance()->Get(kChoice, text);
        text += ", " + ulk::uisupport::KeyCommandManager::Get().GetShortcut(RWT::UIUtils::GetCommandID("File.Add"));
        char const* separator = ", ";
        for (UTF16String const& name : ulk::app::App::GetApp()->GetWorkspaceManager()->GetNames())
            if (name != u"Default") text += std::exchange(separator, " ") + UTF16to8(name);
        Manager().GetUserPresetsFolder()->ForEachRow([&](PresetsUIItem& row) {
            if (!row.GetIsFolder()) text += ", " + UTF16to8(row.GetPresetName());
        });
        return text;
    }
    std::string MenuText(char const* command) { return UTF16to8(AskCommand(command).text); }

    static void LetRun(Answers& answers) {
        answers.Dialog([](UI_Dialog&) {});
    }
    void PickAccount(Answers& answers, std::string const& folder = "account") {
        answers.Box(box::kOK);  // what an account is
        answers.Folder(Dir(UTF8to16(mFolder / folder)));
    }
    static void NameAccount(Answers& answers, char16_t const* name) {
        answers.Dialog([=](UI_Dialog& dialog) {
            User::Type(*dialog.GetTypedControlForID<UI_TextEdit>("UI_TextEditName"), name);
            User::Click(*dialog.GetTypedControlForID<UI_TextButton>("UI_TextButtonOK"));
        });
    }
    void MakeAccount(char16_t const* name = u"Anna", std::string const& folder = "account") {
        fs::create_directories(mFolder / folder);
        Answers answers;
        PickAccount(answers, folder);
        NameAccount(answers, name);
        LetRun(answers);
        LetRun(answers);
        ASSERT_TRUE(RunCommand("File.SyncSettings.SyncNow"));
    }
    void SignIn() {
        Answers answers;
        PickAccount(answers);
        LetRun(answers);
        ASSERT_TRUE(RunCommand("File.SyncSettings.SyncNow"));
    }
    // The answer to the question that comes when settings differ.
    void Sync(unsigned answer, bool remember = false) {
        Answers answers;
        LetRun(answers);
        answers.Box(answer, remember);
        ASSERT_TRUE(RunCommand("File.SyncSettings.SyncNow"));
    }
    void Clear(unsigned answer) {
        Answers answers;
        answers.Box(answer);
        if (answer == kUpload) LetRun(answers);
        ASSERT_TRUE(RunCommand("File.SyncSettings.ClearSettings"));
    }

    support::TempFolder mFolder;
};

TEST_F(SettingsSync, ANewAccountTakesWhatIsHereAndBringsItToTheNextComputer) {
    EXPECT_EQ(MenuText("File.SyncSettings"), "Sync Settings");
    EXPECT_EQ(MenuText("File.SyncSettings.LastSync"), "Last Sync: unknown");
    EXPECT_FALSE(AskCommand("File.SyncSettings.ClearSettings").enabled);
    Choose("first", "F5");
    std::string const settings = Settings();
    EXPECT_EQ(settings, "first, F5, first, first");
    MakeAccount();
    EXPECT_EQ(Settings(), settings);
    EXPECT_EQ(MenuText("File.SyncSettings"), "Anna");
    {
        qelcore::testhelp::StartedPrograms programs;
        RunCommand("File.SyncSettings.ManageAccount");
        std::vector<std::vector<std::string>> started;
        WaitFor([&] { return !(started = programs.Take()).empty(); });
        EXPECT_THAT(started.at(0).back(), testing::EndsWith("/account"));
    }
    EXPECT_NE(MenuText("File.SyncSettings.LastSync"), "Last Sync: unknown");
    Sync(kUpload);  // the window had to fit into this small screen
    {
        Answers answers;
        LetRun(answers);
        answers.Box(box::kOK);
        RunCommand("File.SyncSettings.SyncNow");
        EXPECT_EQ(answers.Seen().back().texts.front(), u"Settings are already in sync");
    }

    Go("second");
    Choose("second", "F6");
    Write("own");
    ListsChanged();
    std::string const own = Settings();
    SignIn();
    EXPECT_EQ(Settings(), "first, F5, first, own, first, second") << "and the presets of this computer";
    EXPECT_EQ(UTF16to8(CPreferences::GetOr(RWT::foundation::sKeyBatchSaveLocation)), mFolder / "second/Queue.xml")
        << "the queue belongs to the computer";
    EXPECT_EQ(PlaceOf("first"), "User Presets & Groups/Web");
    Restart();
    EXPECT_EQ(Settings(), "first, F5, first, own, first, second") << "also after the next start";

    Clear(kDontUpload);
    EXPECT_EQ(Settings(), own) << "this computer's own are back";
    EXPECT_EQ(MenuText("File.SyncSettings"), "Sync Settings");
    EXPECT_FALSE(fs::exists(mFolder / "second/Anna"));
    Go("first");
    EXPECT_EQ(Settings(), settings);
}

TEST_F(SettingsSync, WhenSettingsDifferTheUserDecides) {
    Choose("first", "F5");
    MakeAccount();
    Go("second");
    SignIn();
    Choose("second", "F6");
    std::string const both = "second, F6, first second, first, second";
    Sync(box::kCancel);
    EXPECT_EQ(Settings(), both);
    Sync(kDownload);
    EXPECT_EQ(Settings(), "first, F5, first, first");
    Choose("second", "F6");
    Sync(kUpload);
    EXPECT_EQ(Settings(), both);
    Go("first");
    Sync(kDownload, true);
    EXPECT_EQ(Settings(), both);

    // He wanted this way to be remembered: no more questions.
    Choose("third", "F7");
    Answers answers;
    LetRun(answers);
    RunCommand("File.SyncSettings.SyncNow");
    EXPECT_EQ(Settings(), both);
    answers.Box(kDontUpload);
    RunCommand("File.SyncSettings.ClearSettings");
    EXPECT_EQ(CPreferences::GetOr(RWT::foundation::sPrefSyncPrompt), 0) << "that was his wish alone";
}

TEST_F(SettingsSync, PresetsComeBackIntoTheGroupsInWhichTheUserPutThem) {
    Choose("first", "F5");
    Choose("second", "F5");
    MakeAccount();
    Settle();
    PresetRow const films = Manager().DoCreateGroupFolder(Manager().GetUserPresetsFolder(), false, u"Films");
    Manager().DoMovePresetsUIItems({Find("Web")}, {films});
    films->DoChangePresetName(u"TV", false);
    Manager().DoMovePresetsUIItems({Find("first")}, {films});
    Manager().DoCreateGroupFolder(Manager().GetUserPresetsFolder(), false, u"Ideas");
    Manager().DoCreateAlias({Find("first")}, Find("Ideas"));
    Manager().DoCreateGroupFolder(Manager().GetUserPresetsFolder(), false, u"Empty");
    Clear(kUpload);
    {
        Answers answers;
        PickAccount(answers);
        answers.Dialog([](UI_Dialog& progress) { progress.DefaultCloseCancel(); });
        RunCommand("File.SyncSettings.SyncNow");
    }
    // What he has cancelled comes to its end first, as it does before a hand has found the menu again.
    Settle();
    if (MenuText("File.SyncSettings") != "Sync Settings") Clear(kDontUpload);  // it was faster than his hand
    SignIn();
    Settle();
    EXPECT_EQ(PlaceOf("first"), "User Presets & Groups/TV");
    EXPECT_EQ(PlaceOf("second"), "User Presets & Groups/TV/Web");
    EXPECT_EQ(Find("Web")->GetNameIcon(), "Folder_Sm");
    EXPECT_EQ(PlaceOf("first (Alias)"), "User Presets & Groups/Ideas") << "no account holds aliases";
    EXPECT_TRUE(Find("Empty"));

    // Another computer has deleted all presets since.
    Clear(kDontUpload);
    std::string list = support::ReadFile(mFolder / "account/Contents.xml");
    list.replace(list.find("\"Presets\""), 9, "\"Nothing\"");
    support::WriteFile(mFolder / "account/Contents.xml", list);
    fs::create_directory(mFolder / "takes the inode of his former folder");
    Answers answers;
    PickAccount(answers);
    LetRun(answers);
    answers.Box(box::kOK);  // those of this computer are out of sight
    RunCommand("File.SyncSettings.SyncNow");
    EXPECT_EQ(Settings(), "second, F5, first second");
}

TEST_F(SettingsSync, ANameTravelsAlsoWhileItIsTyped) {
    Write("Web");
    ListsChanged();
    MakeAccount();
    Settle();
    StartRename(Find("Web"));
    User::Type(*FieldWithFocus(), u"Films");
    Clear(kUpload);
    SignIn();
    Settle();
    EXPECT_TRUE(Find("Films"));
}

TEST_F(SettingsSync, OnlyWhatIsTickedTravels) {
    Choose("first", "F5");
    MakeAccount();
    Go("second");
    SignIn();
    struct Case {
        char const* checkbox;
        char const* expected;
    };
    for (auto const& [checkbox, expected] :
         std::vector<Case>{{"UI_CheckboxPrefSettings", "second, F5, first, first"},
                           {"UI_CheckboxWorkspaceLayouts", "first, F5, first second, first"},
                           {"UI_CheckboxKeyboardShortcuts", "first, F6, first, first"},
                           {"UI_CheckboxPresets", "first, F5, first, first, second"}}) {
        auto const toggle = [&, checkbox = checkbox] {
            Answers answers;
            answers.Dialog([=](UI_Dialog& dialog) {
                User::Click(*dialog.GetTypedControlForID<UI_Checkbox>(checkbox));
                User::Click(*dialog.GetChild(0));
                User::Press(Qt::Key_Return);
            });
            RunCommand("File.SyncSettings.ManageSettings");
        };
        Choose("second", "F6");
        toggle();
        Sync(kDownload);
        EXPECT_EQ(Settings(), expected) << checkbox;
        // Everything in step again for the next case.
        if (!RWT::foundation::CPreferences::GetOr(RWT::foundation::sPrefSyncPreferences)) toggle();
        Sync(kDownload);
    }
}

TEST_F(SettingsSync, NothingIsClearedWithoutTheUsersWord) {
    Choose("first", "F5");
    MakeAccount();
    Choose("second", "F6");
    std::string const settings = Settings();
    Clear(box::kCancel);
    EXPECT_EQ(Settings(), settings);

    // The account cannot take them.
    fs::rename(mFolder / "account/Contents.xml", mFolder / "contents");
    fs::create_directories(mFolder / "account/Contents.xml/x");
    {
        Answers answers;
        answers.Box(kUpload);
        LetRun(answers);
        answers.Box(kUpload);  // it may hold other settings than before
        answers.Box(box::kOK);
        RunCommand("File.SyncSettings.ClearSettings");
    }
    EXPECT_EQ(Settings(), settings);
    EXPECT_EQ(MenuText("File.SyncSettings"), "Anna");
    fs::remove_all(mFolder / "account/Contents.xml");
    fs::rename(mFolder / "contents", mFolder / "account/Contents.xml");

    Clear(kUpload);
    EXPECT_EQ(Settings(), "first, F5, first, first") << "those from before there was an account";
    SignIn();
    EXPECT_EQ(Settings(), settings);
}

// The disk is so full that only small files find room.
TEST_F(SettingsSync, SettingsThatCannotBeSavedAreNotCleared) {
    Choose("first", "F5");
    MakeAccount();
    std::string const large(100'000, 'x');
    {
        support::FullDisk const disk(50'000);
        CPreferences::GetInstance()->Set(kChoice, large);
        for (char const* const command : {"File.SyncSettings.ClearSettings", "File.SyncSettings.SyncNow"}) {
            Answers answers;
            if (command[18] == 'C') answers.Box(kUpload);
            answers.Box(box::kOK);
            RunCommand(command);
            EXPECT_THAT(UTF16to8(answers.Seen().back().texts.front()), HasSubstr("could not be saved"));
            EXPECT_THAT(Settings(), StartsWith(large));
        }
    }
    Clear(kUpload);
    SignIn();
    EXPECT_THAT(Settings(), StartsWith(large));
}

TEST_F(SettingsSync, WhatIsInTheAccountAlreadyNeedsNoUploadToBeCleared) {
    Choose("first", "F5");
    MakeAccount();
    Sync(kUpload);  // the window had to fit into this small screen
    Answers answers;
    answers.Box(kUpload);
    LetRun(answers);
    answers.Box(box::kOK);
    RunCommand("File.SyncSettings.ClearSettings");
    EXPECT_EQ(answers.Seen().back().texts.front(), u"Settings are already in sync");
    EXPECT_EQ(MenuText("File.SyncSettings"), "Sync Settings");
    EXPECT_FALSE(fs::exists(mFolder / "first/Anna"));
}

// His settings are still here, since he went to another account while the folder of his own was away.
TEST_F(SettingsSync, TheUserComesBackToSettingsThatNeedNoTransfer) {
    Choose("anna", "F5");
    MakeAccount();
    Sync(kUpload);  // the window had to fit into this small screen
    std::string const anna = Settings();
    fs::rename(mFolder / "account", mFolder / "away");
    MakeAccount(u"Bert", "other");
    EXPECT_EQ(MenuText("File.SyncSettings"), "Bert");
    Choose("bert", "F6");
    fs::rename(mFolder / "away", mFolder / "account");
    Answers answers;
    answers.Box(kDontUpload);
    PickAccount(answers);
    LetRun(answers);
    answers.Box(box::kOK);
    RunCommand("File.SyncSettings.SyncFromDiffAct");
    EXPECT_EQ(answers.Seen().back().texts.front(), u"Settings are already in sync");
    EXPECT_EQ(MenuText("File.SyncSettings"), "Anna");
    EXPECT_EQ(Settings(), anna);
}

// "Always upload" or "always download" without a question is nothing that one user may decide for the next, nor one
// computer for another: always uploaded from there, old settings would take the place of newer ones.
TEST_F(SettingsSync, WhatOneUserWantsRememberedDoesNotCountForTheNext) {
    MakeAccount();
    Go("second");
    MakeAccount(u"Bert", "other");
    Choose("bert", "F6");
    Sync(kUpload, true);
    Choose("newer", "F6");
    {
        Answers answers;
        LetRun(answers);
        RunCommand("File.SyncSettings.SyncNow");
    }
    Go("third");
    {
        Answers answers;
        PickAccount(answers, "other");
        LetRun(answers);
        RunCommand("File.SyncSettings.SyncNow");
    }
    EXPECT_EQ(MenuText("File.SyncSettings"), "Bert");
    EXPECT_EQ(CPreferences::GetOr(RWT::foundation::sPrefSyncPrompt), 0);
    Go("second");
    EXPECT_EQ(CPreferences::GetOr(RWT::foundation::sPrefSyncPrompt), 1);
    fs::rename(mFolder / "other", mFolder / "away");
    SignIn();
    EXPECT_EQ(MenuText("File.SyncSettings"), "Anna");
    EXPECT_EQ(CPreferences::GetOr(RWT::foundation::sPrefSyncPrompt), 0);
}

TEST_F(SettingsSync, ADownloadShowsThePresetsAsTheAccountHasThem) {
    Choose("old", "F5");
    Choose("new", "F5");
    MakeAccount();
    Go("second");
    SignIn();
    Go("first");
    // In the file of the one that is gone, and in another group.
    Manager().DoRemovePresetsUIItems({Find("old")}, true);
    Find("new")->DoChangePresetName(u"old", true);
    Manager().DoMovePresetsUIItems({Find("old")}, {Manager().GetUserPresetsFolder()});
    Sync(kUpload);
    std::string const settings = Settings();

    Go("second");
    Manager().DoCreateGroupFolder(Manager().GetUserPresetsFolder(), false, u"Films");
    Sync(kDownload);
    EXPECT_EQ(Settings(), settings);
    EXPECT_EQ(PlaceOf("old"), "User Presets & Groups");
    EXPECT_FALSE(AskCommand("Edit.Undo").enabled) << "it could change what has just come";

    ASSERT_TRUE(RWT::UIUtils::ExecuteAndPostCmd(new PresetUIItemRenamePresetCmd(Find("old"), u"older"),
                                                RWT::ZDeed_RenamePreset));
    Sync(kUpload);
    Change("other", "F6");
    Sync(kDownload);
    EXPECT_TRUE(AskCommand("Edit.Undo").enabled) << "his presets are as he left them";
}

// The program was killed soon after he had signed in again, so the tree file is from before.
TEST_F(SettingsSync, RowsGoWithTheLastPresetOfTheAccount) {
    MakeAccount();
    Choose("only", "F5");
    Restart();
    fs::copy(mFolder / "first/PresetTree Anna.xml", mFolder / "tree");
    Clear(kUpload);
    fs::create_directory(mFolder / "takes the inode of his former folder");
    SignIn();
    Go("second");
    SignIn();
    Settle();
    Manager().DoRemovePresetsUIItems({Find("only")}, true);
    Sync(kUpload);
    fs::copy(mFolder / "tree", mFolder / "first/PresetTree Anna.xml", fs::copy_options::overwrite_existing);
    Go("first");
    EXPECT_TRUE(Find("only"));
    Sync(kDownload);
    Settle();
    EXPECT_FALSE(Find("only"));
}

// Nobody was asked, as he is who removes a preset that is in use.
TEST_F(SettingsSync, QueueAndWatchFoldersKeepTheirSettingsWhenPresetsGoWithTheAccount) {
    MakeAccount();
    Choose("web", "F5");
    auto const preset = Find("web")->GetPreset();
    RWTBatch::IBatchItemGroupRef film;
    RWTBatch::BatchFactory::CreateBatchItemGr(RWTBatch::CreateMediaSource(UTF8to16(support::PlainClip()), {}, {}, {}),
                                              film);
    film->AddItem(RWTBatch::BatchFactory::CreateBatchItem(film, EncoderHost::FindExporter(*preset), {}, preset));
    RWTBatch::GetBatchInstance()->AddItemGroup(film);
    OpenPanel(sPanelTabType_WatchFolders.c_str());
    AddWatchFolders({Dir(UTF8to16(mFolder.Path()))});
    auto const watched = GetWatchFolderManagerRef()->GetFolder(0);
    AddWatchFolderOutputs({watched->GetGuid()}, {preset->GetUniqueID()});
    Settle();

    auto const row = [&] {
        return TextOfRow(
            *FindQueueTree(*OpenPanel(sPanelTabType_Queue.c_str()))->GetTopLevelRows()[0]->GetChildRows()[0]);
    };
    Clear(kUpload);
    EXPECT_EQ(Settings(), "none, Ctrl+I");
    EXPECT_THAT(row(), StartsWith("H.264 | Custom | "));
    EXPECT_TRUE(EncoderHost::IsSamePreset(*film->GetItemAt(0)->GetPreset(), *preset));
    RWT::RWTWatchFolder::WatchFolderOutput output;
    ASSERT_TRUE(watched->GetOutput(watched->GetOutputCount() - 1, output));
    EXPECT_TRUE(EncoderHost::IsSamePreset(*output.preset, *preset));
    SignIn();
    Settle();
    EXPECT_THAT(row(), StartsWith("H.264 | web | "));
    fs::remove(File("web"));
    Resume();
    Settle();
    EXPECT_THAT(row(), StartsWith("H.264 | Custom | "));
}

TEST_F(SettingsSync, NobodyUndoesWhatTheFormerUserDid) {
    MakeAccount();
    Go("second");
    Choose("mine", "F6");
    ASSERT_TRUE(RWT::UIUtils::ExecuteAndPostCmd(new PresetUIItemRenamePresetCmd(Find("mine"), u"my own"),
                                                RWT::ZDeed_RenamePreset));
    EXPECT_TRUE(AskCommand("Edit.Undo").enabled);
    SignIn();
    EXPECT_FALSE(AskCommand("Edit.Undo").enabled);
}

// The account was not there, so he was asked for another one. Somebody else's must not be replaced by his settings, and
// his own must not be cleared because they went there.
TEST_F(SettingsSync, SettingsToBeClearedGoToNoOtherAccount) {
    Choose("bert", "F6");
    MakeAccount(u"Bert", "other");
    std::string const others = support::ReadFile(mFolder / "other/Contents.xml");
    Go("second");
    Choose("anna", "F5");
    MakeAccount();
    std::string const settings = Settings();
    fs::rename(mFolder / "account", mFolder / "elsewhere");
    Answers answers;
    answers.Box(kUpload);
    PickAccount(answers, "other");
    answers.Box(box::kOK);
    RunCommand("File.SyncSettings.ClearSettings");
    EXPECT_THAT(UTF16to8(answers.Seen().back().texts.front()), HasSubstr("another account"));
    EXPECT_EQ(Settings(), settings);
    EXPECT_EQ(MenuText("File.SyncSettings"), "Anna");
    EXPECT_EQ(support::ReadFile(mFolder / "other/Contents.xml"), others);
}

TEST_F(SettingsSync, SettingsAreClearedOnExitOnceAllOfHisWorkHasLeft) {
    Choose("first", "F5");
    MakeAccount();
    CPreferences::GetInstance()->Set(RWT::foundation::sPrefSyncClearOnExit, true);
    Write("new");
    ListsChanged();
    std::string const settings = Settings();
    Restart();
    EXPECT_EQ(Settings(), settings);
    Sync(kUpload);
    ulk::uisupport::KeyCommandManager::Get().SetShortcut(RWT::UIUtils::GetCommandID("File.Add"), "F8");
    Restart();
    EXPECT_THAT(Settings(), HasSubstr("F8"));
    std::ignore = ulk::app::App::GetApp()->GetWorkspaceManager()->SaveAs(u"new");
    Restart();
    EXPECT_THAT(Settings(), HasSubstr("first new"));
    Sync(kDownload);
    Restart();
    EXPECT_FALSE(fs::exists(mFolder / "first/Anna"));
    EXPECT_EQ(Settings(), "first, F5, first, first") << "the computer's own presets never go";
    EXPECT_EQ(MenuText("File.SyncSettings"), "Sync Settings");
    SignIn();
    EXPECT_EQ(Settings(), settings);

    Go("second");
    SignIn();
    Restart();
    EXPECT_EQ(MenuText("File.SyncSettings"), "Anna") << "nobody wanted this of the second computer";
}

// The other computer has been at work since: what came from there is newer than what is here.
TEST_F(SettingsSync, ClearingReplacesNothingNewer) {
    Choose("first", "F5");
    MakeAccount();
    Go("second");
    SignIn();
    Sync(kUpload);  // the window had to fit into this small screen
    Go("first");
    Sync(kDownload);
    Choose("newer", "F6");
    Sync(kUpload);
    std::string const newer = Settings(), list = support::ReadFile(mFolder / "account/Contents.xml");

    Go("second");
    {
        Answers answers;
        answers.Box(kUpload);
        RunCommand("File.SyncSettings.ClearSettings");
        EXPECT_EQ(answers.Seen().size(), 1u) << "nothing had changed here";
    }
    EXPECT_EQ(MenuText("File.SyncSettings"), "Sync Settings");
    EXPECT_EQ(support::ReadFile(mFolder / "account/Contents.xml"), list);

    SignIn();
    EXPECT_EQ(Settings(), newer);
    Go("first");
    Choose("newest", "F7");
    Sync(kUpload);
    std::string const newest = Settings();
    Go("second");
    Choose("mine", "F8");
    std::string const mine = Settings();
    for (unsigned const answer : {unsigned(box::kCancel), kDownload}) {
        EXPECT_EQ(Settings(), mine);
        Answers answers;
        answers.Box(kUpload);
        LetRun(answers);
        answers.Box(answer);
        RunCommand("File.SyncSettings.ClearSettings");
        EXPECT_THAT(UTF16to8(answers.Seen().back().texts.front()), HasSubstr("replace cloud settings"));
    }
    EXPECT_EQ(MenuText("File.SyncSettings"), "Sync Settings");
    SignIn();
    EXPECT_EQ(Settings(), newest);
}

TEST_F(SettingsSync, TheLastCopyOfAPresetIsNotClearedOnExit) {
    Choose("first", "F5");
    MakeAccount();
    Choose("second", "F5");
    CPreferences::GetInstance()->Set(RWT::foundation::sPrefSyncClearOnExit, true);
    Sync(kUpload);
    std::string const settings = Settings();
    // Another computer's upload has taken it out of the account.
    fs::rename(mFolder / "account/Contents.xml", mFolder / "contents");
    std::string list = support::ReadFile(mFolder / "contents");
    std::size_t const name = list.find(" second.epr/"), start = name - 64;
    ASSERT_NE(name, list.npos);
    support::WriteFile(mFolder / "account/Contents.xml", list.erase(start, name + 12 - start));
    Restart();
    EXPECT_EQ(Settings(), settings);
    // The account is away, so nobody knows.
    fs::rename(mFolder / "account", mFolder / "away");
    Restart();
    EXPECT_EQ(Settings(), settings);
    fs::rename(mFolder / "away", mFolder / "account");
    fs::rename(mFolder / "contents", mFolder / "account/Contents.xml");
    Restart();
    EXPECT_EQ(MenuText("File.SyncSettings"), "Sync Settings");
}

TEST_F(SettingsSync, WhoSignsInKeepsHisTreeAndHisPresetsInSight) {
    auto const tree = [this] {
        Settle();
        std::string text;
        Manager().GetUserPresetsFolder()->ForEachRow([&](PresetsUIItem& row) {
            text += UTF16to8(row.GetPresetName()) + ", ";
            if (!row.GetIsFolder())
                EXPECT_THAT(UTF16to8(row.GetProxyPreset().GetPresetFilePath()),
                            StartsWith(UTF16to8(RWTBatch::GetUserPresetsPath()) + "/"));
        });
        return text;
    };
    Choose("Phone", "F5");
    Manager().DoCreateAlias({Find("Phone")}, Manager().GetUserPresetsFolder());
    std::string const first = tree();
    MakeAccount();
    EXPECT_EQ(tree(), first);

    Go("second");
    Write("Phone");
    Write("mine");
    ListsChanged();
    PresetRow const films = Manager().DoCreateGroupFolder(Manager().GetUserPresetsFolder(), false, u"Films");
    Manager().DoMovePresetsUIItems({Find("mine"), Find("Phone")}, {films, films});
    Manager().DoCreateAlias({Find("mine")}, Manager().GetUserPresetsFolder());
    std::string const own = tree();
    EXPECT_EQ(own, "User Presets & Groups, Films, mine, Phone, mine (Alias), ");
    SignIn();
    std::string const both = "User Presets & Groups, Films, mine, Phone_1, mine (Alias), Web, Phone, ";
    EXPECT_EQ(tree(), both);
    Restart();
    EXPECT_EQ(tree(), both);
    Restart([&] { fs::rename(mFolder / "second/PresetTree Anna.xml", mFolder / "second/Anna/.PresetTree.xml"); });
    EXPECT_EQ(tree(), both) << "where earlier versions kept it";
    // What happens to them now leaves those of the computer alone. They are no reason to keep his settings here.
    Manager().DoRemovePresetsUIItems({Find("Phone_1")}, true);
    CPreferences::GetInstance()->Set(RWT::foundation::sPrefSyncClearOnExit, true);
    Restart();
    EXPECT_EQ(MenuText("File.SyncSettings"), "Sync Settings");
    EXPECT_EQ(tree(), own);

    // The second time he sees what is in his account, and hears where the others are.
    Answers answers;
    PickAccount(answers);
    LetRun(answers);
    answers.Box(box::kOK);
    RunCommand("File.SyncSettings.SyncNow");
    EXPECT_THAT(UTF16to8(answers.Seen().back().texts.front()), HasSubstr("after Clear Settings"));
    EXPECT_EQ(tree(), "User Presets & Groups, Films, Web, Phone, ");
}

TEST_F(SettingsSync, TwoUsersOfOneComputerKeepTheirOwn) {
    MakeAccount(u"Anna");
    Choose("anna", "F5");
    std::string const anna = Settings();
    fs::create_directory(mFolder / "other");
    {
        Answers answers;
        answers.Box(kUpload);
        LetRun(answers);
        PickAccount(answers, "other");
        NameAccount(answers, u"Anna");
        LetRun(answers);
        RunCommand("File.SyncSettings.SyncFromDiffAct");
    }
    EXPECT_EQ(MenuText("File.SyncSettings"), "Anna 2");
    EXPECT_EQ(Settings(), "none, Ctrl+I") << "nothing of the first one stays";
    Choose("bert", "F6");
    std::string const bert = Settings();
    EXPECT_THAT(bert, testing::Not(HasSubstr("anna")));
    {
        Answers answers;
        answers.Box(kUpload);
        LetRun(answers);
        PickAccount(answers);
        LetRun(answers);
        RunCommand("File.SyncSettings.SyncFromDiffAct");
    }
    EXPECT_EQ(Settings(), anna);
    EXPECT_EQ(MenuText("File.SyncSettings"), "Anna");
}

TEST_F(SettingsSync, AFolderWithOtherFilesIsNoAccount) {
    support::WriteFile(mFolder / "first.txt", "mine");
    Answers answers;
    PickAccount(answers, "");
    answers.Box(box::kOK);
    answers.Folder({});
    RunCommand("File.SyncSettings.SyncNow");
    EXPECT_THAT(UTF16to8(answers.Seen().at(2).texts.front()), HasSubstr("other files"));
    EXPECT_EQ(MenuText("File.SyncSettings"), "Sync Settings");
    EXPECT_FALSE(fs::exists(mFolder / "account.xml"));
}

TEST_F(SettingsSync, CanBeCancelledAtOnce) {
    Choose("first", "F5");
    MakeAccount();
    Choose("second", "F6");
    std::string const settings = Settings();
    Answers answers;
    answers.Dialog([](UI_Dialog& progress) { progress.DefaultCloseCancel(); });
    answers.Box(box::kCancel);  // on a slow machine the question is open by then
    RunCommand("File.SyncSettings.SyncNow");
    EXPECT_EQ(Settings(), settings);
    EXPECT_FALSE(fs::exists(mFolder / "first/Anna/Shortcutsmac"));
}

// The drive of the account does not answer while he cancels, and for long after.
TEST_F(SettingsSync, ACancelledOneIsForgottenUntilItsDriveAnswers) {
    using namespace RWT::CloudServices;
    struct Drive {
        qelcore::threads::Gate answers;
        int asked = 0;
        std::atomic<int> allowed = 0;
    };
    struct Slow : SyncOperation {
        Slow(std::shared_ptr<Drive> drive, DirectionCallback ask) : drive(drive), ask(ask) {}
        UTF16String GetDescription() override { return u""; }
        void Run() override {
            drive->answers.PassThrough();
            SyncType direction = kSync_Ask;
            if (ask(direction, true)) ++drive->allowed;
        }
        std::shared_ptr<Drive> drive;
        DirectionCallback ask;
    };
    struct Sessions : ICloudServicesManager, ICloudSession {
        explicit Sessions(std::shared_ptr<Drive> drive) : drive(drive) {}
        Ref<ICloudSession> OpenSession(UI_Node*, MessageFunction, UTF16String const&, UTF16String const&,
                                       UTF16String const&, std::function<bool(UTF16String const&)>) override {
            return Ref<ICloudSession>(this);
        }
        Dir GetAccountFolder(UTF16String const&) override { return {}; }
        bool HasBeenTransferred(Dir const&, UTF16String const&) override { return true; }
        Comparison CompareWithAccount(UTF16String const&, Dir const&, std::vector<SettingsPart> const&) override {
            return {};
        }
        bool NoteArrival(UTF16String const&) override { return false; }
        UTF16String GetUserID() const override { return u"Anna"; }
        UTF16String GetUserGUID() const override { return u"id"; }
        UTF16String GetAuthToken() const override { return {}; }
        bool IsSignedIn() const override { return true; }
        Ref<SyncOperation> CreateSyncOperation(SyncType, UTF16String const&, std::vector<UTF16String> const&,
                                               DirectionCallback ask) override {
            ++drive->asked;
            return Ref<SyncOperation>(new Slow(drive, ask));
        }
        std::shared_ptr<Drive> drive;
    };
    Choose("first", "F5");
    MakeAccount();
    std::string const settings = Settings();
    auto const drive = std::make_shared<Drive>();
    ZKL::RegisterClass(kCloudServicesManagerID,
                       [=] { return Ref<ZKL::ZKLUnknown>(static_cast<ICloudSession*>(new Sessions(drive))); });
    auto const cancelled = [](UI_Dialog& progress) { progress.DefaultCloseCancel(); };
    Answers answers;
    answers.Dialog(cancelled);
    RunCommand("File.SyncSettings.SyncNow");
    answers.Box(box::kOK);
    RunCommand("File.SyncSettings.SyncNow");
    EXPECT_THAT(UTF16to8(answers.Seen().back().texts.front()), HasSubstr("still waits for the drive"));
    EXPECT_EQ(drive->asked, 1);

    drive->answers.Open();
    EXPECT_TRUE(qelcore::threads::WaitForExecutors(60000));
    EXPECT_EQ(drive->allowed, 0) << "nobody was asked";
    answers.Dialog(cancelled);
    answers.Box(box::kCancel);  // on a slow machine the question is open by then
    RunCommand("File.SyncSettings.SyncNow");
    EXPECT_EQ(drive->asked, 2);
    EXPECT_EQ(Settings(), settings);
}

// A sync service may have brought the account itself, but not yet what is in it: no reason to fill it.
TEST_F(SettingsSync, AnAccountThatIsStillArrivingIsNotTakenForANewOne) {
    Choose("first", "F5");
    MakeAccount();
    std::string const settings = Settings();
    Go("second");
    Choose("second", "F6");
    std::string const own = Settings();
    fs::rename(mFolder / "account/Contents.xml", mFolder / "contents");
    {
        Answers answers;
        PickAccount(answers);
        LetRun(answers);
        answers.Box(box::kOK);
        RunCommand("File.SyncSettings.SyncNow");
        EXPECT_THAT(UTF16to8(answers.Seen().back().texts.front()), HasSubstr("not complete"));
    }
    EXPECT_EQ(Settings(), own);
    EXPECT_EQ(MenuText("File.SyncSettings"), "Sync Settings");
    fs::rename(mFolder / "contents", mFolder / "account/Contents.xml");
    SignIn();
    EXPECT_EQ(Settings(), settings + ", second");
}

// Where the folder is still empty, he is asked for a name. The service then finds two accounts in it, and keeps one.
TEST_F(SettingsSync, WhoSignsInBeforeHisAccountHasArrivedKeepsIt) {
    Choose("first", "F5");
    MakeAccount();
    SyncPreferencesPage::SetSyncPref(RWT::CloudServices::kSync_Download);
    std::string const first = Settings(), account = mFolder / "account", onItsWay = mFolder / "on its way";
    fs::rename(account, onItsWay);
    Go("second");
    Choose("second", "F6");
    MakeAccount(u"anna");
    std::string const second = Settings();
    fs::copy(onItsWay, account, fs::copy_options::recursive | fs::copy_options::skip_existing);

    Go("first");
    Sync(box::kCancel);
    EXPECT_EQ(Settings(), first) << "to download without a question was his wish for the account that he knew";
    Sync(kDownload);
    EXPECT_EQ(Settings(), second);
    EXPECT_EQ(MenuText("File.SyncSettings"), "Anna");
    fs::copy(onItsWay, account, fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    Go("second");
    Sync(kDownload);
    EXPECT_EQ(Settings(), first);
    EXPECT_EQ(MenuText("File.SyncSettings"), "anna");

    // It arrives while he types.
    fs::remove_all(account);
    fs::create_directory(account);
    Go("third");
    Answers answers;
    PickAccount(answers);
    answers.Dialog([&](UI_Dialog& dialog) {
        fs::remove(account);
        fs::rename(onItsWay, account);
        User::Type(*dialog.GetTypedControlForID<UI_TextEdit>("UI_TextEditName"), u"Anna");
        User::Click(*dialog.GetTypedControlForID<UI_TextButton>("UI_TextButtonOK"));
    });
    LetRun(answers);
    RunCommand("File.SyncSettings.SyncNow");
    EXPECT_EQ(Settings(), first);
}

// Whatever a session says, only a plain name becomes a folder, and a failure leaves the former user.
TEST_F(SettingsSync, AForeignNameReachesNoOtherFolder) {
    using namespace RWT::CloudServices;
    struct Fails : SyncOperation {
        UTF16String GetDescription() override { return u""; }
        void Run() override { throw qelcore::filesupport::file_exception("The drive is gone."); }
    };
    struct Hostile : ICloudServicesManager, ICloudSession {
        explicit Hostile(UTF16String id) : user(std::move(id)) {}
        Ref<ICloudSession> OpenSession(UI_Node*, MessageFunction, UTF16String const&, UTF16String const&,
                                       UTF16String const&, std::function<bool(UTF16String const&)>) override {
            return Ref<ICloudSession>(this);
        }
        Dir GetAccountFolder(UTF16String const&) override { return {}; }
        bool HasBeenTransferred(Dir const&, UTF16String const&) override { return true; }
        Comparison CompareWithAccount(UTF16String const&, Dir const&, std::vector<SettingsPart> const&) override {
            return {};
        }
        bool NoteArrival(UTF16String const&) override { return true; }
        UTF16String GetUserID() const override { return user; }
        UTF16String GetUserGUID() const override { return u"id"; }
        UTF16String GetAuthToken() const override { return {}; }
        bool IsSignedIn() const override { return true; }
        Ref<SyncOperation> CreateSyncOperation(SyncType, UTF16String const&, std::vector<UTF16String> const&,
                                               DirectionCallback) override {
            return Ref<SyncOperation>(new Fails);
        }
        UTF16String user;
    };
    Choose("first", "F5");
    MakeAccount();
    std::string const settings = Settings();
    support::WriteFile(mFolder / "precious", "mine");
    qelcore::debug::SetErrorReport([](auto const&) {});
    for (char16_t const* name : {u"..", u"../..", u"", u"Presets", u"a/../..", u"Bert"}) {
        ZKL::RegisterClass(kCloudServicesManagerID,
                           [=] { return Ref<ZKL::ZKLUnknown>(static_cast<ICloudSession*>(new Hostile(name))); });
        Answers answers;
        if (name == std::u16string_view(u"Bert")) {
            LetRun(answers);
            answers.Box(box::kOK);
        }
        RunCommand("File.SyncSettings.SyncNow");
        EXPECT_EQ(MenuText("File.SyncSettings"), "Anna");
    }
    EXPECT_EQ(Settings(), settings);
    EXPECT_EQ(support::ReadFile(mFolder / "precious"), "mine");
    EXPECT_FALSE(fs::exists(mFolder / "first/Bert"));
}

// The program was killed while it collected the first settings for a new account, or while it cleared them.
TEST_F(SettingsSync, HalfOfTheSettingsNeverPassForAll) {
    Choose("first", "F5");
    Choose("second", "F6");
    std::string const settings = Settings();
    fs::create_directories(mFolder / "first/Anna/Presets");
    fs::copy(File("first"), mFolder / "first/Anna/Presets");
    MakeAccount();
    EXPECT_EQ(Settings(), settings);

    std::string const whole = mFolder / "first/Anna", half = mFolder / "half";
    fs::copy(whole, half, fs::copy_options::recursive);
    Clear(kDontUpload);
    fs::remove(half + "/Preferences.xml");
    fs::remove(half + "/Presets/first.epr");
    fs::rename(half, whole);
    SignIn();
    EXPECT_EQ(Settings(), settings);
}

TEST_F(SettingsSync, AnAccountWithoutPreferencesIsNotMixedWithWhatIsHere) {
    Choose("first", "F5");
    MakeAccount();
    std::string list = support::ReadFile(mFolder / "account/Contents.xml");
    list.replace(list.find("\"Settings\""), 10, "\"Nothing\"");
    support::WriteFile(mFolder / "account/Contents.xml", list);
    Go("second");
    Choose("second", "F6");
    {
        Answers answers;
        PickAccount(answers);
        LetRun(answers);
        LetRun(answers);
        RunCommand("File.SyncSettings.SyncNow");
    }
    EXPECT_EQ(Settings(), "second, F5, first, first, second");
    Go("first");
    Sync(kDownload);
    EXPECT_EQ(Settings(), "second, F5, first, first");
}

TEST_F(SettingsSync, AFirstUploadThatFailsLeavesNoUser) {
    support::SmallDisk const disk;
    if (!disk.IsThere()) GTEST_SKIP() << "only root can mount a disk";
    Choose("first", "F5");
    support::WriteFile(File("large"), PresetText("large", "", Guid::CreateUnique(), std::string(100'000, ' ')));
    ListsChanged();
    std::string const settings = Settings();
    fs::create_directory(disk / "account");
    fs::create_directory_symlink(disk / "account", mFolder / "full");
    Answers answers;
    PickAccount(answers, "full");
    NameAccount(answers, u"Anna");
    LetRun(answers);
    LetRun(answers);
    answers.Box(box::kOK);
    RunCommand("File.SyncSettings.SyncNow");
    EXPECT_THAT(UTF16to8(answers.Seen().back().texts.front()), HasSubstr("could not be saved"));
    EXPECT_EQ(MenuText("File.SyncSettings"), "Sync Settings");
    EXPECT_EQ(Settings(), settings);
    EXPECT_FALSE(fs::exists(mFolder / "first/Anna"));
}

TEST_F(SettingsSync, ShortcutsSurviveAKillOnTheirWay) {
    Choose("first", "F5");
    MakeAccount();
    Restart([this] { fs::rename(mFolder / "first/Anna/Shortcuts", mFolder / "first/Anna/Shortcutsmac"); });
    EXPECT_EQ(Settings(), "first, F5, first, first");
    EXPECT_FALSE(fs::exists(mFolder / "first/Anna/Shortcutsmac"));
}

// No account carries them, so they belong to the computer, as the choice among them does.
TEST_F(SettingsSync, MetadataTemplatesOutliveTheUser) {
    using RWT::foundation::AppUtils::GetXMPTemplateFolderDir;
    MakeAccount();
    GetXMPTemplateFolderDir(true).Create();
    support::WriteFile(UTF16to8(GetXMPTemplateFolderDir(true).FullPath()) + "/Mine.xmp", "mine");
    Clear(kDontUpload);
    EXPECT_EQ(GetXMPTemplateFolderDir(true).Files().size(), 1u);
}
