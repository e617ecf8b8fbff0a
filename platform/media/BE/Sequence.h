#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/MediaInfo.h"
#include "platform/media/BE/Serialize.h"
#include "platform/media/ShortNames.h"

namespace BE {
// A stretch of a file. Without a path: black, or silence.
struct SequenceCut {
    UTF16String path;
    TickTime in;
    TickTime duration;
    // Not so in the editor: a title, a colour, another project. The program that renders its projects can show it.
    bool isRendered = false;
    friend bool operator==(SequenceCut const&, SequenceCut const&) = default;
};
struct SequenceMarker {
    TickTime time;
    UTF16String name;
    friend bool operator==(SequenceMarker const&, SequenceMarker const&) = default;
};

// What is shown and heard one after the other. Never changes, so any thread may hold it. Stored whole: an entry of the
// queue does not need its project file any more.
class ISequence : public virtual ISerializeable {
public:
    virtual Guid GetID() const = 0;
    virtual UTF16String GetName() const = 0;
    // 0: empty, cannot be chosen
    virtual TickTime GetDuration() const = 0;
    virtual FrameRate GetFrameRate() const = 0;
    // size, ratio, rate and sound of the result
    virtual IMediaInfoRef GetMediaInfo() const = 0;

    // The cuts of a track follow one another without holes and last as long as the sequence. This one is what is on top
    // at each moment; no entry: no picture at all.
    virtual std::vector<SequenceCut> GetPicture() const = 0;
    // tracks, to be mixed
    virtual std::vector<std::vector<SequenceCut>> GetSounds() const = 0;
    virtual std::vector<SequenceMarker> GetMarkers() const = 0;
    // Names of effects, titles and transitions that cuts cannot show.
    virtual std::vector<UTF16String> GetLeftOut() const = 0;
    // where it came from; empty: made here
    virtual UTF16String GetProjectPath() const = 0;
};
using ISequenceRef = Ref<ISequence>;

namespace SequenceFactory {
// One cut, the whole file: so every source has a sequence.
ISequenceRef CreateSequence(IMediaInfoRef file);
// Picture and sound of each cut, one after the other. With a frame rate, each lasts for whole frames, so that picture
// and sound stay together. Whoever plays it shows black, or is silent, where a file has no picture or no sound.
ISequenceRef CreateSequence(UTF16String const& name, IMediaInfoRef form, std::vector<SequenceCut> const& cuts);
}  // namespace SequenceFactory
}  // namespace BE
