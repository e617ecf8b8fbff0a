#include "frontend/src/Commands/WatchFolderNameChangedCmd.h"

#include "platform/core/qelcore/Error.h"

namespace RWT::Frontend {

WatchFolderNameChangedCmd::WatchFolderNameChangedCmd(std::vector<WatchFolderOutputID> const& outputs,
                                                     UTF16String const& newPath)
    : mOutputs(outputs), mNewPath(newPath) {
    qelcore::config::Require(!newPath.empty(), "inNewPath.length()>0");
}

UTF16String WatchFolderNameChangedCmd::GetPath(WatchFolderOutputID const& output) {
    return GetFolder(output.folder)->GetOutputFolder(output.output);
}

Result WatchFolderNameChangedCmd::SetPath(WatchFolderOutputID const& output, UTF16String const& path) {
    if (GetPath(output) == path) return ZKL::kResult_OK;
    return GetFolder(output.folder)->SetOutputFolder(output.output, path);
}

Result WatchFolderNameChangedCmd::Execute() {
    mOldPaths.clear();
    for (WatchFolderOutputID const& output : mOutputs) mOldPaths.push_back(GetPath(output));
    return ChangeAll(
        mOutputs.size(), [&](std::size_t i) { return SetPath(mOutputs[i], mNewPath); },
        [&](std::size_t i) { return SetPath(mOutputs[i], mOldPaths[i]); });
}

Result WatchFolderNameChangedCmd::RevertAction() {
    return ChangeAll(
        mOldPaths.size(), [&](std::size_t i) { return SetPath(mOutputs[i], mOldPaths[i]); },
        [&](std::size_t i) { return SetPath(mOutputs[i], mNewPath); });
}

}  // namespace RWT::Frontend
