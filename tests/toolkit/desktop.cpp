/*
 * Checks how files and folders are revealed in a file manager, and that the keyboard focus returns
 * after a lock. The first test goes through a table of paths, runs the event loop until a program
 * has been started, and compares that program's last argument with the expected folder. The second
 * nests two locks and moves the focus in between.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "platform/core/TestHelp.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/utility/Desktop.h"
#include "tests/support/TestFolders.h"
#include "tests/toolkit/ShownWindow.h"

using namespace qelui;
using utility::FileUtils;

TEST(Desktop, RevealsFilesInTheirFolder) {
    ui::UI_NodeManager::Get();  // the disk answers on another thread
    support::TempFolder const folder;
    support::WriteFile(folder / "a clip.mov", "");
    std::filesystem::create_directory(folder / "inside");
    struct {
        char const* name;
        void (*reveal)(UTF16String const&);
        // `shown` is the folder expected as last argument, or empty if nothing may start. A
        // missing file or folder falls back to the folder it was in, but no further: for
        // "/no/such/place" nothing opens, although the root exists.
        std::string path, shown;
    } const cases[] = {
        {"a file", FileUtils::RevealAndSelectFile, folder / "a clip.mov", folder.Path()},
        {"a file that is gone", FileUtils::RevealAndSelectFile, folder / "old.mov", folder.Path()},
        {"a folder", FileUtils::RevealFolder, folder / "inside", folder / "inside"},
        {"a folder that is gone", FileUtils::RevealFolder, folder / "old", folder.Path()},
        {"all gone", FileUtils::RevealAndSelectFile, "/no/such/place", ""},
        {"nothing", FileUtils::RevealFolder, "", ""},
    };
    for (auto const& [name, reveal, path, shown] : cases) {
        SCOPED_TRACE(name);
        // A new recorder for each case, so that a program started for one is not counted for the
        // next.
        qelcore::testhelp::StartedPrograms programs;
        reveal(qelcore::utility::UTF8to16(path));
        std::vector<std::vector<std::string>> started;
        // A desktop that has no file manager on its bus says so a little later.
        for (int i = 0; i < 100 && started.empty() && !shown.empty(); ++i) {
            // At most 100 rounds with pauses of 10 ms, so about a second before the case fails.
            testhelp::RunEvents();
            started = programs.Take();
            if (started.empty()) std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        ASSERT_EQ(started.size(), shown.empty() ? 0u : 1u);
        if (!started.empty()) EXPECT_EQ(started[0].back(), shown);
    }
}

// Locks end in reverse order: the inner one first, then the outer one, which was taken while
// `field` had the focus. Its state has to win, although the focus has moved and been dropped
// since.
TEST(Desktop, TheKeyboardComesBackAfterALock) {
    ShownWindow window;
    auto const field = window.Add<controls::UI_TextEdit>(), other = window.Add<controls::UI_TextEdit>();
    field->UI_GainKeyboardFocus();
    {
        utility::KeyFocusLock const outer;
        other->UI_GainKeyboardFocus();
        utility::KeyFocusLock const inner;
        field->UI_LoseKeyboardFocus();
    }
    EXPECT_TRUE(field->UI_HasKeyboardFocus());
}
