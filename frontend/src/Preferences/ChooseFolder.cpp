/*
 * Lets the user pick a folder in the system's dialog, in front of the topmost window, and returns
 * its full path.
 */
#include "frontend/src/Preferences/ChooseFolder.h"

#include "frontend/src/Core/UIUtils.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/qelui/dialogs/FileDialogs.h"

namespace RWT::Frontend {

UTF16String ChooseFolder(UTF16String const& start) {
    qelui::dialogs::OS_FolderChooserDialog chooser(UIUtils::GetTopLevelModalOrMainWindow());
    if (!start.empty()) chooser.SetStartFolder(start);
    chooser.SetTitle(qelcore::ZString("$$$/RWT/Preferences/ChooseFolder=Choose a Folder"));
    // The dialog's answer is not read: only the path tells whether a folder was chosen.
    chooser.RunModal();
    return chooser.GetFolder().FullPath();
}

}  // namespace RWT::Frontend
