/*
 * Checks paths, folders, replacing saves, file stamps, descriptors and the user's common folders
 * against a real file system. Most tests use the fixture's temporary folder, prepare it with the
 * standard library and then look at it again from outside the tested classes. Counting the entries
 * shows that no temporary files stay behind. Some tests change the environment, a signal's
 * handling or a limit for the whole process, so what runs after them in the same process finds
 * these changed.
 */
#include "platform/core/qelcore/File.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/FileCare.h"
#include "platform/core/qelcore/FolderChange.h"
#include "platform/core/qelcore/Mounts.h"
#include "platform/core/qelcore/PropList.h"
#include "tests/support/TestFolders.h"

using namespace qelcore::filesupport;
using namespace qelcore::utility;
using qelcore::UTF16String;
using support::ReadFile;
using support::WriteFile;
namespace fs = std::filesystem;

namespace {
// The framework builds a new fixture for each test, so each one starts with a folder object of its
// own.
class Files : public testing::Test {
protected:
    File At(std::string const& name) const { return File(UTF8to16(folder / name)); }
    Dir DirAt(std::string const& name) const { return Dir(UTF8to16(folder / name)); }
    // what is in the folder, hidden files too
    std::size_t Count() const { return std::distance(fs::directory_iterator(folder.Path()), fs::directory_iterator()); }

