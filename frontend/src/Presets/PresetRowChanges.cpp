#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/PresetSettingsDialog.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Presets/PresetCommands.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/core/qelcore/Finally.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/EncoderHost/PresetManager.h"

// The presets behind the rows: replaced, deleted, and kept for undo.
namespace RWT::Frontend {
using namespace EncoderHost;

namespace {
ImmutableString const kPresetsUIItemKey_PresetStorage{"PresetStorage"};
}

// One that lies among the user's presets can be changed and deleted, also where the tree shows it with the system's.
bool PresetsUIItem::IsUsersPreset() const {
    return mItemType == kItem_Preset &&
           (mPresetType == kPresetType_User ||
            PresetsUIManager::CheckIsExtraZorvaneSystemPresetInUserFolder(mProxyPreset, true));
}

bool PresetsUIItem::DoChangePresetName(UTF16String const& name, bool renameStoredPreset) {
    if (!GetCanChangeName()) return false;
    if (!GetIsFolder() && renameStoredPreset && GetPreset()) {
        IPresetRef const renamed = GetPreset()->Copy(true);
        renamed->SetName(name);
        return ReplacePreset(renamed);
    }
    mFolderZName.clear();  // from now on the name is no key
    SetText(kPresetColumn_Name, name);
    GenerateFolderDisplayPath();
    StorePlacesInFiles({this});
    return true;
}

// Where only the files of presets travel, each comes back into the group that its file names. The tree file has the
// place as well, so a file that cannot be written is no reason to stop. Outputs do not ask for it: nobody is told.
void PresetsUIItem::StorePlacesInFiles(PresetRows const& rows) {
    UIUtils::BusyCursor const busy;
    auto const read = [](PresetsUIItem const& row) {
        IPresetRef const stored = FileBasedPresetHandler::ReadPresetFromFile(row.mProxyPreset.GetPresetFilePath());
        return stored && stored->GetUniqueID() == row.mProxyPreset.GetUniqueID() ? stored : IPresetRef();
    };
    PresetRows moved;
    std::vector<IPresetRef> presets;
    auto const storePlace = [&](PresetsUIItem& row) {
        PresetRow const group = row.GetPresetsUIItemParentRow();
        if (!group || !row.IsUsersPreset()) return;
        UTF16String const place = group->mProxyPreset.GetFolderDisplayPath();
        IPresetRef const stored = read(row);
        if (!stored || stored->GetFolderDisplayPath() == place) return;
        presets.push_back(stored->Copy(true));
        presets.back()->SetFolderDisplayPath(place);
        presets.back()->SetFilePath(stored->GetFilePath());
        moved.push_back(&row);
    };
    for (PresetRow const& row : rows) row->ForEachRow(storePlace);
    FileBasedPresetHandler::WritePresetsToTheirFiles(presets);
    for (PresetRow const& row : moved)
        if (IPresetRef const stored = read(*row)) row->DoUpdateItemFromPreset(stored);
}

bool PresetsUIItem::DoChangePresetSetting(IPresetRef preset) {
    if (!GetCanChangeSettings()) return false;
    return !GetPreset() || ReplacePreset(preset->Copy(true));
}

// Under a new name the preset gets a file that is called after it.
bool PresetsUIItem::ReplacePreset(IPresetRef preset) {
    IPresetRef const old = GetPreset();
    auto const format = FindExporter(*old);
    auto* const manager = GetPresetsUIManager();
    if (!format || !manager) return false;
    UTF16String const name = preset->GetName();
    UTF16String const path =
        name == old->GetName() ? UTF16String() : PresetsUIManager::CreateFreeUserPresetFilePath(name);
    {
        qelcore::Finally const end([manager, former = manager->GetBlockReplacePresetMessage()] {
            manager->SetBlockReplacePresetMessage(former);
        });
        manager->SetBlockReplacePresetMessage(true);
        if (!ZKL::ResultSucceeded(InstantiatePresetManager(format)->ReplaceUserPreset(old, preset, path))) return false;
    }
    return DoUpdateItemFromPreset(preset);
}

bool PresetsUIItem::DoUpdateItemFromPreset(IPresetRef preset) {
    if (!IsUsersPreset() || mProxyPreset.GetPresetFilePath().empty()) return false;
    UTF16String const path = preset->GetFilePath();
    ProxyPreset const former = mProxyPreset;
    mPreset = preset;
    SetProxyPreset(CreateProxyPresetFromPreset(preset, File(path.empty() ? former.GetPresetFilePath() : path)));
    SetText(kPresetColumn_Name, GetAliasName());
    DoUpdatePresetInfos();
    if (auto* const manager = GetPresetsUIManager()) manager->DoUpdateAliasFromOriginPresetsUIItem(this, former);
    return true;
}

void PresetsUIItem::TakePreset(ProxyPreset const& preset, PresetInfo const& info) {
    ProxyPreset const former = mProxyPreset;
    mPreset = {};
    SetProxyPreset(preset);
    SetText(kPresetColumn_Name, GetAliasName());
    SetPresetInfo(info);
    if (auto* const manager = GetPresetsUIManager()) manager->DoUpdateAliasFromOriginPresetsUIItem(this, former);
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
    if (!IsUsersPreset() || mProxyPreset.GetPresetFilePath().empty()) return false;
    IPresetRef const preset = GetPreset();
    auto const format = preset ? FindExporter(*preset) : ML::IExporterModuleRef();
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
    if (!IsUsersPreset() || !GetPreset()) return true;
    mPresetStorage = BE::WriteToXML(GetPreset(), kPresetsUIItemKey_PresetStorage);
    // Somebody may have put another one into the file: that is not this row's to delete.
    IPresetRef const inFile = FileBasedPresetHandler::ReadPresetFromFile(mProxyPreset.GetPresetFilePath());
    bool const isReplaced = inFile && inFile->GetUniqueID() != mProxyPreset.GetUniqueID();
    if (!mPresetStorage.empty() && (isReplaced || DoDeleteUserPresetFromDisk())) return true;
    mPresetStorage.clear();
    return false;
}

bool PresetsUIItem::RestorePresetSerialized(bool recurse) {
    if (GetIsFolder() && recurse) {
        bool restored = true;
        for (auto const& child : GetCompleteChildRowList())
            restored = static_cast<PresetsUIItem&>(*child).RestorePresetSerialized(true) && restored;
        return restored;
    }
    if (mPresetStorage.empty()) return true;
    IPresetRef preset = BE::ReadFromXML(mPresetStorage, kPresetsUIItemKey_PresetStorage).Query<IPreset>();
    if (!preset) return false;
    // Somebody may have put the same preset into the folder meanwhile.
    auto* const manager = GetPresetsUIManager();
    if (PresetRow const other = manager ? manager->FindRowOfID(preset->GetUniqueID()) : nullptr; other && other != this)
        preset = preset->Copy(false);
    UTF16String const path = PresetsUIManager::CreateFreeUserPresetFilePath(GetPresetName());
    preset->SetFilePath(path);
    if (!ZKL::ResultSucceeded(FileBasedPresetHandler::WritePresetWithoutWait(preset, path))) return false;
    mPresetStorage.clear();
    ProxyPreset const former = mProxyPreset;
    mPreset = preset;
    SetProxyPreset(CreateProxyPresetFromPreset(preset, File(path)));
    mFileStamp = qelcore::filesupport::FileStamp::Of(path);  // the texts are still right
    if (manager) manager->DoUpdateAliasFromOriginPresetsUIItem(this, former);
    return true;
}

// ---- the settings dialog

bool PresetsUIItem::LaunchEncodeSettingsDlgHelper() {
    if (!mPresetsUI || !GetCanChangeSettings()) return false;
    IPresetRef const preset = GetPreset();
    if (!preset) {
        Dialogs::DisplaySettingsDialogError();
        return false;
    }
    IPresetRef chosen = preset;
    UTF16String name = preset->GetName();
    if (!RunPresetSettingsDialog(mPresetsUI->UI_GetRootNode(), chosen, name, IsUsersPreset())) return false;
    if (name.empty()) name = preset->GetName();
    if (chosen == preset && name == preset->GetName()) return true;

    // Somebody has deleted its file meanwhile; the user has just said that he wants it.
    if (auto* const manager = GetPresetsUIManager(); manager && !IsInItsParent())
        manager->DoRestorePresetsUIItems({this}, false);
    IPresetRef const changed = chosen->Copy(false);  // of another format it may be one of the system's
    changed->SetFolderDisplayPath(mProxyPreset.GetFolderDisplayPath());
    if (name != changed->GetName()) changed->SetName(name);
    return UIUtils::ExecuteAndPostCmd(new PresetUIItemEditPresetCmd(this, changed), ZDeed_EditPreset);
}

}  // namespace RWT::Frontend
