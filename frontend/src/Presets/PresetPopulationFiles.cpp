#include <algorithm>
#include <filesystem>
#include <iterator>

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
bool IsDeleted(UTF16String const& path) {
    fs::path const file = qelcore::utility::UTF16to8(path);
    return TypeOf(file) == fs::file_type::not_found && TypeOf(file.parent_path()) == fs::file_type::directory;
}

struct FileOfRow {
    ProxyPreset preset;
    FileStamp stamp;  // when its texts were read
    bool isAlias, isSystem;
};

struct FileNews {
    std::unordered_set<UTF16String> deleted;
    std::vector<IPresetRef> others;                     // in files that held another preset, or under another name
    std::vector<ProxyPreset> changed, changedOfSystem;  // the same presets, in files that somebody has written since
};

FileNews FindNews(std::vector<FileOfRow> const& files) {
    FileNews news;
    std::unordered_set<Guid> missing;
    for (auto const& [preset, stamp, isAlias, isSystem] : files) {
        UTF16String const path = preset.GetPresetFilePath();
        IPresetRef const present = FileBasedPresetHandler::ReadPresetFromFile(path);
        if (present && present->GetUniqueID() != preset.GetUniqueID()) {
            news.others.push_back(present);
        } else if (!present && IsDeleted(path)) {
            news.deleted.insert(path);
            missing.insert(preset.GetUniqueID());
        } else if (present && !isAlias && FileStamp::Of(path) != stamp) {
            (isSystem ? news.changedOfSystem : news.changed)
                .push_back(CreateProxyPresetFromPreset(present, File(path)));
        }
    }
    if (missing.empty()) return news;
    // Some only have another name now.
    for (ProxyPreset const& preset : GetAllUserPresets())
        if (missing.contains(preset.GetUniqueID())) news.others.push_back(preset.GetPreset());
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
        if (!news.deleted.empty() || !news.others.empty())
            population.Tell([deleted = news.deleted, others = news.others](PresetPopulation& alive) {
                for (IPresetRef const& preset : others) alive.FollowPresetInFile(preset);
                alive.RemoveRowsOfFiles(deleted);
            });
        ReadPresets(news.changed, false, *run, population);
        ReadPresets(news.changedOfSystem, true, *run, population);
    });
}

void PresetPopulation::RemoveRowsOfFiles(std::unordered_set<UTF16String> const& deleted) {
    // The user has worked on meanwhile.
    std::unordered_set<UTF16String> gone;
    std::ranges::copy_if(deleted, std::inserter(gone, gone.end()), IsDeleted);
    PresetRows rows;
    for (PresetRow const& group : {mManager.GetUserPresetsFolder(), mManager.GetSystemPresetsFolder()})
        group->DoCheckForDeletedPresetFile(rows, gone);
    mManager.DoRemovePresetsUIItems(rows, false);
}

// Its row may know it by another file, or know another preset by its file.
void PresetPopulation::FollowPresetInFile(IPresetRef preset) {
    PresetRow const row = preset ? mManager.FindRow(CreateProxyPresetFromPreset(preset)) : nullptr;
    if (!row || !File(preset->GetFilePath()).Exists()) return;
    UTF16String const path = row->GetProxyPreset().GetPresetFilePath();
    bool const isSameFile = path == preset->GetFilePath();
    bool const isSamePreset = row->GetProxyPreset().GetUniqueID() == preset->GetUniqueID();
    if (isSameFile != isSamePreset && (isSameFile || IsDeleted(path))) row->DoUpdateItemFromPreset(preset);
}

}  // namespace RWT::Frontend
