#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/ui/KeyboardEvent.h"

namespace ulk::uisupport {
// The keys of the commands: those that the program gives them, and those that the user prefers. Keys are written as in
// "Ctrl+Shift+I".
class KeyCommandManager {
public:
    static KeyCommandManager& Get();

    // "" = none
    void SetDefault(int commandId, std::string const& keys);
    // takes the keys from the command that had them
    void SetShortcut(int commandId, std::string const& keys);
    // called when the user's shortcuts have changed
    void SetChangedFunction(std::function<void()> changed) { mChanged = std::move(changed); }

    std::string const& GetShortcut(int commandId) const;
    // as the user reads it; false: none
    bool GetShortcutString(int commandId, UTF16String& text) const;

    // True: an enabled command took the key. Plain keys are left to a text field that has the focus.
    bool RouteKeyEvent(qelui::ui::KeyboardEvent const& event);
    // true: an enabled command has these keys, and has run
    bool RunCommandWithKeys(std::string const& keys);
    // A command is running now because the user has pressed its keys, and not chosen it from a menu.
    bool IsRunningCommand() const { return mIsRunningCommand; }

    // "Shortcuts/Custom.xml": what differs from the defaults, by command name. Without a file that can be read all
    // stays as it is.
    void Load(Dir const& folder);
    // all commands have their defaults
    void Reset();
    ZKL::Result Save(Dir const& folder) const;

    // For the main window, which grabs the keys with Ctrl, Alt or Meta and the function keys, since controls would keep
    // them: told of those in use at once, and then of every change. Null ends it.
    using GrabFunction = std::function<void(std::string const& keys, bool used)>;
    void SetGrabFunction(GrabFunction grab);

private:
    template <class Change> void ChangeKeys(int commandId, Change change);
    std::set<int> KnownCommands() const;
    std::vector<int> CommandsWithKeys(std::string const& keys) const;

    std::map<int, std::string> mDefaults;
    // where the user wants others than the default; "" = none
    std::map<int, std::string> mCustom;
    std::function<void()> mChanged;
    GrabFunction mGrab;
    bool mIsRunningCommand = false;
};

// The folder of shortcut files in the copy of the settings that goes to the user's account.
struct KeyboardShortcutFileHelper {
    // "Shortcutsmac", also here: the cloud copy knows this name
    static UTF16String GetOSSpecificFolderName();
    // base/Shortcuts under that name; one left from a broken run: files of both together, newer ones win
    static Dir MakeKeyboardSubDir(Dir const& base);
    // back under the plain name, when there is one; likewise
    static void RestorePlainName(Dir const& base);
};
}  // namespace ulk::uisupport
