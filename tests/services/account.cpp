// Settings on their way between two computers and an account in a folder: whatever happens, each side has all of them
// as they were, or all of them as they should be.
#include <gmock/gmock.h>
#include <sys/stat.h>

#include <filesystem>
#include <map>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/FolderChange.h"
#include "platform/services/CloudServices/Transfer.h"
#include "tests/support/KillAtStep.h"
#include "tests/support/TestFolders.h"

namespace fs = std::filesystem;
using namespace RWT::CloudServices;
using qelcore::filesupport::file_exception;
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;
using testing::Contains;
using testing::Key;
using testing::Pair;

namespace {
using Files = std::map<std::string, std::string>;

Files FilesIn(fs::path const& folder) {
    Files files;
    for (auto const& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && entry.path().filename() != ".transferred.xml")
            files[entry.path().lexically_relative(folder)] = support::ReadFile(entry.path());
    return files;
}

void Fill(fs::path const& folder, Files const& files) {
    fs::remove_all(folder);
    for (char const* name : {"Presets", "SavedWorkspaces", "Shortcutsmac"}) fs::create_directories(folder / name);
    for (auto const& [name, text] : files) {
        fs::create_directories((folder / name).parent_path());
        support::WriteFile(folder / name, text);
    }
}

Files const kOld{{"Preferences.xml", "old"},         {"AppPrefs.xml", "same"},
                 {"Presets/Phone.epr", "old phone"}, {"Presets/Mine.epr", "mine"},
                 {"Shortcutsmac/Custom.xml", "F2"},  {"SavedWorkspaces/Default.xml", "old"},
                 {"Metadata/Rule.xmp", "stays"},     {".directory", "stays"}};
Files const kNew{{"Preferences.xml", "new"},         {"AppPrefs.xml", "same"},
                 {"Presets/Phone.epr", "new phone"}, {"Presets/Web & \"more\" \u00e4.epr", "web"},
                 {"Shortcutsmac/Custom.xml", "F3"},  {"SavedWorkspaces/Colour.xml", "new"}};
Files With(Files files, Files const& more) {
    files.insert(more.begin(), more.end());
    return files;
}
// What a computer with the old settings has after a download of the new ones.
Files const kDownloaded = With(kNew, {{"Metadata/Rule.xmp", "stays"}, {".directory", "stays"}});
}  // namespace

class AccountInAFolder : public testing::Test {
protected:
    AccountInAFolder() {
        fs::create_directory(mFolder / "account");
        Account::Create(Dir(UTF8to16(mFolder / "account")), u"Anna");
        Fill(mFolder / "here", kOld);
        Fill(mFolder / "there", kNew);
        // Failures are expected.
        qelcore::debug::SetErrorReport([](auto const&) {});
    }
    ~AccountInAFolder() override { qelcore::debug::SetErrorReport({}); }

    enum class Result { kTransferred, kStopped, kFailed };
    Result Move(
        std::string const& computer, SyncType direction, std::vector<char16_t const*> const& kinds = kAll,
        DirectionCallback ask = [](SyncType&, bool) { return true; }) {
        Dir const settings(UTF8to16(mFolder / computer));
        std::vector<Dir> folders;
        for (char16_t const* kind : kinds) folders.push_back(*kind ? Dir(settings, kind) : settings);
        Ptr<Transfer> const transfer =
            new Transfer(Account::Find(Dir(UTF8to16(mFolder / "account"))).value(), direction, settings, folders, ask);
        transfer->StartSynchronous();
        try {
            transfer->RethrowError();
        } catch (file_exception const&) {
            return Result::kFailed;
        }
        return transfer->HasTransferred() ? Result::kTransferred : Result::kStopped;
    }
    Files On(std::string const& computer) { return FilesIn(mFolder / computer); }
    // What another computer gets that has nothing yet.
    Files InAccount() {
        Fill(mFolder / "empty", {});
        return Move("empty", kSync_Download) == Result::kTransferred ? On("empty") : Files{{"incomplete", ""}};
    }
    fs::path FileInAccount(std::string const& text) { return mFolder / "account/Files/" + Hash(text); }

