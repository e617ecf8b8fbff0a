#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetRow.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/EncoderHost/PresetManager.h"

// The presets behind the rows: replaced, deleted, and kept for undo.
namespace RWT::Frontend {
using namespace EncoderHost;

namespace {
ImmutableString const kPresetsUIItemKey_PresetStorage{"PresetStorage"};
}

bool PresetsUIItem::DoUpdateItemFromPreset(IPresetRef preset) {
    UTF16String const path = mProxyPreset.GetPresetFilePath();
    if (mItemType != kItem_Preset || mPresetType != kPresetType_User || path.empty()) return false;
    ProxyPreset const former = mProxyPreset;
    mPreset = preset;
    SetProxyPreset(CreateProxyPresetFromPreset(preset, File(path)));
    SetText(kPresetColumn_Name, GetAliasName());
    DoUpdatePresetInfos();
    if (auto* const manager = GetPresetsUIManager()) manager->DoUpdateAliasFromOriginPresetsUIItem(this, former);
    return true;
}

void PresetsUIItem::DoUpdateAliasFromOrigin(PresetRow origin) {
    if (!GetIsAlias()) return;
    mPreset = {};
    mProxyPreset = origin->mProxyPreset;
    mToolTipString = origin->mToolTipString;
    mComment = origin->mComment;
    mIsAudioOnly = origin->mIsAudioOnly;
    for (PresetColumn const column :
         {kPresetColumn_Format, kPresetColumn_Size, kPresetColumn_FPS, kPresetColumn_Rate, kPresetColumn_Comment})
        SetText(column, origin->GetText(column));
    DoUpdateAliasName();
}

bool PresetsUIItem::DoDeleteUserPresetFromDisk() {
    if (mItemType != kItem_Preset || mPresetType != kPresetType_User || mProxyPreset.GetPresetFilePath().empty())
        return false;
    IPresetRef const preset = GetPreset();
    auto const format =
        preset ? FindExporter(preset->GetExporterFileType(), preset->GetExporterClassID()) : ML::IExporterModuleRef();
    if (!format || !ZKL::ResultSucceeded(InstantiatePresetManager(format)->DeletePreset(preset))) return false;
    mPreset = {};
    SetProxyPreset(mProxyPreset.WithFilePath({}));
    return true;
}

bool PresetsUIItem::StorePresetSerialized(bool recurse) {
    if (GetIsFolder() && recurse) {
        bool stored = true;
        for (auto const& child : GetCompleteChildRowList())
            stored = static_cast<PresetsUIItem&>(*child).StorePresetSerialized(true) && stored;
        return stored;
    }
    if (mItemType != kItem_Preset || mPresetType != kPresetType_User || !GetPreset()) return true;
    mPresetStorage = BE::WriteToXML(GetPreset(), kPresetsUIItemKey_PresetStorage);
    if (!mPresetStorage.empty() && DoDeleteUserPresetFromDisk()) return true;
    mPresetStorage.clear();
    return false;
}

bool PresetsUIItem::RestorePresetSerialized(bool recurse) {
    if (GetIsFolder() && recurse) {
        bool restored = false;
        for (auto const& child : GetCompleteChildRowList())
            restored = static_cast<PresetsUIItem&>(*child).RestorePresetSerialized(true) || restored;
        return restored;
    }
    IPresetRef const preset = mPresetStorage.empty()
                                  ? IPresetRef()
                                  : BE::ReadFromXML(mPresetStorage, kPresetsUIItemKey_PresetStorage).Query<IPreset>();
    if (!preset) return false;
    UTF16String const path = PresetsUIManager::CreateFreeUserPresetFilePath(GetPresetName());
    preset->SetFilePath(path);
    if (!ZKL::ResultSucceeded(FileBasedPresetHandler::WritePresetToFile(preset, path))) return false;
    mPresetStorage.clear();
    ProxyPreset const former = mProxyPreset;
    mPreset = preset;
    SetProxyPreset(CreateProxyPresetFromPreset(preset, File(path)));
    if (auto* const manager = GetPresetsUIManager()) manager->DoUpdateAliasFromOriginPresetsUIItem(this, former);
    return true;
}

}  // namespace RWT::Frontend
