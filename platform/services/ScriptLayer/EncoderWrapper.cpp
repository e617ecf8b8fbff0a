/*
 * Lets a script load a preset, encode with it and ask about the resulting output, and builds a
 * batch group from a sequence of a project file. LoadPreset comes before Encode, which hands the
 * stored preset to the new batch item. The script methods read the output that the last successful
 * Encode left behind.
 */
#include "platform/services/ScriptLayer/EncoderWrapper.h"

#include "platform/core/ZKL/PathUtils.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/Projects.h"

namespace RWTBatch {

EncoderWrapper::EncoderWrapper(Ref<ML::IExporterModule> format) : mFormat(format) {
    RegisterMethod("getStatus", [this] { return mOutput ? double(mOutput->GetStatus()) : double(kStatus_NoText); });
    RegisterMethod("getOutputPath", [this] { return mOutput ? mOutput->GetOutputPath() : UTF16String(); });
}

Result EncoderWrapper::LoadPreset(UTF16String const& path) {
    // A failed load also drops the preset that was loaded before.
    mPreset = EncoderHost::FileBasedPresetHandler::ReadPresetFromFileNotCache(path);
    return mPreset ? ZKL::kResult_OK : ZKL::kResult_Failed;
}

Result EncoderWrapper::Encode(UTF16String const&, UTF16String const& outputPath, Ref<IBatchItemGroup> group) {
    Result result = ZKL::kResult_OK;
    bool const isFolder = ZKL::PathUtils::IsDirectory(outputPath);
    // A folder is not passed as the output path; the item is created with an empty one, and
    // SendResultTo then moves its file name into the folder.
    Ref<IBatchItem> const output =
        BatchFactory::CreateBatchItem(group, mFormat, isFolder ? UTF16String() : outputPath, mPreset, {}, &result);
    if (ZKL::ResultSucceeded(result) && isFolder) SendResultTo(*output, outputPath);
    if (ZKL::ResultSucceeded(result)) result = group->AddItem(output);
    if (ZKL::ResultSucceeded(result)) result = GetBatchInstance()->AddItemGroup(group);
    // Set only once the batch has taken the group, so after a failure the script still sees the
    // earlier output, if there was one.
    if (ZKL::ResultSucceeded(result)) mOutput = output;
    return result;
}

void SendResultTo(IBatchItem& output, UTF16String const& fileOrFolder) {
    bool const isFolder = ZKL::PathUtils::IsDirectory(fileOrFolder);
    output.SetOutputPath(
        isFolder ? Dir(fileOrFolder).FullPath() + u'/' + File(output.GetOutputPath()).Name() : fileOrFolder, true);
}

Result CreateBatchGroupsFromTXSourceInfo(UTF16String const& path, tethrix::SourceInfo const& source,
                                         Ref<IBatchItemGroup>& group) {
    Ref<BE::IProject> project;
    Ref<BE::IProjectLoadStatus> status;
    if (Result const result = LoadNativeProject(path, project, status); !ZKL::ResultSucceeded(result)) return result;
    auto const sequences = project->GetSequences();
    if (sequences.empty()) return BE::kImport_SourceEmpty;
    // A default Guid counts as no choice, and the project's first sequence is taken. The check
    // above makes front() valid.
    Guid const id = source.contentGuid == Guid() ? sequences.front()->GetID() : source.contentGuid;
    unsigned found = 0;
    std::vector<Ref<IBatchItemGroup>> groups;
    Result const result = CreateBatchGroupsFromFNKProject(project, status, {id}, found, groups);
    if (!ZKL::ResultSucceeded(result)) return result;
    // The call can succeed and still give no group; that becomes a failure here, so group is set
    // only when the result is OK.
    if (groups.empty()) return ZKL::kResult_Failed;
    group = groups.front();
    return ZKL::kResult_OK;
}

}  // namespace RWTBatch
