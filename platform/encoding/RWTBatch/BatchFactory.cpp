/*
 * Builds groups and outputs that stand outside the queue until someone adds them. A group starts
 * from a fresh GroupState with a creator for its source, or from CopyState, which duplicates an
 * existing one. CreateBatchItem fills in a missing format, then preset, then path, each depending
 * on the one before. CreateSnapshot joins a copied group and a copied output under their old ids.
 */
#include "platform/encoding/RWTBatch/BatchFactory.h"

#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/RWTBatch/Creators.h"
#include "platform/encoding/RWTBatch/Group.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWTBatch::BatchFactory {
namespace {
Ref<IMediaCreator> MakeCreator(IMediaSource const& source) {
    switch (source.GetKind()) {
        case kMedia_Stills: return Ref<IMediaCreator>(new FileCreator(source.GetStillSequence()));
        case kMedia_StitchClip: return Ref<IMediaCreator>(new ClipCreator(source.GetStitchClip()));
        // Leaves the switch for the last return, which also serves a value outside the cases.
        // Without a default label a compiler can warn about a new kind.
        case kMedia_File: break;
    }
    return Ref<IMediaCreator>(new FileCreator(source.GetFullPath()));
}

// The same source under the same id; without outputs.
GroupStateRef CopyState(Group const& group) {
    QueueLock const lock;
    auto const state = std::make_shared<GroupState>(group.Locked(lock));
    state->index = group.GetIndex();
    state->station = {};
    state->object = nullptr;
    // Copying the state copies just the reference. Without a new object, changed footage settings
    // would show in both groups. The creator does stay shared.
    if (state->footage)
        state->footage =
            Ref<EncoderHost::FootageOverrideSettings>(new EncoderHost::FootageOverrideSettings(*state->footage));
    state->queued = state->announced = false;
    return state;
}
}  // namespace

Result CreateBatchItemGr(Ref<IMediaSource> source, IBatchItemGroupRef& group) {
    auto const state = std::make_shared<GroupState>();
    state->id = Guid::CreateUnique();
    state->creator = MakeCreator(*source);
    state->range = source->GetRange();
    state->showFiles = source->GetKind() == kMedia_StitchClip;
    Ref<Group> const made(new Group(state));
    // Refresh reads the source. When it fails, `group` keeps what it held.
    Result const result = made->Refresh();
    if (ZKL::ResultSucceeded(result)) group = made;
    return result;
}

Result CreateBatchItemGr(Ref<IMediaCreator> creator, UTF16String const& project, BatchItemGrClientAppType type,
                         IBatchItemGroupRef& group) {
    if (!creator) return ZKL::kResult_Error;
    auto const state = std::make_shared<GroupState>();
    state->id = Guid::CreateUnique();
    state->creator = creator;
    state->project = project;
    state->client = type;
    // Nothing is read here, so success does not mean that the creator can bring its source.
    group = IBatchItemGroupRef(new Group(state));
    return ZKL::kResult_OK;
}

Result CreateBatchItemGr(IBatchItemGroupRef from, IBatchItemGroupRef& group) {
    Ref<Group> const source = from.Query<Group>();
    if (!source) return ZKL::kResult_Error;
    GroupStateRef const state = CopyState(*source);
    state->id = Guid::CreateUnique();
    // CopyState took over the old place as well. This is a new group, so it must not claim that
    // place when it is added.
    state->hadPlace = false;
    group = IBatchItemGroupRef(new Group(state));
    return ZKL::kResult_OK;
}

IBatchItemRef CreateBatchItem(IBatchItemGroupRef group, Ref<ML::IExporterModule> format, UTF16String const& outputPath,
                              EncoderHost::IPresetRef preset, UTF16String const& baseOutputPath, Result* result) {
    Result ignored = ZKL::kResult_OK;
    Result& answer = result ? *result : ignored;
    answer = ZKL::kResult_OK;
    Ref<Group> const parent = group.Query<Group>();
    if (!format)
        format = EncoderHost::FindExporter(EncoderHost::GetDefaultEncoderFileType(),
                                           EncoderHost::GetDefaultEncoderClassID());
    if (!preset && format) preset = GetFirstPreset(format);
    if (!parent || !format || !preset) {
        answer = ML::eExporterIncompatibleVideoCodec;
        return {};
    }
    // This also catches a preset passed without a format when it does not fit the default one
    // chosen above.
    if (!Belongs(preset, format)) {
        answer = EncoderHost::kExport_PresetMismatch;
        return {};
    }
    // The output owns its preset, so renaming it there leaves the caller's alone.
    preset = preset->Copy(true);
    // With just an output path, that is the base too. With neither, the base is empty and
    // MakeOutputPath chooses the name.
    UTF16String basePath = baseOutputPath.empty() ? outputPath : baseOutputPath;
    UTF16String const path = outputPath.empty() ? MakeOutputPath(*group, format, preset, basePath) : outputPath;
    return IBatchItemRef(new Output(parent->GetState(), format, preset, path, basePath));
}

IBatchItemGroupRef CreateSnapshot(IBatchItemRef item) {
    Ref<Output> const output = item.Query<Output>();
    if (!output) return {};
    IBatchItemGroupRef const parent = output->GetItemGroup();
    // The id is left as copied, unlike in CreateBatchItemGr, so an undo brings back the same
    // group.
    GroupStateRef const state = CopyState(*parent.Query<Group>());
    Ref<Group> const snapshot(new Group(state));
    Ref<Output> const copy = output->CopyFor(state);
    // Taken after CopyState has released its own lock; Outputs asks for it as proof.
    QueueLock const lock;
    // It keeps the place that it has in its own group.
    snapshot->Outputs(lock).push_back(copy);
    return snapshot;
}
}  // namespace RWTBatch::BatchFactory
