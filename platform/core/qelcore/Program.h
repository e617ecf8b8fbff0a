#pragma once

#include <sys/types.h>

#include <optional>
#include <vector>

#include "platform/core/qelcore/Text.h"

namespace qelcore::utility {
// What a new program takes over from this one. All other files are closed for it, and no signal is blocked or ignored.
struct Inheritance {
    std::vector<int> descriptors{-1, -1, -1};  // become its 0, 1, 2 …; -1: /dev/null
    std::vector<UTF8String> environment;       // "NAME=value", beside this program's own
    std::optional<pid_t> group;                // of processes: this one, or 0: a new one. Absent: a new session
};

// The arguments begin with the program, by its path or by a name that is looked for. Whoever starts it waits for its
// end. -1: it cannot be started.
pid_t SpawnProgram(std::vector<UTF8String> const& arguments, Inheritance const& inheritance = {});
// Runs a program that soon ends, and gives what it writes to its standard output. Empty: also when it cannot be
// started.
UTF8String ReadProgram(std::vector<UTF8String> const& arguments);
// True of programs and libraries, whatever they are called, but not of scripts.
bool IsMachineCode(UTF8String const& file);
}  // namespace qelcore::utility
