#pragma once

#include <string_view>
#include <vector>

#include "platform/core/qelcore/File.h"

namespace qelcore::filesupport {
// Changes several files of a folder wholly or not at all, also when the program is killed in the middle. New files are
// collected first, beside a plan of where they go. Once the plan is on the disk the change will happen: at once, or
// when the program next looks into the folder.
class FolderChange {
public:
    // One at a time for a folder. What a broken one has left there is carried out or dropped.
    explicit FolderChange(Dir const& folder);
    ~FolderChange();
    FolderChange(FolderChange const&) = delete;
    FolderChange& operator=(FolderChange const&) = delete;

    // Paths are relative: "Presets/Phone.epr". Both throw file_exception.
    void Write(UTF16String const& path, std::string_view bytes);
    void Delete(UTF16String const& path);
    // Throws file_exception when the folder cannot take the change, and has not changed then.
    void Commit();

    // Carries out what was decided before the program ended. Call it before the folder's files are read. False: the
    // disk refuses something, and the next call tries again.
    static bool Finish(Dir const& folder);

private:
    File CheckTarget(UTF16String const& path) const;

    Dir mFolder;
    std::vector<UTF8String> mWritten, mDeleted;
};

// A file in one step, but without a wait for the disk. For many at a time: FlushDisk then waits for all of them. Both
// throw file_exception.
void WriteNewFile(File const& file, std::string_view bytes);
void FlushDisk(Dir const& folder);
}  // namespace qelcore::filesupport
