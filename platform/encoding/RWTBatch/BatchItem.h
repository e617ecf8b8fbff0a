#pragma once

#include <cstdint>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Encoder.h"
#include "platform/encoding/EncoderHost/ExporterParams.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/encoding/EncoderHost/ProxyPreset.h"
#include "platform/encoding/RWTBatch/BatchItemInfo.h"
#include "platform/encoding/RWTBatch/PostProcess.h"
#include "platform/encoding/RWTBatch/Types.h"
#include "platform/media/BE/Serialize.h"
#include "platform/media/MF/BinaryData.h"
#include "platform/media/ML/Exporter.h"

namespace RWTBatch {
// What happens to metadata. The options are bits of EncoderHost::MetadataOption; a new output has those that the user
// prefers.
struct MetadataSettings {
    std::uint32_t options = EncoderHost::kMetadata_Embed | EncoderHost::kMetadata_SequenceMarkers;
    UTF16String exportTemplate, preservationRule;
    bool operator==(MetadataSettings const&) const = default;
};

class IBatchItem : public virtual BE::ISerializeable {
public:
    virtual Guid GetGuid() const = 0;
    // in its group; taken off, or in a snapshot: the place that it had
    virtual unsigned GetIndex() const = 0;
    // stays while the output is held, also after its removal
    virtual IBatchItemGroupRef GetItemGroup() const = 0;
    virtual ImmutableString GetStationID() const = 0;

    virtual BatchItemStatusType GetStatus() const = 0;
    // at once, or not at all: read it back
    virtual void SetStatus(BatchItemStatusType status) = 0;
    // to Ready
    virtual void ResetStatus() = 0;
    // neither encoding nor paused nor about to
    virtual bool IsEditable() const = 0;
    // 1: its source is being fetched, right before it begins
    virtual int GetPreEncodingState() const = 0;
    // 0 to 1; -1 unknown
    virtual float GetProgress() const = 0;
    // seconds without pauses; 0: never encoded
    virtual double GetEncodingTime() const = 0;
    // never empty for Failed, app
    virtual UTF16String GetErrorText() const = 0;
    // only copies, or is copying now
    virtual bool IsIngestJob() const = 0;

    // never empty
    virtual Ref<ML::IExporterModule> GetExporter() const = 0;
    // gives it the format's first preset and the file its ending
    virtual Result SetExporter(Ref<ML::IExporterModule> format) = 0;
    // never empty; the output's own copy, the same object each time: rows rename it
    virtual EncoderHost::IPresetRef GetPreset() const = 0;
    // keeps Copy(true); its own object again stays
    virtual Result SetPreset(EncoderHost::IPresetRef preset) = 0;
    // of its format
    virtual std::vector<EncoderHost::ProxyPreset> GetUserPresets() const = 0;
    virtual std::vector<EncoderHost::ProxyPreset> GetSystemPresets() const = 0;
    virtual EncoderHost::EncoderSummary GetSummary() const = 0;

    virtual UTF16String GetOutputPath() const = 0;
    // true: "_1" … when another output has this name; false: exactly so
    virtual void SetOutputPath(UTF16String const& path, bool makeUnique) = 0;
    // without the appended preset name
    virtual UTF16String GetBaseOutputFilePath() const = 0;
    virtual void SetBaseOutputFilePath(UTF16String const& path) = 0;
    // the user agreed to lose the file that is there
    virtual void SetReplaceExisting(bool replace) = 0;
    // only copies: its preset names the folder
    virtual bool IsExcludedFromFolderChange() const = 0;
    // what was written: one file, or many stills
    virtual std::vector<UTF16String> GetOutputFileList() const = 0;
    // where its copies go
    virtual std::vector<UTF16String> GetDestinationFileList() const = 0;

    virtual BatchItemInfo GetItemInfo() const = 0;
    virtual void SetItemInfo(BatchItemInfo const& info) = 0;
    // time code and markers
    virtual MF::BinaryData GetExporterParams() const = 0;
    virtual void SetExporterParams(MF::BinaryData const& params) = 0;
    virtual MF::BinaryData GetOutputMetadata() const = 0;
    virtual void SetOutputMetadata(MF::BinaryData const& packet) = 0;
    // main thread only
    virtual EncoderHost::InternalProperties& GetInternalProperties() = 0;
    virtual MetadataSettings GetMetadataSettings() const = 0;
    virtual void SetMetadataSettings(MetadataSettings const& settings) = 0;

    virtual unsigned GetPostProcessItemCount() const = 0;
    virtual Ref<IPostProcessItem> GetPostProcessItemAt(unsigned index) const = 0;
    virtual void AddPostProcessItem(Ref<IPostProcessItem> step) = 0;
    virtual void RemovePostProcessItem(Ref<IPostProcessItem> step) = 0;
};
}  // namespace RWTBatch
