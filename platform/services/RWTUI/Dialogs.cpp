/*
 * Wraps the system's file dialogs and a message box for the export settings. The functions keep no
 * state: they set up a dialog, run it and turn what the user chose into plain paths. Import and
 * export report a cancel by returning 0, the Save As dialog by an empty path. The check for a
 * writable folder ends in the same warning box that callers can show themselves.
 */
#include "platform/services/RWTUI/Dialogs.h"

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/qelui/dialogs/FileDialogs.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"

namespace RWTUI::Dialogs {

void DisplaySaveAsDialog(UI_Node* owner, UTF16String& chosen, UTF16String const& folder, UTF16String const& file,
                         UTF16String const& extension, bool& replaceExisting) {
    // The filter wants the ending without its dot, so ".mp4" and "mp4" both become "mp4".
    UTF16String const ending = extension.starts_with(u'.') ? extension.substr(1) : extension;
    qelui::dialogs::OS_FileSaveDialog dialog(
        owner, {{qelcore::ZString("$$$/RWTSettingsUI/OutputFiles=@0 files", {ending}), ending}});
    dialog.SetTitle(qelcore::ZString("$$$/RWTSettingsUI/SaveAs=Save As"));
    dialog.SetStartFile(ZKL::PathUtils::AddTrailingSlash(folder) + file);
    dialog.RunModal();
    // The return value of RunModal is not needed here, as a cancelled dialog shows in the empty
    // path.
    chosen = dialog.GetFile().FullPath();
    replaceExisting = dialog.GetFile().Exists();  // else the dialog would not have given it
}

int DisplayPresetImportDialog(UI_Node* owner, std::vector<UTF16String> const& extensions,
                              std::vector<UTF16String> const& typeNames, std::vector<UTF16String>& paths) {
    std::vector<qelui::dialogs::FileDialogFilterInfo> filters;
    // Names and extensions are paired by index; what is left over in the longer list is dropped.
    for (std::size_t i = 0; i < extensions.size() && i < typeNames.size(); ++i)
        filters.push_back({typeNames[i], extensions[i]});
    qelui::dialogs::OS_FileOpenDialog dialog(owner, filters, 0, true);
    dialog.SetTitle(qelcore::ZString("$$$/RWTSettingsUI/ImportPresets=Import Presets"));
    if (dialog.RunModal() != 1) return 0;
    // The files are added behind what paths already holds; it is not cleared first.
    for (File const& file : dialog.GetFiles()) paths.push_back(file.FullPath());
    return 1;
}

int DisplayPresetExportDialog(UI_Node* owner, UTF16String const& proposedName, std::vector<UTF16String>& paths) {
    // The proposed name also decides the filter: its extension is the one on offer.
    qelui::dialogs::OS_FileSaveDialog dialog(owner, {{qelcore::ZString("$$$/RWTSettingsUI/PresetFiles=Preset files"),
                                                      File(proposedName).GetExtension(false)}});
    dialog.SetTitle(qelcore::ZString("$$$/RWTSettingsUI/ExportPreset=Export Preset"));
    dialog.SetStartFile(proposedName);
    if (dialog.RunModal() != 1) return 0;
    paths.push_back(dialog.GetFile().FullPath());
    return 1;
}

void WarnIfNotWritableFilePath(UI_Node* owner, UTF16String const& path) {
    // Missing folders are made when the file is written.
    Dir folder = File(path).Parent();
    // Climbs to the nearest folder that exists. For /a/b/c/film.mp4 with only /a on disk, /a is
    // tested. A folder whose parent is empty ends the climb.
    while (!ZKL::PathUtils::ExistsOnDisk(folder.FullPath()) && !folder.Parent().FullPath().empty())
        folder = folder.Parent();
    if (folder.IsWriteable()) return;
    // The text names the folder that the user chose, not the one above it that was tested.
    DisplayExportWarningPopupDialog(
        owner, qelcore::ZString("$$$/RWTSettingsUI/NotWritable=Nothing can be written to \"@0\" at the moment.",
                                {File(path).Parent().FullPath()}));
}

void DisplayExportWarningPopupDialog(UI_Node* owner, UTF16String const& text) {
    qelui::dialogs::messagebox::Box box;
    box.title = qelcore::ZString("$$$/RWTSettingsUI/ExportWarning=Export Warning");
    box.text = text;
    box.icon = qelui::dialogs::messagebox::kCaution;
    qelui::dialogs::messagebox::Messagebox(owner, box);
}

}  // namespace RWTUI::Dialogs
