#include "platform/core/qelcore/Mounts.h"

#include <fcntl.h>
#include <mntent.h>
#include <poll.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <string_view>
#include <system_error>

namespace qelcore::filesupport {
namespace fs = std::filesystem;

namespace {
std::vector<UTF8String> ReadMountPoints(char const* table, bool alsoUnused = false) {
    std::vector<UTF8String> points;
    std::unique_ptr<FILE, int (*)(FILE*)> const mounts(setmntent(table, "re"), endmntent);
    if (!mounts) return points;
    mntent mount;
    char texts[8192];
    while (getmntent_r(mounts.get(), &mount, texts, sizeof texts))
        if (alsoUnused || std::string_view(mount.mnt_type) != "autofs") points.emplace_back(mount.mnt_dir);
    return points;
}

// Thousands of rows may ask at once: the system tells when the list has changed, and only then it is read again. Main
// thread only.
std::vector<UTF8String> const& GetMountPointsQuickly() {
    static int const changes = open("/proc/self/mounts", O_RDONLY | O_CLOEXEC);
    static std::vector<UTF8String> points = GetMountPoints();
    pollfd change{changes, POLLPRI, 0};
    if (changes < 0 || poll(&change, 1, 0) != 0) points = GetMountPoints();
    return points;
}

bool IsMounted(fs::path const& place) {
    struct statx facts;
    if (statx(AT_FDCWD, place.c_str(), 0, 0, &facts) != 0) return true;
    bool const isKnown = facts.stx_attributes_mask & STATX_ATTR_MOUNT_ROOT;
    return !isKnown || facts.stx_attributes & STATX_ATTR_MOUNT_ROOT;
}

bool IsInTable(fs::path const& place) {
    return std::ranges::any_of(ReadMountPoints("/etc/fstab"),
                               [&](fs::path const& point) { return (point / "").lexically_normal() == place / ""; });
}

// The desktop makes a folder below this one for each drive that is plugged in, and takes it away with the drive. Users
// can make none there.
bool IsForPluggedDrives(fs::path place) {
    fs::path const drives = "/media";
    if (access(place.c_str(), W_OK) == 0) return false;
    while (place != drives && place.has_relative_path() && !IsMounted(place)) place = place.parent_path();
    return place == drives;
}
}  // namespace

std::vector<UTF8String> GetMountPoints(bool alsoUnused) { return ReadMountPoints("/proc/self/mounts", alsoUnused); }

UTF8String FindMountPoint(UTF8String const& path) {
    UTF8String found = "/";  // a program that is locked into a folder finds no such line
    for (UTF8String const& point : GetMountPointsQuickly()) {
        bool const holds = path.starts_with(point) &&
                           (point.ends_with('/') || path.size() == point.size() || path[point.size()] == '/');
        if (holds && point.size() > found.size()) found = point;
    }
    return found;
}

Dir FindExistingFolder(Dir folder) {
    while (!folder.Exists() && folder.FullPath() != folder.Parent().FullPath()) folder = folder.Parent();
    return folder;
}

bool LacksItsDrive(Dir const& folder) {
    Dir const existing = FindExistingFolder(folder);
    std::error_code error;
    fs::path const place = fs::canonical(utility::UTF16to8(existing.FullPath()), error);
    if (error || IsMounted(place)) return false;
    bool const isEmpty = fs::is_empty(place, error), isMissing = existing.FullPath() != folder.FullPath();
    return (isEmpty && IsInTable(place)) || ((isEmpty || isMissing) && IsForPluggedDrives(place));
}
}  // namespace qelcore::filesupport
