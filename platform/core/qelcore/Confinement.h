#pragma once

#include <vector>

#include "platform/core/qelcore/Text.h"

namespace qelcore::utility {
// What a confined program can open beside the files of the system.
struct OpenPlaces {
    std::vector<UTF8String> programs;  // can be started, and nothing else can, not even a shell
    std::vector<UTF8String> folders;   // all in them can be read
    std::vector<UTF8String> files;     // can be read. Of a folder among them only the names of what is in it
};

// Whether this system can confine programs. Hardly any today cannot.
bool CanConfine();

// For a thread that does nothing but start another program and wait for it. From now on neither the thread nor what it
// starts can write to a file that is not open yet, or open a socket, not even one to a program on this machine. It can
// read the programs and libraries of the system, and what is named here. False: it is not confined, so the program must
// not be started.
[[nodiscard]] bool ConfineThread(OpenPlaces const& open);
}  // namespace qelcore::utility
