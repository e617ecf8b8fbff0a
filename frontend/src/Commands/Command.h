#pragma once

#include <string>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/encoding/EncoderHost/ProxyPreset.h"
#include "platform/encoding/RWTBatch/Types.h"
#include "platform/media/ML/Exporter.h"

namespace RWT {
class PresetChoice;
}

namespace RWT::Frontend {

// Names an entry of the queue, whatever happens to its row. A null item stands for the whole source.
struct ItemIDInfo {
    Guid groupGUID;
    Guid itemGUID;
    bool operator==(ItemIDInfo const&) const = default;
};

// One change that the user makes. Posted to the undo manager (Undo.h), it is taken back and made again. What a menu
// entry or a key does stands in the table of FrontendCommands.cpp; the GetCommandId of a command only names the entry.
class Command : public virtual RefCountedObject {
public:
    virtual Result Execute() = 0;
    virtual Result RevertAction() { return ZKL::kResult_OK; }
    // Whether undo or redo may come while the queue encodes.
    virtual bool IsCurrentlyUndoable() { return false; }
    virtual bool IsCurrentlyRedoable() { return false; }

    // The output that an entry names; empty when it has left the queue.
    static RWTBatch::IBatchItemRef FindOutput(ItemIDInfo const& entry);
    // Also while paused, and while its source is being fetched for that.
    static bool IsAnyEncoding(std::vector<ItemIDInfo> const& entries);

    // The preset with this id and its format; both empty when there is none.
    static EncoderHost::IPresetRef GetPreset(Guid const& id, ML::IExporterModuleRef& exporter);
    static EncoderHost::IPresetRef GetPreset(Guid const& id);
    // Appends what is found to two lists that stay parallel.
    static void GetPresets(std::vector<Guid> const& ids, std::vector<EncoderHost::IPresetRef>& presets,
                           std::vector<ML::IExporterModuleRef>& exporters);
    // Whether every preset has a format here.
    static bool CheckForExporters(std::vector<Guid> const& ids, bool showError);
    // Whether one of them only copies files.
    static bool CheckForIngestPreset(std::vector<Guid> const& ids, bool showError);
    // False: the preset only copies files, and this source has none that could be copied. One that also encodes is
    // taken with a warning.
    static bool CanTakePreset(RWTBatch::IBatchItemGroup const& group, EncoderHost::IPreset const& preset,
                              bool showMessages);
    // Whether each of the sources can take each of the presets. Ids and entries that are gone count for nothing.
    static bool CheckForIncompatiblePresets(std::vector<RWTBatch::IBatchItemGroupRef> const& groups,
                                            std::vector<Guid> const& presets, bool showMessages);
    static bool CheckForIncompatiblePresets(std::vector<ItemIDInfo> const& entries, std::vector<Guid> const& presets,
                                            bool showMessages);
    static bool CheckForIncompatiblePreset(std::vector<ItemIDInfo> const& entries, EncoderHost::IPresetRef preset,
                                           bool showMessages);
    // The user has chosen the preset of this output, so the next source gets it too. Settings that he has changed by
    // hand were meant for one film.
    static void RememberLastUsed(ItemIDInfo const& entry);
    // What was used last. Empty when that preset is gone: ask again with ignorePreferences.
    static EncoderHost::IPresetRef GetDefaultPreset(ML::IExporterModuleRef& exporter, bool forWatchFolder,
                                                    bool ignorePreferences);
    // For an output whose preset is gone: the first one that it could have, or else the default.
    static EncoderHost::IPresetRef GetPresetInPlaceOf(PresetChoice const& gone, ML::IExporterModuleRef& exporter,
                                                      bool forWatchFolder);
    static bool GetDefaultIngestPreset(EncoderHost::ProxyPreset& preset);
    static bool IsProject(UTF16String const& path, RWTBatch::BatchItemGrClientAppType& type);

    // A whole source with its outputs as a text, so that undo can bring it back.
    static Result WriteBatchItemGroupToString(RWTBatch::IBatchItemGroupRef group, UTF8String& xml);
    static RWTBatch::IBatchItemGroupRef ReadBatchItemGroupFromString(UTF8String const& xml);
};

}  // namespace RWT::Frontend
