#include "frontend/src/Core/FileAssetLists.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"

namespace RWT::Frontend {
namespace {
// Files that lie beside media: subtitles, metadata, what editing applications keep there, and the small pictures and
// previews of cameras. Nobody who adds a folder means them.
bool AccompaniesMedia(File const& file) {
    static constexpr std::u16string_view kExtensions[]{u".cfa", u".pek", u".xml", u".txt", u".xmp",
                                                       u".srt", u".vtt", u".ass", u".ssa", u".sub",
                                                       u".idx", u".sup", u".thm", u".lrv", u".lrf"};
    return std::ranges::find(kExtensions, qelcore::utility::LowerCase(file.GetExtension())) != std::end(kExtensions);
}

template <class Paths, class GetPath> FileAssets MakeAssets(Paths const& paths, GetPath getPath) {
    FileAssets assets;
    assets.reserve(paths.size());
    for (auto const& path : paths) assets.emplace_back(getPath(path), kTime_Zero, kTime_Zero);
    return assets;
}
}  // namespace

FileAssets FileAssetsReadFrom(qelui::datatransfer::OS_ReceiveData const* data, bool resolveFolders) {
    FileAssets assets;
    UTF16String text;
    if (data && data->GetAsString(kDragType_InOutPoints, text)) assets = SerializeInFileAssets(text);
    if (resolveFolders) RecursiveResolveDirs(assets);
    return assets;
}

void FileAssetsWriteTo(qelui::datatransfer::OS_SendData* data, FileAssets const& assets) {
    if (data && !assets.empty()) data->PutAsString(kDragType_InOutPoints, SerializeOutFileAssets(assets));
}

FileAssets FilesToFileAssetContainers(std::vector<UTF16String> const& paths) {
    return MakeAssets(paths, [](UTF16String const& path) { return path; });
}

FileAssets FilesToFileAssetContainers(std::vector<File> const& files) {
    return MakeAssets(files, [](File const& file) { return file.FullPath(); });
}

bool RemoveFileFromFileAssetContainers(FileAssetContainer const& asset, FileAssets& assets) {
    return std::erase(assets, asset) > 0;
}

void AddDirectoryContentToFileAssetContainers(std::vector<Dir> const& folders, FileAssets& assets) {
    for (Dir const& folder : folders) {
        RemoveFileFromFileAssetContainers({folder.FullPath(), kTime_Zero, kTime_Zero}, assets);
        for (File const& file : folder.Files(true))
            if (!ZKL::PathUtils::IsHidden(file.FullPath()) && !AccompaniesMedia(file))
                assets.emplace_back(file.FullPath(), kTime_Zero, kTime_Zero);
    }
}

bool RecursiveResolveDirs(FileAssets& assets) {
    std::vector<Dir> folders;
    for (auto const& asset : assets)
        if (asset.IsDir()) folders.emplace_back(asset.GetFilePath());
    AddDirectoryContentToFileAssetContainers(folders, assets);
    return !folders.empty();
}

bool ExtractPresetsFileFromContainer(FileAssets& assets, std::vector<File>& presetFiles) {
    presetFiles.clear();
    std::erase_if(assets, [&](FileAssetContainer const& asset) {
        bool const isPreset =
            asset.GetFile().GetExtension() == EncoderHost::FileBasedPresetHandler::kPresetFileExtension;
        if (isPreset) presetFiles.push_back(asset.GetFile());
        return isPreset;
    });
    return !presetFiles.empty();
}

}  // namespace RWT::Frontend
