#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/core/qelcore/Descriptor.h"
#include "platform/media/BE/Sequence.h"

namespace HS {
// A stretch of a film whose pictures all have the same form.
struct Shot {
    double start;  // seconds
    int quarterTurns;
    double aspect;  // width by height, before the turns
};

// A sequence as libmpv takes it.
struct FilmSource {
    std::string address;
    std::string options;      // of this source only: "name=value,…"
    std::vector<Shot> shots;  // none when there is only sound
    // libmpv shows the clock of this file. None: its clock begins at 0.
    BE::IMediaInfoRef file;
    // What the address names, if it is no file.
    std::shared_ptr<qelcore::filesupport::Descriptor> list;
};

// Looks into each file, so it belongs on a worker. Empty when none can be played.
std::optional<FilmSource> ReadFilmSource(BE::ISequence const& sequence);
}  // namespace HS
