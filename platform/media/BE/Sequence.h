#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/MediaInfo.h"
#include "platform/media/BE/Serialize.h"
#include "platform/media/ShortNames.h"

namespace BE {
// a stretch of a file; empty path: black, or silence
struct SequenceCut {
    UTF16String path;
    TickTime in, duration;
};
struct SequenceMarker {
    TickTime time;
    UTF16String name;
};

// stored whole: an entry of the queue does not need its project file any more
class ISequence : public virtual ISerializeable {
public:
    virtual Guid GetID() const = 0;
    virtual UTF16String GetName() const = 0;
    // 0: empty, cannot be chosen; "time value" 5.113, "end time" 6.204
    virtual TickTime GetDuration() const = 0;
    virtual FrameRate GetFrameRate() const = 0;
    // size, ratio, rate and sound of the result
    virtual IMediaInfoRef GetMediaInfo() const = 0;

    // The cuts of a track follow one another without holes and last as long as the sequence.
    // what is on top at each moment; no entry: no picture at all
    virtual std::vector<SequenceCut> GetPicture() const = 0;
    // tracks, to be mixed
    virtual std::vector<std::vector<SequenceCut>> GetSounds() const = 0;
    // become chapters
    virtual std::vector<SequenceMarker> GetMarkers() const = 0;
    // names of effects, titles and transitions that cuts cannot show
    virtual std::vector<UTF16String> GetLeftOut() const = 0;
    // where it came from; empty: made here
    virtual UTF16String GetProjectPath() const = 0;
};
using ISequenceRef = Ref<ISequence>;

namespace SequenceFactory {
// one cut: the whole file. So every source has a sequence
ISequenceRef CreateSequence(IMediaInfoRef file);
// stitched clips: picture and sound of each
ISequenceRef CreateSequence(UTF16String const& name, IMediaInfoRef form, std::vector<SequenceCut> const& cuts);
}  // namespace SequenceFactory
}  // namespace BE
