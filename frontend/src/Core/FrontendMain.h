#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/ExternalNotification/ExternalNotificationManager.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/MediaSource.h"
#include "platform/services/CloudServices/CloudServices.h"
#include "platform/workspace/ulk/Commands.h"

namespace qelui::controls {
class UI_MultiColumnTree;
}

namespace RWT {
class SyncSettings;
}

namespace RWT::Frontend {

class StartBatchWhenIdle;
class VRQSInitializer;

// The frontend object: answers the menus, controls the queue, and keeps what the views share in step. There is one; it
// lives from InitializeRWTFrontend to TerminateRWTFrontend. Each group of operations has a source of its own.
class RWTFrontendMain : public IRWTFrontend, public ZKL::Listener, public ulk::uisupport::CommandDispatcher {
public:
    RWTFrontendMain();
    ~RWTFrontendMain() override;

    Result QueryMap(InterfaceID const& id, void** object) override;
    ZKL::ZKLUnknown* GetZKLUnknown() override { return this; }
    void PostInitializeAfterUISetup(std::function<void()> saveSettings,
                                    std::function<void()> refreshAfterSync) override;
    void InitPresetManager(bool presetPathsChanged, UTF16String const& oldUserPresetPath,
                           UTF16String const& newUserPresetPath) override;
    void AttachBatchTree(BatchUI* tree);
    void TerminateBatchTree();
    BatchUI* GetBatchTree() const { return mBatchTree.get(); }  // null while nobody sees the queue
    void AttachWatchTree(WatchUI* tree);
    void TerminateWatchTree();
    WatchUI* GetWatchTree() const { return mWatchTree.get(); }  // likewise

    // Scripting/VolantaFrontendObject.cpp: gives scripts the function getFrontend().
    static void SetupScriptLayer();

    // FrontendSettings.cpp
    void UpdateExternalNotificationManager();
    void SetupCursors();
    void SetUIBrightness();
    void SetKeyboardFocusHandling();
    void SetupDialogHandling();
    void SetupImageDrawingOptions();
    void DoThemeChanged();

    // FrontendCommands.cpp
    void SetupCommandHandlers();
    // The view itself has the keyboard, or the panel that it stands in.
    bool GetQueueHasFocus();
    bool GetWatchFoldersHaveFocus();
    bool GetPresetsHaveFocus();

    // FrontendEditCommands.cpp
    bool OnCommandEditUndo(int);
    bool OnCommandEditRedo(int);
    bool OnCommandEditCut(int);
    bool OnCommandEditCopy(int);
    bool OnCommandEditPaste(int);
    bool OnCommandEditSelectAll(int);
    bool OnCommandEditDeselectAll(int);
    bool OnCommandEnabledUndo(EnablementParms& parms);
    bool OnCommandEnabledRedo(EnablementParms& parms);
    bool OnCommandEnabledCut(EnablementParms& parms);
    bool OnCommandEnabledCopy(EnablementParms& parms);
    bool OnCommandEnabledPaste(EnablementParms& parms);
    bool OnCommandEnabledSelectAll(EnablementParms& parms);
    bool OnCommandEnabledDeselectAll(EnablementParms& parms);

    // FrontendAddSources.cpp
    void AddFilesToBatch(std::vector<FileAssetContainer> const& files) override;
    void AddStitchedFilesToBatch(std::vector<FileAssetContainer> const& files) override;
    void AddFilesToBatchWithPresets(std::vector<FileAssetContainer> const& files,
                                    std::vector<Guid> const& presets) override;
    void DoAddFilesToBatch(std::vector<Ref<RWTBatch::IMediaSource>> const& sources);
    void DoAdd();
    // Sequences of a project file; of a project that a sibling application has open.
    void DoAddFnkproj();
    void DoAddFNKSequence();
    void DoAddMGComposition();
    bool OnCommandFileAdd(int);

