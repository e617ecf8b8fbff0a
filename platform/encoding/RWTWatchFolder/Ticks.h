#pragma once

#include <map>
#include <mutex>
#include <tuple>
#include <utility>

#include "platform/core/ShortNames.h"
#include "platform/encoding/RWTBatch/Group.h"

namespace RWT::RWTWatchFolder {
using RWTBatch::FileStamp;

// A file as it lies on disk.
struct FileFacts {
    FileStamp stamp;
    std::int64_t changed = 0;  // when its content, name or rights last did
    // The same file under each name that it gets. `made` is 0 where the disk does not tell: there each name is a file.
    std::uint64_t number = 0;
    std::int64_t made = 0;

    bool operator==(FileFacts const&) const = default;
    // A stamp of size -1 for everything that is no plain file.
    static FileFacts Of(UTF8String const& path);
};

// Which files of which watch folder are finished: encoded, or taken out of the queue by the user. Written at once, so a
// crash makes nothing be encoded again. A file that has changed since is a new one; one that only got a new name is
// not. Any thread.
class Ticks {
public:
    // Reads this file, and keeps all further ticks in it. Ticks made before are written to it too.
    void KeepIn(UTF16String const& path);
    void Add(Guid const& folder, UTF16String const& name, FileFacts const& file);
    // The user wants it to be encoded once more.
    void Remove(Guid const& folder, UTF16String const& name);
    // The tick goes along with a file that has got a new name.
    bool Has(Guid const& folder, UTF16String const& name, FileFacts const& file);

private:
    using Name = std::pair<Guid, UTF16String>;
    using Identity = std::tuple<Guid, std::uint64_t, std::int64_t>;

    static UTF8String MakeLine(Name const& name, FileFacts const& file);
    void ReadLine(UTF8String const& line);
    void Set(Name const& name, FileFacts const& file);
    void SetAndWrite(Name const& name, FileFacts const& file);

    std::mutex mMutex;
    std::map<Name, FileFacts> mFiles;
    std::map<Identity, UTF16String> mNames;
    UTF8String mPath;  // empty: in memory only
};
}  // namespace RWT::RWTWatchFolder
