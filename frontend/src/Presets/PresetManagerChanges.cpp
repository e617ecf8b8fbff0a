#include <algorithm>
#include <filesystem>
#include <iterator>
#include <utility>

#include "frontend/src/Presets/PresetManager.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/FileCare.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Presets.h"

// What happens to presets outside the browser.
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

FileNews LookAtFiles(std::vector<FileOfRow> const& files) {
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
            (isSystem ? news.changedOfSystem : news.changed).push_back(CreateProxyPresetFromPreset(present, File(path)));
        }
    }
    if (missing.empty()) return news;
    // Some only have another name now.
    for (ProxyPreset const& preset : GetAllUserPresets())
        if (missing.contains(preset.GetUniqueID())) news.others.push_back(preset.GetPreset());
    return news;
}
}  // namespace

// 0: there is nothing in it.
std::int64_t PresetsUIManager::FindPresetsFolderNode() {
    UTF16String const folder = RWTBatch::GetUserPresetsPath();
    std::error_code error;
    bool const isEmpty = fs::is_empty(qelcore::utility::UTF16to8(folder), error);
    return isEmpty || error ? 0 : std::int64_t(FileStamp::Of(folder).node);
}

// Messages that come together are answered together: the folder is read once.
void PresetsUIManager::OnUserPresetListChanged() {
    if (mRemovalInProgress || mTreeFile != TreeFile::kRead || std::exchange(mListHasChanged, true)) return;
    mReachable.GetLink().Tell([](PresetsUIManager& alive) {
        alive.mListHasChanged = false;
        alive.CheckAndRemoveDeletedPresetsUIItems(true);
        alive.mUpdateExecutor.AsyncCall(
            [known = alive.GetKnownIDs(), population = alive.mPopulation, manager = alive.mReachable.GetLink()] {
                ReadPresets(Without(known, GetAllUserPresets()), false, *population, manager);
            });
    });
}

void PresetsUIManager::OnPresetListReplaceUserPreset(IPresetRef oldPreset, IPresetRef newPreset) {
    if (mBlockReplacePresetMessage || !oldPreset) return;
    if (PresetRow const row = mUserPresetsFolder->GetItemForPresetProxy(CreateProxyPresetFromPreset(oldPreset)))
        row->DoUpdateItemFromPreset(newPreset);
}

void PresetsUIManager::OnApplicationResumed() { CheckAndRemoveDeletedPresetsUIItems(false); }

void PresetsUIManager::CheckAndRemoveDeletedPresetsUIItems(bool onlyUserPresets) {
    std::vector<FileOfRow> files;
    for (PresetRow const& group : onlyUserPresets ? PresetRows{mUserPresetsFolder} : mMainFolderList)
        group->ForEachRow([&](PresetsUIItem& row) {
            if (!row.GetProxyPreset().GetPresetFilePath().empty())
                files.push_back({row.GetProxyPreset(), row.GetFileStamp(), row.GetIsAlias(),
                                 row.GetPresetType() == kPresetType_System});
        });
    mUpdateExecutor.AsyncCall([files = std::move(files), node = mFolderNode, population = mPopulation,
                               manager = mReachable.GetLink()] {
        // Another folder in its place, and an empty one: the mount point of a drive that is away, or made since.
        UTF16String const folder = RWTBatch::GetUserPresetsPath();
        if (node && !FindPresetsFolderNode() && std::int64_t(FileStamp::Of(folder).node) != node) return;
        FileNews const news = LookAtFiles(files);
        if (!news.deleted.empty() || !news.others.empty())
            manager.Tell([deleted = news.deleted, others = news.others](PresetsUIManager& alive) {
                for (IPresetRef const& preset : others) alive.FollowPresetInFile(preset);
                alive.RemoveRowsOfFiles(deleted);
            });
        ReadPresets(news.changed, false, *population, manager);
        ReadPresets(news.changedOfSystem, true, *population, manager);
    });
}

void PresetsUIManager::RemoveRowsOfFiles(std::unordered_set<UTF16String> const& deleted) {
    // The user has worked on meanwhile.
    std::unordered_set<UTF16String> gone;
    std::ranges::copy_if(deleted, std::inserter(gone, gone.end()), IsDeleted);
    PresetRows rows;
    for (PresetRow const& group : mMainFolderList) group->DoCheckForDeletedPresetFile(rows, gone);
    DoRemovePresetsUIItems(rows, false);
}

// Its row may know it by another file, or know another preset by its file.
void PresetsUIManager::FollowPresetInFile(IPresetRef preset) {
    PresetRow const row = preset ? FindRow(CreateProxyPresetFromPreset(preset)) : nullptr;
    if (!row || !File(preset->GetFilePath()).Exists()) return;
    UTF16String const path = row->GetProxyPreset().GetPresetFilePath();
    bool const isSameFile = path == preset->GetFilePath();
    bool const isSamePreset = row->GetProxyPreset().GetUniqueID() == preset->GetUniqueID();
    if (isSameFile != isSamePreset && (isSameFile || IsDeleted(path))) row->DoUpdateItemFromPreset(preset);
}

}  // namespace RWT::Frontend
