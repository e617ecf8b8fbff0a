#include "frontend/src/Presets/PresetManager.h"

#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/workspace/ulk/App.h"

namespace RWT::Frontend {
using namespace EncoderHost;

PresetsUIManager::PresetsUIManager(Ptr<ulk::undo::MultiUndoer> undoManager) : mUndoManager(std::move(undoManager)) {
    PresetsUIItem::AllowUpdate();
    if (auto* const app = ulk::app::App::GetApp()) app->GetCommandHandler()->AddAttachment(this);
    InitializeLocalizedSystemFolderNames();
    ZKL::StationUtils::AddListener(ZKL::kStation_AppResume, this);
    ZKL::StationUtils::AddListener(GetPresetManagerStationID(), this);
}

void PresetsUIManager::Initialize(bool skipSavedSystemTree) {
    SetupCommandHandlers();
    mSkipSavedSystemTree = skipSavedSystemTree;
    SetupTreeStructure();
}

PresetsUIManager::~PresetsUIManager() {
    LeaveAllStations();
    if (auto* const app = ulk::app::App::GetApp()) app->GetCommandHandler()->RemoveAttachment(this);
    mReachable.End();
    PresetsUIItem::StopUpdate();
    StopPresetsUpdate();
    SaveTreeStructure();
}

void PresetsUIManager::ListenToMessage(ZKL::Message const& message) {
    if (message.As<PresetListChangedMessage>())
        OnUserPresetListChanged();
    else if (auto const* const replaced = message.As<PresetListChangedMessage_ReplaceUserPreset>())
        OnPresetListReplaceUserPreset(replaced->oldPreset, replaced->newPreset);
    else if (message.As<ZKL::ApplicationResumedMessage>())
        OnApplicationResumed();
}

}  // namespace RWT::Frontend
