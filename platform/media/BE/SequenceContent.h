#pragma once

#include <vector>

#include "platform/media/BE/Sequence.h"

namespace BE {
// All that a sequence is, for the sources of this room that make one.
struct SequenceContent {
    Guid id;
    UTF16String name;
    TickTime duration;
    IMediaInfoRef form;
    std::vector<SequenceCut> picture;
    std::vector<std::vector<SequenceCut>> sounds;
    std::vector<SequenceMarker> markers;
    std::vector<UTF16String> leftOut;
    UTF16String projectPath;
};
ISequenceRef MakeSequence(SequenceContent content);
}  // namespace BE
