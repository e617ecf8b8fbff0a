/*
 * Holds the state of the open dialog and derives from it the file filter's answers, the labels and
 * the media sources. The picked files go into the selection through UpdateCurrentSelection; the
 * labels and CurrentSelectionToMediaSources only read it, so the update has to come first.
 */
#include "frontend/src/Import/ImportDialog.h"

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Localizer.h"

namespace RWT::Frontend {
using qelcore::ZString;
using qelcore::utility::NumberToString;

ImportDialog::ImportDialog(qelui::ui::UI_Node* parent, Filters filters, std::size_t selectedFilterIndex,
                           bool severalFiles)
    : mSelectedFilterIndex(selectedFilterIndex), mParent(parent), mSeveralFiles(severalFiles) {
    SetFileFilters(std::move(filters));
}

bool ImportDialog::IsAcceptableFile(File const& file) const {
    // Also covers an empty list of filters: no file is acceptable then.
    if (mSelectedFilterIndex >= mFileFilters.size()) return false;
    qelcore::utility::Tokenizer extensions(mFileFilters[mSelectedFilterIndex].extensions, u";");
    while (!extensions.AtEnd()) {
        UTF16String const extension = extensions.NextToken();
        // The list has no dots, so one is added: "mov;mxf" is tried as .mov, then as .mxf. A token
        // * accepts every file.
        if (extension == u"*" || ZKL::PathUtils::FileHasExtension(file.FullPath(), u'.' + extension)) return true;
    }
    return false;
}

void ImportDialog::UpdateCurrentSelection(std::vector<File> const& files) {
    ImportUtils::UpdateImportFilesSelection(FilesToFileAssetContainers(files), mSelection, mOptions);
}

void ImportDialog::CurrentSelectionToMediaSources() {
    mMediaSources = ImportUtils::BuildMediaSourceFromImportFilesSelection(mSelection, mOptions);
}

UTF16String ImportDialog::GetSequenceCheckboxTitle() const {
    if (!mSelection.mCanMakeSequence)
        return ZString("$$$/RWT/ImportDialog/SequenceNotAvailable=Sequence not available");
    // Files and ranges count together: one file and one range make 2 and get the general title.
    // Past this line exactly one of the two lists has an entry, so front() below is valid.
    if (mSelection.mFileAssets.size() + mSelection.mStillRanges.size() != 1)
        return ZString("$$$/RWT/ImportDialog/MultSeq=Multiple Sequences");
    UTF16String const& path = mSelection.mStillRanges.empty() ? mSelection.mFileAssets.front().GetFilePath()
                                                              : mSelection.mStillRanges.front().mFilePath;
    return ZString("$$$/RWT/ImportDialog/TypeSequence=@0 Sequence", {ImportUtils::GetFormatNameFromFileName(path)});
}

UTF16String ImportDialog::GetRangeLabel() const {
    auto const& ranges = mSelection.mStillRanges;
    if (ranges.empty()) return {};
    if (ranges.size() > 1) return ZString("$$$/RWT/ImportDialog/MultipleRange=(Multiple sequence ranges)");
    // A single range from 1 to 48 reads "(1 sequence range 1 - 48)" when the text is not
    // translated.
    return ZString("$$$/RWT/ImportDialog/SeqRange=(1 sequence range @0 - @1)",
                   {NumberToString(ranges.front().mFirstNumber), NumberToString(ranges.front().mLastNumber)});
}

}  // namespace RWT::Frontend
