#include "platform/encoding/RWTBatch/WorkFolder.h"

#include <fcntl.h>
#include <sys/file.h>

#include <filesystem>

#include "platform/core/qelcore/Text.h"

namespace RWTBatch {
using qelcore::utility::UTF16to8;
namespace fs = std::filesystem;

namespace {
constexpr char16_t const* kPrefix = u".reelwright-";

// Ends with the program, whatever ends it. Where a disk knows no locks, everything seems to be in use.
bool Lock(fs::path const& folder, Descriptor& lock) {
    lock = Descriptor(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
    return lock.Get() >= 0 && flock(lock.Get(), LOCK_EX | LOCK_NB) == 0;
}
}  // namespace

WorkFolder::WorkFolder(Dir const& place, Guid const& id) : mFolder(place, kPrefix + id.AsString()) {
    DeleteAbandoned(place);
    fs::path const folder = UTF16to8(mFolder.FullPath());
    fs::remove_all(folder);
    // It has its name only when it is locked.
    fs::path const unnamed = folder.native() + ".new";
    fs::create_directories(unnamed / "out");
    Lock(unnamed, mLock);
    fs::rename(unnamed, folder);
}

WorkFolder::~WorkFolder() { mFolder.Delete(); }

void WorkFolder::DeleteAbandoned(Dir const& place) {
    std::string const prefix = UTF16to8(kPrefix);
    std::error_code error;
    fs::directory_iterator entry(UTF16to8(place.FullPath()), error);
    for (; !error && entry != fs::directory_iterator(); entry.increment(error)) {
        std::string const name = entry->path().filename();
        bool const isOurs =
            name.starts_with(prefix) && Guid::StringToGUID(std::string_view(name).substr(prefix.size())) != Guid();
        Descriptor lock;
        std::error_code ignored;
        if (isOurs && Lock(entry->path(), lock)) fs::remove_all(entry->path(), ignored);
    }
}
}  // namespace RWTBatch
