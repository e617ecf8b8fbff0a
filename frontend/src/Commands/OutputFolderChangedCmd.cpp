#include "frontend/src/Commands/OutputFolderChangedCmd.h"

#include <ranges>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Error.h"

namespace RWT::Frontend {
using qelcore::config::Require;
using RWTBatch::IBatchItemRef;

OutputFolderChangedCmd::OutputFolderChangedCmd(std::vector<ItemIDInfo> const& items, UTF16String const& inNewFolder)
    : mItems(items), mNewFolder(inNewFolder) {
    Require(!mNewFolder.empty(), "inNewFolder.length()>0");
}

Result OutputFolderChangedCmd::Execute() {
    for (ItemIDInfo const& item : mItems) {
        IBatchItemRef const output = FindOutput(item);
        if (!output) continue;
        mOldPaths.emplace_back(item, OutputPath::Of(*output));
        output->SetOutputPath(
            ZKL::PathUtils::AddTrailingSlash(mNewFolder) + ZKL::PathUtils::GetFullFilePart(output->GetOutputPath()),
            true);
    }
    return ZKL::kResult_OK;
}

// Backwards, so that an output gets a name back only after the one that took it has left it.
Result OutputFolderChangedCmd::RevertAction() {
    for (auto const& [item, path] : mOldPaths | std::views::reverse)
        if (IBatchItemRef const output = FindOutput(item)) path.GiveTo(*output);
    mOldPaths.clear();
    return ZKL::kResult_OK;
}

}  // namespace RWT::Frontend
