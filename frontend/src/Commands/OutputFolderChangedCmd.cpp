#include "frontend/src/Commands/OutputFolderChangedCmd.h"

#include <ranges>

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
    std::vector<IBatchItemRef> unchanged;
    for (ItemIDInfo const& item : mItems) {
        IBatchItemRef const output = FindOutput(item);
        if (!output) continue;
        OutputPath const old = OutputPath::Of(*output);
        UTF16String const path =
            ZKL::PathUtils::AddTrailingSlash(mNewFolder) + ZKL::PathUtils::GetFullFilePart(old.path);
        output->SetOutputPath(path, true);
        if (path != old.path && output->GetOutputPath() == old.path)
            unchanged.push_back(output);
        else
            mOldPaths.emplace_back(item, old);
    }
    TellUnchangedPaths(unchanged);
    return mOldPaths.empty() && !unchanged.empty() ? EncoderHost::kExport_IsBeingEncoded : ZKL::kResult_OK;
}

// Backwards, so that an output gets a name back only after the one that took it has left it.
Result OutputFolderChangedCmd::RevertAction() {
    std::vector<IBatchItemRef> unchanged;
    for (auto const& [item, path] : std::exchange(mOldPaths, {}) | std::views::reverse)
        if (IBatchItemRef const output = FindOutput(item); output && !path.GiveTo(*output)) unchanged.push_back(output);
    TellUnchangedPaths(unchanged);
    return ZKL::kResult_OK;
}

}  // namespace RWT::Frontend
