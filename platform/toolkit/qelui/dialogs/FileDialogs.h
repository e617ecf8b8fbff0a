#pragma once

#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::dialogs {
// "MOV;qt;" in any letter case, or "*"
struct FileDialogFilterInfo {
    UTF16String description, extensions;
};
class OS_FileOpenDialog {
public:
    OS_FileOpenDialog(ui::UI_Node* owner, std::vector<FileDialogFilterInfo>, unsigned selectedFilter,
                      bool severalFiles);
    // "~" is the home folder
    void SetTitle(UTF16String const&);
    void SetStartFolder(UTF16String const&);
    // own controls below the list; the dialog's filter popup then goes
    void SetAccessoryView(Ptr<ui::UI_SubView>);
    // refused files are dimmed, not hidden; folders stay open
    void SetAcceptFunction(std::function<bool(File const&)>);
    void UpdateAcceptance();
    void SetSelectionChangedFunction(std::function<void(std::vector<File> const&)>);
    // 1 = chosen
    int RunModal();
    // links resolved
    std::vector<File> GetFiles() const;
};
// for the services' save-as dialogs
class OS_FileSaveDialog {
public:
    OS_FileSaveDialog(ui::UI_Node* owner, std::vector<FileDialogFilterInfo>);
    // asks before it takes an existing file
    void SetTitle(UTF16String const&);
    void SetStartFile(UTF16String const&);
    int RunModal();
    File GetFile() const;
};
class OS_FolderChooserDialog {
public:
    explicit OS_FolderChooserDialog(ui::UI_Node* owner);
    // EMPTY after a cancel
    void SetTitle(UTF16String const&);
    void SetStartFolder(UTF16String const&);
    int RunModal();
    Dir GetFolder() const;
};

}  // namespace qelui::dialogs
