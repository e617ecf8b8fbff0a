#pragma once

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/encoding/IngestGlue/StitchClip.h"
#include "platform/encoding/RWTBatch/BatchItemInfo.h"
#include "platform/media/MF/StillSequence.h"
#include "platform/media/ShortNames.h"

namespace RWTBatch {
enum MediaSourceKind { kMedia_File = 0, kMedia_Stills = 1, kMedia_StitchClip = 2 };

// What somebody wants to add to the queue. Never changes.
class IMediaSource : public virtual ZKL::ZKLUnknown {
public:
    virtual MediaSourceKind GetKind() const = 0;
    // Of stills and stitched clips the first file.
    virtual UTF16String GetFullPath() const = 0;
    // The file's name, or the clip's.
    virtual UTF16String GetDisplayName() const = 0;
    // The live link's address of it, or empty.
    virtual UTF16String GetCustomID() const = 0;
    virtual TimeRange GetRange() const = 0;
    virtual MF::StillSequence GetStillSequence() const = 0;
    virtual RWT::IngestGlue::StitchClip GetStitchClip() const = 0;
};

// in equals out: the whole file
Ref<IMediaSource> CreateMediaSource(UTF16String const& path, TickTime in, TickTime out, UTF16String const& customID);
Ref<IMediaSource> CreateMediaSource(MF::StillSequence const& stills, TickTime in = {}, TickTime out = {});
Ref<IMediaSource> CreateMediaSource(RWT::IngestGlue::StitchClip const& clip);
}  // namespace RWTBatch
