#pragma once

#include <functional>

#include "frontend/src/Core/FileAssetLists.h"

namespace RWT::Frontend {

// What a drag carries: clips of the media browser with their in and out points, else all files, also those in the
// folders. The program from which they come waits while we look, so the search is for a worker.
std::function<FileAssets()> FindDraggedFiles(qelui::datatransfer::OS_ReceiveData const& data);

// Hands over what was dropped, after the drop; never, when the user ends a long search.
void ReceiveDroppedFiles(qelui::datatransfer::OS_ReceiveData const& data,
                         std::function<void(FileAssets const& files)> receive);

}  // namespace RWT::Frontend
