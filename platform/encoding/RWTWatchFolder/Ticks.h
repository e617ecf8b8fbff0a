#pragma once

#include <map>
#include <mutex>
#include <tuple>
#include <utility>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/FileCare.h"

namespace RWT::RWTWatchFolder {
using qelcore::filesupport::FileStamp;

// A file as it lies on disk.
struct FileFacts {
    FileStamp stamp;
    std::int64_t changed = 0;  // when its content, name or rights last did

    bool operator==(FileFacts const&) const = default;
    // A stamp of size -1 for everything that is no plain file.
    static FileFacts Of(UTF8String const& path);
};

// Which files of which watch folder are finished: encoded, or taken out of the queue by the user. Written at once, so a
// crash makes nothing be encoded again. A file that has changed since, or was put there anew, is a new one; one that
// only got a new name is not. Any thread.
class Ticks {
public:
    // Reads this file, and keeps all further ticks in it. Ticks made before are written to it too.
    void KeepIn(UTF16String const& path);
    // Without a name: another film has that, and this one may lie there under a new one.
    void Add(Guid const& folder, UTF16String const& name, FileFacts const& file);
    // It is being encoded into these files. When a crash comes before the tick, those that are there at the next start
    // are not made again.
    void Expect(Guid const& folder, UTF16String const& name, FileFacts const& file,
                std::vector<UTF16String> const& results);
    bool HasMade(Guid const& folder, UTF16String const& name, FileFacts const& file, UTF16String const& result);
    // These results wait. When the file was finished, or one of them has been made already, the user wants them to be
    // encoded once more. The tick of another film with this name stays.
    void Remove(Guid const& folder, UTF16String const& name, FileFacts const& file,
                std::vector<UTF16String> const& waiting);
    // Whether this file is finished. When it has got a new name since, its tick is written anew under that one.
    bool FindOrRename(Guid const& folder, File const& source, FileFacts const& file);

private:
    using Name = std::pair<Guid, UTF16String>;
    using Identity = std::tuple<Guid, std::uint64_t, std::int64_t>;

    struct Entry {
        FileFacts file;                    // size -1: no tick any more
        std::vector<UTF16String> results;  // expected ones; none: it is finished
        bool operator==(Entry const&) const = default;
    };

    static UTF8String MakeLine(Name const& name, Entry const& entry);
    void ReadLine(UTF8String const& line);
    void Set(Name const& name, Entry const& entry);
    void SetAndWrite(Name const& name, Entry const& entry);

    std::mutex mMutex;
    std::map<Name, Entry> mFiles;
    std::map<Identity, UTF16String> mNames;  // where the disk does not tell files, each name is one
    UTF8String mPath;                        // empty: in memory only
};
}  // namespace RWT::RWTWatchFolder
