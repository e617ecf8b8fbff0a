#include "frontend/src/Commands/StitchClipChangeCmd.h"

#include <memory>
#include <tuple>

#include "frontend/src/Core/FileErrorDialog.h"
#include "platform/core/ZKL/PathUtils.h"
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

// What a film of this clip is called.
UTF16String GetFileTitle(StitchClip const& clip) {
    return qelcore::utility::FileUtils::ReplaceIllegalFileNameCharacters(clip.GetDisplayName());
}

// An output that waits and is called like the clip takes its new name. Numbers and the name of a preset come on top of
// that name; any other one is the user's choice.
bool Rename(RWTBatch::IBatchItem& output, UTF16String const& from, UTF16String const& to) {
    File const base(output.GetBaseOutputFilePath());
    if (from == to || base.GetTitle() != from || !RWTBatch::Waits(output.GetStatus())) return false;
    UTF16String const folder = File(output.GetOutputPath()).Parent().FullPath();
    UTF16String const newBase = ZKL::PathUtils::AddTrailingSlash(folder) + to + base.GetExtension();
    output.SetOutputPath(GetPathLike(output, newBase, *output.GetPreset()), true);
    output.SetBaseOutputFilePath(newBase);
    return true;
}
}  // namespace

Result StitchClipChangeCmd::Execute() {
    if (mIsValidated) return ExchangeFiles(mNewClip);
    if (!ValidateStitchClip()) return ZKL::kResult_Failed;
    IBatchItemGroupRef const group = GetBatchGroup();
    group->SetStitchClip(mNewClip);
    bool const isOtherFilm = !HasSameFiles(mOldClip, mNewClip);
    for (unsigned index = 0; auto const output = group->GetItemAt(index); ++index) {
        OutputFile const old = OutputFile::Of(*output);
        bool const isRenamed = Rename(*output, GetFileTitle(mOldClip), GetFileTitle(mNewClip));
        if (!isRenamed && !isOtherFilm) continue;
        StartAnew(*output);
        mOtherFiles.emplace_back(output->GetGuid(), old);
    }
    return ZKL::kResult_OK;
}

// A film that was made of these files is done again. Where only the name of the clip changes, a film that was made
// since stays as it is.
Result StitchClipChangeCmd::ExchangeFiles(StitchClip const& clip) {
    IBatchItemGroupRef const group = GetBatchGroup();
    // A source that was removed meanwhile needs no change.
    if (!group) return ZKL::kResult_OK;
    group->SetStitchClip(clip);
    bool const isOtherFilm = !HasSameFiles(mOldClip, mNewClip);
    for (auto& [id, file] : mOtherFiles)
        if (auto const output = group->GetItem(id); output && (isOtherFilm || RWTBatch::Waits(output->GetStatus())))
            std::ignore = Exchange(*output, file);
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