    support::TempFolder folder;
};

TEST(Paths, HaveParts) {
    struct Case {
        UTF16String path, folder, name, title, extension;
    };
    // The title ends at the last dot, so "b.tar.gz" gives "b.tar" and ".gz", and a dot at the very
    // start of a name begins no extension. Slashes at the end or doubled do not count. The root
    // has neither a name nor a parent.
    Case const cases[] = {
        {u"/a/clip.mov", u"/a", u"clip.mov", u"clip", u".mov"},
        {u"/a.b/clip", u"/a.b", u"clip", u"clip", u""},
        {u"/a/b/", u"/a", u"b", u"b", u""},
        {u"/a//b.tar.gz", u"/a", u"b.tar.gz", u"b.tar", u".gz"},
        {u"/clip.", u"/", u"clip.", u"clip", u"."},
        {u"/a/.hidden", u"/a", u".hidden", u".hidden", u""},
        {u"/a/..", u"/a", u"..", u"..", u""},
        {u"clip.mov", u"", u"clip.mov", u"clip", u".mov"},
        {u"/", u"", u"", u"", u""},
        {u"", u"", u"", u"", u""},
    };
    for (auto const& [path, folder, name, title, extension] : cases) {
        File const file(path);
        EXPECT_EQ(file.Parent().FullPath(), folder) << UTF16to8(path);
        EXPECT_EQ(file.Name(), name) << UTF16to8(path);
        EXPECT_EQ(file.GetTitle(), title) << UTF16to8(path);
        EXPECT_EQ(file.GetExtension(), extension) << UTF16to8(path);
    }
    EXPECT_EQ(File(u"a.mov").GetExtension(false), u"mov");
    EXPECT_EQ(Dir(Dir(u"/"), u"a").FullPath(), u"/a");
    EXPECT_EQ(Dir(Dir(u"/a/"), u"b/").FullPath(), u"/a/b");
    // A bare name has no folder part, and the empty text must stay empty: with a slash added it
    // would mean the root.
    EXPECT_EQ(ZKL::PathUtils::AddTrailingSlash(ZKL::PathUtils::GetFullDirectoryPart(u"clip.mov")), u"");
    EXPECT_EQ(ZKL::PathUtils::AddTrailingSlash(u"/a"), u"/a/");
    EXPECT_EQ(ZKL::PathUtils::ToNormalizedPath(u"/a/./b/../c/"), u"/a/c");
    EXPECT_TRUE(ZKL::PathUtils::FileHasExtension(u"/a/P.XML", u".xml"));
    EXPECT_FALSE(ZKL::PathUtils::FileHasExtension(u"/a/xml", u".xml"));
}

TEST(Paths, NamesOfFilesArePlain) {
    struct Case {
        UTF16String name, legal;
    };
    // Each unwanted character becomes one dash. A name made of just two dots is replaced as a
    // whole because it means the parent folder, while dots next to other characters stay. The
    // length 10 is given so that the zero character counts as part of the text.
    Case const cases[] = {
        {u"a/b\\c:d*e?f\"g<h>i|j", u"a-b-c-d-e-f-g-h-i-j"},
        {UTF16String(u"tab\tnull\0.", 10), u"tab-null-."},
        {u"..", u"--"},
        {u"../Ä 🎬…", u"..-Ä 🎬…"},
        {u"", u""},
    };
    for (auto const& [name, legal] : cases) {
        EXPECT_EQ(FileUtils::ReplaceIllegalFileNameCharacters(name), legal);
        // An empty name stays empty and is still not plain, so the replacement alone does not
        // promise a usable name.
        EXPECT_EQ(FileUtils::IsPlainFileName(legal), !legal.empty());
    }
    for (auto const& name : {UTF16String(u"."), UTF16String(u".."), UTF16String(u"a/b"), UTF16String(u"a\0b", 3)})
        EXPECT_FALSE(FileUtils::IsPlainFileName(name));
}

TEST_F(Files, AnyNameOnDiskCanBeReached) {
    // The byte E9 on its own is not valid UTF-8, though Linux allows it in a name. The path must
    // survive the way to UTF-16 and back, or the listed file could not be opened.
    std::string const name = "caf\xE9 \xF0\x9F\x8E\xAC.mov";
    WriteFile(folder / name, "clip");
    auto const found = Dir(UTF8to16(folder.Path())).Files();
    ASSERT_EQ(found.size(), 1u);
    EXPECT_TRUE(found[0].Exists());
    EXPECT_TRUE(found[0].CopyTo(At("copy")));
    EXPECT_EQ(ReadFile(folder / "copy"), "clip");

    // a zero character would end the path for the system, which would then see the copy
    File const other(At("copy").FullPath() + UTF16String(u"\0.mov", 5));
    EXPECT_FALSE(other.Exists());
    EXPECT_FALSE(other.CopyTo(At("second")));
    // Cut at the zero character, this path would name the copy and delete it.
    other.Delete();
    EXPECT_TRUE(At("copy").Exists());
}

TEST_F(Files, FolderListsFilesAndAlwaysEnds) {
    for (auto const* name : {"b.mov", ".hidden.mov", "sub/deep/a.mov", "sub/c.mov", ".cache/no.mov"}) {
        fs::create_directories(fs::path(folder / name).parent_path());
        WriteFile(folder / name, "");
    }
    // This link leads back to the top folder. Following it would never end, so a recursive listing
    // does not enter linked folders.
    fs::create_directory_symlink(folder.Path(), folder / "sub/loop");
    fs::create_symlink("b.mov", folder / "link.mov");
    fs::create_symlink("nowhere", folder / "dead.mov");
    // A pipe is not a regular file, and opening one can block; it is left out like the dead link.
    ASSERT_EQ(mkfifo((folder / "pipe.mov").c_str(), 0600), 0);

    // The names are not sorted here, so the expected order is the one Files gives.
    auto const names = [&](bool recursive) {
        std::vector<std::string> found;
        for (auto const& file : Dir(UTF8to16(folder.Path())).Files(recursive))
            found.push_back(UTF16to8(file.FullPath()).substr(folder.Path().size() + 1));
        return found;
    };
    EXPECT_EQ(names(false), (std::vector<std::string>{".hidden.mov", "b.mov", "link.mov"}));
    // Hidden files are listed, but the search does not go into the hidden folder .cache.
    EXPECT_EQ(names(true),
              (std::vector<std::string>{".hidden.mov", "b.mov", "link.mov", "sub/c.mov", "sub/deep/a.mov"}));
    EXPECT_TRUE(DirAt("nowhere").Files(true).empty());
}

TEST_F(Files, FoldersAreMadeRenamedAndDeleted) {
    Dir dir = DirAt("a/b");
    EXPECT_TRUE(dir.Create());
    // A folder that is already there counts as success, so callers need not ask first.
    EXPECT_TRUE(dir.Create());
    EXPECT_TRUE(DirAt("a/taken").Create());
    WriteFile(folder / "a/b/clip", "");

    // The folder "taken" is empty, and the system's own rename would silently replace an empty
    // folder. Rename has to refuse, as it does for a name with a slash, and the object keeps its
    // old path.
    EXPECT_FALSE(dir.Rename(u"taken"));
    EXPECT_FALSE(dir.Rename(u"../c"));
    EXPECT_EQ(dir.FullPath(), DirAt("a/b").FullPath());
    EXPECT_TRUE(dir.Rename(u"c"));
    EXPECT_EQ(dir.FullPath(), DirAt("a/c").FullPath());
    EXPECT_TRUE(At("a/c/clip").Exists());

    fs::create_directory_symlink("a", folder / "link");
    // Folders are compared by where they lead and not by the text of their paths.
    EXPECT_EQ(DirAt("link/c"), dir);
    EXPECT_FALSE(DirAt("a") == dir);

    // Delete of a File does not remove a folder. For a Dir it removes the content too, but of a
    // link to a folder just the link, so "a" is still there afterwards.
    EXPECT_FALSE(At("a/c").Delete());
    EXPECT_TRUE(DirAt("link").Delete());
    EXPECT_TRUE(DirAt("a").Exists());
    EXPECT_TRUE(DirAt("a").Delete());
    EXPECT_EQ(Count(), 0u);
    EXPECT_FALSE(DirAt("a").IsWriteable());
}

TEST_F(Files, LinksToFilesAreResolved) {
    WriteFile(folder / "clip.mov", "clip");
    fs::create_directory(folder / "sub");
    // A relative link counts from the folder it lies in, so ../clip.mov is meant from "sub". The
    // way from "two" leads over both links.
    fs::create_symlink("../clip.mov", folder / "sub/one");
    fs::create_symlink("sub/one", folder / "two");
    File link = At("two");
    EXPECT_TRUE(ResolveIfAliasFileOnly(link));
    EXPECT_EQ(link.FullPath(), UTF8to16(fs::canonical(folder / "clip.mov").native()));

    fs::create_symlink("sub", folder / "dir");
    fs::create_symlink("nowhere", folder / "dead");
    // Where no link to an existing file is found, the answer is false and the path is left as it
    // was.
    for (auto const* name : {"clip.mov", "dir", "dead", "missing"}) {
        File file = At(name);
        EXPECT_FALSE(ResolveIfAliasFileOnly(file)) << name;
        EXPECT_EQ(file, At(name));
    }
}

TEST_F(Files, UniqueNameIsFree) {
    EXPECT_EQ(ZKL::PathUtils::MakeUniqueFilename(At("a.b.mov").FullPath()), At("a.b.mov").FullPath());
    WriteFile(folder / "a.b.mov", "");
    // A dead link occupies its name although its target does not exist, so _1 is skipped. The
    // number goes before the last extension: a.b_2.mov.
    fs::create_symlink("nowhere", folder / "a.b_1.mov");
    EXPECT_EQ(ZKL::PathUtils::MakeUniqueFilename(At("a.b.mov").FullPath()), At("a.b_2.mov").FullPath());
}

TEST_F(Files, SafeSaveReplacesInOneStep) {
    WriteFile(folder / "real.xml", "old");
    // These rights differ from those a new file usually gets, so it shows whether the replacement
    // took them over.
    fs::permissions(folder / "real.xml", fs::perms::owner_read | fs::perms::owner_write | fs::perms::group_read);
    fs::create_symlink("real.xml", folder / "link.xml");
    {
        // The save goes through a link. Renaming the new file onto the link would replace the link
        // and leave real.xml old, so the target has to be found first.
        SafeSave save(At("link.xml"));
        WriteFile(UTF16to8(save.TempFile().FullPath()), "new");
        // Until Commit, readers see the complete old content.
        EXPECT_EQ(ReadFile(folder / "real.xml"), "old");
        save.Commit();
    }
    EXPECT_TRUE(fs::is_symlink(folder / "link.xml"));
    EXPECT_EQ(ReadFile(folder / "real.xml"), "new");
    EXPECT_EQ(fs::status(folder / "real.xml").permissions(),
              fs::perms::owner_read | fs::perms::owner_write | fs::perms::group_read);

    { SafeSave given(At("real.xml")); }
    // A save that ends without Commit takes its temporary file along; real.xml and link.xml are
    // the two entries left.
    EXPECT_EQ(Count(), 2u);

    // A link whose target does not exist yet is followed too, and the file is created at the
    // target.
    fs::create_symlink("later.xml", folder / "early.xml");
    SafeSave::Write(At("early.xml"), "first");
    EXPECT_EQ(ReadFile(folder / "later.xml"), "first");
}

TEST_F(Files, SafeSaveOfManyNamesThoseThatStay) {
    for (char const* name : {"a", "b"}) WriteFile(folder / name, "old");
    fs::create_directory(folder / "folder");
    // The folder in the middle cannot be replaced by a file. It costs one message with its name,
    // and the files before and after it are saved all the same.
    auto const errors = SafeSave::WriteTogether({{At("a"), "new"}, {At("folder"), "new"}, {At("b"), "newer"}});
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_NE(errors[0].find("folder\""), std::string::npos) << errors[0];
    EXPECT_EQ(ReadFile(folder / "a") + ReadFile(folder / "b"), "newnewer");
    EXPECT_EQ(Count(), 3u);
}

TEST_F(Files, SafeSaveLeavesTheOldFileWhenTheDiskIsFull) {
    WriteFile(folder / "queue.xml", "old");
    // Going over the file size limit raises this signal, which would end the process. Ignored, it
    // lets the write fail with an error, much as on a full disk.
    std::signal(SIGXFSZ, SIG_IGN);
    // No file may grow beyond 1000 bytes from here on, and without privileges the hard limit
    // cannot be raised again.
    rlimit const full{1000, 1000};
    ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &full), 0);
    EXPECT_THROW(SafeSave::Write(At("queue.xml"), std::string(5000, 'x')), file_exception);
    // The running program is far larger than the limit, so a copy breaks off halfway and must not
    // touch the old file either.
    EXPECT_FALSE(File(u"/proc/self/exe").CopyTo(At("queue.xml")));
    EXPECT_EQ(ReadFile(folder / "queue.xml"), "old");
    EXPECT_EQ(Count(), 1u);
}

