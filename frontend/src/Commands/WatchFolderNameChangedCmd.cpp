/*
 * Changes the destination folder of outputs and can put the old one back. Execute records the
 * stored path of every output before ChangeAll sets the new one; RevertAction swaps the roles of
 * the two. The new path is never empty, but a recorded one may be.
 */
#include "frontend/src/Commands/WatchFolderNameChangedCmd.h"

#include "platform/core/qelcore/Error.h"

namespace RWT::Frontend {

WatchFolderNameChangedCmd::WatchFolderNameChangedCmd(std::vector<WatchFolderOutputID> const& outputs,
                                                     UTF16String const& newPath)
    : mOutputs(outputs), mNewPath(newPath) {
    qelcore::config::Require(!newPath.empty(), "inNewPath.length()>0");
}

// Empty: the usual one. That is made again when it is missing, unlike one that the user has chosen.
UTF16String WatchFolderNameChangedCmd::GetChosenPath(WatchFolderOutputID const& output) {
    auto const folder = GetFolder(output.folder);
    // Reads the stored record rather than GetOutputFolder, which SetPath uses, so that an empty
    // entry is recorded as empty. Undo then hands back the empty path and does not turn the usual
    // folder into a chosen one.
    RWTWatchFolder::WatchFolderOutput stored;
    folder->GetOutput(folder->GetOutputIndex(output.output), stored);
    return stored.folder;
}

Result WatchFolderNameChangedCmd::SetPath(WatchFolderOutputID const& output, UTF16String const& path) {
    auto const folder = GetFolder(output.folder);
    if (folder->GetOutputFolder(output.output) == path) return ZKL::kResult_OK;
    return folder->SetOutputFolder(output.output, path);
}

Result WatchFolderNameChangedCmd::Execute() {
    mOldPaths.clear();
    for (WatchFolderOutputID const& output : mOutputs) mOldPaths.push_back(GetChosenPath(output));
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
