#include "platform/graphics/HUQ/Engine.h"

namespace {
bool sRunning = false;
}

int HUQInitialize(QOBLookup lookup, int) {
    if (!lookup || sRunning) return 0;
    sRunning = true;
    return 1;
}

void HUQTerminate() { sRunning = false; }
