#pragma once

#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/encoding/EncoderHost/ExporterParams.h"
#include "platform/encoding/EncoderHost/Footage.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemInfo.h"
#include "platform/media/BE/Sequence.h"
#include "platform/media/MF/BinaryData.h"
#include "platform/media/ShortNames.h"
#include "platform/services/RWTUI/PresetType.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"

// The class of the dialog: 5A876C53-0D9A-49d0-8D50-7CB5CEBD890C.
extern Guid const kRWTSettingsUIClassID;

namespace RWT {
// What the dialog shows, and what it gives back. Only an accepted run changes it.
struct ExportSettings {
    // Never changed itself. The same object comes back when the user changed nothing, another preset when he picked
    // one, and a changed copy with an id of its own otherwise; so a new id means a change, and undo can keep the old
    // object.
    Ref<EncoderHost::IPreset> preset;
    PresetType presetType = kPresetType_None;
    // A preset of the system can only be looked at when it is the dialog's subject.
    enum Use { kOutput, kWatchFolder, kPreset } use = kOutput;
    // Only for kPreset. It may come back empty.
    UTF16String presetName;

    // All below is for kOutput only.
    // What the player of the dialog shows.
    BE::ISequenceRef source;
    // The files of a project cannot be copied, whatever its preset says.
    bool canCopySource = true;
    // How the user wants it to be read; may be empty.
    Ref<EncoderHost::FootageOverrideSettings> footage;
    TimeDisplay timeDisplay = qelmediatypes::kTimeDisplay_2997Drop;
    // Only the kind of the range and the custom range can change.
    RWTBatch::BatchItemInfo info;
    MF::BinaryData exporterParams;
    // Those that the user has set here. None: the chapters follow the markers of the source.
    std::vector<EncoderHost::CuePoint> cuePoints;
    // The output's own metadata; empty until somebody edits it. Then the film has those of the source.
    MF::BinaryData metadata, sourceMetadata;
    RWTBatch::MetadataSettings metadataSettings;
    UTF16String outputPath;
    // What becomes of it with another preset. None: it only gets the ending of the format.
    std::function<UTF16String(Ref<EncoderHost::IPreset> const&)> getOutputPathWith;
    // The user agreed to lose the file that is there.
    bool replaceExisting = false;
    // Then there is no single name to show or to change.
    bool severalOutputs = false;
    // Then there is no stretch either: it means something in its own source only.
    bool severalSources = false;
};

// Good for one run.
class IRWTSettingsDlg : public virtual ZKL::ZKLUnknown {
public:
    // 0 when the user accepted, 1 when he cancelled. Negative when the format of the preset is not there.
    virtual int RunModal(UI_Node* owner, UTF16String const& title, ExportSettings& settings) = 0;
};
}  // namespace RWT
