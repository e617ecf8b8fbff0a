/*
 * Marks folders as in use by a lock on the folder itself, and clears away those whose lock is
 * free. HoldFolder locks a folder and then gives it its recognisable name; DeleteAbandonedFolders
 * looks for such names and tries the same lock.
 */
#include "platform/core/qelcore/HeldFolder.h"

#include <fcntl.h>
#include <sys/file.h>

#include <filesystem>

#include "platform/core/qelcore/Text.h"

namespace qelcore::filesupport {
using utility::Guid, utility::UTF16to8;
namespace fs = std::filesystem;

namespace {
constexpr char16_t const* kPrefix = u".reelwright-";

// StringToGUID gives the empty id for any other text, so a folder that merely begins with the
// prefix is left alone.
bool IsOurs(std::string_view name) {
    std::string const prefix = UTF16to8(kPrefix);
    return name.starts_with(prefix) && Guid::StringToGUID(name.substr(prefix.size())) != Guid();
}

// Where a disk knows no locks, everything seems to be in use.
bool Lock(fs::path const& folder, Descriptor& lock) {
    lock = Descriptor(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
    return lock.Get() >= 0 && flock(lock.Get(), LOCK_EX | LOCK_NB) == 0;
}
}  // namespace

Dir MakeHeldFolderPath(Dir const& place, Guid const& id) { return Dir(place, kPrefix + id.AsString()); }

Descriptor HoldFolder(Dir const& newFolder, Dir const& path) {
    Descriptor lock;
    // The lock comes before the rename, or another program's DeleteAbandonedFolders could find the
    // folder free under its new name. It belongs to the open folder, not to the name, and so
    // outlasts the rename.
    Lock(UTF16to8(newFolder.FullPath()), lock);
    fs::rename(UTF16to8(newFolder.FullPath()), UTF16to8(path.FullPath()));
    return lock;
}

void DeleteHeldFolder(Descriptor const& hold, Dir const& path) {
    // ".." of the open folder is where it lies now, so only the name is taken from path.
    Descriptor const around(openat(hold.Get(), "..", O_PATH | O_DIRECTORY | O_CLOEXEC));
    Dir const now(utility::UTF8to16("/proc/self/fd/" + std::to_string(around.Get())));
    (around.Get() < 0 ? path : Dir(now, path.Name())).Delete();
}

void DeleteAbandonedFolders(Dir const& place) {
    std::error_code error;
    fs::directory_iterator entry(UTF16to8(place.FullPath()), error);
    for (; !error && entry != fs::directory_iterator(); entry.increment(error)) {
        Descriptor lock;
        std::error_code ignored;
        if (IsOurs(entry->path().filename().native()) && Lock(entry->path(), lock))
            fs::remove_all(entry->path(), ignored);
    }
}
}  // namespace qelcore::filesupport
