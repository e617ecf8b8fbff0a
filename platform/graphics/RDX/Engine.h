#pragma once

#include "platform/graphics/QOB/Host.h"

// likewise; the three numbers mean nothing here
int RDXInitialize(QOBLookup lookup, int, int, int);
// withdraws its names: a later call throws, objects can still be released
void RDXTerminate();