TEST_F(Files, SafeSaveSaysWhatItCannotReplace) {
    fs::create_directory(folder / "folder");
    ASSERT_EQ(mkfifo((folder / "pipe").c_str(), 0600), 0);
    // /proc takes no new files, whoever asks
    for (auto const& target : {At("folder"), At("pipe"), At("missing/file"), File(u"/proc/self/file"), File()}) {
        // The constructor does not throw for a target that cannot be replaced. It leaves the
        // temporary path empty, and Commit throws the error with the target's name.
        SafeSave save(target);
        EXPECT_TRUE(save.TempFile().FullPath().empty());
        try {
            save.Commit();
            ADD_FAILURE() << UTF16to8(target.FullPath());
        } catch (file_exception const& error) {
            EXPECT_NE(std::string(error.what()).find(UTF16to8(target.FullPath())), std::string::npos);
        }
    }
    EXPECT_EQ(Count(), 2u);
}

TEST_F(Files, EachDamagedOneIsKept) {
    qelcore::debug::SetErrorReport([](auto const&) {});
    File const queue = At("queue.xml");
    // The second round finds the first damaged file already kept under the plain name and has to
    // choose another one instead of overwriting it.
    for (char const* text : {"first", "second"}) {
        WriteFile(folder / "queue.xml", text);
        EXPECT_TRUE(PutAside(queue));
        EXPECT_FALSE(queue.Exists());
    }
    WriteFile(folder / "queue.xml", "half of it");
    // KeepCopy leaves the file in place, unlike PutAside, and numbers its copies in the same row.
    EXPECT_TRUE(KeepCopy(queue));
    EXPECT_TRUE(queue.Exists());
    EXPECT_EQ(ReadFile(folder / "queue.xml.unreadable"), "first");
    EXPECT_EQ(ReadFile(folder / "queue.xml_1.unreadable"), "second");
    EXPECT_EQ(ReadFile(folder / "queue.xml_2.unreadable"), "half of it");
    EXPECT_FALSE(PutAside(At("gone")));
}

