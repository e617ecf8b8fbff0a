#pragma once

#include <functional>

#include "platform/encoding/EncoderHost/Cuts.h"

namespace EncoderHost {
// Subtitles of an output: a file that ffmpeg reads beside the film.
struct SubtitleTrack {
    UTF8String path;
    UTF8String language, title;                // "eng", "Signs only"; both are often empty
    bool isDefault = false, isForced = false;  // players show it by themselves
};

// Writes the subtitles that are texts in the files of the cuts, each at the time when its picture is shown. A file that
// cannot be read has none. `mayGoOn` is asked often, since long films take a while.
std::vector<SubtitleTrack> WriteSubtitles(Cuts const& cuts, SourceFiles const& files, Dir const& folder,
                                          std::function<bool()> const& mayGoOn);
}  // namespace EncoderHost
