#pragma once

#include "platform/graphics/QOB/Procs.h"

namespace QOB_T_MT {
// What objects, errors and texts need as long as they live: looked up when the process joins a registry, and kept after
// it has left, until the registry ends. Null before and after.
struct CoreProcs {
    template <class Signature> using Function = Signature*;

    Function<QOBContainer*(QOBContainer*)> addObject = nullptr;
    Function<void(QOBContainer*)> releaseObject = nullptr;

    Function<QOBError*(char const*, char const*, long, void*, void (*)(void*))> newError = nullptr;
    Function<QOBError*(int)> getCoreError = nullptr;
    Function<QOBError*(QOBError*)> addError = nullptr;
    Function<void(QOBError*)> releaseError = nullptr;
    Function<QOBStringAtom*(QOBError*)> getMessage = nullptr;
    Function<QOBStringAtom*(QOBError*)> getComponent = nullptr;
    Function<long(QOBError*)> getID = nullptr;

    Function<void(QOBStringAtom*)> addAtom = nullptr;
    Function<void(QOBStringAtom*)> releaseAtom = nullptr;
    Function<char const*(QOBStringAtom*)> getText = nullptr;
};
extern CoreProcs gCore;
}  // namespace QOB_T_MT
