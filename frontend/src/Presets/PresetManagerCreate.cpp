#include <algorithm>
#include <optional>

#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Presets/PresetCommands.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetManager.h"

// New presets and groups, and duplicates of both.
namespace RWT::Frontend {
using EncoderHost::IPresetRef;
using qelcore::ZString;

namespace {
constexpr char const* ZFile_PresetNameCopy = "$$$/RWT/Frontend/File_PresetNameCopy= Copy";
constexpr char const* ZTreeHeader_RowNameNewGroup = "$$$/RWT/Frontend/TreeHeader_RowNameNewGroup=New Group";

// Where no preset for it is there, an ordinary one becomes an ingest preset.
void MakeIngestPreset(EncoderHost::IPreset& preset) {
    EncoderHost::IngestPresetSettings settings = preset.GetIngestSettings();
    if (auto const format = EncoderHost::FindExporter(preset)) settings.formatName = format->GetDisplayName();
    settings.presetName = preset.GetName();
    preset.SetIngestSettings(settings);
}
}  // namespace

// ---- presets

PresetRow PresetsUIManager::DoCreateNewPreset(PresetRow source, PresetRow folder, bool openSettings, bool nameAsCopy,
                                              bool ingest) {
    // What came instead would have its name, and other settings.
    if (source && !source->GetIsFolder() && !source->GetPreset()) {
        Dialogs::DisplayPresetNotRead(source->GetPresetName());
        return nullptr;
    }
    if (!folder) folder = GetSelectedUserFolderForInsert();
    if (!source && mPresetsUITree) source = mPresetsUITree->GetSingleSelectedPreset();
    IPresetRef base = source ? source->GetPreset() : IPresetRef();
    if (base && base->IsIngestPreset() != ingest) {
        source = nullptr;
        base = {};
    }
    if (!base) base = GetDefaultPreset(ingest);

    IPresetRef const preset = base->Copy(false);
    if (ingest && !preset->IsIngestPreset()) MakeIngestPreset(*preset);
    preset->SetIngestPreset(ingest);
    UTF16String const name =
        source && nameAsCopy ? source->GetPresetName() + ZString(ZFile_PresetNameCopy) : ZString(ZFile_PresetNewName);
    char const* errorKey = nullptr;
    PresetRow row;
    if (!ZKL::ResultSucceeded(
            DoNewUserPresetForPresetRef(preset, {name, folder, ZDeed_CreatePreset, openSettings}, errorKey, row)) &&
        errorKey)
        Dialogs::DisplayRWTTitledNoteMessageBox(ZString(errorKey));
    return row;
}

void PresetsUIManager::DoCreateNewPreset(PresetRows const& sources, PresetRow folder) {
    UIUtils::UndoGroup const group(ZDeed_ImportPresets, sources.size() > 1);
    EncoderHost::ManyPresetsChange const change;
    for (PresetRow const& source : sources)
        if (source && source->GetParentRow() && !source->GetIsFolder())
            DoCreateNewPreset(source, folder, sources.size() == 1, false, false);
}

// ---- groups

PresetRow PresetsUIManager::DoCreateGroupFolder(PresetRow parent, bool startRename, UTF16String const& name) {
    if (mPresetsUITree) {
        mPresetsUITree->DoStopRenameItem();
        mPresetsUITree->DoResetSearch();
    }
    PresetRow const row =
        CreateAndAddFolderItem(parent ? parent : GetSelectedUserFolderForInsert(),
                               name.empty() ? GetNextFreeNewFolderName(ZString(ZTreeHeader_RowNameNewGroup)) : name,
                               kFolderIcon_Group, true, false);
    DoExpandToItem(row, true);
    DoSelectItemOnly(row, false);
    Ptr<Command> const step = new PresetUIItemCreateGroupCmd(row);
    UIUtils::PostUndoRedoCmd(step.get(), true, ZDeed_CreateGroup);
    SaveTreeStructureSoon();
    if (mPresetsUITree && startRename) mPresetsUITree->DoStartRenameItem(row, false);
    return row;
}

// Groups that were removed count too: an undo may bring them back. No number is used twice.
UTF16String PresetsUIManager::GetNextFreeNewFolderName(UTF16String const& name) {
    static unsigned sNextFolderNum = 1;
    UTF16String free = name;
    while (std::ranges::any_of(mFolderRowList, [&](PresetRow const& row) { return row->GetPresetName() == free; }))
        free += u" " + qelcore::utility::NumberToString(sNextFolderNum++);
    return free;
}

// ---- duplicates

PresetRows PresetsUIManager::DoCreateDuplicate(PresetRows const& rows) {
    PresetRows copies;
    {
        std::optional<PresetsUI::ScDeferLayoutForOpenAndCloseRow> change;
        if (mPresetsUITree) change.emplace(*mPresetsUITree);
        UIUtils::UndoGroup const group(rows.size() == 1 ? ZDeed_DuplicatePreset : ZDeed_DuplicatePresets);
        EncoderHost::ManyPresetsChange const news;
        for (PresetRow const& row : rows)
            if (PresetRow const copy = row ? DuplicateIntern(row, nullptr) : nullptr) copies.push_back(copy);
    }
    if (copies.empty() && mUndoManager && !UIUtils::IsInGroupUndoRedoMode()) mUndoManager->UndoPermanently();
    if (!copies.empty()) DoSelectItems(copies);
    return copies;
}

PresetRow PresetsUIManager::DuplicateIntern(PresetRow row, PresetRow folder) {
    if (!folder) folder = row->GetPresetsUIItemParentRow();
    if (!folder || (row->GetPresetType() == kPresetType_System && !row->GetIsAlias())) return nullptr;
    if (row->GetIsAlias()) {
        PresetRows const aliases = DoCreateAlias({row}, folder);
        return aliases.empty() ? nullptr : aliases.front();
    }
    if (!row->GetIsFolder()) {
        IPresetRef const preset = row->GetPreset();
        return DoCreateNewPreset(row, folder, false, true, preset && preset->IsIngestPreset());
    }
    PresetRow const copy = DoCreateGroupFolder(folder, false, row->GetPresetName() + ZString(ZFile_PresetNameCopy));
    for (auto const& child : qelui::controls::Rows(row->GetCompleteChildRowList()))
        DuplicateIntern(static_cast<PresetsUIItem*>(child.get()), copy);
    return copy;
}

}  // namespace RWT::Frontend
