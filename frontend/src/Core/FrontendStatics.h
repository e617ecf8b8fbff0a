#pragma once

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Panels/EncodeUIManager.h"
#include "frontend/src/Panels/InspectorPanelController.h"
#include "frontend/src/Panels/MediaBrowserUIManager.h"
#include "frontend/src/Presets/PresetManager.h"
#include "platform/workspace/ulk/Undo.h"

namespace RWT::Frontend {

// What the frontend object makes and the accessors of Frontend.h hand out.
struct FrontendStatics {
    Ptr<ulk::undo::MultiUndoer> undoManager;
    Ptr<PresetsUIManager> presetsManager;
    Ptr<EncodeUIManager> encodeManager;
    Ptr<InspectorUIManager> inspectorManager;
    Ptr<MediaBrowserUIManager> mediaBrowserManager;
    Ref<RWTWatchFolder::IWatchFolderManager> watchFolderManager;
    // A step of the frontend's end met an engine that is gone.
    bool endFailed = false;
};
FrontendStatics& GetStatics();

// The pictures go together, since one part points to the other.
void ReleaseImages();

}  // namespace RWT::Frontend
