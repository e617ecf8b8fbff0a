#include "frontend/src/Commands/AddCommand.h"

#include <algorithm>
#include <iterator>
#include <memory>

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

// The clip without the files that cannot be read; each of those is an error of its own. Empty: none can, or the user
// has cancelled. There may be thousands of files, so the reading then ends by itself and later.
Ref<IMediaSource> DropUnreadableFiles(Ref<IMediaSource> source, IAddBatchProgressOperation& operation,
                                      FileErrorItemData& errors) {
    struct Reading {
        IngestGlue::StitchClip clip;
        FileErrorItemData errors;
        qelcore::threads::Gate done;
    };
    auto const reading = std::make_shared<Reading>();
    reading->clip = source->GetStitchClip();
    qelcore::threads::AsyncExecutor worker;
    worker.AsyncCall([reading] {
        qelcore::debug::RunGuarded("Reading the files of a clip",
                                   [&] { reading->clip.RefreshIndeterminateFiles(reading->errors); });
        reading->done.Open();
    });
    constexpr int kLook = 50;  // milliseconds
    while (!reading->done.PassThrough(kLook))
        if (operation.GetAbort()) return {};

    std::ranges::move(reading->errors.entries, std::back_inserter(errors.entries));
    if (!reading->errors.entries.empty()) errors.errorType = reading->errors.errorType;
    if (reading->clip.GetNumFiles() > 0) return RWTBatch::CreateMediaSource(reading->clip);
    errors.errorType = foundation::kError_MakeStitchedClip;
    return {};
}
}  // namespace

void AddCommand::AddError(IMediaSource const& source, Result result, FileErrorItemData& errors) {
    AddErrorText(source, EncoderHost::GetImporterErrorStringForResult(result), result, errors);
}

int AddCommand::GetCommandId() { return UIUtils::GetCommandID("File.Add"); }

Result AddCommand::Execute() {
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
        UIUtils::BusyCursor const busy;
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
    if (HasAdded()) RememberLastUsed(mItemIDVec.back());
    mLoaded = {};
    mWasCancelled = operation->GetAbort();
    FileErrorItemData errors = operation->GetErrorMessages();
    Result const result = operation->GetResult();
    if (!ZKL::ResultSucceeded(result) && !HasAdded())
        for (auto const& source : mMediaSources) AddError(*source, result, errors);
    mReceiveErrors ? mReceiveErrors(errors) : FileErrorDialog::ShowFileErrorDialog(errors);
}

void AddCommand::ExecuteAddWith(IAddBatchProgressOperation& operation, FileErrorItemData& errors) {
    Encoding encoding;
    encoding.preset = GetDefaultPreset(encoding.exporter, false, false);
    ForEachSource(operation, errors, [&](std::size_t index) {
        if (IsProjectSource(*mMediaSources[index]))
            CreateTXBatchItem(operation, mMediaSources[index], mPresets, errors);
        else if (IBatchItemGroupRef const group = CreateNewBatchGroup(mMediaSources[index], operation, errors))
            AddOutput(group, encoding);
    });
}

void AddCommand::ForEachSource(IAddBatchProgressOperation& operation, FileErrorItemData& errors,
                               std::function<void(std::size_t index)> const& add) {
    for (std::size_t index = 0; index < mMediaSources.size() && !operation.GetAbort(); ++index) {
        operation.NotifyProgress(float(index + 1) / float(mMediaSources.size()));
        try {
            add(index);
        } catch (std::exception const& error) {
            AddErrorText(*mMediaSources[index], qelcore::utility::UTF8to16(error.what()), ZKL::kResult_Error, errors);
        }
    }
}

IBatchItemGroupRef AddCommand::CreateNewBatchGroup(Ref<IMediaSource> source, IAddBatchProgressOperation& operation,
                                                   FileErrorItemData& errors) {
    if (source->GetKind() == RWTBatch::kMedia_StitchClip) source = DropUnreadableFiles(source, operation, errors);
    if (!source) return {};
    IBatchItemGroupRef group;
    Result const result = RWTBatch::BatchFactory::CreateBatchItemGr(source, group);
    if (ZKL::ResultSucceeded(result)) return group;
    AddError(*source, result, errors);
    return {};
}

void AddCommand::AddOutput(IBatchItemGroupRef group, Encoding const& encoding) {
    IBatchItemRef const output = RWTBatch::BatchFactory::CreateBatchItem(group, encoding.exporter, {}, encoding.preset);
    Require(ZKL::ResultSucceeded(group->AddItem(output)), "ZKL::ResultSucceeded(result)");
    if (group->GetItemCount() == 1)
        Require(ZKL::ResultSucceeded(GetBatchInstance()->AddItemGroup(group)), "ZKL::ResultSucceeded(result)");
    Record({{group, output}});
}

void AddCommand::Record(QueuedItems const& added) {
    for (auto const& [group, output] : added) mItemIDVec.push_back({group->GetGuid(), output->GetGuid()});
}

Result AddCommand::RevertAction() {
    UIUtils::BusyCursor const busy;
    mSnapshots.TakeOff(mItemIDVec);
    return ZKL::kResult_OK;
}

}  // namespace RWT::Frontend
