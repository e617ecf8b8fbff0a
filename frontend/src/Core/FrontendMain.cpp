/*
 * Brings the frontend up, takes it down, and attaches the queue and watch folder views in between.
 * The constructor runs Start, which fills the shared statics with the managers and connects this
 * object to the encoder, the command handler and the theme; if it throws, the constructor undoes
 * the work and passes the error on. The destructor silences the listeners, stops the encoder,
 * saves, and only then empties the queue and lets the views go. The trees come and go separately,
 * and each gets the shared undo manager while it is attached.
 */
#include "frontend/src/Core/FrontendMain.h"

#include "frontend/src/Commands/QueueControlCommands.h"
#include "frontend/src/Core/FrontendMessages.h"
#include "frontend/src/Core/FrontendStatics.h"
#include "frontend/src/Core/StartBatchWhenIdle.h"
#include "frontend/src/Panels/ExtensionPanelController.h"
#include "frontend/src/Preferences/SyncSettings.h"
#include "frontend/src/Presets/PresetCacheCommands.h"
#include "frontend/src/Queue/QueueTree.h"
#include "frontend/src/Scripting/VRQSInitializer.h"
#include "frontend/src/WatchFolders/WatchTree.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/RWTBatch/BatchEncoder.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/RWTBatch/PostProcess.h"
#include "platform/encoding/RWTBatch/Projects.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/ML/Exporter.h"
#include "platform/media/ML/TransmitHost.h"
#include "platform/services/ScriptLayer/Engine.h"
#include "platform/services/qelaudiodeviceui/AudioDeviceUI.h"
#include "platform/toolkit/qelui/ui/Theme.h"
#include "platform/workspace/ulk/App.h"

