/*
 * Lets the user pick files in a dialog and makes a new user preset from each one that can be read.
 * The command handler gathers the paths and wraps the work in one undo group, while DoImportPreset
 * checks and reads a single file and passes a copy of its preset to DoNewUserPresetForPresetRef. A
 * text key travels through that call and decides at the end whether an error box appears.
 */
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Presets/PresetManager.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/EncoderHost/PresetTexts.h"
#include "platform/services/RWTUI/Dialogs.h"

// Preset files from anywhere become presets of the user.
namespace RWT::Frontend {
using namespace EncoderHost;

namespace {
constexpr char const* ZFile_PresetInvalidFormat =
    "$$$/RWT/Frontend/File_PresetInvalidFormat=Preset could not be imported. Please check if its a valid Preset file.";
constexpr char const* ZFile_PresetFilterTypeName = "$$$/RWT/Frontend/File_PresetFilterTypeName=Video Preset File";
}  // namespace

bool PresetsUIManager::OnCommandPresetImport(int) {
    std::vector<UTF16String> paths;
    if (RWTUI::Dialogs::DisplayPresetImportDialog(UIUtils::GetTopLevelModalOrMainWindow(),
                                                  {FileBasedPresetHandler::kPresetFileExtensionOnly},
                                                  {qelcore::ZString(ZFile_PresetFilterTypeName)}, paths) != 1)
        return false;
    UIUtils::UndoGroup const group(ZDeed_ImportPresets);
    ManyPresetsChange const change;
    bool imported = false;
    // The call stands left of the || so that it runs for each path. The other way round, the first
    // success would skip the remaining files.
    for (UTF16String const& path : paths) imported = DoImportPreset(path) || imported;
    return imported;
}

bool PresetsUIManager::DoImportPreset(UTF16String const& path) {
    File const file(path);
    // A missing file or a different extension is refused without a message.
    if (!file.Exists() || file.GetExtension() != FileBasedPresetHandler::kPresetFileExtension) return false;
    // This key survives only if the file yields no preset. DoNewUserPresetForPresetRef clears it
    // first and then sets one of its own where it has a reason to give.
    char const* errorKey = ZFile_PresetInvalidFormat;
    Result result = ZKL::kResult_Failed;
    if (IPresetRef const preset = FileBasedPresetHandler::ReadPresetFromFileNotCache(path)) {
        bool const isExtra =
            CheckIsExtraZorvaneSystemPresetInUserFolder(ProxyPreset(preset->GetFolderDisplayPath()), false);
        PresetRow row;
        result = DoNewUserPresetForPresetRef(preset->Copy(false),
                                             {GetNameInFile(preset->GetName(), file),
                                              isExtra ? nullptr : GetSelectedUserFolderForInsert(), ZDeed_ImportPreset},
                                             errorKey, row);
        // A note, not a failure: it needs a row that was really made, and the import still counts
        // as done.
        if (UTF16String const folder = GetUnusableDeliveryFolder(*preset); row && !folder.empty())
            Dialogs::DisplayRWTTitledNoteMessageBox(file.Name() + u"\n\n" +
                                                    qelcore::ZString(ZPresetDeliversNowhere, {folder}));
    }
    if (errorKey) Dialogs::DisplayRWTTitledNoteMessageBox(file.Name() + u"\n\n" + qelcore::ZString(errorKey));
    return ZKL::ResultSucceeded(result);
}

}  // namespace RWT::Frontend