// The program carries it out at its start, and somebody else may have made the profile.
TEST_F(Files, AnUnfinishedChangeReachesOnlyItsFolder) {
    // The path is what the plan names, and changed is the file it leads to, seen from the test's
    // folder.
    struct Case {
        char const *path, *changed;
    };
    // The first path stays inside the profile. The others leave it by a leading "..", by ".."
    // after a folder that does not exist, and through a link to the parent folder.
    for (auto const& [path, changed] : {Case{"letter", "profile/letter"}, Case{"../letter", "letter"},
                                        Case{"new/../../letter", "letter"}, Case{"link/letter", "letter"}})
        for (char const* const key : {"Write", "Delete"}) {
            fs::remove_all(folder / "profile");
            fs::create_directories(folder / "profile/.change");
            fs::create_symlink("..", folder / "profile/link");
            WriteFile(folder / "profile/.change/0", "theirs");
            WriteFile(folder / changed, "mine");
            qelcore::proplist::PropList plan;
            plan.SetStringValue(key, std::string(path) + "//");
            plan.Save(At("profile/.change/Plan.xml"));

            EXPECT_TRUE(FolderChange::Finish(DirAt("profile")));
            bool const isUnchanged = At(changed).Exists() && ReadFile(folder / changed) == "mine";
            // A file outside must still say "mine"; the one inside must have been overwritten or
            // deleted, which shows that the plan was really carried out.
            EXPECT_EQ(isUnchanged, std::string(changed) == "letter") << key << " " << path;
            EXPECT_FALSE(At("profile/.change").Exists()) << "it would come again at each start";
        }
}

