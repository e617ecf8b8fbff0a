#include <filesystem>

#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetPopulation.h"
#include "frontend/src/Presets/PresetTreeFile.h"
#include "platform/core/qelcore/FileCare.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Presets.h"

// The files behind the rows: changed, replaced, renamed or deleted by others.
namespace RWT::Frontend {
using namespace EncoderHost;

namespace {
namespace fs = std::filesystem;
using qelcore::filesupport::FileStamp;

fs::file_type TypeOf(fs::path const& path) {
    std::error_code error;
    return fs::status(path, error).type();
}

// A folder that is away, or that may not be read, says nothing about its files.
bool IsGone(ProxyPreset const& preset) {
    UTF16String const path = preset.GetPresetFilePath();
    if (IPresetRef const present = FileBasedPresetHandler::ReadPresetFromFile(path))
        return present->GetUniqueID() != preset.GetUniqueID();
    fs::path const file = qelcore::utility::UTF16to8(path);
    return TypeOf(file) == fs::file_type::not_found && TypeOf(file.parent_path()) == fs::file_type::directory;
}

struct FileOfRow {
    ProxyPreset preset;
    FileStamp stamp;  // when its texts were read
    bool isAlias, isSystem;
};

struct FileNews {
    std::unordered_set<UTF16String> files;          // that are deleted or hold other presets
    std::unordered_set<Guid> gone;                  // presets that were in these files, and are in no other
    std::vector<ProxyPreset> found, foundOfSystem;  // presets in files that somebody has written since
};

FileNews FindNews(std::vector<FileOfRow> const& files) {
    FileNews news;
    for (auto const& [preset, stamp, isAlias, isSystem] : files) {
        UTF16String const path = preset.GetPresetFilePath();
        if (IsGone(preset)) {
            news.files.insert(path);
            news.gone.insert(preset.GetUniqueID());
        } else if (!isAlias && FileStamp::Of(path) != stamp) {
            if (IPresetRef const present = FileBasedPresetHandler::ReadPresetFromFile(path))
                (isSystem ? news.foundOfSystem : news.found)
                    .push_back(CreateProxyPresetFromPreset(present, File(path)));
        }
    }
    if (news.gone.empty()) return news;
    for (ProxyPreset const& preset : GetAllUserPresets())
        if (news.gone.erase(preset.GetUniqueID()) > 0 || news.files.contains(preset.GetPresetFilePath()))
            news.found.push_back(preset);
    return news;
}
}  // namespace

void PresetPopulation::LookAtFiles(PresetRows const& groups, std::int64_t folderNode) {
    std::vector<FileOfRow> files;
    for (PresetRow const& group : groups)
        group->ForEachRow([&](PresetsUIItem& row) {
            if (!row.GetProxyPreset().GetPresetFilePath().empty())
                files.push_back({row.GetProxyPreset(), row.GetFileStamp(), row.GetIsAlias(),
                                 row.GetPresetType() == kPresetType_System});
        });
    mExecutor.AsyncCall([files = std::move(files), folderNode, run = mRun, population = mReachable.GetLink()] {
        // Another folder in its place, and an empty one: the mount point of a drive that is away, or made since.
        UTF16String const folder = RWTBatch::GetUserPresetsPath();
        if (folderNode && !PresetTreeFile::FindFolderNode() && std::int64_t(FileStamp::Of(folder).node) != folderNode)
            return;
        FileNews const news = FindNews(files);
        if (!news.gone.empty())
            population.Tell([files = news.files, gone = news.gone](PresetPopulation& alive) {
                alive.RemoveRowsOfPresets(gone, files);
            });
        ReadPresets(news.found, false, *run, population);
        ReadPresets(news.foundOfSystem, true, *run, population);
    });
}

void PresetPopulation::RemoveRowsOfPresets(std::unordered_set<Guid> const& gone,
                                           std::unordered_set<UTF16String> const& files) {
    PresetRows rows;
    for (PresetRow const& group : {mManager.GetUserPresetsFolder(), mManager.GetSystemPresetsFolder()})
        group->DoCheckForDeletedPresetFile(rows, files);
    // The user has worked on meanwhile.
    std::erase_if(rows, [&](PresetRow const& row) {
        ProxyPreset const& preset = row->GetProxyPreset();
        return !gone.contains(preset.GetUniqueID()) || !IsGone(preset);
    });
    mManager.DoRemovePresetsUIItems(rows, false);
    // Nobody can read any more in which lists they were.
    if (!rows.empty()) TellThatAllPresetListsChanged();
}

}  // namespace RWT::Frontend
