/*
 * Starts other programs with posix_spawnp and reads the output of short ones. Files and Attributes
 * hold what the new process changes in itself before it runs the program. SpawnProgram builds
 * both, adds the lists of arguments and environment, and keeps all of them until the call returns.
 * ReadProgram builds on it, with a file in memory as the standard output.
 */
#include "platform/core/qelcore/Program.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <fstream>
#include <string_view>

#include "platform/core/qelcore/Descriptor.h"

namespace qelcore::utility {
namespace {
class Files {
public:
    // For {-1, 7, -1} the new program gets /dev/null as 0 and 2 and our 7 as 1, and everything
    // from 3 on is closed.
    explicit Files(std::vector<int> const& descriptors) {
        posix_spawn_file_actions_init(&mActions);
        int number = 0;
        for (int const descriptor : descriptors) {
            if (descriptor < 0)
                posix_spawn_file_actions_addopen(&mActions, number, "/dev/null", O_RDWR, 0);
            else
                posix_spawn_file_actions_adddup2(&mActions, descriptor, number);
            ++number;
        }
        posix_spawn_file_actions_addclosefrom_np(&mActions, number);
    }
    ~Files() { posix_spawn_file_actions_destroy(&mActions); }
    Files(Files const&) = delete;
    Files& operator=(Files const&) = delete;
    posix_spawn_file_actions_t const* Get() const { return &mActions; }

private:
    posix_spawn_file_actions_t mActions;
};

class Attributes {
public:
    // Blocked and ignored signals would pass through exec to the new program, so the mask is
    // emptied and the signals get their defaults again. Without a group it starts a session of its
    // own, and the 0 set as group has no effect.
    explicit Attributes(std::optional<pid_t> group) {
        sigset_t none, all;
        sigemptyset(&none);
        sigfillset(&all);
        posix_spawnattr_init(&mAttributes);
        posix_spawnattr_setsigmask(&mAttributes, &none);
        posix_spawnattr_setsigdefault(&mAttributes, &all);
        posix_spawnattr_setpgroup(&mAttributes, group.value_or(0));
        posix_spawnattr_setflags(&mAttributes, (group ? POSIX_SPAWN_SETPGROUP : POSIX_SPAWN_SETSID) |
                                                   POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
    }
    ~Attributes() { posix_spawnattr_destroy(&mAttributes); }
    Attributes(Attributes const&) = delete;
    Attributes& operator=(Attributes const&) = delete;
    posix_spawnattr_t const* Get() const { return &mAttributes; }

private:
    posix_spawnattr_t mAttributes;
};

// As the system takes a list of texts: it changes none of them.
std::vector<char*> MakeList(std::vector<UTF8String> const& texts) {
    // The pointers lead into texts, which must outlive the list and stay unchanged.
    std::vector<char*> list;
    for (UTF8String const& text : texts) list.push_back(const_cast<char*>(text.c_str()));
    list.push_back(nullptr);
    return list;
}

std::vector<char*> MakeEnvironment(std::vector<UTF8String> const& own) {
    std::vector<char*> list = MakeList(own);
    list.pop_back();
    auto const isReplaced = [&](std::string_view value) {
        // The "=" belongs to the name: a new "LANG=C" replaces the old LANG but not LANGUAGE.
        std::string_view const name = value.substr(0, value.find('=') + 1);
        return std::ranges::any_of(own, [&](UTF8String const& replacement) { return replacement.starts_with(name); });
    };
    for (char** value = environ; *value; ++value)
        if (!isReplaced(*value)) list.push_back(*value);
    list.push_back(nullptr);
    return list;
}
}  // namespace

pid_t SpawnProgram(std::vector<UTF8String> const& arguments, Inheritance const& inheritance) {
    if (arguments.empty()) return -1;
    Files const files(inheritance.descriptors);
    Attributes const attributes(inheritance.group);
    std::vector<char*> const command = MakeList(arguments), environment = MakeEnvironment(inheritance.environment);
    pid_t program = -1;
    bool const started =
        posix_spawnp(&program, command[0], files.Get(), attributes.Get(), command.data(), environment.data()) == 0;
    return started ? program : -1;
}

UTF8String ReadProgram(std::vector<UTF8String> const& arguments) {
    // A file needs no reader while the program runs. A full pipe would stop the program, and
    // waitpid would never return.
    filesupport::Descriptor const output(memfd_create("output", MFD_CLOEXEC));
    pid_t const program = SpawnProgram(arguments, {{-1, output.Get(), -1}, {}, {}});
    if (program < 0) return {};
    while (waitpid(program, nullptr, 0) < 0 && errno == EINTR) {}
    UTF8String text(std::size_t(std::max<off_t>(lseek(output.Get(), 0, SEEK_END), 0)), '\0');
    // Read from 0 explicitly, because the program's writes have moved the position that both
    // share.
    text.resize(std::size_t(std::max<ssize_t>(pread(output.Get(), text.data(), text.size(), 0), 0)));
    return text;
}

bool IsMachineCode(UTF8String const& file) {
    // Zeros at first, so a file that is missing or shorter than four bytes does not match.
    char beginning[4]{};
    std::ifstream(file, std::ios::binary).read(beginning, sizeof beginning);
    return std::string_view(beginning, sizeof beginning) == "\177ELF";
}
}  // namespace qelcore::utility
