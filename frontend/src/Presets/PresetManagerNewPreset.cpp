/*
 * Turns a preset in memory into a file in the user's folder, a row in the tree and an undo step.
 * DoNewUserPresetForPresetRef does this in a fixed order: find an exporter, choose a free path,
 * write the file, add the row, post the command. Whatever fails before the row exists ends the
 * work early, and a file without a row is deleted again.
 */
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Presets/PresetCommands.h"
#include "frontend/src/Presets/PresetManager.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Presets.h"

// A new preset of the user: its file, its row and the step that takes both back.
namespace RWT::Frontend {
using namespace EncoderHost;

namespace {
constexpr char const* ZFile_PresetNoExporterFound =
    "$$$/RWT/Frontend/File_PresetNoExporterFound=Preset could not be imported. No exporter found for this preset.";
}  // namespace

UTF16String PresetsUIManager::CreateFreeUserPresetFilePath(UTF16String const& name) {
    return FileBasedPresetHandler::CreateFreeUserPresetFile(
        RWTBatch::GetUserPresetsPath(), name.empty() ? qelcore::ZString(ZFile_PresetNewName) : name);
}

UTF16String PresetsUIManager::GetNameInFile(UTF16String const& name, File const& file) {
    // Carries what the file title has beyond the cleaned name over to the name. If \"Web\" is
    // cleaned to \"Web\" and the file is titled \"Web 2\", the result is \"Web 2\"; a title that
    // starts differently replaces the name entirely.
    UTF16String const title = file.GetTitle(), cleaned = FileBasedPresetHandler::MakeFileTitle(name);
    return title.starts_with(cleaned) ? name + title.substr(cleaned.size()) : title;
}

Result PresetsUIManager::DoNewUserPresetForPresetRef(IPresetRef preset, NewPreset const& wanted, char const*& errorKey,
                                                     PresetRow& row) {
    // Both outputs are reset first, so callers can rely on them after any return. A failure may
    // leave errorKey null, as with an empty name.
    errorKey = nullptr;
    row = nullptr;
    if (!preset || wanted.name.empty()) return ZKL::kResult_Failed;
    auto const format = FindExporter(*preset);
    if (!format) {
        errorKey = ZFile_PresetNoExporterFound;
        return ZKL::kResult_Failed;
    }

    // Without a folder it may be one that belongs among those of the system.
    bool const isExtra = !wanted.folder && CheckIsExtraZorvaneSystemPresetInUserFolder(
                                               ProxyPreset(preset->GetFolderDisplayPath()), false);
    // For an extra one the folder stays null, and CreateAndAddItem then looks for the place by the
    // display path.
    PresetRow const folder = isExtra ? nullptr : GetValidUserFolderFormTarget(wanted.folder);
    File const file(CreateFreeUserPresetFilePath(wanted.name));
    // Name, path and group are set before writing because the file has to contain them.
    preset->SetName(GetNameInFile(wanted.name, file));
    preset->SetFilePath(file.FullPath());
    if (folder) preset->SetFolderDisplayPath(folder->GetProxyPreset().GetFolderDisplayPath());
    if (Result const result = FileBasedPresetHandler::WritePresetToFile(preset, file.FullPath());
        !ZKL::ResultSucceeded(result)) {
        errorKey = ZPresetNotWritten;
        return result;
    }
    row = CreateAndAddItem(CreateProxyPresetFromPreset(preset, file), format->GetDisplayName(), false, folder);
    // No row comes back when the ID is already in the tree, for example.
    if (!row) {
        file.Delete();
        return ZKL::kResult_Failed;
    }
    if (row->IsHidden()) ShowCompleteTree();  // the search would keep from the user what he has just made
    DoExpandToItem(row, true);
    DoSelectItemOnly(row, false);
    SaveTreeStructureSoon();
    TellThatPresetListChanged(*preset);

    bool accepted = true;
    {
        // The inner block ends the group before UndoPermanently may run below, so the step is
        // complete by then.
        UIUtils::UndoGroup const group(wanted.deedKey, wanted.openSettings);
        Ptr<Command> const step = new PresetUIItemImportCmd({row});
        UIUtils::PostUndoRedoCmd(step.get(), true, wanted.deedKey);
        if (wanted.openSettings) accepted = row->LaunchEncodeSettingsDlgHelper();
    }
    // Within a larger step it stays.
    if (!accepted && mUndoManager && !UIUtils::IsInGroupUndoRedoMode()) mUndoManager->UndoPermanently();
    return ZKL::kResult_OK;
}

}  // namespace RWT::Frontend
