#pragma once

#include "platform/graphics/QOB/Host.h"

// 1 started; 0 without a lookup or while it runs
int HUQInitialize(QOBLookup lookup, int);
void HUQTerminate();
