#include "platform/core/qelcore/Confinement.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <linux/audit.h>
#include <linux/filter.h>
#include <linux/landlock.h>
#include <linux/seccomp.h>
#include <sys/auxv.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <cstddef>
#include <cstdint>
#include <thread>

#include "platform/core/qelcore/Descriptor.h"

namespace qelcore::utility {
namespace {
using filesupport::Descriptor;

// Newer systems know more ways to change a file; older headers don't name them.
constexpr std::uint64_t kTruncate = 1ULL << 14, kControlDevice = 1ULL << 15;

constexpr std::uint64_t kReadFile = LANDLOCK_ACCESS_FS_READ_FILE, kReadNames = LANDLOCK_ACCESS_FS_READ_DIR,
                        kStart = LANDLOCK_ACCESS_FS_EXECUTE;

std::uint64_t GetWaysToWrite() {
    long const version = syscall(SYS_landlock_create_ruleset, nullptr, 0, LANDLOCK_CREATE_RULESET_VERSION);
    std::uint64_t ways = LANDLOCK_ACCESS_FS_WRITE_FILE | LANDLOCK_ACCESS_FS_REMOVE_DIR |
                         LANDLOCK_ACCESS_FS_REMOVE_FILE | LANDLOCK_ACCESS_FS_MAKE_CHAR | LANDLOCK_ACCESS_FS_MAKE_DIR |
                         LANDLOCK_ACCESS_FS_MAKE_REG | LANDLOCK_ACCESS_FS_MAKE_SOCK | LANDLOCK_ACCESS_FS_MAKE_FIFO |
                         LANDLOCK_ACCESS_FS_MAKE_BLOCK | LANDLOCK_ACCESS_FS_MAKE_SYM;
    if (version >= 3) ways |= kTruncate;
    if (version >= 5) ways |= kControlDevice;
    return ways;
}

// Where systems keep programs and libraries. All else may hold secrets: homes and further disks lie anywhere.
constexpr char const* kSystemPlaces[] = {
    "/usr", "/bin",  "/sbin",        "/lib",       "/lib64",          "/opt", "/nix", "/gnu",
    "/app", "/snap", "/dev/urandom", "/etc/fonts", "/etc/ld.so.cache"};

class Rules {
public:
    Rules() {
        landlock_ruleset_attr rules{};
        rules.handled_access_fs = GetWaysToWrite() | kStart | kReadFile | kReadNames;
        mRules = Descriptor(int(syscall(SYS_landlock_create_ruleset, &rules, sizeof rules.handled_access_fs, 0)));
    }
    // For a file, or for all that a folder holds. What is not there needs no rule.
    void Allow(UTF8String const& path, std::uint64_t waysOfFile, std::uint64_t waysOfFolder) {
        Descriptor const place(open(path.c_str(), O_PATH | O_CLOEXEC));
        struct stat facts;
        if (fstat(place.Get(), &facts) != 0) return;
        landlock_path_beneath_attr allowed{};
        allowed.allowed_access = S_ISDIR(facts.st_mode) ? waysOfFolder : waysOfFile;
        allowed.parent_fd = place.Get();
        // Without one of these the program would miss something, and be confined all the same.
        syscall(SYS_landlock_add_rule, mRules.Get(), LANDLOCK_RULE_PATH_BENEATH, &allowed, 0);
    }
    bool Apply() { return syscall(SYS_landlock_restrict_self, mRules.Get(), 0) == 0; }

private:
    Descriptor mRules;
};

bool ForbidFiles(OpenPlaces const& open) {
    Rules rules;
    rules.Allow("/dev/null", kReadFile | LANDLOCK_ACCESS_FS_WRITE_FILE, 0);
    for (char const* const place : kSystemPlaces) rules.Allow(place, kReadFile, kReadFile | kReadNames);
    for (UTF8String const& folder : open.folders) rules.Allow(folder, 0, kReadFile | kReadNames);
    // No program starts without the one that loads its libraries. That could start others in its turn, but only a shell
    // would ask it to.
    Dl_info loader{};
    if (dladdr(reinterpret_cast<void*>(getauxval(AT_BASE)), &loader))
        rules.Allow(loader.dli_fname, kStart | kReadFile, 0);
    for (UTF8String const& program : open.programs) rules.Allow(program, kStart | kReadFile, 0);
    for (UTF8String const& file : open.files) rules.Allow(file, kReadFile, kReadNames);
    return rules.Apply();
}

#if defined(__x86_64__)
constexpr std::uint32_t kMachine = AUDIT_ARCH_X86_64;
#elif defined(__aarch64__)
constexpr std::uint32_t kMachine = AUDIT_ARCH_AARCH64;
#endif

bool ForbidSockets() {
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
    return prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program) == 0;
#else
    return false;
#endif
}
}  // namespace

bool ConfineThread(OpenPlaces const& open) {
    return prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 && ForbidFiles(open) && ForbidSockets();
}

bool CanConfine() {
    bool worked = false;
    std::jthread([&] { worked = ConfineThread({}); }).join();
    return worked;
}
}  // namespace qelcore::utility
