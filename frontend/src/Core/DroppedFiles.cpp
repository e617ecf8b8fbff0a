#include "frontend/src/Core/DroppedFiles.h"

#include <memory>

#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"

namespace RWT::Frontend {

void ReceiveDroppedFiles(qelui::datatransfer::OS_ReceiveData const& data,
                         std::function<void(FileAssets const& files)> receive) {
    auto const assets = std::make_shared<FileAssets>(FileAssetsReadFrom(&data, false));
    std::vector<File> files;
    std::vector<Dir> folders;
    data.GetFiles(files, folders);
    qelcore::threads::AsyncCallFromMainThread([assets, files, folders, receive] {
        bool const isDone = qelui::utility::WaitForWork([assets, files, folders] {
            if (!assets->empty()) {
                RecursiveResolveDirs(*assets);
                return;
            }
            *assets = FilesToFileAssetContainers(files);
            AddDirectoryContentToFileAssetContainers(folders, *assets);
        });
        if (isDone) receive(*assets);
    });
}

}  // namespace RWT::Frontend