    static inline std::vector<char16_t const*> const kAll{u"", u"SavedWorkspaces", u"Shortcutsmac", u"Presets"};
    support::TempFolder mFolder;
};

TEST_F(AccountInAFolder, CarriesAllThatIsListedAndNothingElse) {
    Files const there = On("there");
    EXPECT_EQ(Move("there", kSync_Upload), Result::kTransferred);
    EXPECT_EQ(Move("here", kSync_Download), Result::kTransferred);
    EXPECT_EQ(On("here"), kDownloaded);
    EXPECT_EQ(On("there"), there);

    // A kind that was never uploaded is left alone, and one that is not asked for too.
    Account::Create(Dir(UTF8to16(mFolder / "account")), u"Bert");
    Fill(mFolder / "here", kOld);
    Move("there", kSync_Upload, {u"Presets", u"SavedWorkspaces"});
    Move("here", kSync_Download, {u"Presets", u"Shortcutsmac"});
    Files expected = kOld;
    expected.erase("Presets/Mine.epr");
    for (auto const& [name, text] : kNew)
        if (name.starts_with("Presets/")) expected[name] = text;
    EXPECT_EQ(On("here"), expected);
}

TEST_F(AccountInAFolder, TellsWhetherAnythingDiffers) {
    auto const differs = [this] {
        bool found = false;
        EXPECT_EQ(Move("there", kSync_Ask, kAll,
                       [&](SyncType&, bool conflict) {
                           found = conflict;
                           return false;
                       }),
                  Result::kStopped);
        return found;
    };
    EXPECT_TRUE(differs());
    Move("there", kSync_Upload);
    EXPECT_FALSE(differs());
    support::WriteFile(FileInAccount("web"), "damaged");
    EXPECT_TRUE(differs());
    Move("there", kSync_Upload);
    EXPECT_FALSE(differs()) << "an upload mends the account";
    fs::remove(mFolder / "there/AppPrefs.xml");
    EXPECT_TRUE(differs());
}

TEST_F(AccountInAFolder, ADownloadNeedsAWholeAccount) {
    std::string const account = mFolder / "account";
    struct Case {
        char const* what;
        std::function<void()> damage;
        Result result = Result::kFailed;
    };
    std::string const web = FileInAccount("web"), list = account + "/Contents.xml";
    auto const replace = [&](std::string const& from, std::string const& to) {
        std::string text = support::ReadFile(list);
        text.replace(text.find(from), from.size(), to);
        support::WriteFile(list, text);
    };
    for (Case const& one :
         std::vector<Case>{{"a file has not arrived", [&] { fs::remove(web); }},
                           {"a file has arrived in part", [&] { support::WriteFile(web, "we"); }},
                           {"a pipe in the place of a file", [&] { fs::remove(web), mkfifo(web.c_str(), 0600); }},
                           {"a folder in the place of a file", [&] { fs::remove(web), fs::create_directory(web); }},
                           {"the list has not arrived", [&] { fs::remove(list); }},
                           {"the list has arrived in part",
                            [&] { support::WriteFile(list, support::ReadFile(list).substr(0, 300)); }},
                           {"a name that leads elsewhere", [&] { replace("Phone.epr", "../../evil"); }},
                           {"a hidden name", [&] { replace("Phone.epr", ".transferred.xml"); }},
                           {"a path for a hash", [&] { replace(Hash("web"), "../account.xml"); }},
                           {"conflict copies of a sync service",
                            [&] {
                                support::WriteFile(account + "/Contents (Bert's conflicted copy).xml", "?");
                                support::WriteFile(account + "/Files/web (1)", "?");
                            },
                            Result::kTransferred}}) {
        Fill(mFolder / "here", kOld);
        fs::remove_all(account + "/Files");
        Move("there", kSync_Upload);
        one.damage();
        EXPECT_EQ(Move("here", kSync_Download), one.result) << one.what;
        EXPECT_EQ(On("here"), one.result == Result::kFailed ? kOld : kDownloaded) << one.what;
    }
    EXPECT_FALSE(fs::exists(mFolder / "evil"));
}

