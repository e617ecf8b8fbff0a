/*
 * Adds watch folders through the manager, and takes them away and brings them back for undo and
 * redo. The first Execute adds the folders and notes their ids in mFolders; RevertAction passes
 * these to Remove together with mRemoved, from which each later Execute restores.
 */
#include "frontend/src/Commands/AddWatchFolderCmd.h"

#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWT::Frontend {

// The flag falls before AddFolders runs, so even after a failed first run the next Execute goes to
// Restore.
Result AddWatchFolderCmd::Execute() { return std::exchange(mFirstRun, false) ? AddFolders() : Restore(mRemoved); }

Result AddWatchFolderCmd::AddFolders() {
    auto const manager = GetManager();
    ML::IExporterModuleRef format;
    EncoderHost::IPresetRef preset = GetDefaultPreset(format, true, false);
    // The second call ignores the preferences and sets format anew, so that format and preset
    // still belong together.
    if (!preset) preset = GetDefaultPreset(format, false, true);

    for (Dir const& directory : mDirectories) {
        UTF16String error = qelcore::ZString(
            "$$$/RWT/Frontend/PresetsNotFound=System presets for the chosen format not found. Please re-install the "
            "application to fix the problem.");
        // Stays a failure when AddFolder throws before it can assign a result; the exception's
        // text then replaces the general one.
        Result result = ZKL::kResult_Error;
        Guid folder;
        try {
            UIUtils::BusyCursor const busy;
            result = manager->AddFolder(directory.FullPath(), folder, format, {}, preset);
        } catch (std::exception const& exception) {
            error = qelcore::utility::UTF8to16(exception.what());
        }
        // The next folder chooser opens there.
        foundation::CPreferences::GetInstance()->Set(foundation::sDefaultWatchFolderPath, directory.FullPath());
        if (!ZKL::ResultSucceeded(result)) {
            Dialogs::DisplayRWTTitledStopMessageBox(error);
            // With three folders of which the second fails, mFolders holds one: the result is
            // kResult_OK, undo has that one to remove, and the third is not tried.
            return mFolders.empty() ? result : ZKL::kResult_OK;
        }
        mFolders.push_back(folder);
    }
    return ZKL::kResult_OK;
}

void AddWatchFolders(std::vector<Dir> const& directories) {
    UIUtils::ExecuteAndPostCmd(new AddWatchFolderCmd(directories),
                               directories.size() == 1 ? ZDeed_AddWatchFolderFile : ZDeed_AddWatchFolderFiles);
    UIUtils::SetWatchFolderTabPanelFocus(nullptr);
}

}  // namespace RWT::Frontend
