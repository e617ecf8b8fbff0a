#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Footage.h"
#include "platform/encoding/IngestGlue/StitchClip.h"
#include "platform/encoding/RWTBatch/MediaCreator.h"
#include "platform/encoding/RWTBatch/Types.h"
#include "platform/media/BE/Serialize.h"
#include "platform/media/MF/BinaryData.h"

namespace RWTBatch {
// 1 and 3: an item of a project
enum GroupSourceKind { kSource_File = 0, kSource_LiveLink = 1, kSource_Stills = 2, kSource_Project = 3 };
struct MediaTypes {
    bool video = false, audio = false;
};
// "1920x1080, 25 fps, 00:01:12", "48 kHz, 2 channels"; empty: none
struct MediaDescriptions {
    UTF16String video, audio;
};

// written and read whole, with all ids and places
class IBatchItemGroup : public virtual BE::ISerializeable {
public:
    virtual Guid GetGuid() const = 0;
    // in the queue; taken off: the place that it had
    virtual unsigned GetIndex() const = 0;
    virtual ImmutableString GetStationID() const = 0;

    virtual unsigned GetItemCount() const = 0;
    // empty when there is none
    virtual IBatchItemRef GetItemAt(unsigned index) const = 0;
    virtual IBatchItemRef GetItem(Guid const& item) const = 0;
    // at the end
    virtual Result AddItem(IBatchItemRef item) = 0;
    // past the end: at the end
    virtual Result InsertItem(unsigned index, IBatchItemRef item) = 0;
    // the group stays, also without outputs: 3.201 puts them back
    virtual Result RemoveItem(Guid const& item) = 0;
    virtual Result RemoveItemAt(unsigned index) = 0;

    virtual GroupSourceKind GetSourceKind() const = 0;
    // file, first still, project; of a stitched clip its display name
    virtual UTF16String GetSourcePath() const = 0;
    // where the files lie
    virtual UTF16String GetSourceFolder() const = 0;
    virtual BatchItemGrClientAppType GetClientAppType() const = 0;
    // before it is queued: RWTWatchFolder, services
    virtual void SetClientAppType(BatchItemGrClientAppType type) = 0;
    // never empty here
    virtual Ref<IMediaCreator> GetMediaCreator() const = 0;
    // services: the group comes over the live link from now on
    virtual void SetMediaCreator(Ref<IMediaCreator> creator) = 0;
    // negative: gone or unreadable
    virtual Result CheckSource() const = 0;
    // looks at the file again; missing: neither
    virtual MediaTypes GetMediaTypes() const = 0;
    virtual MediaDescriptions GetMediaDescriptions() const = 0;
    // an image file; empty: none yet
    virtual UTF16String GetThumbnailPath() const = 0;
    // a packet with the source's time code
    virtual MF::BinaryData GetSourceMetadata() const = 0;

    // of all outputs, 0 to 5; see Behaviour
    virtual BatchItemStatusType GetStatus() const = 0;
    // an output failed
    virtual bool HasErrors() const = 0;
    // also while paused
    virtual bool IsEncoding() const = 0;
    // closed to edits: false for all that we make
    virtual bool IsEditLocked() const = 0;
    // "H.264, WebM"
    virtual UTF16String GetFormatSummary() const = 0;
    // "2 outputs"
    virtual UTF16String GetOutputSummary() const = 0;
    // of its row; kept with the group
    virtual bool GetOpenState() const = 0;
    virtual void SetOpenState(bool open) = 0;

    virtual bool IsStitchClip() const = 0;
    // no output encodes
    virtual bool IsStitchClipEditable() const = 0;
    virtual RWT::IngestGlue::StitchClip GetStitchClip() const = 0;
    virtual void SetStitchClip(RWT::IngestGlue::StitchClip const& clip) = 0;
    virtual bool GetShowStitchSources() const = 0;
    virtual void SetShowStitchSources(bool show) = 0;

    // empty: none
    virtual Ref<EncoderHost::FootageOverrideSettings> GetFootageOverrideSettings() const = 0;
    virtual void SetFootageOverrideSettings(Ref<EncoderHost::FootageOverrideSettings> settings) = 0;
    // IMediaInfo::hasSourceSettings
    virtual bool IsSourceSettingsEnabled() const = 0;
    virtual void SetSourceSettings(MF::BinaryData const& settings) = 0;
    // its files can be copied: not those of a project
    virtual bool CanIngest() const = 0;
    virtual UTF16String GetIngestLimitationText() const = 0;
};
}  // namespace RWTBatch