TEST_F(Files, AStampTellsOfAChange) {
    std::string const path = folder / "preset", other = folder / "other";
    WriteFile(path, "one");
    FileStamp const read = FileStamp::Of(At("preset").FullPath());
    // This stamp has just size and time, as one read back from storage would. It cannot notice
    // that another file with the same two has taken the place, whereas the full stamp can.
    FileStamp stored{read.size, read.time};
    EXPECT_EQ(read, FileStamp::Of(At("preset").FullPath()));
    // Another file with its size and date takes its place, as when a backup is put back.
    WriteFile(other, "two");
    fs::last_write_time(other, fs::last_write_time(path));
    fs::rename(other, path);
    EXPECT_NE(read, FileStamp::Of(At("preset").FullPath()));
    EXPECT_EQ(stored, FileStamp::Of(At("preset").FullPath()));
    // Five bytes instead of three: the size tells the change even if the clock has not moved on.
    WriteFile(path, "three");
    EXPECT_NE(stored, FileStamp::Of(At("preset").FullPath()));
    EXPECT_FALSE(FileStamp::Of(At("gone").FullPath()).Exists());
}

TEST(Descriptors, TakeAllBytesAlsoWhenSignalsComeInBetween) {
    // Without SA_RESTART among the flags, a blocked write returns early when a signal comes. The
    // handler does nothing but must exist, since SIGUSR1 would otherwise end the process.
    struct sigaction action {};
    action.sa_handler = [](int) {};
    sigaction(SIGUSR1, &action, nullptr);
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    Descriptor const read(ends[0]);
    Descriptor write(ends[1]);
    std::size_t arrived = 0;
    // The capture is evaluated in the thread that creates the reader, so writer is the thread that
    // writes and gets the signals.
    std::thread reader([&, writer = pthread_self()] {
        char piece[4096];
        for (ssize_t size; (size = ::read(read.Get(), piece, sizeof piece)) > 0; arrived += std::size_t(size))
            pthread_kill(writer, SIGUSR1);
    });
    // One MiB is more than a pipe usually holds, so the write has to wait for the reader many
    // times and is interrupted there.
    std::string const bytes(1 << 20, 'x');
    EXPECT_TRUE(WriteAll(write.Get(), bytes));
    // Closing the writing end makes read return 0. Without it the reader would wait forever, and
    // so would join.
    write = Descriptor();
    reader.join();
    EXPECT_EQ(arrived, bytes.size());
}

