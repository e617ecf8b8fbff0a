#include "frontend/src/Commands/StitchClipChangeCmd.h"

#include <memory>
#include <tuple>

#include "frontend/src/Core/FileErrorDialog.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"

namespace RWT::Frontend {
using IngestGlue::StitchClip;
using RWTBatch::IBatchItemGroupRef;

namespace {
// One file can stand in a clip several times, with another stretch each time.
bool HasSameFiles(StitchClip const& a, StitchClip const& b) {
    bool same = a.GetNumFiles() == b.GetNumFiles();
    for (std::size_t index = 0; same && index < a.GetNumFiles(); ++index)
        same = a.GetFilePath(index) == b.GetFilePath(index) && a.GetMarks(index) == b.GetMarks(index);
    return same;
}
}  // namespace

Result StitchClipChangeCmd::Execute() {
    if (mIsValidated) return ExchangeFiles(mNewClip);
    if (!ValidateStitchClip()) return ZKL::kResult_Failed;
    IBatchItemGroupRef const group = GetBatchGroup();
    group->SetStitchClip(mNewClip);
    if (HasSameFiles(mOldClip, mNewClip)) return ZKL::kResult_OK;
    for (unsigned index = 0; auto const output = group->GetItemAt(index); ++index) {
        mOtherFiles.emplace_back(output->GetGuid(), OutputFile::Of(*output));
        StartAnew(*output);
    }
    return ZKL::kResult_OK;
}

// A film that was made of these files is done again.
Result StitchClipChangeCmd::ExchangeFiles(StitchClip const& clip) {
    IBatchItemGroupRef const group = GetBatchGroup();
    // A source that was removed meanwhile needs no change.
    if (!group) return ZKL::kResult_OK;
    group->SetStitchClip(clip);
    for (auto& [id, file] : mOtherFiles)
        if (auto const output = group->GetItem(id)) std::ignore = Exchange(*output, file);
    return ZKL::kResult_OK;
}

bool StitchClipChangeCmd::IsCurrentlyUndoable() {
    IBatchItemGroupRef const group = GetBatchGroup();
    return !group || !group->IsEncoding();
}

IBatchItemGroupRef StitchClipChangeCmd::GetBatchGroup() const {
    return RWTBatch::GetBatchInstance()->GetItemGroup(mSource);
}

bool StitchClipChangeCmd::ValidateStitchClip() {
    struct Reading {
        StitchClip clip;
        foundation::FileErrorItemData errors;
    };
    auto const reading = std::make_shared<Reading>(mNewClip);
    bool const isRead = qelui::utility::WaitForWork([reading] {
        reading->clip.RefreshIndeterminateFiles(reading->errors);
        // The queue asks for the length at once, and of a clip from an earlier session no file has been opened yet.
        std::ignore = reading->clip.MakeSequence(nullptr);
    });
    if (!isRead) return false;
    FileErrorDialog::ShowFileErrorDialog(reading->errors);

    mNewClip = reading->clip;
    IBatchItemGroupRef const group = GetBatchGroup();
    if (!group || !group->IsStitchClipEditable() || mNewClip.GetNumFiles() == 0) return false;
    mOldClip = group->GetStitchClip();
    mIsValidated = reading->errors.entries.empty() || !HasSameFiles(mOldClip, mNewClip);
    return mIsValidated;
}

}  // namespace RWT::Frontend
