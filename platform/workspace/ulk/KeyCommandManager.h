#pragma once

#include <functional>
#include <string>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/ui/KeyboardEvent.h"

namespace ulk::uisupport {
class KeyCommandManager {
public:
    static KeyCommandManager& Get();
    // as the user reads it; false: none
    bool GetShortcutString(int commandId, UTF16String& text) const;
    // true: an enabled command took the key
    bool RouteKeyEvent(qelui::ui::KeyboardEvent const&);

    // "Ctrl+I", "" = none
    void SetDefault(int commandId, std::string const& keys);
    // takes the keys from the command that had them
    void SetShortcut(int commandId, std::string const& keys);
    // the app tells the frontend (OnUpdateKeyboardShortCut)
    void SetChangedFunction(std::function<void()>);
    // "Shortcuts/Custom.xml": what differs from the defaults, by command name
    void Load(Dir const&);
    ZKL::Result Save(Dir const&) const;
};
struct KeyboardShortcutFileHelper {
    // "Shortcutsmac", also here: the cloud copy knows this name
    static UTF16String GetOSSpecificFolderName();
    // base/Shortcuts under that name; one left from a broken run: files of both together, newer ones win
    static Dir MakeKeyboardSubDir(Dir const& base);
};

}  // namespace ulk::uisupport
