#pragma once

#include <memory>
#include <vector>

#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/QueueLock.h"

namespace RWTBatch {
struct GroupState;
class PresetTable;

struct OutputState : LastEncode {
    std::shared_ptr<GroupState> group;
    Guid id;
    ImmutableString station;  // empty until somebody asks for it
    unsigned index = 0;

    BatchItemStatusType status = kStatus_Ready;
    BatchItemStatusType waitedAs = kStatus_Ready;  // what an interrupted encode goes back to
    LastEncode lastBefore;                         // likewise
    bool held = false;                             // skipped for a dialog only; stored as what it waited as
    bool waitsForRoom = false;                     // failed on a full disk, and begins by itself when there is room
    bool fetching = false;                         // its source is being fetched, right before it begins
    bool copying = false;
    float progress = 0;  // of what encodes now

    Ref<ML::IExporterModule> format;
    EncoderHost::IPresetRef preset;
    bool sharesPreset = false;  // with other outputs, until somebody asks for it
    UTF16String path;
    UTF16String basePath;  // without the preset's name; empty: the path itself
    bool nameReserved = false;
    bool replaceExisting = false;

    BatchItemInfo info;
    MF::BinaryData exporterParams, metadata;
    MetadataSettings metadataSettings;
    EncoderHost::InternalProperties internalProperties;
    std::vector<Ref<IPostProcessItem>> steps;
};

class Output final : public IBatchItem {
public:
    explicit Output(std::shared_ptr<GroupState> group);
    // The preset is the output's own from now on.
    Output(std::shared_ptr<GroupState> group, Ref<ML::IExporterModule> format, EncoderHost::IPresetRef preset,
           UTF16String const& path, UTF16String const& basePath);
    ~Output() override;

    // For the rest of the engine, which holds the lock while it uses them.
    OutputState& Locked(QueueLock const&) { return mState; }
    OutputState const& Locked(QueueLock const&) const { return mState; }
    // To the delivery folder; empty without one.
    Ref<IPostProcessItem> FindCopyStep() const;
    // Encoded, and all steps after that are done.
    bool IsFinished(QueueLock const& lock) const;
    // Without what an encode or a dialog makes of it for a while.
    BatchItemStatusType GetLastingStatus(QueueLock const& lock) const;
    // How far its copy is, or its encode.
    void SetProgress(QueueLock const&, float progress);
    // Any status; tells the listeners of the output and of its group.
    void ChangeStatus(QueueLock& lock, BatchItemStatusType status);
    // A name that GenerateAutomaticFileName has reserved takes the place of the old one. It was made from `unnumbered`;
    // empty: it got no number.
    void TakeName(QueueLock& lock, UTF16String const& path, UTF16String const& unnumbered = {});
    // "clip.mp4" of "clip_2.mp4" when the number came from here, so that the next one is "clip_3.mp4". Else the path.
    UTF16String GetUnnumberedPath(QueueLock const&) const;
    // While its output is in the queue, no other one is given this name.
    void ReserveName(QueueLock const&, bool reserve);
    // A copy with the same id and settings, for the group of another state.
    Ref<Output> CopyFor(std::shared_ptr<GroupState> group) const;

    Guid GetGuid() const override;
    unsigned GetIndex() const override;
    IBatchItemGroupRef GetItemGroup() const override;
    ImmutableString GetStationID() const override;

    BatchItemStatusType GetStatus() const override;
    void SetStatus(BatchItemStatusType status) override;
    void ResetStatus() override { SetStatus(kStatus_Ready); }
    EncodeState GetEncodeState() const override;
    void SetEncodeState(EncodeState const& state) override;
    bool IsEditable() const override;
    int GetPreEncodingState() const override;
    float GetProgress() const override;
    double GetEncodingTime() const override;
    UTF16String GetErrorText() const override;
    bool CopiesSource() const override;
    bool IsIngestJob() const override;