    // FrontendQueueControl.cpp
    bool OnCommandFileStartQueue(int);
    bool OnCommandFileStopQueue(int);
    bool OnCommandFileStopCurrentItem(int);
    bool OnCommandFileShowLog(int);
    bool OnCommandFileShowErrors(int);
    bool OnCommandFileSaveQueue(int);
    bool OnCommandHelpRWTHelp(int);
    bool OnCommandEnabledStartQueue(EnablementParms& parms);
    bool OnCommandEnabledStopQueue(EnablementParms& parms);
    bool OnCommandEnabledStopCurrentItem(EnablementParms& parms);
    void DoStartQueue();
    void DoStopQueue(bool currentItemOnly);
    void DoShowLog();
    void DoShowErrors();
    // Only a save that the user asked for tells him of its failure. The engine writes each into the error log.
    void DoFileSaveQueue(bool askedByUser);
    void OnDelayedStartQueue() override;

    // FrontendQueueState.cpp
    void ListenToMessage(ZKL::Message const& message) override;
    ImmutableString GetStationID() const override { return mStationID; }
    void OnUpdateKeyboardShortCut() override;
    unsigned GetBatchStatus();
    bool GetIsBatchStopped() override;
    bool GetIsBatchPaused() override;
    bool GetIsBatchRunning() override;
    bool GetIsBatchInStopping() override;
    void OnBatchEncoderStatusChange(unsigned long status);
    void OnRunTakesAll();
    void OnNewItemEncodeStartedMessage(RWTBatch::IBatchItemRef item);
    void OnEncodingComplete(RWTBatch::IBatchItemRef item);
    void OnEncodingItemProgressUpdate(RWTBatch::IBatchItemRef item, float progress);
    void OnExportWarningDialog(UTF16String const& text);

    // FrontendQueries.cpp
    int GetQueueRowsCount(bool opened) const override;
    int GetQueueRowIndexOfCurrentEncodingItem() override;
    int GetQueueSelectionCount(bool withWatchFolderItems) override;
    bool GetQueueSelectionHasEncodingItems() override;
    bool GetQueueSelectionCanReplaceOutput() override;
    void GetSelectedBatchItems(std::vector<ItemIDInfo>& items) override;
    void GetSelectedNonWatchFolderItems(std::vector<ItemIDInfo>& items);
    void GetSelectedBatchItemsHavingWaitingStatus(std::vector<ItemIDInfo>& items);
    // Selected sources that have a picture.
    void GetSelectedGroupsHavingWaitingStatusItem(std::vector<RWTBatch::IBatchItemGroupRef>& groups);
    bool GetQueueTabPanelHasFocus();
    bool GetWatchFolderTabPanelHasFocus();
    bool GetPresetsTabPanelHasFocus();

    // FrontendQueueSelection.cpp. Without queueOnly the panel that has the focus decides what is meant.
    void DoDuplicate(bool queueOnly);
    void DoRemove(bool queueOnly);
    // Asks first, unless the user wants no questions.
    void DoRemove(std::vector<ItemIDInfo> const& entries);
    // Fills the list with the whole clip when none of its files would remain.
    void DoRemoveSelectedStitchSources(std::vector<ItemIDInfo>& entries);
    void DoResetStatus();
    void DoSkipSelection();
    // Without the question that the menu asks while the queue encodes.
    void DoPerformUndo();
    void DoPerformRedo();

    // FrontendReveal.cpp
    void DoReveal(bool inQueue, bool revealSource, bool inMediaBrowser);

    // FrontendMetadata.cpp
    void DoMetadata();

    // FrontendPresets.cpp
    void DoDuplicatePresets();
    void DoRemovePresets();

    // FrontendWatchFolders.cpp
    void LoadWatchFolders();
    void SaveWatchFolders();
    // Starts the saved folders; one that is gone is asked about.
    void InitializeWatchFolders();
    void DoAddWatchFolder();
    void DoRemoveWatchFolder();
    int GetWatchFolderRowsCount(bool opened) const override;
    int GetWatchFolderSelectionCount(bool outputs) override;
    int GetWatchFolderOutputsSelectionCount() override;
    bool GetSelectedOutputsBelongToSameWatchFolder() override;
    bool GetLastFocusTabPanelWasWatchFolder() override;

