#include "platform/core/qelcore/Confinement.h"

#include <fcntl.h>
#include <linux/audit.h>
#include <linux/filter.h>
#include <linux/landlock.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <sstream>

#include "platform/core/qelcore/Descriptor.h"

namespace qelcore::utility {
namespace {
using filesupport::Descriptor;

// Newer systems know more ways to change a file; older headers don't name them.
constexpr std::uint64_t kTruncate = 1ULL << 14, kControlDevice = 1ULL << 15;

constexpr std::uint64_t kRead = LANDLOCK_ACCESS_FS_EXECUTE | LANDLOCK_ACCESS_FS_READ_FILE | LANDLOCK_ACCESS_FS_READ_DIR,
                        kOfFiles = LANDLOCK_ACCESS_FS_EXECUTE | LANDLOCK_ACCESS_FS_READ_FILE |
                                   LANDLOCK_ACCESS_FS_WRITE_FILE | kTruncate | kControlDevice;

std::uint64_t GetWaysToWrite(long version) {
    std::uint64_t ways = LANDLOCK_ACCESS_FS_WRITE_FILE | LANDLOCK_ACCESS_FS_REMOVE_DIR |
                         LANDLOCK_ACCESS_FS_REMOVE_FILE | LANDLOCK_ACCESS_FS_MAKE_CHAR | LANDLOCK_ACCESS_FS_MAKE_DIR |
                         LANDLOCK_ACCESS_FS_MAKE_REG | LANDLOCK_ACCESS_FS_MAKE_SOCK | LANDLOCK_ACCESS_FS_MAKE_FIFO |
                         LANDLOCK_ACCESS_FS_MAKE_BLOCK | LANDLOCK_ACCESS_FS_MAKE_SYM;
    if (version >= 3) ways |= kTruncate;
    if (version >= 5) ways |= kControlDevice;
    return ways;
}

// Where programs, their libraries and fonts lie.
std::vector<UTF8String> GetSystemPlaces() {
    std::vector<UTF8String> places{"/usr", "/lib", "/lib64", "/bin", "/etc", "/var/cache/fontconfig", "/dev/urandom"};
    if (char const* const home = std::getenv("HOME"))
        for (char const* const fonts : {"/.fonts", "/.local/share/fonts", "/.config/fontconfig", "/.cache/fontconfig"})
            places.push_back(home + UTF8String(fonts));
    std::istringstream programs(std::getenv("PATH") ? std::getenv("PATH") : "");
    for (UTF8String place; std::getline(programs, place, ':');) places.push_back(place);
    return places;
}

void Allow(Descriptor const& ruleset, UTF8String const& path, std::uint64_t ways) {
    Descriptor const place(open(path.c_str(), O_PATH | O_CLOEXEC));
    struct stat facts;
    if (fstat(place.Get(), &facts) != 0) return;
    landlock_path_beneath_attr allowed{};
    allowed.allowed_access = S_ISDIR(facts.st_mode) ? ways : ways & kOfFiles;
    allowed.parent_fd = place.Get();
    syscall(SYS_landlock_add_rule, ruleset.Get(), LANDLOCK_RULE_PATH_BENEATH, &allowed, 0);
}

void ForbidFiles(std::vector<UTF8String> const& readable) {
    long const version = syscall(SYS_landlock_create_ruleset, nullptr, 0, LANDLOCK_CREATE_RULESET_VERSION);
    if (version < 1) return;
    landlock_ruleset_attr rules{};
    rules.handled_access_fs = GetWaysToWrite(version) | kRead;
    Descriptor const ruleset(int(syscall(SYS_landlock_create_ruleset, &rules, sizeof rules.handled_access_fs, 0)));
    // Without one of these rules the program would miss something, and be confined all the same.
    Allow(ruleset, "/dev/null", rules.handled_access_fs);
    for (auto const& places : {GetSystemPlaces(), readable})
        for (UTF8String const& place : places) Allow(ruleset, place, kRead);
    syscall(SYS_landlock_restrict_self, ruleset.Get(), 0);
}

#if defined(__x86_64__)
constexpr std::uint32_t kMachine = AUDIT_ARCH_X86_64;
#elif defined(__aarch64__)
constexpr std::uint32_t kMachine = AUDIT_ARCH_AARCH64;
#endif

void ForbidSockets() {
#if defined(__x86_64__) || defined(__aarch64__)
    // Calls of a foreign kind of machine, and those from here on, have other numbers for the same.
    constexpr std::uint32_t kForeignNumbers = 0x40000000;
    constexpr std::uint32_t kRefuse = SECCOMP_RET_ERRNO | EACCES;
    // A jump tells how many lines to skip when it is true, and how many when it is not.
    sock_filter filter[] = {
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, arch)),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, kMachine, 0, 6),
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
        BPF_JUMP(BPF_JMP | BPF_JGE | BPF_K, kForeignNumbers, 4, 0),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_socket, 3, 0),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_io_uring_setup, 2, 0),
        // Some systems that forbid writing forget this way to empty a file.
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_truncate, 1, 0),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
        BPF_STMT(BPF_RET | BPF_K, kRefuse),
    };
    sock_fprog const program{sizeof filter / sizeof *filter, filter};
    prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program);
#endif
}
}  // namespace

void ConfineThread(std::vector<UTF8String> const& readable) {
    if (prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) != 0) return;
    ForbidFiles(readable);
    ForbidSockets();
}
}  // namespace qelcore::utility
