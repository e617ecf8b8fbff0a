#pragma once

#include <utility>
#include <vector>

#include "frontend/src/Import/ImportUtils.h"
#include "platform/toolkit/qelui/dialogs/FileDialogs.h"

namespace RWT::Frontend {

// The open dialog for sources: which files can be picked, what was picked so far, and how it is to be taken. For one
// use.
class ImportDialog {
public:
    using Filters = std::vector<qelui::dialogs::FileDialogFilterInfo>;
    ImportDialog(qelui::ui::UI_Node* parent, Filters filters, std::size_t selectedFilterIndex, bool severalFiles);
    void SetWindowTitle(UTF16String const& title) { mWindowTitle = title; }
    void SetDefaultDirectory(UTF16String const& folder) { mDefaultDirectory = folder; }

    void SetFileFilters(Filters filters) { mFileFilters = std::move(filters); }

    void RunModal();                               // mac/ImportDialogAccessoryView.cpp
    int GetResponse() const { return mResponse; }  // 1: chosen
    ImportUtils::MediaSources const& GetMediaSources() const { return mMediaSources; }
    ImportUtils::ImportOptions const& GetOptions() const { return mOptions; }

    // While it runs; the controls below the list show it.
    Filters const& GetFileFilters() const { return mFileFilters; }
    std::size_t GetSelectedFilterIndex() const { return mSelectedFilterIndex; }
    void SetSelectedFilterIndex(std::size_t index) { mSelectedFilterIndex = index; }
    bool IsAcceptableFile(File const& file) const;  // by the selected filter
    void SetOptions(ImportUtils::ImportOptions options) { mOptions = options; }
    void UpdateCurrentSelection(std::vector<File> const& files);
    ImportUtils::ImportFilesSelection const& GetCurrentSelection() const { return mSelection; }
    void CurrentSelectionToMediaSources();
    UTF16String GetSequenceCheckboxTitle() const;
    UTF16String GetRangeLabel() const;  // empty without a range

private:
    ImportUtils::ImportFilesSelection mSelection;
    ImportUtils::MediaSources mMediaSources;
    Filters mFileFilters;
    std::size_t mSelectedFilterIndex;
    qelui::ui::UI_Node* mParent;
    bool mSeveralFiles;
    UTF16String mDefaultDirectory;
    UTF16String mWindowTitle;
    ImportUtils::ImportOptions mOptions;
    int mResponse = 0;
};

}  // namespace RWT::Frontend
