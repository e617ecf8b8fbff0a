#pragma once

#include <functional>

#include "frontend/src/Core/FileAssetLists.h"

namespace RWT::Frontend {

// Hands over what was dropped: clips of the media browser with their in and out points, else all files, also those in
// the folders. It does so after the drop, since the program from which they come waits until then; never, when the user
// ends a long search.
void ReceiveDroppedFiles(qelui::datatransfer::OS_ReceiveData const& data,
                         std::function<void(FileAssets const& files)> receive);

}  // namespace RWT::Frontend
