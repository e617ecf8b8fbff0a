#pragma once

#include "platform/services/Trivane/native/ScriptMachine.h"

namespace qelscripting {
// What the definitions give to every script: the objects of components, and classes with constants.
void DefineGlobals(Trivane::ScriptMachine& machine);
}  // namespace qelscripting
