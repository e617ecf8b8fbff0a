/*
 * Lets the engine run once at a time: a second start gives 0 until HUQTerminate.
 */
#include "platform/graphics/HUQ/Engine.h"

namespace {
bool sHUQRunning = false;
}

int HUQInitialize(QOBLookup lookup, int) {
    if (!lookup || sHUQRunning) return 0;
    sHUQRunning = true;
    return 1;
}

void HUQTerminate() { sHUQRunning = false; }
