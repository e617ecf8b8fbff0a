#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/encoding/EncoderHost/ExporterParams.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemInfo.h"
#include "platform/media/BE/Sequence.h"
#include "platform/media/MF/BinaryData.h"
#include "platform/media/ShortNames.h"
#include "platform/services/RWTUI/PresetType.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"

// "5A876C53-0D9A-49d0-8D50-7CB5CEBD890C"
extern Guid const kRWTSettingsUIClassID;

namespace RWT {
// What the dialog shows, and what it gives back. Only an accepted run changes it.
struct ExportSettings {
    // never changed itself; see Behaviour for what comes back
    Ref<EncoderHost::IPreset> preset;
    PresetType presetType = kPresetType_None;
    enum Use { kOutput, kWatchFolder, kPreset } use = kOutput;
    // kPreset: the name field; may come back empty
    UTF16String presetName;

    // All below for kOutput only.
    // shown, played, marked
    BE::ISequenceRef source;
    TimeDisplay timeDisplay = qelmediatypes::kTimeDisplay_2997Drop;
    // the range kind and the custom range come back, the rest as it was
    RWTBatch::BatchItemInfo info;
    MF::BinaryData exporterParams;
    // out: those of exporterParams
    std::vector<EncoderHost::CuePoint> cuePoints;
    // the output's packet
    MF::BinaryData metadata;
    RWTBatch::MetadataSettings metadataSettings;
    UTF16String outputPath;
    // as in DisplaySaveAsDialog
    bool replaceExisting = false;
    // then the output's name stays hidden
    bool severalOutputs = false;
};

// one run, then drop it
class IRWTSettingsDlg : public virtual ZKL::ZKLUnknown {
public:
    // 0 accepted, 1 cancelled; negative: cannot run, the preset's format is not there
    virtual int RunModal(UI_Node* owner, UTF16String const& title, ExportSettings& settings) = 0;
};
}  // namespace RWT
