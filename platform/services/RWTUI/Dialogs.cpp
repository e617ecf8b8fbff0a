#include "platform/services/RWTUI/Dialogs.h"

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/qelui/dialogs/FileDialogs.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"

namespace RWTUI::Dialogs {

void DisplaySaveAsDialog(UI_Node* owner, UTF16String& chosen, UTF16String const& folder, UTF16String const& file,
                         UTF16String const& extension, bool& replaceExisting) {
    UTF16String const ending = extension.starts_with(u'.') ? extension.substr(1) : extension;
    qelui::dialogs::OS_FileSaveDialog dialog(
        owner, {{qelcore::ZString("$$$/RWTSettingsUI/OutputFiles=@0 files", {ending}), ending}});
    dialog.SetTitle(qelcore::ZString("$$$/RWTSettingsUI/SaveAs=Save As"));
    dialog.SetStartFile(ZKL::PathUtils::AddTrailingSlash(folder) + file);
    dialog.RunModal();
    chosen = dialog.GetFile().FullPath();
    replaceExisting = dialog.GetFile().Exists();  // else the dialog would not have given it
}

void WarnIfNotWritableFilePath(UI_Node* owner, UTF16String const& path) {
    // Missing folders are made when the file is written.
    Dir folder = File(path).Parent();
    while (!ZKL::PathUtils::ExistsOnDisk(folder.FullPath()) && !folder.Parent().FullPath().empty())
        folder = folder.Parent();
    if (folder.IsWriteable()) return;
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
