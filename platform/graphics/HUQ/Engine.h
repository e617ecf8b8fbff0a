#pragma once

#include "platform/graphics/QOB/Host.h"

// The colour engine has nothing to compute: colours are drawn as they are written. It starts and ends with the others.

// 1: started; 0: without a lookup, or while it runs.
int HUQInitialize(QOBLookup lookup, int options);
void HUQTerminate();
