/*
 * Moves outputs to another folder on the first run; undo and redo then swap each moved output with
 * its entry in mOtherFiles. Outputs that refuse the new path are gathered on the way and told to
 * the user once, at the end.
 */
#include "frontend/src/Commands/OutputFolderChangedCmd.h"

#include <algorithm>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/EncoderHost/Import.h"

namespace RWT::Frontend {
using qelcore::config::Require;
using RWTBatch::IBatchItemRef;

OutputFolderChangedCmd::OutputFolderChangedCmd(std::vector<ItemIDInfo> const& items, UTF16String const& inNewFolder)
    : mItems(items), mNewFolder(inNewFolder) {
    Require(!mNewFolder.empty(), "inNewFolder.length()>0");
}

Result OutputFolderChangedCmd::Execute() {
    if (!std::exchange(mFirstExecute, false)) return ExchangeFiles();
    std::vector<IBatchItemRef> unchanged;
    for (ItemIDInfo const& item : mItems) {
        IBatchItemRef const output = FindOutput(item);
        if (!output) continue;
        OutputFile const old = OutputFile::Of(*output);
        // A new folder D:/b and an old path C:/a/film.mp4 give D:/b/film.mp4.
        UTF16String const path =
            ZKL::PathUtils::AddTrailingSlash(mNewFolder) + ZKL::PathUtils::GetFullFilePart(old.path);
        if (path == old.path) continue;
        output->SetOutputPath(path, true);
        // Compared with the old path, not the wanted one, because the output may have been given a
        // free name instead.
        if (output->GetOutputPath() == old.path) {
            unchanged.push_back(output);
            continue;
        }
        StartAnew(*output);
        mOtherFiles.emplace_back(item, old);
    }
    TellUnchangedPaths(unchanged);
    // Fails only when nothing moved and at least one output refused. One moved and one refused is
    // a success, as is an empty list.
    return mOtherFiles.empty() && !unchanged.empty() ? EncoderHost::kExport_IsBeingEncoded : ZKL::kResult_OK;
}

// The other way round each time, so that an output gets a name back only after the one that took it has left it.
Result OutputFolderChangedCmd::ExchangeFiles() {
    std::ranges::reverse(mOtherFiles);
    std::vector<IBatchItemRef> unchanged;
    for (auto& [item, file] : mOtherFiles)
        if (IBatchItemRef const output = FindOutput(item); output && !ZKL::ResultSucceeded(Exchange(*output, file)))
            unchanged.push_back(output);
    TellUnchangedPaths(unchanged);
    return ZKL::kResult_OK;
}

}  // namespace RWT::Frontend
