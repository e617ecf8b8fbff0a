/*
 * Adds outputs to watch folders, one for each pair of folder and preset. The first Execute looks
 * up both by id and collects the ids of the new outputs in mAdded; RevertAction removes these into
 * mRemoved, and later runs restore them from there.
 */
#include "frontend/src/Commands/AddWatchFolderOutputCmd.h"

#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/TextKeys.h"

namespace RWT::Frontend {

Result AddWatchFolderOutputCmd::Execute() { return std::exchange(mFirstRun, false) ? AddOutputs() : Restore(mRemoved); }

Result AddWatchFolderOutputCmd::AddOutputs() {
    auto const manager = GetManager();
    Result result = ZKL::kResult_OK;
    for (OutputInfoStruct const& info : mOutputsToAdd) {
        ML::IExporterModuleRef format;
        EncoderHost::IPresetRef const preset = GetPreset(info.preset, format);
        auto const folder = manager->GetFolder(info.watchFolder);
        // Ids are looked up only now, so a preset or folder may have gone since; the other pairs
        // are still tried.
        if (!preset || !format || !folder) {
            result = ZKL::kResult_Error;
            continue;
        }
        Guid output;
        result = folder->AddOutput(format, preset, info.outputFolder, output);
        if (ZKL::ResultSucceeded(result)) mAdded.push_back({info.watchFolder, output});
    }
    // result tells only of the last pair, so one success anywhere in the list outweighs it.
    return mAdded.empty() ? result : ZKL::kResult_OK;
}

void AddWatchFolderOutputs(std::vector<Guid> const& watchFolders, std::vector<Guid> const& presets) {
    // Two folders and three presets give six entries, the first folder's three before the
    // second's.
    std::vector<AddWatchFolderOutputCmd::OutputInfoStruct> outputs;
    for (Guid const& folder : watchFolders)
        for (Guid const& preset : presets) outputs.push_back({folder, preset, {}});
    UIUtils::ExecuteAndPostCmd(new AddWatchFolderOutputCmd(outputs),
                               outputs.size() == 1 ? ZDeed_AddWatchFolderOutput : ZDeed_AddWatchFolderOutputs);
}

}  // namespace RWT::Frontend
