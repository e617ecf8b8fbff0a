#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/core/ShortNames.h"

// How long the live link takes to answer, or that it cannot be reached.
namespace tethrix::testhelp {
void SetServer(bool there, int millisecondsToAnswer = 0);
}
// Stand in for the outputs of this machine: id and name.
namespace qelaudiodeviceui::testhelp {
void SetOutputs(std::vector<std::pair<std::string, UTF16String>> outputs);
}
// How long a script may run without a call to the program.
namespace ScriptLayer::testhelp {
void SetPatience(int milliseconds);
}
