#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/core/ShortNames.h"

// slow loads, no server
namespace tethrix::testhelp {
void SetServer(bool there, int millisecondsToAnswer = 0);
}
// id and name, instead of the machine's
namespace qelaudiodeviceui::testhelp {
void SetOutputs(std::vector<std::pair<std::string, UTF16String>> outputs);
}
