#include "tests/support/TestFolders.h"

#include <sched.h>
#include <sys/mount.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace support {

TempFolder::TempFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "reelwright-test-XXXXXX").string();
    if (!mkdtemp(name.data())) throw std::runtime_error("no temporary folder");
    mPath = name;
}

TempFolder::~TempFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(mPath, ignored);
}

SmallDisk::SmallDisk(char const* kind) : mMounted(mount(kind, Path().c_str(), kind, 0, "size=64k") == 0) {}
SmallDisk::~SmallDisk() {
    if (mMounted) umount2(Path().c_str(), MNT_DETACH);
}

UnmountedDrive::UnmountedDrive() {
    TempFolder const folder;
    WriteFile(folder / "table", "tmpfs " + Path() + "/ tmpfs noauto 0 0\n");
    mIsKnown = unshare(CLONE_NEWNS) == 0 && mount("", "/", "", MS_REC | MS_PRIVATE, "") == 0 &&
               mount((folder / "table").c_str(), "/etc/fstab", "", MS_BIND, "") == 0;
}
UnmountedDrive::~UnmountedDrive() { umount2(Path().c_str(), MNT_DETACH); }
bool UnmountedDrive::Mount() { return mount("tmpfs", Path().c_str(), "tmpfs", 0, "size=8m") == 0; }

void WriteFile(std::string const& path, std::string const& bytes) {
    std::ofstream file(path, std::ios::binary);
    file << bytes;
    file.close();
    if (!file) throw std::runtime_error("cannot write " + path);
}

std::string ReadFile(std::string const& path) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream bytes;
    bytes << file.rdbuf();
    return bytes.str();
}

PrivateHome::PrivateHome() {
    for (char const* name : {"XDG_CONFIG_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME", "XDG_RUNTIME_DIR", "HOME"}) {
        std::string const folder = mFolder / name;
        std::filesystem::create_directory(folder);
        std::filesystem::permissions(folder, std::filesystem::perms::owner_all);
        setenv(name, folder.c_str(), 1);
    }
    setenv("LC_ALL", "C.UTF-8", 1);
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
}

}  // namespace support
