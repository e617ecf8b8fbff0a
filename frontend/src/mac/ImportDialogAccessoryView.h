/*
 * Holds the extra controls of the open dialog and ties them to two objects that it only refers to,
 * the import dialog and the file panel, so both have to outlive it. It stores a list of files
 * beside them, and has handlers for the panel's selection, the popup and the three checkboxes.
 */
#pragma once

#include "frontend/src/Import/ImportDialog.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"

namespace RWT::Frontend {

// The controls below the list of the open dialog. Lives for one run, and keeps dialog and controls in step with what
// the user picks.
class ImportDialogAccessoryView {
public:
    ImportDialogAccessoryView(ImportDialog& importDialog, qelui::dialogs::OS_FileOpenDialog& filePanel);
    ~ImportDialogAccessoryView();
    // Not copied: a second one would refer to the same panel and point at the same controls.
    ImportDialogAccessoryView(ImportDialogAccessoryView const&) = delete;
    ImportDialogAccessoryView& operator=(ImportDialogAccessoryView const&) = delete;

private:
    void FillFilterPopup();
    void PanelSelectionDidChange(std::vector<File> const& files);
    void PopupChanged();
    void StitchClipCheckboxChanged();
    void SequenceCheckboxChanged();
    void ForceAlphabeticalCheckboxChanged();
    void OptionsChanged(ImportUtils::ImportOptions options);
    void UpdateSequenceUI();

    ImportDialog& mImportDialog;
    qelui::dialogs::OS_FileOpenDialog& mFilePanel;
    std::vector<File> mSelectedFiles;
    // Counted, unlike the plain control pointers that follow, which keep nothing alive.
    Ptr<UI_SubView> mView;
    qelui::controls::UI_Popup* mFilterPopup;
    qelui::controls::UI_Checkbox* mStitchClipCheckbox;
    qelui::controls::UI_Checkbox* mSequenceCheckbox;
    qelui::controls::UI_Checkbox* mForceAlphabeticalCheckbox;
    qelui::controls::UI_StaticText* mRangeLabel;
};

}  // namespace RWT::Frontend
