#pragma once

#include <cstdint>

// null: not there
using QOBLookup = void* (*)(char const* interfaceName, char const* methodName, char const* procName);

// The seven pointers mean nothing here. The count is at least 1. Null when a host runs already.; QOBHostInit,
// QOBSuballocHostInit
QOBLookup QOBInitialize3(void*, void*, void*, void*, void*, void*, void*, std::uint64_t firstUnregisterCount);
// the last count; the next start gets that + 1
std::uint64_t QOBTerminate();
// of the running host, else null
QOBLookup QOBGetGetProcAddress();
