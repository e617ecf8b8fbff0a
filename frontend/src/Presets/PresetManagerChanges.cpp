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

fs::file_type TypeOf(fs::path const& path) {
    std::error_code error;
    return fs::status(path, error).type();
}

// A folder that is away, or that may not be read, says nothing about its files.
bool IsDeleted(UTF16String const& path) {
    fs::path const file = qelcore::utility::UTF16to8(path);
    return TypeOf(file) == fs::file_type::not_found && TypeOf(file.parent_path()) == fs::file_type::directory;
}
}  // namespace

// 0: there is nothing in it.
std::int64_t PresetsUIManager::FindPresetsFolderNode() {
    UTF16String const folder = RWTBatch::GetUserPresetsPath();
    std::error_code error;
    bool const isEmpty = fs::is_empty(qelcore::utility::UTF16to8(folder), error);
    return isEmpty || error ? 0 : std::int64_t(qelcore::filesupport::FileStamp::Of(folder).node);
}

// Messages that come together are answered together: the folder is read once.
void PresetsUIManager::OnUserPresetListChanged() {
    if (mRemovalInProgress || mTreeFile != TreeFile::kRead || std::exchange(mListHasChanged, true)) return;
    mReachable.GetLink().Tell([](PresetsUIManager& alive) {
        alive.mListHasChanged = false;
        alive.CheckAndRemoveDeletedPresetsUIItems(true);
        alive.mUpdateExecutor.AsyncCall(
            [known = alive.GetKnownIDs(), population = alive.mPopulation, manager = alive.mReachable.GetLink()] {
                FindNewPresets(GetAllUserPresets(), false, known, *population, manager);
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
    std::vector<ProxyPreset> presets;
    for (PresetRow const& group : onlyUserPresets ? PresetRows{mUserPresetsFolder} : mMainFolderList)
        group->ForEachRow([&](PresetsUIItem& row) {
            if (!row.GetIsFolder()) presets.push_back(row.GetProxyPreset());
        });
    mUpdateExecutor.AsyncCall([presets = std::move(presets), node = mFolderNode, manager = mReachable.GetLink()] {
        // Another folder in its place, and an empty one: the mount point of a drive that is away, or made since.
        UTF16String const folder = RWTBatch::GetUserPresetsPath();
        if (node && !FindPresetsFolderNode() && std::int64_t(qelcore::filesupport::FileStamp::Of(folder).node) != node)
            return;
        std::unordered_set<UTF16String> deleted;
        std::unordered_set<Guid> missing;
        std::vector<IPresetRef> others;  // in files that held another preset
        for (ProxyPreset const& preset : presets) {
            UTF16String const path = preset.GetPresetFilePath();
            if (path.empty()) continue;
            IPresetRef const present = FileBasedPresetHandler::ReadPresetFromFile(path);
            if (present && present->GetUniqueID() != preset.GetUniqueID()) {
                others.push_back(present);
            } else if (!present && IsDeleted(path)) {
                deleted.insert(path);
                missing.insert(preset.GetUniqueID());
            }
        }
        if (deleted.empty() && others.empty()) return;
        // Some only have another name now.
        for (ProxyPreset const& preset : GetAllUserPresets())
            if (missing.contains(preset.GetUniqueID())) others.push_back(preset.GetPreset());
        manager.Tell([deleted = std::move(deleted), others = std::move(others)](PresetsUIManager& alive) {
            for (IPresetRef const& preset : others) alive.FollowPresetInFile(preset);
            // The user has worked on meanwhile.
            std::unordered_set<UTF16String> gone;
            std::ranges::copy_if(deleted, std::inserter(gone, gone.end()), IsDeleted);
            PresetRows rows;
            for (PresetRow const& group : alive.mMainFolderList) group->DoCheckForDeletedPresetFile(rows, gone);
            alive.DoRemovePresetsUIItems(rows, false);
        });
    });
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
