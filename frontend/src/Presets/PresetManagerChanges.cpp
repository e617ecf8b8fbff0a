#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetPopulation.h"
#include "frontend/src/Presets/PresetTreeFile.h"
#include "platform/encoding/EncoderHost/PresetManager.h"

// What happens to presets outside the browser.
namespace RWT::Frontend {
using namespace EncoderHost;

void PresetsUIManager::OnUserPresetListChanged() {
    if (!mRowsInRemoval && mTreeFile->IsRead()) mPopulation->ReadNewPresets();
}

void PresetsUIManager::OnPresetListReplaceUserPreset(IPresetRef oldPreset, IPresetRef newPreset) {
    if (mBlockReplacePresetMessage || !oldPreset) return;
    if (PresetRow const row = mUserPresetsFolder->GetItemForPresetProxy(CreateProxyPresetFromPreset(oldPreset)))
        row->DoUpdateItemFromPreset(newPreset);
}

void PresetsUIManager::OnApplicationResumed() { CheckAndRemoveDeletedPresetsUIItems(false); }

void PresetsUIManager::CheckAndRemoveDeletedPresetsUIItems(bool onlyUserPresets) {
    mPopulation->LookAtFiles(onlyUserPresets ? PresetRows{mUserPresetsFolder} : mMainFolderList,
                             mTreeFile->GetFolderNode());
}

}  // namespace RWT::Frontend
