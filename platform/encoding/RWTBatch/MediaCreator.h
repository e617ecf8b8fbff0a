#pragma once

#include "platform/core/ShortNames.h"
#include "platform/media/BE/MediaInfo.h"
#include "platform/media/BE/Sequence.h"
#include "platform/media/BE/Serialize.h"
#include "platform/media/MF/BinaryData.h"
#include "platform/media/ShortNames.h"

namespace RWTBatch {
enum MediaCreatorType { kCreator_File = 0, kCreator_LiveLink = 1, kCreator_Project = 3 };

// Where a group gets its media from. It is stored with its group and may be shared by copies of the group.
class IMediaCreator : public virtual BE::ISerializeable {
public:
    virtual MediaCreatorType GetMediaCreatorType() const = 0;
    // Name of the sequence, or the file's title; outputs are named after it.
    virtual UTF16String GetName() const = 0;
    // Any thread, also twice at once; over the live link it may take minutes. Negative: failed, the references stay
    // empty.
    virtual Result CreateMediaInfo(BE::IMediaInfoRef& info, MF::BinaryData& settings, BE::ISequenceRef& sequence) = 0;
    // Modal; negative: cancelled.
    virtual int ShowSourceSettingsDialog(MF::BinaryData& settings, BE::ISequenceRef sequence) { return -1; }
};

// A sequence that this application reads itself. Ask a group's creator for it with Query.
class IFNKNativeMediaCreator : public virtual IMediaCreator {
public:
    virtual Guid GetSequenceID() const = 0;
    virtual bool HasMissingFilter() const = 0;
    virtual bool HasLiveLinkMedia() const = 0;
    virtual TimeDisplay GetTimeDisplay() const = 0;
};
}  // namespace RWTBatch
