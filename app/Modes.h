#pragma once

#include <vector>

#include "platform/core/ShortNames.h"

// The two ways to run the program. Each gives the exit code.
namespace app {

int RunWindow(int argc, char** argv, std::vector<UTF16String> const& files, bool console);
int RunEncode(int argc, char** argv, std::vector<UTF16String> const& files);

}  // namespace app
