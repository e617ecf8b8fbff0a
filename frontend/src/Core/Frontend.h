#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

#include "frontend/src/Commands/Command.h"
#include "platform/core/ShortNames.h"
#include "platform/encoding/RWTWatchFolder/WatchFolderManager.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/utility/Images.h"

namespace ulk::undo {
class MultiUndoer;
}

namespace RWT::Frontend {

class BatchUI;
class EncodeUIManager;
class FileAssetContainer;
class InspectorUIManager;
class MediaBrowserUIManager;
class PresetsUIManager;
class WatchUI;

// What the executable and the panels ask of the frontend. Everything on the user-interface thread.
class IRWTFrontend : public virtual ZKL::ZKLUnknown {
public:
    using InterfaceID = std::array<std::uint8_t, 16>;
    static constexpr InterfaceID kInterfaceID{0x3B, 0xBB, 0x00, 0xEF, 0x33, 0x4E, 0x4F, 0x23,
                                              0xA9, 0x4A, 0x57, 0x35, 0x69, 0xF7, 0xF1, 0x0C};
    void AddRef() const { AddRefCount(); }
    void Release() const { ReleaseRefCount(); }
    // The object itself, without a new reference; null and a failure for another id.
    virtual Result QueryMap(InterfaceID const& id, void** object) = 0;
    virtual ZKL::ZKLUnknown* GetZKLUnknown() = 0;

    // Once, when the windows are there. The callbacks save the program's settings and take over synchronised ones.
    virtual void PostInitializeAfterUISetup(std::function<void()> saveSettings,
                                            std::function<void()> refreshAfterSync) = 0;
    virtual void InitPresetManager(bool presetPathsChanged, UTF16String const& oldUserPresetPath,
                                   UTF16String const& newUserPresetPath) = 0;

    virtual void AddFilesToBatch(std::vector<FileAssetContainer> const& files) = 0;
    virtual void AddStitchedFilesToBatch(std::vector<FileAssetContainer> const& files) = 0;
    virtual void AddFilesToBatchWithPresets(std::vector<FileAssetContainer> const& files,
                                            std::vector<Guid> const& presets) = 0;
    virtual void AddPresetsToSelection(std::vector<Guid> const& presets, bool toWatchFolders, bool replaceSingle,
                                       bool fromFolder) = 0;

    // Often, from the event loop: starts a queue whose time has come.
    virtual void OnDelayedStartQueue() = 0;
    virtual void OnUpdateKeyboardShortCut() = 0;

    virtual int GetQueueRowsCount(bool opened) const = 0;
    virtual int GetQueueRowIndexOfCurrentEncodingItem() = 0;
    virtual int GetQueueSelectionCount(bool withWatchFolderItems) = 0;
    virtual bool GetQueueSelectionHasEncodingItems() = 0;
    virtual bool GetQueueSelectionCanReplaceOutput() = 0;
    virtual int GetWatchFolderRowsCount(bool opened) const = 0;
    virtual int GetWatchFolderSelectionCount(bool outputs) = 0;
    virtual int GetWatchFolderOutputsSelectionCount() = 0;
    virtual bool GetSelectedOutputsBelongToSameWatchFolder() = 0;

    virtual bool GetIsBatchStopped() = 0;
    virtual bool GetIsBatchPaused() = 0;
    virtual bool GetIsBatchRunning() = 0;
    virtual bool GetIsBatchInStopping() = 0;
    virtual void GetSelectedBatchItems(std::vector<ItemIDInfo>& items) = 0;

    virtual void SetWindowMenu(Ptr<OS_Menu> menu, std::vector<int>& commandIDs) = 0;
    virtual bool HandleCommand(int commandID) = 0;
    virtual bool GetLastFocusTabPanelWasWatchFolder() = 0;
    virtual ImmutableString GetStationID() const = 0;
};

void InitializeStaticFunctionHelpers();
// Empty when the frontend could not start.
Ref<IRWTFrontend> InitializeRWTFrontend(bool presetPathsChanged, UTF16String const& oldUserPresetPath,
                                        UTF16String const& newUserPresetPath);
void TerminateRWTFrontend();
// Empty before the start and after the end.
Ref<IRWTFrontend> GetFrontendMain();

// What all views share. Null, or empty, outside the frontend's life.
ResourceManager* GetFrontendResMgr();
qelui::utility::ImageProvider* GetImageProvider();
qelui::utility::SketchlingImageResourceCache* GetSketchlingCache();
Ref<RWT::RWTWatchFolder::IWatchFolderManager> GetWatchFolderManagerRef();
PresetsUIManager* GetPresetsUIManager();
EncodeUIManager* GetEncodeUIManager();
InspectorUIManager* GetInspectorUIManager();
MediaBrowserUIManager* GetMediaBrowserUIManager();
ulk::undo::MultiUndoer* GetUndoManager();

// The panels tell which tree they show; null when it goes.
void SetBatchTree(BatchUI* tree);
void SetWatchTree(WatchUI* tree);

}  // namespace RWT::Frontend