    // FrontendApplyPresets.cpp
    void AddPresetsToSelection(std::vector<Guid> const& presets, bool toWatchFolders, bool replaceSingle,
                               bool fromFolder) override;
    // A copy of the preset used last, as one more output of each selected source or watch folder.
    void DoAddOutputToSelection(bool toWatchFolders);
    void AddPresetsToWatchFolders(std::vector<Guid> const& presets);
    void AddPresetsToQueue(std::vector<Guid> const& presets, bool replaceSingle, bool fromFolder);

    // FrontendWindowMenu.cpp
    // Pages: 1 General, 2 Appearance, 3 Media, 4 Metadata, 5 Memory, 6 Sync Settings, 7 Audio Hardware.
    void DoPreferences(int page);
    void SetWindowMenu(Ptr<OS_Menu> menu, std::vector<int>& commandIDs) override;
    bool HandleCommand(int commandID) override;

    // Preferences/FrontendSync.cpp
    bool OnCommandFileSyncSettingsSyncNow(int);
    bool OnCommandFileSyncSettingsSyncFromDiffAct(int);
    bool OnCommandFileSyncSettingsClearSettings(int);
    bool OnCommandFileSyncSettingsManageAccount(int);
    bool OnCommandEnabledFileSyncSettings(EnablementParms& parms);
    bool OnCommandEnabledFileSyncSettingsLastSync(EnablementParms& parms);
    bool OnCommandEnabledWhenSynced(EnablementParms& parms);
    // The program shows what the preferences say that are current now.
    void RefereshUIPostSyncSettings();
    // Asks whether to upload first. False: nothing was cleared.
    bool UploadClearExistingUserSettings();
    void ClearSettings();

    // Preferences/FrontendSyncState.cpp
    SyncSettings& GetSyncSettingsObject();
    // What a sync carries for this user, and where to.
    void GetSyncPrefs(bool uploadAll, UTF16String const& user, int& kinds, CloudServices::SyncType& direction);
    // Makes another user's preferences current, or reads the present one's anew.
    void SetUserPrefFile(UTF16String const& user, UTF16String const& lastSyncTime);
    // Of the user whose settings are cleared, when he is no more the current one.
    void RemoveDeletingPresets();
    void ClearSettingsOnExit();
    // False: the disk does not take them, and the user knows.
    bool SaveCurrentSettings();

private:
    void Start();
    void ListenToQueue();
    void AnnounceEnabledState();
    void RunUndoCommand(bool undo);
    // The one in which the user works; null when he is elsewhere.
    qelui::controls::UI_MultiColumnTree* GetFocusedTree();
    void TickIdleStart();
    void TickDelayedStart();

    Ref<Notifier::IExternalNotificationManager> mNotificationManager;
    std::shared_ptr<std::function<void()>> mThemeChanged;
    ImmutableString mStationID;
    Ref<RWTBatch::IBatch> mBatch;
    Ptr<BatchUI> mBatchTree;
    Ptr<WatchUI> mWatchTree;

    std::int64_t mDelayedStartBegin = 0;
    static constexpr std::uint32_t kNoDelayedStart = 0xFFFFFFFF;
    std::uint32_t mDelayedStartDelay = kNoDelayedStart;  // milliseconds
    Ptr<StartBatchWhenIdle> mStartWhenIdle;
    bool mIdleCounterDisabled = false;  // by a modal window, until it is gone
    bool mStopAfterCurrentItem = false;
    bool mRunIsOn = false;  // as the encoder said last: the next start is a new run, or goes on after a pause

    std::unique_ptr<SyncSettings> mSyncSettings;
    std::function<void()> mSaveSettings;
    std::function<void()> mRefreshAfterSync;
    // The first to begin and the first of the fields to end.
    std::unique_ptr<VRQSInitializer> mExtensionHost;
};

}  // namespace RWT::Frontend