namespace RWT::Frontend {
namespace {
constexpr std::size_t kUndoLimit = 1000;

// A step of the end: the next ones run whatever happens in it.
template <class Step> void EndStep(char const* what, Step&& step) {
    // The steps run in a destructor, where an escaping exception would end the program, so a
    // failure is only noted in endFailed. Later steps that succeed do not reset it.
    if (!qelcore::debug::RunGuarded(what, step)) GetStatics().endFailed = true;
}
}  // namespace

RWTFrontendMain::RWTFrontendMain() : mStationID(ZKL::StationRegistry::RegisterUniqueStation()) {
    // The station is registered before the try, so the handler can count on mStationID. Start may
    // fail at any line, so what it sets late, such as mThemeChanged, can still be null there.
    try {
        Start();
    } catch (...) {
        // The destructor does not run now; the bases and fields clean up after themselves.
        if (auto* const app = ulk::app::App::GetApp()) app->GetCommandHandler()->RemoveAttachment(this);
        GetStatics().mediaBrowserManager = nullptr;
        ML::TerminateTransmitHost();
        ZKL::StationRegistry::DisposeStation(mStationID);
        if (mThemeChanged) *mThemeChanged = nullptr;
        GetStatics().encodeManager = nullptr;
        GetStatics().inspectorManager = nullptr;
        GetStatics().watchFolderManager = {};
        RWTWatchFolder::Terminate();
        GetStatics().undoManager = nullptr;
        throw;
    }
}

void RWTFrontendMain::Start() {
    FrontendStatics& statics = GetStatics();
    mExtensionHost = std::make_unique<VRQSInitializer>();
    statics.undoManager = new ulk::undo::MultiUndoer(kUndoLimit);
    mBatch = RWTBatch::GetBatchInstance();
    mNotificationManager = Notifier::CreateExternalNotificationManager();
    UpdateExternalNotificationManager();
    qelcore::console::CommandRegistry::RegisterCommand(std::make_unique<SearchPresetCache>());
    ScriptLayer::RegisterConsoleCommand();
    SetupCursors();
    auto const encoder = mBatch->GetBatchEncoder();
    ZKL::StationUtils::AddListener(encoder->GetStationID(), this);
    SetUIBrightness();
    mStartWhenIdle = new StartBatchWhenIdle(mBatch, encoder);
    // Uses mStartWhenIdle, so it cannot move above the line that creates it.
    ListenToQueue();
    statics.encodeManager = new EncodeUIManager;
    statics.encodeManager->Initialize(encoder);
    LoadWatchFolders();
    statics.inspectorManager = new InspectorUIManager;
    statics.inspectorManager->Initialize();
    SetKeyboardFocusHandling();
    SetupDialogHandling();
    SetupImageDrawingOptions();
    ulk::app::App::GetApp()->GetCommandHandler()->AddAttachment(this);
    SetupCommandHandlers();
    // This can ask the user about a folder that is gone; the keyboard and dialog handling are set
    // up by now.
    InitializeWatchFolders();
    // The lambda keeps a bare this. The function is therefore shared, and both the destructor and
    // the failed constructor empty it: whoever still holds the pointer afterwards finds an empty
    // function, not a call into a dead object.
    mThemeChanged = std::make_shared<std::function<void()>>([this] { DoThemeChanged(); });
    qelui::ui::InstallThemeChangedFunction(mThemeChanged);
    ZKL::StationUtils::AddListener(ML::kExportWarningDialogStation, this);
    ML::InitializeTransmitHost();
    statics.mediaBrowserManager = new MediaBrowserUIManager;
    statics.mediaBrowserManager->SetupMediaBrowserCommands();
    qelaudiodeviceui::Initialize();
    // Last of all: what waits from watch folders is encoded from now on.
    encoder->SetAutomation(foundation::CPreferences::GetOr(foundation::sPrefAutomateWatchFolderJobs));
}

// Outputs that are there already, from the saved queue. Later ones are announced.
void RWTFrontendMain::ListenToQueue() {
    // Each group has a station of its own besides those of its items: two groups with three items
    // and one item make 2 + 4 = 6 calls. An empty queue makes none.
    for (unsigned i = 0; i < mBatch->GetItemGroupCount(); ++i) {
        auto const group = mBatch->GetItemGroupAt(i);
        mStartWhenIdle->ListenToStation(group->GetStationID());
        for (unsigned j = 0; j < group->GetItemCount(); ++j)
            mStartWhenIdle->ListenToStation(group->GetItemAt(j)->GetStationID());
    }
}

RWTFrontendMain::~RWTFrontendMain() {
    FrontendStatics& statics = GetStatics();
    EndStep("End of the sound output", qelaudiodeviceui::Terminate);
    EndStep("End of the media browser", [&] { statics.mediaBrowserManager = nullptr; });
    EndStep("End of the devices", ML::TerminateTransmitHost);
    EndStep("End of the projects", RWTBatch::ClearNativeProjectLoadCallback);
    EndStep("End of the stations", [&] {
        ZKL::StationUtils::RemoveListener(ML::kExportWarningDialogStation, this);
        // It would tell of the encoder's end, and there is nobody left to tell.
        ZKL::StationUtils::RemoveListener(mBatch->GetBatchEncoder()->GetStationID(), statics.encodeManager.get());
        ZKL::StationRegistry::DisposeStation(mStationID);
    });
    EndStep("End of the encoder", [&] {
        // Every status except stopped leads to Stop, not just a running encode.
        auto const encoder = mBatch->GetBatchEncoder();
        if (encoder->GetEncoderStatus() != RWTBatch::kEncoder_Stopped) encoder->Stop(false);
    });
    EndStep("End of the steps after the encode", [&] { mBatch->GetPostProcessManager()->StopPostProcess({}); });
    // Must stay ahead of the step that empties the queue, or an empty queue would be saved.
    EndStep("Saving the queue",
            [&] { RunCommand<SaveQueue>(foundation::CPreferences::GetOr(foundation::sKeyBatchSaveLocation)); });
    EndStep("Saving the watch folders", [&] {
        SaveWatchFolders();
        // What leaves the queue below waits for the next start.
        statics.watchFolderManager->Stop();
    });
    ClearSettingsOnExit();
    EndStep("Emptying the queue", [&] {
        // Runs from the last group down, so a removal does not shift the ones still to go: three
        // groups leave as 2, 1, 0. Testing i before subtracting keeps the unsigned index from
        // wrapping below zero.
        for (unsigned i = mBatch->GetItemGroupCount(); i > 0; --i) std::ignore = mBatch->RemoveItemGroupAt(i - 1);
    });
    EndStep("End of the views", [&] {
        statics.encodeManager = nullptr;
        statics.inspectorManager = nullptr;
        ExtensionPanelController::RemoveExtensions();
        ReleaseImages();
        statics.watchFolderManager = {};
        RWTWatchFolder::Terminate();
        TerminateBatchTree();
        TerminateWatchTree();
        statics.presetsManager = nullptr;
        foundation::AppUtils::PathUtils::UniqueName::ClearNamesSet();
        if (auto* const app = ulk::app::App::GetApp()) app->GetCommandHandler()->RemoveAttachment(this);
    });
    *mThemeChanged = nullptr;
}

// An unknown id gives an error and sets the output to null. A known one yields the IRWTFrontend
// part of this object; the cast matters because a void pointer loses the type, and with several
// bases their addresses can differ. No reference is added here, and object must not be null.
Result RWTFrontendMain::QueryMap(InterfaceID const& id, void** object) {
    constexpr Result kNoInterface = Result(0xA00A0001);
    bool const known = id == kInterfaceID;
    *object = known ? static_cast<IRWTFrontend*>(this) : nullptr;
    return known ? ZKL::kResult_OK : kNoInterface;
}

void RWTFrontendMain::PostInitializeAfterUISetup(std::function<void()> saveSettings,
                                                 std::function<void()> refreshAfterSync) {
    mSaveSettings = std::move(saveSettings);
    mRefreshAfterSync = std::move(refreshAfterSync);
    // Without a preset manager the callbacks are still kept, but no presets update begins.
    if (auto* const presets = GetPresetsUIManager()) presets->StartPresetsUpdate();
}

void RWTFrontendMain::InitPresetManager(bool presetPathsChanged, UTF16String const& oldUserPresetPath,
                                        UTF16String const& newUserPresetPath) {
    // Its rows ask for it while they are read.
    Ptr<PresetsUIManager> const manager = GetStatics().presetsManager = new PresetsUIManager(GetUndoManager());
    manager->Initialize(presetPathsChanged);
    // The two paths are used only when presetPathsChanged is set, and only after Initialize.
    if (presetPathsChanged) manager->UpdateUserPresetPaths(oldUserPresetPath, newUserPresetPath);
}

// Null detaches the present tree. Attaching the same tree again changes nothing, so no listener is
// added twice. Start must have run, since mStartWhenIdle is used here.
void RWTFrontendMain::AttachBatchTree(BatchUI* tree) {
    if (tree == mBatchTree) return;
    // Keeps the new tree alive while the old one is let go: the broadcast in TerminateBatchTree
    // can run other code before mBatchTree holds its own reference.
    Ptr<BatchUI> const held = tree;
    TerminateBatchTree();
    if (!tree) return;
    mBatchTree = tree;
    tree->SetStartWhenIdleHelper(mStartWhenIdle.get());
    ZKL::StationUtils::AddListener(tree->GetStationID(), this);
    mStartWhenIdle->ListenToStation(tree->GetStationID());
    tree->SetUndoManager(GetUndoManager());
}

void RWTFrontendMain::TerminateBatchTree() {
    if (!mBatchTree) return;
    mBatchTree->SetUndoManager({});
    // Cleared before the broadcast, so a listener that calls GetBatchTree gets null, not the tree
    // that is leaving. When one tree replaces another, the message goes out between the two, with
    // neither attached. A second call returns at the top and broadcasts nothing.
    mBatchTree = nullptr;
    ZKL::StationUtils::BroadcastMessage(mStationID, BatchUISelectionChange{});
}

void RWTFrontendMain::AttachWatchTree(WatchUI* tree) {
    if (tree == mWatchTree) return;
    Ptr<WatchUI> const held = tree;
    TerminateWatchTree();
    if (!tree) return;
    mWatchTree = tree;
    tree->AddListener(this);
    tree->SetUndoManager(GetUndoManager());
}

void RWTFrontendMain::TerminateWatchTree() {
    if (!mWatchTree) return;
    mWatchTree->SetUndoManager({});
    // Has to happen while mWatchTree still points to the tree; afterwards there is no way to reach
    // it from here.
    mWatchTree->RemoveListener(this);
    mWatchTree = nullptr;
    ZKL::StationUtils::BroadcastMessage(mStationID, WatchFolderUISelectionChange{});
}

}  // namespace RWT::Frontend
