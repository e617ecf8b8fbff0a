#pragma once

#include <memory>
#include <vector>

#include "platform/core/qelcore/FileCare.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/RWTBatch/BatchItemInfo.h"
#include "platform/encoding/RWTBatch/Output.h"
#include "platform/encoding/RWTBatch/QueueLock.h"

namespace RWTBatch {
class Group;

using qelcore::filesupport::FileStamp;

// Negative: gone, or not to be read.
Result CheckFile(UTF16String const& path);

// What a group knows, apart from its outputs. They hold it too, and so can always give their group.
struct GroupState {
    Guid id;
    ImmutableString station;  // empty until somebody asks for it
    Group* object = nullptr;  // null while nobody holds the group

    bool queued = false;
    bool announced = false;  // listeners know it; a group without outputs is not announced
    bool hadPlace = false;   // it was in the queue, at `index`
    unsigned index = 0;

    Ref<IMediaCreator> creator;
    UTF16String project;  // path of the project; empty for files, stills and clips
    BatchItemGrClientAppType client = kClient_None;
    TimeRange range;  // the stretch that was asked for when the source was added; its outputs take it over
    MF::BinaryData settings;
    Ref<EncoderHost::FootageOverrideSettings> footage;

    // As read last, when the file was like `stamp`. After a restart only what rows show is left of it; who needs more
    // asks the creator.
    BE::IMediaInfoRef info;
    FileStamp stamp;

    bool arrives = false;       // its file is still being written: nothing encodes it before the watch folder says so
    bool lacksOutputs = false;  // some that were stored could not be read
    bool open = true, showFiles = false, editLocked = false, thumbnailAsked = false;
};
using GroupStateRef = std::shared_ptr<GroupState>;

class Group final : public IBatchItemGroup {
public:
    explicit Group(GroupStateRef state);
    ~Group() override;
    // The group of this state: the one that somebody holds, else a new one, without the outputs that have gone.
    static IBatchItemGroupRef Of(GroupStateRef const& state);

    // For the rest of the engine, which holds the lock while it uses them.
    GroupState& Locked(QueueLock const&) const { return *mState; }
    std::vector<Ref<Output>>& Outputs(QueueLock const&) { return mOutputs; }
    void Renumber(QueueLock const&);
    GroupStateRef const& GetState() const { return mState; }
    // Reads the source anew when its file has changed. Negative: it cannot be read.
    Result Refresh() const;
    // Some of its outputs do not wait any more.
    bool HasBegun() const;
    // What it has read last, without the number of the file: some drives give it another one each time.
    FileStamp GetFilm() const;
    // In a watched folder a row reads whatever has its name until one of its outputs is made. Then it belongs to that
    // film, and the next one of this name has a row of its own.
    bool MayRead(FileStamp const& film) const;
    // An encode can begin before the watch folder has found that another film lies under the name. The row then takes
    // that one up by itself. False: it may not, or outputs that have failed would be left out, so the encode fails, and
    // the watch folder gives the film to a row as a whole.
    bool Claim(FileStamp const& film);
    BE::IMediaInfoRef GetInfo() const;
    void SetInfo(BE::IMediaInfoRef info);

    Guid GetGuid() const override;
    unsigned GetIndex() const override;
    ImmutableString GetStationID() const override;

    unsigned GetItemCount() const override;
    IBatchItemRef GetItemAt(unsigned index) const override;
    IBatchItemRef GetItem(Guid const& item) const override;
    Result AddItem(IBatchItemRef item) override;
    Result InsertItem(unsigned index, IBatchItemRef item) override;
    void MoveItems(std::vector<NewPlace> const& places) override;
    Result RemoveItem(Guid const& item) override;
    Result RemoveItemAt(unsigned index) override;

    GroupSourceKind GetSourceKind() const override;
    UTF16String GetSourcePath() const override;
    UTF16String GetSourceFile() const override;
    UTF16String GetSourceFolder() const override;
    BatchItemGrClientAppType GetClientAppType() const override;
    void SetClientAppType(BatchItemGrClientAppType type) override;
    Ref<IMediaCreator> GetMediaCreator() const override;
    void SetMediaCreator(Ref<IMediaCreator> creator) override;
    Result CheckSource() const override;
    MediaTypes GetMediaTypes() const override;
    MediaDescriptions GetMediaDescriptions() const override;
    UTF16String GetThumbnailPath() const override;
    MF::BinaryData GetSourceMetadata() const override;

    BatchItemStatusType GetStatus() const override;
    bool HasErrors() const override;
    bool IsEncoding() const override;
    bool IsEditLocked() const override;
    UTF16String GetFormatSummary() const override;
    UTF16String GetOutputSummary() const override;
    bool GetOpenState() const override;
    void SetOpenState(bool open) override;

    bool IsStitchClip() const override;
    bool IsStitchClipEditable() const override;
    RWT::IngestGlue::StitchClip GetStitchClip() const override;
    void SetStitchClip(RWT::IngestGlue::StitchClip const& clip) override;
    bool GetShowStitchSources() const override;
    void SetShowStitchSources(bool show) override;

    Ref<EncoderHost::FootageOverrideSettings> GetFootageOverrideSettings() const override;
    void SetFootageOverrideSettings(Ref<EncoderHost::FootageOverrideSettings> settings) override;
    bool IsSourceSettingsEnabled() const override;
    MF::BinaryData GetSourceSettings() const override;
    void SetSourceSettings(MF::BinaryData const& settings) override;
    bool CanIngest() const override;
    UTF16String GetIngestLimitationText() const override;

    // Whole, or with presets out of a table that many outputs share.
    void Store(BE::DataWriter& writer, PresetTable* presets) const;
    void Restore(BE::DataReader const& reader, PresetTable const* presets);
    void SerializeOut(BE::DataWriter& writer) const override;
    void SerializeIn(unsigned version, BE::DataReader& reader) override;
    unsigned GetVersion() const override { return 1; }
    Guid GetClassID() const override;
    ImmutableString GetClassName() const override;

private:
    Ref<Output> Find(QueueLock const&, Guid const& item) const;

    GroupStateRef const mState;
    std::vector<Ref<Output>> mOutputs;
};
}  // namespace RWTBatch
