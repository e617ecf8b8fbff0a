#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Footage.h"
#include "platform/encoding/IngestGlue/StitchClip.h"
#include "platform/encoding/RWTBatch/MediaCreator.h"
#include "platform/encoding/RWTBatch/Types.h"
#include "platform/media/BE/Serialize.h"
#include "platform/media/MF/BinaryData.h"

namespace RWTBatch {
// Items of a project come over the live link, or the project is read here.
enum GroupSourceKind { kSource_File = 0, kSource_LiveLink = 1, kSource_Stills = 2, kSource_Project = 3 };
struct MediaTypes {
    bool video = false;
    bool audio = false;
};
// "1920x1080, 25 fps, 00:01:12" and "48 kHz, 2 channels"; empty: there is none.
struct MediaDescriptions {
    UTF16String video, audio;
};

// A source with its outputs. Any thread may read and change it; outputs of the queue are taken off on the main thread.
// Written and read whole, with all ids and places.
class IBatchItemGroup : public virtual BE::ISerializeable {
public:
    virtual Guid GetGuid() const = 0;
    // In the queue; taken off: the place that it had.
    virtual unsigned GetIndex() const = 0;
    virtual ImmutableString GetStationID() const = 0;

    virtual unsigned GetItemCount() const = 0;
    // Empty when there is none.
    virtual IBatchItemRef GetItemAt(unsigned index) const = 0;
    virtual IBatchItemRef GetItem(Guid const& item) const = 0;
    // At the end.
    virtual Result AddItem(IBatchItemRef item) = 0;
    virtual Result InsertItem(unsigned index, IBatchItemRef item) = 0;
    // Among the outputs of this group, as IBatch::MoveItemGroups does it with groups.
    virtual void MoveItems(std::vector<NewPlace> const& places) = 0;
    // The group stays in the queue, also without outputs.
    virtual Result RemoveItem(Guid const& item) = 0;
    virtual Result RemoveItemAt(unsigned index) = 0;

    virtual GroupSourceKind GetSourceKind() const = 0;
    // File, first still or project; of a stitched clip its name.
    virtual UTF16String GetSourcePath() const = 0;
    // The same, but of a stitched clip its first file.
    virtual UTF16String GetSourceFile() const = 0;
    // Where the files lie.
    virtual UTF16String GetSourceFolder() const = 0;
    virtual BatchItemGrClientAppType GetClientAppType() const = 0;
    // Before it is queued.
    virtual void SetClientAppType(BatchItemGrClientAppType type) = 0;
    // Never empty.
    virtual Ref<IMediaCreator> GetMediaCreator() const = 0;
    virtual void SetMediaCreator(Ref<IMediaCreator> creator) = 0;
    // Negative: gone or unreadable.
    virtual Result CheckSource() const = 0;
    // Looks at the file again; missing: neither.
    virtual MediaTypes GetMediaTypes() const = 0;
    virtual MediaDescriptions GetMediaDescriptions() const = 0;
    // An image file; empty: none yet. ThumbnailAvailable tells when there is one.
    virtual UTF16String GetThumbnailPath() const = 0;
    // A packet with the source's time code.
    virtual MF::BinaryData GetSourceMetadata() const = 0;

    // Of all outputs: Encoding, Paused, Ready, Done or Skipped, the first that fits. The last two mean that it has
    // ended.
    virtual BatchItemStatusType GetStatus() const = 0;
    // An output has failed.
    virtual bool HasErrors() const = 0;
    // Also while paused.
    virtual bool IsEncoding() const = 0;
    // Closed to edits.
    virtual bool IsEditLocked() const = 0;
    // "H.264, WebM"
    virtual UTF16String GetFormatSummary() const = 0;
    // "2 outputs"
    virtual UTF16String GetOutputSummary() const = 0;
    // Of its row.
    virtual bool GetOpenState() const = 0;
    virtual void SetOpenState(bool open) = 0;

    virtual bool IsStitchClip() const = 0;
    // No output encodes.
    virtual bool IsStitchClipEditable() const = 0;
    virtual RWT::IngestGlue::StitchClip GetStitchClip() const = 0;
    virtual void SetStitchClip(RWT::IngestGlue::StitchClip const& clip) = 0;
    virtual bool GetShowStitchSources() const = 0;
    virtual void SetShowStitchSources(bool show) = 0;

    // Empty: the file is read as it says.
    virtual Ref<EncoderHost::FootageOverrideSettings> GetFootageOverrideSettings() const = 0;
    virtual void SetFootageOverrideSettings(Ref<EncoderHost::FootageOverrideSettings> settings) = 0;
    virtual bool IsSourceSettingsEnabled() const = 0;
    virtual MF::BinaryData GetSourceSettings() const = 0;
    virtual void SetSourceSettings(MF::BinaryData const& settings) = 0;
    // Its files can be copied: not those of a project.
    virtual bool CanIngest() const = 0;
    virtual UTF16String GetIngestLimitationText() const = 0;
};
}  // namespace RWTBatch
