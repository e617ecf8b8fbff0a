#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Preferences/PreferenceDialog.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "frontend/src/Queue/QueueTree.h"
#include "frontend/src/WatchFolders/WatchTree.h"
#include "platform/encoding/RWTBatch/Projects.h"

namespace RWT::Frontend {
namespace {
using Main = RWTFrontendMain;

struct CommandRow {
    char const* name;
    std::function<bool(Main&, int)> run;
    std::function<bool(Main&, ulk::uisupport::CommandDispatcher::EnablementParms&)> enable;
};

// A command that is nothing but one call.
std::function<bool(Main&, int)> Does(std::function<void(Main&)> call) {
    return [call = std::move(call)](Main& main, int) {
        call(main);
        return true;
    };
}

// A command whose text in the menu never changes.
std::function<bool(Main&, ulk::uisupport::CommandDispatcher::EnablementParms&)> When(std::function<bool(Main&)> able) {
    return [able = std::move(able)](Main& main, ulk::uisupport::CommandDispatcher::EnablementParms& parms) {
        parms.enabled = able(main);
        return true;
    };
}

// The frontend's entries of the menus File, Edit and Help.
std::vector<CommandRow> CommandTable() {
    auto const always = &Main::OnCommandAlwaysEnabled;
    // What the selection of the queue allows, also while the user works elsewhere; and only while he works there.
    using Rule = bool (BatchUI::*)();
    auto const allows = [](Main& main, Rule rule) { return main.GetBatchTree() && (main.GetBatchTree()->*rule)(); };
    auto const inQueue = [=](Main& main, Rule rule) { return main.GetQueueHasFocus() && allows(main, rule); };
    auto const canAddOutput = [=](Main& main) {
        return allows(main, &BatchUI::AbleToAddOutputToSelection) && !main.GetQueueSelectionHasEncodingItems();
    };
    auto const inWatchFolders = [](Main& main) { return main.GetWatchFoldersHaveFocus(); };
    auto const watchedOutputs = [](Main& main) { return main.GetWatchFolderSelectionCount(true) > 0; };
    auto const watchFolders = [](Main& main) { return main.GetWatchFolderSelectionCount(false) > 0; };
    auto const watchRows = [=](Main& main) {
        return watchFolders(main) || main.GetWatchFolderOutputsSelectionCount() > 0;
    };
    // Removed are all of the selected presets or none; duplicated are those that can be.
    auto const removesPresets = [](Main&) {
        Ptr<PresetsUI> const tree = GetPresetsUIManager() ? GetPresetsUIManager()->GetPresetsUITree() : nullptr;
        return tree && tree->GetAbleToRemoveSelection(false);
    };
    auto const duplicatesPresets = [](Main&) {
        Ptr<PresetsUI> const tree = GetPresetsUIManager() ? GetPresetsUIManager()->GetPresetsUITree() : nullptr;
        return tree && tree->GetAbleToDuplicateSelection(true);
    };
    return {
        {"File.Add", &Main::OnCommandFileAdd, always},
        {"File.AddFNKSequence",
         Does([](Main& main) { RWTBatch::AllowNativeProjectLoad() ? main.DoAddFnkproj() : main.DoAddFNKSequence(); }),
         always},
        {"File.AddMGComposition", Does(&Main::DoAddMGComposition), always},
        {"File.AddWatchFolder", Does(&Main::DoAddWatchFolder), always},
        {"File.AddOutput",
         Does([=](Main& main) { main.DoAddOutputToSelection(inWatchFolders(main) && watchedOutputs(main)); }),
         When([=](Main& main) { return canAddOutput(main) || (inWatchFolders(main) && watchedOutputs(main)); })},
        {"File.AddOutputQueue", Does([](Main& main) { main.DoAddOutputToSelection(false); }), When(canAddOutput)},
        {"File.AddOutputWatchFolder", Does([](Main& main) { main.DoAddOutputToSelection(true); }),
         When(watchedOutputs)},
        {"File.SyncSettings", Does([](Main&) {}), &Main::OnCommandEnabledFileSyncSettings},
        {"File.SyncSettings.SyncNow", &Main::OnCommandFileSyncSettingsSyncNow, always},
        {"File.SyncSettings.LastSync", Does([](Main&) {}), &Main::OnCommandEnabledFileSyncSettingsLastSync},
        {"File.SyncSettings.SyncFromDiffAct", &Main::OnCommandFileSyncSettingsSyncFromDiffAct,
         &Main::OnCommandEnabledWhenSynced},
        {"File.SyncSettings.ClearSettings", &Main::OnCommandFileSyncSettingsClearSettings,
         &Main::OnCommandEnabledWhenSynced},
        {"File.SyncSettings.ManageSettings",
         Does([](Main& main) { main.DoPreferences(PreferenceDialog::kPage_SyncSettings); }), always},
        {"File.SyncSettings.ManageAccount", &Main::OnCommandFileSyncSettingsManageAccount, always},
        {"File.StartQueue", &Main::OnCommandFileStartQueue, &Main::OnCommandEnabledStartQueue},
        {"File.StopQueue", &Main::OnCommandFileStopQueue, &Main::OnCommandEnabledStopQueue},
        {"File.StopCurrentItem", &Main::OnCommandFileStopCurrentItem, &Main::OnCommandEnabledStopCurrentItem},
        {"File.ShowLog", &Main::OnCommandFileShowLog, always},
        {"File.ShowErrors", &Main::OnCommandFileShowErrors, always},
        {"File.SaveQueue", &Main::OnCommandFileSaveQueue, always},
        {"File.InterpretFootage", Does([](Main& main) { main.GetBatchTree()->LaunchInterpretFootageDlgHelper(); }),
         When([=](Main& main) { return inQueue(main, &BatchUI::IsInterpretFootageDialogEnabled); })},
        {"File.SourceSettings", Does([](Main& main) { main.GetBatchTree()->LaunchSourceSettingsDlgHelper(); }),
         When([=](Main& main) { return inQueue(main, &BatchUI::IsSourceSettingsDialogAvailable); })},
        {"File.RevealSource", Does([](Main& main) { main.DoReveal(main.GetQueueHasFocus(), true, false); }),
         When([=](Main& main) {
             return inQueue(main, &BatchUI::AbleToRevealSource) || (inWatchFolders(main) && watchFolders(main));
         })},
        {"File.RevealInMediaBrowser", Does([](Main& main) {
             std::vector<RWTBatch::IBatchItemGroupRef> sources;
             if (main.GetBatchTree()) main.GetBatchTree()->GetOnlySelectedBatchGroups(sources);
             main.DoReveal(main.GetQueueHasFocus(), !sources.empty(), true);
         }),
         When([=](Main& main) {
             return GetMediaBrowserUIManager() &&
                    (inQueue(main, &BatchUI::AbleToRevealSource) || inQueue(main, &BatchUI::AbleToRevealOutput) ||
                     (inWatchFolders(main) && watchFolders(main)));
         })},
        {"File.RevealOutput", Does([](Main& main) { main.DoReveal(true, false, false); }),
         When([=](Main& main) { return inQueue(main, &BatchUI::AbleToRevealOutput); })},
        {"Edit.Undo", &Main::OnCommandEditUndo, &Main::OnCommandEnabledUndo},
        {"Edit.Redo", &Main::OnCommandEditRedo, &Main::OnCommandEnabledRedo},
        {"Edit.Cut", &Main::OnCommandEditCut, &Main::OnCommandEnabledCut},
        {"Edit.Copy", &Main::OnCommandEditCopy, &Main::OnCommandEnabledCopy},
        {"Edit.Paste", &Main::OnCommandEditPaste, &Main::OnCommandEnabledPaste},
        {"Edit.Duplicate", Does([](Main& main) { main.DoDuplicate(false); }), When([=](Main& main) {
             return inQueue(main, &BatchUI::AbleToDuplicateSelection) ||
                    (main.GetPresetsHaveFocus() && duplicatesPresets(main));
         })},
        {"Edit.DuplicateQueue", Does([](Main& main) { main.DoDuplicate(true); }),
         When([=](Main& main) { return allows(main, &BatchUI::AbleToDuplicateSelection); })},
        {"Edit.DuplicatePresets", Does(&Main::DoDuplicatePresets), When(duplicatesPresets)},
        {"Edit.Remove", Does([](Main& main) { main.DoRemove(false); }), When([=](Main& main) {
             return inQueue(main, &BatchUI::AbleToRemoveSelection) ||
                    inQueue(main, &BatchUI::AbleToRemoveSelectedStitchSources) ||
                    (inWatchFolders(main) && watchRows(main)) || (main.GetPresetsHaveFocus() && removesPresets(main));
         })},
        {"Edit.RemoveQueue", Does([](Main& main) { main.DoRemove(true); }), When([=](Main& main) {
             return allows(main, &BatchUI::AbleToRemoveSelection) ||
                    allows(main, &BatchUI::AbleToRemoveSelectedStitchSources);
         })},
        {"Edit.RemoveWatchFolder", Does(&Main::DoRemoveWatchFolder), When(watchRows)},
        {"Edit.RemovePresets", Does(&Main::DoRemovePresets), When(removesPresets)},
        {"Edit.SelectAll", &Main::OnCommandEditSelectAll, &Main::OnCommandEnabledSelectAll},
        {"Edit.DeselectAll", &Main::OnCommandEditDeselectAll, &Main::OnCommandEnabledDeselectAll},
        {"Edit.SkipSelection", Does(&Main::DoSkipSelection),
         When([=](Main& main) { return inQueue(main, &BatchUI::AbleToSkipSelection); })},
        {"Edit.ResetStatus", Does(&Main::DoResetStatus),
         When([=](Main& main) { return inQueue(main, &BatchUI::AbleToResetSelection); })},
        {"Edit.Preferences", Does([](Main& main) { main.DoPreferences(PreferenceDialog::kPage_General); }), always},
        {"Edit.ExportSettings", Does([=](Main& main) {
             inWatchFolders(main) ? main.GetWatchTree()->EditEncodeSettings()
                                  : main.GetBatchTree()->EditEncodeSettings();
         }),
         When([=](Main& main) {
             return inQueue(main, &BatchUI::AbleToEditSettingsOnSelection) ||
                    (inWatchFolders(main) && !watchFolders(main) && watchRows(main));
         })},
        {"Help.RWTHelp", &Main::OnCommandHelpRWTHelp, always},
    };
}
}  // namespace

void RWTFrontendMain::SetupCommandHandlers() {
    for (CommandRow const& row : CommandTable()) {
        RegisterCommandFunctions(
            UIUtils::GetCommandID(row.name), [this, run = row.run](int id) { return run(*this, id); },
            [this, enable = row.enable](EnablementParms& parms) { return enable(*this, parms); });
    }
}

bool RWTFrontendMain::GetQueueHasFocus() {
    return mBatchTree && (mBatchTree->UI_HasKeyboardFocus() || GetQueueTabPanelHasFocus());
}

bool RWTFrontendMain::GetPresetsHaveFocus() {
    auto* const presets = GetPresetsUIManager();
    Ptr<PresetsUI> const tree = presets ? presets->GetPresetsUITree() : nullptr;
    return tree && (tree->UI_HasKeyboardFocus() || GetPresetsTabPanelHasFocus());
}

}  // namespace RWT::Frontend
