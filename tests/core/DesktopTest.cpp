/*
 * Checks how the library starts other programs, recognises ejectable volumes and finds texts in
 * the user's language. Real processes are started where arguments and exit codes matter; elsewhere
 * StartedPrograms collects the command lines so that nothing opens on the desktop. Device folders
 * and text files are built in temporary folders. Several tests change the working directory, the
 * environment or the chosen language, which belong to the whole process.
 */
#include "platform/core/qelcore/Desktop.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include "platform/core/TestHelp.h"
#include "platform/core/ZKL/Language.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Localizer.h"
#include "tests/support/TestFolders.h"

using namespace qelcore::utility;
using qelcore::UTF16String;
using qelcore::ZString;
using support::WriteFile;
namespace fs = std::filesystem;

namespace {
TEST(Programs, StartWithTheirArgumentsAndAreNotWaitedFor) {
    support::TempFolder const folder;
    // After -c and the script, sh takes the next argument as $0, here the path of "told", and the
    // others as "$@". Writing to $0.new and renaming it makes "told" appear with its content
    // complete, so the loop below cannot read half of it.
    ASSERT_TRUE(StartProgram({"sh", "-c", "sleep 0.2; printf '%s|' \"$@\" >$0.new; mv $0.new $0", folder / "told",
                              "a b", "$(id);", "'\"", ""}));
    // The script sleeps 0.2 seconds first, so the file can be there already only if StartProgram
    // waited for the program's end.
    EXPECT_FALSE(fs::exists(folder / "told"));
    // Gives the script up to 1000 times 10 ms, about ten seconds, but goes on as soon as the file
    // is there.
    for (int i = 0; i < 1000 && !fs::exists(folder / "told"); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    // The brackets, quotes and the empty last argument arrive as they were given, which shows that
    // no shell read them on the way.
    EXPECT_EQ(support::ReadFile(folder / "told"), "a b|$(id);|'\"||");

    EXPECT_FALSE(StartProgram({"no-such-program"}));
    EXPECT_FALSE(StartProgram({}));
}

TEST(Programs, OpenOnlyWhatTheyMay) {
    support::TempFolder const folder;
    WriteFile(folder / "-log.txt", "");
    // The relative name begins with a dash and would look like an option to the started program.
    // From this folder it has to be turned into a full path, which is what the checks below
    // expect.
    fs::current_path(folder.Path());
    qelcore::testhelp::StartedPrograms started;

    EXPECT_TRUE(OpenFileInDefaultApplication(u"-log.txt"));
    EXPECT_TRUE(OpenURLInDefaultBrowser(u"HTTPS://example.org/a b"));
    EXPECT_TRUE(OpenURLInDefaultBrowser(u"example.org"));
    EXPECT_TRUE(PlaySoundFile(u"-log.txt"));
    auto const programs = started.Take();
    ASSERT_EQ(programs.size(), 4u);
    auto const path = (fs::current_path() / "-log.txt").native();
    EXPECT_EQ(programs[0], (std::vector<std::string>{"xdg-open", path}));
    EXPECT_EQ(programs[1].back(), "HTTPS://example.org/a b");
    EXPECT_EQ(programs[2].back(), "http://example.org");
    EXPECT_EQ(programs[3].back(), path);

    EXPECT_FALSE(OpenFileInDefaultApplication(u"missing"));
    EXPECT_FALSE(PlaySoundFile(u"missing"));
    for (auto const* address : {u"", u"file:///etc/passwd", u"ssh://host", u"://x"})
        EXPECT_FALSE(OpenURLInDefaultBrowser(address)) << UTF16to8(address);
    EXPECT_TRUE(started.Take().empty());
}

TEST(Programs, AreMissedWhenTheDesktopHasNoneForAFile) {
    support::TempFolder const folder;
    std::string const path = getenv("PATH");
    // The test's folder comes first in the search path, so the script written below is found
    // before an installed xdg-open.
    setenv("PATH", (folder.Path() + ":" + path).c_str(), 1);
    // Exit codes 3 and 4 count as a missing program or a failed opening and call the handler; 0
    // and 1 do not.
    for (auto const& [code, isMissed] : {std::pair{0, false}, {1, false}, {3, true}, {4, true}}) {
        WriteFile(folder / "xdg-open",
                  "#!/bin/sh\necho \"$1\" >" + (folder / "opened") + "\nexit " + std::to_string(code));
        fs::permissions(folder / "xdg-open", fs::perms::owner_all);
        bool missed = false;
        OpenFileInDefaultApplication(u"/a log", [&] { missed = true; });
        // An expected call may take up to 5 seconds and ends the wait early. Where none is
        // expected, the full 300 ms pass, since absence can only be seen by waiting.
        EXPECT_EQ(qelcore::testhelp::RunMainThreadUntil([&] { return missed; }, isMissed ? 5000 : 300), isMissed)
            << code;
        EXPECT_EQ(support::ReadFile(folder / "opened"), "/a log\n");
    }
    setenv("PATH", path.c_str(), 1);
}

TEST(Volumes, KernelSaysWhichAreEjectable) {
    support::TempFolder const folder;
    struct Case {
        std::string disk;
        char const* removable;
        bool ejectable;
    };
    // The USB disk says 0 under "removable" and is ejectable all the same, because its path runs
    // through a usb device.
    for (auto const& [disk, removable, ejectable] :
         {Case{"pci0/ata1/sda", "0\n", false}, Case{"pci0/mmc0/mmcblk0", "1\n", true},
          Case{"pci0/usb2/2-1/sdb", "0\n", true}}) {
        fs::create_directories(folder / disk + "/part1");
        WriteFile(folder / disk + "/removable", removable);
        WriteFile(folder / disk + "/part1/partition", "1\n");
        fs::remove(folder / "entry");
        // The kernel lists block devices as links into its device tree, so the entry is a relative
        // link too. It names the partition, while "removable" lies one level up with the disk.
        fs::create_symlink(disk + "/part1", folder / "entry");
        EXPECT_EQ(detail::IsEjectableDevice(folder / "entry"), ejectable) << disk;
        EXPECT_EQ(detail::IsEjectableDevice(folder / disk), ejectable) << disk;
    }
    EXPECT_FALSE(detail::IsEjectableDevice(folder / "unknown"));
    EXPECT_FALSE(IsOnEjectableVolume(u"/proc/no such file"));
}

TEST(Texts, KeysAreLookedUpInTheUsersLanguage) {
    struct Case {
        std::string key, text;
    };
    // The text after the first "=" is the English one, and ^n becomes a line break. A key without
    // "=" gives its last part, as "Last" here. Text without $$$/ is left alone, ^n included.
    Case const english[] = {
        {"$$$/RWT/Files=Files in \"@0\"=@1^n ", "Files in \"@0\"=@1\n "},
        {"$$$/RWT/Preset/Last", "Last"},
        {"$$$/RWT/Empty=", ""},
        {"($$$/RWT/None=None)", "(None)"},
        {"(plain)", "(plain)"},
        {"plain ^n = text", "plain ^n = text"},
        {"", ""},
    };
    for (auto const& [key, text] : english) EXPECT_EQ(UTF16to8(ZString(key)), text);
    // Arguments go in as they are: the ^n and @1 inside the first one are not replaced again. The
    // @1 of the text itself has no argument and vanishes.
    EXPECT_EQ(ZString("$$$/RWT/Files=@0^n@1", {u"^n@1"}), u"^n@1\n");

    support::TempFolder const resources;
    fs::create_directory(resources / "texts");
    // The translation also splits at the first "=", turns ^n into a line break and loses the
    // carriage return at its end. The line without "=" translates nothing, so the English text of
    // that key is used.
    WriteFile(resources / "texts/de_de.txt", "# note\n$$$/RWT/None=Ohne^n=\r\n$$$/RWT/Empty\n");
    qelcore::config::Localizer::SetLanguage("de_de", qelcore::filesupport::Dir(UTF8to16(resources.Path())));
    EXPECT_EQ(ZString("($$$/RWT/None=None)"), u"(Ohne\n=)");
    EXPECT_EQ(ZString(u"$$$/RWT/Empty=English"), u"English");
}

TEST(Texts, LanguageComesFromItsIdOrTheSystem) {
    struct Case {
        int id;
        char const* system;
        char16_t const* code;
    };
    // A language id holds the language in its low ten bits and the sublanguage above them.
    constexpr int kGerman = ZKL::kLanguage_German | ZKL::kSubLanguage_German << 10;
    constexpr int kTaiwan = ZKL::kLanguage_Chinese | ZKL::kSubLanguage_Chinese_Traditional << 10;
    EXPECT_EQ(ZKL::GetLanguageString(), u"en_us");
    for (auto const& [id, system, code] :
         {Case{kGerman, "fr_FR.UTF-8", u"de_de"}, Case{kTaiwan, "C", u"zh_tw"}, Case{0, "de_AT.UTF-8", u"de_de"},
          Case{0, "zh_HK", u"zh_tw"}, Case{0, "zh_SG", u"zh_cn"}, Case{0, "C.UTF-8", u"en_us"},
          Case{0, "fi_FI", u"en_us"}, Case{0xFFFF, "sv", u"sv_se"}}) {
        // LC_ALL outranks the other locale variables, so the machine's own settings do not matter.
        // The system's language decides for id 0 and for the unknown 0xFFFF; for a known id it
        // must lose, as fr_FR does against German.
        setenv("LC_ALL", system, 1);
        ZKL::SetLanguage(static_cast<std::uint16_t>(id));
        EXPECT_EQ(ZKL::GetLanguageString(), code) << system;
    }
}
}  // namespace
