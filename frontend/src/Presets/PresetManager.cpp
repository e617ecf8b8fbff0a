/*
 * Connects the manager of the preset rows with the program. The constructor joins the command
 * handler and the message stations, Initialize then sets up commands and tree, and ListenToMessage
 * passes preset changes and the program's return to their handlers. The destructor undoes the
 * connections and saves the tree.
 */
#include "frontend/src/Presets/PresetManager.h"

#include "frontend/src/Presets/PresetPopulation.h"
#include "frontend/src/Presets/PresetTreeFile.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/workspace/ulk/App.h"

namespace RWT::Frontend {
using namespace EncoderHost;

PresetsUIManager::PresetsUIManager(Ptr<ulk::undo::MultiUndoer> undoManager)
    : mUndoManager(std::move(undoManager)),
      mTreeFile(std::make_unique<PresetTreeFile>(*this)),
      mPopulation(std::make_unique<PresetPopulation>(*this)) {
    PresetsUIItem::AllowUpdate();
    if (auto* const app = ulk::app::App::GetApp()) app->GetCommandHandler()->AddAttachment(this);
    InitializeLocalizedSystemFolderNames();
    ZKL::StationUtils::AddListener(ZKL::kStation_AppResume, this);
    ZKL::StationUtils::AddListener(GetPresetManagerStationID(), this);
}

void PresetsUIManager::Initialize(bool skipSavedSystemTree) {
    SetupCommandHandlers();
    // Has to come before the tree is set up, or the choice would be too late.
    if (skipSavedSystemTree) mTreeFile->SkipSystemRows();
    SetupTreeStructure();
}

PresetsUIManager::~PresetsUIManager() {
    // Goes first, so that no message arrives during the teardown.
    LeaveAllStations();
    if (auto* const app = ulk::app::App::GetApp()) app->GetCommandHandler()->RemoveAttachment(this);
    PresetsUIItem::StopUpdate();
    // The worker that adds rows must stop before the tree is saved.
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
