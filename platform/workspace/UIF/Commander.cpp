/*
 * Holds the program's one command target as a bare pointer, which a dying target clears.
 */
#include "platform/workspace/UIF/Commander.h"

namespace UIF {
namespace {
Commander* sTarget = nullptr;
}

Commander::~Commander() {
    if (sTarget == this) sTarget = nullptr;
}

Commander* Commander::GetTarget() { return sTarget; }

void Commander::SetTarget(Commander* target) { sTarget = target; }

}  // namespace UIF
