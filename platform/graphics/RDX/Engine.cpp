/*
 * Runs the engine under one flag: starting provides the interfaces, then the procs of paints,
 * paths and graphics, and stopping withdraws the interfaces.
 */
#include "platform/graphics/RDX/Engine.h"

#include "platform/graphics/RDX/Scene.h"

namespace {
bool sRDXRunning = false;
constexpr char const* kInterfaces[] = {"RDX", "GP", "NewGP", "ZUV", "const_ZUV"};
}  // namespace

int RDXInitialize(QOBLookup lookup, int, int, int) {
    if (!lookup || sRDXRunning) return 0;
    sRDXRunning = true;
    for (char const* interfaces : kInterfaces) QOB_T_MT::ProvideNothing(interfaces);
    QOB_T_MT::ProvidePaints();
    QOB_T_MT::ProvidePaths();
    QOB_T_MT::ProvideGraphics();
    return 1;
}

void RDXTerminate() {
    if (!sRDXRunning) return;
    // Cleared so that a second stop returns early and a new start goes through.
    sRDXRunning = false;
    for (char const* interfaces : kInterfaces) QOB_T_MT::Withdraw(interfaces);
}
