#pragma once

#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"

// Choosers of files and folders. They may be made and run on any thread; the thread waits for the user.
namespace qelui::dialogs {

struct FileDialogFilterInfo {
    UTF16String description;
    UTF16String extensions;  // "MOV;qt;" in any letter case, or "*"
};

class OS_FileDialog {
public:
    void SetTitle(UTF16String const& title) { mTitle = title; }
    int RunModal();  // 1: chosen

protected:
    class Window;
    explicit OS_FileDialog(ui::UI_Node* owner) : mOwner(owner) {}
    virtual ~OS_FileDialog() = default;

    virtual void Prepare(Window&) = 0;

    void SetStart(UTF16String const& path) { mStart = path; }  // "~" is the home folder
    std::vector<File> const& GetChosen() const { return mChosen; }
    Window* GetWindow() const { return mWindow; }  // while it runs

private:
    int Run();

    ui::UI_Node* mOwner;
    UTF16String mTitle;
    UTF16String mStart;
    std::vector<File> mChosen;
    Window* mWindow = nullptr;
};

class OS_FileOpenDialog : public OS_FileDialog {
public:
    OS_FileOpenDialog(ui::UI_Node* owner, std::vector<FileDialogFilterInfo> filters, unsigned selectedFilter,
                      bool severalFiles);

    void SetStartFolder(UTF16String const& folder) { SetStart(folder); }
    // Own controls below the list. The dialog then has no popup with filters: the view decides with the next function.
    void SetAccessoryView(Ptr<ui::UI_SubView> view) { mAccessoryView = std::move(view); }
    // Refused files are dimmed, not hidden. Folders can always be opened, and links are judged by their targets.
    void SetAcceptFunction(std::function<bool(File const&)> accept) { mAccept = std::move(accept); }
    void UpdateAcceptance();  // asks again
    void SetSelectionChangedFunction(std::function<void(std::vector<File> const&)> function) {
        mSelectionChanged = std::move(function);
    }

    std::vector<File> const& GetFiles() const { return GetChosen(); }  // links resolved; none after a cancel

private:
    void Prepare(Window&) override;

    std::vector<FileDialogFilterInfo> mFilters;
    unsigned mSelectedFilter;
    bool mSeveralFiles;
    Ptr<ui::UI_SubView> mAccessoryView;
    std::function<bool(File const&)> mAccept;
    std::function<void(std::vector<File> const&)> mSelectionChanged;
};

// Asks before it takes an existing file, and says why a name cannot be one.
class OS_FileSaveDialog : public OS_FileDialog {
public:
    // A name without one of the filter's extensions gets the first of them.
    OS_FileSaveDialog(ui::UI_Node* owner, std::vector<FileDialogFilterInfo> filters);

    void SetStartFile(UTF16String const& file) { SetStart(file); }
    File GetFile() const { return GetChosen().empty() ? File() : GetChosen().front(); }

private:
    void Prepare(Window&) override;

    std::vector<FileDialogFilterInfo> mFilters;
};

class OS_FolderChooserDialog : public OS_FileDialog {
public:
    explicit OS_FolderChooserDialog(ui::UI_Node* owner) : OS_FileDialog(owner) {}

    void SetStartFolder(UTF16String const& folder) { SetStart(folder); }
    Dir GetFolder() const;  // empty after a cancel

private:
    void Prepare(Window&) override;
};

}  // namespace qelui::dialogs
