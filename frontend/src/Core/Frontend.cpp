#include "frontend/src/Core/Frontend.h"

#include <memory>

#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/FrontendStatics.h"
#include "frontend/src/Import/NativeProjectLoad.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Queue/QueueTree.h"
#include "frontend/src/WatchFolders/WatchTree.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/RWTBatch/Projects.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/workspace/UIF/ColorManager.h"
#include "svgrdx/SVGRDXHandler.h"

namespace RWT::Frontend {
namespace {
Ref<RWTFrontendMain> sFrontendMain;
std::unique_ptr<ResourceManager> sResourceMgr;
std::unique_ptr<qelui::utility::SketchlingImageResourceCache> sImageCache;
std::unique_ptr<qelui::utility::ImageProvider> sImageProvider;
}  // namespace

FrontendStatics& GetStatics() {
    static FrontendStatics statics;
    return statics;
}

void ReleaseImages() {
    sImageProvider.reset();
    sImageCache.reset();
}

void InitializeStaticFunctionHelpers() { RWTBatch::InstallNativeProjectLoadCallback(LoadNativeProjectCallback); }

Ref<IRWTFrontend> InitializeRWTFrontend(bool presetPathsChanged, UTF16String const& oldUserPresetPath,
                                        UTF16String const& newUserPresetPath) {
    qelui::ui::UI_NodeManager::Get()->SetSVGHandler(svgrdx::RDXSVGHandler::Create(false));
    sFrontendMain = ZKL::SingletonSupport<RWTFrontendMain>::CreateClassRef();
    if (sFrontendMain) {
        sFrontendMain->InitPresetManager(presetPathsChanged, oldUserPresetPath, newUserPresetPath);
        RWTFrontendMain::SetupScriptLayer();
    }
    UIF::ColorManager::Initialize();
    return GetFrontendMain();
}

void TerminateRWTFrontend() {
    if (auto* const presets = GetPresetsUIManager()) presets->StopPresetsUpdate();
    // Whoever still holds the frontend keeps it alive; its own end is guarded step by step.
    sFrontendMain = {};
    svgrdx::RDXSVGHandler::Terminate();
    GetStatics().undoManager = nullptr;
    sResourceMgr.reset();
    if (std::exchange(GetStatics().endFailed, false)) throw ZKL::NullInterfaceException();
}

Ref<IRWTFrontend> GetFrontendMain() { return sFrontendMain; }

ResourceManager* GetFrontendResMgr() {
    if (!sResourceMgr)
        sResourceMgr = std::make_unique<ResourceManager>(qelcore::filesupport::commondirs::ResourcesDir());
    return sResourceMgr.get();
}

qelui::utility::SketchlingImageResourceCache* GetSketchlingCache() {
    if (!sImageCache) sImageCache = std::make_unique<qelui::utility::SketchlingImageResourceCache>();
    return sImageCache.get();
}

qelui::utility::ImageProvider* GetImageProvider() {
    if (!sImageProvider)
        sImageProvider = std::make_unique<qelui::utility::ImageProvider>(GetFrontendResMgr(), GetSketchlingCache());
    return sImageProvider.get();
}

Ref<RWTWatchFolder::IWatchFolderManager> GetWatchFolderManagerRef() { return GetStatics().watchFolderManager; }
PresetsUIManager* GetPresetsUIManager() { return GetStatics().presetsManager.get(); }
EncodeUIManager* GetEncodeUIManager() { return GetStatics().encodeManager.get(); }
InspectorUIManager* GetInspectorUIManager() { return GetStatics().inspectorManager.get(); }
MediaBrowserUIManager* GetMediaBrowserUIManager() { return GetStatics().mediaBrowserManager.get(); }
ulk::undo::MultiUndoer* GetUndoManager() { return GetStatics().undoManager.get(); }

void SetBatchTree(BatchUI* tree) {
    if (sFrontendMain) sFrontendMain->AttachBatchTree(tree);
}

void SetWatchTree(WatchUI* tree) {
    if (sFrontendMain) sFrontendMain->AttachWatchTree(tree);
}

}  // namespace RWT::Frontend
