/*
 * Starts and stops the reading of presets and puts what is found into the tree. The saved tree is
 * read first, and only then does mPopulation begin; it hands its finds back through
 * CreateAndAddItem for new presets and TakePreset for rows that exist. Both use FindFolderFor to
 * choose the group.
 */
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetPopulation.h"
#include "frontend/src/Presets/PresetTreeFile.h"
#include "platform/encoding/EncoderHost/Exporters.h"

// How presets come into the tree.
namespace RWT::Frontend {
using EncoderHost::ProxyPreset;

void PresetsUIManager::StartPresetsUpdate() {
    if (mTreeFile->IsRead()) return mPopulation->Start();
    // The order counts: moved paths are corrected before FindFilesOfRows looks for rows whose
    // files are missing, and rows it removes are no longer known when the population starts.
    mTreeFile->Read([this] {
        FindOtherFolder();
        if (!mMovedPresets.first.empty()) UpdateUserPresetPaths(mMovedPresets.first, mMovedPresets.second);
        FindFilesOfRows();
        mPopulation->Start();
    });
}

void PresetsUIManager::ReadPresetsAnew() {
    mPopulation->TakeRowsAsOld();
    StartPresetsUpdate();
}

void PresetsUIManager::StopPresetsUpdate() { mPopulation->Stop(); }
float PresetsUIManager::GetCurrentUpdateProgress() const { return mPopulation->GetProgress(); }
void PresetsUIManager::AsyncPresetInfoUpdate(PresetRow row) { mPopulation->UpdateInfo(row); }

std::vector<ML::IExporterModuleRef> PresetsUIManager::GetEncoderList(bool withoutHidden) {
    return withoutHidden ? EncoderHost::GetVisibleExporters() : EncoderHost::GetExporters();
}

// A separate set, which a worker can keep while the tree goes on changing.
std::unordered_set<Guid> PresetsUIManager::GetKnownIDs() const {
    std::unordered_set<Guid> known;
    known.reserve(mRowsByID.size());
    for (auto const& [id, row] : mRowsByID) known.insert(id);
    return known;
}

PresetRow PresetsUIManager::CreateAndAddItem(ProxyPreset const& preset, UTF16String const& formatName, bool isSystem,
                                             PresetRow parent, PresetInfo const* info) {
    // One row for each ID; a null result tells the caller that nothing was added.
    if (FindRowOfID(preset.GetUniqueID())) return nullptr;
    isSystem = isSystem || CheckIsExtraZorvaneSystemPresetInUserFolder(preset, true);
    PresetRow const row = new PresetsUIItem(mPresetsUITree, preset, formatName, isSystem, PresetsUIItem::kItem_Preset);
    if (info) row->SetPresetInfo(*info);
    return InsertPresetsUIItem(row, FindFolderFor(preset, isSystem, parent)) < 0 ? nullptr : row;
}

void PresetsUIManager::TakePreset(PresetRow row, ProxyPreset const& preset, PresetInfo const& info) {
    bool const hasMoved = preset.GetFolderDisplayPath() != row->GetProxyPreset().GetFolderDisplayPath();
    row->TakePreset(preset, info);
    if (!hasMoved) return;
    // No folder is wished for here, so that the new display path decides.
    PresetRow const group = FindFolderFor(preset, row->GetPresetType() == kPresetType_System, nullptr);
    if (group != row->GetPresetsUIItemParentRow()) group->DoAddAsChild(row);
}

PresetRow PresetsUIManager::FindFolderFor(ProxyPreset const& preset, bool isSystem, PresetRow wanted) {
    UTF16String const path = preset.GetFolderDisplayPath();
    if (!isSystem) {
        // The top user folder counts as no particular wish, so the display path may still name a
        // group below it.
        if (wanted && wanted != mUserPresetsFolder) return wanted;
        PresetRow const folder = GenerateMissingUserFolderFromDisplayPath(path);
        return folder ? folder : mUserPresetsFolder;
    }
    // The first hit wins: the wanted row, the parent found for the preset, a folder from the path,
    // the folder for others, and last the top system folder.
    PresetRow folder = wanted ? wanted : GetParentRowForPresetProxy(preset);
    if (!folder) folder = GenerateMissingSystemFolderFromDisplayPath(path);
    if (!folder) folder = mOtherFolder;
    return folder ? folder : mSystemPresetsFolder;
}

}  // namespace RWT::Frontend
