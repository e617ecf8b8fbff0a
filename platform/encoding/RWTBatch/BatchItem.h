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
    // A queue file that says nothing of them means these.
    std::uint32_t options = EncoderHost::kMetadata_Embed | EncoderHost::kMetadata_SequenceMarkers;
    UTF16String exportTemplate, preservationRule;
    bool operator==(MetadataSettings const&) const = default;
};

// How the last encode of an output ended.
struct LastEncode {
    BatchItemStatusType result = kStatus_Ready;  // Ready: there was none
    double encodingTime = 0;
    UTF16String errorText;
    std::vector<UTF16String> writtenFiles;
    std::vector<UTF16String> copiedFiles;  // copies of the source that were made before the encode
    bool operator==(LastEncode const&) const = default;
};

// How far an output has come with the settings that it has.
struct EncodeState {
    BatchItemStatusType status = kStatus_Ready;
    LastEncode last;                 // a reset output keeps it, in case the reset is taken back
    Ref<IPostProcessItem> delivery;  // of that encode; empty: there is none yet
};

// An output of a source. Any thread may read and change it. What encodes keeps its format, preset and path.
class IBatchItem : public virtual BE::ISerializeable {
public:
    virtual Guid GetGuid() const = 0;
    // In its group; taken off, or in a snapshot: the place that it had.
    virtual unsigned GetIndex() const = 0;
    // Also after its removal.
    virtual IBatchItemGroupRef GetItemGroup() const = 0;
    virtual ImmutableString GetStationID() const = 0;

    virtual BatchItemStatusType GetStatus() const = 0;
    // At once, or not at all: read it back. Encoding and Paused belong to the encoder.
    virtual void SetStatus(BatchItemStatusType status) = 0;
    // To Ready.
    virtual void ResetStatus() = 0;
    // Whoever changes the settings and gives them back carries this along. While it encodes: what it goes back to when
    // it is interrupted.
    virtual EncodeState GetEncodeState() const = 0;
    // Not while it encodes.
    virtual void SetEncodeState(EncodeState const& state) = 0;
    // Neither encoding nor paused nor about to.
    virtual bool IsEditable() const = 0;
    // 1: its source is being fetched, right before it begins.
    virtual int GetPreEncodingState() const = 0;
    // 0 to 1. Where the source is copied and then encoded, each of the two is half of it.
    virtual float GetProgress() const = 0;
    // Seconds without pauses; 0: never encoded.
    virtual double GetEncodingTime() const = 0;
    // Never empty for a failure.
    virtual UTF16String GetErrorText() const = 0;
    // Its preset copies the files of the source, and this source has files that can be copied.
    virtual bool CopiesSource() const = 0;
    // Only copies its source, or is copying it now.
    virtual bool IsIngestJob() const = 0;

    // Never empty.
    virtual Ref<ML::IExporterModule> GetExporter() const = 0;
    // Gives it the format's first preset, and the file its ending.
    virtual Result SetExporter(Ref<ML::IExporterModule> format) = 0;
    // The output's own copy, the same object each time: rows rename it.
    virtual EncoderHost::IPresetRef GetPreset() const = 0;
    // Keeps a copy; its own object again stays.
    virtual Result SetPreset(EncoderHost::IPresetRef preset) = 0;
    // Those of its format, without ingest presets.
    virtual std::vector<EncoderHost::ProxyPreset> GetUserPresets() const = 0;
    virtual std::vector<EncoderHost::ProxyPreset> GetSystemPresets() const = 0;
    virtual EncoderHost::EncoderSummary GetSummary() const = 0;

    virtual UTF16String GetOutputPath() const = 0;
    // Where it would write if it got this preset, which may be one of another format.
    virtual UTF16String GetOutputPathWith(EncoderHost::IPresetRef preset) const = 0;
    // Unique: "_1" and so on when the name is taken. Else exactly so; the encoder looks again before it begins.
    virtual void SetOutputPath(UTF16String const& path, bool makeUnique) = 0;
    // Without the appended name of the preset.
    virtual UTF16String GetBaseOutputFilePath() const = 0;
    virtual void SetBaseOutputFilePath(UTF16String const& path) = 0;
    // The user agreed to lose the file that is there. The result that takes its place ends that.
    virtual void SetReplaceExisting(bool replace) = 0;
    virtual bool GetReplaceExisting() const = 0;
    // It only copies: its preset names the folder.
    virtual bool IsExcludedFromFolderChange() const = 0;
    // What was written: one file, or many stills.
    virtual std::vector<UTF16String> GetOutputFileList() const = 0;
    // Where the copies of its source go.
    virtual std::vector<UTF16String> GetDestinationFileList() const = 0;

    virtual BatchItemInfo GetItemInfo() const = 0;
    virtual void SetItemInfo(BatchItemInfo const& info) = 0;
    // Time code and markers.
    virtual MF::BinaryData GetExporterParams() const = 0;
    virtual void SetExporterParams(MF::BinaryData const& params) = 0;
    virtual MF::BinaryData GetOutputMetadata() const = 0;
    virtual void SetOutputMetadata(MF::BinaryData const& packet) = 0;
    // Main thread only.
    virtual EncoderHost::InternalProperties& GetInternalProperties() = 0;
    virtual MetadataSettings GetMetadataSettings() const = 0;
    virtual void SetMetadataSettings(MetadataSettings const& settings) = 0;

    virtual unsigned GetPostProcessItemCount() const = 0;
    virtual Ref<IPostProcessItem> GetPostProcessItemAt(unsigned index) const = 0;
    virtual void AddPostProcessItem(Ref<IPostProcessItem> step) = 0;
    virtual void RemovePostProcessItem(Ref<IPostProcessItem> step) = 0;
};
}  // namespace RWTBatch
