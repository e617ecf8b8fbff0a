#pragma once

#include <map>
#include <mutex>
#include <utility>

#include "platform/core/ShortNames.h"
#include "platform/encoding/RWTBatch/Group.h"

namespace RWT::RWTWatchFolder {
using RWTBatch::FileStamp;

// Which files of which watch folder have been encoded. Written at once, so a crash makes nothing be encoded again. A
// file that has changed since is a new one. Any thread.
class Ticks {
public:
    // Reads this file, and keeps all further ticks in it. Ticks made before are written to it too.
    void KeepIn(UTF16String const& path);
    void Add(Guid const& folder, UTF16String const& name, FileStamp const& stamp);
    bool Has(Guid const& folder, UTF16String const& name, FileStamp const& stamp) const;

private:
    using Key = std::pair<Guid, UTF16String>;

    mutable std::mutex mMutex;
    std::map<Key, FileStamp> mStamps;
    UTF8String mPath;  // empty: in memory only
};
}  // namespace RWT::RWTWatchFolder