// Root may make folders everywhere, users may not.
TEST(Drives, ThatAreUnpluggedTakeTheirFoldersAlong) {
    if (!fs::exists("/media")) GTEST_SKIP() << "no place for such drives";
    // The C library's setresuid would change the user of all threads. The bare system call changes
    // this one, which then ends, so the rest of the process keeps its rights.
    std::thread([] {
        constexpr uid_t kNobody = 65534;
        syscall(SYS_setresuid, kNobody, kNobody, kNobody);  // of this thread alone
        // The folder for the stick is missing and this user could not make it, which means the
        // drive is unplugged. A missing folder under /usr says nothing about a drive.
        EXPECT_TRUE(LacksItsDrive(Dir(u"/media/nobody/STICK/films")));
        EXPECT_FALSE(LacksItsDrive(Dir(u"/usr/nobody/films")));
        EXPECT_FALSE(LacksItsDrive(Dir(u"/usr")));
    }).join();
}

TEST_F(Files, CommonFoldersFollowTheDesktop) {
    EXPECT_EQ(Dir::PrefDir().FullPath(), UTF8to16(std::string(std::getenv("XDG_CONFIG_HOME")) + "/reelwright"));
    qelcore::config::SetClientPrefsDir(u"/prefs/user/");
    EXPECT_EQ(Dir::PrefDir().FullPath(), u"/prefs/user");

    setenv("XDG_CONFIG_HOME", folder.Path().c_str(), 1);
    // A relative path in this variable is to be ignored, so the cache folder falls back to .cache
    // in the home folder.
    setenv("XDG_CACHE_HOME", "relative", 1);
    setenv("HOME", folder.Path().c_str(), 1);
    EXPECT_EQ(commondirs::CacheDir(), DirAt(".cache/reelwright"));
    // With neither an entry in user-dirs.dirs nor a folder "Documents", the home folder itself
    // serves. The next steps add the two in turn, and each outranks what came before.
    EXPECT_EQ(Dir::UserDocsDir(), Dir(UTF8to16(folder.Path())));
    fs::create_directory(folder / "Documents");
    EXPECT_EQ(Dir::UserDocsDir(), DirAt("Documents"));
    // The file is looked for in XDG_CONFIG_HOME, set above. The line with "#" is passed over,
    // $HOME is filled in and the escaped quotes lose their backslashes.
    WriteFile(folder / "user-dirs.dirs",
              "# XDG_DOCUMENTS_DIR=\"$HOME/no\"\nXDG_DOCUMENTS_DIR=\"$HOME/Meine \\\"Texte\\\"\"\n");
    EXPECT_EQ(Dir::UserDocsDir().FullPath(), DirAt("Meine \"Texte\"").FullPath());
}
}  // namespace
