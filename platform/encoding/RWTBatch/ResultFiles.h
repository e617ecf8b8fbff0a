#pragma once

#include <sys/types.h>

#include <memory>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/encoding/RWTBatch/Output.h"

// Which files an output would write, and what it must not touch.
namespace RWTBatch {
using ZKL::PathUtils::IsThere;

// A file, whatever it is called: there may be links to it. Equal to an empty one: there is none.
using FileID = std::pair<dev_t, ino_t>;
FileID GetFileID(UTF16String const& path);
std::set<FileID> GetFilesOfAllSources();
// The same, looked up only when somebody asks, since one of their drives may be slow. Copies share the answer.
class AllSources {
public:
    bool Contain(UTF16String const& file) const;

private:
    std::shared_ptr<std::optional<std::set<FileID>>> mFiles = std::make_shared<std::optional<std::set<FileID>>>();
};

// Is this a source of the queue, or a result or copy of another output than this one? Also in other capitals, since
// many disks know none. No disk is asked.
bool IsOfTheQueue(UTF16String const& path, Guid const& output);
// `path` is that of an output: of stills, the first one's.
UTF16String GetFirstFile(Output const& output, UTF16String const& path);
// Where a sidecar goes: its name is that of the film, so that programs find it.
UTF16String GetPlaceOfSidecar(File const& sidecar, UTF16String const& path);
// The files that this output could replace there. There may be no sidecar.
std::vector<UTF16String> GetFilesInTheWay(Output const& output, UTF16String const& path, File const& sidecar);
// What a longer sequence has left behind the `count` pictures that took its place.
void DeleteFollowingPictures(Output const& output, UTF16String const& path, std::size_t count);

// Returns when the disk has them: a power cut, or a stick that is pulled out, would else leave empty files under the
// names of films. False: errno says why.
bool FlushToDisk(std::vector<File> const& files);

struct FileMove {
    UTF16String from, to;
};
// On one disk. Without `replace` either all get their new names or none, and errno says why: EEXIST when a name is
// taken.
bool MoveTogether(std::vector<FileMove> const& moves, bool replace);
}  // namespace RWTBatch
