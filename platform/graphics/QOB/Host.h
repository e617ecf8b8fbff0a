#pragma once

#include <cstdint>

// The registry of the graphics stack: functions under the names of their interface, method and proc.

// Finds a function. Null: nobody has registered it.
using QOBLookup = void* (*)(char const* interfaceName, char const* methodName, char const* procName);

// Starts the registry and gives its lookup; null when one runs already. The pointers are reserved for callers with an
// allocator of their own. The count begins at the given number, 1 at least, and rises whenever an interface goes.
QOBLookup QOBInitialize3(void*, void*, void*, void*, void*, void*, void*, std::uint64_t firstUnregisterCount);

// Ends it and gives the last count. The next start gets a higher one, so that no client takes old functions for new.
std::uint64_t QOBTerminate();

// The lookup of the running registry, else null.
QOBLookup QOBGetGetProcAddress();
