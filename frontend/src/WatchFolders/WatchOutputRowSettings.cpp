/*
 * Lets the user edit the export settings of one output in a dialog and turns the result into a
 * single command for the outputs that GetTargets names. The row is kept alive, the folder held and
 * the targets fixed before the first box appears. Declining either box, or leaving the preset as
 * it was, ends without a command.
 */
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Commands/WatchFolderPresetChangeCmd.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/PresetSettingsDialog.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/WatchFolders/WatchFolderHold.h"
#include "frontend/src/WatchFolders/WatchOutputRow.h"
#include "frontend/src/WatchFolders/WatchTree.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/toolkit/qelui/utility/Desktop.h"

namespace RWT::Frontend {
using qelcore::ZString;

void WatchUIOutputItem::LaunchEncodeSettingsDlgHelper() {
    Ptr<WatchUIOutputItem> const keep = this;  // the folder may leave the list meanwhile
    qelui::utility::KeyFocusLock const focus;
    WatchFolderHold const hold(mWatchFolder);
    // Taken once, before a box opens, so that the warning and the command mean the same outputs
    // even if the selection changes meanwhile.
    std::vector<WatchFolderOutputID> const targets = GetTargets();
    char const* const question =
        "$$$/RWT/Frontend/EditWatchFoldersSettingsMsg=You are about to edit encoding settings for multiple outputs. "
        "The settings of all selected outputs will be replaced. Do you want to continue?.";
    if (targets.size() > 1 && Dialogs::DisplayRWTTitledMessageBox(ZString(question), Dialogs::kMessageBoxType_OKCancel,
                                                                  Dialogs::kIcon_Caution) == Dialogs::kAnswer_Cancel)
        return;

    ExportSettings settings;
    settings.use = ExportSettings::kWatchFolder;
    settings.preset = GetPreset();
    settings.presetType = mPresets.GetPresetType();
    if (!RunSettingsDialog(mWatchUI->UI_GetRootNode(), {}, settings)) return;
    if (EncoderHost::IsSamePreset(*settings.preset, *GetPreset())) return;
    // A preset whose exporter is not found, or is hidden, leads to no command.
    if (auto const format = EncoderHost::FindExporter(*settings.preset); format && !format->IsHidden())
        UIUtils::ExecuteAndPostCmd(new WatchFolderPresetChangeCmd(targets, settings.preset, format),
                                   ZDeed_ChangePreset);
}

}  // namespace RWT::Frontend