    Ref<ML::IExporterModule> GetExporter() const override;
    Result SetExporter(Ref<ML::IExporterModule> format) override;
    EncoderHost::IPresetRef GetPreset() const override;
    Result SetPreset(EncoderHost::IPresetRef preset) override;
    std::vector<EncoderHost::ProxyPreset> GetUserPresets() const override;
    std::vector<EncoderHost::ProxyPreset> GetSystemPresets() const override;
    EncoderHost::EncoderSummary GetSummary() const override;

    UTF16String GetOutputPath() const override;
    UTF16String GetOutputPathWith(EncoderHost::IPresetRef preset) const override;
    void SetOutputPath(UTF16String const& path, bool makeUnique) override;
    UTF16String GetBaseOutputFilePath() const override;
    void SetBaseOutputFilePath(UTF16String const& path) override;
    void SetReplaceExisting(bool replace) override;
    bool GetReplaceExisting() const override;
    bool IsExcludedFromFolderChange() const override;
    std::vector<UTF16String> GetOutputFileList() const override;
    std::vector<UTF16String> GetDestinationFileList() const override;

    BatchItemInfo GetItemInfo() const override;
    void SetItemInfo(BatchItemInfo const& info) override;
    MF::BinaryData GetExporterParams() const override;
    void SetExporterParams(MF::BinaryData const& params) override;
    MF::BinaryData GetOutputMetadata() const override;
    void SetOutputMetadata(MF::BinaryData const& packet) override;
    EncoderHost::InternalProperties& GetInternalProperties() override { return mState.internalProperties; }
    MetadataSettings GetMetadataSettings() const override;
    void SetMetadataSettings(MetadataSettings const& settings) override;

    unsigned GetPostProcessItemCount() const override;
    Ref<IPostProcessItem> GetPostProcessItemAt(unsigned index) const override;
    void AddPostProcessItem(Ref<IPostProcessItem> step) override;
    void RemovePostProcessItem(Ref<IPostProcessItem> step) override;

    // Whole, or with presets out of a table that many outputs share.
    void Store(BE::DataWriter writer, PresetTable* presets) const;
    // False: it cannot be read.
    bool Restore(BE::DataReader const& reader, PresetTable const* presets);
    void SerializeOut(BE::DataWriter& writer) const override;
    void SerializeIn(unsigned version, BE::DataReader& reader) override;
    unsigned GetVersion() const override { return 1; }
    Guid GetClassID() const override;
    ImmutableString GetClassName() const override;

private:
    struct Name {
        UTF16String path, base;
    };
    // Nobody has looked yet whether the path is free.
    Name GetNameWith(Ref<ML::IExporterModule> const& format, EncoderHost::IPreset const& preset) const;
    UTF16String ReserveFreeName(UTF16String const& path) const;
    Result Change(Ref<ML::IExporterModule> format, EncoderHost::IPresetRef preset);
    void FollowDeliveryFolder(QueueLock& lock);
    bool HasDetails() const;
    void StoreDetails(BE::DataWriter writer) const;
    void RestoreDetails(QueueLock const& lock, BE::DataReader const& reader);
    void RestoreStep(QueueLock const& lock, Ref<IPostProcessItem> const& step, BE::DataReader const& reader);

    OutputState mState;
};

// "H.264, WebM" and "2 outputs", for the rows of sources and watch folders.
UTF16String SummarizeFormats(std::vector<Ref<ML::IExporterModule>> const& formats);
UTF16String SummarizeOutputs(std::size_t count);

bool Belongs(EncoderHost::IPresetRef const& preset, Ref<ML::IExporterModule> const& format);

// What a result of this plain name is called while that is free: with the name of its preset, where the user wants
// that.
UTF16String GetWantedPath(UTF16String const& basePath, EncoderHost::IPresetRef const& preset);
// The name that an output of this group gets when nobody chose one. It is reserved.
UTF16String MakeOutputPath(IBatchItemGroup const& group, Ref<ML::IExporterModule> format,
                           EncoderHost::IPresetRef preset, UTF16String& basePath);
}  // namespace RWTBatch
