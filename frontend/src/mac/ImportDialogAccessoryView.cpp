/*
 * Adds a filter popup and checkboxes for clip stitching and image sequences to the system's file
 * panel, and runs that panel for the import dialog. ImportDialog owns the options and the current
 * selection; the view changes them through it and then reads them back to refresh its controls.
 * RunModal ties both together: it resets the dialog, keeps the view alive while the panel runs and
 * turns the accepted files into media sources. Stitching and importing as a sequence exclude each
 * other throughout.
 */
#include "frontend/src/mac/ImportDialogAccessoryView.h"

#include "frontend/src/Core/Frontend.h"

namespace RWT::Frontend {
using ImportUtils::ImportFilesSelection;
using ImportUtils::ImportOptions;
using namespace qelui::controls;

namespace {
// The result must hold its own reference, as the pointer passed to the cast comes from a temporary
// that is gone after the return.
Ptr<UI_SubView> BuildView() {
    std::string layout;
    GetFrontendResMgr()->Load("ImportDialogAccessoryView", "xml", layout);
    return qelcore::utility::NonOptionalDynamicCast<UI_SubView>(qelui::ui::UI_NodeBuilder::Build(layout).get());
}
}  // namespace

// The controls are looked up in mView, so the class must declare mView before them: members are
// initialised in the order of their declaration. The controls get their first values before the
// handlers are attached, so filling them cannot call back into the dialog.
ImportDialogAccessoryView::ImportDialogAccessoryView(ImportDialog& importDialog,
                                                     qelui::dialogs::OS_FileOpenDialog& filePanel)
    : mImportDialog(importDialog),
      mFilePanel(filePanel),
      mView(BuildView()),
      mFilterPopup(mView->GetTypedControlForID<UI_Popup>("UI_Popup_Filter")),
      mStitchClipCheckbox(mView->GetTypedControlForID<UI_Checkbox>("UI_Checkbox_StitchClips")),
      mSequenceCheckbox(mView->GetTypedControlForID<UI_Checkbox>("UI_Checkbox_Sequence")),
      mForceAlphabeticalCheckbox(mView->GetTypedControlForID<UI_Checkbox>("UI_Checkbox_ForceAlphabetical")),
      mRangeLabel(mView->GetTypedControlForID<UI_StaticText>("UI_StaticText_Range")) {
    FillFilterPopup();
    UpdateSequenceUI();
    mFilterPopup->NotifyWhenChanged([this](auto*) { PopupChanged(); });
    mStitchClipCheckbox->NotifyWhenChanged([this](auto*) { StitchClipCheckboxChanged(); });
    mSequenceCheckbox->NotifyWhenChanged([this](auto*) { SequenceCheckboxChanged(); });
    mForceAlphabeticalCheckbox->NotifyWhenChanged([this](auto*) { ForceAlphabeticalCheckboxChanged(); });
    filePanel.SetAccessoryView(mView);
    filePanel.SetAcceptFunction([this](File const& file) { return mImportDialog.IsAcceptableFile(file); });
    filePanel.SetSelectionChangedFunction([this](auto const& files) { PanelSelectionDidChange(files); });
}

// The panel outlives this view and its functions capture this, so they are taken back here.
// Otherwise the panel could call into a destroyed object.
ImportDialogAccessoryView::~ImportDialogAccessoryView() {
    mFilePanel.SetAccessoryView({});
    mFilePanel.SetAcceptFunction({});
    mFilePanel.SetSelectionChangedFunction({});
}

void ImportDialogAccessoryView::FillFilterPopup() {
    // Items are added in the order of the filters, which lets PopupChanged use the popup's value
    // directly as filter index.
    for (auto const& filter : mImportDialog.GetFileFilters()) mFilterPopup->AddItem(filter.description);
    // An index beyond the list shows the first item: with 3 filters, 2 is kept and 3 becomes 0.
    bool const inRange = mImportDialog.GetSelectedFilterIndex() < mImportDialog.GetFileFilters().size();
    mFilterPopup->SetValue(inRange ? int(mImportDialog.GetSelectedFilterIndex()) : 0);
}

// One numbered still alone is most likely meant as a film.
void ImportDialogAccessoryView::PanelSelectionDidChange(std::vector<File> const& files) {
    // Kept because OptionsChanged has to evaluate the same files again under new options.
    mSelectedFiles = files;
    mImportDialog.UpdateCurrentSelection(files);
    ImportOptions options = mImportDialog.GetOptions();
    // Unless clips are being stitched, each new selection decides afresh about the sequence and
    // overrides what the user had ticked for the one before.
    if (!options.stitchClips) {
        ImportFilesSelection const& selection = mImportDialog.GetCurrentSelection();
        // Files and still ranges are counted together: one range and no file make 1 and may turn
        // the sequence on, while one range and one file make 2 and turn it off.
        options.importAsSequence = selection.mCanMakeSequence && selection.mHasNumberedName &&
                                   selection.mFileAssets.size() + selection.mStillRanges.size() == 1;
        mImportDialog.SetOptions(options);
    }
    UpdateSequenceUI();
}

void ImportDialogAccessoryView::PopupChanged() {
    mImportDialog.SetSelectedFilterIndex(std::size_t(mFilterPopup->GetValue()));
    // Comes after the dialog has the new filter, so that the panel does not judge its files by the
    // old one.
    mFilePanel.UpdateAcceptance();
}

void ImportDialogAccessoryView::StitchClipCheckboxChanged() {
    ImportOptions options = mImportDialog.GetOptions();
    options.stitchClips = mStitchClipCheckbox->IsChecked();
    // Ticking one option clears the other, here and in SequenceCheckboxChanged; unticking leaves
    // the other as it is.
    if (options.stitchClips) options.importAsSequence = false;
    OptionsChanged(options);
}

void ImportDialogAccessoryView::SequenceCheckboxChanged() {
    ImportOptions options = mImportDialog.GetOptions();
    options.importAsSequence = mSequenceCheckbox->IsChecked();
    if (options.importAsSequence) options.stitchClips = false;
    OptionsChanged(options);
}

void ImportDialogAccessoryView::ForceAlphabeticalCheckboxChanged() {
    ImportOptions options = mImportDialog.GetOptions();
    options.forceAlphabetical = mForceAlphabeticalCheckbox->IsChecked();
    OptionsChanged(options);
}

void ImportDialogAccessoryView::OptionsChanged(ImportOptions options) {
    // The options go in first, then the selection is updated under them, and the controls come
    // last because they show both.
    mImportDialog.SetOptions(options);
    mImportDialog.UpdateCurrentSelection(mSelectedFiles);
    UpdateSequenceUI();
}

void ImportDialogAccessoryView::UpdateSequenceUI() {
    ImportOptions const options = mImportDialog.GetOptions();
    ImportFilesSelection const& selection = mImportDialog.GetCurrentSelection();
    mSequenceCheckbox->SetText(mImportDialog.GetSequenceCheckboxTitle());
    mSequenceCheckbox->SetChecked(options.importAsSequence);
    mSequenceCheckbox->UI_SetDisabled(!selection.mCanMakeSequence);
    // The alphabetical order can be forced just when a sequence is possible, is chosen and has a
    // numbered name.
    mForceAlphabeticalCheckbox->UI_SetDisabled(!selection.mCanMakeSequence || !options.importAsSequence ||
                                               !selection.mHasNumberedName);
    mStitchClipCheckbox->SetChecked(options.stitchClips);
    // Stitching is locked while a sequence is chosen, but not the reverse: with stitching on, the
    // sequence box can still be ticked and then switches over.
    mStitchClipCheckbox->UI_SetDisabled(options.importAsSequence);
    mRangeLabel->SetValue(mImportDialog.GetRangeLabel());
}

void ImportDialog::RunModal() {
    // Results of an earlier run are cleared before the panel opens, so a cancelled run leaves a
    // response of 0. The view's constructor reads the options and the selection, so the reset must
    // also come before it.
    mResponse = 0;
    mMediaSources.clear();
    mSelection = {};
    mOptions = {};
    qelui::dialogs::OS_FileOpenDialog panel(mParent, {}, 0, mSeveralFiles);
    panel.SetTitle(mWindowTitle);
    panel.SetStartFolder(mDefaultDirectory);
    // Declared after the panel and therefore destroyed before it, which its destructor needs in
    // order to detach itself.
    ImportDialogAccessoryView const accessoryView(*this, panel);
    if (panel.RunModal() != 1) return;
    // The files are taken from the panel once more, so the sources rest on what was accepted and
    // not on the last change of selection.
    UpdateCurrentSelection(panel.GetFiles());
    CurrentSelectionToMediaSources();
    mResponse = 1;
}

}  // namespace RWT::Frontend
