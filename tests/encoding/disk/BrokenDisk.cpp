// Loaded into ffmpeg, it makes half of each file that lies in a folder "broken" unreadable, as a dying disk does.
#include <dlfcn.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <string>

extern "C" ssize_t read(int file, void* buffer, size_t size) {
    static auto const next = reinterpret_cast<ssize_t (*)(int, void*, size_t)>(dlsym(RTLD_NEXT, "read"));
    struct stat status {};
    if (fstat(file, &status) != 0 || !S_ISREG(status.st_mode)) return next(file, buffer, size);
    std::error_code error;
    auto const path = std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file), error);
    if (path.parent_path().filename() != "broken") return next(file, buffer, size);
    off_t const left = status.st_size / 2 - lseek(file, 0, SEEK_CUR);
    if (left > 0) return next(file, buffer, std::min(size, size_t(left)));
    errno = EIO;
    return -1;
}