TEST_F(AccountInAFolder, AFullDiskChangesNothing) {
    support::SmallDisk const disk;
    if (!disk.IsThere()) GTEST_SKIP() << "only root can mount a disk";
    Move("there", kSync_Upload);
    support::WriteFile(mFolder / "there/Presets/Large.epr", std::string(100'000, 'x'));

    fs::copy(mFolder / "account", disk / "account", fs::copy_options::recursive);
    fs::rename(mFolder / "account", mFolder / "whole");
    fs::create_directory_symlink(disk / "account", mFolder / "account");
    EXPECT_EQ(Move("there", kSync_Upload), Result::kFailed);
    EXPECT_EQ(InAccount(), kNew);

    fs::remove(mFolder / "account");
    fs::remove_all(disk / "account");
    fs::rename(mFolder / "whole", mFolder / "account");
    Move("there", kSync_Upload);
    Fill(disk / "here", kOld);
    fs::remove_all(mFolder / "here");
    fs::create_directory_symlink(disk / "here", mFolder / "here");
    EXPECT_EQ(Move("here", kSync_Download), Result::kFailed);
    EXPECT_EQ(FilesIn(disk / "here"), kOld);
}

// Its folder may still be there, and empty: the place where a stick or a network drive was.
TEST_F(AccountInAFolder, ADrivePulledOutTakesNoUpload) {
    Move("here", kSync_Upload);
    for (bool const isThere : {true, false}) {
        int questions = 0;
        Result const result = Move("there", kSync_Upload, kAll, [&](SyncType&, bool) {
            if (++questions > 1) return false;
            fs::rename(mFolder / "account", mFolder / "drive");
            if (isThere) fs::create_directory(mFolder / "account");
            return true;
        });
        EXPECT_EQ(result, Result::kFailed) << "the user hears of it";
        EXPECT_FALSE(fs::exists(mFolder / "account/Contents.xml"));
        EXPECT_FALSE(fs::exists(mFolder / "account/Files"));
        fs::remove(mFolder / "account");
        fs::rename(mFolder / "drive", mFolder / "account");
    }
}

// A folder that cannot be read must not look like one whose files the user has deleted.
TEST_F(AccountInAFolder, AMissingFolderTakesNothingAway) {
    Move("there", kSync_Upload);
    fs::remove_all(mFolder / "there/Presets");
    EXPECT_EQ(Move("there", kSync_Upload), Result::kFailed);
    EXPECT_EQ(InAccount(), kNew);
}

TEST_F(AccountInAFolder, TwoComputersAtOnceLeaveItWhole) {
    // While one is about to upload or download, the other one does so from beginning to end.
    Move("here", kSync_Upload);
    std::vector<SyncType> wishes;
    auto const meanwhile = [&](SyncType& direction, bool) {
        wishes.push_back(direction);
        if (direction == kSync_Ask) direction = kSync_Upload;
        return Move("there", kSync_Upload) == Result::kTransferred;
    };
    Files const uploaded = With(kNew, {});
    EXPECT_EQ(Move("here", kSync_Upload, kAll, meanwhile), Result::kTransferred);
    EXPECT_EQ(wishes, (std::vector{kSync_Upload, kSync_Ask})) << "nobody had chosen to replace what has just come";
    EXPECT_EQ(InAccount().at("Presets/Phone.epr"), "old phone");

    Fill(mFolder / "third", {{"Preferences.xml", "third"}});
    EXPECT_EQ(Move("third", kSync_Download, kAll, meanwhile), Result::kTransferred);
    EXPECT_EQ(On("third"), uploaded) << "what the other one has just uploaded";
    EXPECT_EQ(InAccount(), uploaded);

    // An upload may take minutes, in which the other one begins and ends his.
    Account const account = Account::Find(Dir(UTF8to16(mFolder / "account"))).value();
    Account::Stored const old = account.Read();
    Move("here", kSync_Upload);
    EXPECT_FALSE(account.Replace(old, {}));
    EXPECT_EQ(InAccount().at("Presets/Phone.epr"), "old phone");
}

TEST_F(AccountInAFolder, AKillAtAnyStepLeavesAllOrNothing) {
    Move("there", kSync_Upload);
    int before = 0, after = 0;
    for (int step = 1;; ++step) {
        Fill(mFolder / "here", kOld);
        bool const killed = support::KillAtStep(step, [this] { Move("here", kSync_Download); });
        // The next start of the program looks at this first.
        ASSERT_TRUE(qelcore::filesupport::FolderChange::Finish(Dir(UTF8to16(mFolder / "here"))));
        Files files = On("here");
        std::erase_if(files, [](auto const& file) { return file.first.starts_with(".change/"); });
        std::erase_if(files, [](auto const& file) { return file.first.starts_with(".save-"); });
        (files == kOld ? before : after) += 1;
        if (files != kOld) ASSERT_EQ(files, kDownloaded) << "killed at step " << step;
        if (!killed) break;
        // Nothing of the broken run disturbs the next one.
        ASSERT_EQ(Move("here", kSync_Download), Result::kTransferred) << step;
        ASSERT_FALSE(fs::exists(mFolder / "here/.change"));
    }
    EXPECT_GT(before, 5);
    EXPECT_GT(after, 5);

    for (int step = 1;; ++step) {
        Fill(mFolder / "here", kOld);
        Move("there", kSync_Upload);
        bool const killed = support::KillAtStep(step, [this] { Move("here", kSync_Upload); });
        Files const files = InAccount();
        if (files != kNew)
            ASSERT_EQ(With(files, {{"Metadata/Rule.xmp", "stays"}, {".directory", "stays"}}), kOld) << step;
        if (!killed) break;
    }
}

TEST_F(AccountInAFolder, KnowsWhichPresetsHaveLeftTheComputer) {
    auto const haveLeft = [this] {
        return Transfer::HasBeenTransferred(Dir(UTF8to16(mFolder / "there/Presets")), u"Presets");
    };
    EXPECT_FALSE(haveLeft());
    Move("there", kSync_Upload);
    EXPECT_TRUE(haveLeft());
    support::WriteFile(mFolder / "there/Presets/Phone.epr", "changed");
    EXPECT_FALSE(haveLeft());
    Move("there", kSync_Download);
    EXPECT_TRUE(haveLeft());
}

TEST_F(AccountInAFolder, KnowsWhatIsNowhereElse) {
    std::string const here = mFolder / "there", phone = here + "/Presets/Phone.epr";
    struct Case {
        char const* what;
        std::function<void()> change;
        bool isKept, hasWorkHere, hasNewsThere;
    };
    auto const uploadElsewhere = [&](std::string const& name, std::string const& text) {
        Move("other", kSync_Download);
        std::string const file = mFolder / ("other/" + name);
        text.empty() ? void(fs::remove(file)) : support::WriteFile(file, text);
        Move("other", kSync_Upload);
    };
    for (Case const& one : std::vector<Case>{
             {"nothing has changed", [] {}, true, false, false},
             {"a preset has changed here", [&] { support::WriteFile(phone, "changed"); }, false, true, false},
             {"a preset was deleted here", [&] { fs::remove(phone); }, true, true, false},
             {"a workspace has changed here",
              [&] { support::WriteFile(here + "/SavedWorkspaces/Colour.xml", "wider"); }, true, false, false},
             {"a workspace is new here", [&] { support::WriteFile(here + "/SavedWorkspaces/New.xml", "new"); }, false,
              true, false},
             {"the preset is the computer's own, too",
              [&] {
                  support::WriteFile(phone, "changed");
                  support::WriteFile(mFolder / "copies/Same.epr", "changed");
              },
              true, true, false},
             {"elsewhere there is a new preset", [&] { uploadElsewhere("Presets/New.epr", "new"); }, true, false, true},
             {"elsewhere there is a new preset, and only workspaces were transferred since",
              [&] {
                  uploadElsewhere("Presets/New.epr", "new");
                  support::WriteFile(here + "/SavedWorkspaces/Colour.xml", "wider");
                  ASSERT_EQ(Move("there", kSync_Upload, {u"SavedWorkspaces"}), Result::kTransferred);
              },
              true, false, true},
             {"elsewhere a preset has changed", [&] { uploadElsewhere("Presets/Phone.epr", "newer"); }, false, false,
              true},
             {"elsewhere a preset has changed again and again",
              [&] {
                  for (char const* text : {"newer", "newest", "the last"}) uploadElsewhere("Presets/Phone.epr", text);
              },
              false, false, true},
             {"a preset has changed here, and a sync service has put its upload aside",
              [&] {
                  std::string const list = support::ReadFile(mFolder / "account/Contents.xml");
                  support::WriteFile(phone, "changed");
                  ASSERT_EQ(Move("there", kSync_Upload), Result::kTransferred);
                  support::WriteFile(mFolder / "account/Contents.xml", list);
              },
              false, true, true},
             {"elsewhere a preset was deleted", [&] { uploadElsewhere("Presets/Phone.epr", ""); }, false, true, true},
             {"a file has not arrived", [&] { fs::remove(FileInAccount("web")); }, false, true, false},
             {"the list has not arrived", [&] { fs::remove(mFolder / "account/Contents.xml"); }, false, true, true}}) {
        Fill(mFolder / "there", kNew);
        Fill(mFolder / "other", {});
        Fill(mFolder / "copies", {});
        ASSERT_EQ(Move("there", kSync_Upload), Result::kTransferred);
        one.change();
        Dir const settings(UTF8to16(here));
        Comparison const found = Transfer::Compare(
            Account::Find(Dir(UTF8to16(mFolder / "account"))).value(), settings,
            {{.folder = Dir(settings, u"Presets"), .copies = Dir(UTF8to16(mFolder / "copies"))},
             {.folder = Dir(settings, u"SavedWorkspaces"), .isLayout = [](UTF8String const&) { return true; }},
             {.folder = settings}});
        EXPECT_EQ(found.isKept, one.isKept) << one.what;
        EXPECT_EQ(found.hasWorkHere, one.hasWorkHere) << one.what;
        EXPECT_EQ(found.hasNewsThere, one.hasNewsThere) << one.what;
    }
}

TEST_F(AccountInAFolder, AsksAgainWhenAnotherComputerUploadsMeanwhile) {
    Move("there", kSync_Upload);
    Fill(mFolder / "other", {});
    Move("other", kSync_Download);
    int asked = 0;
    EXPECT_EQ(Move("there", kSync_Ask, kAll,
                   [&](SyncType& direction, bool) {
                       direction = kSync_Upload;
                       if (++asked > 1) return false;
                       support::WriteFile(mFolder / "other/Presets/New.epr", "new");
                       return Move("other", kSync_Upload) == Result::kTransferred;
                   }),
              Result::kStopped);
    EXPECT_EQ(asked, 2);
    EXPECT_TRUE(InAccount().contains("Presets/New.epr"));
}

TEST_F(AccountInAFolder, AnUploadThatNobodyChoseReplacesOnlyWhatIsKnownHere) {
    Move("there", kSync_Upload);
    std::vector<SyncType> wishes;
    auto const note = [&](SyncType& direction, bool) {
        wishes.push_back(direction);
        return false;
    };
    Move("there", kSync_UploadOverKnown, kAll, note);
    Move("here", kSync_Upload);
    Move("there", kSync_UploadOverKnown, kAll, note);
    EXPECT_EQ(wishes, (std::vector{kSync_Upload, kSync_Ask}));
}

// Whoever else can write into the folder must not reach the user's other files.
TEST_F(AccountInAFolder, LinksInItLeadNowhere) {
    std::string const account = mFolder / "account", outside = mFolder / "outside";
    for (char const* name : {"Contents.xml", "account.xml", "Files"}) {
        Fill(mFolder / "here", kOld);
        ASSERT_EQ(Move("there", kSync_Upload), Result::kTransferred);
        Move("here", kSync_Upload);  // some files are the former ones by now
        fs::rename(account + "/" + name, outside);
        fs::create_symlink(outside, account + "/" + name);
        auto const read = [&] {
            return fs::is_directory(outside) ? FilesIn(outside) : Files{{"", support::ReadFile(outside)}};
        };
        Files const before = read();
        Fill(mFolder / "here", {{"Preferences.xml", "mine"}});
        for (SyncType const direction : {kSync_Upload, kSync_Download})
            EXPECT_EQ(Move("here", direction), Result::kFailed) << name;
        // The link comes while the user is asked.
        fs::remove(account + "/" + name);
        fs::rename(outside, account + "/" + name);
        EXPECT_EQ(Move("here", kSync_Upload, kAll,
                       [&](SyncType&, bool) {
                           fs::rename(account + "/" + name, outside);
                           fs::create_symlink(outside, account + "/" + name);
                           return true;
                       }),
                  Result::kFailed)
            << name;
        EXPECT_EQ(read(), before) << name;
        fs::remove(account + "/" + name);
        fs::rename(outside, account + "/" + name);
    }
    // A single file: an upload puts a real one into its place.
    std::string const web = FileInAccount("web");
    Move("there", kSync_Upload);
    fs::rename(web, outside);
    fs::create_symlink(outside, web);
    Move("there", kSync_Upload);
    EXPECT_TRUE(fs::is_regular_file(fs::symlink_status(web)));
}

TEST_F(AccountInAFolder, OldFilesGoInTheEnd) {
    auto const count = [this] { return std::distance(fs::directory_iterator(mFolder / "account/Files"), {}); };
    Move("there", kSync_Upload);
    auto const few = count();
    for (int turn = 0; turn < 10; ++turn) {
        support::WriteFile(mFolder / "there/Preferences.xml", std::to_string(turn));
        Move("there", kSync_Upload);
    }
    EXPECT_LE(count(), few + 2) << "those of the last two uploads";
}

// The name of an account comes from outside and becomes the name of a folder on this computer.
TEST_F(AccountInAFolder, EachAccountGetsANameOfItsOwnHere) {
    int number = 0;
    auto const nameFor = [&](char16_t const* name) {
        std::string const folder = mFolder / std::to_string(++number);
        fs::create_directory(folder);
        return KnownAccounts::Remember(Account::Create(Dir(UTF8to16(folder)), name));
    };
    EXPECT_EQ(nameFor(u"Anna"), u"Anna");
    EXPECT_EQ(nameFor(u"Anna"), u"Anna 2");
    EXPECT_EQ(nameFor(u"Presets"), u"Presets 2");
    EXPECT_EQ(nameFor(u"Queue.xml"), u"Queue.xml 2");
    EXPECT_EQ(nameFor(u"../../Anna"), u"-..-Anna");
    EXPECT_EQ(nameFor(u".."), u"--");
    EXPECT_EQ(nameFor(u". ."), u"User");
    Account const first = Account::Find(Dir(UTF8to16(mFolder / "1"))).value();
    EXPECT_EQ(KnownAccounts::Remember(first), u"Anna") << "the same account again";
    EXPECT_EQ(KnownAccounts::Find(u"Anna")->accountID, first.GetID());
    EXPECT_EQ(KnownAccounts::Remember(Account::Create(first.GetFolder(), u"Bert")), u"Bert")
        << "his stick is where hers was";

    // A damaged list is kept beside the new one.
    File const list(qelcore::filesupport::commondirs::LogDir().FullPath() + u"/CloudAccounts.xml");
    support::WriteFile(UTF16to8(list.FullPath()), "damaged");
    EXPECT_EQ(KnownAccounts::Remember(first), u"Anna");
    EXPECT_TRUE(File(list.FullPath() + u".unreadable").Exists());
}
