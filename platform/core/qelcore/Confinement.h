#pragma once

#include <vector>

#include "platform/core/qelcore/Text.h"

namespace qelcore::utility {
// For a thread that does nothing but start another program and wait for it. From now on neither the thread nor what it
// starts can write to a file that is not open yet, or open a socket, not even one to a program on this machine. It reads
// the system's own files and fonts, and these files and folders. Systems that cannot forbid this run the program all the
// same.
void ConfineThread(std::vector<UTF8String> const& readable);
}  // namespace qelcore::utility
