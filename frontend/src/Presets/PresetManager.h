#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/workspace/ulk/Undo.h"

namespace RWT::Frontend {

// The presets as the program offers them. Choosing one when nothing else names it needs no manager.
class PresetsUIManager : public virtual RefCountedObject {
public:
    explicit PresetsUIManager(Ptr<ulk::undo::MultiUndoer> undoManager) : mUndoManager(std::move(undoManager)) {}

    Ptr<ulk::undo::MultiUndoer> GetUndoManager() const { return mUndoManager; }

    // What the user chose last, else the built-in default. Empty only without any preset.
    static EncoderHost::IPresetRef GetLastQueuePreset();
    static EncoderHost::IPresetRef GetLastWatchFolderPreset();
    static EncoderHost::IPresetRef GetLastIngestPreset();
    static EncoderHost::IPresetRef GetDefaultPreset(bool ingest);
    static EncoderHost::IPresetRef GetDefaultBuildInPreset();
    // Throws NullInterfaceException without any preset.
    static Guid GetDefaultPresetID();

private:
    Ptr<ulk::undo::MultiUndoer> mUndoManager;
};

}  // namespace RWT::Frontend
