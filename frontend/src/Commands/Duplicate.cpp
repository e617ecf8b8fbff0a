/*
 * Makes new queue outputs from existing ones, in one of four ways that the constructors store as a
 * closure in mFirstRun. The first Execute runs that closure: the source is checked, the new items
 * are built and put into their groups, and their IDs are kept in mMade. RevertAction takes those
 * items off into mSnapshots. A later Execute finds mFirstRun empty and puts the snapshots back
 * instead of building anything, so the two must alternate, beginning with Execute.
 */
#include "frontend/src/Commands/Duplicate.h"

#include <memory>

#include "frontend/src/Commands/OutputFile.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"

namespace RWT::Frontend {
using EncoderHost::IPresetRef;
using ML::IExporterModuleRef;
using qelcore::config::Check;
using qelcore::config::Require;
using RWTBatch::GetBatchInstance;
using RWTBatch::IBatchItem;
using RWTBatch::IBatchItemGroupRef;
using RWTBatch::IBatchItemRef;
namespace BatchFactory = RWTBatch::BatchFactory;

namespace {
// Beside the output, or where new ones go when that folder has gone.
UTF16String GetFolderFor(IBatchItem const& output) {
    using foundation::CPreferences;
    // True is the answer when the disk gives none, so an output on a silent drive keeps its
    // folder. The lambda holds its own copy of the folder and does not depend on this frame.
    Dir const folder = File(output.GetOutputPath()).Parent();
    if (qelcore::threads::AskDiskOr(true, folder.FullPath(), [folder] { return folder.Exists(); }))
        return folder.FullPath();
    // The fallback is the folder set in the preferences if that option is on, otherwise the folder
    // of the source that the old output belongs to.
    return CPreferences::GetOr(foundation::sUseOutputFilePath) ? CPreferences::GetOr(foundation::sOutputFilePath)
                                                               : output.GetItemGroup()->GetSourceFolder();
}

// The source cannot be read now.
void TellImportError(IBatchItemGroupRef source, Result result) {
    Dialogs::DisplayStopMessageBox(
        qelcore::ZString("$$$/RWT/Frontend/FileImportErrorTitle=File Import Error"),
        File(source->GetSourcePath()).Name() + u": " + EncoderHost::GetImporterErrorStringForResult(result));
}

// Without a word the user would wonder why there is no new output. A drive that does not answer holds up only the
// check, which he can cancel.
Result CheckSource(IBatchItemGroupRef source) {
    // Shared with the work, which may still be running when a cancelled wait returns; a local
    // variable would be gone by then.
    auto const result = std::make_shared<Result>(ZKL::kResult_Failed);
    // A cancelled check counts as a failure but shows no message, since the user ended it himself.
    if (!qelui::utility::WaitForWork([source, result] { *result = source->CheckSource(); })) return ZKL::kResult_Failed;
    // The user is told here, so callers just pass the failure on and show nothing more.
    if (!ZKL::ResultSucceeded(*result)) TellImportError(source, *result);
    return *result;
}

// All but the id, the status and the file, which is named as that of the other one was: with its preset's name or
// without.
IBatchItemRef MakeOutputLike(IBatchItem const& other, IBatchItemGroupRef group, IPresetRef preset,
                             IExporterModuleRef format, Result& result) {
    UTF16String const ending = format->GetFileExtension();
    // The name comes from the old base path, the ending from the new format: base film.mov and a
    // format with ending mp4 give film.mp4 in the chosen folder. No preset name is in it yet.
    UTF16String const base = ZKL::PathUtils::AddTrailingSlash(GetFolderFor(other)) +
                             File(other.GetBaseOutputFilePath()).GetTitle() + u'.' + ending;
    // With the same preset and folder this would be the very path of the other output, so a free
    // name is generated from it. That name is reserved from here on.
    UTF16String const path = foundation::AppUtils::PathUtils::UniqueName::GenerateAutomaticFileName(
        GetPathLike(other, base, *preset), ending, group->GetSourceFile());
    IBatchItemRef const copy = BatchFactory::CreateBatchItem(group, format, path, preset, base, &result);
    if (!copy) {
        // No item has taken over the reserved name, so it is given back; otherwise it would stay
        // blocked for later outputs.
        foundation::AppUtils::PathUtils::UniqueName::ReleaseName(path);
        return {};
    }
    copy->SetItemInfo(other.GetItemInfo());
    copy->SetExporterParams(other.GetExporterParams());
    copy->SetOutputMetadata(other.GetOutputMetadata());
    copy->SetMetadataSettings(other.GetMetadataSettings());
    // The getter is not const, hence the cast. The other output is only read: the assignment
    // writes to the copy.
    copy->GetInternalProperties() = const_cast<IBatchItem&>(other).GetInternalProperties();
    return copy;
}
}  // namespace

// The list is captured by value because the closure runs in Execute, when the caller's vector may
// be gone. It also holds this, so the command must stay at its address until then.
Duplicate::Duplicate(std::vector<ItemIDInfo> const& outputs)
    : mFirstRun([this, outputs] { return DuplicateOutputs(outputs); }) {}

Duplicate::Duplicate(Groups const& sources) : mFirstRun([this, sources] { return DuplicateGroups(sources); }) {}

Duplicate::Duplicate(std::vector<ItemIDInfo> const& outputs, std::vector<Guid> const& presets, bool appendAtEnd)
    : mFirstRun([this, outputs, presets, appendAtEnd] {
          // Looked up when the command runs, not when it is built. Only the first entry counts,
          // and an empty list or an output that has gone ends in a failure.
          IBatchItemRef const output = outputs.empty() ? IBatchItemRef() : FindOutput(outputs.front());
          if (!Check(bool(output), "batchItemToDuplicate!=NULL")) return ZKL::kResult_Failed;
          return AddPresets(output->GetItemGroup(), output, presets, appendAtEnd);
      }) {}

Duplicate::Duplicate(IBatchItemGroupRef source, std::vector<Guid> const& presets, bool appendAtEnd)
    : mFirstRun([this, source, presets, appendAtEnd] { return AddPresets(source, {}, presets, appendAtEnd); }) {}

Result Duplicate::Execute() {
    UIUtils::BusyCursor const busy;
    // An empty mFirstRun means that the first run is over, so this is a redo.
    if (!mFirstRun) {
        mSnapshots.PutBack();
        return ZKL::kResult_OK;
    }
    // The member is emptied before the call, so even a failed first run is not repeated, and the
    // captured lists and source references are released when it ends.
    Result const result = std::exchange(mFirstRun, nullptr)();
    if (!ZKL::ResultSucceeded(result)) return result;
    // A run may report success although each entry was skipped or refused. Without a new output
    // there is nothing to undo, so that is a failure too.
    return mMade.empty() ? ZKL::kResult_Failed : ZKL::kResult_OK;
}

Result Duplicate::RevertAction() {
    UIUtils::BusyCursor const busy;
    // mMade keeps its IDs, as the next undo after a redo needs them again.
    mSnapshots.TakeOff(mMade);
    return ZKL::kResult_OK;
}

Result Duplicate::DuplicateOutputs(std::vector<ItemIDInfo> const& outputs) {
    for (ItemIDInfo const& entry : outputs) {
        IBatchItemRef const output = FindOutput(entry);
        if (!Check(bool(output), "batchItem!=NULL")) continue;
        IBatchItemGroupRef const group = output->GetItemGroup();
        // A locked source takes no new outputs; its entries are passed over without a message.
        if (group->IsEditLocked()) continue;
        Result result = CheckSource(group);
        if (!ZKL::ResultSucceeded(result)) return result;
        IBatchItemRef const copy = MakeOutputLike(*output, group, output->GetPreset(), output->GetExporter(), result);
        // The count is read anew for each copy, so copies keep the order of the list: in a source
        // with two outputs they land at index 2 and then 3.
        copy ? Insert(group, copy, group->GetItemCount()) : Dialogs::DisplayPresetError(result);
    }
    return ZKL::kResult_OK;
}

Result Duplicate::DuplicateGroups(Groups const& sources) {
    for (IBatchItemGroupRef const& source : sources) {
        Result const result = CheckSource(source);
        if (!ZKL::ResultSucceeded(result)) return result;
        CreateDuplicateBatchGroup(source);
    }
    return ZKL::kResult_OK;
}

// Fills the new group completely before the queue gets it. An output that cannot be copied is
// reported and left out, while the others still go in.
void Duplicate::CreateDuplicateBatchGroup(IBatchItemGroupRef source) {
    IBatchItemGroupRef group;
    Result result = BatchFactory::CreateBatchItemGr(source, group);
    if (!ZKL::ResultSucceeded(result)) {
        TellImportError(source, result);
        return;
    }
    // The loop ends at the first index for which the source gives an empty reference.
    for (unsigned index = 0; IBatchItemRef const output = source->GetItemAt(index); ++index) {
        IBatchItemRef const copy = MakeOutputLike(*output, group, output->GetPreset(), output->GetExporter(), result);
        if (copy)
            Require(ZKL::ResultSucceeded(group->AddItem(copy)), "ZKL::ResultSucceeded(result)");
        else
            Dialogs::DisplayPresetError(result);
    }
    // If no output could be copied, the group never reaches the queue and nothing is recorded.
    if (group->GetItemCount() == 0) return;
    Require(ZKL::ResultSucceeded(GetBatchInstance()->AddItemGroup(group)), "ZKL::ResultSucceeded(result)");
    // Recorded only now that the group is in the queue, so mMade names no output of a group that
    // was dropped.
    for (unsigned index = 0; IBatchItemRef const copy = group->GetItemAt(index); ++index) Record(copy);
}

// `like` may be empty: then the output has nothing but its preset.
Result Duplicate::AddPresets(IBatchItemGroupRef group, IBatchItemRef like, std::vector<Guid> const& presets,
                             bool appendAtEnd) {
    Result result = CheckSource(group);
    if (!ZKL::ResultSucceeded(result)) return result;
    // Behind an output at index 2 the presets go to 3, 4 and so on. Without one the index stays 0,
    // so presets A, B, C end up as C, B, A at the front.
    unsigned next = like ? like->GetIndex() + 1 : 0;
    for (Guid const& id : presets) {
        IExporterModuleRef format;
        // Also fills in the format that belongs to the preset, which both ways of making the
        // output need.
        IPresetRef const preset = GetPreset(id, format);
        if (!Check(bool(preset), "newPreset!=NULL")) continue;
        IBatchItemRef const output = like ? MakeOutputLike(*like, group, preset, format, result)
                                          : BatchFactory::CreateBatchItem(group, format, {}, preset, {}, &result);
        if (!output) {
            Dialogs::DisplayPresetError(result);
            continue;
        }
        Insert(group, output, appendAtEnd ? group->GetItemCount() : next);
        // Moves on only after an insertion, so a preset that was refused leaves no gap.
        if (like) ++next;
    }
    if (!mMade.empty()) RememberLastUsed(mMade.back());
    return ZKL::kResult_OK;
}

// Inserts and records in one step. As the newest output is last in mMade, AddPresets can take its
// back() as the last one used.
void Duplicate::Insert(IBatchItemGroupRef group, IBatchItemRef output, unsigned index) {
    Require(ZKL::ResultSucceeded(group->InsertItem(index, output)), "ZKL::ResultSucceeded(result)");
    Record(output);
}

// Keeps IDs and no reference, so the command does not itself hold on to the outputs it made.
void Duplicate::Record(IBatchItemRef output) {
    mMade.push_back({output->GetItemGroup()->GetGuid(), output->GetGuid()});
}

}  // namespace RWT::Frontend
