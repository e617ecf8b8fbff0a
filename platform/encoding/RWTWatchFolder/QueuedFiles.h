#pragma once

#include <map>
#include <utility>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/FileCare.h"

namespace RWT::RWTWatchFolder {
using qelcore::filesupport::FileStamp;

// What the queue held from watch folders when this object was made. Any thread.
class QueuedFiles {
public:
    QueuedFiles();

    // Whether a row of this name stands for this film.
    bool Has(UTF16String const& path, FileStamp const& stamp) const;
    // Whether this very file is being encoded: it may have changed or lost its name meanwhile.
    bool IsEncoding(UTF16String const& path, FileStamp const& stamp) const;

private:
    std::multimap<UTF16String, FileStamp> mFiles;
    std::vector<std::pair<UTF16String, FileStamp>> mEncoding;
};
}  // namespace RWT::RWTWatchFolder
