#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetPopulation.h"
#include "frontend/src/Presets/PresetTreeFile.h"
#include "platform/encoding/RWTBatch/Presets.h"

// What the tree is over restarts, and whose presets it shows.
namespace RWT::Frontend {
using EncoderHost::ProxyPreset;

namespace {
constexpr char const* kFolderIcon_Group = "Folder_Sm";
constexpr char const* kFolderIcon_Other = "Desktop_Sm";
}  // namespace

Dir PresetsUIManager::GetPresetTreeXMLDir() { return Dir(RWTBatch::GetSystemUserPresetsPath()); }
void PresetsUIManager::SaveTreeStructure() { mTreeFile->Save(); }
void PresetsUIManager::SaveTreeStructureSoon() { mTreeFile->SaveSoon(); }
bool PresetsUIManager::GetLanguageChanged() const { return mTreeFile->GetLanguageChanged(); }

void PresetsUIManager::SetupTreeStructure() {
    mUserPresetsFolder = CreateAndAddFolderItem(nullptr, GetFolderName(u"User Presets & Groups"), {}, false, true);
    mSystemPresetsFolder = CreateAndAddFolderItem(nullptr, GetFolderName(u"System Presets"), {}, false, true);
    mMainFolderList = {mUserPresetsFolder, mSystemPresetsFolder};
    for (PresetRow const& row : mMainFolderList) row->Open();
}

void PresetsUIManager::FindOtherFolder() {
    for (auto const& child : mSystemPresetsFolder->GetCompleteChildRowList())
        if (auto& row = static_cast<PresetsUIItem&>(*child); !mOtherFolder && row.GetNameIcon() == kFolderIcon_Group)
            mOtherFolder = &row;
    if (!mOtherFolder) mOtherFolder = GetParentRowForPresetProxy(ProxyPreset(u"System Presets/Other"));
    if (!mOtherFolder)
        mOtherFolder =
            CreateAndAddFolderItem(mSystemPresetsFolder, GetFolderName(u"Other"), kFolderIcon_Other, true, true);
}

void PresetsUIManager::ChangeUser(std::function<void()> const& change) {
    StopPresetsUpdate();
    SaveTreeStructure();
    UTF16String const folder = RWTBatch::GetUserPresetsPath();
    PresetRows rows;
    for (auto const& row : mUserPresetsFolder->GetCompleteChildRowList())
        rows.push_back(&static_cast<PresetsUIItem&>(*row));
    mSystemPresetsFolder->ForEachRow([&](PresetsUIItem& row) {
        if (File(row.GetProxyPreset().GetPresetFilePath()).Parent().FullPath() == folder) rows.push_back(&row);
    });
    DoRemovePresetsUIItems(rows, false);
    mTreeFile->Forget();
    mMovedPresets = {};
    change();
    ReadPresetsAnew();
}

void PresetsUIManager::UpdateUserPresetPaths(UTF16String const& oldFolder, UTF16String const& newFolder) {
    mMovedPresets = {oldFolder, newFolder};  // for rows that are still to be read
    mUserPresetsFolder->ForEachRow([&](PresetsUIItem& row) {
        UTF16String path = row.GetProxyPreset().GetPresetFilePath();
        std::size_t const place = path.find(oldFolder);
        if (oldFolder.empty() || place == path.npos) return;
        path.replace(place, oldFolder.size(), newFolder);
        if (File(path).Exists()) row.ChangeProxyFilePath(path);
    });
}

}  // namespace RWT::Frontend
