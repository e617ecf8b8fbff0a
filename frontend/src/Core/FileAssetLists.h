#pragma once

#include <vector>

#include "frontend/src/Core/FileAssetContainer.h"
#include "platform/toolkit/qelui/datatransfer/DragData.h"

namespace RWT::Frontend {

using FileAssets = std::vector<FileAssetContainer>;

// What a drag from the media browser carries; other types of its data are passed over. `data` may be null.
inline UTF16String const kDragType_InOutPoints = u"RWT_MediaBrowserDrag_InOutPoints";
FileAssets FileAssetsReadFrom(qelui::datatransfer::OS_ReceiveData const* data, bool resolveFolders);
void FileAssetsWriteTo(qelui::datatransfer::OS_SendData* data, FileAssets const& assets);

// One for each, in their order, without in and out points.
FileAssets FilesToFileAssetContainers(std::vector<UTF16String> const& paths);
FileAssets FilesToFileAssetContainers(std::vector<File> const& files);

// Every equal one; whether there was any.
bool RemoveFileFromFileAssetContainers(FileAssetContainer const& asset, FileAssets& assets);

// Appends what lies in the folders and below them, without hidden files and those that only accompany media. The
// folders' own entries go.
void AddDirectoryContentToFileAssetContainers(std::vector<Dir> const& folders, FileAssets& assets);
// The same for the folders in the list; whether there was any.
bool RecursiveResolveDirs(FileAssets& assets);

// Moves the preset files out of the list; whether there was any.
bool ExtractPresetsFileFromContainer(FileAssets& assets, std::vector<File>& presetFiles);

}  // namespace RWT::Frontend
