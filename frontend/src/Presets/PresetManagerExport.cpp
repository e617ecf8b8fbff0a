#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/services/RWTUI/Dialogs.h"
#include "platform/toolkit/qelui/dialogs/FileDialogs.h"

// Presets written as files, for other people and other machines.
namespace RWT::Frontend {
using namespace EncoderHost;
using foundation::CPreferences;
using qelcore::ZString;

namespace {
constexpr char const* ZFile_PresetExportDir = "$$$/RWT/Frontend/File_PresetExportDir=Export Presets";
constexpr char const* ZFile_PresetOverwriteRenameOrSkip =
    "$$$/RWT/Frontend/File_PresetOverwriteRenameOrSkip=A file with the same name already exists:^n@0^n^nDo you want to "
    "replace or automatically rename it?";
constexpr char const* ZPresetsNotExported =
    "$$$/RWT/Frontend/PresetsNotExported=Not all presets could be written to this folder:^n@0";

constexpr unsigned kReplace = Dialogs::kAnswer_OK, kSkip = Dialogs::kAnswer_Cancel;

UTF16String GetExportFolder() {
    UTF16String folder = Dir::UserDocsDir().FullPath();
    CPreferences::GetInstance()->Get(foundation::sDefaultPresetFolder, folder);
    return folder;
}
}  // namespace

PresetRows PresetsUIManager::GetSelectedPresetsFolderResolved(bool includeSystemFolders) const {
    if (!mPresetsUITree) return {};
    return PresetsUI::GetFolderResolvedList(mPresetsUITree->GetSelectedPresetsUIItems(), includeSystemFolders);
}

bool PresetsUIManager::OnCommandEnabledPresetExport(EnablementParms& parms) {
    parms.enabled = mPresetsUITree && !mPresetsUITree->GetSelectedRows().empty();
    return true;
}

bool PresetsUIManager::OnCommandPresetExport(int) {
    PresetRows const rows = GetSelectedPresetsFolderResolved(true);
    if (rows.empty()) return false;
    UTF16String target;
    if (rows.size() == 1) {
        std::vector<UTF16String> paths;
        UTF16String const name = FileBasedPresetHandler::MakeFileTitle(rows.front()->GetPresetName()) +
                                 FileBasedPresetHandler::kPresetFileExtension;
        UTF16String const proposed = ZKL::PathUtils::AddTrailingSlash(GetExportFolder()) + name;
        if (RWTUI::Dialogs::DisplayPresetExportDialog(mPresetsUITree->UI_GetRootNode(), proposed, paths) != 1)
            return false;
        target = paths.front();
    } else {
        qelui::dialogs::OS_FolderChooserDialog chooser(UIUtils::GetTopLevelModalOrMainWindow());
        chooser.SetTitle(ZString(ZFile_PresetExportDir));
        chooser.SetStartFolder(GetExportFolder());
        chooser.RunModal();
        if (!chooser.GetFolder().Exists()) return false;
        target = chooser.GetFolder().FullPath();
    }
    if (ZKL::ResultSucceeded(DoExportPreset(rows, target))) return true;
    Dialogs::DisplayRWTTitledCautionMessageBox(ZString(ZPresetsNotExported, {GetExportFolder()}));
    return false;
}

// A file that is replaced is there until the new one is whole.
Result PresetsUIManager::DoExportPreset(PresetRows const& rows, UTF16String const& path) {
    if (path.empty()) return ZKL::kResult_OK;
    bool const isSingle = rows.size() == 1;
    Dir const folder = isSingle ? File(path).Parent() : Dir(path);
    auto& preferences = *CPreferences::GetInstance();
    if (folder.Exists()) preferences.Set(foundation::sDefaultPresetFolder, folder.FullPath());
    bool applyToAll = CPreferences::GetOr(foundation::sKeyExportPresetApplyToAll);
    unsigned choice = kSkip;
    Result result = ZKL::kResult_OK;
    for (PresetRow const& row : rows) {
        if (!row || row->GetIsFolder()) continue;
        IPresetRef const preset = row->GetPreset();
        if (!preset) {
            result = ZKL::kResult_Failed;
            continue;
        }
        File const file(isSingle ? path : row->GetProxyPreset().GetPresetFilePath());
        UTF16String target = ZKL::PathUtils::AddTrailingSlash(folder.FullPath()) +
                             qelcore::utility::FileUtils::ReplaceIllegalFileNameCharacters(file.Name());
        // Of a single one the dialog has asked.
        if (!isSingle && File(target).Exists()) {
            if (!applyToAll || choice == kSkip)
                choice = Dialogs::DisplayRWTTitledMessageBox(ZString(ZFile_PresetOverwriteRenameOrSkip, {target}),
                                                             Dialogs::kMessageBoxType_ReplaceSkipRename,
                                                             Dialogs::kIcon_Caution, &applyToAll);
            if (choice == kSkip && applyToAll) break;
            if (choice == kSkip) continue;
            if (choice != kReplace) target = ZKL::PathUtils::MakeUniqueFilename(target);
        }
        IPresetRef const copy = preset->Copy(true);
        copy->SetFolderDisplayPath({});
        Result const written = FileBasedPresetHandler::WritePresetToFile(copy, target);
        if (!ZKL::ResultSucceeded(written)) result = written;
    }
    preferences.Set(foundation::sKeyExportPresetApplyToAll, applyToAll);
    return result;
}

}  // namespace RWT::Frontend
