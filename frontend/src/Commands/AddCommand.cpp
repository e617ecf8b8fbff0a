/*
 * Brings media sources into the queue and takes them off and back on for undo and redo. The first
 * Execute goes through Import, which starts an operation that calls back into ExecuteAddWith;
 * there each source becomes a group with one output, or goes the way of projects. Whatever joins
 * the queue is recorded in mItemIDVec, which decides whether a later Execute imports or only puts
 * back. Slow work is done outside operation.Change and changes to shared state inside it, so that
 * nothing more is added after a cancel.
 */
#include "frontend/src/Commands/AddCommand.h"

#include <algorithm>
#include <iterator>

#include "frontend/src/Commands/BatchProgressDialog.h"
#include "frontend/src/Core/FileErrorDialog.h"
#include "frontend/src/Core/UIUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"

namespace RWT::Frontend {
using foundation::FileErrorItemData;
using qelcore::ZString;
using qelcore::config::Require;
using RWTBatch::GetBatchInstance;
using RWTBatch::IBatchItemGroupRef;
using RWTBatch::IBatchItemRef;
using RWTBatch::IMediaSource;

namespace {
void AddErrorText(IMediaSource const& source, UTF16String const& reason, Result result, FileErrorItemData& errors) {
    UTF16String const name = source.GetDisplayName();
    UTF16String const message = ZString(
        "$$$/RWT/Frontend/FileImportErrorMessageAndError=The file @0 could not be imported. @1", {name, reason});
    errors.entries.push_back({name, {source.GetFullPath(), message, result}});
}

// The clip without the files that cannot be read; each of those is an error of its own. Empty: none can.
Ref<IMediaSource> DropUnreadableFiles(IMediaSource const& source, IAddBatchProgressOperation& operation,
                                      FileErrorItemData& errors) {
    IngestGlue::StitchClip clip = source.GetStitchClip();
    // The callback answers true as long as the user has not cancelled. After a cancel the clip may
    // be only partly checked, which is why CreateNewBatchGroup asks for the abort again.
    clip.RefreshIndeterminateFiles(errors, [&] { return !operation.GetAbort(); });
    if (clip.GetNumFiles() > 0) return RWTBatch::CreateMediaSource(clip);
    // Differs from kError_Import, so ForEachSource carries it over to the errors of the whole run.
    errors.errorType = foundation::kError_MakeStitchedClip;
    return {};
}
}  // namespace

void AddCommand::AddError(IMediaSource const& source, Result result, FileErrorItemData& errors) {
    AddErrorText(source, EncoderHost::GetImporterErrorStringForResult(result), result, errors);
}

int AddCommand::GetCommandId() { return UIUtils::GetCommandID("File.Add"); }

Result AddCommand::Execute() {
    // A first run that added nothing leaves nothing to put back, so executing again imports again.
    if (!HasAdded()) {
        Import();
    } else {
        UIUtils::BusyCursor const busy;
        mSnapshots.PutBack();
    }
    return ZKL::kResult_OK;
}

void AddCommand::Import() {
    Ref<IAddBatchProgressOperation> const operation = CreateAddBatchProgressOperation(this);
    {
        // The block ends the busy cursor before the errors are shown, when the user has to act.
        UIUtils::BusyCursor const busy;
        // Widgets belong to the main thread. On another thread there is no window to ask for, and
        // the work runs on that thread without a dialog.
        UI_Node* const window =
            qelcore::threads::CurrentThreadIsMainThread() ? UIUtils::GetTopLevelModalOrMainWindow() : nullptr;
        if (window) {
            auto const shown = operation.Query<ZKL::IBatchOperation>();
            Ptr<BatchProgressDialog> const dialog = new BatchProgressDialog(
                window, ZString("$$$/RWT/Frontend/AddBatchProgressOperationTitle=Add Items to Queue"),
                shown->GetDescription(), shown);
            dialog->BeginBatchOperation();
        } else {
            operation->StartSynchronous();
        }
    }
    // With several items added, the last one is remembered.
    if (HasAdded()) RememberLastUsed(mItemIDVec.back());
    // The loaded project serves only the sources of one run, so it is let go here.
    mLoaded = {};
    mWasCancelled = operation->GetAbort();
    // A copy, because the lines below may add to it.
    FileErrorItemData errors = operation->GetErrorMessages();
    Result const result = operation->GetResult();
    // The run failed as a whole and the user did not stop it, so every source gets an entry with
    // the same result: three sources, three entries. If anything was added, only the errors
    // collected on the way are reported.
    if (!ZKL::ResultSucceeded(result) && !HasAdded() && !mWasCancelled)
        for (auto const& source : mMediaSources) AddError(*source, result, errors);
    // The receiver takes the place of the dialog and is called even when there are no errors.
    mReceiveErrors ? mReceiveErrors(errors) : FileErrorDialog::ShowFileErrorDialog(errors);
}

void AddCommand::ExecuteAddWith(IAddBatchProgressOperation& operation, FileErrorItemData& errors) {
    Encoding encoding;
    // Looked up once, so all the sources of a run get the same preset. The call also fills in the
    // exporter that goes with it.
    encoding.preset = GetDefaultPreset(encoding.exporter, false, false);
    ForEachSource(operation, errors, [&](std::size_t index, FileErrorItemData& errorsOfSource) {
        Ref<IMediaSource> const source = mMediaSources[index];
        if (IsProjectSource(*source))
            CreateTXBatchItem(operation, source, mPresets, errorsOfSource);
        else if (IBatchItemGroupRef const group = CreateNewBatchGroup(source, operation, errorsOfSource))
            AddOutput(operation, group, encoding);
    });
}

void AddCommand::ForEachSource(IAddBatchProgressOperation& operation, FileErrorItemData& errors,
                               std::function<void(std::size_t, FileErrorItemData&)> const& add) {
    for (std::size_t index = 0; index < mMediaSources.size() && !operation.GetAbort(); ++index) {
        // Counts the source that is about to begin: with four sources the first one reports 0.25
        // and the last one 1.
        operation.NotifyProgress(float(index + 1) / float(mMediaSources.size()));
        // Each source collects into a list of its own, because the common one may be changed only
        // inside Change. What it collected before an exception is kept too.
        FileErrorItemData errorsOfSource;
        try {
            add(index, errorsOfSource);
        } catch (std::exception const& error) {
            AddErrorText(*mMediaSources[index], qelcore::utility::UTF8to16(error.what()), ZKL::kResult_Error,
                         errorsOfSource);
        }
        if (errorsOfSource.entries.empty()) continue;
        operation.Change([&] {
            std::ranges::move(errorsOfSource.entries, std::back_inserter(errors.entries));
            // The plain import error never replaces a more special type that an earlier source has
            // set. Among special ones the last wins.
            if (errorsOfSource.errorType != foundation::kError_Import) errors.errorType = errorsOfSource.errorType;
        });
    }
}

IBatchItemGroupRef AddCommand::CreateNewBatchGroup(Ref<IMediaSource> source, IAddBatchProgressOperation& operation,
                                                   FileErrorItemData& errors) {
    if (source->GetKind() == RWTBatch::kMedia_StitchClip) source = DropUnreadableFiles(*source, operation, errors);
    if (!source || operation.GetAbort()) return {};
    IBatchItemGroupRef group;
    Result const result = RWTBatch::BatchFactory::CreateBatchItemGr(source, group);
    // Creating the group can take long. If the user cancelled meanwhile, neither the group nor its
    // error is wanted.
    if (operation.GetAbort()) return {};
    if (!ZKL::ResultSucceeded(result)) AddError(*source, result, errors);
    return group;
}

void AddCommand::AddOutput(IAddBatchProgressOperation& operation, IBatchItemGroupRef group, Encoding const& encoding) {
    // It looks for a free name on the disk.
    IBatchItemRef const output = RWTBatch::BatchFactory::CreateBatchItem(group, encoding.exporter, {}, encoding.preset);
    // The output was made outside, since a slow disk should not hold up a cancel. The steps in
    // here belong together: after a cancel none of them is done, and what joins the queue is also
    // recorded for undo.
    operation.Change([&] {
        Require(ZKL::ResultSucceeded(group->AddItem(output)), "ZKL::ResultSucceeded(result)");
        // The count is 1 just after the first output went in. With a second output the group is in
        // the queue already and must not be added twice.
        if (group->GetItemCount() == 1)
            Require(ZKL::ResultSucceeded(GetBatchInstance()->AddItemGroup(group)), "ZKL::ResultSucceeded(result)");
        Record({{group, output}});
    });
}

void AddCommand::Record(QueuedItems const& added) {
    // Keeps the two identifiers and not the objects.
    for (auto const& [group, output] : added) mItemIDVec.push_back({group->GetGuid(), output->GetGuid()});
}

Result AddCommand::RevertAction() {
    UIUtils::BusyCursor const busy;
    // The identifiers stay in mItemIDVec, so HasAdded remains true and the next Execute puts the
    // items back instead of importing again.
    mSnapshots.TakeOff(mItemIDVec);
    return ZKL::kResult_OK;
}

}  // namespace RWT::Frontend
