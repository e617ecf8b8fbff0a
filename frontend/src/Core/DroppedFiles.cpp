/*
 * Collects dropped files in two stages: the drag data is read at once, and the slow search through
 * folders runs later on copies. FindDraggedFiles returns that search as a function, which
 * ReceiveDroppedFiles runs after the drop.
 */
#include "frontend/src/Core/DroppedFiles.h"

#include <memory>

#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"

namespace RWT::Frontend {

std::function<FileAssets()> FindDraggedFiles(qelui::datatransfer::OS_ReceiveData const& data) {
    std::vector<File> files;
    std::vector<Dir> folders;
    data.GetFiles(files, folders);
    return [assets = FileAssetsReadFrom(&data, false), files, folders] {
        FileAssets found = assets.empty() ? FilesToFileAssetContainers(files) : assets;
        if (assets.empty())
            AddDirectoryContentToFileAssetContainers(folders, found);
        else
            RecursiveResolveDirs(found);
        return found;
    };
}

void ReceiveDroppedFiles(qelui::datatransfer::OS_ReceiveData const& data,
                         std::function<void(FileAssets const& files)> receive) {
    // FindDraggedFiles runs right here, while `data` is still valid; only its result travels into
    // the later call.
    qelcore::threads::AsyncCallFromMainThread([find = FindDraggedFiles(data), receive] {
        // Shared, so the list outlives this call if the user stops waiting while the search still
        // writes to it.
        auto const found = std::make_shared<FileAssets>();
        if (qelui::utility::WaitForWork([find, found] { *found = find(); })) receive(*found);
    });
}

}  // namespace RWT::Frontend
